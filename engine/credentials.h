#pragma once
#include <optional>
#include <string>

namespace engine {

// The protected storage of the device for the few secrets of its user. They lie enciphered in one file; its
// key is in the keyring of the system or, on a machine without one, in a file that only the user may read.

// Reads the secrets kept in `folder`, once, at the start. Without `use_keyring` the system is not asked.
void open_credentials(const std::string& folder, bool use_keyring = true);

std::optional<std::string> read_credential(const std::string& name);
bool save_credential(const std::string& name, const std::string& value);  // false: nothing has changed
void delete_credential(const std::string& name);

}  // namespace engine
