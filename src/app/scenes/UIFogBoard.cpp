#include "app/scenes/UIFogBoard.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "platform/base/Log.h"
#include "platform/base/Random.h"
#include "platform/draw/Canvas.h"
#include "platform/draw/Screen.h"

COMPONENT(UIFogBoard)

namespace {

// The fog consists of square blocks. An animation adds or removes some of them in each step.
constexpr float TickTime = 0.01f;  // seconds; shorter than a frame, so the animation takes one step in each frame
constexpr int BlocksPerTick = 2;   // how many blocks change in a step
// When the fog disappears and only this many of its blocks are left, the loading tip in front of the fog fades out.
constexpr std::size_t BlocksWithoutTips = 9;
constexpr int TipCount = 12;  // the texts LoadingTips0 to LoadingTips11

template <class Item>
void Shuffle(std::vector<Item>& items) {
  for (std::size_t left = items.size(); left > 1; --left) {
    const auto chosen = static_cast<std::size_t>(Random::Shared().Next(0, static_cast<int>(left)));
    std::swap(items[left - 1], items[chosen]);
  }
}

}  // namespace

// Loads the pictures of the fog. The tip and its background stay hidden until ShowTips is called.
void UIFogBoard::Created() {
  for (std::size_t number = 0; number < m_pictures.size(); ++number) {
    m_pictures[number] = Picture::Load("Common/FogMask" + std::to_string(number));
  }
  SetShown(UITextureBG, false);
  SetShown(UiTextureBgOfBg, false);
  SetShown(TipsRoot, false);
  if (TweenAlphaTips) TweenAlphaTips->Stop();  // otherwise, the tip would fade out as soon as it appears
  if (TweenAlphaBG) TweenAlphaBG->Stop();
}

void UIFogBoard::Create(bool fill_window) {
  Object().SurviveSceneChange();
  InitialBlocks(Screen::Units(), {.IsClear = !fill_window});
  SetTapsBlocked(fill_window);
}

void UIFogBoard::CreateOverMap(Vec2 map_size) { InitialBlocks(map_size, {.IsClear = false, .IsOpened = false}); }

// Divides an area of this size into blocks of fog that all have the same state.
void UIFogBoard::InitialBlocks(Vec2 size, Block block) {
  StopAnimation();
  m_map_size = size;
  m_block_x_count = CeilToInt(size.x / FogSize) + 1;  // with one column beyond the right edge
  m_block_y_count = CeilToInt(size.y / FogSize) + 1;
  m_blocks.assign(static_cast<std::size_t>(m_block_x_count * m_block_y_count), block);
  m_opened_area = {};
  // The whole board is animated, until SetWindow chooses a part of it.
  m_first_animated = {};
  m_last_animated = {m_block_x_count - 1, m_block_y_count - 1};
  LogLine(FormatText("InitialBlocks, block_x_count = {0}, block_y_count = {1}", m_block_x_count, m_block_y_count));
}

// --- blocks ---

UIFogBoard::BlockPos UIFogBoard::GetBlockPosByPosition(Vec2 place) const {
  return {FloorToInt((m_map_size.x / 2 + place.x) / FogSize), FloorToInt((m_map_size.y / 2 + place.y) / FogSize)};
}

Vec2 UIFogBoard::CornerOf(BlockPos at) const {
  return Vec2{static_cast<float>(at.x), static_cast<float>(at.y)} * FogSize - m_map_size * 0.5f;
}

UIFogBoard::BlockPos UIFogBoard::ClampToBoard(BlockPos at) const {
  return {std::max(std::min(at.x, m_block_x_count - 1), 0), std::max(std::min(at.y, m_block_y_count - 1), 0)};
}

std::size_t UIFogBoard::IndexOf(BlockPos at) const {
  const auto [x, y] = ClampToBoard(at);
  return static_cast<std::size_t>(y * m_block_x_count + x);
}

