#include "platform/ui/widgets/TextInput.h"

#include <algorithm>
#include <cmath>

#include "platform/base/Text.h"
#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/BoxCollider.h"
#include "platform/ui/touch/Touches.h"
#include "platform/ui/widgets/Look.h"

COMPONENT(TextInput)

namespace {

constexpr float CaretWidth = 3, LineWidth = 2;
constexpr std::string_view Dot = "•";

Ref<TextInput>& TypingField() {
  static Ref<TextInput> field;
  return field;
}

bool IsInsideLetter(char byte) { return (byte & 0xC0) == 0x80; }  // of UTF-8

std::size_t CountLetters(std::string_view text) {
  return text.size() - static_cast<std::size_t>(std::ranges::count_if(text, IsInsideLetter));
}

}  // namespace

TextInput* TextInput::Typing() { return TypingField().Get(); }

void TextInput::Created() {
  Object().GetOrAdd<BoxCollider>();
  m_secret = m_masked;
}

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
  KeepComposed();
}

void TextInput::KeepComposed() {
  if (m_composed.empty()) return;
  std::erase(m_composed, ' ');  // it is the input method that sets syllables apart
  Insert(std::exchange(m_composed, {}));
}

void TextInput::Abandon() {
  m_composed.clear();
  StopTyping();
}

void TextInput::SelectAllAndType() {
  StartTyping();
  Select(0, m_value.size());
}

// A field that moves, or a window that changes, takes the input method's choice along.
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

std::size_t TextInput::Before(std::size_t place) const {
  while (place > 0 && IsInsideLetter(m_value[--place])) {
  }
  return place;
}

std::size_t TextInput::After(std::size_t place) const {
  while (place < m_value.size() && ++place < m_value.size() && IsInsideLetter(m_value[place])) {
  }
  return place;
}

// A password is one word: how it is made up is nobody's business.
bool TextInput::IsInWord(std::size_t letter) const {
  return m_masked || IsLetterOrDigit(ToUtf16(m_value.substr(letter, After(letter) - letter))[0]);
}

std::size_t TextInput::WordStart(std::size_t place) const {
  while (place > 0 && IsInWord(Before(place))) place = Before(place);
  return place;
}

std::size_t TextInput::WordEnd(std::size_t place) const {
  while (place < m_value.size() && IsInWord(place)) place = After(place);
  return place;
}

void TextInput::Insert(std::string_view text) {
  std::string value = m_value.substr(0, SelectionStart());
  const std::string rest = m_value.substr(SelectionEnd());
  for (std::size_t i = 0, next = 0; i < text.size(); i = next) {
    for (next = i + 1; next < text.size() && IsInsideLetter(text[next]);) ++next;
    const std::string_view letter = text.substr(i, next - i);
    if (letter.size() == 1 && static_cast<unsigned char>(letter[0]) < ' ') continue;
    if (m_limit > 0 && Utf16Length(value + std::string(letter) + rest) > static_cast<std::size_t>(m_limit)) break;
    value += letter;
  }
  const std::size_t caret = value.size();
  const bool is_new = value + rest != m_value;
  m_value = value + rest;
  MoveCaret(caret);
  if (is_new) OnChange(Object());
}

void TextInput::TakeKey(const InputEvent& event) {
  if (event.What == InputEvent::Kind::Leave) return KeepComposed();
  if (event.What == InputEvent::Kind::Compose) {
    if (m_anchor != m_caret && !event.Text.empty()) Insert("");
    m_composed = event.Text;
    return;
  }
  if (event.What == InputEvent::Kind::Text) {
    m_composed.clear();
    return Insert(event.Text);
  }
  if (const std::optional<std::size_t> place = CaretAfter(event))
    return Select(event.WithShift ? m_anchor : *place, *place);
  Edit(event.Key);
}

std::optional<std::size_t> TextInput::CaretAfter(const InputEvent& key) const {
  const bool leaves_selection = m_anchor != m_caret && !key.WithShift;
  std::size_t place = m_caret;
  switch (key.Key) {
    case KeyCode::Left:
      return leaves_selection ? SelectionStart() : Before(m_caret);
    case KeyCode::Right:
      return leaves_selection ? SelectionEnd() : After(m_caret);
    case KeyCode::WordLeft:
      while (place > 0 && !IsInWord(Before(place))) place = Before(place);
      return WordStart(place);
    case KeyCode::WordRight:
      while (place < m_value.size() && !IsInWord(place)) place = After(place);
      return WordEnd(place);
    case KeyCode::Home:
      return 0;
    case KeyCode::End:
      return m_value.size();
    default:
      return std::nullopt;
  }
}

