#include "ui/avatars/heroes/UIHeroEquipBase.h"

#include "app/openers/WarriorOpeners.h"
#include "data/LocalDataManager.h"
#include "data/rows/EquipRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/avatars/heroes/UIHeroEquipItem.h"

COMPONENT(UIHeroEquipBase)

// Lists the equipment of the player's chief and selects the first piece.
void UIHeroEquipBase::Start() {
  Listen(EquipInfo::OnEquipInstUpgrade, &UIHeroEquipBase::OnEquipInstChange);
  Listen(EquipInfo::OnEquipInstEvolution, &UIHeroEquipBase::OnEquipInstChange);
  Listen(RecordEvents::OnGetTribeInstData, &UIHeroEquipBase::ShowNextForm);
  if (AvatarInst* chief = AccountInfo::MyChief()) Create(*chief);
  const bool has_equipment = !m_item_list.empty();
  SetShown(CurEquipInfo, has_equipment);
  SetShown(NextEvoEquipInfo, false);  // until a piece is selected that can evolve
  if (has_equipment) m_item_list[0]->OnClickIcon();
  OnUIHeroEquipBaseOpened(*this);
}

// Lists the avatar's equipment. Badges mark the pieces that the player can improve on this page.
void UIHeroEquipBase::Create(AvatarInst& avatar_inst) {
  MyInst = &avatar_inst;
  m_item_list.Rebuild(PrefabUIEquipItem, ItemRoot, MyInst->EquipInstList(),
                      [this](UIHeroEquipItem& row, EquipInst* piece) {
                        row.Object().SetName(FormatText("Equip_{0}", piece->MyType().Name()));
                        row.IsUpgrade = !IsForEvolution();
                        row.Create(*piece);
                        Listen(row.OnUIHeroEquipItemClick, &UIHeroEquipBase::OnEquipItemClick);
                      });
}

// Selects a piece of equipment, and shows its details.
void UIHeroEquipBase::OnEquipItemClick(UIHeroEquipItem& item) {
  for (const Ref<UIHeroEquipItem>& each : m_item_list) each->UpdateSelection(each.Get() == &item);
  if (CurEquipInfo) CurEquipInfo->Create(*item.MyInst);
  OnEquipInstChange(*item.MyInst);
  OnUIHeroEquipBaseChanged(*this, item);
}

// If the selected piece has changed, updates the preview of its next evolution, and shows changed battle points.
void UIHeroEquipBase::OnEquipInstChange(EquipInst& equip) {
  if (!CurEquipInfo || CurEquipInfo->MyInst != &equip) return;
  ShowNextForm();
  UIManager::TryShowPopBattlePoint();
}

// On the page for evolutions, shows the selected piece as it will be after its next evolution. Shows nothing if it
// cannot evolve any further.
void UIHeroEquipBase::ShowNextForm() {
  const EquipInst* piece = CurEquipInfo ? CurEquipInfo->MyInst : nullptr;
  const EquipEvolutionData* evolution = piece ? piece->GetEvolutionData() : nullptr;
  const EquipData* next = evolution ? DataBank().GetEquipData(evolution->NextEquipID) : nullptr;
  SetShown(NextEvoEquipInfo, next != nullptr);
  if (NextEvoEquipInfo && next) NextEvoEquipInfo->Create(*next, piece->Grade);
}
