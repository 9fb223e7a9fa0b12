#include "missions/kinds/warriors/MissionWarriorBase.h"

#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "missions/guide/UIHelpIndicator.h"
#include "model/tribe/TribeInst.h"
#include "ui/battle/prepare/UIFormationSlot.h"
#include "ui/battle/prepare/UIPopSelectAvatar.h"
#include "ui/common/UIPromotionBtn.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/tasks/UIChildTaskBoard.h"

COMPONENT(MissionWarriorBase)

// Continues the guidance when a panel about warriors opens. When it closes, the mission may be finished.
void MissionWarriorBase::Created() {
  GuidedMission::Created();
  Listen(UIWarriorUpgrade::OnUIWarriorUpgradeOpened, [this](UIWarriorUpgrade& panel, bool opened) {
    if (!opened) return OnUIWarriorUpgradeClosed();
    if (!panel.MyInst()) return;
    const bool shows_wrong_kind = IsGuiding() && !IsTargetKind(panel.MyInst()->ProtoID);
    if (!shows_wrong_kind) return OnUIWarriorUpgradeOpened(panel);
    Run(KeepHandOff(panel));
  });
  Listen(UIBattleGroup::OnUIBattleGroupOpened,
         [this](UIBattleGroup& panel, bool opened) { opened ? OnUIBattleGroupOpened(panel) : FinishIfWaiting(); });
  Listen(UIPopSelectAvatar::OnUIPopSelectAvatarOpened, &MissionWarriorBase::OnUIPopSelectAvatarOpened);
}

void MissionWarriorBase::Create(MissionInst& inst) {
  GuidedMission::Create(inst);
  UpdateIconByAvatar(TargetID());
}

// --- the warriors that count ---

const AvatarData* MissionWarriorBase::TargetAvatarData() const {
  return TargetID() > 0 ? DataBank().AvatarDB.Find(TargetID()) : nullptr;
}

AvatarInst* MissionWarriorBase::TargetAvatarInst() const {
  return TargetID() > 0 ? MyTribe->FindAvatarInstByProtoID(TargetID()) : nullptr;
}

bool MissionWarriorBase::IsOwn(const AvatarInst* avatar) const {
  return avatar && avatar->Permanent && avatar->TribeInstID == MyInst->TribeInstID;
}

bool MissionWarriorBase::HasAvatarWho(const AvatarTest& test) const {
  return MyTribe->FindChild<AvatarInst>(
      [&](const AvatarInst& each) { return each.Permanent && IsTargetKind(each.ProtoID) && test(each); });
}

int MissionWarriorBase::Highest(const std::function<int(const AvatarInst&)>& value) const {
  int highest = 0;
  MyTribe->ForEachChild<AvatarInst>([&](const AvatarInst& each) {
    if (each.Permanent && IsTargetKind(each.ProtoID)) highest = std::max(highest, value(each));
  });
  return highest;
}

bool MissionWarriorBase::CountsEachTime() const {
  return TargetID() == 0 && (MyType() == MissionType::Daily || MyType() == MissionType::Main);
}

// --- to the formation panel ---

// Leads the player to the warrior's panel, and starts at the point that he has already reached: the warrior's panel,
// the formation panel, the board of a chapter, or the village.
void MissionWarriorBase::UpdateIndicator() {
  m_cur_step = MStep::WaitUIMain;
  UIWarriorUpgrade* warrior = UIManager::Find<UIWarriorUpgrade>();
  if (warrior && warrior->IsOpened()) {
    if (warrior->MyInst() && IsTargetKind(warrior->MyInst()->ProtoID)) {
      m_cur_step = MStep::PointWarrior;
      OnUIWarriorUpgradeOpened(*warrior);
    }
  } else if (UIBattleGroup* group = UIManager::Find<UIBattleGroup>()) {
    OnUIBattleGroupOpened(*group);
  } else if (Button* button = GroupButtonOfChapter()) {
    PointAt(button, 0.1f);
  } else {
    UIManager::ClearUIs();
    TryPointToPromotionBtn(PromotionType::Growth, "PrefabUIBattleGroup");
  }
  GuidedMission::UpdateIndicator();
}

// The board of a chapter has a button of its own for the formation panel.
Button* MissionWarriorBase::GroupButtonOfChapter() {
  const UIChildTaskBoard* chapter = UITaskBoard::CurChildboard();
  return chapter && chapter->UIBtnGroup ? chapter->UIBtnGroup->UIBtnIcon.Get() : nullptr;
}

// --- in the formation panel ---

// Points at the card of the warrior that the mission is about: on a position of the formation, or in the lists.
void MissionWarriorBase::OnUIBattleGroupOpened(UIBattleGroup& panel) {
  if (!IsGuiding()) return;
  m_battle_group_ui = panel;
  UIAvatarItem* card = FindSeatedTarget(panel);
  if (!card) card = FindCard(panel.AvatarDataItemList(), TargetID());
  if (!card) card = FindCard(panel.AvatarInstItemList(), TargetID());
  PointAtCard(card);
}

