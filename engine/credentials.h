#pragma once
#include <optional>
#include <string>

namespace engine {

// The protected storage of the device for the few secrets of its user. They lie enciphered in one file; its
// key is in the keyring of the system or, where there never was one, in a file that only the user may read.
// While the keyring refuses there are no secrets, and none can be saved; it is asked again later.
// PHONE_KEYRING is "off" for none, or names a file that stands for it.

// Reads the secrets kept in `folder`, once, at the start.
void open_credentials(const std::string& folder);

std::optional<std::string> read_credential(const std::string& name);
bool save_credential(const std::string& name, const std::string& value);  // false: nothing has changed
void delete_credential(const std::string& name);

}  // namespace engine
