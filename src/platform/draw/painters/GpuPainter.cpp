#include "platform/draw/painters/GpuPainter.h"

#include <SDL.h>

#include <cstddef>
#include <string_view>

namespace {

// Dims the old pixel by the opacity of the new one, and then adds the new one.
const SDL_BlendMode Blending =
    SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                               SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);

class GpuTexture : public Texture {
 public:
  GpuTexture(std::shared_ptr<SDL_Renderer> renderer, int width, int height)
      : Texture(width, height),
        Handle(SDL_CreateTexture(renderer.get(), SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, width, height)),
        m_renderer(std::move(renderer)) {
    SDL_SetTextureBlendMode(Handle, Blending);
    SDL_SetTextureScaleMode(Handle, SDL_ScaleModeLinear);
  }
  ~GpuTexture() override { SDL_DestroyTexture(Handle); }

  void Write(int x, int y, const Pixels& pixels) override {
    const SDL_Rect area{x, y, pixels.Width(), pixels.Height()};
    SDL_UpdateTexture(Handle, &area, pixels.Row(0), pixels.Width() * 4);
  }

  SDL_Texture* const Handle;

 private:
  std::shared_ptr<SDL_Renderer> m_renderer;  // must live longer than its textures
};

constexpr std::size_t CornersPerQuad = 4, IndicesPerQuad = 6;

// Whether the driver only imitates a GPU. SoftwarePainter is preferred to that, as it draws only what has changed.
bool IsSoftwareDriver() {
  const auto get_string = reinterpret_cast<const unsigned char* (*)(unsigned)>(SDL_GL_GetProcAddress("glGetString"));
  constexpr unsigned renderer_name = 0x1F01;
  const auto* text = get_string ? reinterpret_cast<const char*>(get_string(renderer_name)) : nullptr;
  const std::string_view name = text ? text : "";
  return name.find("llvmpipe") != name.npos || name.find("softpipe") != name.npos || name.find("SWR") != name.npos;
}

}  // namespace

// Returns null if there is no suitable GPU. A driver that only imitates a GPU is accepted only if the user has chosen
// the driver.
std::unique_ptr<GpuPainter> GpuPainter::Create(std::shared_ptr<SDL_Window> window) {
  SDL_Renderer* handle = SDL_CreateRenderer(window.get(), -1, SDL_RENDERER_ACCELERATED | SDL_RENDERER_TARGETTEXTURE);
  if (!handle) return nullptr;
  // The deleter holds `window`, so that the window stays open as long as the renderer.
  const std::shared_ptr<SDL_Renderer> renderer(handle, [window](SDL_Renderer* each) { SDL_DestroyRenderer(each); });
  std::unique_ptr<GpuPainter> painter(new GpuPainter(renderer));
  SDL_RendererInfo info{};
  SDL_GetRendererInfo(handle, &info);
  if (info.max_texture_width > 0) painter->m_largest_texture = info.max_texture_width;
  const bool can_blend = SDL_SetRenderDrawBlendMode(handle, Blending) == 0;  // all textures use this mode
  const bool has_user_chosen_driver = SDL_GetHint(SDL_HINT_RENDER_DRIVER) != nullptr;
  if (!can_blend || (IsSoftwareDriver() && !has_user_chosen_driver)) return nullptr;
  return painter;
}

std::shared_ptr<Texture> GpuPainter::MakeTexture(int width, int height) {
  auto texture = std::make_shared<GpuTexture>(m_renderer, width, height);
  DrawInto(*texture, {});  // makes it transparent
  return texture;
}

// SDL_RenderGeometry only draws triangles, so each quad is drawn as two. Fills m_indices with their corners, for at
// least `quads` quads.
void GpuPainter::PrepareIndices(std::size_t quads) {
  for (std::size_t quad = m_indices.size() / IndicesPerQuad; quad < quads; ++quad) {
    for (int corner : {0, 1, 2, 0, 2, 3}) m_indices.push_back(static_cast<int>(quad * CornersPerQuad) + corner);
  }
}

// Draws all batches over a transparent background.
void GpuPainter::Draw(const QuadList& quads) {
  // SDL reads our vertices as they are, so both types must have the same layout.
  static_assert(sizeof(Vertex) == sizeof(SDL_Vertex) && offsetof(Vertex, U) == offsetof(SDL_Vertex, tex_coord));
  SDL_SetRenderDrawColor(m_renderer.get(), 0, 0, 0, 0);
  SDL_RenderClear(m_renderer.get());
  for (const Batch& batch : quads.Batches) {
    const auto* source = dynamic_cast<const GpuTexture*>(batch.Source.get());
    if (!source) continue;  // the texture is not in the memory of the GPU, so it cannot be drawn here
    const std::size_t count = batch.End - batch.Begin;
    PrepareIndices(count);
    const auto* corners = reinterpret_cast<const SDL_Vertex*>(&quads.Quads[batch.Begin]);
    SDL_RenderGeometry(m_renderer.get(), source->Handle, corners, static_cast<int>(count * CornersPerQuad),
                       m_indices.data(), static_cast<int>(count * IndicesPerQuad));
  }
}

void GpuPainter::DrawInto(Texture& target, const QuadList& quads) {
  SDL_SetRenderTarget(m_renderer.get(), dynamic_cast<GpuTexture&>(target).Handle);
  Draw(quads);
  SDL_SetRenderTarget(m_renderer.get(), nullptr);
  target.ChangeVersion();
}

void GpuPainter::Show(const QuadList& frame) {
  Draw(frame);
  SDL_RenderPresent(m_renderer.get());
}

Pixels GpuPainter::Capture(const QuadList& frame) {
  Pixels image(frame.Width, frame.Height);
  Draw(frame);
  if (SDL_RenderReadPixels(m_renderer.get(), nullptr, SDL_PIXELFORMAT_ARGB8888, image.Row(0), image.Width() * 4) != 0)
    return {};
  return image;
}
