#include "ui/home/goods/UIProductInfo.h"

#include "app/Common.h"
#include "app/openers/DialogOpeners.h"
#include "app/openers/GoodsOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/base/Number.h"
#include "platform/draw/Screen.h"
#include "ui/home/goods/Producers.h"
#include "world/HomeManager.h"
#include "world/buildings/Building.h"
#include "world/scenery/MineEggBlock.h"

COMPONENT(UIProductInfo)
COMPONENT(UIResourceFromItem)

namespace {

// The open panels about a product. There are three kinds, and one panel of each kind can be open at a time.
Ref<UIProductInfo> open_popup, open_page, open_source_page;

void CloseProduct(Ref<UIProductInfo>& open) {
  if (open) open->Object().Destroy();
  open = nullptr;
}

// Closes the panel in `open`, and opens a new one for the product in its place. If `product` is null, only closes it.
UIProductInfo* OpenProduct(Ref<UIProductInfo>& open, std::string_view template_name, const ProductData* product) {
  CloseProduct(open);
  if (product) open = UIManager::Add<UIProductInfo>(UIManager::Opening{.Template = template_name}, *product);
  return open.Get();
}

bool CanBeSold(ProductType type) {
  using enum ProductType::Values;
  return type == Bread || type == BBQ || type == Soup || type == Tool || type == Crops || type == Fish || type == Stock;
}

// False for products that are gathered. The panel shows no production time for these.
bool IsMade(ProductType type) {
  using enum ProductType::Values;
  return type != Money && type != Woods && type != Crops && type != Fish;
}

// Shows the ingredients of a product, each with the stock of the tribe.
void ShowRecipe(RowList<UIPriceItem>& chips, const Template<UIPriceItem>& prefab, const RowRoot& root,
                const ProductData& product) {
  const bool is_bomb = product.MyType() == ProductType::Hammer;
  const ProductStacks ingredients = is_bomb ? ProductStacks() : product.StorageInstList();
  chips.Rebuild(prefab, root, ingredients, [](UIPriceItem& chip, const ProductStack& ingredient) {
    chip.CreateCost(ingredient, CostText::WithStock);
  });
}

bool DropsSomewhere(int product_id) {
  DataBank().MainTaskList();  // creates the list that TasksByItem returns
  return DataBank().TasksByItem()->Find(product_id) != nullptr;
}

// Closes open panels. `target` is a thing in the village, or null. If it is not null, also shows the village and lets
// the guide hand point at the target.
void LeaveAllPanelsFor(SceneObject* target) {
  if (target) {
    const bool is_at_sea = Common::Instance && Common::Instance->CurGameState() == Common::GameState::Map;
    if (is_at_sea && HomeManager::Instance) HomeManager::Instance->SetCamera(/*show_map=*/false);
    Common::ShowIndicator(target);
  }
  UIManager::ClearUIs();
}

void ScaleSprite(Sprite& sprite, float factor) {
  const Vec2 size = sprite.NaturalSize() * factor;
  sprite.SetSize(std::ceil(size.x), std::ceil(size.y));
}

}  // namespace

UIProductInfo* UIManager::ShowProductPopInfo(const ProductData* product, SceneObject* parent, bool show_attribs) {
  UIProductInfo* popup = OpenProduct(open_popup, show_attribs ? "UIProductPopAttribs" : "UIProductPop", product);
  if (popup && parent) popup->AttachTo(*parent);
  return popup;
}

void UIManager::CloseProductPopInfo() { CloseProduct(open_popup); }

UIProductInfo* UIManager::ShowResourceBagProdInfo(const ProductData* product) {
  return OpenProduct(open_page, "UIProductInfo", product);
}

UIProductInfo* UIManager::ShowWarehouseProdInfo(const ProductData* product) {
  return OpenProduct(open_page, "UIProductInfoWarehouse", product);
}

UIProductInfo* UIManager::ShowProduceProdInfo(const ProductData* product) { return ShowResourceBagProdInfo(product); }

void UIManager::CloseProductInfo() { CloseProduct(open_page); }

UIProductInfo* UIManager::ShowUIProduceFromInfo(const ProductData* product) {
  return OpenProduct(open_source_page, "UIProductInfoSpirit", product);
}

// --- an entry in the list of places where the player can get a product ---

