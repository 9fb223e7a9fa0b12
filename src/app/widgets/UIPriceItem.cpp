#include "app/widgets/UIPriceItem.h"

#include "app/Common.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/panels/UIManager.h"
#include "app/scenes/SceneController.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/StoreRows.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "platform/model/ClipPlayer.h"

COMPONENT(UIPriceItem)

namespace {

const std::string& IconOf(const ProductData& product) {
  const AvatarData* warrior = product.MyType() == ProductType::Warrior ? DataBank().AvatarDB.Find(product.ID) : nullptr;
  return warrior ? warrior->Icon : product.Icon;
}

bool IsPowerLow(int power) {
  const TribeInst* tribe = AccountInfo::MyTribe();
  return tribe && tribe->CurGradeExpData() && power < tribe->MaxPower() / 2;
}

// Writes "10", or with show_current "3/10" if the player has 3. The first number is red if the player has too little.
std::string CountText(int needs, int currents, bool show_current) {
  if (needs == UIPriceItem::UnknownCount) return "???";
  const std::string need = std::to_string(needs);
  const bool is_short = currents >= 0 && currents < needs;
  const std::string counted = show_current && currents >= 0 ? std::to_string(currents) : need;
  const std::string colored = is_short ? "[ff8080]" + counted + "[-]" : counted;
  return show_current && currents >= 0 ? colored + "/" + need : colored;
}

bool IsBuildingInScene(int building) {
  return SceneController::Current && SceneController::Current->HasBuilding(building);
}

// Returns the id of a building in the scene that makes the product, or other products of the same type. Returns 0 if
// the scene has no such building.
int ProducerOf(const ProductData& product) {
  for (const auto& [id, building] : DataBank().BuildingDB) {
    if ((building.ProductID == product.ID || building.ProductType == product.Type) && IsBuildingInScene(id)) return id;
  }
  return 0;
}

}  // namespace

void UIPriceItem::Created() {
  if (UISpriteIcon) m_icon_area = {UISpriteIcon->Bounds().width, UISpriteIcon->Bounds().height};
  if (UIBtnClick && &UIBtnClick->Object() != &Object()) Listen(UIBtnClick->OnPress, &UIPriceItem::Pressed);
  if (UIBtnGo) Listen(UIBtnGo->OnClick, [this] { m_leads_to_store ? OnClickGoToStore() : OnClickGoToBuilding(); });
  SetShown(UIBtnGo, false);
}

// --- filling ---

// Shows the product's icon or, if `kind` is not ProductType::Product, an icon for the kind, such as Money. `needs` is
// the number beside the icon, and `view.Currents` is how much of the product the player has.
void UIPriceItem::Create(ProductType kind, int product_id, int needs, const PriceView& view) {
  m_counting.Cancel();  // stops the animation of the old number, if StartAutoFloat has started one
  m_product_data = DataBank().GetProductData(product_id);
  m_count = needs;
  CurrentNums = view.Currents;
  m_has_plus_sign = view.ShowPlus;
  if (m_product_data && kind == ProductType::Product) {
    m_product_id = product_id;
    ShowIconAndWords(view.ShowCurrent);
  } else {
    ShowIconOfKind(kind);
  }
  FitIcon();
  SetShown(UILabelNums, true);
  SetText(UILabelNums, CountText(needs, view.Currents, view.ShowCurrent));
  SetText(UILabelCurrent, view.Currents);
  FindWayToBuilding(product_id);  // if the product is a building, UIBtnGo leads to it or to the store
  if (!m_product_data) return;
  // Shows how much experience, power or fish points one piece of the product gives.
  SetText(UILabelPoint, "+{0}", m_product_data->Point);
  for (const Ref<Sprite>& each : UISpriteAttribList)
    SetShown(each, false);  // these icons show attributes, not products
}

void UIPriceItem::ShowIconOfKind(ProductType kind) {
  SetShown(UILabelName, false);
  SetShown(UISpriteIcon, true);
  if (UISpriteIcon) UISpriteIcon->SetAtlas("Product");
  SetSprite(UISpriteIcon, kind.Name());
}

// If the product is a building, the button beside it leads to this building in the scene or, if there is none, to the
// store.
void UIPriceItem::FindWayToBuilding(int product_id) {
  const bool is_building = m_product_data && m_product_data->MyType() == ProductType::Building;
  m_target_building = is_building && IsBuildingInScene(product_id) ? product_id : 0;
  m_leads_to_store = is_building && m_target_building == 0;
}

