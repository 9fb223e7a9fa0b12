#pragma once

#include "platform/scene/Component.h"

// A component for an object that has a widget. It makes this widget as wide as a row of buttons. Usually the widget is
// the board on which the buttons lie, which grows and shrinks as buttons appear and disappear. The buttons are siblings
// of the widget's object, or descendants of such siblings. A button does not count while it is hidden, or while a
// TweenPosition moves it to its place in the row.
class SpansButtons : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder + 1; }

  float Margin = 48;      // from the middle of the last button to the end of the widget
  bool Shortest = false;  // if several siblings have rows of buttons, reaches only to the end of the shortest row
  FIELDS(SpansButtons, Margin, Shortest)
};
