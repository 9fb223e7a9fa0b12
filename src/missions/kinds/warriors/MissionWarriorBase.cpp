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

void MissionWarriorBase::Created() {
  GuidedMission::Created();
  Listen(UIWarriorUpgrade::OnUIWarriorUpgradeOpened, &MissionWarriorBase::OnWarriorPanelChanged);
  Listen(UIBattleGroup::OnUIBattleGroupOpened, &MissionWarriorBase::OnFormationPanelChanged);
  Listen(UIPopSelectAvatar::OnUIPopSelectAvatarOpened, &MissionWarriorBase::OnUIPopSelectAvatarOpened);
}

// Called when the panel of a warrior opens, closes or shows another warrior.
void MissionWarriorBase::OnWarriorPanelChanged(UIWarriorUpgrade& panel, bool opened) {
  if (!opened) return OnUIWarriorUpgradeClosed();
  const AvatarInst* shown_warrior = panel.MyInst();
  if (!shown_warrior) return;
  const bool shows_wrong_warrior = IsGuiding() && !IsTargetKind(shown_warrior->ProtoID);
  if (shows_wrong_warrior) {
    Run(KeepHandOff(panel));
  } else {
    OnUIWarriorUpgradeOpened(panel);
  }
}

void MissionWarriorBase::OnFormationPanelChanged(UIBattleGroup& panel, bool opened) {
  if (opened) {
    OnUIBattleGroupOpened(panel);
  } else {
    FinishIfWaiting();
  }
}

void MissionWarriorBase::Create(MissionInst& inst) {
  GuidedMission::Create(inst);
  UpdateIconByAvatar(TargetID());
}

// --- the warriors that the mission is about ---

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

// --- guiding the player to the formation panel, and from there to the warrior's own panel ---

// Points at the next button on the way to the warrior's own panel. If that panel is already open, guides the player in
// it.
void MissionWarriorBase::UpdateIndicator() {
  m_cur_step = MStep::WaitUIMain;  // PointInWarriorPanel sets a later step
  UIWarriorUpgrade* warrior_panel = UIManager::Find<UIWarriorUpgrade>();
  if (warrior_panel && warrior_panel->IsOpened()) {
    PointInWarriorPanel(*warrior_panel);
  } else if (UIBattleGroup* formation_panel = UIManager::Find<UIBattleGroup>()) {
    OnUIBattleGroupOpened(*formation_panel);
  } else {
    PointToFormationPanel();
  }
  GuidedMission::UpdateIndicator();
}

// Points the guide hand at the next button in a warrior's own panel. Does nothing if the panel shows a warrior who does
// not count for the mission.
void MissionWarriorBase::PointInWarriorPanel(UIWarriorUpgrade& panel) {
  if (!panel.MyInst() || !IsTargetKind(panel.MyInst()->ProtoID)) return;
  m_cur_step = MStep::PointWarrior;
  OnUIWarriorUpgradeOpened(panel);
}

// Points the guide hand at a button that opens the formation panel: in a chapter's board if one is open, else in the
// menu at the edge of the screen.
void MissionWarriorBase::PointToFormationPanel() {
  if (Button* button = GroupButtonOfChapter()) return PointAt(button, 0.1f);
  UIManager::ClearUIs();
  TryPointToPromotionBtn(PromotionType::Growth, "PrefabUIBattleGroup");
}

// The board of a chapter has a button of its own for the formation panel.
Button* MissionWarriorBase::GroupButtonOfChapter() {
  const UIChildTaskBoard* chapter = UITaskBoard::CurChildboard();
  return chapter && chapter->UIBtnGroup ? chapter->UIBtnGroup->UIBtnIcon.Get() : nullptr;
}

// --- guiding the player in the formation panel ---

// Points at the card of the warrior that the mission is about, in the formation or in one of the panel's lists.
void MissionWarriorBase::OnUIBattleGroupOpened(UIBattleGroup& panel) {
  if (!IsGuiding()) return;
  m_battle_group_ui = panel;
  UIAvatarItem* card = FindSeatedTarget(panel);
  if (!card) card = FindCard(panel.AvatarDataItemList(), TargetID());
  if (!card) card = FindCard(panel.AvatarInstItemList(), TargetID());
  PointAtCard(card);
}

