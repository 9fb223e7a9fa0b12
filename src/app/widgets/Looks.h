#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/Ui.h"
#include "platform/ui/widgets/Look.h"

// Looks that many screens share.

// The colours of the game, for what code colours.
namespace Palette {
using Look::Coral, Look::Ink, Look::Leaf, Look::White;
constexpr Color Grey{0.5f, 0.5f, 0.5f};
constexpr Color Night = Look::Rgb(0x22313F);  // of what one does not have, or cannot use now
}  // namespace Palette

inline void SetColor(const Ref<Widget>& widget, const Color& color) {
  if (widget) widget->SetColor(color);
}

// What one does not have yet is a dark silhouette.
inline void ShowAsOwned(const Ref<Sprite>& picture, bool is_owned) {
  SetColor(picture, is_owned ? Palette::White : Palette::Night);
  if (picture) picture->SetSilhouette(!is_owned);
}

// The first so many stars shine, the others are dark.
void ShowStars(const std::vector<Ref<Sprite>>& stars, int count);
// Those shine whose bit is set, the lowest for the first.
void ShowStarBits(const std::vector<Ref<Sprite>>& stars, int bits);

// A tab that is not the chosen one lies under its child "icon_dark". One that recedes is smaller, too, with a grey
// caption.
enum class TabLook { Flat, Receding };
void ShowTab(SceneObject& tab, bool selected, TabLook look = TabLook::Flat);
void SelectTab(const std::vector<Ref<Button>>& tabs, std::ptrdiff_t index, TabLook look = TabLook::Flat);

// A button with nothing to do is disabled, under its child "icon_dark".
void SetAvailable(const Ref<Button>& button, bool available);
void SetCaption(const Ref<Button>& button, const std::string& text);

// A picture at its own size. An empty name changes nothing.
void ShowPicture(const Ref<Sprite>& sprite, std::string_view name);
void ShowTime(const Ref<Label>& label, int seconds);

// Of a model that has a ground plate, a part called "DiMian", only that is seen in a panel.
void ShowPlotByItsPlate(const SceneObject& model);
