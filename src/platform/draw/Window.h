#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "platform/draw/Input.h"
#include "platform/draw/Screen.h"
#include "platform/draw/painters/Painter.h"

struct SDL_KeyboardEvent;
struct SDL_Window;
union SDL_Event;
struct PixelArea;

// The desktop's window with its painter and its input.
class Window {
 public:
  // None, and a line in the log, when there is no display.
  static std::unique_ptr<Window> Open(const Screen::Options& options);

  Vec2 Size() const { return m_size; }  // in pixels
  Painter& CurrentPainter() { return *m_painter; }
  std::vector<InputEvent> TakeInput();
  // Whether the window has lost what it showed since the last call.
  bool TakeLoss() { return std::exchange(m_lost, false); }

  void StartTyping(bool secret);
  void PlaceTyping(Rect field);
  void StopTyping();
  std::string ClipboardText() const;
  void SetClipboardText(const std::string& text);

 private:
  Window() = default;
  bool MakePainter(const Screen::Options& options);
  void Measure();
  void ShowPixels(const Pixels& image, std::span<const PixelArea> changed);

  std::optional<InputEvent> Read(const SDL_Event& event);
  std::optional<InputEvent> ReadWindowEvent(const SDL_Event& event);
  std::optional<InputEvent> Pause(bool paused);
  bool IsHeld(const SDL_KeyboardEvent& key);
  void SwitchFullscreen();
  Vec2 ToPixels(float x, float y) const;  // from window points below the upper left corner
  int NumberOfFinger(std::int64_t finger);

  std::shared_ptr<SDL_Window> m_window;
  std::unique_ptr<Painter> m_painter;
  Vec2 m_size;
  float m_pixels_per_point = 1;
  Rect m_field;  // that is typed into
  static constexpr std::int64_t NoFinger = -1;
  std::vector<std::int64_t> m_fingers;  // that touch the screen, by their numbers
  bool m_paused = false;
  std::uint32_t m_switch_time = 0;  // when F11 was last heard of
  bool m_was_maximized = false;     // before it filled the screen
  bool m_lost = true;
};
