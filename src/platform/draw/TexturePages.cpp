#include "platform/draw/TexturePages.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "platform/draw/PixelJobs.h"
#include "platform/draw/painters/SoftwarePainter.h"

namespace {

constexpr int PageSize = 4096;
constexpr std::size_t MostPages = 4;  // together 256 MB

// Finds room for rectangles on a page, which it fills from the top. It remembers for each x how far down the page is
// used.
class Skyline {
 public:
  Skyline(int width, int top, int bottom) : m_height(bottom), m_steps{{0, top, width}} {}

  struct Spot {
    int X, Y;
  };
  // Returns the upper left corner of a free place, and marks it as used. Returns nothing if the page is too full.
  std::optional<Spot> Place(int width, int height) {
    std::size_t best = m_steps.size();
    int best_bottom = m_height + 1;
    for (std::size_t i = 0; i < m_steps.size(); ++i) {
      const int bottom = TopAt(i, width) + height;
      if (bottom < best_bottom) best = i, best_bottom = bottom;
    }
    if (best == m_steps.size()) return std::nullopt;
    const Spot spot{m_steps[best].X, best_bottom - height};
    MarkUsed(best, width, best_bottom);
    return spot;
  }

 private:
  // From X to X + Width, only the part of the page below Y is free. Y is 0 at the top.
  struct Step {
    int X, Y, Width;
  };

  // Returns the smallest y for a new rectangle of this width whose left side is at the step's X. If it would reach
  // beyond the page's right side, returns m_height.
  int TopAt(std::size_t step, int width) const {
    int top = 0;
    for (; width > 0; width -= m_steps[step++].Width) {
      if (step == m_steps.size()) return m_height;
      top = std::max(top, m_steps[step].Y);
    }
    return top;
  }

  // Marks the place of a new rectangle as used. `step` is the index of the step at its left side.
  void MarkUsed(std::size_t step, int width, int bottom) {
    const int x = m_steps[step].X;
    int to_cover = width;
    std::size_t end = step;
    while (end < m_steps.size() && m_steps[end].Width <= to_cover) to_cover -= m_steps[end++].Width;
    if (to_cover > 0) m_steps[end].X += to_cover, m_steps[end].Width -= to_cover;
    m_steps.erase(m_steps.begin() + std::ptrdiff_t(step), m_steps.begin() + std::ptrdiff_t(end));
    m_steps.insert(m_steps.begin() + std::ptrdiff_t(step), {x, bottom, width});
  }

  int m_height;
  std::vector<Step> m_steps;
};

// A large texture that holds many pictures and letters.
struct Page {
  std::shared_ptr<Texture> Source;
  // ForLetters finds room in the upper eighth of the texture, ForPictures in the part below.
  Skyline ForLetters, ForPictures;
};

struct State {
  SoftwarePainter WithoutWindow;
  Painter* CurrentPainter = &WithoutWindow;
  std::vector<Page> Pages;
  Region White;
  unsigned Generation = 1;
};

State& Get() {
  static auto* state = new State;
  return *state;
}

// Returns the place of a picture on a texture. Around the picture is a border of one pixel, whose upper left corner is
// (x, y).
TexturePages::Spot SpotOn(const std::shared_ptr<Texture>& source, int x, int y, int width, int height) {
  const auto across = [&](int pixel) { return static_cast<float>(pixel) / static_cast<float>(source->Width); };
  const auto down = [&](int pixel) { return static_cast<float>(pixel) / static_cast<float>(source->Height); };
  return {x, y, {source, across(x + 1), down(y + 1), across(x + 1 + width), down(y + 1 + height)}};
}

int SizeOfPages() { return std::min(PageSize, Get().CurrentPainter->LargestTexture()); }

void AddPage() {
  const int size = SizeOfPages();
  auto source = Get().CurrentPainter->MakeTexture(size, size);
  Get().Pages.push_back({source, Skyline(size, 0, size / 8), Skyline(size, size / 8, size)});
}

// Finds room in the part of a page that is for letters. If that part is full on all pages, uses the part for pictures.
TexturePages::Spot ReserveForLetter(int width, int height) {
  if (Get().Pages.empty()) AddPage();
  for (Page& page : Get().Pages) {
    const auto free = page.ForLetters.Place(width + 2, height + 2);
    if (free) return SpotOn(page.Source, free->X, free->Y, width, height);
  }
  return TexturePages::Reserve(width, height);
}

}  // namespace

void TexturePages::Use(Painter* painter) {
  Forget();
  Get().CurrentPainter = painter ? painter : &Get().WithoutWindow;
}

Painter& TexturePages::CurrentPainter() { return *Get().CurrentPainter; }

// Finds free room for a picture and its border on one of the pages, or on a new one. A very large picture gets a
// texture of its own.
TexturePages::Spot TexturePages::Reserve(int width, int height) {
  State& state = Get();
  const int full_width = width + 2, full_height = height + 2;  // with a border of one pixel on each side
  const bool needs_own_texture = std::max(full_width, full_height) > SizeOfPages() / 2;
  if (needs_own_texture) {
    return SpotOn(state.CurrentPainter->MakeTexture(full_width, full_height), 0, 0, width, height);
  }
  for (Page& page : state.Pages) {
    const auto free = page.ForPictures.Place(full_width, full_height);
    if (free) return SpotOn(page.Source, free->X, free->Y, width, height);
  }
  AddPage();
  return Reserve(width, height);  // now finds room on the new page
}

// Adds a border that repeats the edge pixels. Otherwise the picture's neighbours on the page would shine through.
Pixels TexturePages::WithBorder(const Pixels& pixels) {
  Pixels result(pixels.Width() + 2, pixels.Height() + 2);
  result.Write(1, 1, pixels);
  const int right = result.Width() - 1, bottom = result.Height() - 1;
  for (int y = 1; y < bottom; ++y) {
    std::uint32_t* row = result.Row(y);
    row[0] = row[1];
    row[right] = row[right - 1];
  }
  // Copies the picture's first row to the border above it, and its last row to the border below it.
  std::copy_n(result.Row(1), result.Width(), result.Row(0));
  std::copy_n(result.Row(bottom - 1), result.Width(), result.Row(bottom));
  return result;
}

Region TexturePages::Add(const Pixels& pixels) {
  const Spot spot = ReserveForLetter(pixels.Width(), pixels.Height());
  spot.Inside.Source->Write(spot.X, spot.Y, WithBorder(pixels));
  return spot.Inside;
}

const Region& TexturePages::White() {
  State& state = Get();
  if (!state.White.Source) {
    Pixels pixel(1, 1);
    *pixel.Row(0) = 0xFFFFFFFF;
    state.White = Add(pixel);
  }
  return state.White;
}

void TexturePages::Forget() {
  State& state = Get();
  PixelJobs::Cancel();
  state.Pages.clear();
  state.White = {};
  ++state.Generation;
}

void TexturePages::ForgetIfFull() {
  if (Get().Pages.size() > MostPages) Forget();
}

unsigned TexturePages::Generation() { return Get().Generation; }
