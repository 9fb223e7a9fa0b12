#include "ui/avatars/heroes/UIHero.h"

#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/EquipRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "scene/MeshColor.h"
#include "scene/avatars/Avatar.h"
#include "ui/avatars/heroes/UIHeroEquipBase.h"
#include "ui/avatars/heroes/UIHeroHorseBase.h"
#include "ui/avatars/heroes/UIHeroHorseItem.h"
#include "ui/avatars/heroes/UIHeroOverview.h"
#include "ui/avatars/heroes/UIHeroSkill.h"
#include "ui/avatars/heroes/UIHeroSkillBase.h"
#include "ui/common/UIPromotionBtn.h"
#include "ui/common/cards/UIAvatarAttribItem.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/common/cards/UIHomeSkillBlock.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(UIHero)

// Opens the panel of the player's chief, or returns the open one.
UIGameBehavier* UIManager::ShowUIHero() {
  if (UIHero* open = Find<UIHero>()) return open;
  const bool has_home = WorldManager::Instance && !WorldManager::Instance->BuildingList().empty();
  return Show<UIHero>({.Template = "PrefabUIHero"},
                      has_home ? WorldManager::Instance->BuildingList().front().Get() : nullptr);
}

void UIHero::Created() {
  UIGameBehavier::Created();
  ListenToPages();
  ListenToSelections();
  ShowMask();
}

// Shows the chief and his skills, and opens the page of the first tab.
void UIHero::Start() {
  UIGameBehavier::Start();
  MyInst = AccountInfo::MyChief();
  if (MyInst) {
    UpdateHeroMesh();
    UpdateMenuList();
    if (!m_tabs.empty()) m_tabs[0]->OnClickIcon();
    const bool has_one_slot = CommonManager::MyCommonData().HeroSkillCount == 1;
    const Template<UIHeroSkill>& skills = has_one_slot ? PrefabSkillOne : PrefabSkill;
    MySkillContent = skills.Create(ContentRoot.Get());
  }
  OnUIHeroOpened(*this, /*opened=*/true);
}

void UIHero::Destroyed() {
  UIGameBehavier::Destroyed();
  OnUIHeroOpened(*this, false);
}

// Hides the chief's figure while a page is open whose lists would cover it.
void UIHero::ListenToPages() {
  Listen(UIHeroSkillBase::OnUIHeroSkillBaseOpened, [this](UIHeroSkillBase& page) {
    const bool covers_figure = page.HasStages();
    SetModelVisible(!covers_figure);
  });
  Listen(UIHeroEquipBase::OnUIHeroEquipBaseOpened, [this](UIHeroEquipBase& page) {
    const bool covers_figure = !page.IsForEvolution();  // on the page for upgrades, the list covers the figure
    SetModelVisible(!covers_figure);
  });
  Listen(UIHeroHorseBase::OnUIHeroHorseBaseOpened, [this] { SetModelVisible(true); });
  Listen(UIHeroSkill::OnUIHeroSkillOpened, [this](UIHeroSkill&, bool opened) {
    if (opened) SetModelVisible(true);
  });
}

// When the player selects a skill or a horse on a page, the chief's figure shows it.
void UIHero::ListenToSelections() {
  Listen(UIHeroSkillBase::OnUIHeroSkillBaseChanged, [this](UIHeroSkillBase&, UIHomeSkillBlock& item) {
    if (MyAvatarItem && MyAvatarItem->Object().IsShownSelf()) MyAvatarItem->PlaySkillAction(item.SkillID());
  });
  Listen(UIHeroHorseBase::OnUIHeroHorseBaseChanged, [this](UIHeroHorseBase&, UIHeroHorseItem& item) {
    m_is_trying_a_horse = true;
    if (MyAvatarItem) MyAvatarItem->ShowOnHorse(item.MyData->ID);
  });
}

void UIHero::SetModelVisible(bool visible) {
  SetShown(MyAvatarItem, visible);
  SetShown(MyOverview, visible);
}

void UIHero::UpdateHeroMesh() {
  if (MyAvatarItem) MyAvatarItem->Create(/*owner=*/nullptr, /*owner_ui=*/this, MyInst);
}

// Creates a tab for each row of type Hero in LocalPromotionData.xml. The field Icon of a row is the name of the tab's
// template.
void UIHero::UpdateMenuList() {
  m_tabs.Clear();
  for (const PromotionData& row : DataBank().GetPromotionListByType(PromotionType::Hero)) {
    Template<UIPromotionBtn> tab_template;
    tab_template.SetPath("Button/" + row.Icon);
    const bool has_template = Templates::Has(tab_template.Path());
    UIPromotionBtn* tab = has_template ? m_tabs.Add(tab_template, BtnRoot) : nullptr;
    if (!tab) continue;
    tab->Create(&row, ContentRoot.Get());
    Listen(tab->OnUIPromotionBtnClick, &UIHero::OnClickBtn);
  }
  RowRoot(BtnRoot).Arrange();
}

// Replaces the previous page by the one that the tab has opened.
void UIHero::OnClickBtn(UIPromotionBtn& btn, SceneObject* content) {
  if (m_cur_content) m_cur_content->Destroy();
  m_cur_content = content;
  for (const Ref<UIPromotionBtn>& each : m_tabs) each->UpdateSelection(each.Get() == &btn);
  if (!m_is_figure_shown) OnClickOverView();  // shows the chief's figure again
  if (m_is_trying_a_horse) UpdateHeroMesh();  // removes the horse that was only tried
  m_is_trying_a_horse = false;
}

// Shows an overview of the chief's equipment instead of his figure, or the figure again.
void UIHero::OnClickOverView() {
  m_is_figure_shown = !m_is_figure_shown;
  FadeFigure(m_is_figure_shown);
  if (MyOverview && m_is_figure_shown) MyOverview->ClearAttribeList();
  if (MyOverview && !m_is_figure_shown) MyOverview->CreateAttribList();
  SetText(UILabelBtnOverview, Texts::Get(m_is_figure_shown ? "Overview" : "ShowPreview"));
}

void UIHero::FadeFigure(bool visible) {
  constexpr float SecondsOfFade = 0.5f;
  const Avatar* figure = MyAvatarItem ? MyAvatarItem->MyAvatar() : nullptr;
  MeshColor* paint = figure ? figure->CurMeshColor() : nullptr;
  const float alpha = visible ? 1 : 0;
  if (paint) paint->ChangeColor({1, 1, 1, alpha}, SecondsOfFade, /*dur_time=*/0, /*excluded=*/false);
}
