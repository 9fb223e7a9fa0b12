#pragma once

#include <optional>
#include <string>
#include <string_view>

// The folders for the player's files. They are created when something is first written into them.
namespace UserFolders {

// Sets the folders for the application's files. If `single_folder` is not "", all files are in that folder.
void Open(std::string_view application, std::string_view single_folder = "");

std::string Settings();     // usually ~/.config/<application>
std::string Data();         // usually ~/.local/share/<application>
std::string Logs();         // usually ~/.local/state/<application>
std::string Screenshots();  // a folder in Data()

// These functions are for files in the folder Data(). They reject names that lead out of it, such as "../file".
bool HasData(std::string_view name);
std::optional<std::string> ReadData(std::string_view name);
bool WriteData(std::string_view name, std::string_view content);

}  // namespace UserFolders
