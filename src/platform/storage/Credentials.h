#pragma once

#include <string>
#include <string_view>

// Passwords, stored in the keyring of the desktop. Without a keyring, they are forgotten at the end of the program.
namespace Credentials {

// Returns the secret with this name. Returns "" if there is none, or if it has not been read from the keyring yet.
std::string Get(std::string_view name);
void Set(std::string_view name, std::string_view secret);  // an empty secret removes the entry

// Whether secrets may be missing, because the keyring is locked or was not read yet.
bool IsLocked();
void Unlock();  // asks the player to unlock the keyring, if it is locked

// Starts to read the secrets of a settings folder from the keyring. `owner` is the path of the folder, or "" to use no
// keyring.
void Open(const std::string& owner);
// Waits until the keyring has stored everything, but for at most a second.
void Finish();

}  // namespace Credentials
