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
  ShowMask();
}

// Shows the chief and opens the first tab. The strip of skills has two templates: one for a single slot and one for
// several.
void UIHero::Start() {
  UIGameBehavier::Start();
  MyInst = AccountInfo::MyChief();
  if (MyInst) {
    UpdateHeroMesh();
    UpdateMenuList();
    if (!m_prom_btn_list.empty()) m_prom_btn_list[0]->OnClickIcon();
    const bool has_one_skill = CommonManager::MyCommonData().HeroSkillCount == 1;
    MySkillContent = (has_one_skill ? PrefabSkillOne : PrefabSkill).Create(ContentRoot.Get());
  }
  OnUIHeroOpened(*this, true);
}

void UIHero::Destroyed() {
  UIGameBehavier::Destroyed();
  OnUIHeroOpened(*this, false);
}

// Follows the pages that the tabs open. Some pages need the place of the chief's figure, so it is hidden for them. When
// the player selects a skill or a horse on a page, the figure shows it.
void UIHero::ListenToPages() {
  Listen(UIHeroSkillBase::OnUIHeroSkillBaseOpened,
         [this](UIHeroSkillBase& page) { SetModelVisible(!page.HasStages()); });
  Listen(UIHeroEquipBase::OnUIHeroEquipBaseOpened,
         [this](UIHeroEquipBase& page) { SetModelVisible(page.IsForEvolution()); });
  Listen(UIHeroHorseBase::OnUIHeroHorseBaseOpened, [this] { SetModelVisible(true); });
  Listen(UIHeroSkill::OnUIHeroSkillOpened, [this](UIHeroSkill&, bool opened) {
    if (opened) SetModelVisible(true);
  });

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

// Creates a tab for each row of the type Hero. The field Icon of a row is the name of the tab's template.
void UIHero::UpdateMenuList() {
  m_prom_btn_list.Clear();
  for (const PromotionData& row : DataBank().GetPromotionListByType(PromotionType::Hero)) {
    Template<UIPromotionBtn> tab_template;
    tab_template.SetPath("Button/" + row.Icon);
    const bool has_template = Templates::Has(tab_template.Path());
    UIPromotionBtn* tab = has_template ? m_prom_btn_list.Add(tab_template, BtnRoot) : nullptr;
    if (!tab) continue;
    tab->Create(&row, ContentRoot.Get());
    Listen(tab->OnUIPromotionBtnClick, &UIHero::OnClickBtn);
  }
  RowRoot(BtnRoot).Arrange();
}

// Called when a tab has opened its page. Closes the last page. If the figure was replaced by the overview, or was
// trying a horse, it looks as usual again.
void UIHero::OnClickBtn(UIPromotionBtn& btn, SceneObject* content) {
  if (m_cur_content) m_cur_content->Destroy();
  m_cur_content = content;
  for (const Ref<UIPromotionBtn>& each : m_prom_btn_list) each->UpdateSelection(each.Get() == &btn);
  if (!m_is_figure_shown) OnClickOverView();
  if (m_is_trying_a_horse) UpdateHeroMesh();
  m_is_trying_a_horse = false;
}

// Switches between the figure and the overview of his equipment. The figure fades in or out.
void UIHero::OnClickOverView() {
  constexpr float SecondsOfFade = 0.5f;
  m_is_figure_shown = !m_is_figure_shown;
  const Avatar* figure = MyAvatarItem ? MyAvatarItem->MyAvatar() : nullptr;
  if (MeshColor* paint = figure ? figure->CurMeshColor() : nullptr) {
    paint->ChangeColor({1, 1, 1, m_is_figure_shown ? 1.0f : 0.0f}, SecondsOfFade, /*dur_time=*/0, /*excluded=*/false);
  }
  if (MyOverview) m_is_figure_shown ? MyOverview->ClearAttribeList() : MyOverview->CreateAttribList();
  SetText(UILabelBtnOverview, Texts::Get(m_is_figure_shown ? "Overview" : "ShowPreview"));
}
