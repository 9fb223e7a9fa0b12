#pragma once

#include <functional>

class Button;
class Component;
struct TaskData;

// Where the sea map tells a story, points at something, or leads the player back.
namespace MapGuide {

// Plays the dialog and then goes on, unless the owner has gone meanwhile. Without a dialog it goes on at once.
void PlayStory(Component& owner, int dialog_id, std::function<void()> then);
// The dialog that opens a task, the first time that it is asked for in a run; then 0.
int TakeOpeningDialog(const TaskData& row);

void PointAt(Button& button);
void ClosePointer();

// A player who came for what a warrior lacks is taken back to that warrior's slot.
void ReturnToWarrior();

}  // namespace MapGuide
