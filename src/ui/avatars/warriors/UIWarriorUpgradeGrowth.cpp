#include "app/network/CommonNetwork.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "ui/avatars/UIAvatarUpgrade.h"
#include "ui/avatars/warriors/UIWarriorLevelUpConfirm.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarItem.h"

// The part of UIWarriorUpgrade for new grades, new stars and recruiting. Souls give an avatar experience, and spirits
// give it stars.

// Listens to events about new grades, new stars and recruited avatars. Hides this panel while UIAvatarUpgrade presents
// a new grade or star.
void UIWarriorUpgrade::ListenToGrowth() {
  if (UIBtnAddExp) Listen(UIBtnAddExp->OnPress, &UIWarriorUpgrade::OnPressAddExp);
  Listen(UIWarriorLevelUpConfirm::OnUIClickGradeUp, &UIWarriorUpgrade::UpdateStatus);
  Listen(AvatarInfo::OnAvatarInstUpgrade, [this](AvatarInst& avatar) {
    if (ShowsAvatar(&avatar)) UpdateWithEffect();
  });
  Listen(AvatarMessages::OnAvatarStartUpgradeData, &UIWarriorUpgrade::OnAvatarStartUpgradeData);
  Listen(AvatarMessages::OnRecruitAvatarInstData, &UIWarriorUpgrade::OnRecruitAvatarInstData);
  Listen(AvatarMessages::OnAvatarInstPlusStarData, &UIWarriorUpgrade::OnAvatarInstPlusStarData);
  Listen(UIAvatarUpgrade::OnUIAvatarUpgradeOpened, [this](UIAvatarUpgrade&, bool opened) { Object().Show(!opened); });
}

// Called when the server has answered a request for a new grade. Plays an effect if the upgrade took no time.
void UIWarriorUpgrade::OnAvatarStartUpgradeData(AvatarInst* avatar, PayWith, bool ret) {
  if (!ret || !ShowsAvatar(avatar)) return;
  if (avatar->IsUpgrading) {
    UpdateStatus();
  } else {
    UpdateWithEffect();
  }
}

// --- grades ---

// Updates the buttons that upgrade the avatar: UIBtnAvatarUpgrade raises its grade by one, and UIBtnAddExp spends souls
// on its experience.
void UIWarriorUpgrade::UpdateGradeSection() {
  SetShown(UpgradeRoot, !IsTempInst());
  SetText(UILabelCantUpTips, IsTempInst() ? Texts::Get("NotRecruit") : "");
  SetText(UILabelNextGrade, AddSaturating(m_avatar_inst->Grade, 1));
  SetShown(UIBtnAvatarUpgrade, m_avatar_inst->NextGradeExpData() != nullptr);
  SetShown(UIBtnAddExp, m_avatar_inst->CanUpgrade(PayWith::GoodsAndDiamonds));
  UpdateSoulItem();
}

// Shows the price of the avatar's next grade or, if there is none, the souls in stock.
void UIWarriorUpgrade::UpdateSoulItem() {
  constexpr int Soul = CommonManager::ExpWaterProductID;
  if (!UIPriceItemSoul) return;
  const RoleGradeExpData* next = IsTempInst() ? nullptr : m_avatar_inst->NextGradeExpData();
  if (next && next->ResourceID1 > 0)
    return UIPriceItemSoul->CreateCost({next->ResourceID1, next->ResourceNum1}, CostText::WithStock);
  UIPriceItemSoul->Create({Soul, AccountInfo::MyStock(Soul)});
}

// Upgrades the avatar by one grade. If goods are missing, offers to pay with diamonds. Warns if the tribe's grade does
// not allow a higher grade yet.
void UIWarriorUpgrade::OnClickAvatarUpgrade() {
  const RoleGradeExpData* next = IsTempInst() ? nullptr : m_avatar_inst->NextGradeExpData();
  if (!next) return;
  // Diamonds can replace missing goods. So with GoodsAndDiamonds, CanUpgrade only checks the grade.
  const bool is_grade_allowed = m_avatar_inst->CanUpgrade(PayWith::GoodsAndDiamonds);
  if (!is_grade_allowed) return Warn("TargetCantGreaterThanHero", EscapeMarkup(m_avatar_inst->Name));
  const auto upgrade = [avatar = m_avatar_inst](PayWith pay_with) {
    // Checked again, because the player may have taken long to accept the offer to pay with diamonds.
    if (avatar->CanUpgrade(PayWith::GoodsAndDiamonds)) AvatarMessages::SubmitAvatarStartUp(avatar->ID, pay_with);
  };
  if (m_avatar_inst->CanUpgrade(PayWith::Goods)) {
    upgrade(PayWith::Goods);
  } else {
    PayOrOfferDiamonds(*this, next->NeedResources(), upgrade);
  }
}

