#pragma once

#include <functional>

#include "app/panels/UIManager.h"

// Queues messages that the game shows by itself, such as a reward. Each waits until no question or other message is in
// the way:
//
//   Notifications::Post<UIPopTribeUpgrade>(old_grade, new_grade);
namespace Notifications {

void ShowWhenFree(Ref<Component>& place, std::function<void()> show);
void ShowNext();                            // is called once per frame
void WaitUntilClosed(Component& question);  // no message appears as long as this component exists

// Opens the panel `Message`, or queues it, for example while a question is open.
template <class Message, class... Arguments>
void Post(Arguments... arguments) {
  ShowWhenFree(UIManager::Open<typename UIManager::PlaceOf<Message>::Type>,
               [=] { UIManager::Replace<Message>(arguments...); });
}

}  // namespace Notifications
