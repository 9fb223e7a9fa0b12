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

// A line of text that the player types. Its background is a widget of its own.
class TextInput : public Widget {
 public:
  const std::string& Value() const { return m_value; }
  void SetValue(std::string_view value);
  BoundEvent<> OnChange;  // of the value, by the player or by SetValue
  BoundEvent<> OnSubmit;  // Enter was pressed

  // What stands there while the value is empty.
  void SetDefaultText(std::string_view text) { m_default_text = text; }
  // The most UTF-16 units that can be typed; 0 is any number.
  void SetLimit(int limit) { m_limit = limit; }
  // Shows dots in place of the letters.
  void SetMasked(bool masked) { m_masked = masked; }
  // What the player reads: the value, dots in its place, or the default text.
  std::string ShownText() const;

  // The field that the keyboard writes into: the one that was touched, until something else is. Null without one.
  static TextInput* Typing();
  void StartTyping();
  void StopTyping();  // the letters that an input method still composes stay
  // With all of the value selected, for a field that nobody has to touch first.
  void SelectAllAndType();

  // Places in the value, in bytes. Without a selection both are where the caret is.
  std::size_t SelectionStart() const { return std::min(m_anchor, m_caret); }
  std::size_t SelectionEnd() const { return std::max(m_anchor, m_caret); }
  // The caret comes to the end.
  void Select(std::size_t start, std::size_t end);

 private:
  friend class Touches;
  void Created() override;
  void Step(float seconds) override;
  void Disabled() override { Abandon(); }
  void Destroyed() override { Abandon(); }
  void Pressed(bool pressed) override;
  void Dragged(Vec2 pixels) override;
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

  void TakeKey(const InputEvent& event);
  std::optional<std::size_t> CaretAfter(const InputEvent& key) const;  // none for a key that does not move it
  void Edit(KeyCode key);
  void Insert(std::string_view text);  // in place of the selection
  void MoveCaret(std::size_t place) { Select(place, place); }
  std::size_t Before(std::size_t place) const;  // by one letter
  std::size_t After(std::size_t place) const;
  bool IsInWord(std::size_t letter) const;
  std::size_t WordStart(std::size_t place) const;  // of the word that the place lies in, or at the end of
  std::size_t WordEnd(std::size_t place) const;
  void TypeIntoNext();
  void KeepComposed();
  void Abandon();

  std::string Letters() const;  // as drawn: with dots, and what is being composed
  std::size_t ToLetters(std::size_t place) const;
  std::size_t ShownLength(std::string_view text) const;  // in Letters()
  std::size_t PlaceUnderFinger() const;
  const TextLayout& Layout() const { return m_layout.Get(Letters(), Style()); }
  Vec2 CaretAt(std::size_t place) const { return Layout().CaretAt(ToLetters(place)); }
  Vec2 Corner() const;  // where the text begins; a long one is moved to show the caret
  TextStyle Style() const { return {.Size = m_font_size, .Markup = false}; }

  std::string m_value;
  std::string m_default_text;
  std::string m_composed;  // in an input method, and not yet chosen; stands before the caret
  std::size_t m_anchor = 0, m_caret = 0;
  int m_limit = 0;
  bool m_masked = false;
  bool m_secret = false;       // it began as a masked one
  bool m_was_touched = false;  // and types for that reason
  std::chrono::steady_clock::time_point m_press_time;
  std::size_t m_pressed_place = 0;
  float m_font_size = 26;
  TextCache m_layout, m_default_layout;

  FIELDS(TextInput, m_value, m_default_text, m_limit, m_masked, m_font_size, OnChange, OnSubmit)
};