// `icon` is the name of a picture, and `atlas` the folder in which it is. OnClickGoto leads to `target`, a thing in the
// village; if `target` is null, it does nothing.
void UIResourceFromItem::Create(const std::string& name, std::string_view icon, std::string_view atlas,
                                SceneObject* target) {
  m_target_behaviour = target;
  SetText(UILabelName, name);
  if (!UISpriteIcon) return;
  UISpriteIcon->SetAtlas(atlas);
  UISpriteIcon->SetSprite(icon);
  ScaleSprite(*UISpriteIcon, Fraction(IconWidth, UISpriteIcon->NaturalSize().x));
}

void UIResourceFromItem::OnClickGoto() {
  if (m_target_behaviour) LeaveAllPanelsFor(m_target_behaviour.Get());
}

// --- the panel ---

void UIProductInfo::Created() {
  UIProductBase::Created();
  Listen(BuildingMessages::OnSellProductData, &UIProductInfo::OnSellProductData);
  if (UIBtnPlus) Listen(UIBtnPlus->OnPress, [this](bool pressed) { OnPressCountButton(pressed, PerTickNums); });
  if (UIBtnMinus) Listen(UIBtnMinus->OnPress, [this](bool pressed) { OnPressCountButton(pressed, -PerTickNums); });
  SetShown(SellRoot, false);
  SetShown(ProducerRoot, false);
}

void UIProductInfo::Destroyed() {
  UIProductBase::Destroyed();
  if (m_sell_confirm_dlg) m_sell_confirm_dlg->Object().Destroy();
}

// Shows the ingredients of the product and where it comes from. Also offers to sell the product, if that is possible.
void UIProductInfo::Create(const ProductData& product) {
  MyData = &product;
  m_stock = AccountInfo::MyStock(product.ID);
  SetShown(UILabelTime, product.ProduceTime > 0 && IsMade(product.MyType()));
  ShowTime(UILabelTime, ToInt(product.ProduceTime));
  ShowRecipe(m_cur_item_obj_list, PrefabProductItem, ResourceRoot, product);
  if (ProducerRoot && m_cur_item_obj_list.empty()) ProducerRoot->Position.x = 0;  // takes the ingredients' place

  const std::string source_text = ShowSources();
  SetText(UILabelProduceTips, source_text);
  SetShown(UILabelProduceTips, !source_text.empty());
  const bool has_way_to_source = static_cast<bool>(m_target);  // ShowSources has set it
  SetShown(UIBtnGoto, has_way_to_source);
  SetShown(SellRoot, CanBeSold(product.MyType()));
  UpdateStatus();
}

// Shows how many pieces of the product and its ingredients the tribe has, and the price of the chosen amount.
void UIProductInfo::UpdateStatus() {
  UIProductBase::UpdateStatus();
  if (!MyData) return;
  const bool is_item = MyData->MyType() == ProductType::Item;
  const bool has_recipe = !MyData->StorageInstList().empty();
  SetShown(UIBtnShowMake, is_item && has_recipe);
  SetShown(UIBtnShowTask, is_item && !has_recipe && DropsSomewhere(MyData->ID));
  for (const Ref<UIPriceItem>& ingredient : m_cur_item_obj_list) {
    // Reads the present stock.
    ingredient->CreateCost({ingredient->ProductID(), ingredient->Count()}, CostText::WithStock);
  }
  UpdateTrade();
}

// Places the pop-up above the product icon `chip`, or below the icon if there is no room above.
void UIProductInfo::AttachTo(SceneObject& chip) {
  constexpr float RoomForFinger = 72;
  m_chip = chip;
  // The pop-up copies the chip's position. As a child of the chip, it could be clipped by a list around the chip.
  Object().SetWorldPosition(chip.WorldPosition());
  const Rect popup = Widget::BoundsOf(Object());       // relative to Object().Position; popup.y is the lower edge
  const Vec2 half_of_screen = Screen::Units() * 0.5f;  // positions are relative to the middle of the screen
  Vec3& position = Object().Position;
  const bool fits_above = position.y + RoomForFinger + popup.height <= half_of_screen.y;
  if (fits_above) {
    position.y += RoomForFinger - popup.y;
  } else {
    position.y += -RoomForFinger - popup.y - popup.height;
  }
  const float leftmost = -half_of_screen.x - popup.x, rightmost = half_of_screen.x - popup.x - popup.width;
  position.x = std::max(std::min(position.x, rightmost), leftmost);
}

void UIProductInfo::Step(float) {
  if (!m_chip) return;
  const Ref<SceneObject>& chip = *m_chip;
  const bool is_chip_visible = chip && chip->IsShown();
  if (!is_chip_visible) DestroyUI();
}

// --- where the product comes from ---

