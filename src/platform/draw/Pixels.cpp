#include "platform/draw/Pixels.h"

#include <librsvg/rsvg.h>
#include <sys/mman.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <future>
#include <new>
#include <thread>
#include <vector>

namespace {

struct CairoFree {
  void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
  void operator()(cairo_t* context) const { cairo_destroy(context); }
};
using Surface = std::unique_ptr<cairo_surface_t, CairoFree>;

// Lets the drawing library cairo work directly on some rows of the image, without copying them.
Surface Wrap(const Pixels& pixels, int top, int bottom) {
  auto* data = reinterpret_cast<unsigned char*>(const_cast<std::uint32_t*>(pixels.Row(top)));
  return Surface(
      cairo_image_surface_create_for_data(data, CAIRO_FORMAT_ARGB32, pixels.Width(), bottom - top, pixels.Width() * 4));
}

Surface Wrap(const Pixels& pixels) { return Wrap(pixels, 0, pixels.Height()); }

// Replaces every pixel by change(pixel).
template <class Change>
void ForEachPixel(Pixels& pixels, Change change) {
  for (int y = 0; y < pixels.Height(); ++y) {
    std::uint32_t* row = pixels.Row(y);
    for (int x = 0; x < pixels.Width(); ++x) row[x] = change(row[x]);
  }
}

// Blocks of at least this size are taken from the system, because the heap might not give their memory back after use.
constexpr std::size_t LargeBlock = 1 << 20;

void* Allocate(std::size_t bytes) {
  if (bytes < LargeBlock) return std::calloc(bytes, 1);
  void* block = mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (block == MAP_FAILED) return nullptr;
#ifdef MADV_HUGEPAGE
  madvise(block, bytes, MADV_HUGEPAGE);  // makes writing to new memory faster
#endif
  return block;
}

}  // namespace

void Pixels::Free::operator()(std::uint32_t* data) const {
  if (Bytes < LargeBlock) return std::free(data);
  munmap(data, Bytes);
}

Pixels::Pixels(int width, int height) : m_width(std::max(width, 1)), m_height(std::max(height, 1)) {
  const std::size_t bytes = std::size_t(m_width) * std::size_t(m_height) * 4;
  m_data = {static_cast<std::uint32_t*>(Allocate(bytes)), Free{bytes}};
  if (!m_data) throw std::bad_alloc();
}

void Pixels::Write(int x, int y, const Pixels& source) {
  const int left = std::max(x, 0), right = std::min(x + source.m_width, m_width);
  const int top = std::max(y, 0), bottom = std::min(y + source.m_height, m_height);
  if (left >= right) return;
  for (int row = top; row < bottom; ++row) {
    std::memcpy(Row(row) + left, source.Row(row - y) + (left - x), std::size_t(right - left) * 4);
  }
}

// Draws an SVG file, on several threads if the image is large. Returns what is wrong with the file, or "".
std::string Pixels::DrawSvg(std::string_view svg) {
  constexpr int PixelsWorthAThread = 200'000;
  const int most_parts = static_cast<int>(std::clamp(std::thread::hardware_concurrency(), 1u, 8u));
  const int parts = std::clamp(static_cast<int>(std::int64_t{m_width} * m_height / PixelsWorthAThread), 1, most_parts);
  const auto top_of = [&](int part) { return static_cast<int>(std::int64_t{m_height} * part / parts); };
  std::vector<std::future<std::string>> errors_of_others;
  for (int part = 1; part < parts; ++part) {
    errors_of_others.push_back(
        std::async(std::launch::async, [=, this] { return DrawSvgRows(svg, top_of(part), top_of(part + 1)); }));
  }
  std::string error = DrawSvgRows(svg, 0, top_of(1));  // this thread draws the first part
  for (std::future<std::string>& other : errors_of_others) {
    std::string other_error = other.get();  // waits for the thread
    if (error.empty()) error = std::move(other_error);
  }
  return error;
}

