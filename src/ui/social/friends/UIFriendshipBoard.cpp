#include "ui/social/friends/UIFriendshipBoard.h"

#include "app/openers/SocialOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/TribeRows.h"
#include "model/account/AccountInfo.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/base/Texts.h"
#include "ui/common/Portraits.h"
#include "ui/social/Social.h"

COMPONENT(UIChildTribeItem)
COMPONENT(UIFriendshipItem)
COMPONENT(UIFriendshipBoard)

namespace {

const std::string& NameOfLevel(int grade) { return Texts::Get("PopGrade" + std::to_string(grade)); }

}  // namespace

void UIManager::ShowFriendshipBoard() { Replace<UIFriendshipBoard>(); }

void UIFriendshipBoard::Created() {
  UIGameBehavier::Created();
  Listen(UIChildTribeItem::OnChildTribeItemClick, [this](UIChildTribeItem& item) {
    ShowChildTribeInfo(*item.MyTribe);
    UpdateItemPosition();
  });
}

// The panel can list several tribes, and shows the friendship points and rewards of the selected one. At present, it
// lists only the player's own tribe, which is selected here.
void UIFriendshipBoard::Refresh() {
  UIGameBehavier::Refresh();
  ShowMask();  // darkens the screen behind this panel
  m_cur_item_list.Clear();
  TribeInst* own = AccountInfo::MyTribe();
  UIChildTribeItem* item = own ? m_cur_item_list.Add(PrefabTribeItem, ItemRoot) : nullptr;
  if (!item) return;
  item->Create(*own);
  item->OnClickItem();
}

// Shows the tribe's progress to the next level of friendship, and a list of all levels, the highest first.
void UIFriendshipBoard::ShowChildTribeInfo(TribeInst& tribe) {
  constexpr int TopLevel = 4;
  if (m_cur_tribe_inst == &tribe) return;
  m_cur_tribe_inst = &tribe;

  const int level_now = tribe.PopGrade;
  const TribePopGradeGrowthData* next = tribe.GetPopGradeGrowthData(level_now + 1);  // null at the highest level
  SetText(UILabelTribeTitle, DisplayName(tribe.Name) + Texts::Get("Friendship"));
  SetText(UILabelFriendship, std::to_string(tribe.Friendship) + (next ? FormatText("/{0}", next->Friendship) : ""));
  SetValue(UISliderFriendship, next ? Fraction(tribe.Friendship, next->Friendship) : 1);
  SetText(UILabelNextTitle, next ? NameOfLevel(next->Grade) : "");

  std::vector<const TribePopGradeGrowthData*> levels;
  for (int grade = TopLevel; grade > 0; --grade) {
    if (const TribePopGradeGrowthData* level = tribe.GetPopGradeGrowthData(grade)) levels.push_back(level);
  }
  m_cur_content_list.Rebuild(PrefabTribeFriendshipItem, ContentRoot, levels,
                             [&tribe](UIFriendshipItem& row, const auto* level) { row.Create(tribe, *level); });
}

// Puts the pictures of the tribes side by side. The selected one is larger.
void UIFriendshipBoard::UpdateItemPosition() {
  float x = 0;
  for (const Ref<UIChildTribeItem>& item : m_cur_item_list) {
    item->UpdateSelectStatus(item->MyTribe->ID == m_cur_tribe_inst->ID);
    item->Object().Position = {x, 0, 0};
    x += item->Width();
  }
}

// --- the picture of a tribe ---

void UIChildTribeItem::Create(TribeInst& tribe) {
  MyTribe = &tribe;
  if (UISpriteBG) m_base_bg_name = UISpriteBG->SpriteName();
  ShowChief(UISpriteIcon, tribe);
}

void UIChildTribeItem::UpdateSelectStatus(bool selected) {
  const float size = selected ? 1.2f : 1;
  SetSprite(UISpriteBG, m_base_bg_name + (selected ? "On" : ""));
  if (UISpriteIcon) UISpriteIcon->Object().Scale = {size, size, 1};
}

// --- a level ---

// Shows a level of friendship, the friendship points that it needs, and its rewards. If it is the tribe's present level
// (PopGrade), the rewards are highlighted.
void UIFriendshipItem::Create(TribeInst& tribe, const TribePopGradeGrowthData& level) {
  m_tribe_inst = &tribe;
  m_grade = level.Grade;
  ShowChief(UISpriteIcon, tribe);
  SetText(UILabelName, NameOfLevel(level.Grade));
  SetText(UILabelGrade, level.Grade);
  SetText(UILabelFriendship, level.Friendship);
  m_reward_obj_list.Rebuild(PrefabPriceItem, RewardRoot, level.Rewards(), [&](UIPriceItem& chip, const auto& stack) {
    chip.Create(stack, {.ShowName = true});
    SetSprite(chip.UISpriteBG, level.Grade == tribe.PopGrade ? "BGItemFriendshipOn" : "BGItemFriendship");
  });
  Refresh();
  Listen(TribeInst::OnTribeInstGetPopGradeRewards, [this] { Refresh(); });
}

// Shows a button if the reward can be collected, or a mark if it has been collected.
void UIFriendshipItem::Refresh() {
  const bool can_collect = m_tribe_inst->CanGetPopGradeReward(m_grade);
  SetShown(UIBtnGetReward, can_collect);
  SetShown(TakenMark, !can_collect && m_tribe_inst->PopGrade >= m_grade);
}

void UIFriendshipItem::OnClickGetReward() {
  if (!CanSend() || m_tribe_inst->GetPopGradeRewards(m_grade).empty()) return;
  BuildingMessages::SubmitGetPopGradeRewards(m_tribe_inst->ID, m_grade);
}
