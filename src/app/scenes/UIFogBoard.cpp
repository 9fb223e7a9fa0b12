#include "app/scenes/UIFogBoard.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "platform/base/Log.h"
#include "platform/base/Random.h"
#include "platform/draw/Screen.h"

COMPONENT(UIFogBoard)

namespace {

constexpr float TickTime = 0.01f;
constexpr int SquaresPerTick = 2;
constexpr std::size_t SquaresWithoutTips = 9;  // the tips go when so few are left
constexpr int TipCount = 12;

}  // namespace

void UIFogBoard::Created() {
  Object().SurviveSceneChange();
  SetShown(UITextureBG, false);
  SetShown(UiTextureBgOfBg, false);
  SetShown(TipsRoot, false);
  if (TweenAlphaTips) TweenAlphaTips->Stop();
  if (TweenAlphaBG) TweenAlphaBG->Stop();
}

void UIFogBoard::Create(bool fill_window) {
  InitialBlocks(Screen::Units());
  if (!fill_window) return;
  m_clear_spot_list.assign(m_clear_spot_list.size(), false);
  for (int y = 0; y < m_block_y_count; ++y) {
    for (int x = 0; x < m_block_x_count; ++x) UpdateBlock({x, y});
  }
}

void UIFogBoard::InitialBlocks(Vec2 size) {
  m_animation.Cancel();
  m_fade.Cancel();
  m_animated_pos_list.clear();
  for (const Ref<Sprite>& each : m_fog_list) {
    if (each) each->Object().Destroy();
  }
  m_map_size = size;
  m_block_x_count = CeilToInt(size.x / FogSize) + 1;
  m_block_y_count = CeilToInt(size.y / FogSize) + 1;
  const auto count = static_cast<std::size_t>(m_block_x_count * m_block_y_count);
  m_clear_spot_list.assign(count, true);
  m_fog_list.assign(count, {});
  Log::Write(LogLevel::Log,
             FormatText("InitialBlocks, block_x_count = {0}, block_y_count = {1}", m_block_x_count, m_block_y_count));
}

// --- squares ---

bool UIFogBoard::IsClear(BlockPos at) const { return at.x >= 0 && at.y >= 0 && m_clear_spot_list[IndexOf(at)]; }

// A square is drawn around the point where four spots meet, with soft edges towards those that are clear: its own, that
// to the left, that below and that to the lower left. What lies outside the board is never clear, so that a square on
// the edge goes with its own spot.
int UIFogBoard::MaskOf(BlockPos at) const {
  const auto [x, y] = at;
  if (IsClear(at) && (x == 0 || y == 0)) return ClearMask;
  return IsClear(at) * 1 + IsClear({x - 1, y}) * 2 + IsClear({x, y - 1}) * 4 + IsClear({x - 1, y - 1}) * 8;
}

void UIFogBoard::SetClear(BlockPos at, bool clear) {
  m_clear_spot_list[IndexOf(at)] = clear;
  for (const BlockPos each : {at, {at.x + 1, at.y}, {at.x + 1, at.y + 1}, {at.x, at.y + 1}}) {
    if (each.x < m_block_x_count && each.y < m_block_y_count) UpdateBlock(each);
  }
}

void UIFogBoard::UpdateBlock(BlockPos at) {
  Ref<Sprite>& block = m_fog_list[IndexOf(at)];
  const int mask = MaskOf(at);
  if (mask == ClearMask) {
    if (block) std::exchange(block, {})->Object().Destroy();
    return;
  }
  if (!block) {
    block = PrefabFogBlock.Create(&Object());
    if (!block) return;
    // Those on the edge stand outside: a square that lacks neighbours looks cut off.
    block->Object().Position = {(static_cast<float>(at.x) - 0.5f) * FogSize - m_map_size.x / 2,
                                (static_cast<float>(at.y) - 0.5f) * FogSize - m_map_size.y / 2};
    block->SetSize(FogSize + 1, FogSize + 1);  // so that no seam shows
  }
  const std::string name = "FogMask" + std::to_string(mask);
  if (block->SpriteName() != name) block->SetSprite(name);
}

// --- curtain ---

void UIFogBoard::AnimatedFillWindow() {
  Animate(false, 0);
  OnFogFilled(*this, true);
}

void UIFogBoard::AnimatedClearWindow() {
  Animate(true, 0.5f);
  if (m_animated_pos_list.empty() || !TweenAlphaBG) return;
  m_fade = After(0.1f, [this] {
    if (TweenAlphaBG) TweenAlphaBG->Restart();
  });
}

void UIFogBoard::Animate(bool clear, float delay) {
  m_fade.Cancel();
  m_animated_pos_list.clear();
  for (int x = 0; x < m_block_x_count; ++x) {
    for (int y = 0; y < m_block_y_count; ++y) {
      if (IsClear({x, y}) != clear) m_animated_pos_list.push_back({x, y});
    }
  }
  for (std::size_t left = m_animated_pos_list.size(); left > 1; --left) {
    const auto other = static_cast<std::size_t>(Random::Shared().Next(0, static_cast<int>(left)));
    std::swap(m_animated_pos_list[left - 1], m_animated_pos_list[other]);
  }
  m_animation = Every(m_animated_pos_list.empty() ? 0 : delay, TickTime, [this, clear] { AnimateStep(clear); });
}

void UIFogBoard::AnimateStep(bool clear) {
  for (int i = 0; i < SquaresPerTick && !m_animated_pos_list.empty(); ++i) {
    SetClear(m_animated_pos_list.back(), clear);
    m_animated_pos_list.pop_back();
  }
  if (clear && m_animated_pos_list.size() <= SquaresWithoutTips) ShowTips(false);
  if (!m_animated_pos_list.empty()) return;
  m_animation.Cancel();
  if (clear) OnFogFilled(*this, false);
  OnBGFinished(*this);
}

// --- tips ---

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
  SetText(UILabelTips,
          std::exchange(IsFirst, false) ? "正在努力加载中..." : Texts::Get("LoadingTips" + std::to_string(tip)));
}
