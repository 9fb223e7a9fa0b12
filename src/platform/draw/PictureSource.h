#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/draw/Picture.h"
#include "platform/draw/PixelJobs.h"
#include "platform/draw/TexturePages.h"

enum class Tone { Natural, Grey, White };

// What all copies of a picture share.
struct PictureSource {
  std::string Name;
  std::string File;  // empty for one that does not exist, and for one that is drawn into
  Vec2 Size;
  PictureBorder Border;
  Vec2 Joint;

  // Reads size, border and joint, once; a file that cannot be used is logged and leaves a size of 0.
  void Measure();
  // The pixels, made for being shown 2^level times as large as the picture naturally is. They come with the next
  // delivery of PixelJobs; until then, those of another size stand in. Without a texture when there are none.
  const Region& Find(Tone tone, int level);
  void Redraw(const QuadList& content);

 private:
  struct Made {
    Tone Look;
    int Level;
    PixelJobs::Receipt* Receipt;  // and not the region, which would keep a forgotten page in memory
  };
  void Order(Tone tone, int level);
  void FollowPages();  // drops what they have forgotten

  bool m_measured = false;
  unsigned m_life = 0;          // of the pages that hold what was made
  std::uint64_t m_content = 0;  // what was drawn into it last, as a number
  Region m_drawn_into;
  std::vector<Made> m_made;
};
