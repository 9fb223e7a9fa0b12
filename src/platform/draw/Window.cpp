#include "platform/draw/Window.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <span>
#include <string_view>

#include "platform/base/Log.h"
#include "platform/draw/TexturePages.h"
#include "platform/draw/painters/GpuPainter.h"
#include "platform/draw/painters/SoftwarePainter.h"
#include "platform/draw/x11/X11.h"
#include "platform/storage/Resources.h"

namespace {

// Sets the icon of the window from an SVG file. Does nothing if that cannot be read.
void ShowIcon(SDL_Window* window) {
  constexpr int Size = 256, BitsPerPixel = 32, BytesPerRow = Size * 4;
  const auto svg = ReadFile(Resources::Find("Pictures/Icon", {".svg"}));
  Pixels pixels(Size, Size);
  const bool is_drawn = svg && pixels.DrawSvg(*svg).empty();  // DrawSvg returns an error message, or ""
  if (!is_drawn) return;
  const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> icon(
      SDL_CreateRGBSurfaceWithFormatFrom(pixels.Row(0), Size, Size, BitsPerPixel, BytesPerRow,
                                         SDL_PIXELFORMAT_ARGB8888),
      SDL_FreeSurface);
  SDL_SetWindowIcon(window, icon.get());
}

// If the options ask for no size, chooses the usual size, or the largest whole multiple of it that fits on the
// desktop.
SDL_Point ChooseSize(const Screen::Options& options, const SDL_Rect& desktop) {
  if (options.Width != 0) return {options.Width, options.Height};
  const int multiple = std::max(std::min(desktop.w / Screen::UsualWidth, desktop.h / Screen::UsualHeight), 1);
  return {Screen::UsualWidth * multiple, Screen::UsualHeight * multiple};
}

// Creates the window, which is hidden at first. A window that would be larger than the desktop is maximised instead.
// Returns null if no window can be created.
std::shared_ptr<SDL_Window> OpenWindow(const Screen::Options& options) {
  // These values are used if SDL does not know the size of the desktop.
  SDL_Rect desktop{0, 0, std::max(options.Width, Screen::UsualWidth), std::max(options.Height, Screen::UsualHeight)};
  SDL_GetDisplayUsableBounds(0, &desktop);
  const auto [width, height] = ChooseSize(options, desktop);
  const bool fits = width <= desktop.w && height <= desktop.h;
  Uint32 flags = SDL_WINDOW_HIDDEN | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
  if (!fits) flags |= SDL_WINDOW_MAXIMIZED;
  if (options.Fullscreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
  SDL_Window* window = SDL_CreateWindow(options.Title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                        std::min(width, desktop.w), std::min(height, desktop.h), flags);
  if (!window) return nullptr;
  constexpr int LeastWidth = 480, LeastHeight = 320;
  SDL_SetWindowMinimumSize(window, LeastWidth, LeastHeight);
  ShowIcon(window);
  return std::shared_ptr<SDL_Window>(window, SDL_DestroyWindow);
}

// Without a display, SDL may choose a driver that shows nothing. HasDisplay then returns false, unless a driver was
// asked for by name, as in tests.
bool HasDisplay() {
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
  const std::string_view driver = SDL_GetCurrentVideoDriver();
  const bool is_visible = driver != "offscreen" && driver != "dummy";
  const bool was_asked_for = SDL_GetHint(SDL_HINT_VIDEODRIVER) != nullptr;
  if (is_visible || was_asked_for) return true;
  SDL_SetError("there is no display");
  return false;
}

// A quick check for a GPU: if there is none, SDL would take much longer to find out.
bool MayHaveGpu() {
#if defined(__linux__) && !defined(__ANDROID__)
  std::error_code error;
  return SDL_GetHint(SDL_HINT_RENDER_DRIVER) || std::filesystem::exists("/dev/dri", error) ||
         std::filesystem::exists("/dev/nvidiactl", error) || std::filesystem::exists("/dev/dxg", error);
#else
  return true;
#endif
}

// Returns the KeyCode of a key, or of a key together with Ctrl, such as Ctrl+C. Returns None if there is none.
KeyCode FindKey(const SDL_Keysym& key) {
  struct Binding {
    SDL_Keycode Key;
    KeyCode Code;
  };
  static constexpr auto keys = std::to_array<Binding>({
      {SDLK_ESCAPE, KeyCode::Back},
      {SDLK_AC_BACK, KeyCode::Back},
      {SDLK_RETURN, KeyCode::Enter},
      {SDLK_KP_ENTER, KeyCode::Enter},
      {SDLK_BACKSPACE, KeyCode::Backspace},
      {SDLK_DELETE, KeyCode::Delete},
      {SDLK_LEFT, KeyCode::Left},
      {SDLK_RIGHT, KeyCode::Right},
      {SDLK_HOME, KeyCode::Home},
      {SDLK_END, KeyCode::End},
      {SDLK_TAB, KeyCode::Tab},
  });
  static constexpr auto control_keys = std::to_array<Binding>({
      {SDLK_c, KeyCode::Copy},
      {SDLK_x, KeyCode::Cut},
      {SDLK_v, KeyCode::Paste},
      {SDLK_a, KeyCode::SelectAll},
      {SDLK_LEFT, KeyCode::WordLeft},
      {SDLK_RIGHT, KeyCode::WordRight},
  });
  const bool control = key.mod & (KMOD_CTRL | KMOD_GUI);
  for (const Binding& each : control ? std::span<const Binding>(control_keys) : std::span<const Binding>(keys)) {
    if (each.Key == key.sym) return each.Code;
  }
  return KeyCode::None;
}

}  // namespace

// Sets up SDL, opens the window with a painter for it, and shows it. Returns null and logs an error if that fails.
std::unique_ptr<Window> Window::Open(const Screen::Options& options) {
  // SDL must not send touches a second time as mouse events, or the other way round.
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");
  SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // for long texts that an input method composes
  SDL_SetHint(SDL_HINT_APP_NAME, options.Title.c_str());
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // because RunProgram has its own
  std::unique_ptr<Window> window(new Window);
  if (HasDisplay()) window->m_window = OpenWindow(options);
  if (!window->m_window || !window->MakePainter(options)) {
    Log::Write(LogLevel::Error, std::string("No window can be opened: ") + SDL_GetError());
    return nullptr;
  }
  // On X11, SDL_ShowWindow hangs if the window manager misses its request. X11::Show repeats the request if necessary.
  X11::Show(window->m_window.get());
  SDL_ShowWindow(window->m_window.get());
  SDL_StopTextInput();  // SDL begins with text input switched on
  SDL_DisableScreenSaver();
  return window;
}

// Creates a painter that uses the GPU, or a SoftwarePainter if there is no suitable GPU. SoftwarePainter may need a new
// window. Returns false if none can be opened.
bool Window::MakePainter(const Screen::Options& options) {
  if (MayHaveGpu()) {
    m_painter = GpuPainter::Create(m_window);
    // GpuPainter::Create may fail after it has set up the window for the GPU. SoftwarePainter cannot draw into such a
    // window.
    if (!m_painter) m_window = OpenWindow(options);
    if (!m_window) return false;
  }
  if (!m_painter) {
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");  // so that SDL uses no GPU to show the pixels
    m_painter = std::make_unique<SoftwarePainter>(
        [this](const Pixels& image, std::span<const PixelArea> changed) { ShowPixels(image, changed); });
  }
  Measure();
  return true;
}

// Reads the size of the window, at the start and when it has changed.
void Window::Measure() {
  int width = 1, height = 1, points = 1;
  SDL_GetWindowSizeInPixels(m_window.get(), &width, &height);
  SDL_GetWindowSize(m_window.get(), &points, nullptr);
  m_size = {static_cast<float>(std::max(width, 1)), static_cast<float>(std::max(height, 1))};
  m_pixels_per_point = m_size.x / static_cast<float>(std::max(points, 1));
  m_has_lost_content = true;
}

// Copies the changed areas of the image to the window, for SoftwarePainter.
void Window::ShowPixels(const Pixels& image, std::span<const PixelArea> changed) {
  SDL_Surface* surface = SDL_GetWindowSurface(m_window.get());
  if (!surface) return;
  std::vector<SDL_Rect> areas;
  for (const PixelArea& area : changed) {
    const int width = std::min(area.Right, surface->w) - area.Left;
    const int height = std::min(area.Bottom, surface->h) - area.Top;
    if (width <= 0 || height <= 0) continue;
    auto* target =
        static_cast<Uint8*>(surface->pixels) + area.Top * surface->pitch + area.Left * surface->format->BytesPerPixel;
    SDL_ConvertPixels(width, height, SDL_PIXELFORMAT_ARGB8888, image.Row(area.Top) + area.Left, image.Width() * 4,
                      surface->format->format, target, surface->pitch);
    areas.push_back({area.Left, area.Top, width, height});
  }
  SDL_UpdateWindowSurfaceRects(m_window.get(), areas.data(), static_cast<int>(areas.size()));
}

std::vector<InputEvent> Window::TakeInput() {
  std::vector<InputEvent> input;
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    if (auto read = Read(event)) input.push_back(std::move(*read));
  }
  return input;
}

