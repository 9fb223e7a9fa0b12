#pragma once

#include <functional>

#include "app/panels/UIManager.h"

// What the game tells by itself: a reward, a new grade, a goal that is met. Each message has its place on the screen
// for a few seconds, or until it is touched, and the next one for that place waits its turn. All wait while a question
// or a dialogue is open, and while the curtain hides the scene.
//
//   News::Tell<UIPopTribeUpgrade>(old_grade, new_grade);
namespace News {

void ShowOnceFree(Ref<Component>& place, std::function<void()> show);
void GoOn();                        // once a frame
void WaitFor(Component& question);  // until it has gone

// The arguments are kept meanwhile.
template <class Message, class... Arguments>
void Tell(Arguments... arguments) {
  ShowOnceFree(UIManager::Open<typename UIManager::PlaceOf<Message>::Type>,
               [=] { UIManager::Replace<Message>(arguments...); });
}

}  // namespace News
