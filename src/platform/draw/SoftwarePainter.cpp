/*
 * Draws textured, tinted quads on the CPU. QuadFiller turns one quad into rows of source pixels
 * and blends them over the target, so quads have to be drawn in list order. Show avoids drawing
 * whole frames: TileRows sorts the quads by tile and mixes their hashes into one number per tile,
 * and Show redraws only the tiles whose number differs from the one kept in m_looks. m_image and
 * m_looks therefore describe the same last frame and must change together. DrawInto and Capture
 * draw all quads and leave both alone.
 */
#include "platform/draw/SoftwarePainter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

#include "platform/draw/PixelRows.h"

namespace {

constexpr int TileSize = 32;

// The static_casts in this painter rely on this type: each texture in a QuadList must come from
// SoftwarePainter::MakeTexture.
class PixelTexture : public Texture {
 public:
  PixelTexture(int width, int height) : Texture(width, height), Content(width, height) {}
  void Write(int x, int y, const Pixels& pixels) override { Content.Write(x, y, pixels); }
  Pixels Content;
};

// Keeps references to the source and the quad, so both must outlive it. The mapping to the texture
// is computed from the first three corners alone; the fourth only shapes the outline.
class QuadFiller {
 public:
  QuadFiller(const Pixels& source, const Quad& quad) : m_source(source), m_quad(quad) {
    const Vertex& a = quad.Corners[0];
    const Vertex& b = quad.Corners[1];
    const Vertex& c = quad.Corners[2];
    const float area = (b.X - a.X) * (c.Y - a.Y) - (c.X - a.X) * (b.Y - a.Y);
    // A quad without area would cause a division by zero below. It stays invalid, and Fill draws
    // nothing.
    if (std::abs(area) < 1e-6f) return;
    // Finds how much a value changes per target pixel to the right and downwards. With corners
    // (10, 20), (20, 20), (20, 40) and u values 0, 100, 100, area is 200 and by_x is 100 * 20 /
    // 200 = 10.
    const auto slope = [&](float at_a, float at_b, float at_c, float& by_x, float& by_y) {
      by_x = ((at_b - at_a) * (c.Y - a.Y) - (at_c - at_a) * (b.Y - a.Y)) / area;
      by_y = ((at_c - at_a) * (b.X - a.X) - (at_b - at_a) * (c.X - a.X)) / area;
    };
    const auto width = static_cast<float>(source.Width()), height = static_cast<float>(source.Height());
    slope(a.U * width, b.U * width, c.U * width, m_u_by_x, m_u_by_y);
    slope(a.V * height, b.V * height, c.V * height, m_v_by_x, m_v_by_y);
    // The value at the target's origin (0, 0), so that place can work with absolute coordinates.
    m_u = a.U * width - a.X * m_u_by_x - a.Y * m_u_by_y;
    m_v = a.V * height - a.X * m_v_by_x - a.Y * m_v_by_y;
    m_valid = true;
  }

  void Fill(Pixels& target, const PixelArea& area) {
    if (!m_valid) return;
    const auto [top, bottom] =
        std::ranges::minmax({m_quad.Corners[0].Y, m_quad.Corners[1].Y, m_quad.Corners[2].Y, m_quad.Corners[3].Y});
    // A pixel belongs to the quad that its middle lies in.
    const int first = FirstPixel(top, area.Top, area.Bottom), end = FirstPixel(bottom, area.Top, area.Bottom);
    for (int y = first; y < end; ++y) FillRow(target, area, y);
  }

 private:
  // Returns the first pixel whose middle is not before the edge: 10.5 gives 10, and 10.6 gives 11.
  // The same rule serves for begin and end, so quads with a common edge neither overlap nor leave
  // a gap. Clamping first keeps the result inside the area.
  static int FirstPixel(float edge, int low, int high) {
    return static_cast<int>(std::ceil(std::clamp(edge, float(low), float(high)) - 0.5f));
  }

