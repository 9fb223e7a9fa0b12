#pragma once

#include <optional>
#include <string>
#include <string_view>

// The folders for the player's files. They are created when something is first written into them.
namespace UserFolders {

// Uses the application's folders in the places that the desktop provides, or only `single_folder` if that is not "".
void Open(std::string_view application, std::string_view single_folder = "");

std::string Settings();     // usually ~/.config/<application>
std::string Data();         // usually ~/.local/share/<application>
std::string Logs();         // usually ~/.local/state/<application>
std::string Screenshots();  // a folder in Data()

// Files in Data(), by their names with extension. Names that could lead out of it find and write nothing.
bool HasData(std::string_view name);
std::optional<std::string> ReadData(std::string_view name);
bool WriteData(std::string_view name, std::string_view content);

}  // namespace UserFolders
