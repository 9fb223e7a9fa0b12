#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "platform/draw/Pixels.h"

// Pixels that quads are filled with, in the GPU's memory or in ours.
class Texture {
 public:
  Texture(int width, int height) : Width(width), Height(height) { Renew(); }
  virtual ~Texture() = default;
  virtual void Write(int x, int y, const Pixels& pixels) = 0;

  // A number that no other texture ever has, and a new one whenever what was drawn from it may look different.
  std::uint32_t Version() const { return m_version; }
  void Renew() {
    static std::uint32_t last = 0;
    m_version = ++last;
  }

  const int Width, Height;

 private:
  std::uint32_t m_version = 0;
};

// A corner in pixels from the upper left, and its place in the texture from 0 to 1.
struct Vertex {
  float X = 0, Y = 0;
  std::uint32_t Color = 0;  // red, green, blue, opacity from the lowest byte on; multiplied by the opacity
  float U = 0, V = 0;
};

// A convex area on which the texture lies without perspective. A triangle repeats its last corner.
struct Quad {
  Vertex Corners[4];
};

// Neighbours in the order of drawing that use the same texture.
struct Batch {
  std::shared_ptr<Texture> Source;
  std::uint32_t Version = 0;
  std::size_t Begin = 0, End = 0;
};

struct QuadList {
  int Width = 1, Height = 1;  // of what they are drawn into, in pixels
  std::vector<Quad> Quads;
  std::vector<Batch> Batches;

  // A new quad on top of the others, to be filled in.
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
  std::uint64_t Hash() const;  // equal for what looks the same
};

// Goes on with a hash over a quad.
std::uint64_t HashOf(const Quad& quad, std::uint64_t hash);

// Draws quads, on the GPU or without one. Quads with another painter's textures are left out.
class Painter {
 public:
  virtual ~Painter() = default;
  virtual int LargestTexture() const = 0;
  virtual std::shared_ptr<Texture> MakeTexture(int width, int height) = 0;
  // Replaces what the texture shows; it must be one of this painter's, and of no use in the quads themselves.
  virtual void DrawInto(Texture& target, const QuadList& quads) = 0;
  // Brings the frame to the window, which may have lost what it showed before.
  virtual void Show(const QuadList& frame, bool lost) = 0;
  virtual Pixels Capture(const QuadList& frame) = 0;
};