// Opens the panel in which the player chooses a higher grade for the avatar, and pays for it with souls.
void UIWarriorUpgrade::OnClickAddExp() {
  const TribeInst* tribe = m_avatar_inst ? m_avatar_inst->MyTribeInst() : nullptr;
  const bool was_long_press = m_exp_press.TakeClick();  // a long press also ends with a click
  if (was_long_press || !tribe) return;
  if (m_avatar_inst->Grade >= tribe->MaxWarriorGrade()) {
    return Warn("TargetCantGreaterThanHero", EscapeMarkup(m_avatar_inst->Name));
  }
  m_warrior_levelup_confirm_info = UIManager::ShowUIWarriorLevelUpConfirm(*m_avatar_inst);
}

// While the player holds the button, the avatar gets one grade after the other. The server is informed only at the end.
void UIWarriorUpgrade::OnPressAddExp(bool pressed) {
  if (!pressed) return SendUsedSouls();
  m_exp_press.Follow(*this, pressed, AddExpPressTime, AddExpPressTick, [this] {
    const bool can_continue = AddExpForNextGrade();
    if (can_continue) return;
    // If no souls were used, forgets the long press. OnClickAddExp then treats the release as a normal tap.
    if (m_used_soul_count == 0) m_exp_press.TakeClick();
    SendUsedSouls();
  });
}

// Called repeatedly while the player holds UIBtnAddExp. Uses the souls that the avatar needs for its next grade, or all
// that are left. Returns false to end the calls.
bool UIWarriorUpgrade::AddExpForNextGrade() {
  const AvatarInst* chief = AccountInfo::MyChief();
  const RoleGradeExpData* next = IsTempInst() ? nullptr : m_avatar_inst->NextGradeExpData();
  const ProductData* soul = DataBank().GetProductData(CommonManager::ExpWaterProductID);
  if (!chief || !next || !soul) return false;
  const bool is_above_chief = m_avatar_inst->Grade > chief->Grade;
  if (is_above_chief || !CanSend()) return false;

  const int missing_exp = AmountLeft(next->NeedExp, m_avatar_inst->Exp);
  const int needed_souls = CeilToInt(static_cast<double>(missing_exp) / soul->Point);
  const int souls_to_use = std::min(AccountInfo::MyStock(soul->ID), needed_souls);
  // If UseExpWater hides the pressed button, SendUsedSouls is called too early. With a count of 0, it sends nothing.
  const int used_before = m_used_soul_count;
  m_used_soul_count = 0;
  const int used_now = m_avatar_inst->UseExpWater(soul->ID, souls_to_use);
  m_used_soul_count = used_before + used_now;
  UpdateStatus();
  return used_now > 0 && m_avatar_inst->CanUpgrade(PayWith::GoodsAndDiamonds);
}

// Ends the long press on UIBtnAddExp, and tells the server how many souls the player has used.
void UIWarriorUpgrade::SendUsedSouls() {
  m_exp_press.End();
  const int used = m_used_soul_count;
  m_used_soul_count = 0;
  if (used > 0) AvatarMessages::SubmitAvatarUseExpWater(m_avatar_inst->ID, {{CommonManager::ExpWaterProductID, used}});
}

// --- recruiting and stars ---

// Returns the row of the star that the avatar would get next, or null.
const RoleStarGrowthData* UIWarriorUpgrade::UpStarData() const {
  if (!m_avatar_inst) return nullptr;
  return IsTempInst() ? m_avatar_inst->GetStarGrowthData(1) : m_avatar_inst->NextStarData();
}

// Returns what it costs to recruit the avatar or, if the tribe already has it, to give it another star. The product id
// is 0 if there is no price.
ProductStack UIWarriorUpgrade::SpiritCost() const {
  const auto price_in = [](const auto* row) {
    return row ? ProductStack{row->ResourceID1, row->ResourceNum1} : ProductStack();
  };
  if (!m_avatar_inst) return {};
  return IsTempInst() ? price_in(DataBank().GetProductData(m_avatar_inst->ProtoID)) : price_in(UpStarData());
}

bool UIWarriorUpgrade::CanRecruit() const {
  const ProductStack cost = SpiritCost();
  return IsTempInst() && cost.ProtoID > 0 && AccountInfo::MyStock(cost.ProtoID) >= cost.Count;
}

