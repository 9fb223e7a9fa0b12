#pragma once

#include <optional>
#include <string>
#include <string_view>

// The folders for the player's files. They are created when something is first written into them.
namespace UserFolders {

// Sets the folders that the functions below return. Usually settings, data and logs each have a folder of their own,
// which is named after the application. If `single_folder` is not "", they are all in that folder instead.
void Open(std::string_view application, std::string_view single_folder = "");

std::string Settings();     // usually ~/.config/<application>
std::string Data();         // usually ~/.local/share/<application>
std::string Logs();         // usually ~/.local/state/<application>
std::string Screenshots();  // a folder in Data()

// These functions look for, read and write a file in the folder Data(). The name includes the extension. If the name
// could lead out of the folder, such as "../file", HasData and ReadData find nothing, and WriteData returns false.
bool HasData(std::string_view name);
std::optional<std::string> ReadData(std::string_view name);
bool WriteData(std::string_view name, std::string_view content);

}  // namespace UserFolders
