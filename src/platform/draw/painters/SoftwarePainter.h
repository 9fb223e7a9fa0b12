#pragma once

#include <functional>
#include <span>
#include <vector>

#include "platform/draw/painters/Crew.h"
#include "platform/draw/painters/Painter.h"

// A rectangle of pixels; right and bottom lie outside.
struct PixelArea {
  int Left = 0, Top = 0, Right = 0, Bottom = 0;
};

// Draws without a GPU. A shown frame is compared with the last one tile by tile, and only what changed is drawn anew,
// on several threads where that is much.
class SoftwarePainter : public Painter {
 public:
  // Brings the changed areas of the image to the window.
  using Output = std::function<void(const Pixels& image, std::span<const PixelArea> changed)>;
  explicit SoftwarePainter(Output output = {}) : m_output(std::move(output)) {}

  int LargestTexture() const override { return 8192; }
  std::shared_ptr<Texture> MakeTexture(int width, int height) override;
  void DrawInto(Texture& target, const QuadList& quads) override;
  void Show(const QuadList& frame, bool lost) override;
  Pixels Capture(const QuadList& frame) override;

  // Has the system provide the memory of rows that will soon be written, which takes longer than the writing. For any
  // thread; it changes no pixel, and leaves another painter's texture alone.
  static void ClaimRows(Texture& texture, int top, int count);

 private:
  Output m_output;
  Crew m_crew;
  Pixels m_image;
  std::vector<std::uint64_t> m_looks;  // of the tiles of the last frame, as numbers
};