// Draws an SVG file, scaled to the size of this image, but only the image's rows from `top` to `bottom` - 1. Returns an
// error text, or "".
std::string Pixels::DrawSvgRows(std::string_view svg, int top, int bottom) {
  GError* error = nullptr;
  const auto describe_error = [&] {
    std::string text = error ? error->message : "cannot be drawn";
    g_clear_error(&error);
    return text;
  };
  const std::unique_ptr<RsvgHandle, void (*)(void*)> handle(
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error), g_object_unref);
  if (!handle) return describe_error();

  double width = 0, height = 0;
  if (!rsvg_handle_get_intrinsic_size_in_pixels(handle.get(), &width, &height) || width <= 0 || height <= 0) {
    return "has no width and height";
  }
  const Surface surface = Wrap(*this, top, bottom);
  const std::unique_ptr<cairo_t, CairoFree> context(cairo_create(surface.get()));
  cairo_translate(context.get(), 0, -top);  // because the surface begins with the row `top`
  cairo_scale(context.get(), m_width / width, m_height / height);
  const RsvgRectangle whole_picture{0, 0, width, height};
  const bool was_drawn = rsvg_handle_render_document(handle.get(), context.get(), &whole_picture, &error);
  cairo_surface_flush(surface.get());
  return was_drawn ? std::string() : describe_error();
}

// Decodes a PNG file that is in memory. Returns an empty image if it is not valid.
Pixels Pixels::ReadPng(std::string_view content) {
  // cairo calls this function whenever it needs the next bytes of the file.
  const auto read = [](void* unread_content, unsigned char* data, unsigned length) {
    auto& unread = *static_cast<std::string_view*>(unread_content);
    if (unread.size() < length) return CAIRO_STATUS_READ_ERROR;
    std::memcpy(data, unread.data(), length);
    unread.remove_prefix(length);
    return CAIRO_STATUS_SUCCESS;
  };
  const Surface file(cairo_image_surface_create_from_png_stream(read, &content));
  if (cairo_surface_status(file.get()) != CAIRO_STATUS_SUCCESS) return {};
  // The pixel format of `file` depends on the PNG file. Drawing `file` into an image of our own converts it to our
  // format.
  Pixels pixels(cairo_image_surface_get_width(file.get()), cairo_image_surface_get_height(file.get()));
  const Surface surface = Wrap(pixels);
  const std::unique_ptr<cairo_t, CairoFree> context(cairo_create(surface.get()));
  cairo_set_source_surface(context.get(), file.get(), 0, 0);
  cairo_paint(context.get());
  cairo_surface_flush(surface.get());
  return pixels;
}

std::string Pixels::ToPng() const {
  std::string content;
  const auto write = [](void* target, const unsigned char* data, unsigned length) {
    static_cast<std::string*>(target)->append(reinterpret_cast<const char*>(data), length);
    return CAIRO_STATUS_SUCCESS;
  };
  if (m_data) cairo_surface_write_to_png_stream(Wrap(*this).get(), write, &content);
  return content;
}

// Returns the image in another size. The drawing library cairo scales it smoothly.
Pixels Pixels::Scaled(int width, int height) const {
  Pixels result(width, height);
  const Surface source = Wrap(*this), target = Wrap(result);
  const std::unique_ptr<cairo_t, CairoFree> context(cairo_create(target.get()));
  cairo_scale(context.get(), double(width) / m_width, double(height) / m_height);
  cairo_set_source_surface(context.get(), source.get(), 0, 0);
  cairo_pattern_set_extend(cairo_get_source(context.get()), CAIRO_EXTEND_PAD);
  cairo_pattern_set_filter(cairo_get_source(context.get()), CAIRO_FILTER_GOOD);
  cairo_paint(context.get());
  cairo_surface_flush(target.get());
  return result;
}

void Pixels::MakeGrey() {
  ForEachPixel(*this, [](std::uint32_t pixel) {
    const std::uint32_t grey = ((pixel >> 16 & 255) * 77 + (pixel >> 8 & 255) * 150 + (pixel & 255) * 29) >> 8;
    return (pixel & 0xFF000000) | grey * 0x010101;
  });
}

void Pixels::MakeWhite() {
  ForEachPixel(*this, [](std::uint32_t pixel) { return (pixel >> 24) * 0x01010101; });
}

void Pixels::MakeOpaque() {
  ForEachPixel(*this, [](std::uint32_t pixel) { return pixel | 0xFF000000; });
}
