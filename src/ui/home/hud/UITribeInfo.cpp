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

// A number that changes pulses once.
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

void UITribeInfo::Created() {
  Instance = this;
  for (const Ref<TweenPosition>& each : RootTweenPosList) {
    if (each) each->Stop();
  }
  ListenToTribe();
  ListenToCovers();
  SetShown(UIBtnBoardcast, false);
  Listen(LoginMessages::OnGetBoardCastMsg, [this](const std::vector<BoardCastItemInfo>& messages, bool only_notify) {
    SetShown(UIBtnBoardcast, only_notify || !messages.empty());
  });
}

void UITribeInfo::Start() {
  LoginMessages::SubmitGetBoardCastMsgList(0, true);
  if (MoreRoot) Opened::AddMenu(*MoreRoot, [this] { Unfold(false); });
}

void UITribeInfo::Step(float) {
  const TribeInst* tribe = Tribe();
  if (tribe && m_return_diamonds != tribe->ReturnDiamonds) UpdateReturnDiamonds(*tribe);  // no event tells of them
}

TribeInst* UITribeInfo::Tribe() const { return TribeInfo::GetInst(TribeID); }
bool UITribeInfo::IsPlayerTribe() const { return TribeID == AccountInfo::TribeInstID; }

// --- binding ---

void UITribeInfo::Initial(int tribe_id, Common::GameState game_state) {
  TribeID = tribe_id;
  TribeInst* tribe = Tribe();
  if (!tribe) return;
  UpdateValues();
  UpdateRankReward();
  BindMenus();
  BindButtons(*tribe);
  BindMissions();
  if (const TribeInst* own = AccountInfo::MyTribe(); own && own->CheckDevelopUnlocked()) ShowBtnDevelop();
  if (IsPlayerTribe()) m_last_battle_point = tribe->TotalBattlePoint();
  ChangeGameState(game_state);
}

void UITribeInfo::BindMenus() {
  for (const Ref<UIBtnCorner>& menu : {UIBtnHomeTop, UIBtnHomeCorner, UIBtnHomeCornerDevelop}) {
    if (!menu) continue;
    menu->Initial();
    if (menu != UIBtnHomeTop) SetShown(menu, IsPlayerTribe());
    for (const Ref<SceneObject>& root : menu->RootList) SetShown(root, IsPlayerTribe());
  }
}

void UITribeInfo::BindButtons(TribeInst& tribe) {
  constexpr float TwoWeeks = 14 * 24 * 3600;
  for (const Ref<SceneObject>& each : OwnTribeObjList) SetShown(each, IsPlayerTribe());
  for (const Ref<UIPromotionBtn>& each : TribeBtnList) {
    if (each) each->Initial(&tribe);
  }
  if (UIBtnTribeName) UIBtnTribeName->SetOn(Common::CheckCurrentMyTribe() && !Common::IsChannelVersion());
  SetShown(BtnVisited, !IsPlayerTribe());
  SetShown(UIBtnPlusDiamond, IsPlayerTribe() && Common::Instance->EnablePaymentState());
  if (!UIBtnSevenDays) return;
  UIBtnSevenDays->Initial(&tribe);
  SetShown(UIBtnSevenDays, IsPlayerTribe() && CommonManager::CompareDateTime(tribe.CreateTime()) < TwoWeeks);
}

void UITribeInfo::BindMissions() {
  if (UIMissionStoryRoot) UIMissionStoryRoot->Initial();
  if (!UIAceMissionRoot || !IsPlayerTribe()) return;
  UIAceMissionRoot->ResetScroll();
  UIAceMissionRoot->Initial();
}

void UITribeInfo::ChangeGameState(Common::GameState game_state) {
  if (std::exchange(m_curgamestate, game_state) == game_state) return;
  SetShown(UIBtnBackToHome, game_state == Common::GameState::Map);
  SetShown(UIBtnMap, game_state == Common::GameState::Home);
  Unfold(false);
  if (game_state == Common::GameState::Map && !IsPlayerTribe()) Initial(AccountInfo::TribeInstID, game_state);
  if (UIAceMissionRoot) UIAceMissionRoot->ResetScroll();
}

// --- values ---

