#include "app/panels/Notifications.h"

#include <algorithm>
#include <vector>

#include "app/Common.h"
#include "app/scenes/UIFogBoard.h"
#include "model/account/AccountInfo.h"
#include "platform/scene/Engine.h"

namespace {

struct Message {
  // The panel that is open where this message should appear. The message waits until there is none.
  Ref<Component>* PanelInPlace;
  std::function<void()> Show;
  int TribeID = AccountInfo::TribeInstID;   // the player that the message is for
  std::string Scene = Engine::SceneName();  // the scene it was posted in
};

std::vector<Message> waiting;                // the oldest first
std::vector<Ref<Component>> open_questions;  // see WaitUntilClosed

}  // namespace

void Notifications::ShowWhenFree(Ref<Component>& place, std::function<void()> show) {
  waiting.push_back({&place, std::move(show)});
  ShowNext();
}

// Shows waiting messages whose places on the screen are free, unless a question is open or the curtain hides the scene.
void Notifications::ShowNext() {
  if (waiting.empty()) return;
  // Drops the messages for a player who was logged in before.
  const auto is_for_previous_player = [](const Message& each) { return each.TribeID != AccountInfo::TribeInstID; };
  std::erase_if(waiting, is_for_previous_player);
  std::erase(open_questions, nullptr);
  if (!open_questions.empty() || UIFogBoard::HidesScene()) return;

  const std::string& scene = Engine::SceneName();
  const bool is_home = Common::Instance && scene == Common::Instance->SceneHome;
  const auto can_be_shown = [&](const Message& each) {
    const bool is_place_free = !*each.PanelInPlace;  // no panel is open where the message should appear
    // At home, the messages of all scenes are shown. Elsewhere, only those of the present scene are.
    return is_place_free && (is_home || each.Scene == scene);
  };
  auto next = std::ranges::find_if(waiting, can_be_shown);
  while (next != waiting.end()) {
    const std::function<void()> show = std::move(next->Show);
    waiting.erase(next);
    show();
    next = std::ranges::find_if(waiting, can_be_shown);
  }
}

void Notifications::WaitUntilClosed(Component& question) { open_questions.emplace_back(question); }
