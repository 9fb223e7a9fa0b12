#include "ui/avatars/heroes/UIHeroEquipItem.h"

#include <algorithm>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/widgets/UINums.h"
#include "app/widgets/UIPriceItem.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "scene/effects/EffectBase.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarAttribItem.h"

COMPONENT(UIHeroEquipItem)

namespace {

using EquipAttribs = std::vector<std::pair<AttribType, int>>;

// Lists the attributes that a piece of equipment has at the given grade.
void ListEquipAttribs(const std::vector<Ref<UIAvatarAttribItem>>& rows, const EquipData* equip, int grade) {
  EquipAttribs attribs = equip ? Common::GetEquipAttribs(*equip, grade) : EquipAttribs();
  std::erase_if(attribs, [](const auto& each) { return each.second < 1; });
  FillWidgets(rows, attribs, [](UIAvatarAttribItem& row, const auto& each) {
    row.Create(each.first, UIAvatarAttribItem::NoValue, static_cast<float>(each.second));
  });
}

// Returns the last attribute in the equipment's list that is above 0, and its gain from `old_grade` to `grade`.
std::pair<AttribType, int> GainOfLastAttrib(const EquipData& equip, int old_grade, int grade) {
  const EquipAttribs before = Common::GetEquipAttribs(equip, old_grade), now = Common::GetEquipAttribs(equip, grade);
  for (std::size_t last = now.size(); last-- > 0;) {
    if (now[last].second >= 1) return {now[last].first, now[last].second - before[last].second};
  }
  return {};
}

}  // namespace

void UIHeroEquipItem::Created() {
  UIHeroItemBase::Created();
  Listen(EquipInfo::OnEquipInstUpgrade, &UIHeroEquipItem::OnEquipInstUpgrade);
  Listen(EquipInfo::OnEquipInstEvolution, &UIHeroEquipItem::OnEquipInstEvolution);
  Listen(AvatarInfo::OnAvatarInstUpgrade, &UIHeroEquipItem::UpdateStatus);  // the chief's grade limits his equipment
}

void UIHeroEquipItem::Create(EquipInst& inst) {
  MyInst = &inst;
  UpdateStatus();
}

void UIHeroEquipItem::Create(const EquipData& equip_data, int grade) {
  MyInst = nullptr;
  MyData = &equip_data;
  m_grade = grade;
  UpdateStatus();
}

// --- display ---

// Shows the piece of equipment, with its grade, attributes and prices. If the tables of this client do not contain the
// piece, its description is empty.
void UIHeroEquipItem::UpdateStatus() {
  static const EquipData Unknown;
  if (MyInst) {
    MyData = MyInst->MyData();
    m_grade = MyInst->Grade;
  }
  const EquipData& row = MyData ? *MyData : Unknown;
  const std::string_view type_name = row.MyType().Name();
  const bool shows_type = ShowTypeName && Texts::Has(type_name);  // instead of the name of the piece
  SetText(UILabelName, shows_type ? Texts::Get(type_name) : row.Name);
  SetText(UILabelInfo, row.Info);
  SetText(UILabelGrade, m_grade);
  SetText(UILabelGradeNext, AddSaturating(m_grade, 1));
  ShowIcon(row.Icon);
  Cards::ShowStarsOfTier(StarList, row.EvoGrade);
  ShowUpgrade();
  ShowEvolution();
  ShowAttribs();
  UpdateNums();
}

// Shows the price of the next grade, and the price of a quick upgrade by several grades. Hides both, with their
// buttons, if there is no next grade.
void UIHeroEquipItem::ShowUpgrade() {
  const std::optional<ProductStack> price = MyInst ? MyInst->GetUpgradeResource() : std::nullopt;
  CreateUpgradePriceList(price ? ProductStacks{*price} : ProductStacks(), CostText::Plain);
  SetShown(UIBtnUpgrade, price.has_value());
  SetShown(UIBtnQuickUpgrade, price.has_value());
  SetShown(UIPriceItemQuickUpgrade, price.has_value());
  if (UIPriceItemQuickUpgrade && price) UIPriceItemQuickUpgrade->CreateCost(*MyInst->GetTopUpgradeResource());
  SetShown(UpgradeRoot, price.has_value());
}

// Shows the price of the next evolution, and either its button or the reason why the piece cannot evolve yet.
void UIHeroEquipItem::ShowEvolution() {
  const EquipEvolutionData* next = MyInst && MyData ? MyInst->GetEvolutionData() : nullptr;
  CreateEvoPriceList(next ? next->StorageInstList() : ProductStacks());
  const std::string obstacle = ObstacleToEvolution(next);
  const bool is_button_shown = obstacle.empty();
  SetText(UILabelUnLockEvo, obstacle);
  SetShown(UILabelUnLockEvo, !is_button_shown);
  SetShown(UIBtnEvolution, is_button_shown);
  // If goods are missing, the button only looks disabled. A tap on it then shows a warning (OnClickEvolution).
  if (UIBtnEvolution && is_button_shown) UIBtnEvolution->ShowDisabled(!MyInst->CanEvolution(PayWith::Goods));
}

