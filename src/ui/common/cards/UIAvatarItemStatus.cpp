#include <algorithm>

#include "app/Common.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UINums.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/SkillRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/buildings/BuildingInst.h"
#include "platform/ui/Lists.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/common/cards/UIHomeSkillBlock.h"
#include "ui/common/cards/UIWarriorItemSlot.h"
#include "world/buildings/Building.h"

// The functions of UIAvatarItem that fill most widgets of the card.

namespace {

// Returns the sign for the class of an avatar, such as "坦" for a tank.
const char* MarkOfClass(AvatarCatalog catalog) {
  constexpr std::pair<AvatarCatalog, const char*> Marks[] = {
      {AvatarCatalog::Fighter, "攻"},  {AvatarCatalog::Tank, "坦"}, {AvatarCatalog::Support, "辅"},
      {AvatarCatalog::LongShot, "射"}, {AvatarCatalog::Mage, "法"}, {AvatarCatalog::Flying, "空"}};
  for (const auto& [each, mark] : Marks) {
    if (each == catalog) return mark;
  }
  return "";
}

// Returns the skills that a card lists, in the order of their types. Leaves out normal attacks and skills that are only
// parts of another skill.
std::vector<int> SkillsWorthShowing(std::span<const int> ids) {
  // Skills that the avatar casts like an attack (External) come first, then those that take effect by themselves.
  constexpr SkillType Order[] = {SkillType::External, SkillType::Internal, SkillType::Leader, SkillType::OnDeath,
                                 SkillType::OnDamage};
  std::vector<int> shown;
  for (const SkillType type : Order) {
    std::ranges::copy_if(ids, std::back_inserter(shown), [type](int id) {
      const SkillData* skill = id > 0 ? DataBank().GetSkillData(id) : nullptr;
      return skill && skill->ParentID == 0 && skill->Type == type;
    });
  }
  return shown;
}

}  // namespace

// Updates the card after a change of the avatar, or of the goods for improving it.
void UIAvatarItem::UpdateStatus() {
  if (MyInst && MyInst->MyData() != MyData) {  // the avatar has evolved into another kind
    MyData = MyInst->MyData();
    ShowIdentity();
  }
  if (MyInst) SetText(UILabelName, EscapeMarkup(MyInst->Name));
  ShowQuality();
  ShowRanks();
  ShowSkills();
  ShowPower();
  UIWarriorItemSlot::FillSlots(EvoItemList, IsRecruited() ? MyInst : nullptr);

  m_can_recruit = false;  // ShowRecruitCost sets it to true if the tribe has enough goods to recruit the avatar
  // Hides all prices. ShowGrowthCosts and ShowRecruitCost then show those that this avatar needs.
  for (const Ref<Component>& cost : std::initializer_list<Ref<Component>>{
           UIPriceItemRecruit, UIPriceItemUpgrade, UIPriceItemEvolution, UILabelSpirit, UISliderSpirit}) {
    SetShown(cost, false);
  }
  // ShowGrowthCosts and ShowRecruitCost also return a text for the player, such as what prevents the next upgrade.
  const std::string hint = IsRecruited() ? ShowGrowthCosts() : ShowRecruitCost();
  SetText(UILabelLockTitle, hint);
  ShowAsOwned(UISpriteBG, MyInst || m_can_recruit);  // if neither, the card shows only a silhouette
  if (IsRecruited()) SetShown(LabelRecuitNumber, false);

  UpdateNums();
  UpdateAttribes();
  ChangeSelection(IsSelected);
}

// Shows or hides the red badge.
void UIAvatarItem::UpdateNums() {
  if (!UINumsUp) return;
  if (!IsRecruited()) return UINumsUp->UpdateNums(m_can_recruit);
  UINumsUp->UpdateNums(MyInst->CanPlusStar() || MyInst->CanUseItem() ||
                       MyInst->CanEvolution(/*check_items=*/true, /*check_money=*/true) ||
                       Cards::HasExpForGrade(*MyInst));
}

// Fills the widgets that do not depend on the progress of the avatar.
void UIAvatarItem::ShowIdentity() {
  static const AvatarData Unknown;
  const AvatarData& row = MyData ? *MyData : Unknown;
  SetSprite(UISpriteIcon, row.Icon);
  SetText(UILabelName, MyInst ? EscapeMarkup(MyInst->Name) : row.Name);
  SetText(UILabelInfo, row.Info);
  SetText(UILabelCost, CeilToInt(row.Cost));
  SetText(UILabelCatalog, MarkOfClass(row.MyCatalog()));  // the avatar's "catalog" is its class, such as tank
  SetSprite(UISpriteCatalog, row.Catalog == 0 ? "" : "Catalog" + std::string(row.MyCatalog().Name()));
}