// Shows the price and the button for recruiting the avatar or, if the tribe already has it, for its next star.
void UIWarriorUpgrade::UpdateStarSection() {
  const ProductStack price = SpiritCost();
  const bool has_price = price.ProtoID > 0;
  const bool is_for_recruiting = IsTempInst();  // an avatar that is not recruited yet has a temporary record
  // An avatar can only be recruited if it has a price. The next star can be free.
  const bool is_offered = is_for_recruiting ? has_price : UpStarData() != nullptr;  // null: there is no next star
  SetText(UILabelReincarnation, m_avatar_inst->Age);  // Age is the number of the avatar's rebirths
  SetShown(UpStarRoot, is_offered);
  SetShown(UIBtnUpStar, is_offered && !is_for_recruiting);
  SetShown(UIBtnRecruit, is_offered && is_for_recruiting);
  SetShown(UILabelRecruitTitle, is_offered && is_for_recruiting);
  SetShown(UIPriceItemUpStar, has_price);
  SetShown(UISliderUpStar, has_price);
  if (!is_offered) return;
  SetText(UILabelRecruitTitle, Texts::Get("RecruitTitle"), EscapeMarkup(m_avatar_inst->Name));
  ShowStarTip();
  if (UIPriceItemUpStar && has_price) UIPriceItemUpStar->CreateCost(price, CostText::WithStock);
  SetValue(UISliderUpStar, Fraction(AccountInfo::MyStock(price.ProtoID), price.Count));
}

// Says what the player needs to recruit the avatar, or which star it gets next.
void UIWarriorUpgrade::ShowStarTip() {
  const std::string name = EscapeMarkup(m_avatar_inst->Name);
  if (IsTempInst()) {
    const std::string& text = Texts::Get(CanRecruit() ? "CanRecruit" : "CollectSpiritToRecruit");
    SetText(UILabelUpStarTips, text, name, Cards::PriceName(m_avatar_inst->ProtoID));
  } else {
    SetText(UILabelUpStarTips, Texts::Get("UpStarTips"), name, Cards::NextStarStage(*m_avatar_inst));
  }
}

// Opens the page about the goods that the player needs to recruit the avatar or to buy its next star.
void UIWarriorUpgrade::OnClickGetSpirit() {
  const ProductData* price = SpiritCost().MyData();
  if (!price) return;
  price->MyType() == ProductType::Spirit ? UIManager::ShowUIProduceFromInfo(price)
                                         : UIManager::ShowResourceBagProdInfo(price);
}

// Recruits the avatar. If goods are missing, warns the player and opens the page about these goods.
void UIWarriorUpgrade::OnClickRecruitAvatar() {
  if (CanRecruit()) {
    AvatarMessages::SubmitRecruitAvatarInst(m_avatar_inst->ProtoID, PayWith::Goods);
    return;
  }
  OnClickGetSpirit();
  const ProductData* price = SpiritCost().MyData();
  price && price->MyType() != ProductType::Spirit ? Warn("NotEnoughProduct", price->Name) : Warn("NotEnoughSpirit");
}

// Called when the server has answered a request to recruit an avatar. If it is the avatar in this panel, presents it
// and closes the panel.
void UIWarriorUpgrade::OnRecruitAvatarInstData(bool ret, AvatarInst* avatar) {
  if (!ret || !avatar || !m_avatar_inst || !IsTempInst() || avatar->ProtoID != m_avatar_inst->ProtoID) return;
  m_avatar_inst = avatar;
  UIManager::ShowUIAvatarRecruit(*avatar, {.IsMaskTransparent = true});
  CloseUI();
}

void UIWarriorUpgrade::OnClickAvatarPlusStar() {
  if (!m_avatar_inst) return;
  if (!m_avatar_inst->CanPlusStar() || m_avatar_upgrade) return Warn("NotEnoughSpirit");
  AvatarMessages::SubmitAvatarInstPlusStar(m_avatar_inst->ID);
}

// Called when the server has answered a request for another star. If the avatar has got the star, shows the result.
void UIWarriorUpgrade::OnAvatarInstPlusStarData(AvatarInst* avatar, bool ret) {
  if (!ret || !ShowsAvatar(avatar)) return;
  m_avatar_upgrade = UIManager::ShowWarriorUpStarResult(*avatar);
  UpdateWithEffect();
  DropNewStar();
}

// Animates the avatar's new star. A large copy of the star shrinks until it covers the star itself, which stays dark
// until then.
void UIWarriorUpgrade::DropNewStar() {
  constexpr Color Unlit{0.1f, 0.1f, 0.1f};
  constexpr float SecondsToShrink = 0.5f;
  constexpr Vec3 Large{10, 10, 1}, Normal{1, 1, 1};
  const int newest = AddSaturating(m_avatar_inst->Stars, -1);
  if (!AvatarRoot || newest < 0 || newest >= std::ssize(AvatarRoot->StarList)) return;
  const Ref<Sprite> star = AvatarRoot->StarList[newest];
  if (m_new_star) m_new_star->Destroy();  // the last copy is a child of the star, and would be copied again
  m_new_star = SceneObject::Copy(&star->Object(), &star->Object());
  if (!m_new_star) return;
  m_new_star->Position = {};
  star->SetColor(Unlit);
  ListenOnce(TweenScale::Begin(*m_new_star, SecondsToShrink, Large, Normal).OnEnd, [this] {
    m_new_star->Destroy();
    AvatarRoot->UpdateStatus();  // shows all stars in their usual colours again, also the new one
  });
}
