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

constexpr float TickTime = 0.01f;  // shorter than a frame, so that the animation takes a step in each frame
constexpr int SpotsPerTick = 2;
constexpr std::size_t SpotsWithoutTips = 9;  // when only this many spots are left to clear, the tip fades out
constexpr int TipCount = 12;                 // the texts LoadingTips0 to LoadingTips11

}  // namespace

// Loads the pictures of the fog, and hides the tip and the picture behind it.
void UIFogBoard::Created() {
  for (std::size_t mask = 0; mask < m_pictures.size(); ++mask) {
    m_pictures[mask] = Picture::Load("Common/FogMask" + std::to_string(mask));
  }
  SetShown(UITextureBG, false);
  SetShown(UiTextureBgOfBg, false);
  SetShown(TipsRoot, false);
  if (TweenAlphaTips) TweenAlphaTips->Stop();
  if (TweenAlphaBG) TweenAlphaBG->Stop();
}

void UIFogBoard::Create(bool fill_window) {
  Object().SurviveSceneChange();
  InitialBlocks(Screen::Units(), {.IsClear = !fill_window});
  HideScene(fill_window);
}

void UIFogBoard::CreateOverMap(Vec2 map_size) { InitialBlocks(map_size, {.IsClear = false, .IsOpened = false}); }

// Sets the size of the board and gives all its spots the same state.
void UIFogBoard::InitialBlocks(Vec2 size, Spot spot) {
  StopAnimation();
  m_map_size = size;
  m_block_x_count = CeilToInt(size.x / FogSize) + 1;
  m_block_y_count = CeilToInt(size.y / FogSize) + 1;
  m_spots.assign(static_cast<std::size_t>(m_block_x_count * m_block_y_count), spot);
  m_opened_area = {};
  m_window_first = {};
  m_window_last = {m_block_x_count - 1, m_block_y_count - 1};
  LogLine(FormatText("InitialBlocks, block_x_count = {0}, block_y_count = {1}", m_block_x_count, m_block_y_count));
}

// --- spots ---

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

// Returns the number of the picture to draw around the lower left corner of a spot, where four spots meet. Each clear
// one adds a bit: this spot 1, the one to the left 2, the one below 4, and the one to the lower left 8. The picture has
// soft edges towards the clear spots.
int UIFogBoard::MaskOf(BlockPos at) const {
  const auto [x, y] = at;
  return IsClear(at) * 1 + IsClear({x - 1, y}) * 2 + IsClear({x, y - 1}) * 4 + IsClear({x - 1, y - 1}) * 8;
}

// The fog has no end, as Draw extends the outermost spots to the edges of the screen.
Rect UIFogBoard::Bounds() const {
  constexpr float Far = 100'000;
  return {-Far, -Far, 2 * Far, 2 * Far};
}

// Draws the part of the board that is on the screen.
void UIFogBoard::Draw(Canvas& canvas, const Placement& place, const Paint& paint) const {
  constexpr float Side = FogSize + 1;  // the pictures overlap a little, so that no gap is visible between them
  const Vec2 half = Screen::Units() * 0.5f;
  const BlockPos first = GetBlockPosByPosition(place.ToLocal(half * -1)),
                 last = GetBlockPosByPosition(place.ToLocal(half));
  for (int y = first.y; y <= last.y + 1; ++y) {
    for (int x = first.x; x <= last.x + 1; ++x) {
      const int mask = MaskOf({x, y});
      if (mask == ClearMask) continue;
      const Vec2 middle = CornerOf({x, y});
      const Rect square{middle.x - Side / 2, middle.y - Side / 2, Side, Side};
      canvas.Draw(m_pictures[static_cast<std::size_t>(mask)], square, place, paint);
    }
  }
}

// --- the map ---

// Opens the spot at a place and the eight spots around it, and extends the opened area by them.
void UIFogBoard::ClearFogByPosition(Vec2 place) {
  const BlockPos middle = GetBlockPosByPosition(place);
  for (int y = std::max(middle.y - 1, 0); y <= std::min(middle.y + 1, m_block_y_count - 1); ++y) {
    for (int x = std::max(middle.x - 1, 0); x <= std::min(middle.x + 1, m_block_x_count - 1); ++x) {
      m_spots[IndexOf({x, y})] = Spot();
      const Rect square{CornerOf({x, y}).x, CornerOf({x, y}).y, FogSize, FogSize};
      m_opened_area = m_opened_area == Rect() ? square : Union(m_opened_area, square);
    }
  }
}

