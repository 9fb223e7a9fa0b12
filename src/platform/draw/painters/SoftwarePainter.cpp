#include "platform/draw/painters/SoftwarePainter.h"

#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <span>
#include <utility>

#include "platform/draw/painters/PixelRows.h"

namespace {

constexpr int TileSize = 32;  // the width and height of a tile in pixels

class PixelTexture : public Texture {
 public:
  PixelTexture(int width, int height) : Texture(width, height), Content(width, height) {}
  void Write(int x, int y, const Pixels& pixels) override { Content.Write(x, y, pixels); }
  Pixels Content;
};

// Draws a quad row by row.
class QuadFiller {
 public:
  QuadFiller(const Pixels& source, const Quad& quad) : m_source(source), m_corners(quad.Corners) {
    // Three corners determine how the texture is placed on the quad. If the first three are on one line, the first, the
    // third and the fourth are used.
    m_valid = Measure(m_corners[0], m_corners[1], m_corners[2]) || Measure(m_corners[0], m_corners[2], m_corners[3]);
  }

  // Draws the part of the quad that lies in the area.
  void Fill(Pixels& target, const PixelArea& area) const {
    if (!m_valid) return;
    const auto [top, bottom] = std::ranges::minmax({m_corners[0].Y, m_corners[1].Y, m_corners[2].Y, m_corners[3].Y});
    const int end = FirstPixel(bottom, area.Top, area.Bottom);
    for (int y = FirstPixel(top, area.Top, area.Bottom); y < end; ++y) {
      const auto [left, right] = FindSides(static_cast<float>(y) + 0.5f);
      if (left >= right) continue;
      const int first = FirstPixel(left, area.Left, area.Right),
                count = FirstPixel(right, area.Left, area.Right) - first;
      if (count > 0) DrawRow(FindSpan(first, y, count), target.Row(y) + first);
    }
  }

 private:
  // A texture coordinate as a function of the place on the screen: Start + x * ByX + y * ByY.
  struct Slope {
    float Start = 0, ByX = 0, ByY = 0;
  };

  // Calculates m_u and m_v, which convert a place on the screen to a place in the texture. Returns false if the three
  // corners lie on one line.
  bool Measure(const Vertex& a, const Vertex& b, const Vertex& c) {
    const float area = (b.X - a.X) * (c.Y - a.Y) - (c.X - a.X) * (b.Y - a.Y);
    if (std::abs(area) < 1e-3f) return false;
    const auto slope = [&](float at_a, float at_b, float at_c) {
      const float by_x = ((at_b - at_a) * (c.Y - a.Y) - (at_c - at_a) * (b.Y - a.Y)) / area;
      const float by_y = ((at_c - at_a) * (b.X - a.X) - (at_b - at_a) * (c.X - a.X)) / area;
      return Slope{at_a - a.X * by_x - a.Y * by_y, by_x, by_y};
    };
    const auto width = static_cast<float>(m_source.Width()), height = static_cast<float>(m_source.Height());
    m_u = slope(a.U * width, b.U * width, c.U * width);
    m_v = slope(a.V * height, b.V * height, c.V * height);
    return true;
  }

  // The first pixel whose middle lies on the edge or beyond it. Thus neighbouring quads share no pixel.
  static int FirstPixel(float edge, int low, int high) {
    return static_cast<int>(std::ceil(std::clamp(edge, float(low), float(high)) - 0.5f));
  }

  // The x coordinates at which a horizontal line enters and leaves the quad.
  std::pair<float, float> FindSides(float y) const {
    float left = 1e9f, right = -1e9f;
    for (int i = 0; i < 4; ++i) {
      const Vertex* from = &m_corners[i];
      const Vertex* to = &m_corners[(i + 1) % 4];
      // Always calculates from the top down, so that two quads get the same result for their common edge.
      if (from->Y > to->Y) std::swap(from, to);
      if (y < from->Y || y >= to->Y) continue;
      const float x = from->X + (to->X - from->X) * ((y - from->Y) / (to->Y - from->Y));
      left = std::min(left, x);
      right = std::max(right, x);
    }
    return {left, right};
  }

  // Returns the places in the texture that belong to `count` pixels of a row on the screen.
  PixelSpan FindSpan(int first, int y, int count) const {
    const auto place = [&](int x, const Slope& slope, int size) {
      const float value = slope.Start + (float(x) + 0.5f) * slope.ByX + (float(y) + 0.5f) * slope.ByY - 0.5f;
      // The place must be before the last pixel, because SampleRow mixes each pixel with the next.
      const float last = static_cast<float>(size) - 1.01f;
      return static_cast<std::int32_t>(std::clamp(value, 0.0f, last) * 256 + 0.5f) * 256;
    };
    const std::int32_t u = place(first, m_u, m_source.Width()), v = place(first, m_v, m_source.Height());
    const int last = first + count - 1, steps = std::max(count - 1, 1);
    return {u, v, (place(last, m_u, m_source.Width()) - u) / steps, (place(last, m_v, m_source.Height()) - v) / steps,
            count};
  }

