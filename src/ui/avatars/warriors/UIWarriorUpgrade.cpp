#include "ui/avatars/warriors/UIWarriorUpgrade.h"

#include <algorithm>

#include "app/Common.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UINums.h"
#include "app/widgets/UIPriceItem.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/ReplyEvents.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/ZhongzhuManage.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/avatars/warriors/Roster.h"
#include "ui/avatars/warriors/UIWarriorUpMain.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/common/cards/UIHomeSkillBlock.h"
#include "ui/common/cards/UIWarriorItemSlot.h"
#include "world/buildings/Building.h"

COMPONENT(UIWarriorUpgrade)

namespace {

// An avatar in the strip of cards at the bottom of the panel.
struct StripEntry {
  RecordPtr<AvatarInst> Record;  // null if the avatar is not recruited yet
  const AvatarData* Row;
};

// Returns the avatars in the order of their cards: recruited ones, then those that can be recruited now, then the rest.
std::vector<StripEntry> EntriesOfStrip(AvatarType type) {
  std::vector<StripEntry> entries;
  for (AvatarInst* each : Roster::Recruited(type)) {
    if (each->MyData()) entries.push_back({each, each->MyData()});
  }
  std::vector<const AvatarData*> missing = Roster::NotRecruited(type);
  const TribeInst* tribe = AccountInfo::MyTribe();
  const auto can_recruit = [tribe](const AvatarData* row) { return tribe && tribe->CheckCanRecruitAvatar(row->ID); };
  std::ranges::stable_partition(missing, can_recruit);
  for (const AvatarData* row : missing) entries.push_back({nullptr, row});
  return entries;
}

}  // namespace

// Returns the ID of the avatar in UIWarriorUpgrade. Returns 0 if the panel is closed or the avatar is not recruited.
int UIManager::AvatarInWarriorUpgrade() {
  const UIWarriorUpgrade* panel = Find<UIWarriorUpgrade>();
  return panel && !panel->IsTempInst() ? panel->MyInst()->ID : 0;
}

UIWarriorUpgrade* UIManager::ShowWarriorUpgrade(Building* building, AvatarType type) {
  return Show<UIWarriorUpgrade>(building, type);
}
UIWarriorUpgrade* UIManager::ShowWarriorUpgrade(Building* building, UIGameBehavier* owner_ui, AvatarInst& avatar) {
  return Show<UIWarriorUpgrade>(building, dynamic_cast<UIWarriorUpMain*>(owner_ui), avatar);
}
UIWarriorUpgrade* UIManager::ShowWarriorUpgrade(Building* building, UIGameBehavier* owner_ui, const AvatarData& kind) {
  return Show<UIWarriorUpgrade>(building, dynamic_cast<UIWarriorUpMain*>(owner_ui), kind);
}

// Listens to everything that changes the avatar or the tribe's goods, and opens the tab with the attributes.
void UIWarriorUpgrade::Created() {
  UIBuilding::Created();
  ShowMask();
  Listen(ReplyEvents::OnUpDateEquipInstData, &UIWarriorUpgrade::UpdateStatus);
  Cards::RefreshAfterReplies(*this, [this] { UpdateStatus(); });
  Listen(AvatarInfo::OnAvatarInstUpgradeSkill, &UIWarriorUpgrade::UpdateStatus);
  Listen(m_avatar_item_list.OnComplete, [this] { OnUIWarriorUpgradeListFinish(*this); });
  ListenToGrowth();
  ListenToItems();
  ShowView(View::Attribs);
}

void UIWarriorUpgrade::Start() {
  UIBuilding::Start();
  if (m_owner_ui) m_owner_ui->SetUIVisible(false);
}

void UIWarriorUpgrade::CloseUI(bool leave_owner_on) {
  if (leave_owner_on) m_owner_ui = nullptr;
  CloseUI();
}

// Closes this panel, the list of avatars from which it was opened, and the panels for feeding and for experience that
// this panel has opened.
void UIWarriorUpgrade::CloseUI() {
  SendUsedSouls();
  UIBuilding::CloseUI();
  for (const Ref<UIGameBehavier>& each :
       {Ref<UIGameBehavier>(m_owner_ui), m_feed_info, m_warrior_levelup_confirm_info}) {
    if (each) each->CloseUI();
  }
}

