#include "ui/store/UIStoreItem.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/scenes/Advertisements.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/StoreRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingPlan.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/device/Device.h"
#include "platform/device/Kits.h"
#include "platform/model/ClipPlayer.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"

COMPONENT(UIStoreItem)
COMPONENT(UIGoodsItem)
COMPONENT(UIPurchaseDiamond)

namespace {

constexpr Color Brown = Look::Rgb(0x7A4A24);

bool CanAfford(const TribeInst& tribe, const GoodsData& goods) {
  const ProductType currency = goods.MyPriceType();
  const bool is_counted =
      currency == ProductType::Diamond || currency == ProductType::Money || currency == ProductType::Woods;
  return !is_counted || tribe.ValidStorage(currency, goods.Price);
}

bool IsForAVideo(const GoodsData& goods) { return goods.Code == "iap_1024"; }

// "木材320、金币100"
std::string NamesAndCounts(const ProductStacks& stacks) {
  std::string list;
  for (const ProductStack& each : stacks) {
    if (!list.empty()) list += "、";
    list += FormatText("{0}{1}", each.MyData()->Name, each.Count);
  }
  return list;
}

// The answer comes also when the store is gone by then.
void OnPaymentAnswered(bool success, const std::string& message) {
  if (!success) Warn("PaymentFailed");
  CommonNetwork::OnPayOrderResult(success, message);
}

}  // namespace

void UIStoreItem::Create(UIGameBehavier* owner_ui, const GoodsData& goods) {
  m_owner_ui = owner_ui;
  MyData = &goods;
  if (owner_ui) Object().SetName(FormatText("Goods{0}", goods.ID));
  SetText(UILabelName, goods.Name);
  SetText(UILabelInfo, goods.Info);
  if (!goods.Icon.empty()) SetSprite(ItemIcon, goods.Icon);
  m_product_data = DataBank().GetProductData(goods.TheID);
  if (m_product_data) {
    m_next_home_grade = m_product_data->BuildingGrade;
    ShowPicture();
  }
  UpdateStatus();
}

int UIStoreItem::RemainCount() const {
  return Enable && MyData->MyType() != ShopType::Treasure ? m_max_count - m_cur_count : 0;
}

// --- what it shows ---

void UIStoreItem::ShowPicture() {
  const ShopType shop = MyData->MyType();
  const bool has_model = shop == ShopType::Makeup || shop == ShopType::Boss || shop == ShopType::Horse;
  SetShown(ItemIcon, !has_model);
  if (has_model) ShowMesh();
  if (shop == ShopType::Building) UIPriceItem::ShowIcon(ItemIcon, *m_product_data);
}

void UIStoreItem::ShowMesh() {
  if (!ModelRoot || m_cur_mesh_obj) return;
  const int id = MyData->TheID;
  const SceneObject* model = MyData->MyType() == ShopType::Makeup ? WorldManager::GetMakeupMesh(id)
                             : MyData->MyType() == ShopType::Boss ? WorldManager::GetAvatarMesh(id)
                                                                  : WorldManager::GetHorseMesh(id);
  m_cur_mesh_obj = Common::CreateMeshObject(model, ModelRoot.Get());
  if (!m_cur_mesh_obj) return;
  m_cur_mesh_obj->Position = {0, 0, -40};
  SetShown(m_cur_mesh_obj->FindBelow("RiderLeg"), false);
  ShowOnlyGroundPlate(*m_cur_mesh_obj);
  PlayAnimation("Idle");
}

float UIStoreItem::PlayAnimation(std::string_view name) {
  ClipPlayer* player = m_cur_mesh_obj ? m_cur_mesh_obj->GetBelow<ClipPlayer>() : nullptr;
  const ClipPlayer::Playing run = player ? player->Play(name) : nullptr;
  return run ? run->Clip->Length : 0;
}

