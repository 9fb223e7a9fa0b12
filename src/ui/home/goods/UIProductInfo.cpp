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

// One of each can be open at a time.
Ref<UIProductInfo> held_note, product_page, source_page;

void CloseProduct(Ref<UIProductInfo>& place) {
  if (place) std::exchange(place, {})->Object().Destroy();
}

UIProductInfo* OpenProduct(Ref<UIProductInfo>& place, std::string_view look, const ProductData* product) {
  CloseProduct(place);
  if (product) place = UIManager::Add<UIProductInfo>(UIManager::Opening{.Template = look}, *product);
  return place.Get();
}

bool CanBeSold(ProductType type) {
  using enum ProductType::Values;
  return type == Bread || type == BBQ || type == Soup || type == Tool || type == Crops || type == Fish || type == Stock;
}

// All else that buildings give is gathered, and they show what an hour brings.
bool IsMade(ProductType type) {
  using enum ProductType::Values;
  return type != Money && type != Woods && type != Crops && type != Fish;
}

bool DropsSomewhere(int product_id) {
  DataBank().MainTaskList();  // which finds out where products drop
  return DataBank().TasksByItem()->Find(product_id) != nullptr;
}

void LeaveAllPanelsFor(SceneObject* target) {
  if (target) {
    const bool is_at_sea = Common::Instance && Common::Instance->CurGameState() == Common::GameState::Map;
    if (is_at_sea && HomeManager::Instance) HomeManager::Instance->SetCamera(false);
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
  UIProductInfo* note = OpenProduct(held_note, show_attribs ? "UIProductPopAttribs" : "UIProductPop", product);
  if (note && parent) note->StandBeside(*parent);
  return note;
}

void UIManager::CloseProductPopInfo() { CloseProduct(held_note); }

UIProductInfo* UIManager::ShowResourceBagProdInfo(const ProductData* product) {
  return OpenProduct(product_page, "UIProductInfo", product);
}

UIProductInfo* UIManager::ShowWarehouseProdInfo(const ProductData* product) {
  return OpenProduct(product_page, "UIProductInfoWarehouse", product);
}

UIProductInfo* UIManager::ShowProduceProdInfo(const ProductData* product) { return ShowResourceBagProdInfo(product); }

void UIManager::CloseProductInfo() { CloseProduct(product_page); }

UIProductInfo* UIManager::ShowUIProduceFromInfo(const ProductData* product) {
  return OpenProduct(source_page, "UIProductInfoSpirit", product);
}

// --- a source ---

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
  if (UIBtnPlus) Listen(UIBtnPlus->OnPress, [this](bool pressed) { Hold(pressed, PerTickNums); });
  if (UIBtnMinus) Listen(UIBtnMinus->OnPress, [this](bool pressed) { Hold(pressed, -PerTickNums); });
  SetShown(SellRoot, false);
  SetShown(ProducerRoot, false);
}

void UIProductInfo::Destroyed() {
  UIProductBase::Destroyed();
  if (m_sell_confirm_dlg) m_sell_confirm_dlg->Object().Destroy();
}

void UIProductInfo::Create(const ProductData& product) {
  MyData = &product;
  m_count = AccountInfo::MyStock(product.ID);
  SetShown(UILabelTime, product.ProduceTime > 0 && IsMade(product.MyType()));
  ShowTime(UILabelTime, ToInt(product.ProduceTime));
  const bool has_recipe = product.MyType() != ProductType::Hammer;  // the pairs of a bomb are what it brings
  m_cur_item_obj_list.Rebuild(
      PrefabProductItem, ResourceRoot, has_recipe ? product.StorageInstList() : ProductStacks(),
      [](UIPriceItem& chip, const ProductStack& input) { chip.CreateCost(input, CostText::WithStock); });
  const std::string tips = ShowSources();
  SetText(UILabelProduceTips, tips);
  SetShown(UILabelProduceTips, !tips.empty());
  if (ProducerRoot && m_cur_item_obj_list.empty()) ProducerRoot->Position.x = 0;  // no inputs stand beside it
  SetShown(SellRoot, CanBeSold(product.MyType()));
  SetShown(UIBtnGoto, static_cast<bool>(m_target_behaviour));
  UpdateStatus();
}

