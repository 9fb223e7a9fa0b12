#pragma once

#include <functional>

#include "app/panels/UIManager.h"

// A queue for the messages that the game shows by itself, such as a reward, a new grade or a mission that is achieved.
// A message stays for a few seconds, or until the player taps on it. Messages that share a place on the screen (see
// UIManager::PlaceOf) appear one after the other. No message appears while a question or a dialogue is open, or while
// the curtain hides the scene.
//
//   Notifications::Post<UIPopTribeUpgrade>(old_grade, new_grade);
namespace Notifications {

void ShowWhenFree(Ref<Component>& place, std::function<void()> show);
void ShowNext();                            // is called once per frame
void WaitUntilClosed(Component& question);  // no message appears as long as this component exists

// Opens the panel `Message`. If another message, a question, a dialogue or the curtain is in the way, the panel opens
// later. The arguments are copied, so that they still exist then.
template <class Message, class... Arguments>
void Post(Arguments... arguments) {
  ShowWhenFree(UIManager::Open<typename UIManager::PlaceOf<Message>::Type>,
               [=] { UIManager::Replace<Message>(arguments...); });
}

}  // namespace Notifications
