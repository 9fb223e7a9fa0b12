/*
 * Runs buttons that carry a count badge and open a panel when clicked. The tribe is kept as an ID
 * and looked up on each use, so every caller has to cope with a tribe that isn't found. Events
 * registered through RecountOn request an arrange, which ends in UpdateTotalNums; that asks the
 * virtual Count for the number, then updates badge and highlight and announces a changed number. A
 * click takes its panel from ContentPrefabName or from the menu row given to Create, and both ways
 * end in OpenContent, which keeps one panel per button.
 */
#include "ui/common/UIPromotionBtn.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "missions/MissionBase.h"
#include "missions/MissionManager.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"

COMPONENT(UIPromotionBtn)

void UIPromotionBtn::Created() {
  // Must be read before the first UpdateSelection, which changes the sprite and builds its names
  // from this one.
  if (UIBtnBG) m_org_bg_name = UIBtnBG->NormalSprite();
  for (const Ref<Button>& each : {UIBtnIcon, UIBtnBG}) {
    // A listener that is already there replaces the default action, so one click doesn't run both.
    if (each && !each->OnClick.HasListeners()) Listen(each->OnClick, [this] { OnClickIcon(); });
  }
  RecountOn(CommonManager::OnNewDay, RecordEvents::OnGetTribeInstData);
  Subscribe();
}

void UIPromotionBtn::Start() {
  if (MakePixelPerfect && UISpriteIcon) UISpriteIcon->TakeNaturalSize();
  // Tests the lookup, not the ID, so an ID without a known tribe also falls back to the player's
  // own.
  if (!MyTribe()) m_tribe_id = AccountInfo::TribeInstID;
  UpdateStatus();
}

void UIPromotionBtn::Create(const PromotionData* row, SceneObject* content_root) {
  // Set before Initial, which counts at once and may reach an override that reads the row.
  m_prom_data = row;
  m_content_root = content_root;
  if (row) SetText(UILabelName, row->Name);
  // A tribe given through Initial before this call is kept.
  if (!MyTribe()) Initial(AccountInfo::MyTribe());
  SetSelectBtnStatus(false);
}

void UIPromotionBtn::Initial(TribeInst* tribe) {
  m_tribe_id = tribe ? tribe->ID : 0;
  UpdateStatus();
}

TribeInst* UIPromotionBtn::MyTribe() const { return TribeInfo::GetInst(m_tribe_id); }
AvatarInst* UIPromotionBtn::MyAvatarInst() const { return MyTribe() ? MyTribe()->MasterAvatarInst() : nullptr; }

bool UIPromotionBtn::IsEnable() const {
  // Checks the player's own tribe, even if the button belongs to another one. A row with
  // TribeGrade 5 passes at grade 5 but not at 4.
  const TribeInst* tribe = AccountInfo::MyTribe();
  return tribe && m_prom_data && tribe->Grade >= m_prom_data->TribeGrade;
}

// --- the badge ---

// Updates the number on the badge. If the button has a highlight, shows it while this number is above 0.
void UIPromotionBtn::UpdateTotalNums() {
  // Without a tribe Count isn't called, so overrides may use MyTribe() unchecked.
  m_nums = MyTribe() ? Count() : 0;
  if (UINumsIcon) UINumsIcon->UpdateNums(m_nums);
  // The reference also tells whether the highlight is showing: going from 2 to 3 creates no second
  // effect.
  if (m_nums > 0 && !m_effect_highlight) {
    m_effect_highlight = EffectManager::CreateEffect(PrefabEffectHighlight, &Object());
  } else if (m_nums <= 0 && m_effect_highlight) {
    m_effect_highlight->RemoveEffect();
    m_effect_highlight = nullptr;
  }
  // Counts of 0, 2, 2, 0 notify listeners twice, at the first 2 and at the last 0. A first count
  // of 0 is silent, as m_last_nums starts at 0.
  if (m_last_nums == m_nums) return;
  m_last_nums = m_nums;
  OnUIPromotionBtnUpdateNums(*this);
}

// A tribe is matched by its own ID, any other record by the tribe it belongs to.
bool UIPromotionBtn::Concerns(const TribeInst& tribe) const { return tribe.ID == m_tribe_id; }
bool UIPromotionBtn::Concerns(const BaseInst& record) const { return record.TribeInstID == m_tribe_id; }

void UIPromotionBtn::RecountOnStock() {
  RecountOn(TribeInfo::OnTribeProductsAdd, TribeInfo::OnTribeProductsUse, BuildingMessages::OnGetStorageInstData);
}

