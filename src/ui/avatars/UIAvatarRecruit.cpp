#include "ui/avatars/UIAvatarRecruit.h"

#include "app/Common.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/ui/Lists.h"
#include "platform/ui/touch/WaitsUntilSeen.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/common/UICommonAttribItem.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/common/cards/UIHomeSkillBlock.h"

COMPONENT(UIAvatarRecruit)

UIAvatarRecruit* UIManager::ShowUIAvatarRecruit(AvatarInst& avatar, const RecruitView& view) {
  return Replace<UIAvatarRecruit>(avatar, view);
}
UIAvatarRecruit* UIManager::ShowUIAvatarRecruit(int proto_id, const RecruitView& view) {
  return Replace<UIAvatarRecruit>(proto_id, view);
}

// Presents the tribe's avatar of the kind `proto_id`. Closes the panel if the tribe has no such avatar.
void UIAvatarRecruit::Create(int proto_id, const RecruitView& view) {
  const TribeInst* tribe = AccountInfo::MyTribe();
  AvatarInst* avatar = tribe ? tribe->FindAvatarInstByProtoID(proto_id) : nullptr;
  avatar ? Create(*avatar, view) : CloseUI();
}

// Presents an avatar that has joined the tribe. If the tribe had this avatar already, the panel says that it was
// exchanged for spirits (ChangeToSpirit).
void UIAvatarRecruit::Create(AvatarInst& avatar_inst, const RecruitView& view) {
  ShowMask(view.IsMaskTransparent);
  m_avatar_inst = &avatar_inst;
  SetShown(UILabelRecruitTips, view.ChangeToSpirit);
  const AvatarData* row = avatar_inst.MyData();
  if (!row) return;
  SetText(UILabelTitle, Texts::Get(view.ChangeToSpirit ? "KnownWarrior" : "RecruitWarrior"), row->Name);
  SetText(UILabelInfo, row->Info);
  SetText(UILabelName, row->Name);
  CreateAttribItems(avatar_inst);
  const int special_skill = row->SkillID2;  // SkillID1 of warriors and bosses is their normal attack
  if (MySkillItem) MySkillItem->Create(&avatar_inst, special_skill);
  const EffectBase* opening_effect = EffectManager::CreateEffect(PrefabEffectStart, &Object());
  if (opening_effect) ShowSkillInfo();  // without an effect, the skill is visible at once
  Common::PlaySound(AudioClipRecruit);
  After(0, &UIAvatarRecruit::CreateAvatarItem);  // the avatar's figure appears one frame after the texts
}

// Lists the avatar's attributes, each with its title and value.
void UIAvatarRecruit::CreateAttribItems(const AvatarInst& avatar) {
  struct Attrib {
    const char* TitleKey;
    int Value;
  };
  std::vector<Attrib> attribs = {{"HP", CeilToInt(avatar.CurHP())},
                                 {"DPS", CeilToInt(Cards::DamagePerSecond(avatar.CurAttack(), avatar))},
                                 {"MoveSpeed", CeilToInt(avatar.CurMoveSpeed())},
                                 {"AttSpeed", CeilToInt(avatar.CurAttSpeed())}};
  // Leaves out the Cost of a boss, because it is his highest possible power and not a price.
  if (avatar.Type != AvatarType::Boss) attribs.push_back({"Cost", avatar.CurCost()});
  attribs.push_back({"SpawnCount", avatar.MyData()->Space});  // units per use of the card
  RowList<UICommonAttribItem>().Rebuild(PrefabAttribItem, AttribRoot, attribs,
                                        [](UICommonAttribItem& row, const Attrib& attrib) {
                                          row.Create(Texts::Get(attrib.TitleKey), std::to_string(attrib.Value));
                                        });
}

// Fades in the avatar's skill. UIBtnContinue ignores taps at first, because the player may still be tapping on the
// previous panel.
void UIAvatarRecruit::ShowSkillInfo() {
  if (!MySkillItem) return;
  if (UIBtnContinue) UIBtnContinue->Object().Add<WaitsUntilSeen>();
  SetShown(MySkillItem, MySkillItem->MyData() != nullptr);
  MySkillItem->Object().GetOrAdd<Panel>();  // a TweenAlpha can only fade widgets and panels
  TweenAlpha::Begin(MySkillItem->Object(), 0.5f, 0, 1);
}

// Shows the avatar's figure. With AutoPilot, a setting for developers that lets the game play itself, the panel then
// closes at once.
void UIAvatarRecruit::CreateAvatarItem() {
  if (MyAvatarItem) {
    const float scale = m_avatar_inst->Type == AvatarType::Boss ? 0.9f : 1;
    MyAvatarItem->Create(m_avatar_inst);
    MyAvatarItem->Object().Scale = {scale, scale, scale};
  }
  if (Common::Instance && Common::Instance->AutoPilot) OnClickConfirm();
}

void UIAvatarRecruit::Destroyed() {
  UIGameBehavier::Destroyed();
  OnAvatarRecruitFinish(m_avatar_inst);
  OnUIAvatarRecruitFinish(m_avatar_inst);
  OnAvatarRecruitFinishFromBattleResult(*this);
}
