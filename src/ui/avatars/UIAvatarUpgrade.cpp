#include "ui/avatars/UIAvatarUpgrade.h"

#include <algorithm>
#include <span>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "battle/BattleManager.h"
#include "data/rows/SkillRows.h"
#include "platform/draw/Screen.h"
#include "platform/ui/Lists.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarAttribItem.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/common/cards/UIHomeSkillBlock.h"

COMPONENT(UIAvatarUpgrade)

namespace {

constexpr AttribType GradeAttribsOfHero[] = {
    AttribType::HP,       AttribType::HPRecover, AttribType::AttPhysx,  AttribType::AttMagic, AttribType::DefPhysx,
    AttribType::DefMagic, AttribType::MP,        AttribType::MPRecover, AttribType::Food,     AttribType::FoodRecover};
constexpr AttribType GradeAttribsOfOthers[] = {AttribType::HP,        AttribType::AttPhysx, AttribType::AttMagic,
                                               AttribType::MoveSpeed, AttribType::AttSpeed, AttribType::Cost};
constexpr AttribType GradeAttribsOfBosses[] = {AttribType::HP, AttribType::AttPhysx, AttribType::AttMagic,
                                               AttribType::MoveSpeed, AttribType::AttSpeed};

std::span<const AttribType> AttribsChangedByGrades(AvatarType type) {
  if (type == AvatarType::Hero) return GradeAttribsOfHero;
  if (type == AvatarType::Boss) return GradeAttribsOfBosses;
  return GradeAttribsOfOthers;
}

// Returns the avatar's attributes at its present grade, with equipment and other bonuses.
SecondaryAttribs ValuesWithBonuses(const AvatarInst& avatar) {
  return {.Cost = static_cast<float>(avatar.CurCost()),
          .HP = avatar.CurHP(),
          .HPRecover = avatar.CurHPRecover(),
          .MP = avatar.CurMP(),
          .MPRecover = avatar.CurMPRecover(),
          .Food = avatar.MaxFood(),
          .FoodRecover = avatar.CurFoodRecover(),
          .MoveSpeed = avatar.CurMoveSpeed(),
          .AttSpeed = avatar.CurAttSpeed(),
          .AttPhysx = avatar.CurAttPhysx(),
          .AttMagic = avatar.CurAttMagic(),
          .DefPhysx = avatar.CurDefPhysx(),
          .DefMagic = avatar.CurDefMagic()};
}

// Returns the number minus 1. Cannot overflow, whatever number the server has sent.
int OneBelow(int number) { return AddSaturating(number, -1); }

// Returns the avatar's attributes at its present grade, but with the given number of stars and rebirths. Leaves out
// equipment and other bonuses.
SecondaryAttribs ValuesAtStar(const AvatarInst& avatar, int stars, int rebirths) {
  const RoleStarGrowthData* star = avatar.GetStarGrowthData(stars);
  return avatar.GetAttribsDataByGrade(avatar.Grade, star ? star->NextGradeGrowthID : avatar.MyData()->GradeGrowthID,
                                      rebirths);
}

// Fills one of the two columns that the player compares, with a row for each attribute.
void FillColumn(const Template<UIAvatarAttribItem>& prefab, const Ref<Grid>& root, std::span<const AttribType> attribs,
                const SecondaryAttribs& values) {
  RowList<UIAvatarAttribItem>().Rebuild(prefab, root, attribs, [&values](UIAvatarAttribItem& row, AttribType attrib) {
    row.Create(attrib, attrib == AttribType::Cost ? values.Cost : values.GetAttribValueByType(attrib), 0);
  });
}

void ShowStarsBelow(const Ref<SceneObject>& grid, int count) {
  if (!grid) return;
  const std::vector<Sprite*> stars = grid->AllBelow<Sprite>();
  ShowStars({stars.begin(), stars.end()}, count);
}

}  // namespace

UIAvatarUpgrade* UIManager::ShowUIAvatarUpdate(AvatarInst& avatar) {
  return Replace<UIAvatarUpgrade>(avatar, UIAvatarUpgrade::Reached::NewGrade);
}
UIAvatarUpgrade* UIManager::ShowWarriorUpStarResult(AvatarInst& avatar) {
  return Replace<UIAvatarUpgrade>({.Template = "UIWarriorUpStarResult"}, avatar, UIAvatarUpgrade::Reached::NewStar);
}

void UIAvatarUpgrade::Created() {
  Object().GetOrAdd<Panel>();
  Common::ShowMask(Object());
  Opened::Add(*this, [this] { OnClickClose(); });
  if (TweenScaleNewSkill) TweenScaleNewSkill->Stop();
  SetShown(TweenScaleNewSkill, false);
}

