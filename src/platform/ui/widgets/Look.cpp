#include "platform/ui/widgets/Look.h"

#include <algorithm>
#include <cctype>
#include <initializer_list>

#include "platform/base/Texts.h"
#include "platform/ui/motion/Tween.h"
#include "platform/ui/touch/BoxCollider.h"
#include "platform/ui/widgets/Label.h"
#include "platform/ui/widgets/Panel.h"
#include "platform/ui/widgets/ScrollView.h"
#include "platform/ui/widgets/Sprite.h"

namespace {

// The size limit for the content of a panel that has no template, and is laid out by code. Higher content can be
// scrolled.
constexpr float MostWidth = 1300, MostHeight = 600;
constexpr float Frame = 40;  // the distance from the content to the edge of the panel

constexpr float RibbonMiddle = 8;  // how far the title stands above the middle of the ribbon's picture

bool Has(std::string_view name, std::initializer_list<std::string_view> parts) {
  for (std::string_view each : parts) {
    if (name.find(each) != name.npos) return true;
  }
  return false;
}

Rect RectAroundMiddle(float width, float height) { return {-width / 2, -height / 2, width, height}; }

// Moves content that is too high for the panel into a scrollable area. At first, this area shows the upper end of the
// content.
void MoveIntoScrollableArea(SceneObject& panel, const DefaultParts& parts, const Rect& area) {
  SceneObject& scrollable = *SceneObject::Create("Scroll", &panel);
  for (const DefaultPart& each : parts) each.Object->SetParent(&scrollable);
  const float top = area.height / 2;
  Look::MakeScrollable(scrollable, {-area.width / 2, top - MostHeight, area.width, MostHeight});
  scrollable.Get<ScrollView>()->Axis = ScrollAxis::Vertical;
  scrollable.Position.y = MostHeight / 2 - top;
}

SceneObject* FindClose(const SceneObject& panel) {
  for (SceneObject* each : panel.Children()) {
    if (each->Name().ends_with("Close")) return each;
  }
  return nullptr;
}

Label* FindTitle(const SceneObject& panel) {
  for (const SceneObject* each : panel.Children()) {
    if (Has(each->Name(), {"Title"}) && each->Get<Label>()) return each->Get<Label>();
  }
  return nullptr;
}

// Returns the first word of a name such as "GetReward". A word begins with one or several capitals and ends before the
// next capital.
std::string_view FirstWord(std::string_view name) {
  const auto is_capital = [](char letter) { return std::isupper(static_cast<unsigned char>(letter)) != 0; };
  const auto capitals = static_cast<std::size_t>(std::ranges::find_if_not(name, is_capital) - name.begin());
  const auto length = std::ranges::find_if(name.substr(capitals), is_capital) - name.begin();
  return name.substr(0, static_cast<std::size_t>(length));
}

// Arranges the parts of a panel in lines that fit on the screen, if possible, and returns the area that they cover.
Rect ArrangeToFitScreen(const DefaultParts& parts) {
  constexpr float FirstWidth = 480, MoreWidth = 160;
  constexpr float MinWidth = 400, MinHeight = 120;  // of the result
  Rect area;
  float width = FirstWidth;
  do {
    area = SetInLines(parts, width);
    area.width = std::max(area.width, MinWidth);
    area.height = std::max(area.height, MinHeight);
    width += MoreWidth;  // longer lines need less height
  } while (area.height > MostHeight && width <= MostWidth);
  return area;
}

}  // namespace

// Returns the text whose key is `field`, the name of a widget or panel. If there is none, translates the name word by
// word, without prefixes such as "UIBtn".
std::string Look::CaptionOf(std::string_view field) {
  if (Texts::Has(field)) return Texts::Get(field);
  for (std::string_view prefix : {"UI", "Lable", "Label", "BtnMsg", "Btn", "Sprite", "Prefab"}) {
    if (field.starts_with(prefix)) field.remove_prefix(prefix.size());
  }
  std::string caption;
  while (!field.empty()) {
    const std::string word(FirstWord(field));
    field.remove_prefix(word.size());
    const std::string key = "Caption." + word;
    caption += Texts::Has(key) ? Texts::Get(key) : word;
  }
  return caption;
}