void UIFogBoard::ClearOpened() {
  StopAnimation();
  for (Spot& each : m_spots) each.IsClear = each.IsOpened;
  HideScene(false);
}

void UIFogBoard::SetWindow(const Rect& area) {
  constexpr float Rim = FogSize / 2;  // the soft edge of a picture reaches this far into the neighbouring spot
  m_window_first = ClampToBoard(GetBlockPosByPosition({area.x - Rim, area.y - Rim}));
  m_window_last = ClampToBoard(GetBlockPosByPosition({area.x + area.width + Rim, area.y + area.height + Rim}));
}

// --- curtain ---

void UIFogBoard::HideScene(bool hide) {
  SetShown(Cover, hide);
  if (hide) {
    s_curtain = this;
  } else if (s_curtain.Get() == this) {
    s_curtain = nullptr;
  }
}

void UIFogBoard::AnimatedFillWindow() {
  HideScene(true);
  Animate(false, 0);
  OnFogFilled(*this, true);
}

// Starts to clear the fog after half a second. The picture behind the tip starts to fade a little earlier.
void UIFogBoard::AnimatedClearWindow() {
  Animate(true, 0.5f);
  if (m_animated_pos_list.empty() || !TweenAlphaBG) return;
  m_fade = After(0.1f, [this] {
    if (TweenAlphaBG) TweenAlphaBG->Restart();
  });
}

void UIFogBoard::StopAnimation() {
  m_animation.Cancel();
  m_fade.Cancel();
  m_animated_pos_list.clear();
}

// Clears or fills the spots in the window in random order, a few in each frame.
void UIFogBoard::Animate(bool clear, float delay) {
  StopAnimation();
  for (int x = m_window_first.x; x <= m_window_last.x && !m_spots.empty(); ++x) {
    for (int y = m_window_first.y; y <= m_window_last.y; ++y) {
      const Spot& spot = m_spots[IndexOf({x, y})];
      if (spot.IsOpened && spot.IsClear != clear) m_animated_pos_list.push_back({x, y});
    }
  }
  for (std::size_t left = m_animated_pos_list.size(); left > 1; --left) {  // shuffles the list
    const auto other = static_cast<std::size_t>(Random::Shared().Next(0, static_cast<int>(left)));
    std::swap(m_animated_pos_list[left - 1], m_animated_pos_list[other]);
  }
  m_animation = Every(m_animated_pos_list.empty() ? 0 : delay, TickTime, [this, clear] { AnimateStep(clear); });
}

// Removes the fog from the next spots, or adds fog there. After the last spot, raises the events for the end of the
// animation.
void UIFogBoard::AnimateStep(bool clear) {
  for (int i = 0; i < SpotsPerTick && !m_animated_pos_list.empty(); ++i) {
    m_spots[IndexOf(m_animated_pos_list.back())].IsClear = clear;
    m_animated_pos_list.pop_back();
  }
  if (clear && m_animated_pos_list.size() <= SpotsWithoutTips) ShowTips(false);
  if (!m_animated_pos_list.empty()) return;
  m_animation.Cancel();
  for (Spot& each : m_spots) each.IsClear = clear && each.IsOpened;  // also the spots outside the window
  if (clear) {
    HideScene(false);
    OnFogFilled(*this, false);
  }
  OnBGFinished(*this);
}

// --- tips ---

// Shows a random tip in front of the closed curtain, or fades it out.
void UIFogBoard::ShowTips(bool show_tips) {
  if (m_tips_visible == show_tips) return;
  m_tips_visible = show_tips;
  if (TweenAlphaTips) TweenAlphaTips->Reset();
  if (TweenAlphaBG && show_tips) TweenAlphaBG->Reset();
  SetShown(UITextureBG, show_tips);
  SetShown(UiTextureBgOfBg, show_tips);
  if (!show_tips) {
    if (TweenAlphaTips) TweenAlphaTips->PlayForward();
    return;
  }
  SetShown(TipsRoot, true);
  const int tip = Random::Shared().Next(0, TipCount);
  const bool is_first_time = std::exchange(IsFirst, false);  // the first text only says that the game is loading
  SetText(UILabelTips, is_first_time ? "正在努力加载中..." : Texts::Get("LoadingTips" + std::to_string(tip)));
}
