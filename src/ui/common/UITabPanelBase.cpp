#include "ui/common/UITabPanelBase.h"

#include <algorithm>

#include "app/Common.h"
#include "world/buildings/Building.h"

COMPONENT(UITabPanelBase)
COMPONENT(UITabContentBase)
COMPONENT(UITabFuncIcon)

// --- panel ---

void UITabPanelBase::Start() {
  UIBuilding::Start();
  BuildTabs();
  UpdateBadges();
  LayOutIcons();
}

// Shows the panel. When its opening animation has ended, shows the content of the current tab.
void UITabPanelBase::Refresh() {
  constexpr float OpeningTime = 0.2f;  // seconds that the panel's opening animation takes
  UIBuilding::Refresh();
  if (!m_selection.IsPending()) m_selection = After(OpeningTime, [this] { OnSelectFunc(CurFunc()); });
}

void UITabPanelBase::CloseUI() {
  for (const Ref<UITabContentBase>& each : m_func_content_list) {
    if (each) each->CloseUI();
  }
  UIBuilding::CloseUI();
}

FuncMenu UITabPanelBase::FindFuncByID(int func_id) const {
  const auto found = std::ranges::find(FuncTabList, func_id, &FuncMenu::ID);
  return found == FuncTabList.end() ? FuncMenu() : *found;
}

FuncMenu UITabPanelBase::CurFunc() const {
  const auto index = static_cast<std::size_t>(m_sel_func_idx);
  return index < FuncTabList.size() ? FuncTabList[index] : FuncMenu();
}

// Creates an icon and a hidden content for each tab.
void UITabPanelBase::BuildTabs() {
  for (std::size_t i = 0; i < FuncTabList.size(); ++i) {
    if (UITabFuncIcon* icon = PrefabFuncIcon.Create(FuncRoot.Get())) {
      icon->Object().SetName("FuncTab_" + std::to_string(i));
      icon->Create(*this, FuncTabList[i]);
      Listen(icon->Get<Button>()->OnClick, [this, func = icon->MyFunc] { OnSelectFunc(func); });
      m_func_obj_list.push_back(icon);
    }
    if (i >= PrefabFuncContentList.size()) continue;  // a tab without content
    UITabContentBase* content = PrefabFuncContentList[i].Create(ContentRoot.Get());
    m_func_content_list.push_back(content);  // also null, so that the indexes equal those of the tabs
    if (!content) continue;
    content->Create(OwnerBuilding.Get(), *this, FuncTabList[i]);
    content->Object().Show(false);
  }
}

// Shows the content of the tab and hides that of the others.
void UITabPanelBase::OnSelectFunc(const FuncMenu& func) {
  const auto index = static_cast<std::size_t>(std::ranges::find(FuncTabList, func) - FuncTabList.begin());
  const bool has_content = index < m_func_content_list.size() && m_func_content_list[index];
  if (!has_content) return;
  m_sel_func_idx = static_cast<int>(index);
  m_cur_content = m_func_content_list[index];
  for (const Ref<UITabContentBase>& each : m_func_content_list) {
    if (each && each != m_cur_content) each->Object().Show(false);
  }
  if (OwnerBuilding) m_cur_content->Create(*OwnerBuilding);  // tells the content its building
  m_cur_content->Refresh();
  m_cur_content->Object().Show(true);
  OnFuncSelected(func);
  LayOutIcons();
}

// Shows on each tab how many things the player can do there.
void UITabPanelBase::UpdateBadges() {
  m_remain_count = 0;
  for (std::size_t i = 0; i < m_func_content_list.size(); ++i) {
    const int count = m_func_content_list[i] ? m_func_content_list[i]->RemainCount() : 0;
    m_remain_count += count > 0;
    if (i < m_func_obj_list.size()) m_func_obj_list[i]->ShowRemainCount(count);
  }
  OnUITabPanelBaseUpdated(*this);
}

// Places the tabs one below the other. The selected one stands out.
void UITabPanelBase::LayOutIcons() {
  constexpr float Gap = 10, Indent = -10;
  float y = 0;
  for (const Ref<UITabFuncIcon>& each : m_func_obj_list) {
    if (!each) continue;
    each->Object().Position = {each->IsSelected() ? 0 : Indent, y, 0};
    y -= each->Height() + Gap;
  }
}

// --- content ---

void UITabContentBase::Create(Building* owner, UITabPanelBase& owner_tabs, const FuncMenu& func) {
  if (owner) Create(*owner);
  m_owner_tabs = owner_tabs;
  MyFunc = func;
  m_remain_count = 0;
}

// --- icon ---

void UITabFuncIcon::Created() {
  Object().GetOrAdd<Button>();
  if (!UISpriteBG) UISpriteBG = Object().GetOrAdd<Sprite>();
  m_sprite_name = UISpriteBG->SpriteName();
}

void UITabFuncIcon::Create(UITabPanelBase& owner_tabs, const FuncMenu& func) {
  MyFunc = func;
  Listen(owner_tabs.OnFuncSelected, &UITabFuncIcon::OnFuncSelected);
  SetText(UILabelText, func.Name);
  if (!func.OnRight) return;
  UISpriteBG->Object().Scale = {-1, 1, 1};
  if (UILabelText) UILabelText->Object().Scale = {-1, 1, 1};
}

void UITabFuncIcon::OnFuncSelected(const FuncMenu& func) {
  const bool selected = func.ID == MyFunc.ID;
  UpdateStatus(selected);
  if (selected) Common::PlaySound(AudioOnClick);
}

// Shows a selected tab larger, in front of the others, and without its badge.
void UITabFuncIcon::UpdateStatus(bool selected) {
  m_selected = selected;
  if (UINumsIcon) UINumsIcon->Object().Show(!selected);
  if (UILabelText) {
    UILabelText->SetFontSize(selected ? 40 : 32);
    UILabelText->Object().Position = selected ? Vec3{-35, -70} : Vec3{-32, -65};
    UILabelText->SetColor(selected ? Color{0.7f, 0, 0} : Color{0.435f, 0.157f, 0});
  }
  UISpriteBG->SetSprite(m_sprite_name + (selected ? "On" : ""));
  UISpriteBG->SetSize(selected ? 85 : 70, selected ? 140 : 125);
  UISpriteBG->SetDepth(selected ? 3 : -1);

  // Makes a narrow tab easier to hit: it also takes taps beside it.
  constexpr float SmallestWidth = 100, ExtraWidth = 50;
  BoxCollider& collider = UISpriteBG->Object().GetOrAdd<BoxCollider>();
  const Rect area = collider.Bounds();
  if (area.width < SmallestWidth) collider.Size = {area.width + ExtraWidth, area.height};
}

float UITabFuncIcon::Height() const { return static_cast<float>(UISpriteBG->Height()); }

void UITabFuncIcon::ShowRemainCount(int count) {
  if (UINumsIcon) UINumsIcon->UpdateNums(count);
}