  void FillRow(Pixels& target, const PixelArea& area, int y) {
    const float middle = static_cast<float>(y) + 0.5f;
    // Without any crossing, left stays above right and the row is skipped.
    float left = 1e9f, right = -1e9f;
    for (int i = 0; i < 4; ++i) {
      const Vertex* from = &m_quad.Corners[i];
      const Vertex* to = &m_quad.Corners[(i + 1) % 4];
      if (from->Y > to->Y) std::swap(from, to);  // so that neighbours find the same point on a common edge
      // The lower end of an edge does not count, so a corner shared by two edges is not met twice.
      // Horizontal edges are skipped too, which keeps the division below from dividing by zero.
      if (middle < from->Y || middle >= to->Y) continue;
      const float x = from->X + (to->X - from->X) * ((middle - from->Y) / (to->Y - from->Y));
      left = std::min(left, x);
      right = std::max(right, x);
    }
    if (left >= right) return;
    const int first = FirstPixel(left, area.Left, area.Right), end = FirstPixel(right, area.Left, area.Right);
    if (first >= end) return;

    const int count = end - first;
    // Returns a source position in 16.16 fixed point, where whole numbers are the middles of
    // source pixels. For a size of 100 the limit is 98.99, so pixel 98 still has 99 behind it.
    const auto place = [&](int x, float start, float by_x, float by_y, int size) {
      const float value = start + (static_cast<float>(x) + 0.5f) * by_x + middle * by_y - 0.5f;
      const float last = static_cast<float>(size) - 1.01f;  // so that there is a pixel behind it
      return static_cast<std::int32_t>(std::clamp(value, 0.0f, last) * 65536 + 0.5f);
    };
    const std::int32_t u = place(first, m_u, m_u_by_x, m_u_by_y, m_source.Width());
    const std::int32_t v = place(first, m_v, m_v_by_x, m_v_by_y, m_source.Height());
    const std::int32_t last_u = place(end - 1, m_u, m_u_by_x, m_u_by_y, m_source.Width());
    const std::int32_t last_v = place(end - 1, m_v, m_v_by_x, m_v_by_y, m_source.Height());
    // Stepping between two clamped ends keeps the positions in between inside the source as well.
    // A single pixel has no step, hence the minimum of 1.
    const int steps = std::max(count - 1, 1);
    const PixelSpan span{u, v, (last_u - u) / steps, (last_v - v) / steps, count};

    const std::uint32_t color = m_quad.Corners[0].Color, opacity = color >> 24;
    const std::uint32_t* pixels = m_source.Row(v >> 16) + (u >> 16);
    // True if the row maps one to one to source pixels: both fractions are below 1/256, v stays
    // the same, and u advances by exactly 65536 per pixel. Such a row needs no sampling, and
    // without a tint not even a copy.
    const bool sharp = ((u | v) & 0xFF00) == 0 && last_v == v && last_u - u == steps << 16;
    if (!sharp || color != 0xFFFFFFFF) {
      m_row.resize(static_cast<std::size_t>(count));
      if (sharp) {
        std::copy_n(pixels, count, m_row.data());
      } else {
        SampleRow(m_source, span, m_row.data());
      }
      if (color != 0xFFFFFFFF) TintRow(m_row.data(), count, color);
      pixels = m_row.data();
    }
    // True if a colour channel exceeds the opacity, as in 0x80FFFFFF, but not in 0x80808080.
    const bool lights = (color & 255) > opacity || (color >> 8 & 255) > opacity || (color >> 16 & 255) > opacity;
    BlendRow(pixels, count, lights, target.Row(y) + first);
  }

  const Pixels& m_source;
  const Quad& m_quad;
  bool m_valid = false;
  float m_u = 0, m_v = 0, m_u_by_x = 0, m_u_by_y = 0, m_v_by_x = 0, m_v_by_y = 0;
  std::vector<std::uint32_t> m_row;
};

void DrawAll(const QuadList& quads, Pixels& target) {
  const PixelArea all{0, 0, target.Width(), target.Height()};
  for (const Batch& batch : quads.Batches) {
    const Pixels& source = static_cast<const PixelTexture&>(*batch.Source).Content;
    for (std::size_t i = batch.Begin; i < batch.End; ++i) QuadFiller(source, quads.Quads[i]).Fill(target, all);
  }
}

// Equal for what looks the same.
std::uint64_t HashOf(const Quad& quad, const Batch& batch) {
  // The memcpy fills words exactly only while sizeof(Quad) is a multiple of 8. The rotation makes
  // the order of the words matter.
  std::uint64_t hash = batch.Version, words[sizeof(Quad) / 8];
  std::memcpy(words, &quad, sizeof(Quad));
  for (std::uint64_t word : words) hash = (std::rotl(hash, 5) ^ word) * 0x9E3779B97F4A7C15;
  return hash;
}

// A frame's quads, sorted by the rows of tiles that they touch.
class TileRows {
 public:
  explicit TileRows(const QuadList& frame)
      : m_columns((frame.Width + TileSize - 1) / TileSize),
        m_rows(std::size_t(frame.Height + TileSize - 1) / TileSize),
        m_looks(m_rows.size() * std::size_t(m_columns), 1) {
    for (const Batch& batch : frame.Batches) {
      const Pixels& source = static_cast<const PixelTexture&>(*batch.Source).Content;
      for (std::size_t i = batch.Begin; i < batch.End; ++i) Add(frame.Quads[i], source, HashOf(frame.Quads[i], batch));
    }
  }

