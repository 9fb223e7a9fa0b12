/*
 * Draws an island on the sea map and opens the right panel when it is tapped. UIIslandItem keeps
 * the island record and passes its values to the name plate and the tribute animation, which hold
 * no record of their own. UpdateStatus derives what is visible from the record and from m_search,
 * so it has to run again whenever either changes: on creation, when the holder's tribe record
 * arrives, and at both ends of a search for an opponent.
 */
#include "ui/seamap/routes/UIIslandItem.h"

#include "app/Common.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/scene/Engine.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/routes/UIIslandTribeInfo.h"

COMPONENT(UISeaStuff)
COMPONENT(UIRootBoxTitle)
COMPONENT(UIMapIslandIcon)
COMPONENT(UIPopIslandInfo)
COMPONENT(UIIslandItem)

// Fills the name plate. Parts without a value are hidden. The plate of an enemy is red.
void UIRootBoxTitle::Create(const std::string& title, const std::string& sprite_name, int grade, bool is_enemy) {
  constexpr float Margins = 35;  // space left and right of the title, added up
  UILabelTitle->SetText(EscapeMarkup(title));
  // The plate grows with its text: a title 100 wide gives a plate of 135, and the grade badge then
  // sits at x = -67.5, on the left edge.
  const float width = static_cast<float>(UILabelTitle->Width()) + Margins;
  SetShown(UISpriteBG, !title.empty());
  UISpriteBG->SetSprite(is_enemy ? "TitleBGEnemy" : "TitleBGItem");
  UISpriteBG->SetWidth(width);
  SetShown(UISpriteGradeBG, grade > 0);
  UISpriteGradeBG->SetSprite(is_enemy ? "NumBGRed" : "NumBGGreen");
  UISpriteGradeBG->Object().Position.x = -width / 2;
  UILabelGrade->SetText(grade);
  SetShown(UIBtnIcon, !sprite_name.empty());
  SetSprite(UISpriteIcon, sprite_name);
  // Stars stay hidden until SetStars is called, and another Create hides them again, so SetStars
  // has to come after Create.
  for (const Ref<Sprite>& star : UISpriteStarList) SetShown(star, false);
}

void UIRootBoxTitle::SetStars(int cur_stars) {
  for (const Ref<Sprite>& star : UISpriteStarList) SetShown(star, true);
  ShowStars(UISpriteStarList, cur_stars);
}

void UIRootBoxTitle::UpdateCountdown(const std::string& title, float seconds) {
  // The end time is fixed once and the rest is computed from the clock, so irregular updates add
  // no drift.
  m_countdown.Start(
      *this, [end = Engine::Time() + seconds] { return static_cast<float>(end - Engine::Time()); },
      [this, title](int left) { SetText(UILabelTime, title + Common::GetTimeStringBySeconds(left)); },
      [this] { OnCountdownFinish(); });
}

void UIMapIslandIcon::Create(const IslandInst& island) {
  if (UIAnimationIcon)
    UIAnimationIcon->Prefix = island.ProductID == CommonManager::MoneyProductID ? "KuangJing00" : "FaMu00";
}

void UIPopIslandInfo::Create(const IslandInst& island) {
  Opened::Add(*this, [this] { OnClickClose(); });
  UILabelGrade->SetText(island.Grade);
  UILabelTribute->SetText(island.GetTributeCountByHours(1));
  // Without a product the icon keeps its present picture.
  const ProductData* tribute = island.ProductID > 0 ? DataBank().GetProductData(island.ProductID) : nullptr;
  if (tribute) UIPriceItem::ShowIcon(UISpriteProductIcon, *tribute);
}

// --- the island ---

void UIIslandItem::Create(IslandInst& island) {
  m_island_inst = &island;
  ShowPicture(MySeaStuff->UISpriteIcon, SeaMap::IslandPicture(island.ID));
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe) {
    if (tribe.ID == m_island_inst->TargetID) UpdateStatus();
  });
  UpdateStatus();
}

// An island with a TargetID but another Type is not held: it shows neither the name plate nor the
// tribute animation.
bool UIIslandItem::IsHeld() const { return m_island_inst->TargetID > 0 && m_island_inst->Type == IslandType::Tribe; }

// Shows which tribe holds the island or, if the player holds it, what the island pays him.
void UIIslandItem::UpdateStatus() {
  const IslandInst& island = *m_island_inst;
  SetShown(EffectWaiting, static_cast<bool>(m_search));
  SetShown(m_map_island_icon, island.TargetID <= 0);
  SetShown(m_box_title, IsHeld() && !m_search);
  m_map_island_icon->Create(island);
  m_box_title->Create(island.TribeName, SeaMap::PlayerIcon(island.MasterSex), island.TribeGrade, /*is_enemy=*/true);
}

void UIIslandItem::OnClickIsland() {
  TaskBoard().MoveCameraToIsland(CameraMove::Glide, m_island_inst->ID);
  // During a search a tap only moves the camera, because the opponent is about to change.
  if (!m_search) ShowPopInfo();
}

void UIIslandItem::ShowPopInfo() {
  TaskBoard().ClearAllInfo();
  if (IsHeld()) {
    UIManager::Replace<UIIslandTribeInfo>(*m_island_inst);
  } else {
    UIManager::Replace<UIPopIslandInfo>({.Parent = &Object()}, *m_island_inst);
  }
}

void UIIslandItem::RefreshPKTribe(IfTooEarly if_too_early) {
  // One search at a time: a second call must not replace the pending request.
  if (m_search) return;
  // m_search must be set before the routine runs, or its loop would end at once and the effect
  // would not appear.
  m_search = TaskMessages::SubmitSearchIslandInstPkTribe(m_island_inst->ID, if_too_early);
  Run(ShowSearchUntilAnswered());
}

// While the server searches for a new opponent (m_search), shows an effect in place of the island's name plate.
Routine UIIslandItem::ShowSearchUntilAnswered() {
  UpdateStatus();
  while (m_search) co_await NextFrame();
  // m_search is empty now, so this hides the effect and brings back the plate with the record's
  // current values.
  UpdateStatus();
}
