#pragma once

#include <functional>

#include "platform/draw/TexturePages.h"

// Makes pictures on other threads, because that may take longer than a frame. Add does not make a picture yet, but
// reserves room for it on a texture. This room stays transparent until the picture's pixels are written to it. Deliver
// and DeliverForFrame start the jobs that were added, and write the pixels of finished jobs to the textures.
namespace PixelJobs {

struct Result {
  Region Where;              // the room on a texture that is reserved for the pixels
  bool IsDelivered = false;  // the job is over; unless it failed, its pixels are on the texture
  // Whether the frame that is being drawn waits for the pixels. The caller sets this to false if the frame can show
  // another version of the picture until the pixels are ready.
  bool IsAwaited = true;
};

// Adds a job that calls `make` on another thread. `make` must return pixels of the given size, or none if it fails. The
// result is valid until all texture pages are dropped (TexturePages::Forget).
Result& Add(int width, int height, std::function<Pixels()> make);

// Finishes all jobs and writes their pixels to the texture pages.
void Deliver();
// Called before a frame is shown. Writes the pixels of finished jobs to the texture pages. Waits a few milliseconds at
// most for unfinished jobs. If a job takes longer, its pixels are written before a later frame. But in the first frame,
// and if all texture pages were dropped since the last frame, waits until all jobs are finished.
void DeliverForFrame();
// Whether a job that is added now may still be unfinished when the frame is shown. False if DeliverForFrame will wait
// for all jobs.
bool MayBeLate();

// Drops all jobs and results. Waits for the jobs that are running.
void Cancel();

}  // namespace PixelJobs