void UIAvatarUpgrade::Destroyed() {
  Common::CloseMask(Object());
  RaiseOpened(false);
  if (BattleManager::Instance) BattleManager::Instance->DoContinue();  // leaves the battle
}

void UIAvatarUpgrade::RaiseOpened(bool opened) {
  OnTheUIAvatarUpgradeOpened(*this, opened);
  OnUIAvatarUpgradeOpened(*this, opened);
}

// Shows what the new grade or star has changed.
void UIAvatarUpgrade::Create(AvatarInst& avatar_inst, Reached reached) {
  const bool has_new_star = reached == Reached::NewStar;
  m_avatar_inst = &avatar_inst;
  ShowTitle();
  SetShown(MyAvatarItemRoot, !has_new_star && MyAvatarItem);
  SetShown(UILabelGradeOld, !has_new_star);
  SetShown(UILabelGradeNew, !has_new_star);
  SetShown(AvatarIconStarRoot, has_new_star);
  if (!avatar_inst.MyData()) return;

  SetSprite(UISpriteIcon, avatar_inst.MyData()->Icon);
  if (has_new_star) {
    ShowStarUp();
  } else {
    ShowGradeUp();
  }
  const BattleManager* battle = BattleManager::Instance.Get();
  if (battle && avatar_inst.MyType() == AvatarType::Hero) ShowSkills(battle->SkillIDsOfButtons());
  PlayOpeningEffect();
}

void UIAvatarUpgrade::ShowTitle() {
  constexpr float BeyondTheEdges = 40;  // the background is wider than the screen by this many units
  const AvatarType type = m_avatar_inst->MyType();
  const std::string name = EscapeMarkup(m_avatar_inst->Name);
  SetText(UILabelTitle, Texts::Get(type == AvatarType::Boss ? "BossEvolutionFinish" : "AvatarUpgradeFinish"), name);
  SetText(UILabelName, name);
  if (UISpriteBg && type != AvatarType::Hero) UISpriteBg->SetWidth(Screen::Units().x + BeyondTheEdges);
}

// Each type of avatar has its own effect. If there is none for a boss or warrior, the effect of the hero is played.
void UIAvatarUpgrade::PlayOpeningEffect() {
  const AvatarType type = m_avatar_inst->MyType();
  const Template<EffectBase>* effect = type == AvatarType::Boss ? &PrefabEffectBoss : &PrefabEffectWarrior;
  if (type == AvatarType::Hero || !*effect) effect = &PrefabEffectHero;
  EffectManager::CreateEffect(*effect, &Object());
}

// Shows the attributes at the old grade, and those at the new grade with bonuses such as equipment.
void UIAvatarUpgrade::ShowGradeUp() {
  AvatarInst& avatar = *m_avatar_inst;
  const int old_grade = OneBelow(avatar.Grade);
  if (MyAvatarItem) MyAvatarItem->Create(&avatar);
  SetText(UILabelGradeOld, old_grade);
  SetText(UILabelGradeNew, avatar.Grade);
  const std::span<const AttribType> attribs = AttribsChangedByGrades(avatar.MyType());
  FillColumn(PrefabUIAttribItemOld, AttribRootOld, attribs,
             avatar.GetAttribsDataByGrade(old_grade, avatar.CurGradeGrowthID(), avatar.Age));
  FillColumn(PrefabUIAttribItemNew, AttribRootNew, attribs, ValuesWithBonuses(avatar));
  // A new grade does not change the number of stars, so no stars are shown.
  for (const Ref<Sprite>& star : OldStarList) SetShown(star, false);
  for (const Ref<Sprite>& star : NextStarList) SetShown(star, false);
}

// Shows the avatar's attributes and stars before and after it got a star.
void UIAvatarUpgrade::ShowStarUp() {
  const AvatarInst& avatar = *m_avatar_inst;
  // An avatar that already had all stars is reborn with one star. Age counts its rebirths.
  const bool is_reborn = avatar.Stars == 1 && avatar.Age > avatar.MyData()->Age;
  const int old_stars = is_reborn ? AvatarInst::MaxStars : OneBelow(avatar.Stars);
  const int old_age = is_reborn ? avatar.Age - 1 : avatar.Age;
  FillColumn(PrefabUIAttribItemOld, AttribRootOld, Cards::FightingAttribs, ValuesAtStar(avatar, old_stars, old_age));
  FillColumn(PrefabUIAttribItemNew, AttribRootNew, Cards::FightingAttribs,
             ValuesAtStar(avatar, avatar.Stars, avatar.Age));
  // At grade 1, neither a star nor a rebirth changes the attributes. A text explains why.
  SetShown(UILabelGradeTips, avatar.Grade == 1);
  SetText(UILabelGradeTips, Texts::Get(is_reborn ? "RebirthsRaiseGrades" : "StarsRaiseGrades"));
  // A template can show the stars in these two lists of sprites or in the two grids. Missing parts are skipped.
  ShowStars(OldStarList, old_stars);
  ShowStars(NextStarList, avatar.Stars);
  ShowStarsBelow(AvatarStarGridOne, old_stars);
  ShowStarsBelow(AvatarStarGridTwo, avatar.Stars);
  ShowIcons();
}

