#include "ui/seamap/map/MapGuide.h"

#include <map>
#include <unordered_set>

#include "app/Common.h"
#include "app/openers/WarriorOpeners.h"
#include "battle/BattleInfo.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "missions/guide/UIGodDialog.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/common/cards/UIWarriorItemSlot.h"
#include "ui/seamap/map/UITaskBoard.h"

// Remembers for each player which tasks have shown their introduction. Attached to an object that lives until the
// program ends.
struct StartedStories : Component {
  static constexpr bool HasDefaultLook = false;
  std::map<std::pair<int, int>, std::unordered_set<int>> TasksByPlayer;
};
COMPONENT(StartedStories)

void MapGuide::PlayStory(Component& owner, int dialog_id, std::function<void()> then) {
  UIGodDialog* dialog = dialog_id > 0 ? Common::ShowGodDialog(dialog_id) : nullptr;
  if (!dialog) return then();
  owner.ListenOnce(dialog->OnDialogFinish, std::move(then));
}

int MapGuide::TakeOpeningDialog(const TaskData& row) {
  auto& started = Common::Instance->Object().GetOrAdd<StartedStories>();
  const bool is_first_time = started.TasksByPlayer[AccountInfo::CurPlayer()].insert(row.ID).second;
  return is_first_time ? row.OpenDialogID : 0;
}

void MapGuide::PointAt(Button& button) {
  constexpr float Delay = 0.3f;
  Common::ShowUIPointerDelay(&button, Delay, {});
}

void MapGuide::ClosePointer() { Common::CloseUIPointer(); }

// If the player came to the map to win an item that a warrior lacks, closes the map and opens the warrior's panel
// again, at the slot for that item.
void MapGuide::ReturnToWarrior() {
  const BattleInfo& battle_info = BattleInfo::Instance();  // knows for which warrior and item the player has come
  if (battle_info.FromProductID <= 0 || battle_info.FromAvatarInstID <= 0) return;
  if (UITaskBoard::Instance) UITaskBoard::Instance->CloseUI();
  AvatarInst* avatar = AvatarInfo::GetInst(battle_info.FromAvatarInstID);
  const UIWarriorUpgrade* panel = avatar ? UIManager::ShowWarriorUpgrade(nullptr, nullptr, *avatar) : nullptr;
  if (!panel) return;
  const auto slot = std::ranges::find_if(panel->EvoItemList, [&battle_info](const Ref<UIWarriorItemSlot>& each) {
    return each->MySlot == battle_info.FromItemSlot || (each->MyData && each->MyData->ID == battle_info.FromProductID);
  });
  if (slot != panel->EvoItemList.end()) (*slot)->OnClickItem();
}