// Colours the card by the quality of its warrior. Other avatars and enemies have none: for them, only removes the
// colours of an earlier warrior.
void UIAvatarItem::ShowQuality() {
  const int quality = MyData ? Cards::QualityOf(*MyData) : 0;
  const bool is_warrior = quality > 0;
  if (!is_warrior && !m_has_shown_warrior) return;
  m_has_shown_warrior = true;
  const AvatarLevelData* level = DataBank().AvatarLevelDB.Find(quality);
  const Color color = Common::GetColorByLevel(quality);
  const std::string frame = Cards::FrameOfQuality(quality);
  SetText(UILabelColorName, level ? level->Name : "");
  SetColor(UILabelColorName, color);
  SetColor(UISpriteTitleBG, color);
  SetSprite(UISpriteIconBG, frame);
  SetSprite(UISpriteCatalogBG, frame + "_a");
}

// Shows the avatar's grade, level and stars.
void UIAvatarItem::ShowRanks() {
  const int grade = MyInst && MyInst->Grade != 0 ? MyInst->Grade : 1;
  SetShown(UILabelGrade, MyInst != nullptr);
  SetText(UILabelGrade, grade);
  SetShown(UILabelGradeNext, IsRecruited());
  SetText(UILabelGradeNext, AddSaturating(grade, 1));

  const int level = IsRecruited() ? MyInst->Level : 0;
  SetShown(UILabelLevel, level > 0);
  SetText(UILabelLevel, level);
  if (UILabelNextColorName) {
    const int next = AddSaturating(level, 1);
    // Each level has a colour. This label shows the name of the next level's colour, in that colour.
    UILabelNextColorName->Object().Show(IsRecruited() && DataBank().AvatarLevelDB.Find(next));
    UILabelNextColorName->SetText(Common::GetColorNameByLevel(next));
    UILabelNextColorName->SetColor(Common::GetColorByLevel(next));
  }
  // Has no effect, because no layout file contains UISpriteNumList.
  const int produced_count = MyInst ? MyInst->ProducedCount : 0;
  for (int i = 0; i < std::ssize(UISpriteNumList); ++i) UISpriteNumList[i]->SetOn(i < produced_count);
  ShowStarRows();
}

// Shows the stars that the avatar has, and in a second row one star more.
void UIAvatarItem::ShowStarRows() {
  if (UILabelRebirth) UILabelRebirth->SetText(IsRecruited() ? Cards::NextStarStage(*MyInst) : "");
  const int stars = IsRecruited() ? std::clamp(MyInst->Stars, 0, AvatarInst::MaxStars) : 0;
  const bool can_gain_stars = IsRecruited() && MyInst->GetStarGrowthData(1);
  ShowStarRow(StarList, StarRoot, stars, ShowLeftStar && can_gain_stars);
  ShowStarRow(NextStarList, NextStarRoot, IsRecruited() ? stars + 1 : 0);
}

// Shows `count` stars: sprites from `list` or, if it is empty, new objects below `root`. With show_left, the rest of
// the list stays visible, but dark.
void UIAvatarItem::ShowStarRow(const std::vector<Ref<Sprite>>& list, const Ref<SceneObject>& root, int count,
                               bool show_left) {
  ShowStars(list, count);
  for (int i = 0; i < std::ssize(list); ++i) SetShown(list[i], show_left || i < count);
  if (!list.empty() || !root || !PrefabStar || std::cmp_equal(root->ChildCount(), count)) return;
  root->DestroyChildren();
  for (int i = 0; i < count; ++i) PrefabStar.Create(root.Get());
  RowRoot(root).Arrange();
}

// For a hero, lists the skills that he has learnt. For other avatars, lists all skills that they can have.
void UIAvatarItem::ShowSkills() {
  if (SkillList.empty()) return;
  std::vector<int> ids;
  if (MyData) {
    const bool is_hero = MyInst && MyData->Type == AvatarType::Hero;
    ids = is_hero ? SkillsWorthShowing(MyInst->MySkillIDs) : SkillsWorthShowing(MyData->SkillIDs());
  }
  FillWidgets(SkillList, ids, [this](UIHomeSkillBlock& block, int id) { block.Create(MyInst, id); });
}

