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

// True if the tribe has enough diamonds, money or wood for the price. Always true for prices in stars or real money,
// which are not checked here.
bool CanAfford(const TribeInst& tribe, const GoodsData& goods) {
  const ProductType currency = goods.MyPriceType();
  const bool is_game_currency =
      currency == ProductType::Diamond || currency == ProductType::Money || currency == ProductType::Woods;
  return !is_game_currency || tribe.ValidStorage(currency, goods.Price);
}

bool IsPaidByVideo(const GoodsData& goods) { return goods.Code == "iap_1024"; }  // costs no money, but watching a video

// Returns a text such as "木材320、金币100" (320 wood, 100 money).
std::string NamesAndCounts(const ProductStacks& stacks) {
  std::string list;
  for (const ProductStack& each : stacks) {
    if (!list.empty()) list += "、";
    list += FormatText("{0}{1}", each.MyData()->Name, each.Count);
  }
  return list;
}

// The result of a payment with real money. This is no member function, because the store may be closed by then.
void OnPaymentAnswered(bool success, const std::string& message) {
  if (!success) Warn("PaymentFailed");
  CommonNetwork::OnPayOrderResult(success, message);
}

}  // namespace

// Fills the widget. owner_ui is the panel that closes when the player buys the goods; null if none has to close.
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

// --- display ---

// Shows a model for horses, bosses and decorations of buildings, and a picture for all other goods.
void UIStoreItem::ShowPicture() {
  const ShopType shop = MyData->MyType();
  const bool has_model = shop == ShopType::Makeup || shop == ShopType::Boss || shop == ShopType::Horse;
  SetShown(ItemIcon, !has_model);
  if (has_model) ShowMesh();
  if (shop == ShopType::Building) UIPriceItem::ShowIcon(ItemIcon, *m_product_data);
}

// Shows the model in its waiting animation, without the leg that belongs to a horse's rider.
void UIStoreItem::ShowMesh() {
  if (!ModelRoot || m_cur_mesh_obj) return;
  const int id = MyData->TheID;
  const ShopType shop = MyData->MyType();
  const SceneObject* model = nullptr;
  if (shop == ShopType::Makeup) model = WorldManager::GetMakeupMesh(id);
  if (shop == ShopType::Boss) model = WorldManager::GetAvatarMesh(id);
  if (shop == ShopType::Horse) model = WorldManager::GetHorseMesh(id);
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

// Shows the price, and whether the tribe can buy these goods now. A building stays bright if the tribe owns one of its
// kind, even if it cannot buy another.
void UIStoreItem::UpdateStatus() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || !MyData) return;
  const ShopType shop = MyData->MyType();
  // PurchaseGoodsMask is the bitwise or of the ids of all goods that were bought with real money. If it lacks a bit of
  // this id, these goods are not among them.
  const bool is_first_purchase = (MyData->ID & ~tribe->PurchaseGoodsMask) != 0;
  SetShown(UIFirtPurchase, MyData->TheID == ProductType::Diamond && is_first_purchase);
  if (m_product_data) {
    CountOwned();
    const bool is_locked = tribe->Grade < m_product_data->BuildingGrade || m_cur_count >= m_max_count ||
                           m_product_data->MyType() == ProductType::Makeup;
    Enable = !is_locked || shop == ShopType::Treasure || shop == ShopType::Horse;
    SetEnabled(UIBtnBuy, Enable);
    const bool is_bright = Enable || (shop == ShopType::Building && m_cur_count > 0);
    SetColor(UISpriteBG, is_bright ? Palette::White : Palette::Night);
    ShowAsOwned(ItemIcon, is_bright);
  }
  shop == ShopType::Building ? ShowBuildingPrice() : ShowPrice();
  SetShown(UILabelTips, !Enable);
  if (!Enable) ShowObstacle();
  if (UINumsIndicator) UINumsIndicator->UpdateNums(RemainCount());
  if (shop == ShopType::Treasure) ShowMonthCard();
}

// Shows the price and the currency. The price is red if the tribe lacks diamonds, money or wood for it.
void UIStoreItem::ShowPrice() {
  const bool is_paid_by_video = IsPaidByVideo(*MyData);
  const bool is_owned = MyData->MyType() == ShopType::Horse && m_cur_count > 0;
  std::string price = is_paid_by_video ? Texts::Get("SeeAD") : std::to_string(MyData->Price);
  if (is_owned) price = "";
  if (is_paid_by_video && LablePrice) LablePrice->SetFontSize(35);
  SetText(LablePrice, CanAfford(*AccountInfo::MyTribe(), *MyData) ? "{0}" : "[ff8080]{0}[-]", price);
  SetShown(UILabelOwned, is_owned);
  const bool is_real_money = MyData->MyPriceType() == ProductType::RMB;
  SetSprite(IconPrice, MyData->MyPriceType().Name());
  SetShown(IconPrice, !is_real_money && !is_owned);
  SetShown(UILabelCurrency, is_real_money && !is_paid_by_video);
  SetText(LableNum, MyData->Nums);
}

