#pragma once

#include <string>

#include "app/panels/UIGameBehavier.h"
#include "model/tribe/TribeInst.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class UIPriceItem;

// The picture of a tribe in UIFriendshipBoard. A tap shows how many friendship points the tribe has, and the rewards
// for each level of friendship.
class UIChildTribeItem : public Component {
 public:
  static inline Event<UIChildTribeItem&> OnChildTribeItemClick;

  void Create(TribeInst& tribe);
  void OnClickItem() { OnChildTribeItemClick(*this); }
  void UpdateSelectStatus(bool selected);
  float Width() const { return UISpriteBG ? static_cast<float>(UISpriteBG->Width()) : 0; }

  RecordPtr<TribeInst> MyTribe;

 private:
  Ref<Sprite> UISpriteBG, UISpriteIcon;

  std::string m_base_bg_name;

  FIELDS(UIChildTribeItem, UISpriteBG, UISpriteIcon)
  OPERATIONS(UIChildTribeItem, OnClickItem)
};

// A level of friendship with its reward, which the player can collect once.
class UIFriendshipItem : public Component {
 public:
  void Create(TribeInst& tribe, const TribePopGradeGrowthData& level);

 private:
  void Refresh();
  void OnClickGetReward();

  Ref<Sprite> UISpriteIcon;
  Ref<Label> UILabelName, UILabelGrade, UILabelFriendship;
  Ref<Grid> RewardRoot;
  Template<UIPriceItem> PrefabPriceItem;
  Ref<Button> UIBtnGetReward;
  Ref<SceneObject> TakenMark;

  RecordPtr<TribeInst> m_tribe_inst;
  int m_grade = 0;
  RowList<UIPriceItem> m_reward_obj_list;

  FIELDS(UIFriendshipItem, UISpriteIcon, UILabelName, UILabelGrade, UILabelFriendship, RewardRoot, PrefabPriceItem,
         UIBtnGetReward)
  OPTIONAL_FIELDS(UIFriendshipItem, TakenMark)
  OPERATIONS(UIFriendshipItem, OnClickGetReward)
};

// Shows the friendship points of the player's tribe, and the rewards for reaching each level.
class UIFriendshipBoard : public UIGameBehavier {
 public:
  void Refresh() override;

 private:
  void Created() override;
  void ShowChildTribeInfo(TribeInst& tribe);
  void UpdateItemPosition();

  Ref<SceneObject> ItemRoot;
  Ref<Grid> ContentRoot;
  Template<UIChildTribeItem> PrefabTribeItem;
  Template<UIFriendshipItem> PrefabTribeFriendshipItem;
  Ref<ProgressBar> UISliderFriendship;
  Ref<Label> UILabelFriendship, UILabelTribeTitle, UILabelNextTitle;

  RowList<UIChildTribeItem> m_cur_item_list;
  RowList<UIFriendshipItem> m_cur_content_list;
  RecordPtr<TribeInst> m_cur_tribe_inst;

  FIELDS(UIFriendshipBoard, ItemRoot, ContentRoot, PrefabTribeItem, PrefabTribeFriendshipItem, UISliderFriendship,
         UILabelFriendship, UILabelTribeTitle, UILabelNextTitle)
};
