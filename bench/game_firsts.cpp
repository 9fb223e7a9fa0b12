// Measures the frames in which each kind of figure first appears and each skill is first used, without any preloading.
// None may take longer than three normal frames.
#include "bench/support/FrameWatch.h"
#include "data/LocalDataManager.h"
#include "data/rows/SkillRows.h"
#include "platform/base/Log.h"
#include "platform/ui/Camera.h"
#include "scene/skills/FightSkill.h"
#include "tests/support/BareBattle.h"

int main() {
  constexpr float OneFrame = 1.0f / 45, Haste = 4;
  Log::CurrentLevel = LogLevel::Warning;
  const BareBattle battle;
  FrameWatch watch;
  std::vector<FrameWatch::Frame> frames;
  // Calls `action`, plays `count` frames and stores the longest of them under the name `what`.
  const auto play = [&](const std::string& what, int count, const std::function<void()>& action) {
    std::vector<FrameWatch::Frame> own{watch.Play(OneFrame, Haste, action)};
    while (std::ssize(own) < count) own.push_back(watch.Play(OneFrame, Haste, [] {}));
    frames.push_back(std::ranges::max(own, {}, &FrameWatch::Frame::Length));
    frames.back().What = what;
  };
  play("", 2, [] { Canvas().DrawText(TextLayout("0", {}), {}, {}); });  // In the game, the login has loaded the font.
  frames.clear();

  const float middle = Camera::Main()->Object().WorldPosition().x + 400;  // the camera will follow the units there
  Avatar& enemy = battle.Place(BareBattle::Bear, 1, middle + 40);
  enemy.SetCurHP(enemy.MaxHP = 1'000'000);
  for (const auto& [id, row] : DataBank().AvatarDB) {
    Avatar* figure = nullptr;
    play("spawn " + row.PrefabName, 10, [&] { figure = &battle.Place(row.ID, 0, middle - 40); });
    figure->RemoveAvatar(false);
  }

  int casts = 0;
  for (const auto& [id, row] : DataBank().SkillDB) {
    const AvatarType folder = Templates::Has("Skill/Hero/" + row.PrefabName)      ? AvatarType::Hero
                              : Templates::Has("Skill/Warrior/" + row.PrefabName) ? AvatarType::Warrior
                                                                                  : AvatarType::Building;
    Avatar& figure = battle.Place(row.AvatarID > 0 ? row.AvatarID : BareBattle::Spearman, 0, middle - 40);
    play(fmt::format("cast {} {}", id, row.PrefabName), 90, [&] {
      FightSkill* skill = Common::CreateSkillObj(figure, folder, row, nullptr);
      casts += skill && skill->UseSkill(&enemy, false, false);
    });
    figure.RemoveAvatar(false);
  }
  fmt::print("{} kinds of figure, {} of {} skills cast\n", DataBank().AvatarDB.size(), casts,
             DataBank().SkillDB.size());
  FrameWatch::PrintLongest(frames, 5);
}
