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

// Whether the player only has to watch a video for this offer. Our tables have no such offer.
bool IsPaidByVideo(const GoodsData& goods) { return goods.Code == "iap_1024"; }

// Returns a text such as "木材320、金币100" (320 wood, 100 money).
std::string NamesAndCounts(const ProductStacks& stacks) {
  std::string list;
  for (const ProductStack& each : stacks) {
    if (!list.empty()) list += "、";
    list += FormatText("{0}{1}", each.MyData()->Name, each.Count);
  }
  return list;
}

// Reports the result of a payment with real money. Not a member function, because the store may be closed by then.
void OnPaymentAnswered(bool success, const std::string& message) {
  if (!success) Warn("PaymentFailed");
  CommonNetwork::OnPayOrderResult(success, message);
}

}  // namespace

// Fills the widget. owner_ui is the panel that closes when the player buys the goods; null if none has to close.
void UIStoreItem::Create(UIGameBehavier* owner_ui, const GoodsData& goods) {
  m_owner_ui = owner_ui;
  MyData = &goods;
  if (owner_ui) Object().SetName(FormatText("Goods{0}", goods.ID));  // tests find the item by this name
  SetText(UILabelName, goods.Name);
  SetText(UILabelInfo, goods.Info);
  if (!goods.Icon.empty()) SetSprite(ItemIcon, goods.Icon);
  m_product_data = DataBank().GetProductData(goods.TheID);  // TheID is the id of the product that is sold
  if (m_product_data) {
    m_next_home_grade = m_product_data->BuildingGrade;  // CountOwned replaces this for buildings
    ShowPicture();
  }
  UpdateStatus();
}

int UIStoreItem::RemainCount() const {
  return Enable && MyData->MyType() != ShopType::Treasure ? m_max_count - m_cur_count : 0;
}

// --- display ---

// Shows horses, bosses and decorations of buildings (Makeup) as models, and all other goods as pictures.
void UIStoreItem::ShowPicture() {
  const ShopType shop = MyData->MyType();
  const bool has_model = shop == ShopType::Makeup || shop == ShopType::Boss || shop == ShopType::Horse;
  SetShown(ItemIcon, !has_model);
  if (has_model) ShowMesh();
  if (shop == ShopType::Building) UIPriceItem::ShowIcon(ItemIcon, *m_product_data);
}

// Shows the model in its waiting animation. Models of horses contain a leg of the rider, which is hidden here.
void UIStoreItem::ShowMesh() {
  constexpr float BeforeTheWidget = -40;
  if (!ModelRoot || m_cur_mesh_obj) return;
  const int id = MyData->TheID;
  const ShopType shop = MyData->MyType();
  const SceneObject* model = nullptr;
  if (shop == ShopType::Makeup) model = WorldManager::GetMakeupMesh(id);
  if (shop == ShopType::Boss) model = WorldManager::GetAvatarMesh(id);  // bosses are avatars
  if (shop == ShopType::Horse) model = WorldManager::GetHorseMesh(id);
  m_cur_mesh_obj = Common::CreateMeshObject(model, ModelRoot.Get());
  if (!m_cur_mesh_obj) return;
  m_cur_mesh_obj->Position = {0, 0, BeforeTheWidget};
  SetShown(m_cur_mesh_obj->FindBelow("RiderLeg"), false);
  ShowOnlyGroundPlate(*m_cur_mesh_obj);  // for models with a ground plate; at present, there are none
  PlayAnimation("Idle");
}

float UIStoreItem::PlayAnimation(std::string_view name) {
  ClipPlayer* player = m_cur_mesh_obj ? m_cur_mesh_obj->GetBelow<ClipPlayer>() : nullptr;
  const ClipPlayer::Playing run = player ? player->Play(name) : nullptr;
  return run ? run->Clip->Length : 0;
}

