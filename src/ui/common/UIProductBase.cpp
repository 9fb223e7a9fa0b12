#include "ui/common/UIProductBase.h"

#include "app/Common.h"
#include "battle/BattleInfo.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "world/DragController.h"

COMPONENT(UIProductBase)

namespace {

// Returns the IDs of the battles in which the player can win the product again and again, or null if there are none.
const std::vector<int>* TasksThatBring(int product_id) {
  DataBank().MainTaskList();  // fills TasksByItem
  return DataBank().TasksByItem()->Find(product_id);
}

}  // namespace

void UIProductBase::Created() {
  UIGameBehavier::Created();
  Listen(DragController::OnDragControlDrag, [this] { CloseUI(); });
  Listen(BuildingMessages::OnMakeNewItemData, &UIProductBase::OnMakeNewItemData);
  if (UITweenerMainBG) UITweenerMainBG->Stop();
  if (UITweenerExtBG) UITweenerExtBG->Stop();
  SetShown(UITweenerExtBG, false);
  SetShown(UIBtnMake, false);
}

void UIProductBase::OnClickBtnClose() {
  UIGameBehavier::OnClickBtnClose();
  BattleInfo::Instance().SaveProductInfo(0, 0, 0);  // forgets which warrior needs the product
}

// --- the main page ---

// Fills the main page with the product's icon, name, description, stock and effects, and with the grade that a warrior
// needs to use it.
void UIProductBase::UpdateStatus() {
  UpdateAttribs();
  if (!MyData) return;
  if (UIPriceItemBase) UIPriceItemBase->ShowProduct(*MyData);
  SetText(UILabelTitle, MyData->Name);
  SetText(UILabelInfo, MyData->Info);
  SetText(UILabelCount, AccountInfo::MyStock(MyData->ID));
  SetShown(UILabelNeedGrade, MyData->AvatarGrade > 1);
  SetText(UILabelNeedGrade, Texts::Get("NeedBuildinGrade"), Texts::Get("Warrior"), MyData->AvatarGrade);
}

// Lists how much the product raises hit points, attack and defence.
void UIProductBase::UpdateAttribs() {
  using Bonus = std::pair<AttribType, float>;
  std::vector<Bonus> bonuses;
  if (MyData) {
    bonuses = {{AttribType::HP, MyData->HP},
               {AttribType::AttPhysx, MyData->AttPhysx},
               {AttribType::AttMagic, MyData->AttMagic},
               {AttribType::DefPhysx, MyData->DefPhysx},
               {AttribType::DefMagic, MyData->DefMagic}};
  }
  std::erase_if(bonuses, [](const Bonus& each) { return each.second <= 0; });
  m_att_obj_list.Rebuild(PrefabAttribItem, AttribRoot, bonuses,
                         [](UICommonAttribItem& row, const Bonus& each) { row.CreateBonus(each.first, each.second); });
  SetShown(UILabelAttribTips, !m_att_obj_list.empty());
  SetShown(UILabelAttTitle, !m_att_obj_list.empty());
}

// --- the second page, which shows how the player can get the product ---

void UIProductBase::OnClickShowMake() {
  if (!MyData) return;
  ShowItemFromMake(MyData->ID);
  OpenExtPage();
}

void UIProductBase::OnClickShowTask() {
  if (!MyData) return;
  ShowItemFromTask(MyData->ID);
  OpenExtPage();
}

void UIProductBase::OpenExtPage() {
  if (!UITweenerMainBG) return ShowExtPage();
  ListenOnce(UITweenerMainBG->OnEnd, &UIProductBase::ShowExtPage);
  UITweenerMainBG->PlayForward();
}

void UIProductBase::ShowExtPage() {
  if (!UITweenerExtBG) return;
  StopListening(UITweenerExtBG->OnEnd);  // if the page was just closing, the end of its animation would hide it
  UITweenerExtBG->PlayForward();
  SetShown(UITweenerExtBG, true);
}

// Goes back from an ingredient to the product that is made from it, or from the product to the main page.
void UIProductBase::OnClickReturn() {
  if (!m_stack_items.empty()) return OnClickNaviItem(m_stack_items.back());
  UpdateStatus();
  if (UITweenerMainBG) UITweenerMainBG->PlayReverse();
  if (!UITweenerExtBG) return;
  ListenOnce(UITweenerExtBG->OnEnd, [this] { SetShown(UITweenerExtBG, false); });
  UITweenerExtBG->PlayReverse();
}

// Clears the page that shows how to get a product, and writes the name of this product at the top.
void UIProductBase::StartExtPage(int product_id) {
  m_task_item_list.Clear();
  m_make_item_list.Clear();
  m_line_item_list.Clear();
  m_cur_show_item_from = product_id;
  const ProductData* product = DataBank().GetProductData(product_id);
  SetText(UILabelTitleFrom, Texts::Get("ProductFrom"), product ? product->Name : "");
  UpdateNaviItemList();
}

void UIProductBase::ShowMakeButton(bool can_make) {
  SetShown(UIBtnMake, can_make);
  SetShown(BtnReturn, can_make);
  SetShown(UIBtnReturn, !can_make);
}

// Lists the battles in which the player can win the product again and again.
void UIProductBase::ShowItemFromTask(int product_id) {
  SetShown(UIBtnShowTask, false);  // the button that opens this page
  StartExtPage(product_id);
  ShowMakeButton(false);
  const std::vector<int>* tasks = TasksThatBring(product_id);
  if (!tasks) return;
  m_task_item_list.Rebuild(PrefabTaskItem, TaskItemRoot, *tasks,
                           [&](UIItemTaskSlot& slot, int task_id) { slot.Create(product_id, task_id, MySlot); });
}

