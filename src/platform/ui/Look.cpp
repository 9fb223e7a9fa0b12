/*
 * Builds a framed panel out of loose parts, and supplies the pieces for it: captions derived from
 * field names, background sprites and clipped lists. MakeFramedPanel sets the close button and the
 * title aside, lays out the rest with SetInLines, and hands it to LetScroll if it stays too high.
 * Positions are relative to the middle of the panel, with y pointing up. The returned area
 * includes the frame.
 */
#include "platform/ui/Look.h"

#include <algorithm>
#include <cctype>
#include <initializer_list>

#include "platform/base/Texts.h"
#include "platform/ui/BoxCollider.h"
#include "platform/ui/Label.h"
#include "platform/ui/Panel.h"
#include "platform/ui/ScrollView.h"
#include "platform/ui/Sprite.h"

namespace {

constexpr float MostWidth = 1300, MostHeight = 600;  // of what a framed panel holds
constexpr float Frame = 40;                          // between that and the panel's rim

constexpr float RibbonMiddle = 8;  // above that of its picture

bool Has(std::string_view name, std::initializer_list<std::string_view> parts) {
  for (std::string_view each : parts) {
    if (name.find(each) != name.npos) return true;
  }
  return false;
}

Rect Middle(float width, float height) { return {-width / 2, -height / 2, width, height}; }

// What is higher than the screen goes into a list, with its beginning in view.
void LetScroll(SceneObject& panel, const DefaultParts& parts, const Rect& area) {
  SceneObject& list = *SceneObject::Create("Scroll", &panel);
  for (const DefaultPart& each : parts) each.Object->SetParent(&list);
  const float top = area.height / 2;
  // The clip area is in the list's own coordinates. With a height of 900, top is 450 and the clip
  // reaches from -150 to 450. Moving the list by 300 - 450 = -150 then shows it from -300 to 300
  // in the panel.
  Look::MakeList(list, {-area.width / 2, top - MostHeight, area.width, MostHeight});
  // Has to follow MakeList, which sets the axis to Both.
  list.Get<ScrollView>()->Axis = ScrollAxis::Vertical;
  list.Position.y = MostHeight / 2 - top;
}

}  // namespace

std::string Look::CaptionOf(std::string_view field) {
  if (Texts::Has(field)) return Texts::Get(field);
  // Each prefix is tried once, in this order, so "UILabelCount" loses "UI", then "Label". "BtnMsg"
  // must precede "Btn", or "Msg" would remain.
  for (std::string_view prefix : {"UI", "Lable", "Label", "BtnMsg", "Btn", "Sprite", "Prefab"}) {
    if (field.starts_with(prefix)) field.remove_prefix(prefix.size());
  }
  std::string caption;
  while (!field.empty()) {
    const auto is_capital = [](char letter) { return std::isupper(static_cast<unsigned char>(letter)) != 0; };
    // A word is a run of capitals and what follows up to the next capital: "ItemHP" gives "Item"
    // and "HP", but "HPBar" stays whole. It has at least one character, so the loop ends.
    const std::size_t small = static_cast<std::size_t>(std::ranges::find_if_not(field, is_capital) - field.begin());
    const std::size_t end = std::ranges::find_if(field.substr(small), is_capital) - field.begin();
    const std::string word(field.substr(0, end));
    field.remove_prefix(word.size());
    const std::string key = "Caption." + word;
    caption += Texts::Has(key) ? Texts::Get(key) : word;
  }
  return caption;
}

Sprite& Look::AddBack(SceneObject& object, std::string_view sprite_name, const Rect& area) {
  Sprite& back = object.Add<Sprite>();
  back.SetAtlas("Common");
  back.SetSprite(sprite_name);
  back.SetSize(area.width, area.height);
  // Lower depths are drawn first, so this lies behind widgets of depth 0 in the same panel.
  back.SetDepth(-1);
  return back;
}

Label& Look::AddCaption(SceneObject& parent, std::string_view text, float size) {
  Label& caption = SceneObject::Create("Caption", &parent)->Add<Label>();
  caption.SetText(text);
  caption.SetFontSize(size);
  caption.SetOutline(OutlineWidth, Ink);
  return caption;
}

void Look::MakeList(SceneObject& object, const Rect& area) {
  Panel& panel = object.GetOrAdd<Panel>();
  panel.ClipSize = {area.width, area.height};
  panel.ClipCenter = {area.x + area.width / 2, area.y + area.height / 2};
  object.GetOrAdd<BoxCollider>();
  object.GetOrAdd<ScrollView>().Axis = ScrollAxis::Both;
}

Rect Look::MakeFramedPanel(Component& component, std::string_view name, const DefaultParts& parts) {
  SceneObject& panel = component.Object();
  DefaultParts inside;
  SceneObject* close = nullptr;
  SceneObject* title = nullptr;
  for (const DefaultPart& each : parts) {
    // Only the first match is taken; later ones, and titles without a Label, are laid out as
    // ordinary parts.
    if (!close && each.Object->Name().ends_with("Close")) {
      close = each.Object;
    } else if (!title && Has(each.Object->Name(), {"Title"}) && each.Object->Get<Label>()) {
      title = each.Object;
    } else {
      inside.push_back(each);
    }
  }
  Rect area;
  // Tries widths of 480, 640 and so on up to 1280, until the height fits. The test for a width of
  // 0 only forces the first pass, because the minimum of 400 applies afterwards.
  for (float width = 480; area.width <= 0 || (area.height > MostHeight && width <= MostWidth); width += 160) {
    area = SetInLines(inside, width);
    area.width = std::max(area.width, 400.0f);
    area.height = std::max(area.height, 120.0f);
  }
  if (area.height > MostHeight) {
    LetScroll(panel, inside, area);
    area.height = MostHeight;
  }
  area = Middle(area.width + 2 * Frame, area.height + 2 * Frame);

  panel.GetOrAdd<Panel>();
  panel.GetOrAdd<BoxCollider>();
  AddBack(panel, "Panel", area);
  SceneObject* ribbon = SceneObject::Create("Ribbon", &panel);
  ribbon->Position = {0, area.height / 2, 0};
  AddBack(*ribbon, "Ribbon", {0, 0, std::min(area.width - 120, 520.0f), 84});
  // The caption is a child of the ribbon and needs only the offset, whereas an existing title also
  // needs the ribbon's position.
  if (!title) AddCaption(*ribbon, CaptionOf(name), TitleSize).Object().Position.y = RibbonMiddle;
  if (Label* label = title ? title->Get<Label>() : nullptr) {
    title->Position = ribbon->Position + Vec3{0, RibbonMiddle};
    label->SetColor(White);
    label->SetOutline(OutlineWidth, Ink);
    label->SetFontSize(TitleSize);
  }
  if (close) close->Position = {area.width / 2 - 12, area.height / 2 - 12, 0};
  return area;
}
