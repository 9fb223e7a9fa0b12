#pragma once

#include <string>
#include <string_view>

// What the game says to the player, by key, from content/Texts/<language>.xml:
//
//   <Texts><Text Key="HomeOf" Value="的部落"/></Texts>
namespace Texts {

// A key without a text shows itself, and is logged once. The result is good until the language is set.
const std::string& Get(std::string_view key);
bool Has(std::string_view key);

// "Chinese" until another is set. The texts are read when the first is asked for.
void SetLanguage(std::string_view name);
const std::string& Language();

}  // namespace Texts
