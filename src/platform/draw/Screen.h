#pragma once

#include <string>
#include <vector>

#include "platform/base/Math.h"
#include "platform/draw/Input.h"

class Canvas;

// The window, or a screen of the same measures that nobody sees. It is 768 UI units high, 920 when it is narrower than
// 1.58 : 1, and higher still when it is narrower than any tablet. Until it is opened it is an unseen one of 1536 x 768
// pixels.
namespace Screen {

constexpr int UsualWidth = 1536, UsualHeight = 768;

struct Options {
  std::string Title = {};
  int Width = 0, Height = 0;  // in pixels; 0: the usual size, or as many times of it as the desktop has room for
  bool Fullscreen = false;
  bool Seen = true;  // false: no window and no GPU; only SaveImage ever draws
};

// A window that cannot be opened is one line in the log; the screen is then an unseen one, and the answer false.
bool Open(const Options& options);
void Close();
bool IsSeen();

Vec2 Pixels();  // width and height
Vec2 Units();
float UnitsPerPixel();

// The input since the last call, in order.
std::vector<InputEvent> TakeInput();

// Between these calls the keyboard writes text: a secret one, as far as the desktop allows, without an input method.
void StartTyping(bool secret);
void StopTyping();
// The field, in pixels, beside which an input method shows its choice.
void PlaceTyping(Rect field);
std::string ClipboardText();
void SetClipboardText(const std::string& text);

// Draws and shows the frame. A frame equal to the last one costs a comparison and leaves the window as it is.
void Show(const Canvas& frame);

// Writes the frame as a PNG file, with or without a window. False, and a line in the log, when that fails.
bool SaveImage(const Canvas& frame, const std::string& path);

// Gives back the memory of all pictures and letters. What is drawn again is made again: a thing for scene changes.
void FreePictures();

}  // namespace Screen
