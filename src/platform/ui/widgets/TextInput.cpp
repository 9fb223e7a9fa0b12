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

constexpr float CaretWidth = 3;
constexpr std::string_view Dot = "•";

Ref<TextInput>& TypingField() {
  static Ref<TextInput> field;
  return field;
}

bool IsInsideLetter(char byte) { return (byte & 0xC0) == 0x80; }  // of UTF-8

}  // namespace

TextInput* TextInput::Typing() { return TypingField().Get(); }

void TextInput::Created() { Object().GetOrAdd<BoxCollider>(); }

void TextInput::StartTyping() {
  if (Typing() == this) return;
  if (Typing()) Typing()->StopTyping();
  TypingField() = this;
  const Rect area = Bounds();
  const Placement place = Object().WorldPlacement();
  const Vec2 low = place({area.x, area.y}), high = place({area.x + area.width, area.y + area.height});
  const Vec2 from = Camera::ToPixels({low.x, low.y, 0}), to = Camera::ToPixels({high.x, high.y, 0});
  Screen::StartTyping({from.x, from.y, to.x - from.x, to.y - from.y});
}

void TextInput::StopTyping() {
  if (Typing() != this) return;
  TypingField() = nullptr;
  m_composed.clear();
  Screen::StopTyping();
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
  if (event.What == InputEvent::Kind::Compose) {
    m_composed = event.Text;
    return;
  }
  if (event.What == InputEvent::Kind::Text) {
    m_composed.clear();
    return Insert(event.Text);
  }
  const bool selected = m_anchor != m_caret;
  switch (event.Key) {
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
    case KeyCode::Left:
      MoveCaret(selected ? SelectionStart() : Before(m_caret));
      break;
    case KeyCode::Right:
      MoveCaret(selected ? SelectionEnd() : After(m_caret));
      break;
    case KeyCode::Home:
      MoveCaret(0);
      break;
    case KeyCode::End:
      MoveCaret(m_value.size());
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
      if (event.Key == KeyCode::Cut) Insert("");
      break;
    case KeyCode::None:
    case KeyCode::Back:
      break;
  }
}

void TextInput::TypeIntoNext() {
  std::vector<TextInput*> fields = Engine::Root().AllBelow<TextInput>();
  std::erase_if(fields, [](const TextInput* each) { return !each->IsActive(); });
  const auto self = std::ranges::find(fields, this);
  if (self == fields.end()) return;
  TextInput& next = **(self + 1 == fields.end() ? fields.begin() : self + 1);
  next.StartTyping();
  next.Select(0, next.m_value.size());
}

void TextInput::Pressed(bool pressed) {
  if (!pressed) return;
  StartTyping();
  MoveCaret(PlaceUnderFinger());
}

void TextInput::Dragged(Vec2) { Select(m_anchor, PlaceUnderFinger()); }

std::string TextInput::Letters() const {
  std::string text = m_value;
  if (Typing() == this) text.insert(m_caret, m_composed);
  if (!m_masked) return text;
  std::string dots;
  for (char each : text) {
    if (!IsInsideLetter(each)) dots += Dot;
  }
  return dots;
}

std::string TextInput::ShownText() const {
  const std::string letters = Letters();
  return letters.empty() ? m_default_text : letters;
}

// What is being composed stands before the caret.
std::size_t TextInput::ToLetters(std::size_t place) const {
  if (m_masked) {
    const auto end = m_value.begin() + static_cast<std::ptrdiff_t>(place);
    return Dot.size() * static_cast<std::size_t>(
                            std::count_if(m_value.begin(), end, [](char each) { return !IsInsideLetter(each); }));
  }
  return place < m_caret ? place : place + m_composed.size();
}

std::size_t TextInput::PlaceUnderFinger() const {
  const Vec3 finger = Camera::FromPixels(Touches::PositionOn(Object()));
  const Vec2 point = Object().WorldPlacement().Back({finger.x, finger.y});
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
  }
  if (Layout().LetterCount() > 0) {
    canvas.DrawText(Layout(), corner, place, own);
  } else {
    canvas.DrawText(m_default_layout.Get(m_default_text, Style()), corner, place, Tinted(own, {1, 1, 1, 0.5f}));
  }
  canvas.PopClip();
}

Rect TextInput::TakeDefaultLook(std::string_view name, const DefaultParts&) {
  const Rect area{-160, -32, 320, 64};
  m_default_text = Look::CaptionOf(name);
  m_masked = name.find("Password") != name.npos || name.find("Psw") != name.npos;
  m_color = Look::Ink;
  SetSize(area.width - 32, area.height - 16);
  Look::AddBack(Object(), "Field", area);
  return area;
}