// Points at the card of the warrior that the mission is about. If it is about any warrior, points at the first one who
// passes the test; those in the formation come first.
void MissionWarriorBase::PointAtWarriorCard(UIBattleGroup& panel, const AvatarTest& test) {
  if (!IsGuiding()) return;
  m_battle_group_ui = panel;
  const auto matches = [&](const AvatarInst* avatar) {
    return avatar && (TargetAvatarData() ? avatar->ProtoID == TargetID() : test(*avatar));
  };
  for (const Ref<UIFormationSlot>& seat : panel.GroupSlotList()) {
    if (matches(seat->MyInst)) return PointAtCard(seat->MyAvatarItem.Get());
  }
  for (const Ref<UIAvatarItem>& card : panel.AvatarInstItemList()) {
    if (matches(card->MyInst)) return PointAtCard(card.Get());
  }
}

UIAvatarItem* MissionWarriorBase::FindCard(const UIBattleGroup::CardList& cards, int proto_id) {
  const auto found = std::ranges::find(cards, proto_id, [](const Ref<UIAvatarItem>& each) { return each->MyData->ID; });
  return found == cards.end() ? nullptr : found->Get();
}

UIAvatarItem* MissionWarriorBase::FindSeatedTarget(const UIBattleGroup& panel) const {
  const UIFormationSlot* seat = panel.GroupSlotList().Find(
      [this](const UIFormationSlot& each) { return each.MyInst && each.MyInst->ProtoID == TargetID(); });
  return seat ? seat->MyAvatarItem.Get() : nullptr;
}

// Scrolls the list so that the card is visible, and points at it.
void MissionWarriorBase::PointAtCard(UIAvatarItem* card) {
  constexpr Vec3 BelowTop{0, 100, 0};
  if (!card) return;
  m_pointed_card = card;
  SceneObject* list = m_battle_group_ui->AvatarRoot.Get();
  if (list && card->Object().Parent() == list) {
    Centering& centering = list->GetOrAdd<Centering>();
    centering.SetOn(false);  // otherwise it would also move the list whenever the player drags it
    centering.AlignTop(card->Object(), BelowTop);
  }
  PointAt(card->UIBtnMsgClick);
}

// A tap on one of the tribe's warriors who is not in the formation opens two buttons: one shows his details, the other
// adds him. Points at the button that the mission needs.
void MissionWarriorBase::OnUIPopSelectAvatarOpened(UIPopSelectAvatar& choice, bool opened) {
  if (opened && IsGuiding()) PointAt(ChoiceOnCard(choice), 0.1f);
}

Button* MissionWarriorBase::ChoiceOnCard(const UIPopSelectAvatar& choice) const {
  return choice.MyAvatarItem() == m_pointed_card.Get() ? choice.UIBtnInfo.Get() : nullptr;
}

// --- in the warrior's own panel ---

void MissionWarriorBase::OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel) {
  if (!TargetAvatarData()) return;
  if (IsGuiding() && panel.MyInst()->ProtoID == TargetID()) m_warrior_upgrade_ui = panel;
  if (m_warrior_upgrade_ui.Get() == &panel && IsOpen()) OnMyUIWarriorUpgradeOpen(panel);
}

// Closes the guide hand if it points at a button in the panel of a warrior who does not count for the mission;
// otherwise the player would spend goods on him. Checks this for a moment, because a hand that was requested before can
// still appear.
Routine MissionWarriorBase::KeepHandOff(Ref<UIWarriorUpgrade> panel) {
  const double end = Engine::Time() + UsualDelay;
  while (panel && panel->MyInst() && !IsTargetKind(panel->MyInst()->ProtoID)) {
    const UIHelpIndicator* hand = Common::CurIndicator();
    if (hand && hand->MyUITarget && hand->MyUITarget->GetAbove<UIWarriorUpgrade>()) Common::CloseUIPointer();
    if (Engine::Time() > end) co_return;
    co_await NextFrame();
  }
}

void MissionWarriorBase::PointOnInPanel() {
  if (m_warrior_upgrade_ui && m_warrior_upgrade_ui->MyInst()) OnUIWarriorUpgradeOpened(*m_warrior_upgrade_ui);
}

// --- finishing ---

// Finishes the mission. In the tutorial, waits until the player has closed the panels.
void MissionWarriorBase::DoFinishMission() {
  const bool is_in_panel = (m_warrior_upgrade_ui && m_warrior_upgrade_ui->IsOpened()) ||
                           (m_battle_group_ui && m_battle_group_ui->IsOpened());
  m_wait_to_finish = is_in_panel && IndicateClose && MyData()->IsNewbieAce();
  if (!m_wait_to_finish) GuidedMission::DoFinishMission();
}

void MissionWarriorBase::OnUIWarriorUpgradeClosed() {
  if (!UIManager::Find<UIBattleGroup>()) FinishIfWaiting();
}
