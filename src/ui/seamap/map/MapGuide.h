#pragma once

#include <functional>

class Button;
class Component;
struct TaskData;

// Guides the player on the sea map with stories and the guide hand.
namespace MapGuide {

// Shows the dialog, and calls `then` when the dialog has ended. If dialog_id is 0, calls `then` immediately.
void PlayStory(Component& owner, int dialog_id, std::function<void()> then);
// Returns the id of the dialog that introduces the task. Later calls for the same player and task return 0 until the
// program ends.
int TakeOpeningDialog(const TaskData& row);

void PointAt(Button& button);  // lets the guide hand point at the button
void ClosePointer();

// If the player came to the map for an item that a warrior lacks, closes the map and opens the warrior's panel again,
// at the slot for that item.
void ReturnToWarrior();

}  // namespace MapGuide
