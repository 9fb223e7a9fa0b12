#pragma once

#include <functional>

#include "platform/draw/TexturePages.h"

// Pixels that take long to make. They get their place on a page at once, and it stays clear until they are delivered.
// All that a frame has ordered is made at the same time, on other threads; what nobody looks at is never made.
namespace PixelJobs {

struct Receipt {
  Region Where;
  bool IsDelivered = false;
  // False when the frame has something to show in their place: it then does not wait for them.
  bool IsAwaited = true;
};

// `make` answers with pixels of that size, or with none. The receipt is valid until TexturePages::Life changes.
Receipt& Place(int width, int height, std::function<Pixels()> make);

// Has all orders made, and writes them to the pages.
void Deliver();
// The same, but it waits a few milliseconds at most, and writes what is ready.
void DeliverForFrame();
// Whether that is how they come now, so that an order may take some frames.
bool ComeWithFrames();

// Drops all orders and receipts, and waits for those that are being made.
void Cancel();

}  // namespace PixelJobs
