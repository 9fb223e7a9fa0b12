#include "ui/avatars/warriors/UIWarriorFeedInfo.h"

#include "app/network/CommonNetwork.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "ui/common/cards/CardRules.h"

COMPONENT(UIWarriorFeedInfo)

namespace {

constexpr std::size_t MostKindsOfFood = 4;

// Returns the icon of a food in the list, or null.
UIPriceItem* ChipOfFood(const RowList<UIPriceItem>& chips, int product_id) {
  return chips.Find([product_id](const UIPriceItem& each) { return each.ProductID() == product_id; });
}

// Shows a food with its amount. If nothing is left, the icon is dark.
void CountFood(UIPriceItem& chip, int product_id, int count) {
  chip.Create({product_id, count});
  SetColor(chip.UISpriteIcon, count > 0 ? Palette::White : Palette::Night);
}

void AddFood(UIPriceItem& chip, int units) { CountFood(chip, chip.ProductID(), chip.Count() + units); }

// Informs the sandbox (the test server in sandbox/) that a boss was fed. The protocol has no request for that, so the
// sandbox accepts the request for experience instead. Real game servers would give the boss experience, so they are not
// informed. An empty Realm means that the client is connected to such a server.
void InformSandbox(const AvatarInst& boss, const ProductStacks& meal) {
  if (!UserOption::Realm.empty()) AvatarMessages::SubmitAvatarUseExpWater(boss.ID, meal);
}

}  // namespace

UIWarriorFeedInfo* UIManager::ShowUIWarriorFeedInfo(AvatarInst& avatar) { return Replace<UIWarriorFeedInfo>(avatar); }

// Lists all foods of the types that the boss likes, which are in the product row with the boss's id.
void UIWarriorFeedInfo::Create(AvatarInst& avatar_inst) {
  MyAvatarInst = &avatar_inst;
  CurProductList.Clear();
  m_wait_product_list.Clear();
  SetText(UILabelTitle, Texts::Get("AvatarFavorFood"), EscapeMarkup(avatar_inst.Name));
  const ProductData* boss = DataBank().GetProductData(avatar_inst.ProtoID);
  if (!boss) return;
  for (const int type : boss->ResourceIDs()) {
    for (const ProductData* food : DataBank().GetProductsByType(ProductType(type))) {
      if (food->ID <= 0 || ChipOfFood(CurProductList, food->ID)) continue;
      AddChip(CurProductList, ItemRoot, food->ID, AccountInfo::MyStock(food->ID), &UIWarriorFeedInfo::OnClickFoodItem);
    }
  }
  RowRoot(ItemRoot).Arrange();
}

// Adds a food to the list of foods in stock, or to that of chosen foods. A tap on the food calls on_click.
UIPriceItem* UIWarriorFeedInfo::AddChip(RowList<UIPriceItem>& list, const RowRoot& root, int product_id, int count,
                                        void (UIWarriorFeedInfo::*on_click)(UIPriceItem&)) {
  UIPriceItem* chip = list.Add(PrefabUIPriceItem, root);
  if (!chip) return nullptr;
  chip->Object().SetName(FormatText("Food_{0}", product_id));
  CountFood(*chip, product_id, count);
  if (count > 0 && chip->UIBtnClick)
    ReplaceListeners(chip->UIBtnClick->OnClick, [=, this] { (this->*on_click)(*chip); });
  return chip;
}

// Shows the boss's power, and updates the foods when the stock changes.
void UIWarriorFeedInfo::Start() {
  UIGameBehavier::Start();
  Cards::RefreshAfterReplies(*this, [this] {  // keeps the chosen foods, unless the stock of any food has changed
    const auto is_stale = [this](const Ref<UIPriceItem>& food) {
      const UIPriceItem* chosen = ChipOfFood(m_wait_product_list, food->ProductID());
      return food->Count() + (chosen ? chosen->Count() : 0) != AccountInfo::MyStock(food->ProductID());
    };
    if (std::any_of(CurProductList.begin(), CurProductList.end(), is_stale)) Create(*MyAvatarInst);
    UpdateWaitStatus();
  });
  for (int i = 0; i < std::ssize(UISpriteAttribList); ++i) {
    SetSprite(UISpriteAttribList[i], "Property" + std::string(AttribType(i).Name()));
    SetColor(UISpriteAttribList[i], Palette::Night);
  }
  UpdateWaitStatus();
  OnUIWarriorFeedInfoOpened(*this, true);
}

void UIWarriorFeedInfo::Destroyed() {
  UIGameBehavier::Destroyed();
  OnUIWarriorFeedInfoOpened(*this, false);
}

// Returns how much power the chosen foods would give the boss.
int UIWarriorFeedInfo::PlusPower() const {
  int power = 0;
  for (const Ref<UIPriceItem>& each : m_wait_product_list) {
    power = AddSaturating(power, MultiplySaturating(each->Count(), each->MyData()->Point));
  }
  return power;
}