void UIWarriorUpgrade::Destroyed() {
  SendUsedSouls();
  UIBuilding::Destroyed();
  OnUIWarriorUpgradeOpened(*this, false);
}

// --- the shown avatar ---

void UIWarriorUpgrade::Create(Building* owner, UIWarriorUpMain* owner_ui, AvatarInst& avatar_inst) {
  Bind(owner, owner_ui);
  ShowAvatar(&avatar_inst);
  UpdateAvatarList(avatar_inst.MyType());
}

void UIWarriorUpgrade::Create(Building* owner, UIWarriorUpMain* owner_ui, const AvatarData& avatar_data) {
  Bind(owner, owner_ui);
  ShowPreview(avatar_data);
  UpdateAvatarList(avatar_data.MyType());
}

void UIWarriorUpgrade::Create(Building* owner, AvatarType atype) {
  Bind(owner, nullptr);
  UpdateAvatarList(atype);
  if (!m_avatar_item_list.empty()) OnClickAvatarItem(*m_avatar_item_list[0]);
}

void UIWarriorUpgrade::Bind(Building* owner, UIWarriorUpMain* owner_ui) {
  if (owner) UIBuilding::Create(*owner);
  m_owner_ui = owner_ui;
}

// Shows an avatar that is not recruited yet.
void UIWarriorUpgrade::ShowPreview(const AvatarData& row) {
  AvatarInst* preview = AvatarInfo::GenerateTemporary(row.ID);
  ShowAvatar(preview);
  m_preview = TemporaryAvatar(preview);
}

// Shows another avatar in the panel, and plays the sound that a tap on this avatar makes in the village.
void UIWarriorUpgrade::ShowAvatar(AvatarInst* avatar) {
  SendUsedSouls();  // informs the server of the souls that the previous avatar has used for experience
  m_avatar_inst = avatar;
  m_preview = {};  // if the previous avatar was not recruited yet, deletes its temporary record
  if (!avatar) return;
  if (AvatarRoot) {
    AvatarRoot->Create(OwnerBuilding.Get(), m_owner_ui.Get(), avatar);
    if (const Avatar* figure = AvatarRoot->MyAvatar()) Common::PlaySound(figure->AudioOnClick);
  }
  ShowTitle();
  // SkillID2 of warriors and bosses is their special skill, and SkillID1 is their normal attack.
  const int special_skill = avatar->MyData() ? avatar->MyData()->SkillID2 : 0;
  SetShown(SkillRoot, special_skill > 0);
  if (SkillRoot) SkillRoot->Create(avatar, special_skill);
  UpdateStatus();
  MarkShownCard();
  OnUIWarriorUpgradeOpened(*this, /*opened=*/true);
}

// Shows the avatar's name and, if it has one, its race.
void UIWarriorUpgrade::ShowTitle() {
  const std::string_view race = ZhongzhuManage::IDToZhongzhuName(m_avatar_inst->ProtoID);
  SetText(UILabelTitle, race.empty() ? "{0}" : "{0}({1})", EscapeMarkup(m_avatar_inst->Name), race);
}

void UIWarriorUpgrade::UpdateStatus() {
  if (!m_avatar_inst) return;
  if (AvatarRoot) AvatarRoot->UpdateStatus();
  UpdateGradeSection();
  UpdateStarSection();
  UpdateItemSection();
  UpdateNums();
}

// Shows or hides the badges that tell what the player can do for the avatar now.
void UIWarriorUpgrade::UpdateNums() {
  const auto show_badge = [](const Ref<UINums>& badge, bool is_usable) {
    if (badge) badge->UpdateNums(is_usable);
  };
  const auto can_upgrade = [](const Ref<UIHomeSkillBlock>& skill) {
    return skill->Object().IsShownSelf() && skill->CanUpgrade();
  };
  const bool is_recruited = !IsTempInst();
  show_badge(UINumsUpgrade, is_recruited && Cards::HasExpForGrade(*m_avatar_inst));
  show_badge(UINumsEvolution, is_recruited && m_avatar_inst->CanEvolution(/*check_items=*/true, /*check_money=*/true));
  show_badge(UINumsUpStar, is_recruited && m_avatar_inst->CanPlusStar());
  show_badge(UINumsRecruit, CanRecruit());
  show_badge(UINumsSkillUpgrade, AvatarRoot && std::ranges::any_of(AvatarRoot->SkillList, can_upgrade));
}

