#include "ui/home/hud/UITribeInfo.h"

#include "app/openers/WarriorOpeners.h"
#include "app/panels/Opened.h"
#include "app/panels/UIBaseMask.h"
#include "app/scenes/UIFogBoard.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/StorageInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/LoginMessages.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/home/buttons/UIBtnCorner.h"
#include "ui/home/hud/UIBtnDevelop.h"
#include "ui/home/hud/UITribeTips.h"
#include "ui/home/missions/UIAceMissionBoard.h"
#include "ui/home/missions/UIMissionStoryBoard.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "world/HomeManager.h"
#include "world/scenery/MineEggBlock.h"

COMPONENT(UITribeInfo)

namespace {

// Shows a number. If it has changed, draws it larger for a moment to catch the player's eye.
void ShowCounter(const Ref<Label>& label, int value) {
  if (!label) return;
  const std::string text = std::to_string(value);
  if (label->Text() == text) return;
  if (!label->Text().empty()) TweenScale::Begin(label->Object(), 0.3f, {1.35f, 1.35f, 1}, {1, 1, 1});
  label->SetText(text);
}

}  // namespace

void UIManager::TryShowPopBattlePoint() {
  if (UITribeInfo::Instance) UITribeInfo::Instance->TryShowPopBattlePoint();
}

// Listens to the events that change the display. The button for announcements is hidden until the server reports any.
void UITribeInfo::Created() {
  Instance = this;
  // These tweens slide the widgets in and out. They must not play yet: SetVisible starts them when they are needed.
  for (const Ref<TweenPosition>& each : RootTweenPosList) {
    if (each) each->Stop();
  }
  ListenToTribe();
  HideWhileCovered();
  Listen(UITaskBoard::OnTaskBoardChangeMode,
         [this](UITaskBoard&, bool hides_way_back) { SetShown(UIBtnBackToHome, !hides_way_back); });
  SetShown(UIBtnBoardcast, false);
  Listen(LoginMessages::OnGetBoardCastMsg, [this](const std::vector<BoardCastItemInfo>& messages, bool only_notify) {
    // With only_notify, the server has announcements, but has not sent them.
    const bool has_announcements = only_notify || !messages.empty();
    SetShown(UIBtnBoardcast, has_announcements);
  });
}

void UITribeInfo::Start() {
  LoginMessages::SubmitGetBoardCastMsgList(/*message_type=*/0, /*ingame=*/true);
  if (MoreRoot) Opened::AddMenu(*MoreRoot, [this] { ShowMoreButtons(false); });
}

void UITribeInfo::Step(float) {
  // Some changes of ReturnDiamonds raise no event, so this function checks the number in each frame.
  const TribeInst* tribe = Tribe();
  if (tribe && m_shown_return_diamonds != tribe->ReturnDiamonds) UpdateReturnDiamonds(*tribe);
}

TribeInst* UITribeInfo::Tribe() const { return TribeInfo::GetInst(TribeID); }
bool UITribeInfo::IsPlayerTribe() const { return TribeID == AccountInfo::TribeInstID; }

// --- the shown tribe ---

// Shows the name, grade and resources of a tribe. Hides the menus during a visit to another tribe.
void UITribeInfo::Initial(int tribe_id, Common::GameState game_state) {
  TribeID = tribe_id;
  TribeInst* tribe = Tribe();
  if (!tribe) return;
  UpdateValues();
  UpdateRankReward();
  ShowOrHideMenus();
  ShowButtons(*tribe);
  ShowMissions();
  const TribeInst* own_tribe = AccountInfo::MyTribe();
  // During a visit to another tribe, ShowBtnDevelop hides the button.
  const bool is_develop_button_unlocked = own_tribe && own_tribe->CheckDevelopUnlocked();
  if (is_develop_button_unlocked) ShowBtnDevelop();
  if (IsPlayerTribe()) m_last_battle_point = tribe->TotalBattlePoint();  // TryShowPopBattlePoint shows later changes
  ChangeGameState(game_state);
}

// Fills the menus, which are hidden while the player visits another tribe.
void UITribeInfo::ShowOrHideMenus() {
  for (const Ref<UIBtnCorner>& menu : {UIBtnHomeTop, UIBtnHomeCorner, UIBtnHomeCornerDevelop}) {
    if (!menu) continue;
    menu->Initial();
    if (menu != UIBtnHomeTop) SetShown(menu, IsPlayerTribe());
    for (const Ref<SceneObject>& root : menu->RootList) SetShown(root, IsPlayerTribe());
  }
}

