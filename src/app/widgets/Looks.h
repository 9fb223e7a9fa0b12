#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/Ui.h"
#include "platform/ui/widgets/Look.h"

// Small functions for widgets that many screens need. All ignore empty references.

namespace Palette {
using Look::Coral, Look::Ink, Look::Leaf, Look::White;
constexpr Color Grey{0.5f, 0.5f, 0.5f};
constexpr Color Night = Look::Rgb(0x22313F);  // darkens pictures, such as those of items that the player lacks
}  // namespace Palette

inline void SetColor(const Ref<Widget>& widget, const Color& color) {
  if (widget) widget->SetColor(color);
}

// Shows the picture in colour, or only its dark silhouette, for example if the player does not own what it shows.
inline void ShowAsOwned(const Ref<Sprite>& picture, bool is_owned) {
  SetColor(picture, is_owned ? Palette::White : Palette::Night);
  if (picture) picture->SetSilhouette(!is_owned);
}

// Lights the first `count` stars and darkens the others.
void ShowStars(const std::vector<Ref<Sprite>>& stars, int count);
// Lights the stars whose bits are set. The lowest bit is the first star.
void ShowStarBits(const std::vector<Ref<Sprite>>& stars, int bits);

// A tab that is not selected is darkened by its child "icon_dark". With TabLook::Receding, it is also smaller and has a
// grey caption.
enum class TabLook { Flat, Receding };
void ShowTab(SceneObject& tab, bool selected, TabLook look = TabLook::Flat);
void SelectTab(const std::vector<Ref<Button>>& tabs, std::ptrdiff_t index, TabLook look = TabLook::Flat);

// Enables or disables a button, and darkens a disabled one with its child "icon_dark".
void SetAvailable(const Ref<Button>& button, bool available);
void SetCaption(const Ref<Button>& button, const std::string& text);

// Shows a picture in its natural size. Does nothing if the name is empty.
void ShowPicture(const Ref<Sprite>& sprite, std::string_view name);
void ShowTime(const Ref<Label>& label, int seconds);

// Hides all parts of the model except its ground plate, which is the part with "DiMian" in its name. Does nothing if
// the model has no ground plate.
void ShowOnlyGroundPlate(const SceneObject& model);
