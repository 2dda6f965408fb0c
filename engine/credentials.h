#pragma once
#include <optional>
#include <string>

namespace engine {

// The protected storage of the device for the few secrets of its user. They lie enciphered in one file; its
// key is in the keyring of the system or, where there is none or PHONE_KEYRING is "off", in a file that only
// the user may read.

// Reads the secrets kept in `folder`, once, at the start.
void open_credentials(const std::string& folder);

std::optional<std::string> read_credential(const std::string& name);
bool save_credential(const std::string& name, const std::string& value);  // false: nothing has changed
void delete_credential(const std::string& name);

}  // namespace engine