// Shows a stack of products.
void UIPriceItem::Create(const ProductStack& stack, const PriceView& view) {
  Create(ProductType::Product, stack.ProtoID, stack.Count, view);
  SetShown(UILabelNums, stack.ShowNums);
  UpdateGotoButton(view.ShowGoto);
  if (view.ShowName) {
    SetShown(UILabelName, m_product_data != nullptr);
    UpdateNums(stack.Count);  // "10", not "3/10"
  }
  if (view.NumsColor && UILabelNums) {  // "3/10" in this colour
    SetText(UILabelNums, "{0}/{1}", view.Currents, stack.Count);
    UILabelNums->SetColor(*view.NumsColor);
  }
}

// Writes a symbol before the count, such as "×10". The count is green if the player has enough, and red if he has too
// little.
void UIPriceItem::CreateWithSymbol(const ProductStack& stack, int currents, const std::string& symbol) {
  Create(stack, {.Currents = currents});
  if (!UILabelNums) return;
  UILabelNums->SetText(symbol + UILabelNums->Text());
  const bool has_enough = currents >= stack.Count;
  if (has_enough) {
    UILabelNums->SetColor(Palette::Leaf);
  } else if (!symbol.empty()) {
    // Colours the symbol before the count. The count itself is already red (CountText).
    UILabelNums->SetColor(UILabelColor);
  }
}

void UIPriceItem::CreateCost(const ProductStack& cost, CostText text) {
  Create(cost, {.Currents = AccountInfo::MyStock(cost.ProtoID), .ShowCurrent = text == CostText::WithStock});
}

void UIPriceItem::ShowProduct(const ProductData& product) { Create({product.ID, UnknownCount}); }

// Shows the product's icon, name and description.
void UIPriceItem::ShowIconAndWords(bool show_current) {
  const ProductData& product = *m_product_data;
  const bool has_icon = !IconOf(product).empty();
  SetShown(UISpriteIcon, has_icon);
  ShowIcon(UISpriteIcon, product);
  // The icon whose name ends in "W" shows that the player has less than half of his power left.
  const bool shows_own_power = product.MyType() == ProductType::Power && show_current;
  if (has_icon && shows_own_power && IsPowerLow(CurrentNums)) SetSprite(UISpriteIcon, product.Icon + "W");

  const bool is_name_replaced_by_icon = NameOrIcon && has_icon;
  SetShown(UILabelName, !is_name_replaced_by_icon);
  SetText(UILabelName, product.Name);
  SetText(UILabelInfo, product.Info);
}

// Returns the folder with the pictures for this type of product.
std::string_view UIPriceItem::AtlasOf(ProductType type) {
  switch (type) {
    case ProductType::Item:
      return "Item";
    case ProductType::Warrior:
      return "Warrior";
    case ProductType::Horse:
      return "Skill";
    case ProductType::Building:
      return "Store";
    default:
      return "Product";
  }
}

void UIPriceItem::ShowIcon(const Ref<Sprite>& sprite, const ProductData& product) {
  if (!sprite) return;
  sprite->SetAtlas(AtlasOf(product.MyType()));
  sprite->SetSprite(IconOf(product));
}

// Gives the icon its natural size. If IsSmall is set, makes the icon fit into the square that the template provides for
// it, and keeps its proportions.
void UIPriceItem::FitIcon() {
  if (!UISpriteIcon || !UISpriteIcon->Object().IsShownSelf()) return;
  if (!IsSmall) return MakePixelPerfect();
  const Vec2 natural = UISpriteIcon->NaturalSize();
  const bool is_without_size = natural.x <= 0 || natural.y <= 0;
  if (is_without_size) {
    return Log::Write(LogLevel::Warning, "tmpSpriteData.width == 0, " + UISpriteIcon->SpriteName());
  }
  const float aspect = natural.x / natural.y;
  Vec2 size = m_icon_area;
  if (aspect < 1) {
    size.x *= aspect;
  } else {
    size.y /= aspect;
  }
  UISpriteIcon->SetSize(std::ceil(size.x), std::ceil(size.y));
}

void UIPriceItem::MakePixelPerfect() {
  if (UISpriteIcon) UISpriteIcon->TakeNaturalSize();
}

