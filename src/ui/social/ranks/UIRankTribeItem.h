#pragma once

#include <vector>

#include "platform/ui/Ui.h"
#include "ui/social/Social.h"

class TribeInst;
class UIAvatarItem;
class UIBtnAddFriend;
struct TribeRankInfo;
struct TribeRankType;

// A tribe in a ranking or among the opponents in the arena. The player can visit or challenge it.
class UIRankTribeItem : public Component {
 public:
  void Create(int tribe_inst_id);           // stays empty if the client has no record of the tribe
  void Create(const TribeRankInfo& entry);  // takes name, grade and rank from the entry
  void UpdateComment1(TribeRankType kind);  // shows the score in that ranking, taken from the tribe's record
  void UpdateComment2(TribeRankType kind, const TribeRankInfo& entry);  // shows the score in the entry

  void ShowRank(int rank);
  int TribeInstID() const { return m_tribe_inst_id; }
  int MyRank = 0;
  int TotalPoint = 0;  // the battle points of the warriors that fight for the tribe in the arena
  Ref<Button> UIBtnVisit, UIBtnPK;
  Ref<Label> UILabelRank;

 private:
  void Created() override;
  bool IsOwn() const;
  void ShowTribe(const std::string& name, int grade, int star, int rank);
  void UpdateInfo(const TribeInst& tribe);
  void ShowLineUp(const TribeInst& tribe);
  void OnUpdateRemainCD();
  void OnClickPK();
  void OnClickVisit() { m_visit.Begin(m_tribe_inst_id); }

  Ref<Sprite> UISpriteBG, UISpriteIcon, UISpriteMedal;
  Ref<Label> UILabelName, UILabelGrade, UILabelStar, UILabelPoint, CommentTitle, CommentLabel, UILabelPKTips;
  std::vector<Ref<UIAvatarItem>> WarriorItemList;
  Ref<UIBtnAddFriend> UIBtnFriends;

  int m_tribe_inst_id = 0;
  TimedCall m_cool_down;
  TribeFetch m_fetch;
  TribeVisit m_visit;

  FIELDS(UIRankTribeItem, UILabelRank, UILabelName)
  OPTIONAL_FIELDS(UIRankTribeItem, UISpriteBG, UISpriteIcon, UILabelGrade, UILabelStar, UILabelPoint, CommentTitle,
                  CommentLabel, UILabelPKTips, WarriorItemList, UIBtnVisit, UIBtnPK, UIBtnFriends, UISpriteMedal)
  OPERATIONS(UIRankTribeItem, OnClickPK, OnClickVisit)
};
