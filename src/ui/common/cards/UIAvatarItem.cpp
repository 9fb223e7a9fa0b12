#include "ui/common/cards/UIAvatarItem.h"

#include "app/Common.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/UIBaseMask.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UINums.h"
#include "data/LocalDataManager.h"
#include "model/avatars/AvatarInst.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/model/Renderer.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "scene/skills/FightSkill.h"
#include "ui/common/UICommonAttribItem.h"
#include "ui/common/cards/AvatarCardOwner.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIHomeSkillBlock.h"
#include "ui/common/cards/UIWarriorItemSlot.h"
#include "world/buildings/Building.h"

COMPONENT(UIAvatarItem)

// Lets the card update itself after events that can change its avatar or the player's goods.
void UIAvatarItem::Created() {
  // A button on the card's own object needs no listener: presses on this object call Pressed anyway.
  if (UIBtnMsgClick && &UIBtnMsgClick->Object() != &Object()) Listen(UIBtnMsgClick->OnPress, &UIAvatarItem::Pressed);

  const auto on_change = [this](AvatarInst& avatar) { OnAvatarChanged(avatar.ID); };
  Listen(AvatarInfo::OnAvatarInstEvolution, on_change);
  Listen(AvatarInfo::OnAvatarInstPlusStar, on_change);
  Listen(AvatarInfo::OnAvatarInstAddExp, on_change);
  Listen(AvatarMessages::OnUseWarriorItemData, &UIAvatarItem::OnAvatarChanged);
  Listen(AvatarInfo::OnAvatarInstUpgrade, [this](AvatarInst& avatar) {
    const bool has_same_type = MyInst && MyInst->Type == avatar.Type;
    if (has_same_type) {
      UpdateStatus();
    } else {
      UpdateNums();  // only the red badge
    }
  });

  const auto on_equipment_change = [this](EquipInst& piece) {
    if (IsOf(piece.RoleInstID)) UpdateStatus();
  };
  Listen(EquipInfo::OnEquipInstUpgrade, on_equipment_change);
  Listen(EquipInfo::OnEquipInstEvolution, on_equipment_change);

  Listen(AvatarMessages::OnRecruitAvatarInstData, &UIAvatarItem::OnRecruitAvatarInstData);
  Listen(RecordEvents::OnGetAvatarInstData, [this](AvatarInst& avatar) {
    if (IsOf(avatar.ID)) UpdateStatus();
  });
  Cards::RefreshAfterReplies(*this, [this] { UpdateStatus(); });
  if (!HideWhenOtherOpen) return;
  Listen(UIBaseMask::OnMaskOpened, [this](bool opened) { SetShown(m_cloned_avatar, !opened); });
}

void UIAvatarItem::Start() {
  m_has_started = true;
  UpdateStatus();
}

void UIAvatarItem::Step(float seconds) {
  if (m_flight.Seconds > 0) MoveDragCopy(seconds);
  if (m_is_play_idle || !m_cloned_avatar || m_cloned_avatar->IsAnimationPlaying()) return;
  m_cloned_avatar->PlayAnimation("Idle");
  m_is_play_idle = true;
}

void UIAvatarItem::Destroyed() {
  m_hold.End();
  if (m_obj_drag_info && m_obj_drag_info->m_flight.FollowsFinger) m_obj_drag_info->Object().Destroy();
}

// --- the avatar on the card ---

void UIAvatarItem::Create(Building* owner, UIGameBehavier* owner_ui, AvatarInst* inst) {
  MyInst = inst;
  if (inst) Bind(owner, owner_ui, inst, inst->MyData());
}

void UIAvatarItem::Create(Building* owner, UIGameBehavier* owner_ui, const AvatarData& avatar_data) {
  Bind(owner, owner_ui, nullptr, &avatar_data);
}

// Shows another avatar. Its numbers appear at once: they neither pulse nor count up from those of the last avatar.
void UIAvatarItem::Bind(Building* owner, UIGameBehavier* owner_ui, AvatarInst* inst, const AvatarData* row) {
  OwnerBuilding = owner;
  m_owner_ui = owner_ui;
  MyInst = inst;
  MyData = row;
  UpdateMesh();
  ShowIdentity();
  for (const auto* list : {&AttribFirstList, &AttribMainList, &AttribMainList2, &AttribUpStarList}) {
    for (const Ref<UICommonAttribItem>& each : *list) each->ResetUpdateCount();
  }
  m_point_label_shows_this_avatar = false;
  if (m_has_started) UpdateStatus();  // else Start does that
}

bool UIAvatarItem::IsRecruited() const { return MyInst && MyInst->Permanent; }
bool UIAvatarItem::IsOf(int avatar_inst_id) const { return MyInst && MyInst->ID == avatar_inst_id; }

void UIAvatarItem::OnAvatarChanged(int avatar_inst_id) {
  if (IsOf(avatar_inst_id)) {
    UpdateStatus();
  } else {
    UpdateNums();  // the player may have spent goods that the avatar on this card needs
  }
}

void UIAvatarItem::OnRecruitAvatarInstData(bool ret, AvatarInst* avatar_inst) {
  if (!ret || !avatar_inst || !MyData || avatar_inst->ProtoID != MyData->ID) return;
  MyInst = avatar_inst;
  UpdateStatus();
  if (auto* owner = dynamic_cast<AvatarCardOwner*>(m_owner_ui.Get())) owner->OnRecruited(*avatar_inst);
}

