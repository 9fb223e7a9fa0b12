#include "scene/effects/UIFloatUpText.h"

#include "app/Common.h"
#include "app/panels/UIManager.h"
#include "scene/GameBehaviour.h"

COMPONENT(UIFloatUpText)

namespace {

constexpr Color GainColor{0.47f, 0.95f, 0.35f, 1};

UIFloatUpText* ShowFloatingText(std::string_view template_name, SceneObject* parent, const Vec3& delta,
                                const Color& color, const std::string& name, float count) {
  if (!parent) return nullptr;
  return UIManager::Add<UIFloatUpText>({.Template = template_name, .Parent = parent}, delta, color, name, count);
}

}  // namespace

// Shows a text such as "Wood +12". `delta` is added to the position that the text has in the template.
void UIFloatUpText::Create(const Vec3& delta, const Color& color, const std::string& name, float count) {
  Object().Position = Object().Position + delta;
  const bool has_number = count != 0;
  SetText(UILabelName, name);
  SetText(UILabelCount, count > 0 ? "+{0}" : "{0}", count);
  SetShown(UILabelCount, has_number);
  if (!UILabelName || !UILabelCount) return;
  UILabelName->SetColor(color);
  UILabelCount->SetColor(color);
  // The name ends where the number begins. This place is chosen so that both together are centred.
  const int count_width = has_number ? UILabelCount->Width() : 0;
  const float border = static_cast<float>(UILabelName->Width() - count_width) / 2;
  UILabelName->Object().Position.x = border;
  UILabelCount->Object().Position.x = border;
}

void UIFloatUpText::CloseUI() {
  if (IsDying()) return;
  OnFloatUpTextFinish(*this);
  Object().Destroy();
}

UIFloatUpText* Common::CreateFloatUpText(SceneObject* parent, const Vec3& delta, const std::string& name, float count) {
  return CreateFloatUpText(parent, delta, GainColor, name, count);
}

UIFloatUpText* Common::CreateFloatUpText(SceneObject* parent, const Vec3& delta, const Color& color,
                                         const std::string& name, float count) {
  return ShowFloatingText("UIFloatUpText", parent, delta, color, name, count);
}

void Common::CreateFloatUpText(float delay, SceneObject* parent, const Vec3& delta, const std::string& name,
                               float count) {
  if (!Instance) return;
  Instance->After(delay, [=, place = Ref<SceneObject>(parent)] { CreateFloatUpText(place.Get(), delta, name, count); });
}

UIFloatUpText* Common::CreateFloatDownText(SceneObject* parent, const Vec3& delta, const Color& color,
                                           const std::string& name, float count) {
  return ShowFloatingText("UIFloatDownText", parent, delta, color, name, count);
}

// Shows a large text that floats up, as a child of `root`. Older texts about the same object (`parent`) move up to make
// room.
UIFloatUpText* Common::CreateFloatUpTextBig(GameBehaviour* parent, SceneObject* root, const Vec3& delta,
                                            const Color& color, const std::string& name, float count) {
  constexpr float LineHeight = 40;
  static std::vector<Ref<UIFloatUpText>> open_texts;
  UIFloatUpText* new_text = ShowFloatingText("UIFloatUpTextBig", root, delta, color, name, count);
  if (!new_text || !parent) return new_text;
  new_text->MyParent = parent;
  std::erase(open_texts, nullptr);  // texts that have closed
  for (const Ref<UIFloatUpText>& older : open_texts) {
    if (older->MyParent == new_text->MyParent) older->Object().Position.y += LineHeight;
  }
  open_texts.push_back(new_text);
  return new_text;
}