// Shows the prices and the construction time. If goods are missing, a text lists them instead of the description.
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

// Counts how many of these goods the tribe owns, and how many it may own. That matters for buildings and horses only;
// of a horse, the tribe may own one.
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

// Says why the tribe cannot buy these goods now.
void UIStoreItem::ShowObstacle() {
  const bool is_full = m_max_count > 0 && m_cur_count >= m_max_count;
  const char* reason = "NeedBuildinGrade";
  if (is_full) reason = m_next_home_grade > 0 ? "UpgradeToExtCount" : "MaxCount";
  SetText(UILabelTips, Texts::Get(reason), Texts::Get("TribeGrade"), m_next_home_grade);
  SetShown(LableCount, is_full);
  SetShown(LablePrice, false);
}

// If these goods are the month card and the player has one, shows when it expires instead of the picture.
void UIStoreItem::ShowMonthCard() {
  const DateTime expiry = AccountInfo::MyTribe()->DiamondCardExpireTime();
  const bool has_card = MyData->TheID == ProductType::DiamondCard && expiry > CommonManager::CurDateTime();
  SetShown(LableBuildTime, has_card);
  SetShown(ItemIcon, !has_card);
  if (has_card) SetText(LableBuildTime, Common::GetDateStringShort(expiry));
}

// --- buying ---

// Buys the goods in the way that their shop and currency require. Horses are bought in a panel of their own.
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
  if (IsPaidByVideo(*MyData)) {
    return Advertisements::Instance->Offer(Advertisements::Diamonds, [code = MyData->Code] {
      return StoreMessages::SubmitBuyGoodsCode(AccountInfo::TribeInstID, code);
    });
  }
  // On a developer's machine, the player gets goods for real money without a payment.
  const bool is_real_money = MyData->MyPriceType() == ProductType::RMB;
  if (is_real_money && Device::Kind() != DeviceKind::DeveloperTool) return BuyForRealMoney();
  if (is_real_money || MyData->MyPriceType() == ProductType::Diamond) BuyByCode();
}

// Buys a building, which is only possible in the player's own village. He then chooses its place there.
void UIStoreItem::BuyBuilding() {
  if (!Common::CheckCurrentMyTribe()) return Warn("BuyAtHome");
  const int id = MyData->TheID;
  PayOrOfferDiamonds(*this, BuildingPlan(*AccountInfo::MyTribe(), id).Price, [this, id](PayWith pay_with) {
    if (!BuildingMessages::SubmitCreateBuilding(AccountInfo::TribeInstID, id, pay_with)) return;
    CloseUI();
    if (HomeManager::Instance) HomeManager::Instance->SetCamera(false);  // shows the village, if the sea map is open
  });
}

// Requests the goods by their code. They are paid when the server reports the purchase.
void UIStoreItem::BuyByCode() {
  if (!Common::CheckCurrentMyTribe()) {
    Warn("BuyAtHome");
    return;
  }
  if (!CanAfford(*AccountInfo::MyTribe(), *MyData)) return UIManager::ShowDiamondNotEnoughDialog();
  if (StoreMessages::SubmitBuyGoodsCode(AccountInfo::TribeInstID, MyData->Code)) CloseUI();
}

// Starts a payment in the shop of the phone. Does nothing while another payment is running.
void UIStoreItem::BuyForRealMoney() {
  Payment& payment = *Kits::Current().Shop;
  if (!Device::IsPhone() || !payment.IsAvailable()) {
    Warn("PaymentNotAvailable");
    return;
  }
  if (Common::Instance->IsStorePaying) return;
  Common::Instance->IsStorePaying = true;
  OnUIStoreItemTryPurchase(*this, *MyData);
  payment.Pay(FormatText("{0},{1},{2},{3},{4}", MyData->Code, MyData->Price, AccountInfo::AccountID,
                         AccountInfo::TribeInstID, TribeMessages::GetConnectedGameServerID()),
              OnPaymentAnswered);
}

void UIStoreItem::CloseUI() {
  if (m_owner_ui) m_owner_ui->CloseUI();
}

// --- other widgets ---

// Shows the picture in its natural size, with the name, the count and the price.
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
