#include "missions/guide/UIHelpIndicator.h"

#include "app/Common.h"
#include "app/panels/UIManager.h"
#include "scene/GameBehaviour.h"
#include "world/WorldManager.h"

COMPONENT(UIHelpIndicator)

void Common::ShowIndicator(SceneObject* target) {
  constexpr float GlideTime = 0.75f;
  GameBehaviour* pointed = target ? target->Get<GameBehaviour>() : nullptr;
  if (!pointed || target->Name().find("BuildingGodHall") != std::string::npos) return;
  Ref<UIHelpIndicator>& hand = UIHelpIndicator::Current;
  if (!hand || hand->IsDying() || hand->MyTarget.Get() != pointed) {
    hand = UIManager::Replace<UIHelpIndicator>(UIManager::Opening{.Parent = target}, *pointed);
  }
  if (hand) hand->SetBindCamera(GlideTime);
}

void UIHelpIndicator::Create(GameBehaviour& target) {
  MyTarget = target;
  const Rect body = target.MyRect();
  Object().Position = {body.x + body.width / 2 - target.Object().Position.x, body.height / 2};
  Listen(target.OnBehaviourOnClick, &UIHelpIndicator::CloseUI);
}

void UIHelpIndicator::SetBindCamera(float delay) {
  if (MyTarget && WorldManager::Instance) WorldManager::Instance->SetBindingCamera(*MyTarget, delay);
}
