#pragma once

#include <string>
#include <string_view>

#include "platform/scene/Component.h"

class Label;
class Sprite;
class Tween;

// The colours and measures of all screens.
namespace Look {

constexpr Color Rgb(unsigned hex, float alpha = 1) {
  return {static_cast<float>(hex >> 16 & 0xFF) / 255, static_cast<float>(hex >> 8 & 0xFF) / 255,
          static_cast<float>(hex & 0xFF) / 255, alpha};
}

constexpr Color White;
constexpr Color Ink = Rgb(0x3B2A1A);    // text on parchment, outlines
constexpr Color Leaf = Rgb(0x5FA052);   // confirm, enough, own side
constexpr Color Coral = Rgb(0xD9553F);  // close, short, enemy
constexpr Color Selection = Rgb(0x2F8FA8, 0.4f);

constexpr float TitleSize = 40, BodySize = 26;
constexpr float OutlineWidth = 2;  // of white text

// A panel in a wooden frame, around the default looks of a component's references: with a title on a ribbon, and the
// button whose name ends with "Close" in the corner. For BuildDefaultLook of classes that open as panels of their own.
Rect MakeFramedPanel(Component& component, std::string_view name, const DefaultParts& parts);

// Lets a panel grow in when it is first shown.
Tween& GrowIn(SceneObject& panel);
// What every panel has: parchment in a wooden frame, the title on a ribbon, and the button whose name ends with "Close"
// in the corner. A label of the panel that is called a title is taken in place of the text.
void AddFrame(SceneObject& panel, Vec2 size, std::string_view title);

// A sprite of the atlas Common on the object, stretched to the size of the area and below its other widgets.
Sprite& AddBack(SceneObject& object, std::string_view sprite_name, const Rect& area);
// A white text in the middle of the object.
Label& AddCaption(SceneObject& parent, std::string_view text, float size);
constexpr Vec2 ListSize{WidthOfRows + 32, 280};
// Lets what comes below the object scroll within the area.
void MakeList(SceneObject& object, const Rect& area);

// What a player reads on something without a text of its own: the text with the field's name as its key, or else the
// name's own words: "UIBtnGetReward" is "领取奖励".
std::string CaptionOf(std::string_view field);

}  // namespace Look
