#pragma once

#include <optional>
#include <string>
#include <string_view>

// Where the game keeps what belongs to the player: in the places that the desktop sets aside for it, or all under one
// folder of the player's choice. A folder is made when something is first written into it.
namespace UserFolders {

// The name of the folder inside each of those places, and the one folder instead of them, if any.
void Open(std::string_view application, std::string_view instead = "");

std::string Settings();     // ~/.config/<application>
std::string Data();         // ~/.local/share/<application>
std::string Logs();         // ~/.local/state/<application>
std::string Screenshots();  // inside the data

// Files inside Data(), by name with extension. A name that would lead out of it finds and writes nothing.
bool HasData(std::string_view name);
std::optional<std::string> ReadData(std::string_view name);
bool WriteData(std::string_view name, std::string_view content);

}  // namespace UserFolders