// Shows a price, such as that of the next upgrade, and how much of it the tribe has.
void UIAvatarItem::ShowCost(const Ref<UIPriceItem>& widget, int product_id, int need, CostText text) {
  if (!widget && !UISliderSpirit && !UILabelSpirit) return;
  const int stock = AccountInfo::MyStock(product_id);
  if (widget) widget->CreateCost({product_id, need}, text);
  SetValue(UISliderSpirit, Fraction(stock, need));  // despite its name, not only for spirits
  SetText(UILabelSpirit, Common::GetNeedNumStringLine(need, stock));
  SetShown(widget, true);
  SetShown(UISliderSpirit, true);
  SetShown(UILabelSpirit, true);
}

// Shows the avatar's experience and what its growth costs. Returns a text if the avatar is busy or its
// building needs a higher grade, otherwise "".
std::string UIAvatarItem::ShowGrowthCosts() {
  const RoleGradeExpData* next = MyInst->NextGradeExpData();
  SetValue(UIProcessBarExp, next ? Fraction(MyInst->Exp, next->NeedExp) : 1);
  if (UILabelHeroExp) UILabelHeroExp->SetText(next ? FormatText("{0}/{1}", MyInst->Exp, next->NeedExp) : "");
  // UpdateStatus has hidden all costs. They stay hidden while the avatar is busy.
  if (MyInst->IsUpgrading) return Texts::Get("IsUpgrading");
  if (MyInst->IsEvoluting) return Texts::Get("IsEvoluting");

  std::string state;
  const BuildingInst* building = next && OwnerBuilding ? OwnerBuilding->MyInst : nullptr;
  const bool can_upgrade = building && building->Grade >= next->BuildingGrade;
  if (can_upgrade) {
    ShowCost(UIPriceItemUpgrade, next->ResourceID1, next->ResourceNum1, CostText::Plain);
  } else if (building && building->MyData()) {
    state = FormatText(Texts::Get("NeedBuildinGrade"), building->MyData()->Name, next->BuildingGrade);
  }
  if (const RoleEvolutionData* evolution = MyInst->NextEvolutionData()) {
    ShowCost(UIPriceItemEvolution, evolution->ResourceID1, evolution->ResourceNum1, CostText::Plain);
  }
  return state;
}

// Shows what it costs to recruit the avatar. Returns a line that says whether the tribe has collected enough.
std::string UIAvatarItem::ShowRecruitCost() {
  SetValue(UIProcessBarExp, 0);  // an avatar that is not recruited has no experience yet
  SetText(UILabelHeroExp, "");
  // For each avatar that the player can recruit, the table of products has a row with the same ID, with the price.
  const ProductData* price = MyData ? DataBank().GetProductData(MyData->ID) : nullptr;
  if (!price) return "";
  ShowCost(UIPriceItemRecruit, price->ResourceID1, price->ResourceNum1, CostText::WithStock);
  m_can_recruit = AccountInfo::MyStock(price->ResourceID1) >= price->ResourceNum1;
  if (m_can_recruit) return Texts::Get("CanRecruit");
  return FormatText(Texts::Get("CollectSpiritToRecruit"), MyData->Name, Cards::PriceName(MyData->ID));
}

// Shows how much power the avatar has left. Some of the widgets for this are hidden at full power.
void UIAvatarItem::ShowPower() {
  constexpr Color NoPower{1, 0, 0};
  const bool is_tired = IsRecruited() && MyInst->CurPower() < MyInst->MaxPower();
  const float part = is_tired ? Fraction(MyInst->CurPower(), MyInst->MaxPower()) : 1;
  SetShown(UILabelNoPowerTips, is_tired && MyInst->Type == AvatarType::Boss);
  SetShown(UISliderPower, is_tired || (AlwaysShowPower && IsRecruited()));
  SetShown(UILabelPower, IsRecruited());
  SetShown(UILabelPowerRecoverTime, is_tired);
  SetValue(UISliderPower, part);
  SetColor(UISpritePower, Lerp(NoPower, Palette::White, part));
  const double percent = RoundTo(part * 100.0, 4);  // 0.3f is slightly above 0.3, and would be rounded up to 31 %
  SetText(UILabelPower, "{0}%", CeilToInt(percent));
  SetText(UILabelPowerRecoverTime, "{0}%", percent);  // despite its name, this label shows the exact percentage
}