// Shows the buttons for the player's own tribe, or those for a visit to another tribe.
void UITribeInfo::ShowButtons(TribeInst& tribe) {
  constexpr float TwoWeeks = 14 * 24 * 3600;  // in seconds
  for (const Ref<SceneObject>& each : OwnTribeObjList) SetShown(each, IsPlayerTribe());
  for (const Ref<UIPromotionBtn>& each : TribeBtnList) {
    if (each) each->Initial(&tribe);
  }
  const bool is_own_village_loaded = Common::CheckCurrentMyTribe();
  // In versions for a sales channel, such as a partner's app store, a tap on the name does not rename the tribe.
  const bool can_rename_tribe = is_own_village_loaded && !Common::IsChannelVersion();
  if (UIBtnTribeName) UIBtnTribeName->SetOn(can_rename_tribe);
  SetShown(BtnVisited, !IsPlayerTribe());
  SetShown(UIBtnPlusDiamond, IsPlayerTribe() && Common::Instance->EnablePaymentState());

  // The button for the missions of the first seven days disappears when the tribe is two weeks old.
  const float age_of_tribe = CommonManager::CompareDateTime(tribe.CreateTime());
  if (UIBtnSevenDays) UIBtnSevenDays->Initial(&tribe);
  SetShown(UIBtnSevenDays, IsPlayerTribe() && age_of_tribe < TwoWeeks);
}

void UITribeInfo::ShowMissions() {
  if (UIMissionStoryRoot) UIMissionStoryRoot->Initial();
  if (!UIAceMissionRoot || !IsPlayerTribe()) return;
  UIAceMissionRoot->ResetScroll();
  UIAceMissionRoot->Initial();
}

// Called when the player changes between the village and the sea map. The map always shows the player's own tribe, even
// if he comes from a visit to another one.
void UITribeInfo::ChangeGameState(Common::GameState game_state) {
  if (game_state == m_cur_game_state) return;
  m_cur_game_state = game_state;
  SetShown(UIBtnBackToHome, game_state == Common::GameState::Map);
  SetShown(UIBtnMap, game_state == Common::GameState::Home);
  ShowMoreButtons(false);
  if (game_state == Common::GameState::Map && !IsPlayerTribe()) Initial(AccountInfo::TribeInstID, game_state);
  if (UIAceMissionRoot) UIAceMissionRoot->ResetScroll();
}

// --- values ---

// Updates the values after events that may have changed them.
void UITribeInfo::ListenToTribe() {
  const auto update_values = [this](const TribeInst& tribe) {
    if (tribe.ID == TribeID) UpdateValues();
  };
  Listen(RecordEvents::OnGetTribeInstData, update_values);
  Listen(StoreMessages::OnRefreshTribePowerData, update_values);
  Listen(StoreMessages::OnBuyPowerByDiamondsData, update_values);
  Listen(TribeInfo::OnDataInstUpdate, update_values);
  Listen(TribeInst::OnTribeInstAddExp, update_values);
  Listen(TribeInst::OnTribeInstUpgrade, update_values);
  Listen(TribeInst::OnTribeNameChange, update_values);

  const auto update_goods = [this](int tribe_id) {
    if (tribe_id == TribeID) UpdateResources();
  };
  Listen(TribeInfo::OnTribeMoneyChange, update_goods);
  Listen(TribeInfo::OnTribeWoodsChange, update_goods);
  Listen(TribeInfo::OnTribeDiamondAdd, update_goods);
  Listen(TribeInfo::OnTribeDiamondUse, update_goods);
  Listen(BuildingMessages::OnGetStorageInstData,
         [update_goods](StorageInst& stack) { update_goods(stack.TribeInstID); });

  Listen(BattleMessages::OnGetRankRewardData, &UITribeInfo::UpdateRankReward);
  Listen(BattleMessages::OnGetRankByTribeData, &UITribeInfo::UpdateRankReward);
  Listen(CommonManager::OnNewDay, &UITribeInfo::UpdateRankReward);
  // The village of another tribe may have been loaded: shows the values of that tribe from now on.
  Listen(HomeManager::OnHomeLoadTribeFinish,
         [this] { Initial(HomeManager::Instance->TribeInstID(), Common::GameState::Home); });
}

void UITribeInfo::UpdateValues() {
  if (!Tribe()) return;
  UpdateName();
  UpdateResources();
  UpdatePower();
  UpdateGrade();
}

void UITribeInfo::UpdateName() {
  SetText(UILabelTribeName, EscapeMarkup(Tribe()->Name));
  const AvatarInst* chief = Tribe()->MasterAvatarInst();
  if (UIButtonHero && chief && chief->MyData()) UIButtonHero->SetNormalSprite(chief->MyData()->Icon);
}

