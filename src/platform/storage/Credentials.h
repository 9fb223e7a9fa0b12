#pragma once

#include <string>
#include <string_view>

// Secrets in the keyring of the desktop. Where there is none, nothing is remembered beyond this run.
namespace Credentials {

std::string Get(std::string_view name);                    // "" when there is none, or as long as it is locked
void Set(std::string_view name, std::string_view secret);  // an empty secret removes the entry

// Whether the keyring may hold secrets that it has not handed out yet. It may be unlocked at any time, so that each
// question makes it look again, in the background.
bool IsLocked();
void Unlock();  // asks the player to do so

// Begins to read the secrets kept for this owner, in the background, and asks the player to unlock them if need be.
// The owner is the path of the settings, so that a run with settings of its own has secrets of its own. Before the
// first call, and with an empty owner, secrets stay in this process.
void Open(const std::string& owner);
// Returns when the keyring has taken what was set, or does not answer.
void Finish();

}  // namespace Credentials