void UITribeInfo::ListenToTribe() {
  const auto follow = [this](auto&... events) {
    const auto update = [this](const TribeInst& tribe) {
      if (tribe.ID == TribeID) UpdateValues();
    };
    (Listen(events, update), ...);
  };
  follow(RecordEvents::OnGetTribeInstData, StoreMessages::OnRefreshTribePowerData,
         StoreMessages::OnBuyPowerByDiamondsData, TribeInfo::OnDataInstUpdate, TribeInst::OnTribeInstAddExp,
         TribeInst::OnTribeInstUpgrade, TribeInst::OnTribeNameChange);

  const auto count_goods = [this](int tribe_id) {
    if (tribe_id == TribeID) UpdateResources();
  };
  Listen(TribeInfo::OnTribeMoneyChange, count_goods);
  Listen(TribeInfo::OnTribeWoodsChange, count_goods);
  Listen(TribeInfo::OnTribeDiamondAdd, count_goods);
  Listen(TribeInfo::OnTribeDiamondUse, count_goods);
  Listen(BuildingMessages::OnGetStorageInstData, [count_goods](StorageInst& stack) { count_goods(stack.TribeInstID); });

  Listen(BattleMessages::OnGetRankRewardData, &UITribeInfo::UpdateRankReward);
  Listen(BattleMessages::OnGetRankByTribeData, &UITribeInfo::UpdateRankReward);  // which the home asks for
  Listen(CommonManager::OnNewDay, &UITribeInfo::UpdateRankReward);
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

void UITribeInfo::UpdateReturnDiamonds(const TribeInst& tribe) {
  m_return_diamonds = tribe.ReturnDiamonds;
  if (!UILabelReturnDiamonds) return;
  SetShown(UILabelReturnDiamonds, tribe.ReturnDiamonds > 0);
  UILabelReturnDiamonds->SetText(tribe.ReturnDiamonds);
  const bool is_due = tribe.ReturnDiamonds > 0 && tribe.Grade >= ReturnGrade;
  if (is_due && !m_effect_hightlight) {
    m_effect_hightlight = EffectManager::CreateEffect(PrefabEffectHighlight, &UILabelReturnDiamonds->Object());
  } else if (!is_due && m_effect_hightlight) {
    std::exchange(m_effect_hightlight, {})->RemoveEffect();
  }
}

void UITribeInfo::UpdateRankReward() {
  const TribeInst* own = AccountInfo::MyTribe();
  if (UINumsRank && own) UINumsRank->UpdateNums(own->CanGetRankReward());
}

void UITribeInfo::TryShowPopBattlePoint() {
  const TribeInst* own = AccountInfo::MyTribe();
  const int points = own ? own->TotalBattlePoint() : m_last_battle_point;
  if (points != m_last_battle_point) UIManager::ShowPopBattlePoint(points, std::exchange(m_last_battle_point, points));
}

// --- showing and hiding ---

void UITribeInfo::ListenToCovers() {
  Listen(UITaskBoard::OnTaskBoardChangeMode,
         [this](UITaskBoard&, bool boat_mode) { SetShown(UIBtnBackToHome, !boat_mode); });
  Listen(UIBaseMask::OnMaskOpened, &UITribeInfo::Cover);
  Listen(MineEggBlock::OnMineEggBlockBombing, &UITribeInfo::Cover);
  Listen(UIFogBoard::OnFogFilled, [this](UIFogBoard&, bool filled) {
    m_fog_filled = filled;
    UpdateVisible();
  });
}

void UITribeInfo::Cover(bool covered) {
  m_invisible_count = std::max(m_invisible_count + (covered ? 1 : -1), 0);
  UpdateVisible();
}

void UITribeInfo::SetVisible(bool show) {
  if (std::exchange(m_cur_visible, show) == show) return;
  std::erase(RootTweenPosList, Ref<TweenPosition>());
  if (RootTweenPosList.empty()) {
    Object().Show(show);
    OnTribeInfoOpened(*this, show);
  } else {
    if (!show) OnTribeInfoOpened(*this, false);
    for (const Ref<TweenPosition>& each : RootTweenPosList) each->Play(!show);
    ListenOnce(RootTweenPosList.front()->OnEnd, &UITribeInfo::OnSlideFinished);
  }
  OnTribeInfoChange(show);
}

void UITribeInfo::OnSlideFinished() {
  if (m_cur_visible) OnTribeInfoOpened(*this, true);
}
