#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The files in content/, which belong to the game. A name has no extension: "Bundles/XmlDB/LocalProductData".
namespace Resources {

// Sets the folders that are searched for files. A file in an earlier folder replaces the file of the same name in a
// later one.
void SetFolders(std::vector<std::string> folders);
// Returns the path of the folder content/, which lies beside the program or in a folder above it.
std::string FolderOfProgram();

// Returns the path of the first file that exists with this name and one of the extensions, or "".
std::string Find(std::string_view name, std::initializer_list<std::string_view> extensions);

std::optional<std::string> Text(std::string_view name);   // the content of a .xml or .txt file
std::optional<std::string> Bytes(std::string_view name);  // the content of a .bytes file

// The names of all files in a folder, without their extensions, sorted.
std::vector<std::string> List(std::string_view folder);

// False for a name that is empty, absolute, leads upwards by ".." or contains a backslash, a colon or a null character.
bool IsSafeName(std::string_view name);

// Writes a file into the first of the folders that Find searches. Only for developers, who can convert the game's
// tables into binary files with it.
bool Write(std::string_view name_with_extension, std::string_view content);

// To be called if a necessary file is missing or damaged. The game then prints the text that Damage returns, and ends.
void ReportDamage(std::string_view name);
const std::string& Damage();  // "" if nothing was reported

}  // namespace Resources

// Returns the whole content of a file, or nothing if it cannot be read.
std::optional<std::string> ReadFile(const std::string& path);

// Replaces a file safely: writes a new one, waits until it is on the disk, and then renames it. Returns false if that
// fails; the old file is then unchanged.
bool WriteFile(const std::string& path, std::string_view content);

// Renames a file that must not be overwritten, for example to "settings.damaged1". Returns the new path, or ""
// if that fails.
std::string MoveAside(const std::string& path, std::string_view reason);
