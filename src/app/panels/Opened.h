#pragma once

#include <functional>

class Component;
class SceneObject;

// What lies open over the game until the player is done with it. Whoever opens so tells how it is closed:
//
//   Opened::Add(*this, [this] { OnClickClose(); });
//
// The Back key closes the topmost, and nothing else; a touch of a mask closes those it lies behind.
namespace Opened {

void Add(Component& opened, std::function<void()> close);
void AddRow(Component& row, std::function<void()> close);    // of buttons that unfolds: it occupies nobody
void AddNews(Component& news, std::function<void()> close);  // the same for what goes by itself
bool CloseTopmost();              // of those that are shown, unless it waits for the hand; false when there is none
bool Close(SceneObject& opened);  // false when it is none of them
bool IsAnythingShown(const Component* besides = nullptr);  // that occupies the player
bool IsCovered(const SceneObject& panel);                  // by something of that kind

}  // namespace Opened
