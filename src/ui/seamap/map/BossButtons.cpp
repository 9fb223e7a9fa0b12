#include "ui/seamap/map/BossButtons.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/panels/Opened.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "scene/effects/EffectManager.h"
#include "ui/common/Portraits.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskLeftMenu.h"

COMPONENT(UIBtnTaskBossList)
COMPONENT(UIBtnTaskWarrior)
COMPONENT(UITaskWarriorPowerRecInfo)
COMPONENT(UITaskWarriorIcon)

namespace {

std::vector<AvatarInst*> OwnAvatars(AvatarType type) {
  std::vector<AvatarInst*> avatars = SeaMap::MyTribe().RecruitedAvatars(type);
  std::erase_if(avatars, [type](const AvatarInst* each) {
    return !each->MyData() || (type == AvatarType::Boss && !each->MyData()->CanLord);
  });
  return avatars;
}

bool HasFullPower(const AvatarInst* avatar) { return avatar->CurPower() >= avatar->MaxPower(); }

// Shows an avatar's power (0 to 1) as a bar, which is red at 0 and white at 1. In between, a higher `paleness` makes
// the red paler.
void ShowPowerBar(const Ref<ProgressBar>& bar, const Ref<Sprite>& fill, float power, float paleness) {
  SetValue(bar, power);
  SetColor(fill, power < 1 ? Lerp(Color{1, 0, 0}, Palette::White, power * paleness) : Palette::White);
}

}  // namespace

// --- the list ---

void UIBtnTaskBossList::Subscribe() {
  RecountOn(AvatarInst::OnAvatarInstPowerUpdate, RecordEvents::OnGetAvatarInstData);
  Listen(UITaskLeftMenu::OnTaskLeftMemuOpen, [this](SceneObject* owner, bool opened) {
    if (opened && owner != &Object()) SetShowCornerMenu(false);
  });
}

// Updates the button. Always returns 0, because the button has no badge.
int UIBtnTaskBossList::Count() {
  const std::vector<AvatarInst*> bosses = OwnAvatars(AvatarType::Boss);
  ShowBosses(bosses);
  CountAgainAfterRecovery(bosses);
  return 0;
}

// Shows how many of the bosses have full power, such as "2/3", and as many of their portraits as the template has room
// for.
void UIBtnTaskBossList::ShowBosses(const std::vector<AvatarInst*>& bosses) {
  const auto rested = std::ranges::count_if(bosses, HasFullPower);
  const bool are_all_rested = rested == std::ssize(bosses);
  FillWidgets(IconList, bosses, [](Sprite& icon, const AvatarInst* boss) { ShowPortrait(icon, boss->ProtoID); });
  SetShown(CountPlate, !bosses.empty());
  SetText(UILabelCount, are_all_rested ? "{0}/{1}" : "[ff8080]{0}[-]/{1}", rested, bosses.size());
  SetShown(UISpriteIcon, bosses.empty());  // takes the place of the portraits
  ShowAsOwned(UISpriteIcon, false);
}

// Updates the button again when the next boss has recovered. Waits one second longer than necessary, so that the boss
// certainly has full power by then.
void UIBtnTaskBossList::CountAgainAfterRecovery(const std::vector<AvatarInst*>& bosses) {
  std::optional<float> shortest_wait;
  for (const AvatarInst* boss : bosses) {
    if (HasFullPower(boss)) continue;
    const float wait = boss->RemainRecoverPowerTime();
    shortest_wait = std::min(shortest_wait.value_or(wait), wait);
  }
  m_next_ready = shortest_wait ? After(*shortest_wait + 1, [this] { UpdateStatus(); }) : TimedCall();
}

// Opens or closes the list of bosses. Other menus at the side of the map close when this one opens.
void UIBtnTaskBossList::OnClickIcon() {
  UIBtnCorner::OnClickIcon();
  UITaskLeftMenu::OnTaskLeftMemuOpen(&Object(), ShowCornerMenu());
  if (OwnAvatars(AvatarType::Boss).empty()) return Warn("NoBoss");
  const Entries* bosses = GetPromotionBtnList(PromotionType::Boss);
  if (ShowCornerMenu() && !bosses->empty()) Opened::AddMenu(*bosses->front(), [this] { SetShowCornerMenu(false); });
}

// --- a boss ---

void UIBtnTaskWarrior::Subscribe() {
  Listen(AvatarInst::OnAvatarInstPowerUpdate, [this](AvatarInst& avatar) {
    if (&avatar == m_avatar_inst) UpdatePower();
  });
}

void UIBtnTaskWarrior::StandFor(AvatarInst& avatar) {
  m_avatar_inst = &avatar;
  ShowPortrait(UISpriteIcon, avatar.ProtoID);
  SetText(UILabelName, avatar.Name);
  UpdatePower();
}

// Starts a countdown that fills the bar as the avatar recovers.
void UIBtnTaskWarrior::UpdatePower() {
  const auto seconds_left = [this] { return m_avatar_inst->RemainRecoverPowerTime(); };
  const auto show = [this, seconds_left](int whole_seconds) {
    // The bar needs the exact time, not whole_seconds.
    const float missing_power = Fraction(seconds_left(), m_avatar_inst->TotalRecoverPowerTime());
    ShowPowerBar(UISliderPower, UISpritePower, 1 - missing_power, /*paleness=*/0.5f);
    ShowTime(UILabelCountdown, whole_seconds);
    SetShown(UILabelCountdown, whole_seconds > 0);
  };
  m_countdown.Start(*this, seconds_left, show);
}