// Translates an event of SDL. Returns nothing if the game does not need it.
std::optional<InputEvent> Window::Read(const SDL_Event& event) {
  using Kind = InputEvent::Kind;
  const auto touch = [&](Kind kind) {
    int width = 0, height = 0;
    SDL_GetWindowSize(m_window.get(), &width, &height);
    const Vec2 place =
        ToPixels(event.tfinger.x * static_cast<float>(width), event.tfinger.y * static_cast<float>(height));
    const int finger = NumberOfFinger(event.tfinger.fingerId);
    if (kind == Kind::Release) m_fingers[static_cast<std::size_t>(finger)] = NoFinger;
    return InputEvent{.What = kind, .Finger = finger, .Position = place};
  };
  const auto mouse = [&](Kind kind, int x, int y) {
    return InputEvent{.What = kind, .Position = ToPixels(static_cast<float>(x), static_cast<float>(y))};
  };
  switch (event.type) {
    case SDL_FINGERDOWN:
      return touch(Kind::Press);
    case SDL_FINGERMOTION:
      return touch(Kind::Move);
    case SDL_FINGERUP:
      return touch(Kind::Release);
    case SDL_MOUSEMOTION:
      return mouse(Kind::Move, event.motion.x, event.motion.y);
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      if (event.button.button != SDL_BUTTON_LEFT) return std::nullopt;
      return mouse(event.type == SDL_MOUSEBUTTONDOWN ? Kind::Press : Kind::Release, event.button.x, event.button.y);
    case SDL_MOUSEWHEEL: {
      InputEvent scroll = mouse(Kind::Scroll, event.wheel.mouseX, event.wheel.mouseY);
      scroll.Steps = event.wheel.preciseY;
      return scroll;
    }
    case SDL_KEYDOWN: {
      if (event.key.keysym.sym == SDLK_F11 && !IsHeld(event.key)) SwitchFullscreen();
      const KeyCode key = FindKey(event.key.keysym);
      if (key == KeyCode::None) return std::nullopt;
      return InputEvent{.What = Kind::Key,
                        .Key = key,
                        .Repeated = event.key.repeat != 0,
                        .WithShift = (event.key.keysym.mod & KMOD_SHIFT) != 0};
    }
    case SDL_KEYUP: {
      const KeyCode key = FindKey(event.key.keysym);
      if (key == KeyCode::None) return std::nullopt;
      return InputEvent{.What = Kind::KeyUp, .Key = key};
    }
    case SDL_TEXTINPUT:
      return InputEvent{.What = Kind::Text, .Text = event.text.text};
    case SDL_TEXTEDITING:
      return InputEvent{.What = Kind::Compose, .Text = event.edit.text};
    case SDL_TEXTEDITING_EXT: {  // SDL sends long texts of an input method in this event
      const std::unique_ptr<char, void (*)(void*)> text(event.editExt.text, SDL_free);
      return InputEvent{.What = Kind::Compose, .Text = text.get()};
    }
    case SDL_SYSWMEVENT:
      if (std::string letters = X11::ReadPlainKey(event); !letters.empty())
        return InputEvent{.What = Kind::Text, .Text = std::move(letters)};
      return std::nullopt;
    case SDL_WINDOWEVENT:
      m_typing_field = {};  // The window may have moved, so the input method has to be told again where the field is.
      return ReadWindowEvent(event);
    case SDL_APP_WILLENTERBACKGROUND:
      return Pause(true);
    case SDL_APP_DIDENTERFOREGROUND:
      return Pause(false);
    case SDL_RENDER_TARGETS_RESET:
    case SDL_RENDER_DEVICE_RESET:
      TexturePages::Forget();
      m_has_lost_content = true;
      return std::nullopt;
    case SDL_QUIT:
      return InputEvent{.What = Kind::Close};
    default:
      return std::nullopt;
  }
}

