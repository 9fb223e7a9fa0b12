#include "ui/social/sharing/UIShareList.h"

#include <algorithm>
#include <functional>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/SocialOpeners.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/ui/DisplayText.h"
#include "ui/social/sharing/ShareTexts.h"

COMPONENT(UIShareItem)
COMPONENT(UIShareList)

// Opens a list of what players have shared. ShareType::IslandExplorer lists requests for help in battles,
// ShareType::None lists achievements, and other types list requests for goods.
UIShareList* UIManager::ShowUIShareList(ShareType type) {
  std::string_view template_name;
  if (type == ShareType::IslandExplorer) template_name = "UIShareListExplorer";
  if (type == ShareType::None) template_name = "UIShareListNews";
  return Replace<UIShareList>(Opening{.Template = template_name});
}

// Lists what other tribes share: requests for help of one type, or achievements.
void UIShareList::Start() {
  UIGameBehavier::Start();
  const bool lists_achievements = MyType == ShareType::None;  // a list without a type shows achievements
  if (lists_achievements) {
    m_kinds = {ShareType::VIP, ShareType::NewHorse, ShareType::EquipEvolution};
  } else {
    m_kinds = {MyType};
  }
  Listen(SocialMessages::OnTryFinishShareInstData, &UIShareList::OnTryFinishShareInstData);
  Listen(SocialMessages::OnGetShareInstListData, [this](ShareType received_kind) {
    const bool belongs_here = std::ranges::count(m_kinds, received_kind) > 0;
    if (belongs_here) ShowShares();
  });
  Listen(RecordEvents::OnGetShareInstData, [this](const ShareInst& share) {
    if (share.MyState() != ShareState::Running) RemoveRow(share.ID);
  });
  RequestOutdatedKinds();
}

// Requests the kinds of shares that the server has not sent in the last 30 seconds.
void UIShareList::RequestOutdatedKinds() {
  bool has_recent_kind = false;
  for (const ShareType kind : m_kinds) {
    if (SocialMessages::CheckWorldShareListValid(kind)) {
      has_recent_kind = true;
    } else {
      SocialMessages::SubmitGetWorldShareInstList(kind);
    }
  }
  if (has_recent_kind) ShowShares();  // does not wait for the requested kinds
}

// Fills the list with requests for help, or with achievements. Leaves out those whose time is over, and requests that a
// player has already fulfilled.
void UIShareList::ShowShares() {
  std::vector<ShareInst*> shares;
  for (const ShareType kind : m_kinds) {
    const std::vector<ShareInst*> of_kind = SocialMessages::GetWorldShareInstList(kind);
    shares.insert(shares.end(), of_kind.begin(), of_kind.end());
  }
  std::erase_if(shares, [](ShareInst* share) {
    return !share->CheckShareAvailible() || share->MyState() != ShareState::Running;
  });
  const bool lists_achievements = MyType == ShareType::None;  // a list without a type shows achievements
  if (lists_achievements) std::ranges::stable_sort(shares, std::greater(), &ShareInst::CreateTimeOA);  // latest first
  m_item_list.Rebuild(PrefabItem, ItemRoot, shares, [this](UIShareItem& row, ShareInst* share) {
    row.Object().SetName(FormatText("Share{0}", m_item_list.size() - 1));  // the list already contains this row
    row.Create(*share);
  });
  SetShown(EmptyListTip, m_item_list.empty());
}

// Called when the server has answered the player's offer to help. Another player may have been faster.
void UIShareList::OnTryFinishShareInstData(int share_inst_id, bool ret) {
  ret ? RemoveRow(share_inst_id) : Warn("Social.HelpTooLate");
}

void UIShareList::RemoveRow(int share_inst_id) {
  UIShareItem* row = m_item_list.Find([=](const UIShareItem& each) { return each.MyInst->ID == share_inst_id; });
  if (!row) return;
  m_item_list.Remove(*row);
  RowRoot(ItemRoot).Arrange();
  SetShown(EmptyListTip, m_item_list.empty());
}

// --- a row ---

// Shows what another tribe shares: an achievement or a request for help.
void UIShareItem::Create(ShareInst& inst) {
  MyInst = &inst;
  ShowInfo();
  ShowChips(UIRewardList, inst.Rewards().value_or(ProductStacks()));
  const auto update_goods = [this] {
    FillWidgets(UIProductList, MyInst->Products(),
                [](UIPriceItem& chip, const ProductStack& stack) { chip.CreateCost(stack, CostText::WithStock); });
  };
  update_goods();
  // The widgets show the player's stock, which shrinks when he sends goods to another tribe.
  Listen(SocialMessages::OnTryFinishShareInstData, update_goods);
  UpdateStatus();
}

// Shows the text and the picture. Only requests for help have a button for helping.
void UIShareItem::ShowInfo() {
  const ShareInst& share = *MyInst;
  const ShareText text = DescribeShare(share);
  const bool is_battle = share.MyType() == ShareType::IslandExplorer;
  const bool asks_for_help = is_battle || share.MyType() == ShareType::PortCarrier;
  // The text is empty if the client's tables do not contain what the share is about.
  const bool is_known = !text.Info.empty();
  SetText(UILabelTitle, DisplayName(share.TribeName));
  SetText(UILabelTime, Common::GetTimeStringFromNow(share.CreateTime()));
  SetText(UILabelInfo, text.Info);
  if (is_battle) SetText(UILabelTaskName, text.Name);
  const bool has_grade = is_battle || share.MyType() == ShareType::VIP;
  if (has_grade) SetText(UILabelGrade, share.Grade);
  SetShown(UIBtnHelp, is_known && asks_for_help);
  if (!UISpriteIcon || text.Icon.empty()) return;
  UISpriteIcon->SetAtlas(text.Atlas);
  UISpriteIcon->SetSprite(text.Icon);
}

// Shows how long the request for help is still open. After that time, hides the button for helping.
void UIShareItem::UpdateStatus() {
  const bool has_expired = MyInst->RemainTime() <= 0;
  SetShown(UISpriteFinished, MyInst->MyState() == ShareState::Finished);
  SetShown(UILabelExpireTime, !has_expired);
  SetText(UILabelTips, has_expired ? Texts::Get("AlreadyExpired") : "");
  if (has_expired) return SetShown(UIBtnHelp, false);
  m_countdown.Start(
      *this, [this] { return MyInst->RemainTime(); }, [this](int seconds) { ShowTime(UILabelExpireTime, seconds); },
      [this] { UpdateStatus(); });
}

// If the request asks for help in a battle, shows the enemy. Otherwise delivers the goods that the request asks for.
void UIShareItem::OnClickHelp() {
  if (MyInst->MyType() == ShareType::IslandExplorer) {
    UIManager::ShowShareTribeInfo(*MyInst);
  } else {
    OnConfirmCarriorDlg(true);
  }
}

// Delivers the goods that another player has asked for in this request. If the player lacks some of them, he can pay
// diamonds instead.
void UIShareItem::OnConfirmCarriorDlg(bool confirm) {
  if (!confirm) return;
  PayOrOfferDiamonds(*this, MyInst->Products(), [this](PayWith pay_with) {
    SocialMessages::SubmitTryFinishShareInst(MyInst->ID, pay_with == PayWith::GoodsAndDiamonds);
  });
}