void UIBtnTaskWarrior::OnClickIcon() {
  TaskBoard().ClearAllInfo();
  if (!m_avatar_inst) return;
  if (HasFullPower(m_avatar_inst)) return Warn("NoNeedToAddPower");
  UIManager::Replace<UITaskWarriorPowerRecInfo>({.Parent = &Object()}, *m_avatar_inst);
}

// --- refilling ---

// Lets the panel slide out of the avatar's button, and shows what it costs to restore the avatar's power.
void UITaskWarriorPowerRecInfo::Create(AvatarInst& avatar) {
  constexpr float SlideSeconds = 0.2f, SecondsPerUpdate = 0.5f;
  Opened::Add(*this, [this] { CloseUI(); });  // for the Back key
  m_avatar_inst = &avatar;
  const Vec3 place_above_button = avatar.MyType() == AvatarType::Boss ? Vec3{-50, 120, 0} : Vec3{0, 220, 0};
  const Vec3 start{place_above_button.x, 0, 0};
  TweenPosition::Begin(Object(), SlideSeconds, start, place_above_button);
  UpdatePower();
  Every(SecondsPerUpdate, &UITaskWarriorPowerRecInfo::UpdatePower);
  Listen(AvatarInst::OnAvatarInstPowerUpdate, &UITaskWarriorPowerRecInfo::UpdatePower);
}

void UITaskWarriorPowerRecInfo::UpdatePower() {
  const std::optional<ProductStack> price = m_avatar_inst->GetPowerRecoverResources();
  if (!price) return CloseUI();  // the avatar has full power again
  UIPriceProduct->CreateCost(*price);
  UpdatePriceOfAll();
}

// Updates the button for restoring the power of all warriors, which costs money. At present, no template has this
// button.
void UITaskWarriorPowerRecInfo::UpdatePriceOfAll() {
  ProductStack total;
  int tired_warriors = 0;
  for (const AvatarInst* each : OwnAvatars(AvatarType::Warrior)) {
    const std::optional<ProductStack> price = each->GetPowerRecoverResources();
    if (!price) continue;  // the warrior has full power
    total = {price->ProtoID, AddSaturating(total.Count, price->Count)};
    ++tired_warriors;
  }
  const bool are_several_tired = tired_warriors >= 2;
  const bool is_offered = m_avatar_inst->MyType() == AvatarType::Warrior && are_several_tired;
  SetShown(UIBtnAllFullPower, is_offered);
  if (is_offered && UIPriceAllProduct) UIPriceAllProduct->CreateCost(total);
}

// Buys the avatar's missing power. The power of a warrior costs money, which diamonds can replace. The power of a boss
// costs diamonds.
void UITaskWarriorPowerRecInfo::OnClickFullPower() {
  const std::optional<ProductStack> price = m_avatar_inst->GetPowerRecoverResources();
  if (!price || !CanSend()) return;
  const bool costs_diamonds = price->ProtoID == CommonManager::DiamondProductID;
  const bool lacks_diamonds = costs_diamonds && !SeaMap::MyTribe().ValidStorage(*price);
  if (lacks_diamonds) {
    CloseUI();
    return UIManager::ShowDiamondNotEnoughDialog();
  }
  PayOrOfferDiamonds(*this, {*price}, [avatar = m_avatar_inst](PayWith pay_with) {
    if (avatar->AddPower(pay_with)) AvatarMessages::SubmitAddAvatarInstPower(avatar->ID, pay_with);
  });
}

// --- a warrior ---

void UITaskWarriorIcon::Created() {
  SetSelect(false);
  SetMarked(false);
  Listen(AvatarInst::OnAvatarInstPowerUpdate, &UITaskWarriorIcon::OnAvatarInstPowerUpdate);
}

void UITaskWarriorIcon::Create(const AvatarData& row) {
  MyInst = nullptr;
  ShowIdentity(row, false);
}

void UITaskWarriorIcon::Create(AvatarInst& avatar) {
  if (!avatar.MyData()) return;
  MyInst = &avatar;
  ShowIdentity(*avatar.MyData(), true);
  SetText(UILabelName, avatar.Name);
  SetText(UILabelGrade, avatar.Grade);
  ShowStars(StarList, avatar.Stars);
}

// Shows the warrior's portrait and name. If he is not recruited yet, a lock takes the place of grade and stars.
void UITaskWarriorIcon::ShowIdentity(const AvatarData& row, bool is_recruited) {
  ShowPortrait(UISpriteIcon, row.ID);
  ShowAsOwned(UISpriteIcon, is_recruited);
  SetText(UILabelName, row.Name);
  SetShown(UISpriteLock, !is_recruited);
  SetShown(UILabelGrade, is_recruited);
  for (const Ref<Sprite>& star : StarList) SetShown(star, is_recruited);
  UpdatePower();
}

void UITaskWarriorIcon::SetSelect(bool selected) {
  SetShown(SelectObj, selected);
  SetShown(UIBtnSelect, !selected);
}

// Shows the warrior's power in percent, unless it is full.
void UITaskWarriorIcon::UpdatePower() {
  const bool is_tired = MyInst && !HasFullPower(MyInst);
  SetShown(UISliderPower, is_tired);
  SetShown(UILabelCountdown, is_tired);
  if (!is_tired) return;
  const float power = Fraction(MyInst->CurPower(), MyInst->MaxPower());
  ShowPowerBar(UISliderPower, UISpritePower, power, 1);
  SeaMap::ShowPercent(UILabelCountdown, CeilToInt(power * 100));
}

void UITaskWarriorIcon::OnAvatarInstPowerUpdate(AvatarInst& avatar) {
  if (&avatar != MyInst) return;
  UpdatePower();
  Common::PlaySound(AudioClipSuccess);
  if (HasFullPower(MyInst)) EffectManager::CreateEffect(PrefabEffectFullPower, &Object());
}
