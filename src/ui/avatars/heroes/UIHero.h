#pragma once

#include "app/panels/UIGameBehavier.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"

class AvatarInst;
class UIAvatarItem;
class UIHeroOverview;
class UIHeroSkill;
class UIPromotionBtn;

// The screen of the player's chief: his figure, his skills, and a tab for each row of the promotions that are about
// him. The rows name the tabs' buttons and panes.
class UIHero : public UIGameBehavier {
 public:
  static inline Event<UIHero&, bool /*opened*/> OnUIHeroOpened;

  const RowList<UIPromotionBtn>& MyBtnList() const { return m_prom_btn_list; }

  RecordPtr<AvatarInst> MyInst;
  Ref<UIHeroSkill> MySkillContent;

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;

  void ListenToPanes();
  void UpdateHeroMesh();
  void UpdateMenuList();
  void SetModelVisible(bool visible);
  void OnClickBtn(UIPromotionBtn& btn, SceneObject* content);
  void OnClickOverView();

  Ref<Grid> BtnRoot;
  Ref<SceneObject> ContentRoot;
  Ref<Label> UILabelBtnOverview;
  Ref<UIAvatarItem> MyAvatarItem;
  Ref<UIHeroOverview> MyOverview;
  Template<UIHeroSkill> PrefabSkill, PrefabSkillOne;

  RowList<UIPromotionBtn> m_prom_btn_list;
  Ref<SceneObject> m_cur_content;
  bool m_is_show_model = true;  // and not the overview in its place
  bool m_tries_horse = false;   // the figure sits on one that may not be his

  OPTIONAL_FIELDS(UIHero, BtnRoot, ContentRoot, UILabelBtnOverview, MyAvatarItem, MyOverview, PrefabSkill,
                  PrefabSkillOne)
  OPERATIONS(UIHero, OnClickOverView)
};