  // A number for each tile, row by row; equal ones look the same.
  const std::vector<std::uint64_t>& Looks() const { return m_looks; }
  int Columns() const { return m_columns; }
  int Rows() const { return static_cast<int>(m_rows.size()); }

  void Draw(int row, int first, int end, const PixelArea& area, Pixels& image) const {
    for (int y = area.Top; y < area.Bottom; ++y) {
      std::fill(image.Row(y) + area.Left, image.Row(y) + area.Right, 0xFF000000);
    }
    for (const Entry& entry : m_rows[std::size_t(row)]) {
      // `end` lies behind the last wanted column, while entry.Last is itself touched by the quad.
      if (entry.First < end && entry.Last >= first) QuadFiller(*entry.Source, *entry.Area).Fill(image, area);
    }
  }

 private:
  struct Entry {
    const Quad* Area;
    const Pixels* Source;
    int First, Last;  // columns
  };

  // Uses the box around the quad, so a rotated quad may be listed for tiles that it misses; this
  // only costs time. X from 40 to 100 gives columns 1 to 3. Quads beyond the frame land in the
  // outermost tiles, where Fill clips them.
  void Add(const Quad& quad, const Pixels& source, std::uint64_t look) {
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
        std::uint64_t& value = m_looks[std::size_t(row * m_columns + column)];
        // Depends on the order of the quads, because swapping two that overlap can change the
        // picture.
        value = (std::rotl(value, 5) ^ look) * 0x9E3779B97F4A7C15;
      }
    }
  }

  // The order of these members matters: the constructor computes the size of m_looks from the two
  // before it.
  int m_columns;
  std::vector<std::vector<Entry>> m_rows;
  std::vector<std::uint64_t> m_looks;
};

}  // namespace

std::shared_ptr<Texture> SoftwarePainter::MakeTexture(int width, int height) {
  // With a size of 1, the upper limit in QuadFiller's place would fall below 0, its lower limit.
  return std::make_shared<PixelTexture>(std::max(width, 2), std::max(height, 2));
}

void SoftwarePainter::DrawInto(Texture& target, const QuadList& quads) {
  Pixels& content = static_cast<PixelTexture&>(target).Content;
  // The old content is gone before the quads are drawn, so none of them may use the target as its
  // source.
  content = Pixels(content.Width(), content.Height());
  DrawAll(quads, content);
  // Show compares hashes, not pixels. It notices new content behind an unchanged quad only through
  // batch.Version.
  target.Renew();
}

Pixels SoftwarePainter::Capture(const QuadList& frame) {
  Pixels image(frame.Width, frame.Height);
  DrawAll(frame, image);
  return image;
}

void SoftwarePainter::Show(const QuadList& frame, bool lost) {
  if (!m_output) return;
  const TileRows tiles(frame);
  if (lost || m_image.Width() != frame.Width || m_image.Height() != frame.Height) {
    m_image = Pixels(frame.Width, frame.Height);
    // Also fits m_looks to the new number of tiles, which is_changed relies on for its index.
    m_looks.assign(tiles.Looks().size(), 0);
  }

  std::vector<PixelArea> changed;
  const int columns = tiles.Columns();
  for (int row = 0; row < tiles.Rows(); ++row) {
    const auto is_changed = [&](int column) {
      const auto tile = std::size_t(row * columns + column);
      return tiles.Looks()[tile] != m_looks[tile];
    };
    // Joins neighbouring changed tiles of a row into one area. If only tiles 1 and 2 differ, the
    // area spans x from 32 to 96.
    for (int first = 0; first < columns; ++first) {
      int end = first;
      while (end < columns && is_changed(end)) ++end;
      if (end == first) continue;
      // The last tiles may reach beyond the frame, so the area is cut to its size.
      changed.push_back({first * TileSize, row * TileSize, std::min(end * TileSize, frame.Width),
                         std::min((row + 1) * TileSize, frame.Height)});
      tiles.Draw(row, first, end, changed.back(), m_image);
      // Tile `end` is unchanged or past the row, so the loop's ++first may skip it.
      first = end;
    }
  }
  m_looks = tiles.Looks();
  if (!changed.empty()) m_output(m_image, changed);
}