  // Draws a part of a row: pixels of the texture, multiplied by the quad's colour.
  void DrawRow(const PixelSpan& span, std::uint32_t* target) const {
    const std::uint32_t color = m_corners[0].Color, opacity = color >> 24;
    const std::uint32_t* pixels = m_source.Row(span.V >> 16) + (span.U >> 16);
    const bool is_on_whole_pixels = ((span.U | span.V) & 0xFF00) == 0;
    const bool is_copy = is_on_whole_pixels && span.StepV == 0 && span.StepU == 1 << 16;
    thread_local std::vector<std::uint32_t> row;  // reused for all rows
    row.resize(std::max(row.size(), static_cast<std::size_t>(span.Count)));
    if (!is_copy) {
      SampleRow(m_source, span, row.data());
      pixels = row.data();
    }
    if (color != 0xFFFFFFFF) {
      TintRow(pixels, span.Count, color, row.data());
      pixels = row.data();
    }
    // If a colour channel is higher than the opacity, the quad adds light to the pixels below. The sum can exceed
    // white.
    const bool can_exceed_white =
        (color & 255) > opacity || (color >> 8 & 255) > opacity || (color >> 16 & 255) > opacity;
    BlendRow(pixels, span.Count, can_exceed_white, target);
  }

  const Pixels& m_source;
  const Vertex (&m_corners)[4];
  bool m_valid = false;
  Slope m_u, m_v;
};

// Calls visit(quad, pixels, version) for each quad with a PixelTexture. `version` is the texture's version when the
// quad was added.
template <class Visitor>
void ForEachQuad(const QuadList& quads, Visitor visit) {
  for (const Batch& batch : quads.Batches) {
    const auto* source = dynamic_cast<const PixelTexture*>(batch.Source.get());
    if (!source) continue;
    for (std::size_t i = batch.Begin; i < batch.End; ++i) visit(quads.Quads[i], source->Content, batch.Version);
  }
}

void DrawAll(const QuadList& quads, Pixels& target) {
  const PixelArea all{0, 0, target.Width(), target.Height()};
  ForEachQuad(quads, [&](const Quad& quad, const Pixels& source, std::uint32_t) {
    QuadFiller(source, quad).Fill(target, all);
  });
}

// Divides a frame into tiles, so that only the tiles that have changed need to be drawn.
class TileRows {
 public:
  explicit TileRows(const QuadList& frame)
      : m_columns((frame.Width + TileSize - 1) / TileSize),
        m_rows(std::size_t(frame.Height + TileSize - 1) / TileSize),
        m_hashes(m_rows.size() * std::size_t(m_columns), 1) {
    ForEachQuad(frame, [&](const Quad& quad, const Pixels& source, std::uint32_t version) {
      Add(quad, source, HashOf(quad, version));
    });
  }

  // A hash for each tile, row by row. A tile that has the same hash in two frames looks the same in both.
  const std::vector<std::uint64_t>& Hashes() const { return m_hashes; }
  int Columns() const { return m_columns; }
  int Rows() const { return static_cast<int>(m_rows.size()); }

  // Draws one or several neighbouring tiles of a row.
  void Draw(const PixelArea& area, Pixels& image) const {
    for (int y = area.Top; y < area.Bottom; ++y) {
      std::fill(image.Row(y) + area.Left, image.Row(y) + area.Right, 0xFF000000);
    }
    for (const Entry& entry : m_rows[std::size_t(area.Top / TileSize)]) {
      const bool is_apart = entry.First * TileSize >= area.Right || (entry.Last + 1) * TileSize <= area.Left;
      if (!is_apart) QuadFiller(*entry.Source, *entry.Area).Fill(image, area);
    }
  }

 private:
  struct Entry {
    const Quad* Area;
    const Pixels* Source;
    int First, Last;  // the first and the last column of tiles that the quad may touch
  };

