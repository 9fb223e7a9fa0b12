#pragma once

#include <string>
#include <vector>

#include "app/widgets/UINums.h"
#include "ui/common/UIBuilding.h"

class UITabContentBase;
class UITabFuncIcon;

// One tab of a panel
struct FuncMenu {
  int ID = 0;
  std::string Name;
  bool OnRight = false;  // mirrors the icon of the tab
  int DefaultID = 0;     // is not used
  bool operator==(const FuncMenu&) const = default;
};

// A panel with a column of tabs. Each tab has its own content (UITabContentBase), and the selected one is shown.
class UITabPanelBase : public UIBuilding {
 public:
  static inline Event<UITabPanelBase&> OnUITabPanelBaseUpdated;  // the panel has set the badges of its tabs
  Event<const FuncMenu&> OnFuncSelected;

  std::vector<FuncMenu> FuncTabList;  // derived classes fill it before they call Start of this class

  virtual void OnSelectFunc(const FuncMenu& func);
  FuncMenu FindFuncByID(int func_id) const;  // an empty tab if there is none with that id
  FuncMenu CurFunc() const;
  int CurFuncID() const { return m_sel_func_idx; }  // despite its name, the index of the selected tab
  UITabContentBase* CurContent() const { return m_cur_content.Get(); }
  int RemainCount() const { return m_remain_count; }  // the number of tabs with something to do for the player

  void Refresh() override;
  void CloseUI() override;

 protected:
  void Start() override;

 private:
  void BuildTabs();
  void UpdateBadges();
  void LayOutIcons();

  int m_sel_func_idx = 0;
  int m_remain_count = 0;
  TimedCall m_selection;
  std::vector<Ref<UITabFuncIcon>> m_func_obj_list;
  std::vector<Ref<UITabContentBase>> m_func_content_list;
  Ref<UITabContentBase> m_cur_content;

  Ref<SceneObject> FuncRoot, ContentRoot;
  Template<UITabFuncIcon> PrefabFuncIcon;
  std::vector<Template<UITabContentBase>> PrefabFuncContentList;  // in the order of the tabs
  FIELDS(UITabPanelBase, FuncRoot, ContentRoot, PrefabFuncIcon, PrefabFuncContentList)
};

// The content of one tab. It is created and closed together with its panel.
class UITabContentBase : public UIBuilding {
 public:
  using UIBuilding::Create;
  virtual void Create(Building* owner, UITabPanelBase& owner_tabs, const FuncMenu& func);

  FuncMenu MyFunc;
  int RemainCount() const { return m_remain_count; }

 protected:
  void Created() override {}
  void Destroyed() override {}

  Ref<UITabPanelBase> m_owner_tabs;
  int m_remain_count = 0;  // the number on the badge of the tab, for derived classes to set
};

// The icon of one tab. A tap on it selects the tab.
class UITabFuncIcon : public UIBuildingItem {
 public:
  using UIBuildingItem::Create;
  void Create(UITabPanelBase& owner_tabs, const FuncMenu& func);
  virtual void UpdateStatus(bool selected);

  FuncMenu MyFunc;
  bool IsSelected() const { return m_selected; }
  float Height() const;
  void ShowRemainCount(int count);

 protected:
  void Created() override;

 private:
  void OnFuncSelected(const FuncMenu& func);

  bool m_selected = false;
  std::string m_sprite_name;

  std::string AudioOnClick;
  Ref<UINums> UINumsIcon;
  Ref<Label> UILabelText;
  Ref<Sprite> UISpriteBG;
  FIELDS(UITabFuncIcon, AudioOnClick, UILabelText)
  OPTIONAL_FIELDS(UITabFuncIcon, UINumsIcon, UISpriteBG)
};