// Translates a change of the window, such as its size. Returns nothing if the game does not need to know it.
std::optional<InputEvent> Window::ReadWindowEvent(const SDL_Event& event) {
  using Kind = InputEvent::Kind;
  switch (event.window.event) {
    case SDL_WINDOWEVENT_MINIMIZED:
      return Pause(/*paused=*/true);
    case SDL_WINDOWEVENT_RESTORED:
      return Pause(/*paused=*/false);
    case SDL_WINDOWEVENT_SIZE_CHANGED:
      Measure();
      return InputEvent{.What = Kind::Resize};
    case SDL_WINDOWEVENT_FOCUS_LOST:
      return InputEvent{.What = Kind::Leave};
    case SDL_WINDOWEVENT_EXPOSED:
      m_has_lost_content = true;
      return std::nullopt;
    default:
      return std::nullopt;
  }
}

// Returns an event if the game has been paused or resumed. Returns nothing if that was reported before, as SDL may send
// two different events for the same pause.
std::optional<InputEvent> Window::Pause(bool paused) {
  if (m_paused == paused) return std::nullopt;
  m_paused = paused;
  return InputEvent{.What = paused ? InputEvent::Kind::Pause : InputEvent::Kind::Resume};
}

// Whether F11 is still being held. SDL sometimes sets `repeat` for a new press, too, so the time since the last event
// also counts.
bool Window::IsHeld(const SDL_KeyboardEvent& key) {
  constexpr Uint32 LongestRepeatTime = 1000;  // milliseconds
  const Uint32 since_last = key.timestamp - m_last_f11_time;
  m_last_f11_time = key.timestamp;
  return key.repeat != 0 && since_last < LongestRepeatTime;
}

