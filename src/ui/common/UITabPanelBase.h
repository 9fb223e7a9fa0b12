#pragma once

#include <string>
#include <vector>

#include "app/widgets/UINums.h"
#include "ui/common/UIBuilding.h"

class UITabContentBase;
class UITabFuncIcon;

// One tab of a panel.
struct FuncMenu {
  int ID = 0;
  std::string Name;
  bool OnRight = false;  // the icon is mirrored
  int DefaultID = 0;
  bool operator==(const FuncMenu&) const = default;
};

// A panel with a column of tabs, and something to see for each.
class UITabPanelBase : public UIBuilding {
 public:
  static inline Event<UITabPanelBase&> OnUITabPanelBaseUpdated;  // the badges are right again
  Event<const FuncMenu&> OnFuncSelected;

  std::vector<FuncMenu> FuncTabList;  // to be filled before the panel starts

  virtual void OnSelectFunc(const FuncMenu& func);
  FuncMenu FindFuncByID(int func_id) const;  // the first with that id, else an empty one
  FuncMenu CurFunc() const;
  int CurFuncID() const { return m_sel_func_idx; }
  UITabContentBase* CurContent() const { return m_cur_content.Get(); }
  int RemainCount() const { return m_remain_count; }  // tabs that wait for the player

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
  std::vector<Template<UITabContentBase>> PrefabFuncContentList;  // by tab
  FIELDS(UITabPanelBase, FuncRoot, ContentRoot, PrefabFuncIcon, PrefabFuncContentList)
};

// What is seen under a tab. It opens and closes with its panel.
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
  int m_remain_count = 0;  // what waits for the player here
};

class UITabFuncIcon : public UIBuildingItem {
 public:
  using UIBuildingItem::Create;
  void Create(UITabPanelBase& owner_tabs, const FuncMenu& func);
  virtual void UpdateStatus(bool selected);

  FuncMenu MyFunc;
  bool IsSelected() const { return m_selected; }
  float Height() const;  // of its background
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
  Ref<Sprite> UISpriteBG;  // its own, unless the template names another
  FIELDS(UITabFuncIcon, AudioOnClick, UILabelText)
  OPTIONAL_FIELDS(UITabFuncIcon, UINumsIcon, UISpriteBG)
};
