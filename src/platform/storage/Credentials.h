#pragma once

#include <string>
#include <string_view>

// Passwords, stored in the keyring of the desktop. Without a keyring, they are forgotten at the end of the program.
namespace Credentials {

// Returns the secret with this name, or "" if there is none. The secrets are read from the keyring in the background,
// so this may also return "" for a secret that exists: see IsLocked.
std::string Get(std::string_view name);
void Set(std::string_view name, std::string_view secret);  // an empty secret removes the entry

// True if Get may return "" for a secret that exists, because the keyring is locked or has not been read yet.
//
// If the result is true, this function also starts to read the secrets again in the background, because the player may
// have unlocked the keyring since the last attempt. It does not do so while another job for the keyring is running.
bool IsLocked();
void Unlock();  // asks the player to unlock the keyring, if it is locked

// Starts to read secrets from the keyring in the background, and asks the player to unlock the keyring if necessary.
// `owner` is the path of the folder with the settings. The keyring stores this path with each secret, so that each such
// folder has its own secrets. Before the first call, and if `owner` is "", secrets are not stored in the keyring.
void Open(const std::string& owner);
// Waits until the keyring has stored everything, but for at most a second.
void Finish();

}  // namespace Credentials