// Returns how many units of food are in stock and not chosen yet.
int UIWarriorFeedInfo::GetRemainProductCount() const {
  int count = 0;
  for (const Ref<UIPriceItem>& each : CurProductList) count = AddSaturating(count, each->Count());
  return count;
}

bool UIWarriorFeedInfo::WouldBeFull() const {
  return AddSaturating(MyAvatarInst->CurPower(), PlusPower()) >= MyAvatarInst->MaxPower();
}

// Arranges the chosen foods in a row, and shows the boss's power before and after the meal.
void UIWarriorFeedInfo::UpdateWaitStatus() {
  constexpr float ChipWidth = 100;
  constexpr Color Starved{1, 0, 0};
  if (!MyAvatarInst) return;
  SetShown(UILabelWaitTips, m_wait_product_list.empty());
  for (std::size_t i = 0; i < m_wait_product_list.size(); ++i) {
    m_wait_product_list[i]->Object().Position = {ChipWidth * static_cast<float>(i), 0, 0};
  }
  const int power = MyAvatarInst->CurPower(), most = MyAvatarInst->MaxPower();
  const auto percent = [most](std::int64_t part) { return FormatText("{0}%", most > 0 ? part * 100 / most : 0); };
  SetText(UILabelPower, Texts::Get("NumsPlusString"), percent(power), percent(PlusPower()));
  SetValue(UISliderPower, Fraction(power, most));
  SetColor(UISpriteSliderPower, Lerp(Starved, Palette::White, Fraction(power, most)));
  SetValue(UISliderPowerPlus, Fraction(AddSaturating(power, PlusPower()), most));
}

// Chooses one unit of a food. Returns false if none is left, or if it would be the fifth kind of food.
bool UIWarriorFeedInfo::DoSelectFood(UIPriceItem& food_item) {
  const int id = food_item.ProductID();
  UIPriceItem* chosen = ChipOfFood(m_wait_product_list, id);
  if (food_item.Count() <= 0 || AccountInfo::MyStock(id) <= (chosen ? chosen->Count() : 0)) return false;
  if (chosen) {
    AddFood(*chosen, 1);
  } else if (m_wait_product_list.size() >= MostKindsOfFood ||
             !AddChip(m_wait_product_list, WaitRoot, id, 1, &UIWarriorFeedInfo::OnClickWaitItem)) {
    return false;
  }
  AddFood(food_item, -1);
  return true;
}

// Called when the player taps on a food in stock: chooses one unit of it.
void UIWarriorFeedInfo::OnClickFoodItem(UIPriceItem& food_item) {
  if (food_item.Count() <= 0) return;
  const bool is_new_kind = !ChipOfFood(m_wait_product_list, food_item.ProductID());
  if (is_new_kind && m_wait_product_list.size() >= MostKindsOfFood) Warn("FeedSlotFull");
  DoSelectFood(food_item);
  UpdateWaitStatus();
  OnUIWarriorFeedInfoSelectProduct(*this, food_item.ProductID(), true);
}

// Called when the player taps on a chosen food: puts one unit of it back.
void UIWarriorFeedInfo::OnClickWaitItem(UIPriceItem& wait_item) {
  const int id = wait_item.ProductID();
  AddFood(*ChipOfFood(CurProductList, id), 1);
  AddFood(wait_item, -1);
  if (wait_item.Count() <= 0) m_wait_product_list.Remove(wait_item);
  UpdateWaitStatus();
  OnUIWarriorFeedInfoSelectProduct(*this, id, false);
}

// Chooses foods, one kind after the other, until the boss would be full.
void UIWarriorFeedInfo::OnClickQuickFeed() {
  bool has_added = false;
  for (const Ref<UIPriceItem>& food : CurProductList) {
    while (!WouldBeFull() && DoSelectFood(*food)) has_added = true;
    if (food->Count() > 0) break;  // the boss would be full, or four kinds are chosen
  }
  UpdateWaitStatus();
  if (has_added) OnUIWarriorFeedInfoSelectProduct(*this, 0, true);
}

// Feeds the boss with the chosen foods, and closes the panel.
void UIWarriorFeedInfo::OnClickFeed() {
  if (MyAvatarInst->Type != AvatarType::Boss || MyAvatarInst->CurPower() >= MyAvatarInst->MaxPower()) {
    return Warn("PowerFull");
  }
  ProductStacks meal;
  for (const Ref<UIPriceItem>& each : m_wait_product_list) meal.push_back({each->ProductID(), each->Count()});
  const int eaten = CanSend() ? MyAvatarInst->FeedAvatarByProduct(meal) : 0;
  if (eaten == 0) return;
  InformSandbox(*MyAvatarInst, meal);
  // Raised here, because no server replies to a meal.
  AvatarMessages::OnFeedAvatarByProductData(MyAvatarInst->ID, true, eaten);
  CloseUI();
}
