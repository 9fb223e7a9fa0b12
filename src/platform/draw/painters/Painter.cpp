/*
 * Folds a frame's size, batches and quads, in that order, into one running hash.
 */
#include "platform/draw/painters/Painter.h"

#include <bit>
#include <cstring>

namespace {

std::uint64_t Mix(std::uint64_t hash, std::uint64_t word) { return (std::rotl(hash, 5) ^ word) * 0x9E3779B97F4A7C15; }

}  // namespace

std::uint64_t HashOf(const Quad& quad, std::uint64_t hash) {
  // 4 corners of 20 bytes make 80, exactly 10 words.
  std::uint64_t words[sizeof(Quad) / 8];
  std::memcpy(words, &quad, sizeof(Quad));
  for (std::uint64_t word : words) hash = Mix(hash, word);
  return hash;
}

std::uint64_t QuadList::Hash() const {
  std::uint64_t hash = Mix(static_cast<std::uint64_t>(Width), static_cast<std::uint64_t>(Height));
  // Begin is left out, as Add starts a batch where the previous one ended.
  for (const Batch& batch : Batches) hash = Mix(hash, std::uint64_t{batch.Version} << 32 | batch.End);
  for (const Quad& quad : Quads) hash = HashOf(quad, hash);
  return hash;
}
