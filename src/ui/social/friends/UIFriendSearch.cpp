#include "ui/social/friends/UIFriendSearch.h"

#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/SocialMessages.h"
#include "platform/base/Texts.h"

COMPONENT(UISearchItem)
COMPONENT(UIFriendSearch)

// Shows a tribe that the search has found.
void UISearchItem::Create(const TribeInst& tribe) {
  m_tribe_inst_id = tribe.ID;
  ShowTribe(tribe);
  ArrangeForSearch();
}

// Gives the row the width of a search result, and moves the name and the visit button.
void UISearchItem::ArrangeForSearch() {
  const auto width = static_cast<float>(ItemWeight);  // despite its name, the width of the row
  if (Sprite* background = Get<Sprite>()) background->SetWidth(width);
  for (const Ref<SceneObject>& each : NeedDisappearObjects) SetShown(each, false);
  if (LabelName) {
    LabelName->SetFontSize(32);
    LabelName->Object().Position = NameLabelPos;
  }
  if (!BtnVisit) return;
  BtnVisit->Object().Position = VisitBtnPos;
  ReplaceListeners(BtnVisit->OnClick, &UISearchItem::OnClickVisit);
}

// Whenever the server sends the result of a search, lists the tribes in it.
void UIFriendSearch::Start() {
  SetShown(EmptyListTip, false);
  Listen(SocialMessages::OnSearchTribeInstsByNameData, [this](const std::vector<TribeInst*>& tribes) {
    SetShown(SearchHint, false);
    SetShown(EmptyListTip, tribes.empty());
    m_cur_search_items.Rebuild(PrefabSearchItem, SearchItemRoot, tribes,
                               [](UISearchItem& row, const TribeInst* tribe) { row.Create(*tribe); });
    if (ScrollView* view = SearchItemRoot ? SearchItemRoot->GetAbove<ScrollView>() : nullptr) view->Reset();
  });
}

// Starts a search for the name in the text field. If the name is too short, the text field says so.
void UIFriendSearch::BtnSearch() {
  constexpr std::size_t MinLength = 2;
  constexpr int MostTribes = 10;
  if (!InputName) return;
  const std::string name(Trim(InputName->Value()));
  if (Utf16Length(name) < MinLength) {
    InputName->SetValue("");
    return InputName->SetDefaultText(FormatText(Texts::Get("NeedInputMore"), MinLength));
  }
  SocialMessages::SubmitSearchTribeInstsByName(/*fullname=*/false, name, MostTribes);
}
