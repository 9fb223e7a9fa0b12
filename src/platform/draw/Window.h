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

// The window of the game, with the painter that draws into it. Also reads the player's touches, mouse and keys.
class Window {
 public:
  // Opens a window. Returns null and logs an error if that fails, for example without a display.
  static std::unique_ptr<Window> Open(const Screen::Options& options);

  Vec2 Size() const { return m_size; }  // in pixels
  Painter& CurrentPainter() { return *m_painter; }
  std::vector<InputEvent> TakeInput();
  // True once after the window was opened or has lost its content, which may happen when it is covered or resized.
  bool TakeContentLoss() { return std::exchange(m_has_lost_content, false); }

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
  Vec2 ToPixels(float x, float y) const;
  int NumberOfFinger(std::int64_t finger_id);

  std::shared_ptr<SDL_Window> m_window;
  std::unique_ptr<Painter> m_painter;
  Vec2 m_size;
  float m_pixels_per_point = 1;  // SDL measures windows in points
  // The area of the text field that PlaceTyping last passed to SDL. Empty if it has to be passed again.
  Rect m_typing_field;
  static constexpr std::int64_t NoFinger = -1;
  // SDL's ids of the fingers that touch the screen. The game numbers the fingers by their index in this list. When a
  // finger is lifted, its entry becomes NoFinger.
  std::vector<std::int64_t> m_fingers;
  bool m_paused = false;
  std::uint32_t m_last_f11_time = 0;  // the time of the last key-down event of F11, in milliseconds
  bool m_was_maximized = false;       // whether the window was maximised before it became fullscreen
  bool m_has_lost_content = true;
};