// Points at the card of the warrior that the mission is about. If the mission names none, points at the first for whom
// `test` returns true.
void MissionWarriorBase::PointAtWarriorCard(UIBattleGroup& panel, const AvatarTest& test) {
  if (!IsGuiding()) return;
  m_battle_group_ui = panel;
  const auto is_wanted = [&](const AvatarInst* warrior) {
    if (!warrior) return false;
    const bool is_about_one_kind = TargetAvatarData() != nullptr;
    return is_about_one_kind ? warrior->ProtoID == TargetID() : test(*warrior);
  };
  for (const Ref<UIFormationSlot>& position : panel.GroupSlotList()) {
    if (is_wanted(position->MyInst)) return PointAtCard(position->MyAvatarItem.Get());
  }
  for (const Ref<UIAvatarItem>& card : panel.AvatarInstItemList()) {
    if (is_wanted(card->MyInst)) return PointAtCard(card.Get());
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

// Points the guide hand at a warrior's card. If the card is in the list of warriors, scrolls the list first to make the
// card visible.
void MissionWarriorBase::PointAtCard(UIAvatarItem* card) {
  if (!card) return;
  m_pointed_card = card;
  SceneObject* list = m_battle_group_ui->AvatarRoot.Get();
  const bool is_in_list = list && card->Object().Parent() == list;  // cards in the formation have another parent
  if (is_in_list) ScrollToCard(*list, *card);
  PointAt(card->UIBtnMsgClick);
}

void MissionWarriorBase::ScrollToCard(SceneObject& list, UIAvatarItem& card) {
  constexpr Vec3 BelowTop{0, 100, 0};
  Centering& centering = list.GetOrAdd<Centering>();
  centering.SetOn(false);  // otherwise Centering would also move the list after each drag by the player
  centering.AlignTop(card.Object(), BelowTop);
}

// A tap on a warrior's card has opened two buttons. Points at the one that the mission needs.
void MissionWarriorBase::OnUIPopSelectAvatarOpened(UIPopSelectAvatar& choice, bool opened) {
  if (opened && IsGuiding()) PointAt(ChoiceOnCard(choice), 0.1f);
}

Button* MissionWarriorBase::ChoiceOnCard(const UIPopSelectAvatar& choice) const {
  return choice.MyAvatarItem() == m_pointed_card.Get() ? choice.UIBtnInfo.Get() : nullptr;
}

// --- guiding the player in the panel of a single warrior ---

void MissionWarriorBase::OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel) {
  if (!TargetAvatarData()) return;
  if (IsGuiding() && panel.MyInst()->ProtoID == TargetID()) m_warrior_upgrade_ui = panel;
  if (m_warrior_upgrade_ui.Get() == &panel && IsOpen()) OnMyUIWarriorUpgradeOpen(panel);
}

// Keeps the guide hand away from the panel of a warrior who does not count for the mission.
Routine MissionWarriorBase::KeepHandOff(Ref<UIWarriorUpgrade> panel) {
  const double end = Engine::Time() + UsualDelay;  // until then, a hand that was requested earlier can appear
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

// If IndicateClose is set, a tutorial mission finishes only after the player has closed the panels about warriors.
void MissionWarriorBase::DoFinishMission() {
  const bool is_in_panel = (m_warrior_upgrade_ui && m_warrior_upgrade_ui->IsOpened()) ||
                           (m_battle_group_ui && m_battle_group_ui->IsOpened());
  m_wait_to_finish = is_in_panel && IndicateClose && MyData()->IsNewbieAce();
  if (!m_wait_to_finish) GuidedMission::DoFinishMission();
}

void MissionWarriorBase::OnUIWarriorUpgradeClosed() {
  if (!UIManager::Find<UIBattleGroup>()) FinishIfWaiting();
}
