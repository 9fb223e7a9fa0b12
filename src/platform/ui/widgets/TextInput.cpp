#include "platform/ui/widgets/TextInput.h"

#include <algorithm>
#include <cmath>

#include "platform/base/Text.h"
#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/BoxCollider.h"
#include "platform/ui/touch/EarlyTaps.h"
#include "platform/ui/widgets/Look.h"

COMPONENT(TextInput)

namespace {

constexpr float CaretWidth = 3, UnderlineWidth = 2;
constexpr std::string_view Dot = "•";

Ref<TextInput>& TypingField() {
  static Ref<TextInput> field;
  return field;
}

// Whether the byte continues a letter in UTF-8. False for the first byte of each letter.
bool IsInsideLetter(char byte) { return (byte & 0xC0) == 0x80; }

std::size_t CountLetters(std::string_view text) {
  return text.size() - static_cast<std::size_t>(std::ranges::count_if(text, IsInsideLetter));
}

}  // namespace

TextInput* TextInput::Typing() { return TypingField().Get(); }

void TextInput::Created() {
  Object().GetOrAdd<BoxCollider>();
  m_secret = m_masked;
}

// Gives the keyboard to this field. If another field has the keyboard, the typing there ends first.
void TextInput::StartTyping() {
  if (Typing() == this) return;
  if (Typing()) Typing()->StopTyping();
  TypingField() = this;
  m_was_touched = false;
  Screen::StartTyping(m_secret);
}

void TextInput::StopTyping() {
  if (Typing() != this) return;
  TypingField() = nullptr;
  Screen::StopTyping();
  InsertComposed();
}

// Inserts the unfinished text of an input method, for example the Latin letters for a Chinese word.
void TextInput::InsertComposed() {
  if (m_composed.empty()) return;
  std::erase(m_composed, ' ');  // Some input methods add blanks between the syllables.
  Insert(std::exchange(m_composed, {}));
}

void TextInput::StopWithoutComposed() {
  m_composed.clear();
  StopTyping();
}

void TextInput::SelectAllAndType() {
  StartTyping();
  Select(0, m_value.size());
}

// Tells the input method in each frame where the field is, because the field may move.
void TextInput::Step(float) {
  if (Typing() != this) return;
  const Rect area = Bounds();
  const Placement place = Object().WorldPlacement();
  const Vec2 low = place({area.x, area.y}), high = place({area.x + area.width, area.y + area.height});
  const Vec2 from = Camera::ToPixels({low.x, low.y, 0}), to = Camera::ToPixels({high.x, high.y, 0});
  Screen::PlaceTyping({from.x, from.y, to.x - from.x, to.y - from.y});
}

void TextInput::SetValue(std::string_view value) {
  if (value == m_value) return;
  m_value = value;
  MoveCaret(m_value.size());
  OnChange(Object());
}

void TextInput::Select(std::size_t start, std::size_t end) {
  m_anchor = std::min(start, m_value.size());
  m_caret = std::min(end, m_value.size());
}

std::size_t TextInput::PreviousLetter(std::size_t place) const {
  while (place > 0 && IsInsideLetter(m_value[--place])) {
  }
  return place;
}

std::size_t TextInput::NextLetter(std::size_t place) const {
  while (place < m_value.size() && ++place < m_value.size() && IsInsideLetter(m_value[place])) {
  }
  return place;
}

// A masked text counts as a single word. Otherwise jumps from word to word would reveal where it has special
// characters.
bool TextInput::IsInWord(std::size_t letter) const {
  return m_masked || IsLetterOrDigit(ToUtf16(m_value.substr(letter, NextLetter(letter) - letter))[0]);
}

std::size_t TextInput::WordStart(std::size_t place) const {
  while (place > 0 && IsInWord(PreviousLetter(place))) place = PreviousLetter(place);
  return place;
}

std::size_t TextInput::WordEnd(std::size_t place) const {
  while (place < m_value.size() && IsInWord(place)) place = NextLetter(place);
  return place;
}