// --- recipes ---

// Shows the recipe of the product, and a button to make the product if the tribe has the ingredients.
void UIProductBase::ShowItemFromMake(int product_id) {
  SetShown(UIBtnShowMake, false);  // the button that opens this page
  StartExtPage(product_id);
  const ProductData* product = DataBank().GetProductData(product_id);
  if (!product) return ShowMakeButton(false);
  AddMakeItem(product_id, AccountInfo::MyStock(product_id), UIItemMakeSlot::NoCount);
  ShowInputs(product->StorageInstList());
  const bool has_ingredients = std::ranges::all_of(product->StorageInstList(), [](const ProductStack& input) {
    return AccountInfo::MyStock(input.ProtoID) >= input.Count;
  });
  ShowMakeButton(has_ingredients);
}

// Shows the ingredients side by side under the product, connected with it by lines.
void UIProductBase::ShowInputs(const ProductStacks& inputs) {
  constexpr float LineThickness = 5;
  if (inputs.empty()) return;
  const auto [column_width, row_height] = MakeItemDelta;
  const float width = column_width * static_cast<float>(inputs.size() - 1);
  AddLine({0, -0.25f * row_height});  // the vertical line below the product; the template has its length
  float x = -width / 2;
  for (const ProductStack& input : inputs) {
    AddLine({x, -0.75f * row_height});  // the vertical line above the ingredient
    UIItemMakeSlot* item = AddMakeItem(input.ProtoID, input.Count, AccountInfo::MyStock(input.ProtoID));
    if (item) item->Object().Position = {x, -row_height};
    x += column_width;
  }
  if (Sprite* horizontal = AddLine({0, -0.5f * row_height})) horizontal->SetSize(std::ceil(width), LineThickness);
}

UIItemMakeSlot* UIProductBase::AddMakeItem(int product_id, int count, int currents) {
  UIItemMakeSlot* item = m_make_item_list.Add(PrefabMakeItem, MakeItemRoot);
  if (!item) return nullptr;
  item->Create(product_id, count, currents);
  item->Object().SetName("MakeItem_" + std::to_string(product_id));
  if (item->UIBtnIcon) Listen(item->UIBtnIcon->OnClick, [this, product_id] { OnClickMakeItem(product_id); });
  return item;
}

Sprite* UIProductBase::AddLine(const Vec3& position) {
  Sprite* line = m_line_item_list.Add(PrefabLineForCompose, MakeItemRoot);
  if (line) line->Object().Position = position;
  return line;
}

// Shows the recipe of the product that the player has tapped or, if it has none, the tasks in which he can win it.
void UIProductBase::OnClickMakeItem(int product_id) {
  // If the player has tapped on an ingredient, remembers the product that was shown until now, so that he can go back
  // to it.
  if (product_id != m_cur_show_item_from) m_stack_items.push_back(m_cur_show_item_from);
  const ProductData* product = DataBank().GetProductData(product_id);
  if (product && !product->StorageInstList().empty()) return ShowItemFromMake(product_id);
  ShowItemFromTask(product_id);
}

void UIProductBase::OnClickMake() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || m_cur_show_item_from <= 0 || !CanSend(Guard::Game)) return;
  if (tribe->MakeNewProduct(m_cur_show_item_from)) BuildingMessages::SubmitMakeNewItem(m_cur_show_item_from);
}

// Updates the panel after the product was made, and plays a sound and an effect.
void UIProductBase::OnMakeNewItemData(int product_id, bool ok) {
  if (!ok || product_id != m_cur_show_item_from) return;  // or the panel shows another product now
  UpdateStatus();                                         // updates the main page
  ShowItemFromMake(product_id);                           // updates the recipe
  Common::PlaySound(AudioClipMake);
  if (m_make_item_list.empty()) return;
  const UIItemMakeSlot& product = *m_make_item_list[0];  // the others are its ingredients
  EffectBase* effect = EffectManager::CreateEffect(PrefabEffectMake, &product.Object());
  if (effect) effect->Create(product.MyData->Icon);
}

// --- the products that the player has looked at ---

// Shows a row of icons: the products to which the player can go back, and last the product shown now.
void UIProductBase::UpdateNaviItemList() {
  constexpr float Distance = 72;
  std::vector<int> path = m_stack_items;
  if (m_cur_show_item_from > 0) path.push_back(m_cur_show_item_from);  // the product shown now
  m_navi_obj_list.Rebuild(PrefabNaviItem, NaviRoot, path, [&](UIItemMakeSlot& icon, int product_id) {
    const std::size_t index = m_navi_obj_list.size() - 1;  // the list contains this icon already
    const bool is_last = index == path.size() - 1;
    icon.Create(product_id);
    icon.DoSelect(is_last);
    icon.Object().Position.x += Distance * static_cast<float>(index);
    if (!icon.UIBtnIcon || product_id == m_cur_show_item_from) return;
    Listen(icon.UIBtnIcon->OnClick, [this, product_id] { OnClickNaviItem(product_id); });
  });
}

// Goes back to a product that the player has looked at before.
void UIProductBase::OnClickNaviItem(int product_id) {
  int removed = 0;
  while (removed != product_id && !m_stack_items.empty()) {
    removed = m_stack_items.back();
    m_stack_items.pop_back();
  }
  ShowItemFromMake(product_id);
}