void UIStoreItem::UpdateStatus() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || !MyData) return;
  const ShopType shop = MyData->MyType();
  SetShown(UIFirtPurchase, MyData->TheID == ProductType::Diamond && (MyData->ID & ~tribe->PurchaseGoodsMask) != 0);
  if (m_product_data) {
    CountOwned();
    const bool is_locked = tribe->Grade < m_product_data->BuildingGrade || m_cur_count >= m_max_count ||
                           m_product_data->MyType() == ProductType::Makeup;
    Enable = !is_locked || shop == ShopType::Treasure || shop == ShopType::Horse;
    SetEnabled(UIBtnBuy, Enable);
    const bool is_within_reach = Enable || (shop == ShopType::Building && m_cur_count > 0);
    SetColor(UISpriteBG, is_within_reach ? Palette::White : Palette::Night);
    ShowAsOwned(ItemIcon, is_within_reach);
  }
  shop == ShopType::Building ? ShowBuildingPrice() : ShowPrice();
  SetShown(UILabelTips, !Enable);
  if (!Enable) ShowWhyNot();
  if (UINumsIndicator) UINumsIndicator->UpdateNums(RemainCount());
  if (shop == ShopType::Treasure) ShowMonthCard();
}

void UIStoreItem::ShowPrice() {
  const bool is_for_a_video = IsForAVideo(*MyData);
  const bool is_owned = MyData->MyType() == ShopType::Horse && m_cur_count > 0;
  const std::string price = is_owned ? "" : is_for_a_video ? Texts::Get("SeeAD") : std::to_string(MyData->Price);
  if (is_for_a_video && LablePrice) LablePrice->SetFontSize(35);
  SetText(LablePrice, CanAfford(*AccountInfo::MyTribe(), *MyData) ? "{0}" : "[ff8080]{0}[-]", price);
  SetShown(UILabelOwned, is_owned);
  const bool is_real_money = MyData->MyPriceType() == ProductType::RMB;
  SetSprite(IconPrice, MyData->MyPriceType().Name());
  SetShown(IconPrice, !is_real_money && !is_owned);
  SetShown(UILabelCurrency, is_real_money && !is_for_a_video);
  SetText(LableNum, MyData->Nums);
}

void UIStoreItem::ShowBuildingPrice() {
  const TribeInst& tribe = *AccountInfo::MyTribe();
  const BuildingPlan plan(tribe, MyData->TheID);
  const ProductStacks missing = tribe.ShortOfStorage(plan.Price);
  FillWidgets(UIPriceItemList, plan.Price,
              [](UIPriceItem& chip, const ProductStack& stack) { chip.CreateCost(stack); });
  if (PriceRoot) PriceRoot->Reposition();
  ShowTime(LableBuildTime, CeilToInt(plan.Seconds));
  SetShown(LableBuildTime, Enable);
  SetShown(PriceRoot, Enable);
  SetShown(UIBtnBuy, Enable);
  const bool is_short = Enable && !missing.empty();
  if (is_short) {
    SetText(UILabelInfo, Texts::Get("StillMissing"), NamesAndCounts(missing));
  } else {
    SetText(UILabelInfo, MyData->Info);
  }
  SetColor(UILabelInfo, is_short ? Palette::Coral : Brown);
}

void UIStoreItem::CountOwned() {
  const int id = m_product_data->ID;
  if (MyData->MyType() != ShopType::Building) {
    m_max_count = 1;
    m_cur_count = m_product_data->MyType() == ProductType::Horse && AccountInfo::MyTribe()->ExistsHorse(id);
    return;
  }
  const BuildingPlan plan(*AccountInfo::MyTribe(), id);
  m_cur_count = plan.Owned;
  m_max_count = plan.Allowed;
  m_next_home_grade = plan.NextGrade;
  SetText(LableCount, m_cur_count < m_max_count ? "[00ff00]{0}[-]/{1}" : "{0}/{1}", m_cur_count, m_max_count);
}

void UIStoreItem::ShowWhyNot() {
  const bool is_full = m_max_count > 0 && m_cur_count >= m_max_count;
  const char* reason = !is_full ? "NeedBuildinGrade" : m_next_home_grade > 0 ? "UpgradeToExtCount" : "MaxCount";
  SetText(UILabelTips, Texts::Get(reason), Texts::Get("TribeGrade"), m_next_home_grade);
  SetShown(LableCount, is_full);
  SetShown(LablePrice, false);
}

