#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "platform/draw/Pixels.h"

// An image from which quads take their pixels. It is in the memory of the GPU or, if the program draws without a GPU,
// in main memory.
class Texture {
 public:
  Texture(int width, int height) : Width(width), Height(height) { ChangeVersion(); }
  virtual ~Texture() = default;
  virtual void Write(int x, int y, const Pixels& pixels) = 0;

  // Call ChangeVersion after changing pixels that may already be on the screen. Otherwise the window may keep showing
  // the old ones.
  std::uint32_t Version() const { return m_version; }
  void ChangeVersion() {
    static std::uint32_t last = 0;
    m_version = ++last;
  }

  const int Width, Height;

 private:
  std::uint32_t m_version = 0;
};

// The corner of a quad.
struct Vertex {
  float X = 0, Y = 0;       // in pixels from the upper left corner of the image
  std::uint32_t Color = 0;  // 0xAABBGGRR, premultiplied: red, green and blue are already multiplied by the opacity
  float U = 0, V = 0;       // the place in the texture, from 0 to 1
};

// A convex area with four corners, filled with a part of a texture. A triangle repeats its last corner.
struct Quad {
  Vertex Corners[4];
};

// Quads that are drawn one after another with the same texture.
struct Batch {
  std::shared_ptr<Texture> Source;
  std::uint32_t Version = 0;       // the version of the texture when the quads were added
  std::size_t Begin = 0, End = 0;  // indices into QuadList::Quads
};

struct QuadList {
  int Width = 1, Height = 1;  // the size in pixels of the image that the quads are drawn into
  std::vector<Quad> Quads;
  std::vector<Batch> Batches;

  // Adds a quad on top of the others. The caller sets its corners.
  Quad& Add(const std::shared_ptr<Texture>& source) {
    if (Batches.empty() || Batches.back().Version != source->Version()) {
      Batches.push_back({source, source->Version(), Quads.size(), Quads.size()});
    }
    ++Batches.back().End;
    return Quads.emplace_back();
  }
  void Clear() {
    Quads.clear();
    Batches.clear();
  }
  std::uint64_t Hash() const;  // if two lists have the same hash, they draw the same picture
};

// Returns a hash that depends on the quad and on `hash`, for example the hash of the quads before it.
std::uint64_t HashOf(const Quad& quad, std::uint64_t hash);

// Draws quads. GpuPainter uses the GPU, SoftwarePainter the CPU. Each can only draw textures that its own class has
// made.
class Painter {
 public:
  virtual ~Painter() = default;
  virtual int LargestTexture() const = 0;
  virtual std::shared_ptr<Texture> MakeTexture(int width, int height) = 0;
  // Replaces the content of the texture `target` by a drawing of the quads. This painter must have made `target`, and
  // none of the quads may take its pixels from `target` itself.
  virtual void DrawInto(Texture& target, const QuadList& quads) = 0;
  // Draws the frame to the window.
  virtual void Show(const QuadList& frame) = 0;
  // To be called if the window has lost its content, so that the next Show draws everything, not only what has changed.
  virtual void ForgetShown() {}
  virtual Pixels Capture(const QuadList& frame) = 0;
};
