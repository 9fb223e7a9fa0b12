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

// As they were bought, and the others by the grade that they ask for.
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

void UIHeroHorseBase::Created() {
  UIBuilding::Created();
  ParentUIObj = Object().Parent()->GetAbove<UIGameBehavier>();
  if (!ParentUIObj) ShowMask();
}

void UIHeroHorseBase::OnDragControlClick(SceneObject* clicked) {
  if (!ParentUIObj) UIBuilding::OnDragControlClick(clicked);
}

void UIHeroHorseBase::Start() {
  UIBuilding::Start();
  SetShown(CurInfo, false);
  MyInst = AccountInfo::MyChief();
  if (MyInst) {
    if (MyAvatarItem) MyAvatarItem->Create(nullptr, this, MyInst);
    UpdateItemList();
  }
  OnUIHeroHorseBaseOpened(*this);
}

void UIHeroHorseBase::UpdateItemList() {
  const TribeInst& tribe = *MyInst->MyTribeInst();
  m_item_list.Rebuild(PrefabUIItem, ItemRoot, HorsesInOrder(tribe.HorseIDs),
                      [this](UIHeroHorseItem& row, const HorseData* horse) {
                        row.Object().SetName(FormatText("Horse_{0}", horse->ID));
                        row.Create(*MyInst, *horse);
                        row.UpdateSelection(false);
                        Listen(row.OnUIHeroHorseItemClick, &UIHeroHorseBase::OnItemClick);
                      });
  UIHeroHorseItem* chosen = m_item_list.Find([this](const UIHeroHorseItem& each) {
    return ChosenHorseID > 0 ? each.MyData->ID == ChosenHorseID : each.IsMounted() && each.IsBought();
  });
  if (chosen) chosen->OnClickIcon();
}

void UIHeroHorseBase::OnItemClick(UIHeroHorseItem& item) {
  for (const Ref<UIHeroHorseItem>& each : m_item_list) each->UpdateSelection(each.Get() == &item);
  SetShown(CurInfo, true);
  if (CurInfo) CurInfo->Create(*MyInst, *item.MyData);
  if (MyAvatarItem) MyAvatarItem->ShowOnHorse(item.MyData->ID);
  OnUIHeroHorseBaseChanged(*this, item);
}
