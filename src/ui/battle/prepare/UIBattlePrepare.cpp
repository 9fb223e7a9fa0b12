#include "ui/battle/prepare/UIBattlePrepare.h"

#include <algorithm>

#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/Boss.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "platform/ui/touch/TimeInSight.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/outfit/Horse.h"
#include "ui/avatars/heroes/UIHeroHorseItem.h"
#include "ui/battle/BattleScreen.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(UIBattlePrepare)

namespace {

// Scrolls a list until the given cell is in the middle.
void BringToTheMiddle(SceneObject& cell) {
  if (Centering* strip = cell.GetAbove<Centering>()) strip->Center(cell);
}

Avatar* PlayersHero() { return BattleManager::Instance ? BattleManager::Instance->AttackingHero() : nullptr; }

// Returns all horses, those that the tribe owns first.
std::vector<const HorseData*> SortedHorses(const TribeInst& tribe) {
  std::vector<const HorseData*> horses;
  for (const auto& [id, row] : DataBank().HorseDB) horses.push_back(&row);
  std::ranges::stable_sort(horses, {}, [&tribe](const HorseData* row) {
    // All horses that the tribe does not own get the same place, after the tribe's own horses.
    const auto place = std::ranges::find(tribe.HorseIDs, row->ID) - tribe.HorseIDs.begin();
    return std::pair(place, row->BuildingGrade);
  });
  return horses;
}

constexpr int ToTheLeft = -1, ToTheRight = 1;  // for CardBeside

}  // namespace

void UIBattlePrepare::Created() {
  UIGameBehavier::Created();
  if (TweenScaleBG) TweenScaleBG->Reset();
  SetShown(TweenScaleBoss, false);
  SetShown(UISpriteHorseBG, false);
  ShowBoss();
}

// Shows the tribe's bosses and horses, and starts the countdown to the battle.
void UIBattlePrepare::Start() {
  UIGameBehavier::Start();
  if (!BattleManager::Instance) return;
  Listen(BattleManager::OnChangeBattleStatus, [this](BattleStage stage) {
    if (stage == BattleStage::Over) CloseUI();
  });
  if (const TribeInst* tribe = BattleManager::Instance->TribeInstList[AttackingTeam]) {
    CreateBossList(*tribe);
    CreateHorseList(*tribe);
    ShowHorseSkill();
  }
  SetText(UILabelTime, FloorToInt(CountdownTime));
  Run(CountDown());
  OnUIBattlePrepareOpened(*this, /*opened=*/true);
}

void UIBattlePrepare::Step(float) {
  if (m_is_scrolling_bosses) ShowInTheMiddle(CardInTheMiddle());
}

void UIBattlePrepare::Destroyed() {
  UIGameBehavier::Destroyed();
  if (m_horse_skill_tips) m_horse_skill_tips->Object().Destroy();
  OnUIBattlePrepareOpened(*this, false);
}

// --- the countdown ---

void UIBattlePrepare::ChangePause(bool paused) {
  m_paused = paused;
  SetShown(UIBtnStart, !paused);
  SetShown(UIBtnQuit, !paused);
}

// Counts down to the start of the battle. The countdown begins when the player has had the time to see the panel, but
// after five seconds at the latest.
Routine UIBattlePrepare::CountDown() {
  co_await SeenByPlayer();
  Every(0, 1, &UIBattlePrepare::OnUpdateCountdown);
}

void UIBattlePrepare::OnUpdateCountdown() {
  if (m_paused) return;
  --CountdownTime;
  if (CountdownTime < 0) return OnClickStart();
  SetText(UILabelTime, FloorToInt(CountdownTime));
}

// Starts the battle, with the chosen boss as a helper.
void UIBattlePrepare::OnClickStart() {
  AvatarInst* boss = ChosenBoss();
  CloseUI();
  BattleScreen* battle = BattleScreen::Get();
  if (!battle) return;
  battle->StartBattle();
  if (boss && battle->IsFighting()) battle->TakeAlong(*boss);
}

void UIBattlePrepare::OnClickReturnHome() {
  CloseUI();
  if (BattleManager::Instance) BattleManager::Instance->GameOver();
}

// --- bosses ---

// Lists the tribe's bosses, so that the player can choose one as a helper. Without any boss, the list stays hidden.
void UIBattlePrepare::CreateBossList(const TribeInst& tribe) {
  std::vector<AvatarInst*> bosses = tribe.RecruitedAvatars(AvatarType::Boss);
  if (bosses.empty() || !PrefabBossItem || !BossRoot) return;
  if (TweenScaleBG) TweenScaleBG->PlayForward();  // makes room for the list
  SetShown(TweenScaleBoss, true);
  if (TweenScaleBoss) TweenScaleBoss->Restart();

  std::ranges::stable_sort(bosses, std::greater(), &AvatarInst::CurPower);
  m_boss_item_list.Rebuild(PrefabBossItem, BossRoot, bosses, [this](UIAvatarItem& card, AvatarInst* boss) {
    card.Object().SetName(FormatText("Boss{0}", boss->ProtoID));
    card.Create(nullptr, this, boss);
    if (card.UIBtnMsgClick) ReplaceListeners(card.UIBtnMsgClick->OnClick, [this, &card] { SelectBoss(&card); });
  });
  AddSilhouettesOfMissingBosses(bosses);
  BossRoot->Reposition();
  SelectBoss(nullptr);  // at first, no boss is chosen
  if (UIScrollViewBoss) EnableSelectionByScrolling();
}

