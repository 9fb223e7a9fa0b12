#include "platform/draw/TexturePages.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "platform/draw/PixelJobs.h"
#include "platform/draw/painters/SoftwarePainter.h"

namespace {

constexpr int PageSize = 4096;
constexpr std::size_t MostPages = 4;  // 256 MB

// Finds room for rectangles: it keeps the upper edge of what is taken, and puts each where it ends highest.
class Skyline {
 public:
  Skyline(int width, int top, int bottom) : m_height(bottom), m_steps{{0, top, width}} {}

  struct Spot {
    int X, Y;
  };
  std::optional<Spot> Place(int width, int height) {
    std::size_t best = m_steps.size();
    int best_bottom = m_height + 1;
    for (std::size_t i = 0; i < m_steps.size(); ++i) {
      const int bottom = TopAt(i, width) + height;
      if (bottom < best_bottom) best = i, best_bottom = bottom;
    }
    if (best == m_steps.size()) return std::nullopt;
    const Spot spot{m_steps[best].X, best_bottom - height};
    Raise(best, width, best_bottom);
    return spot;
  }

 private:
  struct Step {
    int X, Y, Width;
  };

  // The highest place free over the whole width from that step on, or too low a place when the width does not fit.
  int TopAt(std::size_t step, int width) const {
    int top = 0;
    for (; width > 0; width -= m_steps[step++].Width) {
      if (step == m_steps.size()) return m_height;
      top = std::max(top, m_steps[step].Y);
    }
    return top;
  }

  void Raise(std::size_t step, int width, int bottom) {
    const int x = m_steps[step].X;
    int covered = width;
    std::size_t end = step;
    while (end < m_steps.size() && m_steps[end].Width <= covered) covered -= m_steps[end++].Width;
    if (covered > 0) m_steps[end].X += covered, m_steps[end].Width -= covered;
    m_steps.erase(m_steps.begin() + std::ptrdiff_t(step), m_steps.begin() + std::ptrdiff_t(end));
    m_steps.insert(m_steps.begin() + std::ptrdiff_t(step), {x, bottom, width});
  }

  int m_height;
  std::vector<Step> m_steps;
};

struct Page {
  std::shared_ptr<Texture> Source;
  // Letters are written within the frame, so they keep together at the top, in memory that is in use already.
  Skyline ForLetters, Free;
};

struct State {
  SoftwarePainter Unseen;
  Painter* Current = &Unseen;
  std::vector<Page> TexturePages;
  Region White;
  unsigned Life = 1;
};

State& Get() {
  static auto* state = new State;
  return *state;
}

TexturePages::Spot SpotOn(const std::shared_ptr<Texture>& source, int x, int y, int width, int height) {
  const auto across = [&](int pixel) { return static_cast<float>(pixel) / static_cast<float>(source->Width); };
  const auto down = [&](int pixel) { return static_cast<float>(pixel) / static_cast<float>(source->Height); };
  return {x, y, {source, across(x + 1), down(y + 1), across(x + 1 + width), down(y + 1 + height)}};
}

int SizeOfPages() { return std::min(PageSize, Get().Current->LargestTexture()); }

void AddPage() {
  const int size = SizeOfPages();
  auto source = Get().Current->MakeTexture(size, size);
  Get().TexturePages.push_back({source, Skyline(size, 0, size / 8), Skyline(size, size / 8, size)});
}

TexturePages::Spot ReserveForLetter(int width, int height) {
  if (Get().TexturePages.empty()) AddPage();
  for (Page& page : Get().TexturePages) {
    const auto free = page.ForLetters.Place(width + 2, height + 2);
    if (free) return SpotOn(page.Source, free->X, free->Y, width, height);
  }
  return TexturePages::Reserve(width, height);
}

}  // namespace

void TexturePages::Use(Painter* painter) {
  Forget();
  Get().Current = painter ? painter : &Get().Unseen;
}

Painter& TexturePages::CurrentPainter() { return *Get().Current; }

TexturePages::Spot TexturePages::Reserve(int width, int height) {
  State& state = Get();
  if (std::max(width, height) + 2 > SizeOfPages() / 2) {
    return SpotOn(state.Current->MakeTexture(width + 2, height + 2), 0, 0, width, height);
  }
  for (Page& page : state.TexturePages) {
    if (auto free = page.Free.Place(width + 2, height + 2)) return SpotOn(page.Source, free->X, free->Y, width, height);
  }
  AddPage();
  return Reserve(width, height);
}

Pixels TexturePages::WithRim(const Pixels& pixels) {
  Pixels result(pixels.Width() + 2, pixels.Height() + 2);
  result.Write(1, 1, pixels);
  const int right = result.Width() - 1, bottom = result.Height() - 1;
  for (int y = 1; y < bottom; ++y) {
    std::uint32_t* row = result.Row(y);
    row[0] = row[1];
    row[right] = row[right - 1];
  }
  std::copy_n(result.Row(1), result.Width(), result.Row(0));
  std::copy_n(result.Row(bottom - 1), result.Width(), result.Row(bottom));
  return result;
}

Region TexturePages::Add(const Pixels& pixels) {
  const Spot spot = ReserveForLetter(pixels.Width(), pixels.Height());
  spot.Inside.Source->Write(spot.X, spot.Y, WithRim(pixels));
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
  state.TexturePages.clear();
  state.White = {};
  ++state.Life;
}

void TexturePages::ForgetIfFull() {
  if (Get().TexturePages.size() > MostPages) Forget();
}

unsigned TexturePages::Life() { return Get().Life; }