// Shows the price, and whether the tribe can buy these goods now. If not, says why.
void UIStoreItem::UpdateStatus() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || !MyData) return;
  const ShopType shop = MyData->MyType();
  // The id of an offer for real money is a single bit. PurchaseGoodsMask has the bits of all offers that the player has
  // bought.
  const bool is_first_purchase = (MyData->ID & ~tribe->PurchaseGoodsMask) != 0;
  SetShown(UIFirtPurchase, MyData->TheID == ProductType::Diamond && is_first_purchase);  // TheID: what is sold
  if (m_product_data) UpdateAvailability();                                              // sets Enable
  if (shop == ShopType::Building) {
    ShowBuildingPrice();
  } else {
    ShowPrice();
  }
  SetShown(UILabelTips, !Enable);
  if (!Enable) ShowObstacle();
  if (UINumsIndicator) UINumsIndicator->UpdateNums(RemainCount());
  if (shop == ShopType::Treasure) ShowMonthCard();
}

// Finds out whether the tribe may buy these goods now. The price does not matter for that.
void UIStoreItem::UpdateAvailability() {
  CountOwned();
  const ShopType shop = MyData->MyType();
  const bool needs_higher_grade = AccountInfo::MyTribe()->Grade < m_product_data->BuildingGrade;
  const bool has_maximum = m_cur_count >= m_max_count;
  const bool is_makeup = m_product_data->MyType() == ProductType::Makeup;  // decorations of buildings cannot be bought
  // The Treasure shop sells to every tribe, and a tap on a horse only opens the panel in which horses are bought.
  const bool is_always_enabled = shop == ShopType::Treasure || shop == ShopType::Horse;
  Enable = is_always_enabled || !(needs_higher_grade || has_maximum || is_makeup);
  SetEnabled(UIBtnBuy, Enable);

  const bool is_owned_building = shop == ShopType::Building && m_cur_count > 0;
  const bool is_bright = Enable || is_owned_building;
  SetColor(UISpriteBG, is_bright ? Palette::White : Palette::Night);
  ShowAsOwned(ItemIcon, is_bright);  // shows the picture in colour, or only its dark silhouette
}

// Shows the price, in red if the tribe lacks diamonds, money or wood for it.
void UIStoreItem::ShowPrice() {
  constexpr int FontSizeOfCaption = 35;
  const bool is_paid_by_video = IsPaidByVideo(*MyData);
  const bool is_owned = MyData->MyType() == ShopType::Horse && m_cur_count > 0;
  std::string price = std::to_string(MyData->Price);
  if (is_paid_by_video) price = Texts::Get("SeeAD");
  if (is_owned) price = "";
  if (is_paid_by_video && LablePrice) LablePrice->SetFontSize(FontSizeOfCaption);
  const char* normal = "{0}";
  const char* red = "[ff8080]{0}[-]";
  SetText(LablePrice, CanAfford(*AccountInfo::MyTribe(), *MyData) ? normal : red, price);
  SetShown(UILabelOwned, is_owned);
  const bool is_real_money = MyData->MyPriceType() == ProductType::RMB;
  SetSprite(IconPrice, MyData->MyPriceType().Name());
  SetShown(IconPrice, !is_real_money && !is_owned);
  SetShown(UILabelCurrency, is_real_money && !is_paid_by_video);
  SetText(LableNum, MyData->Nums);
}

// If the tribe may build this building now, shows its price and construction time, and which goods are missing.
void UIStoreItem::ShowBuildingPrice() {
  const TribeInst& tribe = *AccountInfo::MyTribe();
  const BuildingPlan plan(tribe, MyData->TheID);
  const ProductStacks missing = tribe.ShortOfStorage(plan.Price);
  FillWidgets(UIPriceItemList, plan.Price,
              [](UIPriceItem& chip, const ProductStack& stack) { chip.CreateCost(stack); });
  if (PriceRoot) PriceRoot->Reposition();
  ShowTime(LableBuildTime, CeilToInt(plan.Seconds));
  const bool is_allowed = Enable;
  SetShown(LableBuildTime, is_allowed);
  SetShown(PriceRoot, is_allowed);
  SetShown(UIBtnBuy, is_allowed);
  const bool lacks_goods = is_allowed && !missing.empty();
  if (lacks_goods) {
    SetText(UILabelInfo, Texts::Get("StillMissing"), NamesAndCounts(missing));
  } else {
    SetText(UILabelInfo, MyData->Info);
  }
  SetColor(UILabelInfo, lacks_goods ? Palette::Coral : Brown);
}

