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

// Remembers, until the program ends, which tasks need not show their opening dialog any more.
struct StartedStories : Component {
  static constexpr bool HasDefaultLook = false;
  std::map<std::pair<int, int>, std::unordered_set<int>> TasksByPlayer;  // key: the ids of the account and the tribe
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
  const BattleInfo& info = BattleInfo::Instance();
  const int item_id = info.FromProductID, item_slot = info.FromItemSlot, warrior_id = info.FromAvatarInstID;
  const bool came_for_item = item_id > 0 && warrior_id > 0;
  if (!came_for_item) return;
  if (UITaskBoard::Instance) UITaskBoard::Instance->CloseUI();
  AvatarInst* warrior = AvatarInfo::GetInst(warrior_id);
  if (!warrior) return;
  const UIWarriorUpgrade* panel = UIManager::ShowWarriorUpgrade(/*building=*/nullptr, /*owner_ui=*/nullptr, *warrior);
  if (!panel) return;
  for (const Ref<UIWarriorItemSlot>& slot : panel->EvoItemList) {
    const bool needs_item = slot->MyData && slot->MyData->ID == item_id;
    if (slot->MySlot == item_slot || needs_item) return slot->OnClickItem();
  }
}
