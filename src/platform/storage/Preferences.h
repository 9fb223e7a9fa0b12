#pragma once

#include <string>
#include <string_view>

// The player's settings on this device, kept between runs. A value of another type reads as the default, except that
// a whole number also reads as a float. For the frame thread.
namespace Preferences {

int Int(std::string_view key, int otherwise = 0);
float Float(std::string_view key, float otherwise = 0);
std::string Text(std::string_view key, std::string_view otherwise = "");
void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void SetText(std::string_view key, std::string_view value);
bool Has(std::string_view key);
void Delete(std::string_view key);

// Asks for the changes to be written; that happens off the frame thread, once for all requests of a frame.
void Save();
// Returns when everything asked for is on the disk. The last act of the program.
void Finish();

// Where the settings lie. Reads them, in place of those read before; a file that cannot be read is moved aside.
// Before the first call, and with an empty path, nothing is read or written.
void Open(const std::string& path);

}  // namespace Preferences