// Returns the text that says why the equipment cannot evolve, or "" if it can. Does not check the price.
std::string UIHeroEquipItem::ObstacleToEvolution(const EquipEvolutionData* next) const {
  const std::string lock_of_tab = UIBtnEvolution ? Cards::LockOfHeroTab("PrefabUIHeroEquipEvo") : "";
  if (!lock_of_tab.empty()) return lock_of_tab;
  if (!next) return Texts::Get("EvolutionFull");
  if (m_grade >= next->NeedGrade) return "";
  return FormatText(Texts::Get("TaskLockedByHomeGrade"), MyData->Name, next->NeedGrade);
}

void UIHeroEquipItem::ShowAttribs() {
  ListEquipAttribs(CurrentAttribList, MyData, m_grade);
  ListEquipAttribs(UpgradeAttribList, MyData, AddSaturating(m_grade, 1));
}

// Shows a badge if the player can upgrade the piece now or, on the page for evolutions, let it evolve.
int UIHeroEquipItem::UpdateNums() {
  return ShowNums(MyInst && (IsUpgrade ? MyInst->CanUpgrade(PayWith::Goods) : MyInst->CanEvolution(PayWith::Goods)));
}

void UIHeroEquipItem::UpdateSelection(bool on_select) {
  IsSelected = on_select;
  const std::string background = m_org_bg_name + (on_select ? "On" : "");
  UIBtnBG ? UIBtnBG->SetNormalSprite(background) : SetSprite(UISpriteBG, background);
  if (UISpriteSelect) UISpriteSelect->SetOn(on_select);
}

// --- buttons ---

// Selects the piece of equipment, and plays the sound for its type.
void UIHeroEquipItem::OnClickIcon() {
  const EquipType type = MyData ? MyData->MyType() : EquipType();
  AudioClipClick = AudioClipClickOther;
  if (type == EquipType::Body) AudioClipClick = AudioClipClickBody;
  if (type == EquipType::Weapon) AudioClipClick = AudioClipClickWeapon;
  UIHeroItemBase::OnClickIcon();
  OnUIHeroEquipItemClick(*this);
}

bool UIHeroEquipItem::CanUpgradeOrWarn() const {
  if (!MyInst) return false;
  if (MyInst->CanUpgrade(PayWith::GoodsAndDiamonds)) return MyInst->GetUpgradeResource().has_value();
  Warn("TargetCantGreaterThanHero", Texts::Get("Equip"));
  return false;
}

// Upgrades the piece by one grade. If goods are missing, offers to pay with diamonds.
void UIHeroEquipItem::OnClickUpgrade() {
  if (!CanUpgradeOrWarn() || !CanSend()) return;
  PayOrOfferDiamonds(*this, {*MyInst->GetUpgradeResource()}, [this, piece = MyInst](PayWith pay_with) {
    if (piece == MyInst && piece->Upgrade(pay_with, /*to_top=*/false))
      AvatarMessages::SubmitEquipUp(piece->ID, pay_with, /*quick=*/false);
  });
}

// Upgrades the piece by as many grades as the goods in stock can pay, at most to the chief's grade.
void UIHeroEquipItem::OnClickQuickUpgrade() {
  if (!CanUpgradeOrWarn() || !CanSend()) return;
  if (MyInst->Upgrade(PayWith::Goods, /*to_top=*/true)) {
    AvatarMessages::SubmitEquipUp(MyInst->ID, PayWith::Goods, /*quick=*/true);
  } else {
    Warn("NotEnoughProduct", Cards::ProductName(MyInst->GetUpgradeResource()->ProtoID));
  }
}

// Turns the piece of equipment into its next kind, or warns that its grade is too low or goods are missing.
void UIHeroEquipItem::OnClickEvolution() {
  const EquipEvolutionData* next = MyInst && MyData ? MyInst->GetEvolutionData() : nullptr;
  if (!next) return;
  if (!MyInst->CanEvolution(PayWith::GoodsAndDiamonds))
    return Warn("PleaseUpgradeBuildingToGrade", MyData->Name, next->NeedGrade);
  if (!CanSend()) return;
  if (!MyInst->Evolution(PayWith::Goods)) return Warn("CannotEvolutionWithoutDNA");
  AvatarMessages::SubmitEquipEvolution(MyInst->ID, PayWith::Goods);
}

// --- changes of equipment ---

// The upgraded piece can be one that this widget does not show.
void UIHeroEquipItem::OnEquipInstUpgrade(EquipInst& equip) {
  const int old_grade = m_grade;
  UpdateStatus();  // sets m_grade to the new grade
  if (&equip != MyInst || !MyData) return;
  CelebrateUpgrade(MyData->Icon);
  // The text with the gain floats up from the details of the piece, not from its row in the list.
  const bool shows_details = static_cast<bool>(UIBtnQuickUpgrade);
  if (!shows_details || !UISpriteIcon) return;
  // If the piece has several attributes, only the gain of the last one is shown.
  const auto [attrib, gain] = GainOfLastAttrib(*MyData, old_grade, m_grade);
  if (gain <= 0) return;
  Common::CreateFloatUpText(&UISpriteIcon->Object(), /*delta=*/{}, Texts::Get(attrib.Name()), static_cast<float>(gain));
}

void UIHeroEquipItem::OnEquipInstEvolution(EquipInst& equip) {
  UpdateStatus();
  if (&equip != MyInst || !MyData) return;
  PlayEffect(MyData->Icon);
  Common::PlaySound(AudioClipEvolution);
}