void UIPriceItem::ResetIcon() {
  constexpr float PortraitSize = 80;
  if (!UISpriteIcon || !m_product_data || m_product_data->MyType() != ProductType::Warrior) return;
  UISpriteIcon->SetSize(PortraitSize, PortraitSize);
}

// --- counting ---

void UIPriceItem::UpdateNums(int nums) { SetText(UILabelNums, m_has_plus_sign ? "+{0}" : "{0}", nums); }

// Lets the shown number of a reward run up from 0 to its count. The duration is in seconds.
void UIPriceItem::StartAutoFloat(float duration) {
  static constexpr float SecondsPerTick = 0.05f;
  if (duration <= 0) return UpdateNums(m_count);
  SetText(UILabelNums, 0);
  m_counting = Every(SecondsPerTick, [this, duration, ticks = 0]() mutable {
    ++ticks;
    const float progress = Fraction(static_cast<float>(ticks) * SecondsPerTick, duration);  // from 0 to 1
    UpdateNums(static_cast<int>(std::ceil(static_cast<double>(progress) * m_count)));
    if (progress == 1) m_counting.Cancel();
  });
}

// --- touches ---

void UIPriceItem::SetEnableCollider(bool enabled) {
  if (Button* button = GetBelow<Button>()) button->SetOn(enabled);
  if (BoxCollider* collider = GetBelow<BoxCollider>()) collider->SetOn(enabled);
}

void UIPriceItem::Pressed(bool pressed) {
  // Seconds until the pop-up opens. A shorter press on a button is a tap.
  constexpr float Delay = 0.1f, DelayOnButton = 0.3f;
  m_hold.Follow(*this, pressed, Get<Button>() ? DelayOnButton : Delay, 0,
                [this] { UIManager::ShowProductPopInfo(m_product_data, &Object()); });
  if (!pressed) UIManager::CloseProductPopInfo();
}

void UIPriceItem::OnClickIcon() {
  if (!m_hold.TakeClick()) UIManager::ShowProduceProdInfo(m_product_data);
}

// Shows or hides the button that leads to a building or to the store. If it would lead nowhere, it stays hidden.
void UIPriceItem::UpdateGotoButton(bool show_goto) {
  if (!UIBtnGo) return;
  if (show_goto && !m_leads_to_store && m_product_data && m_target_building == 0) {
    m_target_building = ProducerOf(*m_product_data);
  }
  SetShown(UIBtnGo, show_goto && (m_leads_to_store || m_target_building != 0));
}

void UIPriceItem::OnClickGoToStore() {
  const BuildingData* building = DataBank().GetBuildingData(m_product_id);
  if (!building) return;
  UIManager::ClearUIs();
  UIManager::ShowStore(ShopType::Building, building->Type);
}

void UIPriceItem::OnClickGoToBuilding() {
  if (!IsBuildingInScene(m_target_building)) return;
  UIManager::ClearUIs();
  SceneController::Current->GoToBuilding(m_target_building);
}

// --- a building's model ---

void UIPriceItem::ShowBuildingMesh(int building_proto_id) {
  if (!ModelRoot || m_cur_mesh_obj || !SceneController::Current) return;
  m_cur_mesh_obj = SceneController::Current->BuildingModel(building_proto_id, *ModelRoot);
  if (!m_cur_mesh_obj) return;
  m_cur_mesh_obj->Position = {0, 0, -40};
  m_cur_mesh_obj->Rotation = 0;
  ShowOnlyGroundPlate(*m_cur_mesh_obj);
  PlayAnimation("Idle");
}

float UIPriceItem::PlayAnimation(std::string_view name) {
  ClipPlayer* player = m_cur_mesh_obj ? m_cur_mesh_obj->GetBelow<ClipPlayer>() : nullptr;
  const ClipPlayer::Playing run = player ? player->Play(name) : nullptr;
  return run ? run->Clip->Length : 0;
}

void ShowChips(const std::vector<Ref<UIPriceItem>>& chips, const ProductStacks& stacks) {
  FillWidgets(chips, stacks, [](UIPriceItem& chip, const ProductStack& stack) { chip.Create(stack); });
}

void ShowChips(RowList<UIPriceItem>& chips, const Template<UIPriceItem>& prefab, const RowRoot& root,
               const ProductStacks& stacks) {
  chips.Rebuild(prefab, root, stacks, [](UIPriceItem& chip, const ProductStack& stack) { chip.Create(stack); });
}