// From now on, selects the boss in the middle each time the player has scrolled the list.
void UIBattlePrepare::EnableSelectionByScrolling() {
  Listen(UIScrollViewBoss->OnDragStarted, [this] { m_is_scrolling_bosses = true; });
  Listen(UIScrollViewBoss->OnDragFinished, [this] {
    if (!m_is_scrolling_bosses) return;
    m_is_scrolling_bosses = false;
    SelectBoss(CardInTheMiddle());
  });
}

// Adds the bosses that the tribe does not have yet, as black silhouettes.
void UIBattlePrepare::AddSilhouettesOfMissingBosses(const std::vector<AvatarInst*>& own_bosses) {
  for (const AvatarData* row : DataBank().BossDataList()) {
    if (!row->CanLord || std::ranges::count(own_bosses, row->ID, &AvatarInst::ProtoID) > 0) continue;
    UIAvatarItem& card = *PrefabBossItem.Create(&BossRoot->Object());
    card.Create(nullptr, this, *row);
    if (card.UISpriteIcon) card.UISpriteIcon->SetColor({0, 0, 0});
  }
}

// Returns the card in m_boss_item_list that is nearest to the middle of the view, or null if EmptyItem ("no boss") is
// nearer.
UIAvatarItem* UIBattlePrepare::CardInTheMiddle() const {
  const SceneObject& view = UIScrollViewBoss->Object();
  const Rect visible = view.Get<Panel>()->View();
  const auto distance_to_middle = [&](const SceneObject& cell) {
    const Vec3 place = cell.WorldPosition();
    return std::abs(view.WorldPlacement().ToLocal({place.x, place.y}).x - (visible.x + visible.width / 2));
  };
  // This function is only called if the tribe has a boss, so m_boss_item_list is not empty.
  const Ref<UIAvatarItem>& nearest = *std::ranges::min_element(
      m_boss_item_list, {}, [&](const auto& card) { return distance_to_middle(card->Object()); });
  const bool is_empty_cell_nearer = EmptyItem && distance_to_middle(*EmptyItem) < distance_to_middle(nearest->Object());
  return is_empty_cell_nearer ? nullptr : nearest.Get();
}

// Shows the portrait and the name of this card's boss in the middle of the list.
void UIBattlePrepare::ShowInTheMiddle(const UIAvatarItem* card) {
  const AvatarData* row = card ? card->MyData : nullptr;
  SetShown(UISpriteCurBoss, row != nullptr);
  SetShown(UILabelCurBoss, row != nullptr);
  if (!row) return;
  SetSprite(UISpriteCurBoss, row->Icon);
  SetText(UILabelCurBoss, row->Name);
}

// Selects the boss of a card as a helper for the battle. Null selects the empty cell: the player fights without a boss.
void UIBattlePrepare::SelectBoss(UIAvatarItem* card) {
  m_chosen_item = card;
  for (const Ref<UIAvatarItem>& each : m_boss_item_list) each->ChangeSelection(each.Get() == card);
  SceneObject* cell = card ? &card->Object() : EmptyItem.Get();
  if (cell) BringToTheMiddle(*cell);
  ShowBoss();
  if (!card || !AvatarRoot) return;

  AvatarRoot->Create(nullptr, this, card->MyInst);  // the large picture
  if (TweenScaleAvatarRoot) TweenScaleAvatarRoot->Restart();
  if (const Avatar* figure = AvatarRoot->MyAvatar()) Common::PlaySound(figure->AudioOnClick);
  OnUIBattlePrepareSelectBoss(*this, *card->MyInst);
}

AvatarInst* UIBattlePrepare::ChosenBoss() const { return m_chosen_item ? m_chosen_item->MyInst : nullptr; }

// Shows the selected boss, if there is one. Also shows how much of his power a battle costs, or that he is too tired.
void UIBattlePrepare::ShowBoss() {
  const AvatarInst* boss = ChosenBoss();
  ShowInTheMiddle(m_chosen_item.Get());
  SetShown(AvatarRoot, boss != nullptr);
  SetShown(InfoRoot, boss != nullptr);
  SetShown(UIBtnEmptyBoss, boss != nullptr);  // a tap on this button takes back the choice of the boss
  SetShown(UIBtnPrev, CardBeside(ToTheLeft) != nullptr);
  SetShown(UIBtnNext, CardBeside(ToTheRight) != nullptr);
  ShowPriceToRestorePower(boss);
  if (boss && Boss::IsTired(*boss)) {
    SetText(UILabelTips, Texts::Get("BattlePrepareBossNoPower"));
    SetColor(UILabelTips, Palette::Coral);
  } else if (boss) {
    const float part = Fraction(Boss::PowerForBattle(*boss), boss->MaxPower());
    SetText(UILabelTips, Texts::Get("PrepareBossCost"), ToInt(part * 100));
    SetColor(UILabelTips, Palette::Ink);
  }
}