// Returns the number of the fog picture at the lower left corner of this block. Each clear block around that corner
// sets a bit.
int UIFogBoard::PictureAround(BlockPos at) const {
  const auto [x, y] = at;
  return IsClear(at) * 1 + IsClear({x - 1, y}) * 2 + IsClear({x, y - 1}) * 4 + IsClear({x - 1, y - 1}) * 8;
}

// Practically endless, because Draw extends the fog of the outermost blocks to the edges of the screen.
Rect UIFogBoard::Bounds() const {
  constexpr float Far = 100'000;
  return {-Far, -Far, 2 * Far, 2 * Far};
}

// Draws the part of the fog that is on the screen.
void UIFogBoard::Draw(Canvas& canvas, const Placement& place, const Paint& paint) const {
  constexpr float Side = FogSize + 1;  // the pictures overlap a little, so that no gap is visible between them
  const Vec2 half_screen = Screen::Units() * 0.5f;
  const BlockPos first = GetBlockPosByPosition(place.ToLocal(half_screen * -1));
  const BlockPos last = GetBlockPosByPosition(place.ToLocal(half_screen));
  // Draws a picture on each corner of the blocks. `+ 1` adds the upper and right corners of the last blocks.
  for (int y = first.y; y <= last.y + 1; ++y) {
    for (int x = first.x; x <= last.x + 1; ++x) {
      const int picture = PictureAround({x, y});
      if (picture == NoPicture) continue;
      const Vec2 corner = CornerOf({x, y});
      const Rect square{corner.x - Side / 2, corner.y - Side / 2, Side, Side};
      canvas.Draw(m_pictures[static_cast<std::size_t>(picture)], square, place, paint);
    }
  }
}

// --- the map ---

// Unlocks the block at a place and the eight blocks around it: removes their fog, and adds them to the opened area.
void UIFogBoard::ClearFogByPosition(Vec2 place) {
  const BlockPos middle = GetBlockPosByPosition(place);
  const int left = std::max(middle.x - 1, 0), right = std::min(middle.x + 1, m_block_x_count - 1);
  const int bottom = std::max(middle.y - 1, 0), top = std::min(middle.y + 1, m_block_y_count - 1);
  for (int y = bottom; y <= top; ++y) {
    for (int x = left; x <= right; ++x) {
      m_blocks[IndexOf({x, y})] = {.IsClear = true, .IsOpened = true};
      const Vec2 corner = CornerOf({x, y});
      const Rect square{corner.x, corner.y, FogSize, FogSize};
      const bool is_area_empty = m_opened_area == Rect();
      m_opened_area = is_area_empty ? square : Union(m_opened_area, square);
    }
  }
}

void UIFogBoard::ClearOpened() {
  StopAnimation();
  for (Block& each : m_blocks) each.IsClear = each.IsOpened;
  SetTapsBlocked(false);
}

void UIFogBoard::SetWindow(const Rect& area) {
  constexpr float Rim = FogSize / 2;  // the soft edge of a picture reaches this far into the neighbouring block
  m_first_animated = ClampToBoard(GetBlockPosByPosition({area.x - Rim, area.y - Rim}));
  m_last_animated = ClampToBoard(GetBlockPosByPosition({area.x + area.width + Rim, area.y + area.height + Rim}));
}

// --- curtain ---

// Keeps all taps from the scene behind this board, or lets them through again.
void UIFogBoard::SetTapsBlocked(bool blocked) {
  SetShown(Cover, blocked);
  if (blocked) {
    s_curtain = this;
  } else if (s_curtain.Get() == this) {
    s_curtain = nullptr;
  }
}

void UIFogBoard::AnimatedFillWindow() {
  SetTapsBlocked(true);
  Animate(FogChange::Add, 0);
  OnFogFilled(*this, true);
}

// Removes the fog block by block. Shortly before, the background of the loading tip begins to fade out.
void UIFogBoard::AnimatedClearWindow() {
  constexpr float DelayOfFade = 0.1f, DelayOfFog = 0.5f;  // seconds
  Animate(FogChange::Remove, DelayOfFog);
  if (m_blocks_to_change.empty() || !TweenAlphaBG) return;
  m_fade = After(DelayOfFade, [this] {
    if (TweenAlphaBG) TweenAlphaBG->Restart();
  });
}

