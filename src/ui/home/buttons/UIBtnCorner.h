#pragma once

#include <map>
#include <vector>

#include "ui/common/UIPromotionBtn.h"

// A button that opens and folds a menu of further buttons, one for each promotion row that the tribe's grade allows.
// An entry that a new grade brings pops up in the middle of the screen and flies to its place.
class UIBtnCorner : public UIPromotionBtn {
 public:
  using Entries = std::vector<Ref<UIPromotionBtn>>;
  static inline Event<PromotionType, bool /*is_open*/> OnPromotionListChanged;

  using UIPromotionBtn::Initial;
  void Initial();  // for the player's tribe, as he has left it
  bool ShowCornerMenu() const { return m_show_corner_menu; }
  void SetShowCornerMenu(bool open);
  struct MenuChange {
    bool ShowAnim, ShowMenu;
  };
  void ChangeShowCornerMenu(const MenuChange& change);
  void OnClickIcon() override { ChangeShowCornerMenu({.ShowAnim = true, .ShowMenu = !m_show_corner_menu}); }

  const Entries* GetPromotionBtnList(PromotionType type) const;  // null before the menu first had that type
  Vec3 GetPositionByPromotionType(PromotionType type, int index) const;
  SceneObject& GetRootByPromotionType(PromotionType type) const;

  // By type: where its entries hang, and the step from one to the next.
  std::vector<PromotionType> PromTypeList;
  std::vector<Ref<SceneObject>> RootList;
  std::vector<Vec3> DeltaList;
  bool ShowAnimation = true;  // entries glide aside for a new one

 protected:
  void Created() override;
  void Destroyed() override;
  virtual bool WasLeftOpen() const { return true; }

  void UpdatePromotionBtnList(PromotionType type);
  void ClearPromotionBtnList(PromotionType type, bool force_destroy);
  std::size_t PlaceOfType(PromotionType type) const;  // in the list; its size for one that this menu does not handle
  UIPromotionBtn* CreatePromotionBtn(const PromotionData& row, int index, bool popup);

  std::map<int, Entries> m_prom_btns;  // by type

 private:
  void UpdateWarriorBtnList();
  void UpdateBossBtnList();
  void OnTribeInstUpgrade(TribeInst& tribe, int old_grade, int grade);
  void Insert(UIPromotionBtn& entry);
  void FadeAway(UIPromotionBtn& entry);
  Routine Land(Ref<UIPromotionBtn> entry);

  Template<SceneObject> PrefabEffectPop;
  Ref<TweenRotation> TweenRotationIcon;

  bool m_show_corner_menu = false;
  Ref<EffectBase> m_effect_pop;

  FIELDS(UIBtnCorner, PromTypeList, DeltaList, ShowAnimation)
  OPTIONAL_FIELDS(UIBtnCorner, RootList, PrefabEffectPop, TweenRotationIcon)
};

// Folded, it shows what one of its entries has counted. The player's choice is remembered.
class UIBtnCornerHome : public UIBtnCorner {
 public:
  void OnClickIcon() override;

 private:
  int Count() override;
  bool WasLeftOpen() const override;
  bool IsForDevelopment() const;
};

class UIBtnCornerMap : public UIBtnCorner {};

// Leads to the sea map, and has no menu.
class UIBtnMap : public UIBtnCornerMap {
 public:
  void OnClickIcon() override;
};
