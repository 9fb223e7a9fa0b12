#pragma once

#include <functional>

class Component;
class SceneObject;

// The open panels, dialogs, menus and notifications that the Back key can close. Each component that opens says how to
// close it:
//
//   Opened::Add(*this, [this] { OnClickClose(); });
namespace Opened {

void Add(Component& opened, std::function<void()> close);
// Menus and notifications do not interrupt the game, but the Back key can close them.
void AddMenu(Component& menu, std::function<void()> close);
void AddNotification(Component& notification, std::function<void()> close);

// For the Back key. Returns false if nothing is open.
bool CloseTopmost();
bool Close(SceneObject& opened);  // false if the object was never added
// The next two functions ignore menus and notifications.
bool IsAnythingShown(const Component* besides = nullptr);
bool IsCovered(const SceneObject& panel);

}  // namespace Opened