void UIFogBoard::StopAnimation() {
  m_animation.Cancel();
  m_fade.Cancel();
  m_blocks_to_change.clear();
}

// After `delay` seconds, begins to add or remove fog, a few random blocks in each frame.
void UIFogBoard::Animate(FogChange change, float delay) {
  StopAnimation();
  m_blocks_to_change = BlocksToAnimate(change);
  Shuffle(m_blocks_to_change);
  if (m_blocks_to_change.empty()) delay = 0;  // no block to animate, so the animation ends in the next frame
  m_animation = Every(delay, TickTime, [this, change] { AnimateStep(change); });
}

// Returns the blocks in which an animation has to add or remove fog.
std::vector<UIFogBoard::BlockPos> UIFogBoard::BlocksToAnimate(FogChange change) const {
  std::vector<BlockPos> found;
  if (m_blocks.empty()) return found;
  const bool removes_fog = change == FogChange::Remove;
  for (int x = m_first_animated.x; x <= m_last_animated.x; ++x) {
    for (int y = m_first_animated.y; y <= m_last_animated.y; ++y) {
      const Block& block = m_blocks[IndexOf({x, y})];
      // Parts of the sea map that the player has not unlocked (IsOpened) always keep their fog.
      if (block.IsOpened && block.IsClear != removes_fog) found.push_back({x, y});
    }
  }
  return found;
}

// Adds or removes the fog of the next blocks, and ends the animation after the last block.
void UIFogBoard::AnimateStep(FogChange change) {
  for (int i = 0; i < BlocksPerTick && !m_blocks_to_change.empty(); ++i) {
    m_blocks[IndexOf(m_blocks_to_change.back())].IsClear = change == FogChange::Remove;
    m_blocks_to_change.pop_back();
  }
  const bool is_nearly_clear = change == FogChange::Remove && m_blocks_to_change.size() <= BlocksWithoutTips;
  if (is_nearly_clear) ShowTips(false);
  if (m_blocks_to_change.empty()) EndAnimation(change);
}

// Ends the animation. Gives all blocks their final state, also those outside of the animated area.
void UIFogBoard::EndAnimation(FogChange change) {
  m_animation.Cancel();
  const bool has_removed_fog = change == FogChange::Remove;
  // Locked parts of the sea map, where IsOpened is false, keep their fog.
  for (Block& each : m_blocks) each.IsClear = has_removed_fog && each.IsOpened;
  if (has_removed_fog) {
    SetTapsBlocked(false);
    OnFogFilled(*this, /*filled=*/false);
  }
  OnBGFinished(*this);
}

// --- tips ---

// Shows a loading tip in front of the fog, or fades the tip out.
void UIFogBoard::ShowTips(bool show_tips) {
  if (m_tips_visible == show_tips) return;
  m_tips_visible = show_tips;
  SetShown(UITextureBG, show_tips);             // the picture behind the tip
  SetShown(UiTextureBgOfBg, show_tips);         // the plain colour behind this picture
  if (TweenAlphaTips) TweenAlphaTips->Reset();  // makes the tip fully visible
  if (show_tips) {
    if (TweenAlphaBG) TweenAlphaBG->Reset();  // the background may have faded out before
    SetShown(TipsRoot, true);
    SetText(UILabelTips, ChooseTip());
  } else if (TweenAlphaTips) {
    TweenAlphaTips->PlayForward();  // fades the tip out
  }
}

// Returns a random tip, except for the first text after the start of the game, which is always the same.
std::string UIFogBoard::ChooseTip() {
  const int number = Random::Shared().Next(0, TipCount);
  const bool is_first = std::exchange(s_is_first_tip, false);
  return is_first ? "正在努力加载中..." : Texts::Get("LoadingTips" + std::to_string(number));  // "Loading..."
}
