// Measures the frames in which each kind of figure first appears and each skill is first used, without any preloading.
// None of them may take longer than 67 ms, which is the time of three frames at 45 frames per second.
#include "bench/support/FrameWatch.h"
#include "data/LocalDataManager.h"
#include "data/rows/SkillRows.h"
#include "platform/base/Log.h"
#include "platform/ui/Camera.h"
#include "scene/skills/FightSkill.h"
#include "tests/support/BareBattle.h"

namespace {

// Plays `count` frames, and calls `action` in the first one. Returns the measurement of the longest frame, and labels
// it with `name`.
FrameWatch::Frame LongestFrame(FrameWatch& watch, const std::string& name, int count,
                               const std::function<void()>& action) {
  constexpr float OneFrame = 1.0f / 45;
  constexpr float Haste = 4;  // plays at most four times as fast as real time
  FrameWatch::Frame longest = watch.Play(OneFrame, Haste, action);
  for (int i = 1; i < count; ++i) {
    const FrameWatch::Frame next = watch.Play(OneFrame, Haste, [] {});
    if (next.Length() > longest.Length()) longest = next;
  }
  longest.What = name;
  return longest;
}

// Draws a text, so that the font is loaded before the measurement. In the game, earlier scenes have loaded it.
void LoadFont(FrameWatch& watch) {
  LongestFrame(watch, "", 2, [] { Canvas().DrawText(TextLayout("0", {}), {}, {}); });
}

// Lets a figure of each kind appear, one after the other.
void MeasureFigures(const BareBattle& battle, float place, FrameWatch& watch, std::vector<FrameWatch::Frame>& frames) {
  for (const auto& [id, row] : DataBank().AvatarDB) {
    Avatar* figure = nullptr;
    frames.push_back(LongestFrame(watch, "spawn " + row.PrefabName, 10,
                                  [&] { figure = &battle.Place(row.ID, AttackingTeam, place); }));
    figure->RemoveAvatar(/*delay_remove=*/false);
  }
  fmt::print("{} kinds of figure, ", DataBank().AvatarDB.size());
}

// Returns the type that CreateSkillObj needs: the folder of the skill's template is named after it.
AvatarType UserOf(const SkillData& skill) {
  if (Templates::Has("Skill/Hero/" + skill.PrefabName)) return AvatarType::Hero;
  if (Templates::Has("Skill/Warrior/" + skill.PrefabName)) return AvatarType::Warrior;
  return AvatarType::Building;
}

// Lets a figure try to use each skill once against the enemy.
void MeasureSkills(const BareBattle& battle, float place, Avatar& enemy, FrameWatch& watch,
                   std::vector<FrameWatch::Frame>& frames) {
  constexpr int FramesForSkill = 90;
  int used = 0;
  for (const auto& [id, row] : DataBank().SkillDB) {
    Avatar& figure = battle.Place(row.AvatarID > 0 ? row.AvatarID : BareBattle::Spearman, AttackingTeam, place);
    frames.push_back(LongestFrame(watch, fmt::format("cast {} {}", id, row.PrefabName), FramesForSkill, [&] {
      FightSkill* skill = Common::CreateSkillObj(figure, UserOf(row), row, /*parent=*/nullptr);
      const bool was_used = skill && skill->UseSkill(&enemy);
      if (was_used) ++used;
    }));
    figure.RemoveAvatar(/*delay_remove=*/false);
  }
  fmt::print("{} of {} skills cast\n", used, DataBank().SkillDB.size());
}

}  // namespace

int main() {
  Log::CurrentLevel = LogLevel::Warning;
  const BareBattle battle;
  FrameWatch watch;
  LoadFont(watch);

  const float middle = Camera::Main()->Object().WorldPosition().x + 400;  // the camera will follow the units there
  Avatar& enemy = battle.Place(BareBattle::Bear, DefendingTeam, middle + 40);
  enemy.SetCurHP(enemy.MaxHP = 1'000'000);  // so that no skill kills it
  std::vector<FrameWatch::Frame> frames;
  MeasureFigures(battle, middle - 40, watch, frames);
  MeasureSkills(battle, middle - 40, enemy, watch, frames);
  FrameWatch::PrintLongest(frames, 5);
}