// --- selection and click ---

void UIAvatarItem::ChangeSelection(bool selected) {
  IsSelected = selected;
  if (UISpriteSelect) UISpriteSelect->SetOn(selected);
  if (SelectGray) SetColor(UISpriteIcon, selected ? Palette::Grey : DefaultIconColor);
  if (selected && !m_effect_select) m_effect_select = EffectManager::CreateEffect(PrefabEffectSelect, &Object());
  if (!selected && m_effect_select) std::exchange(m_effect_select, {})->RemoveEffect();
}

void UIAvatarItem::TintIcon(const Color& color) {
  DefaultIconColor = color;
  SetColor(UISpriteIcon, color);
}

void UIAvatarItem::DarkenIcon() {
  DefaultIconColor = Palette::Night;
  ShowAsOwned(UISpriteIcon, false);
}

// If the avatar is a boss that the tribe can recruit now, asks the player whether to recruit it. Otherwise opens the
// panel of the avatar.
void UIAvatarItem::OnClickItem() {
  if (!MyData) return;
  if (MyData->Type == AvatarType::Boss && m_can_recruit) {
    const ProductData& price = *DataBank().GetProductData(MyData->ID);  // m_can_recruit implies that the row exists
    const std::string tips = FormatText(Texts::Get("RecruitBossTips"), MyData->Name, price.ResourceNum1,
                                        Cards::ProductName(price.ResourceID1));
    ConfirmDlg* question = Common::CreateConfirmDialog(Texts::Get("RecruitBossTitle"), tips, Texts::Get("Confirm"));
    if (question) Listen(question->OnDlgConfirm, &UIAvatarItem::OnRecruitConfirm);
  } else if (MyInst) {
    UIManager::ShowWarriorUpgrade(OwnerBuilding.Get(), m_owner_ui.Get(), *MyInst);
  } else {
    UIManager::ShowWarriorUpgrade(OwnerBuilding.Get(), m_owner_ui.Get(), *MyData);
  }
}

void UIAvatarItem::OnRecruitConfirm(bool confirm) {
  if (confirm && MyData) AvatarMessages::SubmitRecruitAvatarInst(MyData->ID, PayWith::Goods);
}

// --- the figure ---

// Creates the animated figure of the avatar in place of the last one.
void UIAvatarItem::UpdateMesh() {
  if (!ModelRoot) return;
  if (m_cloned_avatar) m_cloned_avatar->Object().Destroy();
  m_cloned_avatar = nullptr;
  m_cur_played_skill_index = -1;  // the first tap on the figure shows its first skill
  m_is_play_idle = true;
  // ForDisp: only this card shows the figure. IsTemp: it does not count as a unit of a team.
  if (MyInst) m_cloned_avatar = AvatarManager::CreateAvatar(MyInst->ID, {.ForDisp = true, .IsTemp = true});
  if (!m_cloned_avatar) return;

  SceneObject& figure = m_cloned_avatar->Object();
  figure.SetParent(ModelRoot.Get());
  figure.Position = {};
  FitModel();
  if (BoxCollider* collider = figure.Get<BoxCollider>()) collider->Destroy();  // the figure must not catch any taps
  m_cloned_avatar->PlayAnimation("Idle");
}

// Shrinks the figure if it is taller than MostModelHeight.
void UIAvatarItem::FitModel() {
  SceneObject& figure = m_cloned_avatar->Object();
  figure.Scale = {1, 1, 1};
  if (MostModelHeight <= 0) return;
  const Placement root = ModelRoot->WorldPlacement();
  float height = MostModelHeight;  // becomes the figure's own height if that is greater
  for (const Renderer* part : figure.AllBelow<Renderer>()) {
    if (!part->Object().IsShownSelf()) continue;
    const Rect area = part->WorldBounds();
    const float top = root.ToLocal({area.x, area.y + area.height}).y;
    height = std::max(height, top);
  }
  const float scale = MostModelHeight / height;
  figure.Scale = {scale, scale, 1};
}

// Taps on the figure show its movements in turn: the active skills, then the normal attack, then walking.
void UIAvatarItem::OnClickAvatar() {
  if (!m_cloned_avatar) return;
  const ::SkillList& skills = m_cloned_avatar->CurSkillList();
  const int skill_count = static_cast<int>(std::ssize(skills));
  if (m_cur_played_skill_index < 0) m_cloned_avatar->PlayAnimation("Idle");  // ends the walking, if the figure walks
  ++m_cur_played_skill_index;
  const int movement = m_cur_played_skill_index;
  if (movement < skill_count) {
    if (skills[movement]) PlaySkillAction(skills[movement]->SkillID);
  } else if (movement == skill_count) {
    m_cloned_avatar->CastNormalSkill();
  } else {
    m_cloned_avatar->PlayAnimation("Walk");
    m_cur_played_skill_index = -1;  // the next tap shows the first skill again
  }
  m_is_play_idle = false;  // lets Step play "Idle" when a skill or an attack has ended
}

void UIAvatarItem::PlaySkillAction(int skill_id) {
  if (!m_cloned_avatar) return;
  constexpr float NoTarget = 0;
  m_cloned_avatar->CastSkill(skill_id, NoTarget, /*only_disp=*/true);
  m_is_play_idle = false;
}

void UIAvatarItem::ShowOnHorse(int horse_id) {
  if (!m_cloned_avatar) return;
  m_cloned_avatar->UpdateHorse(horse_id);
  FitModel();
}