  // Adds the quad to all tiles that it may touch.
  void Add(const Quad& quad, const Pixels& source, std::uint64_t hash_of_quad) {
    const auto& [a, b, c, d] = quad.Corners;
    const auto tile = [](float pixel, int count) {
      return static_cast<int>(std::clamp(pixel / TileSize, 0.0f, static_cast<float>(count - 1)));
    };
    const int left = tile(std::min({a.X, b.X, c.X, d.X}), m_columns);
    const int right = tile(std::max({a.X, b.X, c.X, d.X}), m_columns);
    const int top = tile(std::min({a.Y, b.Y, c.Y, d.Y}), Rows());
    const int bottom = tile(std::max({a.Y, b.Y, c.Y, d.Y}), Rows());
    for (int row = top; row <= bottom; ++row) {
      m_rows[std::size_t(row)].push_back({&quad, &source, left, right});
      for (int column = left; column <= right; ++column) {
        std::uint64_t& hash = m_hashes[std::size_t(row * m_columns + column)];
        hash = (std::rotl(hash, 5) ^ hash_of_quad) * 0x9E3779B97F4A7C15;
      }
    }
  }

  int m_columns;
  std::vector<std::vector<Entry>> m_rows;
  std::vector<std::uint64_t> m_hashes;
};

// Returns areas that cover all tiles whose hash differs from that in the last frame. Neighbouring tiles of one row are
// joined to a single area.
std::vector<PixelArea> FindChanges(const TileRows& tiles, std::span<const std::uint64_t> last_hashes,
                                   const Pixels& image) {
  std::vector<PixelArea> changed;
  const int columns = tiles.Columns();
  for (int row = 0; row < tiles.Rows(); ++row) {
    const auto is_changed = [&](int column) {
      const auto tile = std::size_t(row * columns + column);
      return tiles.Hashes()[tile] != last_hashes[tile];
    };
    for (int first = 0; first < columns; ++first) {
      int end = first;
      while (end < columns && is_changed(end)) ++end;
      if (end == first) continue;
      changed.push_back({first * TileSize, row * TileSize, std::min(end * TileSize, image.Width()),
                         std::min((row + 1) * TileSize, image.Height())});
      first = end;  // the tile at `end` has not changed, so the loop goes on with the next one
    }
  }
  return changed;
}

}  // namespace

std::shared_ptr<Texture> SoftwarePainter::MakeTexture(int width, int height) {
  return std::make_shared<PixelTexture>(std::max(width, 2), std::max(height, 2));
}

// Makes the operating system provide the memory of these rows now, so that writing to them later takes less time.
void SoftwarePainter::PrefaultRows(Texture& texture, [[maybe_unused]] int top, [[maybe_unused]] int count) {
  auto* own = dynamic_cast<PixelTexture*>(&texture);
  if (!own) return;
#ifdef MADV_POPULATE_WRITE
  const auto address = [own](int row) { return reinterpret_cast<std::uintptr_t>(own->Content.Row(row)); };
  // Asks for at most 1 MB at a time, because other threads may have to wait during a call of madvise.
  constexpr std::uintptr_t PieceSize = 1 << 20;
  const std::uintptr_t begin = address(top), end = address(top + count);
  const std::uintptr_t start_of_page = begin - begin % std::uintptr_t(getpagesize());  // as madvise requires
  for (std::uintptr_t piece = start_of_page; piece < end; piece += PieceSize) {
    madvise(reinterpret_cast<void*>(piece), std::min(PieceSize, end - piece), MADV_POPULATE_WRITE);
  }
#endif
}

void SoftwarePainter::DrawInto(Texture& target, const QuadList& quads) {
  Pixels& content = dynamic_cast<PixelTexture&>(target).Content;
  content = Pixels(content.Width(), content.Height());
  DrawAll(quads, content);
  target.ChangeVersion();
}

Pixels SoftwarePainter::Capture(const QuadList& frame) {
  Pixels image(frame.Width, frame.Height);
  DrawAll(frame, image);
  return image;
}

// Finds the tiles that look different from the last frame, draws them, and passes their areas to the window.
void SoftwarePainter::Show(const QuadList& frame) {
  if (!m_output) return;  // there is no window
  const TileRows tiles(frame);
  if (m_image.Width() != frame.Width || m_image.Height() != frame.Height) {
    m_image = Pixels(frame.Width, frame.Height);
    m_hashes.assign(tiles.Hashes().size(), 0);  // so that all tiles count as changed
  }

  const std::vector<PixelArea> changed = FindChanges(tiles, m_hashes, m_image);
  int pixels = 0;
  for (const PixelArea& area : changed) pixels += (area.Right - area.Left) * (area.Bottom - area.Top);
  constexpr int PixelsWorthThreads = 400'000;  // for fewer pixels, waking the threads takes longer than it saves
  const auto draw = [&](int i) { tiles.Draw(changed[std::size_t(i)], m_image); };
  const int count = static_cast<int>(changed.size());
  if (pixels >= PixelsWorthThreads) {
    m_loop.Run(count, draw);
  } else {
    for (int i = 0; i < count; ++i) draw(i);
  }
  m_hashes = tiles.Hashes();
  if (!changed.empty()) m_output(m_image, changed);
}
