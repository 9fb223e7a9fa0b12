#include "app/panels/UIManager.h"

#include <algorithm>
#include <string>

#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/scenes/SceneController.h"
#include "platform/base/Log.h"
#include "platform/scene/Engine.h"
#include "platform/ui/touch/WaitsUntilSeen.h"

namespace {

std::vector<Ref<UIGameBehavier>> framed_panels;

}  // namespace

const std::vector<Ref<UIGameBehavier>>& UIManager::UIObjList() { return framed_panels; }

void UIManager::AddUI(UIGameBehavier& panel) {
  std::erase_if(framed_panels, [](const Ref<UIGameBehavier>& each) { return !each; });
  framed_panels.push_back(panel);
}

void UIManager::ClearUIs() {
  OnClearUIs();
  CloseUIsOf(Engine::FrameNumber());
}

void UIManager::CloseUIsOf(long frame) {
  const std::vector<Ref<UIGameBehavier>> panels = framed_panels;  // a copy, because closing a panel may open another
  for (const Ref<UIGameBehavier>& each : panels) {
    if (each && each->IsOpened() && each->CreatedIn() <= frame) each->CloseUIForce();
  }
}

bool UIManager::IsAnyClosingWithSound() {
  return std::ranges::any_of(framed_panels, [](auto& each) { return each && each->IsClosingWithSound(); });
}

void UIManager::WorldClicked(SceneObject* clicked) {
  const std::vector<Ref<UIGameBehavier>> panels = framed_panels;
  for (const Ref<UIGameBehavier>& each : panels) {
    if (each && Touches::IsMeantFor(each->Object())) each->OnDragControlClick(clicked);
  }
}

void UIManager::ShowDiamondNotEnoughDialog() { CommonNetwork::BeginWarning("钻石不够!"); }

// Creates the object of a panel from its template, or with its default layout.
SceneObject* UIManager::Create(const ClassInfo& kind, const Opening& opening) {
  SceneObject* parent = opening.Parent;
  if (!parent && SceneController::Current) parent = SceneController::Current->GetUILayer();
  const std::string path = "UI/" + std::string(opening.Template.empty() ? kind.Name : opening.Template);
  const SceneObject* look = Templates::Has(path) ? Templates::Find(path) : Templates::DefaultLook(kind);
  SceneObject* created = CreateFrom(look, parent);
  const bool has_given_parent = opening.Parent != nullptr;
  if (!created || has_given_parent) return created;
  IgnoreEarlyTaps(*created, opening.IsAskedFor);  // if it comes by itself, the player must have time to see it
  if (!opening.IsAskedFor) Log::Write(LogLevel::Log, std::string(kind.Name) + " comes by itself");
  return created;
}

void UIManager::IgnoreEarlyTaps(SceneObject& panel, bool is_asked_for) {
  if (!is_asked_for) panel.GetOrAdd<WaitsUntilSeen>().IsAskedFor = false;
}
