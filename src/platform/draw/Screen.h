#pragma once

#include <string>
#include <vector>

#include "platform/base/Math.h"
#include "platform/draw/Input.h"

class Canvas;

// The game's window. Most tests run without it. The screen is at least 768 UI units high, whatever its size in pixels.
namespace Screen {

constexpr int UsualWidth = 1536, UsualHeight = 768;

struct Options {
  std::string Title = {};
  // The size of the window, or of the frames if there is no window. If Width is 0, Open chooses the size.
  int Width = 0, Height = 0;
  bool Fullscreen = false;
  bool OpensWindow = true;  // false: opens no window, so that frames are only drawn for SaveImage
};

// Opens the game's window, unless Options::OpensWindow is false. Returns false and logs an error if the window cannot
// be opened.
bool Open(const Options& options);
void Close();
bool IsSeen();

Vec2 Pixels();  // the size of the screen in pixels
Vec2 Units();   // the size of the screen in UI units
float UnitsPerPixel();

// Returns the input since the last call, in order.
std::vector<InputEvent> TakeInput();

// Until StopTyping, TakeInput also returns the text that the player types. Set `secret` for passwords: input methods
// might store them, and are avoided if possible.
void StartTyping(bool secret);
void StopTyping();
// Tells the input method where the text field is, in pixels. Its suggestions then appear beside the field.
void PlaceTyping(Rect field);
std::string ClipboardText();
void SetClipboardText(const std::string& text);

// Draws the frame to the window, unless the window already shows the same.
void Show(const Canvas& frame);

// Writes the frame to a PNG file, even without a window. On failure, logs an error and returns false.
bool SaveImage(const Canvas& frame, const std::string& path);

// Frees the pixels of all pictures and letters. They have to be made again when they are next drawn, so only call this
// when the scene changes.
void FreePictures();

}  // namespace Screen