void UIPromotionBtn::RecountOnWarriors() {
  // Includes the stock events, so a derived class needs no separate call for them.
  RecountOnStock();
  RecountOn(AvatarInfo::OnAvatarInstUpgrade, AvatarInfo::OnAvatarInstEvolution, BuildingInfo::OnBuildingUpgrade,
            BuildingInfo::OnBuildingChangeState, AvatarMessages::OnAvatarStartUpgradeData,
            AvatarMessages::OnUseWarriorItemData, AvatarMessages::OnAvatarInstPlusStarData,
            AvatarMessages::OnRecruitAvatarInstData, AvatarMessages::OnFeedAvatarByProductData);
}

void UIPromotionBtn::RecountOnMissions() {
  RecountOn(MissionBase::OnMissionAchieved, MissionBase::OnMissionFinished, MissionBase::OnMissionCanAction,
            MissionManager::OnMissionInitialized);
}

void UIPromotionBtn::RecountOnGifts() {
  RecountOn(TribeInst::OnTribeInstSendGiftToFriends, TribeInst::OnTribeInstSendGiftToAllFriends,
            TribeInst::OnTribeInstGetGiftFromFans, TribeInst::OnTribeInstGetGiftFromAllFans,
            SocialMessages::OnGetFansListData);
}

// --- the click ---

// Opens the panel ContentPrefabName or, if that is empty, the panel of the button's menu entry (m_prom_data).
void UIPromotionBtn::OnClickIcon() {
  if (!ContentPrefabName.empty()) {
    // Comes before OpenContent, or the new panel would be cleared too.
    UIManager::ClearUIs();
    OpenContent(ContentPrefabName, Common::Instance->UILayer());
  } else if (m_content_root && m_prom_data) {
    OpenMenuEntry(*m_prom_data);
  }
  // Fires even if no panel was opened, so listeners may receive null or the earlier content.
  OnUIPromotionBtnClick(*this, MyContent());
}

// Opens the panel of a menu entry, if the tribe's grade is high enough. Entries of the type Hero open at any grade.
void UIPromotionBtn::OpenMenuEntry(const PromotionData& entry) {
  const PromotionType type = entry.MyType();
  const bool can_open = IsEnable() || type == PromotionType::Hero;
  // Leaves before ClearUIs, so a refused click keeps the open panels.
  if (!can_open) return Warn("NeedBuildinGradeShort", Texts::Get("Tribe"), entry.TribeGrade);
  const bool replaces_other_panels = type == PromotionType::Top || type == PromotionType::Growth;
  if (replaces_other_panels) UIManager::ClearUIs();
  OpenContent(entry.PrefabName, m_content_root.Get());
}

void UIPromotionBtn::OpenContent(const std::string& name, SceneObject* root) {
  // Loaded before the old content is destroyed: if loading fails, the earlier panel stays.
  const SceneObject* original = CommonNetwork::LoadResource(ResourceType::UI, name);
  if (!original) return;
  if (m_cur_content) m_cur_content->Destroy();
  m_cur_content = CreateFrom(original, root);
  if (m_cur_content && root == Common::Instance->UILayer()) UIManager::IgnoreEarlyTaps(*m_cur_content);
}

// --- looks ---

// Marks a selected button by another background. A button without a background gets a brighter icon instead.
void UIPromotionBtn::UpdateSelection(bool selected) {
  IsSelected = selected;
  if (UIBtnBG) {
    // Starts from the stored name, so selecting twice gives "TabOn" and not "TabOnOn" for a
    // background "Tab".
    UIBtnBG->SetNormalSprite(m_org_bg_name + (selected ? "On" : ""));
    if (Widget* background = UIBtnBG->Target()) background->TakeNaturalSize();
  } else if (UIBtnIcon) {
    UIBtnIcon->ShowDisabled(!selected);
  } else {
    SetColor(UISpriteIcon, selected ? Palette::White : Palette::Night);
  }
}

void UIPromotionBtn::SetSelectBtnStatus(bool selected) {
  if (!ObjBtnIconDark) return;
  SetColor(UISpriteIcon, selected ? Palette::White : Palette::Grey);
  SetColor(UILabelName, selected ? Palette::White : Palette::Grey);
  ObjBtnIconDark->Show(!selected);
  const float size = selected ? 1 : 0.85f;
  // Scales the parent, so anything else under it shrinks too. With a dark layer the button needs a
  // parent by the time Create runs.
  Object().Parent()->Scale = {size, size, size};
}