void UIProductInfo::UpdateStatus() {
  UIProductBase::UpdateStatus();
  if (!MyData) return;
  const bool is_item = MyData->MyType() == ProductType::Item, has_recipe = !MyData->StorageInstList().empty();
  SetShown(UIBtnShowMake, is_item && has_recipe);
  SetShown(UIBtnShowTask, is_item && !has_recipe && DropsSomewhere(MyData->ID));
  for (const Ref<UIPriceItem>& chip : m_cur_item_obj_list)
    chip->CreateCost({chip->ProductID(), chip->Count()}, CostText::WithStock);
  UpdateTrade();
}

// It does not hang on the chip, where a list would cut it off: above it, or else below, and within the screen.
void UIProductInfo::StandBeside(SceneObject& chip) {
  constexpr float RoomForFinger = 72;
  m_chip = chip;
  Object().SetWorldPosition(chip.WorldPosition());
  const Rect own = Widget::BoundsOf(Object());
  const Vec2 edge = Screen::Units() * 0.5f;
  Vec3& place = Object().Position;
  const bool fits_above = place.y + RoomForFinger + own.height <= edge.y;
  place.y += fits_above ? RoomForFinger - own.y : -RoomForFinger - own.y - own.height;
  place.x = std::max(std::min(place.x, edge.x - own.x - own.width), -edge.x - own.x);
}

void UIProductInfo::Step(float) {
  if (m_chip && !(*m_chip && (*m_chip)->IsShown())) DestroyUI();
}

// --- where it comes from ---

std::string UIProductInfo::ShowSources() {
  switch (MyData->MyType()) {
    case ProductType::Item:
      if (!MyData->StorageInstList().empty()) break;
      return DropsSomewhere(MyData->ID) ? ShowPlace("ItemFrom", "Home/BtnMap")
                                        : ShowPlace("ItemFor", "Scene/TrainingGround");
    case ProductType::Soul:
      return ShowPlace("SoulFrom", "Home/BtnMap");
    case ProductType::TribeExp:
      return ShowPlace("TribeExpFrom", "Home/BtnMap");
    case ProductType::Hammer:
      if (MyData->ID != CommonManager::SmallBombProtoID) return ShowPlace("BombFrom", "Scene/GodHall");
      [[fallthrough]];
    case ProductType::Float:
      return ShowPlace("HammerFrom", "Home/BtnCheckIn");
    default:
      return ListPlaces() ? "" : ShowProducer();
  }
  return {};
}

bool UIProductInfo::ListPlaces() {
  switch (MyData->MyType()) {
    case ProductType::Diamond:
      CreatFromItem("Store", "BtnRecharge", "Home");
      return true;
    case ProductType::Star:
      CreatFromItem("PVPIsland", "Island0", "Map");
      CreatFromItem("HelpMe", "btnHelp", "Home");
      return true;
    case ProductType::DNA:
      CreatFromItem("Explorer", "God", "Map");
      return true;
    case ProductType::Obsidian:
      CreatFromItem("RecycleIdol", "Idol", "Store");
      return true;
    case ProductType::Horse:
      CreatFromItem("Hero", "BtnHero", "Home");
      return true;
    case ProductType::Spirit:
      ShowFromSource ? ShowItemFromTask(MyData->ID) : ShowMine();
      return true;
    default:
      return false;
  }
}

void UIProductInfo::ShowMine() {
  CreatFromItem("EggMine", "Car", "Product");
  const HomeManager* home = HomeManager::Instance.Get();
  if (home && home->MineEggRoot) m_target_behaviour = home->MineEggRoot->Object();
}

std::string UIProductInfo::ShowPlace(std::string_view tips_key, std::string_view picture) {
  SetShown(UISpritePlace, true);
  SetSprite(UISpritePlace, picture);
  return Texts::Get(tips_key);
}

void UIProductInfo::CreatFromItem(std::string_view name_key, std::string_view icon, std::string_view atlas) {
  UIResourceFromItem* item = m_from_item_list.Add(PrefabFromItem, FromRoot);
  if (item) item->Create(Texts::Get(name_key), icon, atlas, m_target_behaviour.Get());
  RowRoot(FromRoot).Arrange();
}

