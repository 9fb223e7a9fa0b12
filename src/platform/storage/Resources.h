#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The files that ship with the game, by name without extension: "Bundles/XmlDB/LocalProductData".
// Names that are empty, absolute or hold ".." find nothing, since some of them come from tables and servers.
namespace Resources {

// Where content/ lies. The first folder that has a file wins, so that tests can lay their own over it.
void SetFolders(std::vector<std::string> folders);
// The content/ that belongs to this program: beside it, or above the folder that it was built in.
std::string FolderOfProgram();

// The path of the file whose name continues with one of the extensions, in their order; "" when there is none.
std::string Find(std::string_view name, std::initializer_list<std::string_view> extensions);

std::optional<std::string> Text(std::string_view name);   // .xml or .txt
std::optional<std::string> Bytes(std::string_view name);  // .bytes

// The names, without extension, of the files in a folder, sorted.
std::vector<std::string> List(std::string_view folder);

bool IsSafeName(std::string_view name);

// Puts a file into the first folder. The game itself never does; its tools do.
bool Write(std::string_view name_with_extension, std::string_view content);

// A file that nobody can play without is missing or cannot be read. Programs then say so and end.
void ReportDamage(std::string_view name);
const std::string& Damage();  // what to say about the first such file; "" while there is none

}  // namespace Resources

// The whole content of a file, or none.
std::optional<std::string> ReadFile(const std::string& path);

// Writes a new file, waits until it is on the disk and puts it in place of the old one. False when that fails; the
// old file is then as it was.
bool WriteFile(const std::string& path, std::string_view content);

// Gives a file that would otherwise be written over a name that no other has: "settings.damaged1". Tells that name, or
// "" when the file cannot be moved.
std::string MoveAside(const std::string& path, std::string_view reason);