// Shows an effect and the new battle points after the avatar has become stronger. Waits for the next frame, so that
// several new grades in one frame are celebrated only once.
void UIWarriorUpgrade::UpdateWithEffect() {
  UpdateStatus();
  m_celebration = After(0, [this] {
    UIManager::TryShowPopBattlePoint();
    if (!AvatarRoot) return;
    SceneObject* place = AvatarRoot->ModelRoot ? AvatarRoot->ModelRoot.Get() : &AvatarRoot->Object();
    EffectManager::CreateEffect(PrefabEffectUpgrade, place);
  });
}

void UIWarriorUpgrade::PlayHighlightEffect(SceneObject* parent) {
  ClearHighlightEffect();
  m_highlight_effect = EffectManager::CreateEffect(PrefabEffectHighlight, parent);
}

void UIWarriorUpgrade::ClearHighlightEffect() {
  if (m_highlight_effect) m_highlight_effect->RemoveEffect();
  m_highlight_effect = nullptr;
}

// --- the strip ---

// Fills the strip of cards, one card after the other.
void UIWarriorUpgrade::UpdateAvatarList(AvatarType atype) {
  constexpr float SecondsApart = 0.05f;
  const Template<UIAvatarItem>& prefab = atype == AvatarType::Boss ? PrefabBossItem : PrefabWarriorItem;
  m_avatar_item_list.RebuildOneByOne(
      *this, SecondsApart, prefab, WarriorRoot, EntriesOfStrip(atype),
      [this](UIAvatarItem& card, const StripEntry& entry) { FillLastCard(card, entry.Record, *entry.Row); });
}

// Shows an avatar on a new card at the end of the strip. `avatar` is null if the tribe has not recruited it yet.
void UIWarriorUpgrade::FillLastCard(UIAvatarItem& card, AvatarInst* avatar, const AvatarData& row) {
  constexpr float CardWidth = 110;
  constexpr Color LockedName{0.7f, 0.7f, 0.7f};
  if (avatar) {
    card.Create(/*owner=*/nullptr, /*owner_ui=*/this, avatar);
  } else {
    card.Create(/*owner=*/nullptr, /*owner_ui=*/this, row);
    card.DarkenIcon();
    SetColor(card.UILabelName, LockedName);
  }
  Roster::NameCard(card, row.ID);
  card.Object().Position = {CardWidth * static_cast<float>(m_avatar_item_list.size() - 1), 0, 0};
  if (card.UIBtnMsgClick) Listen(card.UIBtnMsgClick->OnClick, [this, &card] { OnClickAvatarItem(card); });
  MarkShownCard();
}

void UIWarriorUpgrade::OnClickAvatarItem(UIAvatarItem& card) {
  card.MyInst ? ShowAvatar(card.MyInst) : ShowPreview(*card.MyData);
}

// Highlights the card of the avatar that the panel shows.
void UIWarriorUpgrade::MarkShownCard() {
  for (const Ref<UIAvatarItem>& card : m_avatar_item_list) {
    card->ChangeSelection(m_avatar_inst && card->MyData == m_avatar_inst->MyData());
  }
}

// --- the tabs ---

// Opens one of the four tabs.
void UIWarriorUpgrade::ShowView(View view) {
  IsShowSkill = view == View::Skills;
  SetShown(ItemRootMain, view == View::Attribs);
  SetShown(ItemRootMain2, view == View::Bonuses);
  SetShown(SkillRootObj, view == View::Skills);
  SetShown(zhongzhuRootObj, view == View::Race);
  SelectTab({UIBtnShowAttribs, UIBtnShowBonus, UIBtnShowSkill, UIBtnShowRace}, static_cast<int>(view));
}

void UIWarriorUpgrade::OnClickSwitchAtribute() {
  ShowView(View::Attribs);
  OnUIWarriorUpgradeOpened(*this, true);
}

void UIWarriorUpgrade::OnClickSwitcSkill() {
  ShowView(View::Skills);
  OnUIWarriorUpgradeOpened(*this, true);
}
