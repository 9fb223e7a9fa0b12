#include "ui/avatars/warriors/UIWarriorUpMain.h"

#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "ui/avatars/warriors/Roster.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(UIWarriorUpMain)

namespace {

// Opens a list of avatars. If one is open already, shows it again, and the arguments have no effect.
UIWarriorUpMain* ShowAvatarList(std::string_view template_name, Building* building) {
  UIWarriorUpMain* list = UIManager::Find<UIWarriorUpMain>();
  if (list && !list->IsDying()) {
    list->SetUIVisible(true);
    return list;
  }
  list = UIManager::Replace<UIWarriorUpMain>({.Template = template_name});
  if (list && building) list->Create(*building);
  return list;
}

}  // namespace

UIWarriorUpMain* UIManager::ShowWarriorUpMain(Building* building) {
  return ShowAvatarList("PrefabUIWarriorUpMain", building);
}
UIWarriorUpMain* UIManager::ShowBossIdolMain(Building* building) {
  return ShowAvatarList("PrefabUIBossUpMain", building);
}
void UIManager::CloseWarriorMain() { Close<UIWarriorUpMain>(); }

int UIWarriorUpMain::BuildingID() const {
  return MyType == AvatarType::Boss ? CommonManager::GodHallProtoID : CommonManager::TechnologyProtoID;
}

void UIWarriorUpMain::Created() {
  UIBuilding::Created();
  OwnerBuilding = WorldManager::OldestBuilding(BuildingID());
  UpdateAvatarList();
}

// Asks the player to build the building to which this panel belongs, if the tribe does not have it yet.
void UIWarriorUpMain::Refresh() {
  UIBuilding::Refresh();
  ShowMask();
  const BuildingData* missing = OwnerBuilding ? nullptr : DataBank().GetBuildingData(BuildingID());
  SetShown(UILabelUnlocked, missing != nullptr);
  SetShown(UIBtnRefine, !missing);
  if (missing) SetText(UILabelUnlocked, Texts::Get("NeedBuilding"), missing->Name);
  OnUIWarriorUpMainOpened(*this);
}

void UIWarriorUpMain::OnClickRefine() {
  UIManager::CloseWarriorMain();
  UIManager::ShowUIAvatarRecycle();
}

// Lists the recruited avatars, and then, on darker cards, the warriors that the tribe could still recruit.
void UIWarriorUpMain::UpdateAvatarList() {
  m_warrior_item_list.Clear();
  for (AvatarInst* avatar : Roster::Recruited(MyType)) {
    const bool can_players_have_it = avatar->MyData() && avatar->MyData()->CanLord;
    if (!can_players_have_it) continue;
    UIAvatarItem* card = CreateAvatarItem(PrefabAvatarItem, avatar->ProtoID);
    if (card) card->Create(OwnerBuilding.Get(), this, avatar);
  }
  if (MyType != AvatarType::Boss) {  // UIWarriorUpgrade, not this list, shows the bosses that the tribe lacks
    for (const AvatarData* row : Roster::NotRecruited(MyType)) {
      UIAvatarItem* dark_card = CreateAvatarItem(PrefabAvatarItemLock, row->ID);
      if (dark_card) dark_card->Create(OwnerBuilding.Get(), this, *row);
    }
  }
  RowRoot(ItemRoot).Arrange();
  SetShown(UILabelEmpty, m_warrior_item_list.empty());
}

UIAvatarItem* UIWarriorUpMain::CreateAvatarItem(const Template<UIAvatarItem>& prefab, int proto_id) {
  UIAvatarItem* card = m_warrior_item_list.Add(prefab, ItemRoot);
  if (!card) return nullptr;
  Roster::NameCard(*card, proto_id);
  if (card->UIBtnMsgClick) card->ReplaceListeners(card->UIBtnMsgClick->OnClick, &UIAvatarItem::OnClickItem);
  return card;
}
