#include "ui/avatars/heroes/UIHeroHorseBase.h"

#include <algorithm>

#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/EquipRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "ui/avatars/heroes/UIHeroHorseItem.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(UIHeroHorseBase)

namespace {

// Returns all horses: first the tribe's own in the order in which they were bought, then the others, sorted by their
// BuildingGrade.
std::vector<const HorseData*> HorsesInOrder(const std::vector<int>& owned) {
  std::vector<const HorseData*> horses;
  for (const auto& [id, horse] : DataBank().HorseDB) horses.push_back(&horse);
  std::ranges::stable_sort(horses, {}, [&owned](const HorseData* each) {
    return std::pair(std::ranges::find(owned, each->ID) - owned.begin(), each->BuildingGrade);
  });
  return horses;
}

}  // namespace

UIGameBehavier* UIManager::ShowUIHeroHorseBoard(int horse_id) {
  UIHeroHorseBase* board = Replace<UIHeroHorseBase>();
  if (board) board->ChosenHorseID = horse_id;
  return board;
}

// Covers everything behind the panel with a mask. If this is a page in another panel, that panel has done so already.
void UIHeroHorseBase::Created() {
  UIBuilding::Created();
  ParentUIObj = Object().Parent()->GetAbove<UIGameBehavier>();
  const bool is_page = static_cast<bool>(ParentUIObj);
  if (!is_page) ShowMask();
}

void UIHeroHorseBase::OnDragControlClick(SceneObject* clicked) {
  const bool is_page = static_cast<bool>(ParentUIObj);
  if (!is_page) UIBuilding::OnDragControlClick(clicked);
}

// Shows the player's chief and all horses. The details stay hidden until a horse is selected.
void UIHeroHorseBase::Start() {
  UIBuilding::Start();
  SetShown(CurInfo, false);
  MyInst = AccountInfo::MyChief();
  if (MyInst) {
    if (MyAvatarItem) MyAvatarItem->Create(/*owner=*/nullptr, /*owner_ui=*/this, MyInst);
    UpdateItemList();
  }
  OnUIHeroHorseBaseOpened(*this);
}

// Lists the horses. Selects the one with ChosenHorseID or, if that is 0, the one that the chief rides.
void UIHeroHorseBase::UpdateItemList() {
  const TribeInst& tribe = *MyInst->MyTribeInst();
  m_item_list.Rebuild(PrefabUIItem, ItemRoot, HorsesInOrder(tribe.HorseIDs),
                      [this](UIHeroHorseItem& row, const HorseData* horse) {
                        row.Object().SetName(FormatText("Horse_{0}", horse->ID));
                        row.Create(*MyInst, *horse);
                        row.UpdateSelection(false);
                        Listen(row.OnUIHeroHorseItemClick, &UIHeroHorseBase::OnItemClick);
                      });
  const auto is_requested = [this](const UIHeroHorseItem& each) { return each.MyData->ID == ChosenHorseID; };
  const auto is_ridden = [](const UIHeroHorseItem& each) { return each.IsMounted() && each.IsBought(); };
  UIHeroHorseItem* selected = ChosenHorseID > 0 ? m_item_list.Find(is_requested) : m_item_list.Find(is_ridden);
  if (selected) selected->OnClickIcon();
}

void UIHeroHorseBase::OnItemClick(UIHeroHorseItem& item) {
  for (const Ref<UIHeroHorseItem>& each : m_item_list) each->UpdateSelection(each.Get() == &item);
  SetShown(CurInfo, true);
  if (CurInfo) CurInfo->Create(*MyInst, *item.MyData);
  if (MyAvatarItem) MyAvatarItem->ShowOnHorse(item.MyData->ID);
  OnUIHeroHorseBaseChanged(*this, item);
}
