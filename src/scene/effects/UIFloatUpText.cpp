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

// Shows a name and a number, such as "Wood +12". The number 0 is not shown.
void UIFloatUpText::Create(const Vec3& delta, const Color& color, const std::string& name, float count) {
  Object().Position = Object().Position + delta;
  SetText(UILabelName, name);
  SetText(UILabelCount, count > 0 ? "+{0}" : "{0}", count);
  SetShown(UILabelCount, count != 0);
  if (!UILabelName || !UILabelCount) return;
  UILabelName->SetColor(color);
  UILabelCount->SetColor(color);
  // The name is aligned right and the count left, so both labels get the same position. It is chosen so that the whole
  // text is centred.
  const int count_width = count != 0 ? UILabelCount->Width() : 0;
  UILabelName->Object().Position.x = UILabelCount->Object().Position.x =
      static_cast<float>(UILabelName->Width() - count_width) / 2;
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

// Shows a large rising text as a child of `root`. If it belongs to `parent`, older texts of that object make room.
UIFloatUpText* Common::CreateFloatUpTextBig(GameBehaviour* parent, SceneObject* root, const Vec3& delta,
                                            const Color& color, const std::string& name, float count) {
  constexpr float LineHeight = 40;
  static std::vector<Ref<UIFloatUpText>> open_texts;
  UIFloatUpText* text = ShowFloatingText("UIFloatUpTextBig", root, delta, color, name, count);
  if (!text || !parent) return text;
  text->MyParent = parent;
  // Older texts of this object move up by one line.
  std::erase(open_texts, nullptr);
  for (const Ref<UIFloatUpText>& each : open_texts) {
    if (each->MyParent == text->MyParent) each->Object().Position.y += LineHeight;
  }
  open_texts.push_back(text);
  return text;
}
