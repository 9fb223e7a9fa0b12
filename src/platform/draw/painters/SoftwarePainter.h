#pragma once

#include <functional>
#include <span>
#include <vector>

#include "platform/draw/painters/Painter.h"
#include "platform/draw/painters/ParallelFor.h"

// A rectangle of pixels. Its column Right and its row Bottom are the first that do not belong to it.
struct PixelArea {
  int Left = 0, Top = 0, Right = 0, Bottom = 0;
};

// Draws without a GPU. Show() only draws the parts of the frame that have changed since the last frame.
class SoftwarePainter : public Painter {
 public:
  // Copies the changed areas of the image to the window.
  using Output = std::function<void(const Pixels& image, std::span<const PixelArea> changed)>;
  explicit SoftwarePainter(Output output = {}) : m_output(std::move(output)) {}

  int LargestTexture() const override { return 8192; }
  std::shared_ptr<Texture> MakeTexture(int width, int height) override;
  void DrawInto(Texture& target, const QuadList& quads) override;
  void Show(const QuadList& frame) override;
  void ForgetShown() override { m_image = {}; }
  Pixels Capture(const QuadList& frame) override;

  // Makes the operating system provide the memory of these rows now, so that writing to them later takes less time. May
  // be called on any thread.
  static void PrefaultRows(Texture& texture, int top, int count);

 private:
  Output m_output;
  ParallelFor m_loop;
  Pixels m_image;                       // the image in the window; empty if everything has to be drawn again
  std::vector<std::uint64_t> m_hashes;  // the hashes of the tiles in the last frame
};