// Shows where the player gets or uses the product, if the panel knows a place. Returns a text about it, or "".
std::string UIProductInfo::ShowSources() {
  switch (MyData->MyType()) {
    case ProductType::Item:
      return ShowSourceOfItem();
    case ProductType::Soul:
      return ShowPlace("SoulFrom", "Home/BtnMap");
    case ProductType::TribeExp:
      return ShowPlace("TribeExpFrom", "Home/BtnMap");
    case ProductType::Float:
      // The text "HammerFrom" says that the player gets the product by checking in daily, or from the elite market.
      return ShowPlace("HammerFrom", "Home/BtnCheckIn");
    case ProductType::Hammer: {  // all bombs, with which the player breaks eggs
      const bool is_small_bomb = MyData->ID == CommonManager::SmallBombProtoID;
      return is_small_bomb ? ShowPlace("HammerFrom", "Home/BtnCheckIn") : ShowPlace("BombFrom", "Scene/GodHall");
    }
    default: {
      const bool has_list = ListPlaces();
      return has_list ? "" : ShowProducer();
    }
  }
}

std::string UIProductInfo::ShowSourceOfItem() {
  const bool has_recipe = !MyData->StorageInstList().empty();
  // For an item that the player can make, the panel shows no place: its button UIBtnShowMake leads to the recipe.
  if (has_recipe) return {};
  if (DropsSomewhere(MyData->ID)) return ShowPlace("ItemFrom", "Home/BtnMap");
  return ShowPlace("ItemFor", "Scene/TrainingGround");  // the item drops nowhere: shows where to use it
}

// Lists the places where the player can get the product. Returns false if it knows none.
bool UIProductInfo::ListPlaces() {
  switch (MyData->MyType()) {
    case ProductType::Diamond:
      AddPlace(/*name_key=*/"Store", /*picture=*/"BtnRecharge", /*folder_of_picture=*/"Home");
      return true;
    case ProductType::Star:
      AddPlace("PVPIsland", "Island0", "Map");
      AddPlace("HelpMe", "btnHelp", "Home");
      return true;
    case ProductType::DNA:
      AddPlace("Explorer", "God", "Map");
      return true;
    case ProductType::Obsidian:
      AddPlace("RecycleIdol", "Idol", "Store");
      return true;
    case ProductType::Horse:
      AddPlace("Hero", "BtnHero", "Home");
      return true;
    case ProductType::Spirit:
      if (ShowFromSource) {
        ShowItemFromTask(MyData->ID);  // lists the tasks in which the spirit drops
      } else {
        ListEggMine();
      }
      return true;
    default:
      return false;
  }
}

// Adds the rock with eggs in the village (MineEggBlock) to the list of places where the player can get the product. The
// button UIBtnGoto leads to the rock.
void UIProductInfo::ListEggMine() {
  AddPlace("EggMine", "Car", "Product");
  const HomeManager* home = HomeManager::Instance.Get();
  if (home && home->MineEggRoot) m_target = home->MineEggRoot->Object();
}

std::string UIProductInfo::ShowPlace(std::string_view tips_key, std::string_view picture) {
  SetShown(UISpritePlace, true);
  SetSprite(UISpritePlace, picture);
  return Texts::Get(tips_key);
}

void UIProductInfo::AddPlace(std::string_view name_key, std::string_view picture, std::string_view folder_of_picture) {
  UIResourceFromItem* item = m_from_item_list.Add(PrefabFromItem, FromRoot);
  if (item) item->Create(Texts::Get(name_key), picture, folder_of_picture, m_target.Get());
  RowRoot(FromRoot).Arrange();
}

// Shows the kind of building where the product is made or gathered. Returns a text that says where the product comes
// from.
std::string UIProductInfo::ShowProducer() {
  const ProductType type = MyData->MyType();
  const bool is_made = IsMade(type);
  if (is_made) {
    if (const Building* producer = FindProducer(*MyData)) m_target = producer->Object();  // UIBtnGoto leads to it
  }
  const BuildingData* kind_of_building = FindKindOfProducer(*MyData);
  if (!kind_of_building) return {};
  SetShown(ProducerRoot, true);
  SetText(UILabelProducer, kind_of_building->Name);
  ShowPictureOfProducer(*kind_of_building);

  if (type == ProductType::Fish) return {};  // there is no text about fish
  const char* text_key = "GatherFromProduction";
  if (is_made) text_key = "ProduceFromFactory";
  if (type == ProductType::Crops) text_key = "SeedFromFarm";
  return FormatText(Texts::Get(text_key), kind_of_building->Name);
}