std::string UIProductInfo::ShowProducer() {
  constexpr float PictureHeight = 120;
  const ProductType type = MyData->MyType();
  const bool is_made = IsMade(type);
  if (Building* producer = is_made ? FindProducer(*MyData) : nullptr) m_target_behaviour = producer->Object();

  const BuildingData* row = FindProducerRow(*MyData);
  if (!row) return {};
  SetShown(ProducerRoot, true);
  SetText(UILabelProducer, row->Name);
  if (UISpriteProducer) {
    UISpriteProducer->SetAtlas("Scene");
    UISpriteProducer->SetSprite(row->Icon);
    const float height = UISpriteProducer->NaturalSize().y;
    if (height > 0) ScaleSprite(*UISpriteProducer, PictureHeight / height);
  }
  if (type == ProductType::Fish) return {};
  const char* key = is_made                      ? "ProduceFromFactory"
                    : type == ProductType::Crops ? "SeedFromFarm"
                                                 : "GatherFromProduction";
  return FormatText(Texts::Get(key), row->Name);
}

void UIProductInfo::OnClickGoto() { LeaveAllPanelsFor(m_target_behaviour.Get()); }

// --- the counter ---

void UIProductInfo::UpdateTrade() {
  constexpr int MostToBuy = 10'000;
  if (UIPriceItemSell) UIPriceItemSell->Create(Price());
  SetText(UILabelSellNums, m_purchase_count);
  SetEnabled(UIBtnPlus, m_purchase_count < (IsBuy ? MostToBuy : m_count));  // which ends a press, too
  SetEnabled(UIBtnMinus, m_purchase_count > 0);
  SetEnabled(UIBtnSell, m_purchase_count > 0);
}

ProductStack UIProductInfo::Price() const {
  const TribeInst* tribe = AccountInfo::MyTribe();
  const int currency = IsBuy ? CommonManager::DiamondProductID : CommonManager::MoneyProductID;
  if (!tribe || m_purchase_count <= 0) return {currency, 0};
  if (IsBuy) return {currency, CommonManager::ConvertResourcesToDiamond(MyData->ID, m_purchase_count)};
  return tribe->GetProductSellPrice(MyData->ID, m_purchase_count);
}

void UIProductInfo::ChangeCount(int by) {
  m_purchase_count = std::max(m_purchase_count + by, 0);
  if (!IsBuy) m_purchase_count = std::min(m_purchase_count, m_count);
  UpdateTrade();
}

// By tens up to a hundred, by hundreds up to a thousand, and then by thousands.
void UIProductInfo::Hold(bool pressed, int step) {
  constexpr int Growth = 10;
  m_hold.Follow(*this, pressed, PressDelayTime, PressTickTime, [this, first = step, step, moved = 0]() mutable {
    if (moved == step * Growth && step != first * Growth * Growth) step *= Growth;
    moved += step;
    ChangeCount(step);
  });
}

void UIProductInfo::OnClickPlus() {
  if (!m_hold.TakeClick()) ChangeCount(1);
}

void UIProductInfo::OnClickMinus() {
  if (!m_hold.TakeClick()) ChangeCount(-1);
}

void UIProductInfo::OnClickSell() {
  if (m_sell_confirm_dlg) m_sell_confirm_dlg->Object().Destroy();
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || m_purchase_count <= 0) return;
  if (IsBuy && !tribe->ValidStorage(Price())) return UIManager::ShowDiamondNotEnoughDialog();
  if (IsBuy || AmountLeft(TribeInst::MaxMoney, tribe->Money()) >= Price().Count) return SubmitTrade();

  m_sell_confirm_dlg =
      Common::CreateConfirmDialog(Texts::Get("Money") + Texts::Get("WarehouseIsFull"), Texts::Get("ConfirmToContinue"),
                                  "", Texts::Get("Confirm"), Texts::Get("Cancel"));
  if (!m_sell_confirm_dlg) return;
  Listen(m_sell_confirm_dlg->OnDlgConfirm, [this](bool confirmed) {
    if (confirmed) SubmitTrade();
  });
}

void UIProductInfo::SubmitTrade() { BuildingMessages::SubmitSellProduct(MyData->ID, m_purchase_count, IsBuy); }

void UIProductInfo::OnSellProductData(int product_id, int count, bool ok) {
  if (!ok || !MyData || product_id != MyData->ID) return;
  m_count = AddSaturating(m_count, IsBuy ? count : -count);
  if (m_count <= 0) return CloseUI();
  m_purchase_count = 0;
  SetText(UILabelCount, m_count);
  UpdateTrade();
}
