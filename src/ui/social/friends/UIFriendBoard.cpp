#include "ui/social/friends/UIFriendBoard.h"

#include "app/widgets/Looks.h"
#include "model/account/AccountInfo.h"
#include "ui/social/Social.h"
#include "ui/social/SocialButtons.h"
#include "ui/social/friends/UIFriendSearch.h"
#include "ui/social/friends/UIFriendsList.h"
#include "ui/social/friends/UISNSShareList.h"

COMPONENT(UIFriendBoard)

void UIFriendBoard::Start() {
  for (const Ref<UIBtnFriendType>& tab : BtnList) tab->Initial(AccountInfo::MyTribe());
  const auto first = static_cast<std::size_t>(CurShowIndex);
  if (first < BtnList.size()) DoClickBtn(BtnList[first].Get());
}

void UIFriendBoard::OnClickBtnType() { DoClickBtn(Button::Current()->GetAbove<UIBtnFriendType>()); }

void UIFriendBoard::OnClickSearchTab() { DoClickBtn(nullptr); }

// Shows the page of a tab, or the search if `tab` is null.
void UIFriendBoard::DoClickBtn(UIBtnFriendType* tab) {
  if (tab) tab->UpdateTotalNums();
  for (const Ref<UIBtnFriendType>& each : BtnList) each->UpdateSelection(each.Get() == tab);
  const bool is_for_search = tab == nullptr;
  if (SearchTab) ShowTab(*SearchTab, is_for_search, TabLook::Receding);  // smaller and darker if it is not selected
  SetShown(SearchPage, is_for_search);

  // FriendListType::SNS stands for tribes that the server suggests to the player.
  const bool is_for_suggestions = tab && tab->MyType == FriendListType::SNS;
  SetShown(UISNSShareItemList, is_for_suggestions);
  if (is_for_suggestions && UISNSShareItemList) UISNSShareItemList->Create();

  for (const Ref<UIFriendsList>& list : UIFriendItemList) {
    const bool is_chosen = tab && list->MyType == tab->MyType;
    SetShown(list, is_chosen);
    if (is_chosen) list->Create();
  }
}
