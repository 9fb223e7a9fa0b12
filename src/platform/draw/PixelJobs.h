#pragma once

#include <functional>

#include "platform/draw/TexturePages.h"

// Makes pictures on other threads, because that may take longer than a frame. Add only reserves room on a texture,
// which stays transparent until the pixels are delivered. The job starts with the next call of Deliver or
// DeliverForFrame.
namespace PixelJobs {

struct Result {
  Region Where;
  bool IsDelivered = false;
  // Whether the frame that is being drawn waits for the pixels. False if it can show something else until they come.
  bool IsAwaited = true;
};

// Adds a job that calls `make` on another thread. `make` must return pixels of the given size, or none if it fails. The
// result is valid until TexturePages::Generation changes.
Result& Add(int width, int height, std::function<Pixels()> make);

// Finishes all jobs and writes their pixels to the texture pages.
void Deliver();
// Writes the pixels that are ready, after waiting a few milliseconds at most. The others come with later frames. But in
// the first frame, and if all texture pages were dropped since the last one, this waits for all pixels.
void DeliverForFrame();
// Whether a job that is added now may still be unfinished when the frame is shown.
bool MayBeLate();

// Drops all jobs and results. Waits for the jobs that are running.
void Cancel();

}  // namespace PixelJobs
