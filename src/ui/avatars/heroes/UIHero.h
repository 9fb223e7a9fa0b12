#pragma once

#include "app/panels/UIGameBehavier.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"

class AvatarInst;
class UIAvatarItem;
class UIHeroOverview;
class UIHeroSkill;
class UIPromotionBtn;

// The panel of the player's chief, with a tab for each row of type Hero in LocalPromotionData.xml.
class UIHero : public UIGameBehavier {
 public:
  static inline Event<UIHero&, bool /*opened*/> OnUIHeroOpened;

  const RowList<UIPromotionBtn>& MyBtnList() const { return m_tabs; }

  RecordPtr<AvatarInst> MyInst;
  Ref<UIHeroSkill> MySkillContent;

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;

  void ListenToPages();
  void ListenToSelections();
  void FadeFigure(bool visible);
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

  RowList<UIPromotionBtn> m_tabs;
  Ref<SceneObject> m_cur_content;
  bool m_is_figure_shown = true;     // false if the overview of the equipment takes its place
  bool m_is_trying_a_horse = false;  // the figure rides a horse that the player has only selected

  OPTIONAL_FIELDS(UIHero, BtnRoot, ContentRoot, UILabelBtnOverview, MyAvatarItem, MyOverview, PrefabSkill,
                  PrefabSkillOne)
  OPERATIONS(UIHero, OnClickOverView)
};
