#pragma once

#include <map>
#include <vector>

#include "ui/common/UIPromotionBtn.h"

// A button that opens and folds a menu. The entries are buttons, too, and higher grades of the tribe can unlock more of
// them.
class UIBtnCorner : public UIPromotionBtn {
 public:
  using Entries = std::vector<Ref<UIPromotionBtn>>;
  static inline Event<PromotionType, bool /*is_open*/> OnPromotionListChanged;

  using UIPromotionBtn::Initial;
  void Initial();  // shows the menu of the player's tribe: open if WasLeftOpen returns true, otherwise folded
  bool ShowCornerMenu() const { return m_show_corner_menu; }  // whether the menu is open
  void SetShowCornerMenu(bool open);
  struct MenuChange {
    bool ShowAnim;  // whether entries glide aside for a new entry from now on
    bool ShowMenu;  // true opens the menu, false folds it
  };
  void ChangeShowCornerMenu(const MenuChange& change);
  void OnClickIcon() override { ChangeShowCornerMenu({.ShowAnim = true, .ShowMenu = !m_show_corner_menu}); }

  const Entries* GetPromotionBtnList(PromotionType type) const;          // null if the menu has never shown that type
  Vec3 GetPositionByPromotionType(PromotionType type, int index) const;  // the place of the entry with that index
  SceneObject& GetRootByPromotionType(PromotionType type) const;         // the parent of all entries of that type

  // The menu consists of one list of entries for each of these types. RootList and DeltaList have the same order.
  std::vector<PromotionType> PromTypeList;
  std::vector<Ref<SceneObject>> RootList;  // for each type, the object that contains the menu entries of this type
  std::vector<Vec3> DeltaList;             // for each type, the distance from one entry to the next
  bool ShowAnimation = true;               // entries glide aside when a new one is inserted between them

 protected:
  void Created() override;
  void Destroyed() override;
  virtual bool WasLeftOpen() const { return true; }

  void UpdatePromotionBtnList(PromotionType type);
  void ClearPromotionBtnList(PromotionType type, bool force_destroy);
  std::size_t IndexOfType(PromotionType type) const;  // index in PromTypeList, or its size if the type is missing
  // With `popup`, the entry first appears in the middle of the screen, and then flies to the menu.
  UIPromotionBtn* CreatePromotionBtn(const PromotionData& row, int index, bool popup);

  std::map<int, Entries> m_prom_btns;  // the entries of the menu, by PromotionType

 private:
  void UpdateWarriorBtnList();
  void UpdateBossBtnList();
  void OnTribeInstUpgrade(TribeInst& tribe, int old_grade, int grade);
  void Insert(UIPromotionBtn& entry);
  void MakeRoom(PromotionType type, int index);
  void FadeAway(UIPromotionBtn& entry);
  Routine FlyToMenu(Ref<UIPromotionBtn> entry);

  Template<SceneObject> PrefabEffectPop;
  Ref<TweenRotation> TweenRotationIcon;

  bool m_show_corner_menu = false;
  Ref<EffectBase> m_effect_pop;

  FIELDS(UIBtnCorner, PromTypeList, DeltaList, ShowAnimation)
  OPTIONAL_FIELDS(UIBtnCorner, RootList, PrefabEffectPop, TweenRotationIcon)
};

// A menu on the heads-up display. The game saves whether the player has left it open.
class UIBtnCornerHome : public UIBtnCorner {
 public:
  void OnClickIcon() override;

 private:
  int Count() override;
  bool WasLeftOpen() const override;
  bool IsForDevelopment() const;
};

class UIBtnCornerMap : public UIBtnCorner {};

// The button that opens the sea map. Despite its base class, it has no menu.
class UIBtnMap : public UIBtnCornerMap {
 public:
  void OnClickIcon() override;
};
