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
UIPriceItem* FindFood(const RowList<UIPriceItem>& icons, int product_id) {
  return icons.Find([product_id](const UIPriceItem& each) { return each.ProductID() == product_id; });
}

// Returns how many units of a food the list contains.
int CountFood(const RowList<UIPriceItem>& icons, int product_id) {
  const UIPriceItem* icon = FindFood(icons, product_id);
  return icon ? icon->Count() : 0;
}

// Shows a food with its amount. If nothing is left, the icon is dark.
void ShowFood(UIPriceItem& icon, int product_id, int count) {
  icon.Create({product_id, count});
  SetColor(icon.UISpriteIcon, count > 0 ? Palette::White : Palette::Night);
}

void ChangeAmount(UIPriceItem& icon, int units) { ShowFood(icon, icon.ProductID(), icon.Count() + units); }

// The protocol has no request for feeding a boss. But the sandbox, a small server that comes with the game, accepts
// food in the request that gives an avatar experience.
void SendMealToSandbox(const AvatarInst& boss, const ProductStacks& meal) {
  const bool is_sandbox = !UserOption::Realm.empty();
  if (is_sandbox) AvatarMessages::SubmitAvatarUseExpWater(boss.ID, meal);
}

}  // namespace

UIWarriorFeedInfo* UIManager::ShowUIWarriorFeedInfo(AvatarInst& avatar) { return Replace<UIWarriorFeedInfo>(avatar); }

// Lists all foods that the boss likes, with the amounts in stock.
void UIWarriorFeedInfo::Create(AvatarInst& avatar_inst) {
  MyAvatarInst = &avatar_inst;
  CurProductList.Clear();
  m_chosen_foods.Clear();
  SetText(UILabelTitle, Texts::Get("AvatarFavorFood"), EscapeMarkup(avatar_inst.Name));
  const ProductData* boss = DataBank().GetProductData(avatar_inst.ProtoID);
  if (!boss) return;
  for (const int food_type : boss->ResourceIDs()) {
    for (const ProductData* food : DataBank().GetProductsByType(ProductType(food_type))) {
      const bool is_listed = FindFood(CurProductList, food->ID) != nullptr;
      if (food->ID <= 0 || is_listed) continue;
      AddIcon(CurProductList, ItemRoot, food->ID, AccountInfo::MyStock(food->ID), &UIWarriorFeedInfo::OnClickFoodItem);
    }
  }
  RowRoot(ItemRoot).Arrange();
}

// Adds the icon of a food to a list. If `count` is 0, a tap on the icon does nothing.
UIPriceItem* UIWarriorFeedInfo::AddIcon(RowList<UIPriceItem>& list, const RowRoot& root, int product_id, int count,
                                        void (UIWarriorFeedInfo::*on_click)(UIPriceItem&)) {
  UIPriceItem* icon = list.Add(PrefabUIPriceItem, root);
  if (!icon) return nullptr;
  icon->Object().SetName(FormatText("Food_{0}", product_id));
  ShowFood(*icon, product_id, count);
  if (count > 0 && icon->UIBtnClick)
    ReplaceListeners(icon->UIBtnClick->OnClick, [=, this] { (this->*on_click)(*icon); });
  return icon;
}

// Shows the boss's power and the chosen foods, and keeps the list of foods up to date from now on.
void UIWarriorFeedInfo::Start() {
  UIGameBehavier::Start();
  Cards::RefreshAfterReplies(*this, [this] { RefreshFoods(); });
  for (int i = 0; i < std::ssize(UISpriteAttribList); ++i) {
    SetSprite(UISpriteAttribList[i], "Property" + std::string(AttribType(i).Name()));
    SetColor(UISpriteAttribList[i], Palette::Night);
  }
  ShowMealAndPower();
  OnUIWarriorFeedInfoOpened(*this, /*opened=*/true);
}

// If the stock of any food has changed, lists the foods again and clears the player's choice.
void UIWarriorFeedInfo::RefreshFoods() {
  const auto has_changed = [this](const Ref<UIPriceItem>& food) {
    const int id = food->ProductID();
    return food->Count() + CountFood(m_chosen_foods, id) != AccountInfo::MyStock(id);
  };
  if (std::any_of(CurProductList.begin(), CurProductList.end(), has_changed)) Create(*MyAvatarInst);
  ShowMealAndPower();
}

void UIWarriorFeedInfo::Destroyed() {
  UIGameBehavier::Destroyed();
  OnUIWarriorFeedInfoOpened(*this, false);
}

// Returns how much power the chosen foods would give the boss.
int UIWarriorFeedInfo::PlusPower() const {
  int power = 0;
  for (const Ref<UIPriceItem>& each : m_chosen_foods) {
    power = AddSaturating(power, MultiplySaturating(each->Count(), each->MyData()->Point));
  }
  return power;
}

// Returns how much of the listed food the player has not chosen yet.
int UIWarriorFeedInfo::GetRemainProductCount() const {
  int count = 0;
  for (const Ref<UIPriceItem>& each : CurProductList) count = AddSaturating(count, each->Count());
  return count;
}

