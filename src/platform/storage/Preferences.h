#pragma once

#include <string>
#include <string_view>

// The player's settings on this device, saved in a file. Only for the main thread.
namespace Preferences {

int Int(std::string_view key, int otherwise = 0);
float Float(std::string_view key, float otherwise = 0);
std::string Text(std::string_view key, std::string_view otherwise = "");
void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void SetText(std::string_view key, std::string_view value);
bool Has(std::string_view key);
void Delete(std::string_view key);

// Writes the settings to the disk, in the background. Calls that quickly follow each other write them only once.
void Save();
// Waits until everything that was saved is on the disk.
void Finish();

// Sets the file in which the settings are saved, and reads them from it. If the path is "", nothing is read or saved.
void Open(const std::string& path);

}  // namespace Preferences