// The background gets a depth of -1, so that it is drawn below the other widgets.
Sprite& Look::AddBackground(SceneObject& object, std::string_view sprite_name, const Rect& area) {
  Sprite& back = object.Add<Sprite>();
  back.SetAtlas("Common");
  back.SetSprite(sprite_name);
  back.SetSize(area.width, area.height);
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

void Look::MakeScrollable(SceneObject& object, const Rect& area) {
  Panel& panel = object.GetOrAdd<Panel>();
  panel.ClipSize = {area.width, area.height};
  panel.ClipCenter = {area.x + area.width / 2, area.y + area.height / 2};
  object.GetOrAdd<ScrollView>().Axis = ScrollAxis::Both;
}

Tween& Look::GrowIn(SceneObject& panel) {
  TweenScale& tween = panel.Add<TweenScale>();
  tween.From = {0.8f, 0.8f, 1};
  tween.To = {1, 1, 1};
  tween.Duration = 0.2f;
  tween.Curve = TweenCurve::Overshoot;
  tween.Reset();
  return tween;
}

// Adds the background, and the title on a ribbon at the upper edge. Moves the close button into the corner.
void Look::AddFrame(SceneObject& panel, Vec2 size, std::string_view title) {
  constexpr float CloseToCorner = 12;
  constexpr float RibbonToCorner = 60, LongestRibbon = 520, RibbonHeight = 84;
  panel.GetOrAdd<Panel>();
  panel.GetOrAdd<BoxCollider>();  // keeps touches from what lies behind the panel
  AddBackground(panel, "Panel", RectAroundMiddle(size.x, size.y));
  if (SceneObject* close = FindClose(panel)) {
    close->Position = {size.x / 2 - CloseToCorner, size.y / 2 - CloseToCorner, 0};
  }
  Label* label = FindTitle(panel);  // if the panel has its own label for the title, the text `title` is not used
  const bool has_title = label || !title.empty();
  if (!has_title) return;
  SceneObject* ribbon = SceneObject::Create("Ribbon", &panel);
  ribbon->Position = {0, size.y / 2, 0};
  // The panel's background has a depth of -1, so the ribbon covers it.
  AddBackground(*ribbon, "Ribbon", {0, 0, std::min(size.x - 2 * RibbonToCorner, LongestRibbon), RibbonHeight})
      .SetDepth(0);
  if (!label) label = &AddCaption(*ribbon, title, TitleSize);
  label->Object().SetParent(ribbon);
  label->Object().Position = {0, RibbonMiddle};
  label->SetDepth(1);  // above the ribbon, even if the label was created first
  label->SetColor(White);
  label->SetOutline(OutlineWidth, Ink);
  label->SetFontSize(TitleSize);
  label->SetBold(true);
}

// Arranges the parts of a panel that has no template, and puts them into a frame. Returns the area of the frame.
Rect Look::MakeFramedPanel(Component& component, std::string_view name, const DefaultParts& parts) {
  SceneObject& panel = component.Object();
  const SceneObject* close = FindClose(panel);
  const Label* title = FindTitle(panel);
  DefaultParts content;  // without the close button and the title, which AddFrame puts into their places
  for (const DefaultPart& each : parts) {
    const bool is_in_frame = each.Object == close || (title && each.Object == &title->Object());
    if (!is_in_frame) content.push_back(each);
  }
  Rect area = ArrangeToFitScreen(content);
  if (area.height > MostHeight) {
    MoveIntoScrollableArea(panel, content, area);
    area.height = MostHeight;
  }
  const Vec2 size{area.width + 2 * Frame, area.height + 2 * Frame};
  AddFrame(panel, size, CaptionOf(name));
  return RectAroundMiddle(size.x, size.y);
}
