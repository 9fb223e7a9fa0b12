#pragma once

#include <string>
#include <vector>

#include "platform/base/Math.h"
#include "platform/draw/Input.h"

class Canvas;

// The screen on which the game is drawn. Usually, it is a window. Most tests open no window: their screen is invisible,
// and usually has 1536 x 768 pixels.
//
// The height of the screen in UI units depends on its shape, not on its size in pixels. It is 768 units, or 920 if the
// width is less than 1.58 times the height. If wide panels would not fit into the width then, the screen gets more
// units in both directions.
namespace Screen {

constexpr int UsualWidth = 1536, UsualHeight = 768;

struct Options {
  std::string Title = {};
  // The size of the window in SDL's points, which may be larger than pixels. If there is no window (see Seen), the size
  // of the frames in pixels.
  //
  // If Width is 0, the frames without a window have UsualWidth x UsualHeight pixels, and a window gets the largest
  // whole multiple of that size that fits on the desktop. A window that would be larger than the desktop is maximised.
  int Width = 0, Height = 0;
  bool Fullscreen = false;
  bool Seen = true;  // false: opens no window, so that frames are only drawn for SaveImage
};

// Opens the game's window, unless Options::Seen is false. Returns false and logs an error if the window cannot be
// opened.
bool Open(const Options& options);
void Close();
bool IsSeen();

Vec2 Pixels();  // the size in pixels
Vec2 Units();   // the size in UI units
float UnitsPerPixel();

// Returns the input since the last call, in order.
std::vector<InputEvent> TakeInput();

// Between StartTyping and StopTyping, TakeInput also returns the text that the player types. `secret` is for texts such
// as passwords: they are typed without an input method, as far as the desktop allows that.
void StartTyping(bool secret);
void StopTyping();
// Tells the input method where the text field is, in pixels, so that it can show its suggestions beside it.
void PlaceTyping(Rect field);
std::string ClipboardText();
void SetClipboardText(const std::string& text);

// Draws the frame to the window, unless the window already shows the same.
void Show(const Canvas& frame);

// Writes the frame to a PNG file. Works without a window, too. Returns false and logs an error if that fails.
bool SaveImage(const Canvas& frame, const std::string& path);

// Frees the pixels of all pictures and letters. They have to be made again when they are next drawn, so only call this
// when the scene changes.
void FreePictures();

}  // namespace Screen
