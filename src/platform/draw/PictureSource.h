#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/draw/Picture.h"
#include "platform/draw/PixelJobs.h"
#include "platform/draw/TexturePages.h"

// The colours in which a picture is drawn: its own, grey, or white for a silhouette.
enum class PictureColors { Own, Grey, White };

// The data that all copies of a Picture share.
struct PictureSource {
  std::string Name;
  std::string File;  // "" if there is no file: the picture is missing, or the program draws it with Redraw
  Vec2 Size;
  PictureBorder Border;
  Vec2 Joint;

  // Reads Size, Border and Joint (the point around which the picture turns) from the picture's file.
  void Measure();
  // Returns the pixels for drawing the picture at a scale of 2^level. Until they are ready, the result may have another
  // size or be transparent.
  const Region& Find(PictureColors colors, int level);
  void Redraw(const QuadList& content);

 private:
  // The picture's pixels in certain colours and at a certain level of detail.
  struct Variant {
    PictureColors Colors;
    int Level;                  // 0: for the picture's natural size; 1: for twice that size; -1: for half of it
    PixelJobs::Result* Result;  // belongs to PixelJobs, which changes it when the pixels are ready
  };
  struct PixelSize {
    int Width, Height;
  };
  PixelSize SizeForLevel(int level) const;
  void MakeVariant(PictureColors colors, int level);
  void DropOldPixels();

  bool m_measured = false;
  // m_own_texture and m_variants are only valid while TexturePages::Generation() returns this number.
  unsigned m_generation = 0;
  std::uint64_t m_content_hash = 0;  // the hash of what Redraw has drawn last
  Region m_own_texture;              // the texture that Redraw fills
  std::vector<Variant> m_variants;
};