void UIStoreItem::ShowMonthCard() {
  const DateTime expiry = AccountInfo::MyTribe()->DiamondCardExpireTime();
  const bool is_running = MyData->TheID == ProductType::DiamondCard && expiry > CommonManager::CurDateTime();
  SetShown(LableBuildTime, is_running);
  SetShown(ItemIcon, !is_running);
  if (is_running) SetText(LableBuildTime, Common::GetDateStringShort(expiry));
}

// --- buying ---

void UIStoreItem::OnClickBuy() {
  if (!Enable || !MyData || !AccountInfo::MyTribe()) return;
  if (MyData->MyType() == ShopType::Horse) {
    CloseUI();
    UIManager::ShowUIHeroHorseBoard(MyData->TheID);
    return;
  }
  if (MyData->MyType() == ShopType::Building) return BuyBuilding();
  if (MyData->MyType() != ShopType::Treasure) return;
  LogLine(FormatText("UIStoreItem.OnClickBuy : {0}", MyData->ID));
  if (IsForAVideo(*MyData)) {
    return Advertisements::Instance->Offer(Advertisements::Diamonds, [code = MyData->Code] {
      return StoreMessages::SubmitBuyGoodsCode(AccountInfo::TribeInstID, code);
    });
  }
  const bool is_real_money = MyData->MyPriceType() == ProductType::RMB;
  if (is_real_money && Device::Kind() != DeviceKind::DeveloperTool) return BuyForRealMoney();
  if (is_real_money || MyData->MyPriceType() == ProductType::Diamond) BuyByCode();
}

void UIStoreItem::BuyBuilding() {
  if (!Common::CheckCurrentMyTribe()) return Warn("BuyAtHome");
  const int id = MyData->TheID;
  PayOrOfferDiamonds(*this, BuildingPlan(*AccountInfo::MyTribe(), id).Price, [this, id](PayWith pay_with) {
    if (!BuildingMessages::SubmitCreateBuilding(AccountInfo::TribeInstID, id, pay_with)) return;
    CloseUI();
    if (HomeManager::Instance) HomeManager::Instance->SetCamera(false);  // from the sea map to where it will stand
  });
}

void UIStoreItem::BuyByCode() {
  if (!Common::CheckCurrentMyTribe()) {
    Warn("BuyAtHome");
    return;
  }
  if (!CanAfford(*AccountInfo::MyTribe(), *MyData)) return UIManager::ShowDiamondNotEnoughDialog();
  if (StoreMessages::SubmitBuyGoodsCode(AccountInfo::TribeInstID, MyData->Code)) CloseUI();
}

void UIStoreItem::BuyForRealMoney() {
  Payment& payment = *Kits::Current().Shop;
  if (!Device::IsPhone() || !payment.IsAvailable()) {
    Warn("PaymentNotAvailable");
    return;
  }
  if (std::exchange(Common::Instance->IsStorePaying, true)) return;
  OnUIStoreItemTryPurchase(*this, *MyData);
  payment.Pay(FormatText("{0},{1},{2},{3},{4}", MyData->Code, MyData->Price, AccountInfo::AccountID,
                         AccountInfo::TribeInstID, TribeMessages::GetConnectedGameServerID()),
              OnPaymentAnswered);
}

void UIStoreItem::CloseUI() {
  if (m_owner_ui) m_owner_ui->CloseUI();
}

// --- its small relatives ---

void UIGoodsItem::Create(const GoodsData& goods) {
  MyData = &goods;
  if (UISpriteIcon && !goods.Icon.empty()) {
    UISpriteIcon->SetSprite(goods.Icon);
    UISpriteIcon->TakeNaturalSize();
  }
  SetText(UILabelName, goods.Name);
  SetText(UILabelCount, goods.Nums);
  SetText(UILabelPrice, goods.Price);
}

void UIPurchaseDiamond::Create(Component* owner, int needed_diamonds) {
  UIGameBehavier::Create(owner);
  const int diamonds = AccountInfo::MyTribe() ? AccountInfo::MyTribe()->Diamond : 0;
  SetText(UILabelPurchaseTitle, Texts::Get("PurchaseDiamondTitle1") + "{0:d}" + Texts::Get("PurchaseDiamondTitle2"),
          SubtractSaturating(diamonds, needed_diamonds));
}
