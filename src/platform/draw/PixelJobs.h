#pragma once

#include <functional>

#include "platform/draw/TexturePages.h"

// Makes the pixels of pictures on other threads, because that may take longer than a frame. Deliver and DeliverForFrame
// write them to a texture.
namespace PixelJobs {

struct Result {
  Region Where;              // the room on a texture that is reserved for the pixels
  bool IsDelivered = false;  // the job is over; unless it failed, its pixels are on the texture
  // Whether the frame waits for the pixels. Set it to false if another version of the picture can be shown meanwhile.
  bool IsAwaited = true;
};

// Adds a job that calls `make` on another thread to get pixels of this size. The result is valid until
// TexturePages::Forget is called.
Result& Add(int width, int height, std::function<Pixels()> make);

// Waits until the pixels of all requested pictures are ready, and writes them to the textures.
void Deliver();
// Writes finished pixels to the texture pages before a frame is shown. Waits for unfinished jobs only if the frame
// needs their pixels.
void DeliverForFrame();
// Whether a job that is added now may still be unfinished when the frame is shown. False if DeliverForFrame will wait
// for all jobs.
bool MayBeLate();

// Drops all jobs and results. Waits for the jobs that are running.
void Cancel();

}  // namespace PixelJobs