// Finds out how many buildings or horses of this kind the tribe owns, and how many it may own.
void UIStoreItem::CountOwned() {
  const int id = m_product_data->ID;
  if (MyData->MyType() != ShopType::Building) {
    const bool is_owned_horse =
        m_product_data->MyType() == ProductType::Horse && AccountInfo::MyTribe()->ExistsHorse(id);
    m_max_count = 1;
    m_cur_count = is_owned_horse ? 1 : 0;
    return;
  }
  const BuildingPlan plan(*AccountInfo::MyTribe(), id);
  m_cur_count = plan.Owned;
  m_max_count = plan.Allowed;
  m_next_home_grade = plan.NextGrade;
  const bool can_own_more = m_cur_count < m_max_count;
  SetText(LableCount, can_own_more ? "[00ff00]{0}[-]/{1}" : "{0}/{1}", m_cur_count, m_max_count);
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

// Buys a building or an offer of the Treasure shop. For a horse, opens the panel in which horses are bought. Goods of
// all other types (ShopType) are not for sale.
void UIStoreItem::OnClickBuy() {
  if (!Enable || !MyData || !AccountInfo::MyTribe()) return;
  if (MyData->MyType() == ShopType::Horse) {
    CloseUI();
    UIManager::ShowUIHeroHorseBoard(MyData->TheID);
    return;
  }
  if (MyData->MyType() == ShopType::Building) return BuyBuilding();
  if (MyData->MyType() == ShopType::Treasure) BuyTreasure();
}

// Buys goods of the Treasure shop: by watching a video, with real money, or with diamonds.
void UIStoreItem::BuyTreasure() {
  LogLine(FormatText("UIStoreItem.OnClickBuy : {0}", MyData->ID));
  if (IsPaidByVideo(*MyData)) {
    // The reward for watching the video is these goods, not diamonds.
    return Advertisements::Instance->Offer(Advertisements::Diamonds, [code = MyData->Code] {
      return StoreMessages::SubmitBuyGoodsCode(AccountInfo::TribeInstID, code);
    });
  }
  const bool costs_real_money = MyData->MyPriceType() == ProductType::RMB;
  const bool costs_diamonds = MyData->MyPriceType() == ProductType::Diamond;
  const bool is_free_for_developers = costs_real_money && Device::Kind() == DeviceKind::DeveloperTool;
  if (costs_diamonds || is_free_for_developers) {
    BuyWithoutRealMoney();
  } else if (costs_real_money) {
    BuyForRealMoney();
  }
}

// Buys a building for the player's own village, where he then chooses its place. While he visits the village of another
// tribe, he cannot buy buildings, and only sees a warning.
void UIStoreItem::BuyBuilding() {
  if (!Common::CheckCurrentMyTribe()) return Warn("BuyAtHome");
  const int id = MyData->TheID;
  PayOrOfferDiamonds(*this, BuildingPlan(*AccountInfo::MyTribe(), id).Price, [this, id](PayWith pay_with) {
    if (!BuildingMessages::SubmitCreateBuilding(AccountInfo::TribeInstID, id, pay_with)) return;
    CloseUI();
    if (HomeManager::Instance) HomeManager::Instance->SetCamera(false);  // shows the village, if the sea map is open
  });
}

// Asks the server to sell these goods to the tribe.
void UIStoreItem::BuyWithoutRealMoney() {
  if (!Common::CheckCurrentMyTribe()) {
    Warn("BuyAtHome");
    return;
  }
  if (!CanAfford(*AccountInfo::MyTribe(), *MyData)) return UIManager::ShowDiamondNotEnoughDialog();
  if (StoreMessages::SubmitBuyGoodsCode(AccountInfo::TribeInstID, MyData->Code)) CloseUI();
}

// Starts a payment with real money. Does nothing while another payment is running.
void UIStoreItem::BuyForRealMoney() {
  Payment& payment = *Kits::Current().Shop;
  if (!Device::IsPhone() || !payment.IsAvailable()) {
    Warn("PaymentNotAvailable");
    return;
  }
  if (Common::Instance->IsStorePaying) return;
  Common::Instance->IsStorePaying = true;
  OnUIStoreItemTryPurchase(*this, *MyData);
  const std::string purchase = FormatText("{0},{1},{2},{3},{4}", MyData->Code, MyData->Price, AccountInfo::AccountID,
                                          AccountInfo::TribeInstID, TribeMessages::GetConnectedGameServerID());
  payment.Pay(purchase, OnPaymentAnswered);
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
