#include "ui/battle/arena/UIPKTargetInfo.h"

#include "app/openers/ArenaOpeners.h"
#include "app/panels/UIManager.h"
#include "battle/BattleInfo.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/ui/DisplayText.h"
#include "ui/battle/prepare/Formations.h"
#include "ui/battle/prepare/UIBattleGroup.h"
#include "ui/common/Portraits.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(UIPKTargetInfo)

UIPKTargetInfo* UIManager::ShowUIPKTargetInfo(TribeInst& tribe) { return Replace<UIPKTargetInfo>(&tribe); }

// Shows both tribes. Without an opponent (null), only the player's tribe is shown, and no battle can start.
void UIPKTargetInfo::Create(TribeInst* target_tribe) {
  TargetTribe = target_tribe;
  SetShown(UIBtnBattle, target_tribe != nullptr);
  ShowOwnSide();
  if (!target_tribe) return;
  SetText(UILabelTitle, Texts::Get("PKTarget"), DisplayName(target_tribe->Name));
  SetText(UILabelTargetName, DisplayName(target_tribe->Name));
  SetText(UILabelTargetGrade, target_tribe->Grade);
  ShowChief(UISpriteTargetIcon, *target_tribe);
  ShowTargetLineUp();
}

// Keeps the formations of the player and of his opponent up to date while the panel is open.
void UIPKTargetInfo::Start() {
  UIGameBehavier::Start();
  Listen(UIBattleGroup::OnUIBattleGroupOpened, [this](UIBattleGroup&, bool opened) {
    if (!opened) ShowOwnSide();  // the player may have changed his formation
  });
  Listen(RecordEvents::OnGetTribeInstData, [this](const TribeInst& tribe, bool has_all_data) {
    if (has_all_data && &tribe == TargetTribe) ShowTargetLineUp();  // the opponent may have changed his formation
  });
  OnUIPKTargetInfoOpened(*this, /*opened=*/true);
}

void UIPKTargetInfo::Destroyed() {
  UIGameBehavier::Destroyed();
  OnUIPKTargetInfoOpened(*this, false);
}

void UIPKTargetInfo::ShowOwnSide() {
  const TribeInst* own = AccountInfo::MyTribe();
  if (!own) return;
  SetText(UILabelMyName, EscapeMarkup(own->Name));
  SetText(UILabelMyGrade, own->Grade);
  ShowChief(UISpriteMyIcon, *own);
  SetText(UILabelPoint, ShowLineUp(*own, m_my_item_list, MyWarriorRoot));
}

void UIPKTargetInfo::ShowTargetLineUp() {
  SetText(UILabelTargetPoint, ShowLineUp(*TargetTribe, m_target_item_list, TargetWarriorRoot));
}

int UIPKTargetInfo::ShowLineUp(const TribeInst& tribe, RowList<UIAvatarItem>& cards, const Ref<Grid>& root) {
  const std::vector<AvatarInst*> warriors = Formations::LineUp(tribe);
  cards.Rebuild(PrefabWarriorItem, root, warriors,
                [this](UIAvatarItem& card, AvatarInst* warrior) { card.Create(nullptr, this, warrior); });
  return Formations::BattlePoint(warriors);
}

void UIPKTargetInfo::OnClickBattle() {
  if (!TargetTribe || !BattleInfo::Instance().BeginCombatPK(TargetTribe->ID)) return;
  CloseUI();  // The list of opponents stays open: if this opponent is busy, the player can choose another.
}

void UIPKTargetInfo::OnClickChangeTeam() { UIManager::ShowUIBattleGroup(); }
