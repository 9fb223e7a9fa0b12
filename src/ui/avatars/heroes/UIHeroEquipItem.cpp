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

void ListEquipAttribs(const std::vector<Ref<UIAvatarAttribItem>>& rows, const EquipData* equip, int grade) {
  EquipAttribs attribs = equip ? Common::GetEquipAttribs(*equip, grade) : EquipAttribs();
  std::erase_if(attribs, [](const auto& each) { return each.second < 1; });
  FillWidgets(rows, attribs, [](UIAvatarAttribItem& row, const auto& each) {
    row.Create(each.first, UIAvatarAttribItem::NoValue, static_cast<float>(each.second));
  });
}

// What its last attribute has gained from one grade to another.
std::pair<AttribType, int> Gain(const EquipData& equip, int old_grade, int grade) {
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
  Listen(AvatarInfo::OnAvatarInstUpgrade, &UIHeroEquipItem::UpdateStatus);  // a piece rises as far as its wearer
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

// --- what it shows ---

void UIHeroEquipItem::UpdateStatus() {
  static const EquipData Unknown;
  if (MyInst) {
    MyData = MyInst->MyData();
    m_grade = MyInst->Grade;
  }
  const EquipData& row = MyData ? *MyData : Unknown;
  SetText(UILabelName, ShowTypeName && Texts::Has(row.MyType().Name()) ? Texts::Get(row.MyType().Name()) : row.Name);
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

void UIHeroEquipItem::ShowUpgrade() {
  const std::optional<ProductStack> price = MyInst ? MyInst->GetUpgradeResource() : std::nullopt;
  CreateUpgradePriceList(price ? ProductStacks{*price} : ProductStacks(), CostText::Plain);
  SetShown(UIBtnUpgrade, price.has_value());
  SetShown(UIBtnQuickUpgrade, price.has_value());
  SetShown(UIPriceItemQuickUpgrade, price.has_value());
  if (UIPriceItemQuickUpgrade && price) UIPriceItemQuickUpgrade->CreateCost(*MyInst->GetTopUpgradeResource());
  SetShown(UpgradeRoot, price.has_value());
}

void UIHeroEquipItem::ShowEvolution() {
  const EquipEvolutionData* next = MyInst && MyData ? MyInst->GetEvolutionData() : nullptr;
  CreateEvoPriceList(next ? next->StorageInstList() : ProductStacks());

  std::string lock = UIBtnEvolution ? Cards::LockOfHeroTab("PrefabUIHeroEquipEvo") : "";
  if (lock.empty() && !next) lock = Texts::Get("EvolutionFull");
  if (lock.empty() && m_grade < next->NeedGrade) {
    lock = FormatText(Texts::Get("TaskLockedByHomeGrade"), MyData->Name, next->NeedGrade);
  }
  SetText(UILabelUnLockEvo, lock);
  SetShown(UILabelUnLockEvo, !lock.empty());
  SetShown(UIBtnEvolution, lock.empty());
  if (UIBtnEvolution && lock.empty()) UIBtnEvolution->ShowDisabled(!MyInst->CanEvolution(PayWith::Goods));
}

void UIHeroEquipItem::ShowAttribs() {
  ListEquipAttribs(CurrentAttribList, MyData, m_grade);
  ListEquipAttribs(UpgradeAttribList, MyData, AddSaturating(m_grade, 1));
}

int UIHeroEquipItem::UpdateNums() {
  return ShowNums(MyInst && (IsUpgrade ? MyInst->CanUpgrade(PayWith::Goods) : MyInst->CanEvolution(PayWith::Goods)));
}

void UIHeroEquipItem::UpdateSelection(bool on_select) {
  IsSelected = on_select;
  const std::string background = m_org_bg_name + (on_select ? "On" : "");
  UIBtnBG ? UIBtnBG->SetNormalSprite(background) : SetSprite(UISpriteBG, background);
  if (UISpriteSelect) UISpriteSelect->SetOn(on_select);
}

// --- what the player does ---

void UIHeroEquipItem::OnClickIcon() {
  const EquipType type = MyData ? MyData->MyType() : EquipType();
  AudioClipClick = type == EquipType::Body     ? AudioClipClickBody
                   : type == EquipType::Weapon ? AudioClipClickWeapon
                                               : AudioClipClickOther;
  UIHeroItemBase::OnClickIcon();
  OnUIHeroEquipItemClick(*this);
}

bool UIHeroEquipItem::HasRoomToGrow() const {
  if (!MyInst) return false;
  if (MyInst->CanUpgrade(PayWith::GoodsAndDiamonds)) return MyInst->GetUpgradeResource().has_value();
  Warn("TargetCantGreaterThanHero", Texts::Get("Equip"));
  return false;
}

void UIHeroEquipItem::OnClickUpgrade() {
  if (!HasRoomToGrow() || !CanSend()) return;
  PayOrOfferDiamonds(*this, {*MyInst->GetUpgradeResource()}, [this, piece = MyInst](PayWith pay_with) {
    if (piece == MyInst && piece->Upgrade(pay_with, false)) AvatarMessages::SubmitEquipUp(piece->ID, pay_with, false);
  });
}

void UIHeroEquipItem::OnClickQuickUpgrade() {
  if (!HasRoomToGrow() || !CanSend()) return;
  if (MyInst->Upgrade(PayWith::Goods, true)) {
    AvatarMessages::SubmitEquipUp(MyInst->ID, PayWith::Goods, true);
  } else {
    Warn("NotEnoughProduct", Cards::ProductName(MyInst->GetUpgradeResource()->ProtoID));
  }
}

void UIHeroEquipItem::OnClickEvolution() {
  const EquipEvolutionData* next = MyInst && MyData ? MyInst->GetEvolutionData() : nullptr;
  if (!next) return;
  if (!MyInst->CanEvolution(PayWith::GoodsAndDiamonds))
    return Warn("PleaseUpgradeBuildingToGrade", MyData->Name, next->NeedGrade);
  if (!CanSend()) return;
  if (!MyInst->Evolution(PayWith::Goods)) return Warn("CannotEvolutionWithoutDNA");
  AvatarMessages::SubmitEquipEvolution(MyInst->ID, PayWith::Goods);
}

// --- what happens to the pieces; all are paid from one stock ---

void UIHeroEquipItem::OnEquipInstUpgrade(EquipInst& equip) {
  const int old_grade = m_grade;
  UpdateStatus();
  if (&equip != MyInst || !MyData) return;
  CelebrateUpgrade(MyData->Icon);
  const auto [attrib, gain] = Gain(*MyData, old_grade, m_grade);
  if (!UIBtnQuickUpgrade || !UISpriteIcon || gain <= 0) return;  // it is told beside the button alone
  Common::CreateFloatUpText(&UISpriteIcon->Object(), {}, Texts::Get(attrib.Name()), static_cast<float>(gain));
}

void UIHeroEquipItem::OnEquipInstEvolution(EquipInst& equip) {
  UpdateStatus();
  if (&equip != MyInst || !MyData) return;
  PlayEffect(MyData->Icon);
  Common::PlaySound(AudioClipEvolution);
}
