#include "ui/avatars/heroes/UIMyHeroInfo.h"

#include "app/Common.h"
#include "app/login/UIOption.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/InputDlg.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/common/UIPromotionBtn.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(UIMyHeroInfo)

namespace {

// Returns the highest grade that the main building can reach while the tribe has the given grade.
int HomeGradeAllowedAt(int tribe_grade) {
  int highest = 1;
  for (const auto& [grade, row] : DataBank().GetBuildingGradeGrowthDataDB(CommonManager::HomeProtoID)) {
    if (row.HomeGrade <= tribe_grade) highest = std::max(highest, grade);
  }
  return highest;
}

}  // namespace

UIGameBehavier* UIManager::ShowUIMyHero() { return Show<UIMyHeroInfo>(); }

void UIMyHeroInfo::Created() {
  UIGameBehavier::Created();
  Listen(TribeInst::OnTribeNameChange, &UIMyHeroInfo::UpdateStatus);
  Listen(RecordEvents::OnGetTribeInstData, &UIMyHeroInfo::UpdateStatus);
  UpdateStatus();
}

void UIMyHeroInfo::Start() {
  ShowMask();
  UIGameBehavier::Start();
}

void UIMyHeroInfo::Destroyed() {
  UIGameBehavier::Destroyed();
  if (m_ui_option) m_ui_option->CloseUI();
}

// While the game waits for a server, a sign covers the screen. Raises the buttons for leaving the game above this sign,
// so that the player can still use them.
void UIMyHeroInfo::Step(float) {
  constexpr int OverTheWaitingSign = 910;
  const bool is_raised = CommonNetwork::IsConnectingShown() && !m_ui_option;  // the buttons must not cover the options
  for (const Ref<Panel>& each : WaysOut) {
    if (each) each->SetDepth(is_raised ? OverTheWaitingSign : 0);
  }
}

// Shows the chief and the numbers that describe the tribe. The button for a new name disappears when the player has
// used up all allowed changes.
void UIMyHeroInfo::UpdateStatus() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  if (MyAvatarItem) MyAvatarItem->Create(/*owner=*/nullptr, /*owner_ui=*/this, tribe->MasterAvatarInst());
  if (UIBtnVipIcon) UIBtnVipIcon->Initial(tribe);
  SetText(UILabelHomeGrade, HomeGradeAllowedAt(tribe->Grade));
  SetText(UILabelWarriorGrade, tribe->MaxWarriorGrade());
  SetText(UILabelRank, tribe->CurRank);
  SetText(UILabelPower, tribe->Power);
  SetSprite(UISpriteIconPower, "Power");
  SetText(UILabelPoint, tribe->TotalBattlePoint());
  SetText(UILabelStar, tribe->Star);
  SetShown(UIBtnChangeName, tribe->ChangeNameCount < TribeInst::MaxNameChanges);
}

void UIMyHeroInfo::OnClickOption() { m_ui_option = UIManager::Show<UIOption>(); }

// Hides the profile while the dialog for the new name is open.
void UIMyHeroInfo::OnClickChangeName() {
  InputDlg* dialog = Common::CheckCurrentMyTribe() ? UIManager::ShowChangeTribeName(SuggestedName::Current) : nullptr;
  if (!dialog) return;
  Object().Show(false);
  Listen(dialog->OnDlgClosed, [this] { Object().Show(true); });
}

void UIMyHeroInfo::OnClickReturnLogin() {
  CloseUI();
  if (CommonNetwork::Instance) CommonNetwork::Instance->ReturnToLogin();
}

void UIMyHeroInfo::OnClickQuit() { Common::QuitApplication(); }