// Switches between the window and the whole screen. A window that was maximised before is maximised again.
void Window::SwitchFullscreen() {
  const Uint32 flags = SDL_GetWindowFlags(m_window.get());
  const bool is_fullscreen = flags & SDL_WINDOW_FULLSCREEN_DESKTOP;
  if (is_fullscreen) {
    SDL_SetWindowFullscreen(m_window.get(), /*flags=*/0);
    if (m_was_maximized) SDL_MaximizeWindow(m_window.get());
  } else {
    m_was_maximized = flags & SDL_WINDOW_MAXIMIZED;
    SDL_SetWindowFullscreen(m_window.get(), SDL_WINDOW_FULLSCREEN_DESKTOP);
  }
}

// Converts a position of the mouse or a finger from SDL's points, counted from the upper left corner, to pixels from
// the lower left corner.
Vec2 Window::ToPixels(float x, float y) const { return {x * m_pixels_per_point, m_size.y - y * m_pixels_per_point}; }

// SDL's ids may be any numbers. This gives a finger the lowest free number, which it keeps until it is lifted.
int Window::NumberOfFinger(std::int64_t finger_id) {
  auto found = std::ranges::find(m_fingers, finger_id);
  if (found == m_fingers.end()) found = std::ranges::find(m_fingers, NoFinger);
  if (found == m_fingers.end()) found = m_fingers.insert(found, NoFinger);
  *found = finger_id;
  return static_cast<int>(found - m_fingers.begin());
}

void Window::StartTyping(bool secret) {
  const bool reads_plain_keys = secret && X11::StartPlainKeys();
  if (!reads_plain_keys) SDL_StartTextInput();
}

// Tells the input method where the text field is. Its suggestions then appear beside the field.
void Window::PlaceTyping(Rect field) {
  if (m_typing_field == field) return;
  m_typing_field = field;
  const auto points = [&](float pixels) { return static_cast<int>(pixels / m_pixels_per_point); };
  const SDL_Rect area{points(field.x), points(m_size.y - field.y - field.height), points(field.width),
                      points(field.height)};
  SDL_SetTextInputRect(&area);
}

void Window::StopTyping() {
  X11::StopPlainKeys();
  SDL_StopTextInput();
}

std::string Window::ClipboardText() const {
  const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
  return text ? text.get() : "";
}

void Window::SetClipboardText(const std::string& text) { SDL_SetClipboardText(text.c_str()); }