// Replaces the selected text by a new one, without control characters. Cuts the new text where the value would exceed
// its limit.
void TextInput::Insert(std::string_view text) {
  std::string value = m_value.substr(0, SelectionStart());
  const std::string rest = m_value.substr(SelectionEnd());
  while (!text.empty()) {
    std::size_t bytes = 1;  // of the next letter
    while (bytes < text.size() && IsInsideLetter(text[bytes])) ++bytes;
    const std::string_view letter = text.substr(0, bytes);
    text.remove_prefix(bytes);
    const bool is_control = letter.size() == 1 && static_cast<unsigned char>(letter[0]) < ' ';
    if (is_control) continue;
    if (m_limit > 0 && Utf16Length(value + std::string(letter) + rest) > static_cast<std::size_t>(m_limit)) break;
    value += letter;
  }
  const std::size_t caret = value.size();
  const bool is_new = value + rest != m_value;
  m_value = value + rest;
  MoveCaret(caret);
  if (is_new) OnChange(Object());
}

// Handles the keyboard while the player types into this field.
void TextInput::TakeKey(const InputEvent& event) {
  if (event.What == InputEvent::Kind::Leave) return InsertComposed();  // the window has lost the keyboard
  if (event.What == InputEvent::Kind::Compose) {
    const bool has_selection = m_anchor != m_caret;
    if (has_selection && !event.Text.empty()) DeleteSelection();
    m_composed = event.Text;  // the unfinished text of an input method
    return;
  }
  if (event.What == InputEvent::Kind::Text) {
    m_composed.clear();
    return Insert(event.Text);
  }
  const std::optional<std::size_t> new_caret = CaretAfter(event);
  if (!new_caret) return Edit(event.Key);
  if (event.WithShift) {
    Select(m_anchor, *new_caret);
  } else {
    MoveCaret(*new_caret);
  }
}

// Returns the new place of the caret after a key such as "left" or "end". Returns nothing for all other keys.
std::optional<std::size_t> TextInput::CaretAfter(const InputEvent& key) const {
  const bool ends_selection = m_anchor != m_caret && !key.WithShift;
  std::size_t place = m_caret;
  switch (key.Key) {
    case KeyCode::Left:
      return ends_selection ? SelectionStart() : PreviousLetter(m_caret);
    case KeyCode::Right:
      return ends_selection ? SelectionEnd() : NextLetter(m_caret);
    case KeyCode::WordLeft:
      while (place > 0 && !IsInWord(PreviousLetter(place))) place = PreviousLetter(place);  // skips the gap
      return WordStart(place);
    case KeyCode::WordRight:
      while (place < m_value.size() && !IsInWord(place)) place = NextLetter(place);  // skips the gap
      return WordEnd(place);
    case KeyCode::Home:
      return 0;
    case KeyCode::End:
      return m_value.size();
    default:
      return std::nullopt;
  }
}

// Handles Enter, Tab, and the keys that delete, select, copy or paste text.
void TextInput::Edit(KeyCode key) {
  const bool has_selection = m_anchor != m_caret;
  switch (key) {
    case KeyCode::Enter:
      OnSubmit(Object());
      break;
    case KeyCode::Backspace:
      if (!has_selection) Select(PreviousLetter(m_caret), m_caret);
      DeleteSelection();
      break;
    case KeyCode::Delete:
      if (!has_selection) Select(NextLetter(m_caret), m_caret);
      DeleteSelection();
      break;
    case KeyCode::Tab:
      TypeIntoNextField();
      break;
    case KeyCode::SelectAll:
      Select(0, m_value.size());
      break;
    case KeyCode::Paste:
      Insert(Screen::ClipboardText());
      break;
    case KeyCode::Copy:
    case KeyCode::Cut:
      if (!has_selection || m_masked) break;  // a masked text cannot be copied
      Screen::SetClipboardText(m_value.substr(SelectionStart(), SelectionEnd() - SelectionStart()));
      if (key == KeyCode::Cut) DeleteSelection();
      break;
    default:
      break;
  }
}

// For the Tab key: goes to the next visible text field, and from the last one to the first.
void TextInput::TypeIntoNextField() {
  std::vector<TextInput*> fields = Engine::Root().AllBelow<TextInput>();
  std::erase_if(fields, [](const TextInput* each) { return !each->IsActive(); });
  const auto self = std::ranges::find(fields, this);
  if (self == fields.end()) return;
  const auto next = self + 1 == fields.end() ? fields.begin() : self + 1;
  (*next)->SelectAllAndType();
}

// A tap gives the field the keyboard and puts the caret under the finger. A double tap selects the word.
void TextInput::Pressed(bool pressed) {
  if (!pressed) return;
  if (!m_composed.empty()) StopTyping();  // inserts the unfinished text of the input method before the caret moves
  StartTyping();
  m_was_touched = true;  // lets the Back key end the typing instead of closing the panel
  const std::size_t place = PlaceUnderFinger();
  const Touches::Time now = Touches::Now();
  constexpr std::chrono::duration<float> LongestDoubleTap(EarlyTaps::SlowDoubleTap);
  const bool is_double_tap = now - m_press_time < LongestDoubleTap && place == m_pressed_place;
  m_press_time = now;
  m_pressed_place = place;
  if (is_double_tap) {
    Select(WordStart(place), WordEnd(place));
  } else {
    MoveCaret(place);
  }
}