void TextInput::Edit(KeyCode key) {
  const bool selected = m_anchor != m_caret;
  switch (key) {
    case KeyCode::Enter:
      OnSubmit(Object());
      break;
    case KeyCode::Backspace:
      if (!selected) m_anchor = Before(m_caret);
      Insert("");
      break;
    case KeyCode::Delete:
      if (!selected) m_anchor = After(m_caret);
      Insert("");
      break;
    case KeyCode::Tab:
      TypeIntoNext();
      break;
    case KeyCode::SelectAll:
      Select(0, m_value.size());
      break;
    case KeyCode::Paste:
      Insert(Screen::ClipboardText());
      break;
    case KeyCode::Copy:
    case KeyCode::Cut:
      if (!selected || m_masked) break;
      Screen::SetClipboardText(m_value.substr(SelectionStart(), SelectionEnd() - SelectionStart()));
      if (key == KeyCode::Cut) Insert("");
      break;
    default:
      break;
  }
}

void TextInput::TypeIntoNext() {
  std::vector<TextInput*> fields = Engine::Root().AllBelow<TextInput>();
  std::erase_if(fields, [](const TextInput* each) { return !each->IsActive(); });
  const auto self = std::ranges::find(fields, this);
  if (self == fields.end()) return;
  (self + 1 == fields.end() ? fields.front() : self[1])->SelectAllAndType();
}

void TextInput::Pressed(bool pressed) {
  if (!pressed) return;
  if (!m_composed.empty()) StopTyping();
  StartTyping();
  m_was_touched = true;
  const std::size_t place = PlaceUnderFinger();
  const Touches::Time now = Touches::Now();
  constexpr std::chrono::duration<float> DoubleClick(Touches::SlowDoubleTap);
  const bool again = now - std::exchange(m_press_time, now) < DoubleClick;
  if (std::exchange(m_pressed_place, place) == place && again) {
    Select(WordStart(place), WordEnd(place));
  } else {
    MoveCaret(place);
  }
}

void TextInput::Dragged(Vec2) { Select(m_anchor, PlaceUnderFinger()); }

std::string TextInput::Letters() const {
  std::string text = m_value;
  if (Typing() == this) text.insert(m_caret, m_composed);
  if (!m_masked) return text;
  std::string dots;
  for (std::size_t i = CountLetters(text); i > 0; --i) dots += Dot;
  return dots;
}

std::string TextInput::ShownText() const {
  const std::string letters = Letters();
  return letters.empty() ? m_default_text : letters;
}

std::size_t TextInput::ToLetters(std::size_t place) const {
  return ShownLength(std::string_view(m_value).substr(0, place)) + (place < m_caret ? 0 : ShownLength(m_composed));
}

std::size_t TextInput::ShownLength(std::string_view text) const {
  return m_masked ? Dot.size() * CountLetters(text) : text.size();
}

std::size_t TextInput::PlaceUnderFinger() const {
  const Vec3 finger = Camera::FromPixels(Touches::PositionOn(Object()));
  const Vec2 point = Object().WorldPlacement().ToLocal({finger.x, finger.y});
  const std::size_t letter = Layout().OffsetAt(point - Corner());
  std::size_t place = 0;
  while (place < m_value.size() && ToLetters(place) < letter) place = After(place);
  return place;
}

Vec2 TextInput::Corner() const {
  const Rect area = Bounds();
  const float caret = CaretAt(m_caret).x + CaretWidth;
  const float hidden = Typing() == this ? std::max(caret - area.width, 0.0f) : 0;
  return {area.x - hidden, area.y + (area.height - Layout().Size().y) / 2};
}

void TextInput::Draw(Canvas& canvas, const Placement& place, const Paint& paint) const {
  const Paint own = Tinted(paint, Color());
  const Vec2 corner = Corner();
  const float height = Layout().Size().y;
  canvas.PushClip(place.Around(Bounds()));
  if (Typing() == this) {
    const float from = CaretAt(SelectionStart()).x, to = CaretAt(SelectionEnd()).x, caret = CaretAt(m_caret).x;
    canvas.DrawRect({corner.x + from, corner.y, to - from, height}, place, Look::Selection);
    canvas.DrawRect({corner.x + caret, corner.y, CaretWidth, height}, place, own.Multiply);
    const float composed = Layout().CaretAt(ToLetters(m_caret) - ShownLength(m_composed)).x;
    canvas.DrawRect({corner.x + composed, corner.y, caret - composed, LineWidth}, place, own.Multiply);
  }
  if (Layout().LetterCount() > 0) {
    canvas.DrawText(Layout(), corner, place, own);
  } else {
    canvas.DrawText(m_default_layout.Get(m_default_text, Style()), corner, place, Tinted(own, {1, 1, 1, 0.5f}));
  }
  canvas.PopClip();
}

Rect TextInput::BuildDefaultLook(std::string_view name, const DefaultParts&) {
  const Rect area{-160, -32, 320, 64};
  m_default_text = Look::CaptionOf(name);
  m_masked = name.find("Password") != name.npos || name.find("Psw") != name.npos;
  m_color = Look::Ink;
  SetSize(area.width - 32, area.height - 16);
  Look::AddBack(Object(), "Field", area);
  return area;
}
