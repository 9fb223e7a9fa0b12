#include "app/widgets/Looks.h"

#include "app/CommonTexts.h"
#include "platform/model/Renderer.h"
#include "platform/ui/touch/BoxCollider.h"

namespace {

// Lights each star for whose index is_lit returns true, and darkens the others.
template <class Test>
void LightStars(const std::vector<Ref<Sprite>>& stars, const Test& is_lit) {
  constexpr Color Dark{0.25f, 0.2f, 0.15f, 0.6f};
  for (int i = 0; i < std::ssize(stars); ++i) SetColor(stars[i], is_lit(i) ? Palette::White : Dark);
}

}  // namespace

void ShowStars(const std::vector<Ref<Sprite>>& stars, int count) {
  LightStars(stars, [count](int index) { return index < count; });
}

void ShowStarBits(const std::vector<Ref<Sprite>>& stars, int bits) {
  LightStars(stars, [bits](int index) { return index < 31 && (bits >> index & 1); });
}

// Darkens a tab that is not selected. With TabLook::Receding, also makes it smaller and its caption grey.
void ShowTab(SceneObject& tab, bool selected, TabLook look) {
  SetShown(tab.FindBelow("icon_dark"), !selected);  // a dark layer over the tab
  if (look == TabLook::Flat) return;
  constexpr Color Grey{0.82f, 0.82f, 0.82f};
  SetColor(tab.GetBelow<Label>(), selected ? Palette::White : Grey);
  const float scale = selected ? 1 : 0.85f;
  tab.Scale = {scale, scale, 1};

  // Makes up for the scale, so that a smaller tab keeps a touch area of full size.
  const Widget* background = tab.Get<Widget>();
  BoxCollider* touch_area = tab.Get<BoxCollider>();
  if (background && touch_area) {
    const Rect bounds = background->Bounds();
    touch_area->Size = Vec2{bounds.width, bounds.height} * (1 / scale);
  }
}

void SelectTab(const std::vector<Ref<Button>>& tabs, std::ptrdiff_t index, TabLook look) {
  for (std::ptrdiff_t i = 0; i < std::ssize(tabs); ++i) {
    if (tabs[i]) ShowTab(tabs[i]->Object(), i == index, look);
  }
}

void SetAvailable(const Ref<Button>& button, bool available) {
  if (!button) return;
  button->SetEnabled(available);
  ShowTab(button->Object(), available);
}

void SetCaption(const Ref<Button>& button, const std::string& text) {
  if (button) SetText(button->GetBelow<Label>(), text);
}

void ShowPicture(const Ref<Sprite>& sprite, std::string_view name) {
  if (!sprite || name.empty()) return;
  sprite->SetSprite(name);
  sprite->TakeNaturalSize();
}

void ShowTime(const Ref<Label>& label, int seconds) { SetText(label, CommonTexts::GetTimeStringBySeconds(seconds)); }

void ShowOnlyGroundPlate(const SceneObject& model) {
  const std::vector<Renderer*> parts = model.AllBelow<Renderer>();
  const auto plate = std::ranges::find_if(
      parts, [](const Renderer* each) { return each->Object().Name().find("DiMian") != std::string::npos; });
  if (plate == parts.end()) return;
  for (Renderer* each : parts) each->SetOn(each->Object().IsBelow(&(*plate)->Object()));
}