void UIBattlePrepare::ShowPriceToRestorePower(const AvatarInst* boss) {
  const std::optional<ProductStack> price = boss ? boss->GetPowerRecoverResources() : std::nullopt;
  SetShown(UIBtnAddPower, price.has_value());
  SetShown(UIPriceItemPower, price.has_value());
  if (price && UIPriceItemPower) UIPriceItemPower->CreateCost(*price);
}

// Returns the card to the left or right of the selected card, or null if there is none. `step` is ToTheLeft or
// ToTheRight.
UIAvatarItem* UIBattlePrepare::CardBeside(int step) const {
  const auto chosen = std::ranges::find(m_boss_item_list, m_chosen_item);
  // If no boss is selected, a step to the right leads to the first card.
  const auto place = m_chosen_item ? chosen - m_boss_item_list.begin() + step : step - 1;
  return place >= 0 && place < std::ssize(m_boss_item_list) ? m_boss_item_list[place].Get() : nullptr;
}

void UIBattlePrepare::OnClickPrev() {
  if (UIAvatarItem* card = CardBeside(ToTheLeft)) SelectBoss(card);
}

void UIBattlePrepare::OnClickNext() {
  if (UIAvatarItem* card = CardBeside(ToTheRight)) SelectBoss(card);
}

// Pays for new power, so that the selected boss can fight.
void UIBattlePrepare::OnClickAddPower() {
  if (!m_chosen_item || !CanSend()) return;
  AvatarInst& boss = *m_chosen_item->MyInst;
  if (!boss.AddPower(PayWith::Goods)) return Warn("NotEnoughDiamond");
  AvatarMessages::SubmitAddAvatarInstPower(boss.ID, PayWith::Goods);
  m_chosen_item->UpdateStatus();
  SelectBoss(m_chosen_item.Get());
}

// --- horses ---

// Lists all horses if the tribe owns at least one. A tap on a horse that the tribe owns gives it to the chief.
void UIBattlePrepare::CreateHorseList(const TribeInst& tribe) {
  MasterAvatarInst = tribe.MasterAvatarInst();
  if (!PrefabHorseItem || !HorseRoot || !MasterAvatarInst || tribe.HorseIDs.empty()) return;
  SetShown(UISpriteHorseBG, true);
  for (const HorseData* row : SortedHorses(tribe)) {
    UIHeroHorseItem& card = *PrefabHorseItem.Create(&HorseRoot->Object());
    card.Object().SetName(FormatText("Horse{0}", row->ID));
    card.Create(*MasterAvatarInst, *row);
    card.UpdateSelection(/*on_select=*/false);
    if (card.UIBtnIcon) ReplaceListeners(card.UIBtnIcon->OnClick, [this, row] { OnClickHorse(row->ID); });
    const bool is_in_use = row->ID == MasterAvatarInst->HorseInstID;
    if (is_in_use) card.After(0.1f, [&card] { BringToTheMiddle(card.Object()); });  // the list is complete by then
  }
  HorseRoot->Reposition();
}

void UIBattlePrepare::OnClickHorse(int horse_id) {
  if (!PlayersHero() || horse_id == MasterAvatarInst->HorseInstID) return;
  if (!MasterAvatarInst->MyTribeInst()->ExistsHorse(horse_id)) return Warn("NotHaveHorse");
  if (!CanSend() || !MasterAvatarInst->ChangeHorse(horse_id)) return;
  AvatarMessages::SubmitSetCurHorse(MasterAvatarInst->ID, horse_id);
  ShowHorseSkill();
}

// Shows the name of the horse's skill: below the horse if it is visible, otherwise in this panel.
void UIBattlePrepare::ShowHorseSkill() {
  if (m_horse_skill_tips) m_horse_skill_tips->Object().Destroy();
  m_horse_skill_tips = nullptr;
  const Horse* horse = PlayersHero() ? PlayersHero()->CurHorse() : nullptr;
  const SkillData* skill = horse && horse->MyData() ? DataBank().GetSkillData(horse->MyData()->SkillID) : nullptr;
  if (!skill) return;
  const bool is_horse_visible = BattleManager::Instance->ShowHero;
  m_horse_skill_tips = PrefabSkillTips.Create(is_horse_visible ? &horse->Object() : HorseSkillRoot.Get());
  if (!m_horse_skill_tips) return;
  m_horse_skill_tips->Object().Position = {0, -35, 0};
  m_horse_skill_tips->SetText(skill->Name);
}