// Shows the money, wood and diamonds of the tribe. If the template has widgets for it, also shows how full the tribe's
// stores are.
void UITribeInfo::UpdateResources() {
  const TribeInst* tribe = Tribe();
  if (!tribe) return;
  ShowCounter(UILabelMoney, tribe->Money());
  ShowCounter(UILabelWoods, tribe->Woods());
  ShowCounter(UILabelDiamond, tribe->Diamond);
  SetValue(UISliderMoney, Fraction(tribe->Money(), TribeInst::MaxMoney));
  SetValue(UISliderWoods, Fraction(tribe->Woods(), TribeInst::MaxWoods));
  if (UILabelMoneyMax) UILabelMoneyMax->SetText("{0}: {1}", Texts::Get("Max"), TribeInst::MaxMoney);
  if (UILabelWoodsMax) UILabelWoodsMax->SetText("{0}: {1}", Texts::Get("Max"), TribeInst::MaxWoods);
}

void UITribeInfo::UpdatePower() { ShowCounter(UILabelPower, Tribe()->Power); }

void UITribeInfo::UpdateGrade() {
  const float share = UITribeTips::ShowExperience(*Tribe(), UILabelExp, UISliderExp);
  if (UISpriteExpCycle) UISpriteExpCycle->SetFill(share);
  ShowCounter(UILabelGrade, Tribe()->Grade);
  UpdateReturnDiamonds(*Tribe());
}

// Shows how many spent diamonds the player can claim back from ReturnGrade on. An effect highlights the number when the
// tribe has reached that grade.
void UITribeInfo::UpdateReturnDiamonds(const TribeInst& tribe) {
  m_shown_return_diamonds = tribe.ReturnDiamonds;
  if (!UILabelReturnDiamonds) return;
  SetShown(UILabelReturnDiamonds, tribe.ReturnDiamonds > 0);
  UILabelReturnDiamonds->SetText(tribe.ReturnDiamonds);
  const bool can_claim = tribe.ReturnDiamonds > 0 && tribe.Grade >= ReturnGrade;
  if (can_claim && !m_effect_highlight) {
    m_effect_highlight = EffectManager::CreateEffect(PrefabEffectHighlight, &UILabelReturnDiamonds->Object());
  } else if (!can_claim && m_effect_highlight) {
    m_effect_highlight->RemoveEffect();
    m_effect_highlight = nullptr;
  }
}

void UITribeInfo::UpdateRankReward() {
  const TribeInst* own = AccountInfo::MyTribe();
  if (UINumsRank && own) UINumsRank->UpdateNums(own->CanGetRankReward());
}

void UITribeInfo::TryShowPopBattlePoint() {
  const TribeInst* own = AccountInfo::MyTribe();
  const int old_points = m_last_battle_point;
  const int points = own ? own->TotalBattlePoint() : old_points;
  if (points == old_points) return;
  m_last_battle_point = points;
  UIManager::ShowPopBattlePoint(points, old_points);
}

// --- showing and hiding ---

// Hides this heads-up display while the mask behind an open panel or the fog of a UIFogBoard covers the scene, and
// while an egg is being broken.
void UITribeInfo::HideWhileCovered() {
  Listen(UIBaseMask::OnMaskOpened, &UITribeInfo::OnCovered);
  Listen(MineEggBlock::OnMineEggBlockBombing, &UITribeInfo::OnCovered);
  Listen(UIFogBoard::OnFogFilled, [this](UIFogBoard&, bool filled) {
    m_is_curtain_closed = filled;
    UpdateVisible();
  });
}

void UITribeInfo::OnCovered(bool covered) {
  m_cover_count = std::max(m_cover_count + (covered ? 1 : -1), 0);
  UpdateVisible();
}

// Slides the heads-up display into the screen, or out of it.
void UITribeInfo::SetVisible(bool show) {
  if (show == m_cur_visible) return;
  m_cur_visible = show;
  std::erase(RootTweenPosList, Ref<TweenPosition>());  // forgets groups of widgets that have been destroyed
  if (RootTweenPosList.empty()) {
    Object().Show(show);
    OnTribeInfoOpened(*this, /*opened=*/show);
  } else {
    // When the display slides in, OnSlideFinished raises OnTribeInfoOpened at the end of the animation.
    if (!show) OnTribeInfoOpened(*this, /*opened=*/false);
    const bool slides_out = !show;  // each tween leads from the visible place of its group to a place off the screen
    for (const Ref<TweenPosition>& each : RootTweenPosList) each->Play(/*forward=*/slides_out);
    ListenOnce(RootTweenPosList.front()->OnEnd, &UITribeInfo::OnSlideFinished);
  }
  OnTribeInfoChange(show);
}

void UITribeInfo::OnSlideFinished() {
  if (m_cur_visible) OnTribeInfoOpened(*this, /*opened=*/true);
}
