#include "ui/social/sharing/UIHelpMeBoard.h"

#include "app/openers/SocialOpeners.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UIPriceItem.h"
#include "model/account/AccountInfo.h"
#include "model/social/FriendInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "platform/ui/DisplayText.h"
#include "ui/home/hud/UITribeInfo.h"

COMPONENT(UIHelpMeItem)
COMPONENT(UIHelpMeBoard)
COMPONENT(UIBtnHelpMeType)

void UIManager::ShowHelpMeBoard() {
  ClearUIs();
  Add<UIHelpMeBoard>();
}

void UIHelpMeBoard::Start() {
  UIGameBehavier::Start();
  ShowMask();
  SetShown(MyBoxItem, false);
}

// --- a box ---

void UIHelpMeItem::Created() {
  Listen(BoxInst::OnFinishHelpMeBoxData, [this] { UpdateStatus(); });
}

void UIHelpMeItem::Create(BoxInst& box_inst) {
  MyInst = &box_inst;
  UpdateStatus();
}

// Shows who asks for help, the goods that are needed, and the reward.
void UIHelpMeItem::UpdateStatus() {
  if (!MyInst) return;
  const bool needs_help = MyInst->MyState() == BoxState::HelpMe;
  const bool is_cargo = MyInst->MyType() == BoxType::PortCarrier;
  const bool is_battle = MyInst->MyType() == BoxType::IslandExplorer;
  SetShown(UIBtnDoTrade, needs_help && is_cargo);
  SetShown(UIBtnGoBattle, needs_help && is_battle);
  SetShown(UISpriteFinished, !needs_help);
  SetSprite(UISpriteIcon, is_cargo ? "IconTrade" : "IconBattle");

  const TribeInst* own = AccountInfo::MyTribe();
  if (const FriendInst* asker = own ? own->GetFriendInst(MyInst->TribeInstID) : nullptr) {
    SetText(UILabelName, DisplayName(asker->TheName));
  }
  FillWidgets(ProductList, is_cargo ? MyInst->Products() : ProductStacks(), [](UIPriceItem& chip, const auto& stack) {
    chip.CreateCost(stack, CostText::WithStock);
    chip.SetEnableCollider(false);
  });
  ShowChips(RewardList, MyInst->Prices().value_or(ProductStacks()));
  for (const Ref<UIPriceItem>& chip : RewardList) chip->SetEnableCollider(false);  // the icons do not react to taps
}

// Delivers the goods for which the friend has asked. If the player has too few of them, he can pay diamonds instead of
// the missing goods.
void UIHelpMeItem::OnClickDoTrade() {
  if (!MyInst) return;
  PayOrOfferDiamonds(*this, MyInst->Products(), [this](PayWith pay_with) {
    TaskMessages::SubmitGoPortEvent(AccountInfo::TribeInstID, MyInst->BindInstID, MyInst->ID, pay_with);
  });
}

// --- buttons ---

void UIBtnHelpMeType::Subscribe() {
  Listen(UIHelpMeBoard::OnBoxTypeChanged, [this](UIHelpMeBoard&, BoxType box_type) {
    UpdateSelection(box_type == MyType);
    RefleshRedDot(0);
  });
}

void UIBtnHelpMeType::RefleshRedDot(int list_count) {
  m_list_count = list_count;
  UpdateTotalNums();
}

// The button in the main display that leads to the requests for help. It stores its icon in the display's field
// UIButtonFriend, so that the guide hand can point at it.
class UIBtnHelpMe : public UIPromotionBtn {
  void Created() override {
    UIPromotionBtn::Created();
    if (UITribeInfo* display = GetAbove<UITribeInfo>()) display->UIButtonFriend = UIBtnIcon;
  }
};
COMPONENT(UIBtnHelpMe)