// Shows the avatar's icon twice: above the old attributes and above the new ones. The colour of the frame around it
// stands for the avatar's quality.
void UIAvatarUpgrade::ShowIcons() {
  const AvatarData& row = *m_avatar_inst->MyData();
  for (const Ref<Sprite>& icon : {AvatarSpriteOne, AvatarSpriteTwo}) SetSprite(icon, row.Icon);
  const int quality = Cards::QualityOf(row);
  if (quality <= 0) return;
  for (const Ref<Sprite>& frame : {UISpriteIconBGOne, UISpriteIconBGTwo}) {
    SetSprite(frame, Cards::FrameOfQuality(quality));
  }
}

// --- the skills of a hero ---

// Lists the hero's skills: first those that had a button in the battle, then new skills, then locked skills.
void UIAvatarUpgrade::ShowSkills(const std::vector<int>& battle_skill_ids) {
  constexpr float SkillHeight = 150, DelayPerSkill = 0.3f;
  if (!SkillRoot || !PrefabSkillIcon) return;
  std::vector<int> listed;
  const auto is_unlisted = [&listed](int id) { return id > 0 && std::ranges::find(listed, id) == listed.end(); };
  const auto take_next_place = [&listed](int id) {
    listed.push_back(id);
    return Vec3{0, (1 - static_cast<float>(listed.size())) * SkillHeight, 0};
  };

  for (const int id : battle_skill_ids) {
    if (is_unlisted(id)) CreateSkillIcon(id, SkillRoot.Get(), take_next_place(id));
  }
  float delay = 0;
  for (const int id : m_avatar_inst->CurSkillIDs) {
    delay += DelayPerSkill;
    if (is_unlisted(id)) Run(PresentNewSkill(id, take_next_place(id), delay));
  }
  // Adds further skills from the hero's table row, and shows them as locked.
  const std::array<int, 5> learnable = m_avatar_inst->MyData()->SkillIDs();
  const std::size_t taken_places = listed.size();
  for (std::size_t i = taken_places; i < learnable.size(); ++i) {
    if (is_unlisted(learnable[i])) CreateLockedIcon(learnable[i], take_next_place(learnable[i]));
  }
}

// Shows a skill as locked, with the grade that it needs.
void UIAvatarUpgrade::CreateLockedIcon(int skill_id, const Vec3& place) {
  const UIHomeSkillBlock* icon = CreateSkillIcon(skill_id, SkillRoot.Get(), place);
  if (!icon || !icon->MyData()) return;
  SetText(icon->UILabelName, Texts::Get("LockedByGrade"), "", icon->MyData()->NeedGrade);
  SetColor(icon->UILabelName, Palette::Grey);
}

UIHomeSkillBlock* UIAvatarUpgrade::CreateSkillIcon(int skill_id, SceneObject* parent, const Vec3& place) {
  UIHomeSkillBlock* icon = PrefabSkillIcon.Create(parent);
  if (!icon) return nullptr;
  icon->Create(m_avatar_inst, skill_id);
  icon->Object().Position = place;
  return icon;
}

// Presents a newly learnt skill in the middle of the screen, and then lets it fly to its place in the list.
Routine UIAvatarUpgrade::PresentNewSkill(int skill_id, Vec3 place, float delay) {
  constexpr float SecondsOfStay = 3, SecondsOfFlight = 0.6f;
  SetShown(UIBtnConfirm, false);
  co_await Seconds(delay);
  Ref<UIHomeSkillBlock> icon;
  if (TweenScaleNewSkill) {
    SetShown(TweenScaleNewSkill, true);
    TweenScaleNewSkill->PlayForward();
    icon = CreateSkillIcon(skill_id, &TweenScaleNewSkill->Object(), {});
    CommonNetwork::BeginWarning(Texts::Get("StudyNewSkill"), Palette::White);
    co_await Seconds(SecondsOfStay);
    TweenScaleNewSkill->PlayReverse();
    icon->Object().SetParent(SkillRoot.Get(), KeepPlace::InWorld);
    icon->Object().Scale = {1, 1, 1};
    TweenPosition::Begin(icon->Object(), SecondsOfFlight, place);
    co_await Seconds(SecondsOfFlight);
  } else {
    icon = CreateSkillIcon(skill_id, SkillRoot.Get(), place);
  }
  if (icon->MyData()) icon->PlayEffect(/*icon_name=*/icon->MyData()->Icon);
  SetShown(UIBtnConfirm, true);
}