void UIProductInfo::ShowPictureOfProducer(const BuildingData& producer) {
  constexpr float PictureHeight = 120;
  if (!UISpriteProducer) return;
  UISpriteProducer->SetAtlas("Scene");
  UISpriteProducer->SetSprite(producer.Icon);
  const float height = UISpriteProducer->NaturalSize().y;
  if (height > 0) ScaleSprite(*UISpriteProducer, PictureHeight / height);
}

void UIProductInfo::OnClickGoto() { LeaveAllPanelsFor(m_target.Get()); }

// --- selling and buying ---

void UIProductInfo::UpdateTrade() {
  constexpr int MostToBuy = 10'000;
  const int limit = IsBuy ? MostToBuy : m_stock;
  if (UIPriceItemSell) UIPriceItemSell->Create(Price());
  SetText(UILabelSellNums, m_trade_count);
  SetEnabled(UIBtnPlus, m_trade_count < limit);
  SetEnabled(UIBtnMinus, m_trade_count > 0);
  SetEnabled(UIBtnSell, m_trade_count > 0);
}

ProductStack UIProductInfo::Price() const {
  const TribeInst* tribe = AccountInfo::MyTribe();
  const int currency = IsBuy ? CommonManager::DiamondProductID : CommonManager::MoneyProductID;
  if (!tribe || m_trade_count <= 0) return {currency, 0};
  if (IsBuy) return {currency, CommonManager::ConvertResourcesToDiamond(MyData->ID, m_trade_count)};
  return tribe->GetProductSellPrice(MyData->ID, m_trade_count);
}

void UIProductInfo::ChangeTradeCount(int change) {
  m_trade_count = std::max(m_trade_count + change, 0);
  if (!IsBuy) m_trade_count = std::min(m_trade_count, m_stock);
  UpdateTrade();
}

// During a long press on plus or minus, the count changes faster and faster, beginning with `step`.
void UIProductInfo::OnPressCountButton(bool pressed, int step) {
  constexpr int Growth = 10;
  const int largest_step = step * Growth * Growth;
  m_long_press.Follow(*this, pressed, PressDelayTime, PressTickTime, [this, largest_step, step, total = 0]() mutable {
    if (total == step * Growth && step != largest_step) step *= Growth;
    total += step;
    ChangeTradeCount(step);
  });
}

void UIProductInfo::OnClickPlus() {
  if (!m_long_press.TakeClick()) ChangeTradeCount(1);
}

void UIProductInfo::OnClickMinus() {
  if (!m_long_press.TakeClick()) ChangeTradeCount(-1);
}

// Sells as many pieces of the product as the player has chosen. If IsBuy is set, buys them for diamonds instead.
void UIProductInfo::OnClickSell() {
  if (m_sell_confirm_dlg) m_sell_confirm_dlg->Object().Destroy();
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || m_trade_count <= 0) return;
  if (IsBuy && !tribe->ValidStorage(Price())) return UIManager::ShowDiamondNotEnoughDialog();
  const int room_for_money = AmountLeft(TribeInst::MaxMoney, tribe->Money());
  const bool would_lose_money = !IsBuy && Price().Count > room_for_money;
  if (would_lose_money) {
    AskBeforeLosingMoney();
  } else {
    SubmitTrade();
  }
}

// The tribe cannot hold all the money from the sale. Asks the player whether he wants to sell the goods nevertheless.
void UIProductInfo::AskBeforeLosingMoney() {
  m_sell_confirm_dlg =
      Common::CreateConfirmDialog(Texts::Get("Money") + Texts::Get("WarehouseIsFull"), Texts::Get("ConfirmToContinue"),
                                  "", Texts::Get("Confirm"), Texts::Get("Cancel"));
  if (!m_sell_confirm_dlg) return;
  Listen(m_sell_confirm_dlg->OnDlgConfirm, [this](bool confirmed) {
    if (confirmed) SubmitTrade();
  });
}

void UIProductInfo::SubmitTrade() { BuildingMessages::SubmitSellProduct(MyData->ID, m_trade_count, IsBuy); }

// Updates the stock when the server has confirmed the sale or purchase. Closes the panel if nothing is left.
void UIProductInfo::OnSellProductData(int product_id, int count, bool ok) {
  if (!ok || !MyData || product_id != MyData->ID) return;
  m_stock = AddSaturating(m_stock, IsBuy ? count : -count);
  if (m_stock <= 0) return CloseUI();
  m_trade_count = 0;
  SetText(UILabelCount, m_stock);
  UpdateTrade();
}
