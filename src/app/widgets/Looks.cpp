#include "app/widgets/Looks.h"

#include "platform/model/Renderer.h"

namespace {

template <class Test>
void LightStars(const std::vector<Ref<Sprite>>& stars, const Test& shines) {
  constexpr Color Dark{0.25f, 0.2f, 0.15f, 0.6f};
  for (int i = 0; i < std::ssize(stars); ++i) SetColor(stars[i], shines(i) ? Palette::White : Dark);
}

}  // namespace

void ShowStars(const std::vector<Ref<Sprite>>& stars, int count) {
  LightStars(stars, [count](int index) { return index < count; });
}

void ShowStarBits(const std::vector<Ref<Sprite>>& stars, int bits) {
  LightStars(stars, [bits](int index) { return index < 31 && (bits >> index & 1); });
}

void ShowTab(const Ref<Button>& tab, bool selected) {
  if (tab) SetShown(tab->Object().FindBelow("icon_dark"), !selected);
}

void SelectTab(const std::vector<Ref<Button>>& tabs, int index) {
  for (int i = 0; i < std::ssize(tabs); ++i) ShowTab(tabs[i], i == index);
}

void ShowPlotByItsPlate(const SceneObject& model) {
  const std::vector<Renderer*> parts = model.AllBelow<Renderer>();
  const auto plate = std::ranges::find_if(
      parts, [](const Renderer* each) { return each->Object().Name().find("DiMian") != std::string::npos; });
  if (plate == parts.end()) return;
  for (Renderer* each : parts) each->SetOn(each->Object().IsBelow(&(*plate)->Object()));
}
