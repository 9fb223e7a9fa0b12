#pragma once

#include <functional>

class Component;
class SceneObject;

// The open panels, dialogs, menus and notifications that the Back key can close. Each component that opens says how to
// close it:
//
//   Opened::Add(*this, [this] { OnClickClose(); });
//
// The Back key closes the topmost one. A tap on a dark mask closes the panels that have opened the mask.
namespace Opened {

void Add(Component& opened, std::function<void()> close);
// Register a menu or a notification. The Back key can close menus and notifications, just like panels. But the player
// can go on playing while a menu or a notification is open. Therefore IsAnythingShown and IsCovered below ignore them.
void AddMenu(Component& menu, std::function<void()> close);
void AddNotification(Component& notification, std::function<void()> close);

// Closes the topmost panel, for the Back key. Returns false if nothing is open. A panel that has just opened by itself
// stays open, because the player may not have seen it yet.
bool CloseTopmost();
bool Close(SceneObject& opened);  // false if the object was never added
// The next two functions ignore menus and notifications.
bool IsAnythingShown(const Component* besides = nullptr);
bool IsCovered(const SceneObject& panel);

}  // namespace Opened
