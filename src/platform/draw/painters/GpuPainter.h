#pragma once

#include <memory>

#include "platform/draw/painters/Painter.h"

struct SDL_Renderer;
struct SDL_Window;

// Draws with the GPU. Successive quads with the same texture form a batch, which takes only one draw call.
class GpuPainter : public Painter {
 public:
  // Returns null if the machine has no suitable GPU. The window exists at least as long as the painter and its
  // textures.
  static std::unique_ptr<GpuPainter> Create(std::shared_ptr<SDL_Window> window);

  int LargestTexture() const override { return m_largest_texture; }
  std::shared_ptr<Texture> MakeTexture(int width, int height) override;
  void DrawInto(Texture& target, const QuadList& quads) override;
  void Show(const QuadList& frame) override;
  Pixels Capture(const QuadList& frame) override;

 private:
  explicit GpuPainter(std::shared_ptr<SDL_Renderer> renderer) : m_renderer(std::move(renderer)) {}
  void Draw(const QuadList& quads);
  void PrepareIndices(std::size_t quads);

  std::shared_ptr<SDL_Renderer> m_renderer;
  int m_largest_texture = 2048;
  std::vector<int> m_indices;  // the corners of two triangles for each quad; the same for all batches
};
