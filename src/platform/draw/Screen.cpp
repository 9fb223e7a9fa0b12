#include "platform/draw/Screen.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "platform/base/Log.h"
#include "platform/draw/Canvas.h"
#include "platform/draw/PixelJobs.h"
#include "platform/draw/TexturePages.h"
#include "platform/draw/Window.h"
#include "platform/storage/Resources.h"

namespace {

struct ScreenState {
  std::unique_ptr<class Window> Window;
  Vec2 Pixels{Screen::UsualWidth, Screen::UsualHeight};
  std::uint64_t LastFrame = 0;  // the hash of the quads that were shown last, to recognise a frame that looks the same
  std::string Clipboard;        // used if there is no window
};

ScreenState& TheScreen() {
  static auto* state = new ScreenState;  // never destroyed, so that other static objects can always use it
  return *state;
}

}  // namespace

// Sets the size of the screen, and opens a window if the options ask for one.
bool Screen::Open(const Options& options) {
  Close();
  ScreenState& state = TheScreen();
  const bool has_size = options.Width > 0;
  state.Pixels = {static_cast<float>(has_size ? options.Width : UsualWidth),
                  static_cast<float>(has_size ? options.Height : UsualHeight)};
  if (!options.OpensWindow) return true;
  state.Window = Window::Open(options);
  if (!state.Window) return false;
  state.Pixels = state.Window->Size();
  TexturePages::Use(&state.Window->CurrentPainter());  // from now on, the window's painter makes all textures
  return true;
}

void Screen::Close() {
  ScreenState& state = TheScreen();
  TexturePages::Use(nullptr);
  state = {};
}

bool Screen::IsSeen() { return TheScreen().Window != nullptr; }

Vec2 Screen::Pixels() { return TheScreen().Pixels; }

// Chooses the scale so that the screen is at least 768 UI units high, or 920 if it is narrow, and at least 1226 wide.
float Screen::UnitsPerPixel() {
  constexpr float LeastWidth = 1226;        // in UI units
  constexpr float LeastUsualRatio = 1.58f;  // width / height; a screen with a lower ratio counts as narrow
  const Vec2 pixels = Pixels();
  const bool is_narrow = pixels.x / pixels.y < LeastUsualRatio;
  const float least_height = is_narrow ? 920.0f : 768.0f;
  return std::max(least_height / pixels.y, LeastWidth / pixels.x);
}

Vec2 Screen::Units() { return Pixels() * UnitsPerPixel(); }

// Returns the input since the last call. Also adapts to a new size of the window.
std::vector<InputEvent> Screen::TakeInput() {
  ScreenState& state = TheScreen();
  if (!state.Window) return {};
  std::vector<InputEvent> input = state.Window->TakeInput();
  if (state.Pixels != state.Window->Size()) {
    state.Pixels = state.Window->Size();
    TexturePages::Forget();  // because the pictures on them were made for the old size of the window
  }
  return input;
}

void Screen::StartTyping(bool secret) {
  if (Window* window = TheScreen().Window.get()) window->StartTyping(secret);
}
void Screen::StopTyping() {
  if (Window* window = TheScreen().Window.get()) window->StopTyping();
}
void Screen::PlaceTyping(Rect field) {
  if (Window* window = TheScreen().Window.get()) window->PlaceTyping(field);
}
std::string Screen::ClipboardText() {
  const Window* window = TheScreen().Window.get();
  return window ? window->ClipboardText() : TheScreen().Clipboard;
}
void Screen::SetClipboardText(const std::string& text) {
  TheScreen().Clipboard = text;
  if (Window* window = TheScreen().Window.get()) window->SetClipboardText(text);
}

// Draws the frame to the window, unless the window already shows the same.
void Screen::Show(const Canvas& frame) {
  ScreenState& state = TheScreen();
  if (!state.Window) return;
  // Copies the pictures that are ready into their textures.
  PixelJobs::DeliverForFrame();
  const std::uint64_t hash = frame.Quads().Hash();  // equal hashes mean that the frames look the same
  const bool has_lost_content = state.Window->TakeContentLoss();
  if (hash == state.LastFrame && !has_lost_content) return;
  state.LastFrame = hash;
  Painter& painter = state.Window->CurrentPainter();
  if (has_lost_content) painter.ForgetShown();  // so that it draws everything, not only what has changed
  painter.Show(frame.Quads());
  // Drops all texture pages if there are too many. The next frame recreates the pictures and letters that it needs.
  TexturePages::ForgetIfFull();
}

// Waits for all pictures first, so that none is missing in the image.
bool Screen::SaveImage(const Canvas& frame, const std::string& path) {
  PixelJobs::Deliver();
  auto image = TexturePages::CurrentPainter().Capture(frame.Quads());
  image.MakeOpaque();
  const std::string png = image.ToPng();
  if (!png.empty() && WriteFile(path, png)) return true;
  Log::Write(LogLevel::Error, "The picture of the screen cannot be written to " + path);
  return false;
}

void Screen::FreePictures() { TexturePages::Forget(); }
