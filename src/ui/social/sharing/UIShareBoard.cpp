/*
 * Builds one tab per table row and swaps the list below the tabs. A click on a tab creates its
 * list and raises OnUIPromotionBtnClick with the list's root object. The board listens to this
 * event, destroys the previous list, adopts the new one and updates the look of the tabs.
 */
#include "ui/social/sharing/UIShareBoard.h"

#include <algorithm>

#include "app/network/CommonNetwork.h"
#include "app/openers/SocialOpeners.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/social/Social.h"
#include "ui/social/sharing/UIShareList.h"

COMPONENT(UIBtnShareTab)
COMPONENT(UIShareBoard)

void UIBtnShareTab::Create(const PromotionData* pdata, SceneObject* content_root, ShareType stype) {
  MyType = stype;
  SetSprite(UISpriteIcon, stype == ShareType::PortCarrier ? "TaskHelpMe" : "TaskHelpExplorer");
  // Calls the base class's overload with two parameters, which the using-declaration in the class
  // keeps visible next to this one.
  Create(pdata, content_root);
}

void UIBtnShareTab::Subscribe() {
  RecountOn(SocialMessages::OnGetShareInstListData, SocialMessages::OnTryFinishShareInstData);
  // The badge only counts open requests for help, and another player may have fulfilled one.
  Listen(RecordEvents::OnGetShareInstData, [this] { UpdateTotalNums(); });
}

int UIBtnShareTab::Count() {
  const auto is_running = [](const ShareInst* share) { return share->MyState() == ShareState::Running; };
  return static_cast<int>(std::ranges::count_if(SocialMessages::GetWorldShareInstList(MyType), is_running));
}

void UIBtnShareTab::OnClickIcon() {
  // If no list opens, the event is not raised, so the board keeps its current list and selection.
  if (UIShareList* list = UIManager::ShowUIShareList(MyType)) OnUIPromotionBtnClick(*this, &list->Object());
}

void UIBtnShareTab::UpdateSelection(bool selected) {
  IsSelected = selected;
  ShowTab(Object(), selected, TabLook::Receding);
}

// Creates a tab for each row of type Share in LocalPromotionData.xml, and opens the first.
void UIShareBoard::Start() {
  ShowMask();
  UIGameBehavier::Start();
  if (!SwitchBtnRoot) return;
  for (const PromotionData& row : DataBank().GetPromotionListByType(PromotionType::Share)) {
    const SceneObject* tab =
        CreateFrom(CommonNetwork::LoadResource(ResourceType::Button, row.Icon), &SwitchBtnRoot->Object());
    // A row yields no tab if its template is missing or has no UIPromotionBtn.
    UIPromotionBtn* btn = tab ? tab->Get<UIPromotionBtn>() : nullptr;
    if (!btn) continue;
    btn->Create(&row, ContextRoot.Get());
    Listen(btn->OnUIPromotionBtnClick, &UIShareBoard::OnUIPromotionBtnClick);
    m_btn_list.push_back(btn);
  }
  SwitchBtnRoot->Reposition();
  // Opens the first tab only after the loop, because the click handler goes through m_btn_list and
  // has to reach the tabs after the first one too.
  if (!m_btn_list.empty()) m_btn_list.front()->OnClickIcon();
}

// Puts the list of the chosen tab onto the panel, in place of the previous list.
void UIShareBoard::OnUIPromotionBtnClick(UIPromotionBtn& btn, SceneObject* content) {
  // Without this check, the next line would destroy the very list that is to be shown.
  if (content == m_cur_content.Get()) return;
  if (m_cur_content) m_cur_content->Destroy();
  m_cur_content = content;
  if (content && ContextRoot) content->SetParent(ContextRoot.Get());
  if (UIGameBehavier* list = content ? content->Get<UIGameBehavier>() : nullptr) list->ParentUIObj = this;
  for (const Ref<UIPromotionBtn>& each : m_btn_list) each->UpdateSelection(each.Get() == &btn);
}