bool UIWarriorFeedInfo::WouldBeFull() const {
  return AddSaturating(MyAvatarInst->CurPower(), PlusPower()) >= MyAvatarInst->MaxPower();
}

// Arranges the chosen foods in a row, and shows the boss's power before and after the meal.
void UIWarriorFeedInfo::ShowMealAndPower() {
  constexpr float IconWidth = 100;
  constexpr Color Starved{1, 0, 0};
  if (!MyAvatarInst) return;
  SetShown(UILabelWaitTips, m_chosen_foods.empty());
  for (std::size_t i = 0; i < m_chosen_foods.size(); ++i) {
    m_chosen_foods[i]->Object().Position = {IconWidth * static_cast<float>(i), 0, 0};
  }
  const int power = MyAvatarInst->CurPower(), full_power = MyAvatarInst->MaxPower(), gain = PlusPower();
  const auto percent = [full_power](std::int64_t part) {
    return FormatText("{0}%", full_power > 0 ? part * 100 / full_power : 0);
  };
  SetText(UILabelPower, Texts::Get("NumsPlusString"), percent(power), percent(gain));
  SetValue(UISliderPower, Fraction(power, full_power));
  SetColor(UISpriteSliderPower, Lerp(Starved, Palette::White, Fraction(power, full_power)));
  SetValue(UISliderPowerPlus, Fraction(AddSaturating(power, gain), full_power));
}

// Adds one unit of a food to the boss's meal. Returns false if none is left in stock, or if it would be the fifth kind
// of food in the meal.
bool UIWarriorFeedInfo::DoSelectFood(UIPriceItem& food_item) {
  const int id = food_item.ProductID();
  // The stock may have changed since the food was listed.
  const bool is_any_left = food_item.Count() > 0 && AccountInfo::MyStock(id) > CountFood(m_chosen_foods, id);
  if (!is_any_left) return false;
  if (UIPriceItem* chosen = FindFood(m_chosen_foods, id)) {
    ChangeAmount(*chosen, 1);
  } else {
    if (m_chosen_foods.size() >= MostKindsOfFood) return false;
    const UIPriceItem* added = AddIcon(m_chosen_foods, WaitRoot, id, 1, &UIWarriorFeedInfo::OnClickWaitItem);
    if (!added) return false;
  }
  ChangeAmount(food_item, -1);
  return true;
}

// Called when the player taps on a food in stock: chooses one unit of it.
void UIWarriorFeedInfo::OnClickFoodItem(UIPriceItem& food_item) {
  if (food_item.Count() <= 0) return;
  const bool is_new_kind = !FindFood(m_chosen_foods, food_item.ProductID());
  if (is_new_kind && m_chosen_foods.size() >= MostKindsOfFood) Warn("FeedSlotFull");
  DoSelectFood(food_item);
  ShowMealAndPower();
  OnUIWarriorFeedInfoSelectProduct(*this, food_item.ProductID(), /*is_add=*/true);
}

// Called when the player taps on a chosen food: puts one unit of it back.
void UIWarriorFeedInfo::OnClickWaitItem(UIPriceItem& wait_item) {
  const int id = wait_item.ProductID();
  ChangeAmount(*FindFood(CurProductList, id), 1);
  ChangeAmount(wait_item, -1);
  if (wait_item.Count() <= 0) m_chosen_foods.Remove(wait_item);
  ShowMealAndPower();
  OnUIWarriorFeedInfoSelectProduct(*this, id, /*is_add=*/false);
}

// Fills the boss's meal automatically, one kind of food after the other.
void UIWarriorFeedInfo::OnClickQuickFeed() {
  bool has_added = false;
  for (const Ref<UIPriceItem>& food : CurProductList) {
    while (!WouldBeFull() && DoSelectFood(*food)) has_added = true;
    // If some of this food is left over, the meal fills the boss or already has four kinds of food.
    const bool is_meal_complete = food->Count() > 0;
    if (is_meal_complete) break;
  }
  ShowMealAndPower();
  if (has_added) OnUIWarriorFeedInfoSelectProduct(*this, /*product_id=*/0, /*is_add=*/true);
}

// Feeds the boss with the chosen foods, and closes the panel.
void UIWarriorFeedInfo::OnClickFeed() {
  const bool needs_food = MyAvatarInst->Type == AvatarType::Boss && MyAvatarInst->CurPower() < MyAvatarInst->MaxPower();
  if (!needs_food) return Warn("PowerFull");
  ProductStacks meal;
  for (const Ref<UIPriceItem>& each : m_chosen_foods) meal.push_back({each->ProductID(), each->Count()});
  const int stacks_eaten = CanSend() ? MyAvatarInst->FeedAvatarByProduct(meal) : 0;
  if (stacks_eaten == 0) return;
  SendMealToSandbox(*MyAvatarInst, meal);
  // Missions and badges wait for this event. No reply of a server raises it after a meal, so it is raised here.
  AvatarMessages::OnFeedAvatarByProductData(MyAvatarInst->ID, /*ret=*/true, stacks_eaten);
  CloseUI();
}
