#pragma once

#include <string>
#include <string_view>

#include "platform/scene/Component.h"

class Label;
class Sprite;
class Tween;

// The colours and sizes that all screens share, and functions that build the usual parts of a panel.
namespace Look {

constexpr Color Rgb(unsigned hex, float alpha = 1) {
  return {static_cast<float>(hex >> 16 & 0xFF) / 255, static_cast<float>(hex >> 8 & 0xFF) / 255,
          static_cast<float>(hex & 0xFF) / 255, alpha};
}

constexpr Color White;
constexpr Color Ink = Rgb(0x3B2A1A);    // text on parchment, outlines
constexpr Color Leaf = Rgb(0x5FA052);   // green, such as for the player's own side
constexpr Color Coral = Rgb(0xD9553F);  // red, such as for the enemy, or for what the player cannot pay
constexpr Color Selection = Rgb(0x2F8FA8, 0.4f);

constexpr float TitleSize = 40, BodySize = 26;
constexpr float OutlineWidth = 2;  // around white text

// Builds a panel that has no template, and returns the area of its frame. Classes of panels call this in
// BuildDefaultLook.
Rect MakeFramedPanel(Component& component, std::string_view name, const DefaultParts& parts);

// Adds a tween that lets the panel grow to its full size when it is first shown.
Tween& GrowIn(SceneObject& panel);
// Adds the usual look of a panel: a wooden frame, and the title on a ribbon. If the panel already has a label with
// "Title" in its name, puts this label on the ribbon and ignores `title`.
void AddFrame(SceneObject& panel, Vec2 size, std::string_view title);

// Adds a picture from the folder Common, stretched to the size of the area, below the other widgets of the object.
Sprite& AddBackground(SceneObject& object, std::string_view sprite_name, const Rect& area);
// Adds a white text in the middle of the object.
Label& AddCaption(SceneObject& parent, std::string_view text, float size);
// The visible size of a scrolling list, if no XML template describes the layout of the list.
constexpr Vec2 ListSize{WidthOfRows + 32, 280};
// Lets the children of the object scroll within the area.
void MakeScrollable(SceneObject& object, const Rect& area);

// Returns a caption for a widget or panel that no template describes, translated from its name.
std::string CaptionOf(std::string_view field);

}  // namespace Look
