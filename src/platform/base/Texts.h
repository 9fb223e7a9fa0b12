#pragma once

#include <string>
#include <string_view>

// Texts that the game shows to the player, by key. They come from content/Texts/<language>.xml:
//
//   <Texts><Text Key="HomeOf" Value="的部落"/></Texts>
namespace Texts {

// Returns the text for the key, or the key itself if there is none. The result is valid until the language changes.
const std::string& Get(std::string_view key);
bool Has(std::string_view key);

// The default language is "Chinese". The file of the language is read at the first call of Get or Has.
void SetLanguage(std::string_view name);
const std::string& Language();

}  // namespace Texts
