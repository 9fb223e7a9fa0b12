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

// Returns the id of the avatar whose panel is open, or 0 if there is none or if it is not recruited yet.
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

// Closes the panel, with the list from which it was opened and the panels that it has opened.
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

// Shows another avatar in the panel, and plays the sound of a tap on the avatar's figure.
void UIWarriorUpgrade::ShowAvatar(AvatarInst* avatar) {
  SendUsedSouls();  // for the avatar that the panel has shown until now
  m_avatar_inst = avatar;
  m_preview = {};  // deletes the temporary record of that avatar, if it was not recruited
  if (!avatar) return;
  if (AvatarRoot) {
    AvatarRoot->Create(OwnerBuilding.Get(), m_owner_ui.Get(), avatar);
    if (const Avatar* figure = AvatarRoot->MyAvatar()) Common::PlaySound(figure->AudioOnClick);
  }
  const int skill_id = avatar->MyData() ? avatar->MyData()->SkillID2 : 0;
  SetShown(SkillRoot, skill_id > 0);
  if (SkillRoot) SkillRoot->Create(avatar, skill_id);
  const std::string_view race = ZhongzhuManage::IDToZhongzhuName(avatar->ProtoID);
  SetText(UILabelTitle, race.empty() ? "{0}" : "{0}({1})", EscapeMarkup(avatar->Name), race);
  UpdateStatus();
  MarkShownCard();
  OnUIWarriorUpgradeOpened(*this, true);
}

void UIWarriorUpgrade::UpdateStatus() {
  if (!m_avatar_inst) return;
  if (AvatarRoot) AvatarRoot->UpdateStatus();
  UpdateGradeSection();
  UpdateStarSection();
  UpdateItemSection();
  UpdateNums();
}

// Shows a red badge on the buttons for experience, evolution, stars, recruiting and skills, if they can be used now.
void UIWarriorUpgrade::UpdateNums() {
  const auto show = [](const Ref<UINums>& badge, bool is_possible) {
    if (badge) badge->UpdateNums(is_possible);
  };
  const auto can_upgrade = [](const Ref<UIHomeSkillBlock>& block) {
    return block->Object().IsShownSelf() && block->CanUpgrade();
  };
  show(UINumsUpgrade, !IsTempInst() && Cards::HasExpForGrade(*m_avatar_inst));
  show(UINumsEvolution, !IsTempInst() && m_avatar_inst->CanEvolution(/*check_items=*/true, /*check_money=*/true));
  show(UINumsUpStar, !IsTempInst() && m_avatar_inst->CanPlusStar());
  show(UINumsRecruit, CanRecruit());
  show(UINumsSkillUpgrade, AvatarRoot && std::ranges::any_of(AvatarRoot->SkillList, can_upgrade));
}

// Shows an effect and the new battle points after the avatar has become stronger. Waits for the next frame, so that
// several new grades in one frame are celebrated only once.
void UIWarriorUpgrade::Celebrate() {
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

// Fills the strip of cards: first the recruited avatars, then those that the tribe can recruit now, then all others.
void UIWarriorUpgrade::UpdateAvatarList(AvatarType atype) {
  constexpr float SecondsApart = 0.05f, CardWidth = 110;
  constexpr Color LockedName{0.7f, 0.7f, 0.7f};
  struct Entry {
    RecordPtr<AvatarInst> Record;  // null if the avatar is not recruited yet
    const AvatarData* Row;
  };
  std::vector<Entry> entries;
  for (AvatarInst* each : Roster::Recruited(atype)) entries.push_back({each, each->MyData()});
  std::vector<const AvatarData*> missing = Roster::NotRecruited(atype);
  const TribeInst* tribe = AccountInfo::MyTribe();
  std::ranges::stable_partition(missing,
                                [&](const AvatarData* row) { return tribe && tribe->CheckCanRecruitAvatar(row->ID); });
  for (const AvatarData* each : missing) entries.push_back({nullptr, each});
  std::erase_if(entries, [](const Entry& each) { return !each.Row; });

  const auto fill_last_card = [this, LockedName](UIAvatarItem& card, const Entry& entry) {
    if (entry.Record) {
      card.Create(/*owner=*/nullptr, /*owner_ui=*/this, entry.Record);
    } else {
      card.Create(/*owner=*/nullptr, /*owner_ui=*/this, *entry.Row);
      card.DarkenIcon();
      SetColor(card.UILabelName, LockedName);
    }
    Roster::NameCard(card, entry.Row->ID);
    card.Object().Position = {CardWidth * static_cast<float>(m_avatar_item_list.size() - 1), 0, 0};
    if (card.UIBtnMsgClick) Listen(card.UIBtnMsgClick->OnClick, [this, &card] { OnClickAvatarItem(card); });
    MarkShownCard();
  };
  m_avatar_item_list.RebuildOneByOne(*this, SecondsApart,
                                     atype == AvatarType::Boss ? PrefabBossItem : PrefabWarriorItem, WarriorRoot,
                                     std::move(entries), fill_last_card);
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