void TextInput::Dragged(Vec2) { Select(m_anchor, PlaceUnderFinger()); }

std::string TextInput::DrawnText() const {
  std::string text = m_value;
  if (Typing() == this) text.insert(m_caret, m_composed);
  if (!m_masked) return text;
  std::string dots;
  for (std::size_t i = CountLetters(text); i > 0; --i) dots += Dot;
  return dots;
}

std::string TextInput::ShownText() const {
  const std::string text = DrawnText();
  return text.empty() ? m_default_text : text;
}

// Converts a byte index in m_value to a byte index in DrawnText().
std::size_t TextInput::ToDrawn(std::size_t place) const {
  const std::size_t composed_before = place < m_caret ? 0 : DrawnLength(m_composed);  // drawn before the caret
  return DrawnLength(std::string_view(m_value).substr(0, place)) + composed_before;
}

// Returns how many bytes `text` has when this field draws it. A masked field, such as one for a password, draws a dot
// instead of each letter.
std::size_t TextInput::DrawnLength(std::string_view text) const {
  return m_masked ? Dot.size() * CountLetters(text) : text.size();
}

// Returns the place in the text that is nearest to the finger, as an index into m_value.
std::size_t TextInput::PlaceUnderFinger() const {
  const Vec3 finger = Camera::FromPixels(Touches::PositionOn(Object()));
  const Vec2 point = Object().WorldPlacement().ToLocal({finger.x, finger.y});
  const std::size_t touched = Layout().OffsetAt(point - TextCorner());
  std::size_t place = 0;
  while (place < m_value.size() && ToDrawn(place) < touched) place = NextLetter(place);
  return place;
}

// The lower left corner of the text. While the player types, a text that is too long for the field is moved to the left
// to show the caret.
Vec2 TextInput::TextCorner() const {
  const Rect area = Bounds();
  const float caret_end = CaretAt(m_caret).x + CaretWidth;
  const float hidden_width = Typing() == this ? std::max(caret_end - area.width, 0.0f) : 0;
  return {area.x - hidden_width, area.y + (area.height - Layout().Size().y) / 2};
}

// Draws the text or the default text and, while the player types, the selection and the caret.
void TextInput::Draw(Canvas& canvas, const Placement& place, const Paint& paint) const {
  const Paint own_paint = Tinted(paint, Color());
  const Vec2 corner = TextCorner();
  const float height = Layout().Size().y;
  canvas.PushClip(place.Around(Bounds()));
  if (Typing() == this) {
    const float from = CaretAt(SelectionStart()).x, to = CaretAt(SelectionEnd()).x, caret = CaretAt(m_caret).x;
    canvas.DrawRect({corner.x + from, corner.y, to - from, height}, place, Look::Selection);
    canvas.DrawRect({corner.x + caret, corner.y, CaretWidth, height}, place, own_paint.Multiply);
    // Underlines the unfinished text of an input method, which ends at the caret.
    const float composed_from = Layout().CaretAt(ToDrawn(m_caret) - DrawnLength(m_composed)).x;
    const Rect underline{corner.x + composed_from, corner.y, caret - composed_from, UnderlineWidth};
    canvas.DrawRect(underline, place, own_paint.Multiply);
  }
  if (Layout().LetterCount() > 0) {
    canvas.DrawText(Layout(), corner, place, own_paint);
  } else {
    constexpr ::Color HalfTransparent{1, 1, 1, 0.5f};
    const TextLayout& default_text = m_default_layout.Get(m_default_text, Style());
    canvas.DrawText(default_text, corner, place, Tinted(own_paint, HalfTransparent));
  }
  canvas.PopClip();
}

Rect TextInput::BuildDefaultLook(std::string_view name, const DefaultParts&) {
  const Rect area{-160, -32, 320, 64};
  m_default_text = Look::CaptionOf(name);
  m_masked = name.find("Password") != name.npos || name.find("Psw") != name.npos;
  m_color = Look::Ink;
  SetSize(area.width - 32, area.height - 16);
  Look::AddBackground(Object(), "Field", area);
  return area;
}
