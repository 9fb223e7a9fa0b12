#include "ui/social/ranks/UIRankTribeItem.h"

#include "app/network/CommonNetwork.h"
#include "app/openers/ArenaOpeners.h"
#include "app/panels/UIGameBehavier.h"
#include "app/widgets/Looks.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/ui/Lists.h"
#include "ui/battle/arena/UIChallengeBoard.h"
#include "ui/battle/prepare/Formations.h"
#include "ui/common/Portraits.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/social/SocialButtons.h"

COMPONENT(UIRankTribeItem)

// Keeps the tribe's warriors and the challenge button up to date.
void UIRankTribeItem::Created() {
  Listen(BattleMessages::OnPKRankCDRestData, [this](bool is_reset) {
    if (is_reset) OnUpdateRemainCD();  // the player need not wait for his next challenge
  });
  Listen(CommonManager::OnNewDay, &UIRankTribeItem::OnUpdateRemainCD);  // the number of challenges per day is limited
  Listen(RecordEvents::OnGetTribeInstData, [this](const TribeInst& tribe, bool has_all_data) {
    if (has_all_data && tribe.ID == m_tribe_inst_id) ShowLineUp(tribe);
  });
}

bool UIRankTribeItem::IsOwn() const { return m_tribe_inst_id == AccountInfo::TribeInstID; }

// Shows a tribe. Its warriors may appear later, when the client has received all records of the tribe.
void UIRankTribeItem::Create(int tribe_inst_id) {
  m_tribe_inst_id = tribe_inst_id;
  SetShown(UIBtnVisit, !IsOwn());
  SetShown(UIBtnFriends, !IsOwn());
  if (UIBtnFriends) UIBtnFriends->Initial(tribe_inst_id);
  OnUpdateRemainCD();
  for (const Ref<UIAvatarItem>& card : WarriorItemList) SetShown(card, false);
  if (const TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id)) UpdateInfo(*tribe);
}

void UIRankTribeItem::Create(const TribeRankInfo& entry) {
  constexpr float Shade = 180.0f / 255;
  Create(entry.TribeInstID);
  ShowTribe(entry.Name, entry.Grade, entry.Star, entry.Rank);
  if (!IsOwn()) SetColor(UISpriteBG, {Shade, Shade, Shade});
}

void UIRankTribeItem::ShowTribe(const std::string& name, int grade, int star, int rank) {
  SetText(UILabelName, DisplayName(name));
  if (IsOwn()) SetColor(UILabelName, Palette::Coral);
  SetText(UILabelGrade, grade);
  SetText(UILabelStar, star);
  ShowRank(rank);
}

// Shows the rank as a number and, for the best three, as a medal.
void UIRankTribeItem::ShowRank(int rank) {
  constexpr int Medals = 3;
  MyRank = rank;
  SetText(UILabelRank, rank);
  SetShown(UISpriteMedal, rank >= 1 && rank <= Medals);
  SetSprite(UISpriteMedal, "Medal" + std::to_string(std::clamp(rank, 1, Medals)));
}

void UIRankTribeItem::UpdateInfo(const TribeInst& tribe) {
  ShowTribe(tribe.Name, tribe.Grade, tribe.Star, tribe.CurRank);
  ShowChief(UISpriteIcon, tribe);
  ShowLineUp(tribe);
}

// Shows the warriors that the tribe sends into the arena.
void UIRankTribeItem::ShowLineUp(const TribeInst& tribe) {
  std::vector<AvatarInst*> warriors = Formations::LineUp(tribe);
  TotalPoint = Formations::BattlePoint(warriors);
  SetText(UILabelPoint, TotalPoint);
  warriors.resize(std::min(warriors.size(), WarriorItemList.size()));
  FillWidgets(WarriorItemList, warriors,
              [](UIAvatarItem& card, AvatarInst* each) { card.Create(/*owner=*/nullptr, /*owner_ui=*/nullptr, each); });
}

// Shows the tribe's score in a ranking, and a caption that says what the score counts. For the ranking of the arena,
// the score and the caption stay empty.
void UIRankTribeItem::UpdateComment1(TribeRankType kind) {
  const TribeInst* tribe = TribeInfo::GetInst(m_tribe_inst_id);
  if (!tribe) return;
  const auto show = [this](std::string_view key, int value) {
    SetText(CommentTitle, Texts::Get(key));
    SetText(CommentLabel, value);
  };
  if (kind == TribeRankType::Star) return show("Star", tribe->Star);
  if (kind == TribeRankType::BattlePoint) return show("BattlePoint", tribe->TotalBattlePoint());
  if (kind == TribeRankType::Island) return show("IslandCount", tribe->GetFreeIslandCount());
  SetText(CommentTitle, "");
  SetText(CommentLabel, "");
}

// Shows the tribe's score. Despite its name, the entry's field Star contains the score of any ranking.
void UIRankTribeItem::UpdateComment2(TribeRankType kind, const TribeRankInfo& entry) {
  // For the player's own tribe, UpdateComment1 shows the present score, but none for the arena (PK).
  if (IsOwn() && kind != TribeRankType::PK) return UpdateComment1(kind);
  const bool has_score = kind >= TribeRankType::PK && kind <= TribeRankType::Island;
  SetText(CommentLabel, has_score ? std::to_string(entry.Star) : "");
}

// --- the challenge ---

// Shows the button for a challenge in the arena or, if the player has to wait, the reason.
void UIRankTribeItem::OnUpdateRemainCD() {
  TribeInst* own = AccountInfo::MyTribe();
  if (!own) return;
  const bool has_challenges_left = own->GetRemainPKCountToday() > 0;
  const float cool_down = own->RemainPKRankCD();
  const bool can_challenge = has_challenges_left && cool_down <= 0;
  SetShown(UIBtnPK, !IsOwn() && can_challenge);
  SetShown(UILabelPKTips, !IsOwn() && !can_challenge);
  SetText(UILabelPKTips, Texts::Get(has_challenges_left ? "WaitingCD" : "NoRemainPKCount"));
  m_cool_down.Cancel();
  if (has_challenges_left && cool_down > 0) m_cool_down = After(cool_down, &UIRankTribeItem::OnUpdateRemainCD);
}

// Shows the opponent before the battle. Requests his tribe first if its record is incomplete or too old.
void UIRankTribeItem::OnClickPK() {
  if (!UIChallengeBoard::CanChallenge()) return;
  m_fetch.FetchWhole({m_tribe_inst_id},
                     [this] { UIManager::ShowUIPKTargetInfo(*TribeInfo::GetInst(m_tribe_inst_id)); });
}
