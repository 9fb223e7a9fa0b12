#include "app/panels/News.h"

#include <algorithm>
#include <vector>

#include "app/Common.h"
#include "app/scenes/UIFogBoard.h"
#include "model/account/AccountInfo.h"
#include "platform/scene/Engine.h"

namespace {

// It is for a player, and for the scene in which it came, or else for his home: what is earned there is told there.
struct Message {
  Ref<Component>* Place;
  std::function<void()> Show;
  int TribeID = AccountInfo::TribeInstID;
  std::string Scene = Engine::SceneName();
};

std::vector<Message> waiting;  // the oldest first
std::vector<Ref<Component>> questions;

}  // namespace

void News::ShowOnceFree(Ref<Component>& place, std::function<void()> show) {
  waiting.push_back({&place, std::move(show)});
  GoOn();
}

void News::GoOn() {
  if (waiting.empty()) return;
  std::erase_if(waiting, [](const Message& each) { return each.TribeID != AccountInfo::TribeInstID; });
  std::erase(questions, nullptr);
  if (!questions.empty() || UIFogBoard::HidesScene()) return;  // he reads something else, or sees nothing
  const std::string& scene = Engine::SceneName();
  const bool is_home = Common::Instance && scene == Common::Instance->SceneHome;
  const auto is_due = [&](const Message& each) { return !*each.Place && (is_home || each.Scene == scene); };
  auto next = waiting.begin();
  while ((next = std::ranges::find_if(waiting, is_due)) != waiting.end()) {
    const std::function<void()> show = std::move(next->Show);
    waiting.erase(next);
    show();
  }
}

void News::WaitFor(Component& question) { questions.emplace_back(question); }
