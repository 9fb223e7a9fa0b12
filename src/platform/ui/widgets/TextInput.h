#pragma once

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <optional>
#include <string>

#include "platform/draw/Input.h"
#include "platform/draw/TextLayout.h"
#include "platform/scene/BoundEvent.h"
#include "platform/ui/widgets/TextCache.h"
#include "platform/ui/widgets/Widget.h"

// A text field with a single line. It draws the text and the caret; the background is another widget.
class TextInput : public Widget {
 public:
  const std::string& Value() const { return m_value; }
  void SetValue(std::string_view value);
  BoundEvent<> OnChange;  // the value has changed, by the player or by SetValue
  BoundEvent<> OnSubmit;  // the player has pressed Enter

  // The text that is shown while the field is empty.
  void SetDefaultText(std::string_view text) { m_default_text = text; }
  // The largest number of UTF-16 units that can be typed; 0 for no limit.
  void SetLimit(int limit) { m_limit = limit; }
  // Shows dots instead of letters, for passwords.
  void SetMasked(bool masked) { m_masked = masked; }
  // The text as the player sees it: the value, or dots instead of its letters if the field is masked. While the field
  // is empty, this is the default text.
  std::string ShownText() const;

  // The field that has the keyboard; null if there is none. A tap on a field gives it the keyboard, and a tap anywhere
  // else takes it away.
  static TextInput* Typing();
  void StartTyping();
  void StopTyping();  // keeps the letters that an input method is still composing
  // Gives this field the keyboard focus and selects the whole text, so that the player can replace it without tapping
  // on the field first.
  void SelectAllAndType();

  // The selected part of the value, in bytes. If nothing is selected, both are the position of the caret.
  std::size_t SelectionStart() const { return std::min(m_anchor, m_caret); }
  std::size_t SelectionEnd() const { return std::max(m_anchor, m_caret); }
  // Selects a part of the value and puts the caret to `end`.
  void Select(std::size_t start, std::size_t end);

 private:
  friend class Touches;
  void Created() override;
  void Step(float seconds) override;
  void Disabled() override { StopWithoutComposed(); }
  void Destroyed() override { StopWithoutComposed(); }
  void Pressed(bool pressed) override;
  void Dragged(Vec2 pixels) override;
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

  void TakeKey(const InputEvent& event);
  std::optional<std::size_t> CaretAfter(const InputEvent& key) const;
  void Edit(KeyCode key);
  void Insert(std::string_view text);
  void DeleteSelection() { Insert(""); }
  void MoveCaret(std::size_t place) { Select(place, place); }
  std::size_t PreviousLetter(std::size_t place) const;
  std::size_t NextLetter(std::size_t place) const;
  bool IsInWord(std::size_t letter) const;
  std::size_t WordStart(std::size_t place) const;
  std::size_t WordEnd(std::size_t place) const;
  void TypeIntoNextField();
  void InsertComposed();
  void StopWithoutComposed();

  // In these functions, a "place" is a byte index into m_value, not into the drawn text.
  std::string DrawnText() const;
  std::size_t ToDrawn(std::size_t place) const;
  std::size_t DrawnLength(std::string_view text) const;
  std::size_t PlaceUnderFinger() const;
  const TextLayout& Layout() const { return m_layout.Get(DrawnText(), Style()); }
  Vec2 CaretAt(std::size_t place) const { return Layout().CaretAt(ToDrawn(place)); }
  Vec2 TextCorner() const;
  TextStyle Style() const { return {.Size = m_font_size, .Markup = false}; }

  std::string m_value;
  std::string m_default_text;
  std::string m_composed;                 // the text that an input method is composing, shown before the caret
  std::size_t m_anchor = 0, m_caret = 0;  // the ends of the selection; the caret is the one that moves
  int m_limit = 0;
  bool m_masked = false;
  // Whether the field is for a password. This does not change when SetMasked(false) makes the password readable.
  bool m_secret = false;
  bool m_was_touched = false;                          // the player has tapped the field since the typing began
  std::chrono::steady_clock::time_point m_press_time;  // the time of the last touch
  std::size_t m_pressed_place = 0;                     // where the last touch has hit the text: an index into m_value
  float m_font_size = 26;
  TextCache m_layout, m_default_layout;

  FIELDS(TextInput, m_value, m_default_text, m_limit, m_masked, m_font_size, OnChange, OnSubmit)
};
