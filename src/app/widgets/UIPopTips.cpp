/*
 * Lays out a tip bubble and keeps it on the screen. Both ShowPopTips overloads pass their texts to
 * UIManager::Replace through ShowTipBubble, and then shift the new bubble with MoveBy. The Create
 * overloads write the labels before Fit measures them, and MoveBy relies on the background size
 * that Fit has set.
 */
#include "app/widgets/UIPopTips.h"

#include <algorithm>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "platform/draw/Screen.h"

COMPONENT(UIPopTips)

namespace {

template <class... Texts>
UIPopTips* ShowTipBubble(SceneObject* parent, const Vec3& delta_pos, const Texts&... texts) {
  // Without a parent, Replace is not called and the result is null.
  UIPopTips* tips = parent ? UIManager::Replace<UIPopTips>({.Parent = parent}, texts...) : nullptr;
  if (tips) tips->MoveBy(delta_pos);
  return tips;
}

}  // namespace

void UIPopTips::Create(const std::string& words) {
  SetText(UILableTips, words);
  Fit(false);
}

void UIPopTips::Create(const std::string& words, const std::string& name, int grade) {
  SetText(UILableTips, words);
  SetText(UILabelName, name);
  SetText(UILabelGrage, "第{0}级", grade);
  Fit(true);
}

// Fits the bubble around the text and, if there is a heading, around the line with name and grade above it.
void UIPopTips::Fit(bool has_heading) {
  constexpr float MaxTipWidth = 420, Rim = 20, HeadingHeight = 40;
  for (const Ref<Label>& each : {UILabelName, UILabelGrage, UILabelInfo}) SetShown(each, has_heading);
  // Both heading labels are needed even for a plain tip; otherwise the layout is skipped.
  if (!UISpriteBg || !UILableTips || !UILabelName || !UILabelGrage) return;
  if (UILableTips->NaturalSize().x > MaxTipWidth) UILableTips->SetWidth(MaxTipWidth);
  auto width = static_cast<float>(UILableTips->Width());
  float top = Rim + static_cast<float>(UILableTips->Height());  // upper edge of the texts
  if (has_heading) {
    // With a tip of 250, a name of 200 and a grade of 60, the width is 200 + 60 + 20 = 280, and
    // the background becomes 320 wide.
    width = std::max(width, static_cast<float>(UILabelName->Width() + UILabelGrage->Width()) + Rim);
    top += HeadingHeight;
  }
  UISpriteBg->SetSize(width + 2 * Rim, top + Rim);
  UILableTips->Object().Position = {-width / 2, Rim, 0};  // its lower left corner
  UILabelName->Object().Position = {-width / 2, top, 0};  // its upper left corner
  UILabelGrage->Object().Position = {width / 2, top, 0};  // its upper right corner
}

// Moves the bubble by `delta_pos`, but not beyond the edges of the screen.
void UIPopTips::MoveBy(const Vec3& delta_pos) {
  Object().Position = Object().Position + delta_pos;
  if (!UISpriteBg) return;
  const Rect area = UISpriteBg->Object().WorldPlacement().Around(UISpriteBg->Bounds());
  const Vec2 corner = Common::ConvertWorldToScreen({area.x, area.y}), edge = Screen::Units() * 0.5f;
  // With edge.x = 640 and a bubble 300 wide, a corner at 400 moves to 340. A bubble larger than
  // the screen keeps its left and lower edges inside, since max is applied last.
  const Vec2 inside{std::max(std::min(corner.x, edge.x - area.width), -edge.x),
                    std::max(std::min(corner.y, edge.y - area.height), -edge.y)};
  Object().SetWorldPosition(Object().WorldPosition() + Vec3{inside.x - corner.x, inside.y - corner.y, 0});
}

UIPopTips* CommonNetwork::ShowPopTips(const std::string& words, SceneObject* parent, const Vec3& delta_pos) {
  return ShowTipBubble(parent, delta_pos, words);
}

UIPopTips* CommonNetwork::ShowPopTips(const std::string& words, const std::string& name, int grade, SceneObject* parent,
                                      const Vec3& delta_pos) {
  return ShowTipBubble(parent, delta_pos, words, name, grade);
}

void CommonNetwork::ClosePopTips() { UIManager::Close<UIPopTips>(); }
