#include "ui/home/buttons/UIBtnCorner.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "world/HomeManager.h"

COMPONENT(UIBtnCorner)
COMPONENT(UIBtnCornerHome)
COMPONENT(UIBtnCornerMap)
COMPONENT(UIBtnMap)

namespace {

constexpr float PopupEffectSeconds = 3;  // how long the effect around a new menu entry lasts

int PlayersGrade() { return AccountInfo::MyTribe() ? AccountInfo::MyTribe()->Grade : 0; }

const SceneObject* TemplateOf(const PromotionData& row) {
  return CommonNetwork::LoadResource(ResourceType::Button, row.Icon);
}

// Returns whether a tribe with this grade sees the menu entry that `row` describes.
bool IsShownAt(int grade, const PromotionData& row) {
  const SceneObject* original = TemplateOf(row);
  const UIPromotionBtn* entry = original ? original->Get<UIPromotionBtn>() : nullptr;
  return row.TribeGrade <= grade && (!entry || entry->IsOffered());
}

bool HasEntry(const UIBtnCorner::Entries& entries, const PromotionData* row) {
  return std::ranges::any_of(entries, [row](const auto& each) { return each && each->MyData() == row; });
}

// Returns the first count above 0 on the badges of these entries, or 0.
int FirstCount(const UIBtnCorner::Entries& entries) {
  for (const Ref<UIPromotionBtn>& each : entries) {
    if (each && each->UINumsIcon && each->Nums() > 0) return each->Nums();
  }
  return 0;
}

// Arranges the new entries of all menus side by side in the middle of the screen, before they fly to their menus.
void ArrangeNewEntries(const SceneObject& layer) {
  constexpr float Distance = 160;
  std::vector<SceneObject*> entries = layer.Children();
  std::erase_if(entries, [](const SceneObject* each) { return !each->Get<UIPromotionBtn>(); });
  float x = -Distance * static_cast<float>(std::ssize(entries) - 1) / 2;
  for (SceneObject* each : entries) {
    each->Position = {x, 0, 0};
    x += Distance;
  }
}

}  // namespace

void UIBtnCorner::Created() {
  UIPromotionBtn::Created();
  Listen(TribeInst::OnTribeInstUpgrade, &UIBtnCorner::OnTribeInstUpgrade);
}

void UIBtnCorner::Destroyed() {
  for (const PromotionType type : PromTypeList) ClearPromotionBtnList(type, /*force_destroy=*/true);
}

void UIBtnCorner::Initial() {
  Initial(AccountInfo::MyTribe());
  // Opens the menu in any case, because the badge gets its number from the entries of the open menu.
  ChangeShowCornerMenu({.ShowAnim = false, .ShowMenu = true});
  if (!WasLeftOpen()) ChangeShowCornerMenu({.ShowAnim = false, .ShowMenu = false});
}

// --- opening and folding ---

void UIBtnCorner::ChangeShowCornerMenu(const MenuChange& change) {
  ShowAnimation = change.ShowAnim;
  SetShowCornerMenu(change.ShowMenu);
}

// Opens or folds the menu, by creating or removing its entries. The badge on the menu's button is only visible while
// the menu is folded.
void UIBtnCorner::SetShowCornerMenu(bool open) {
  if (open == m_show_corner_menu) return;
  m_show_corner_menu = open;
  for (const PromotionType type : PromTypeList) {
    if (open) {
      UpdatePromotionBtnList(type);
    } else {
      ClearPromotionBtnList(type, /*force_destroy=*/false);  // the entries fade away
    }
  }
  // Raises the events only now, when the entries of all types have changed, because listeners may look at any of them.
  for (const PromotionType type : PromTypeList) OnPromotionListChanged(type, open);
  SetShown(UINumsIcon, !open);
  if (TweenRotationIcon) TweenRotationIcon->Play(/*forward=*/open);
}

// Creates the menu's entries of one type again, from the rows of the table of promotions.
void UIBtnCorner::UpdatePromotionBtnList(PromotionType type) {
  ClearPromotionBtnList(type, /*force_destroy=*/true);
  if (type == PromotionType::Warrior) return UpdateWarriorBtnList();
  if (type == PromotionType::Boss) return UpdateBossBtnList();
  int index = 0;
  for (const PromotionData& row : DataBank().GetPromotionListByType(type)) {
    if (IsShownAt(PlayersGrade(), row)) CreatePromotionBtn(row, index++, /*popup=*/false);
  }
}

// Creates the menu entry that opens the list of bosses. Its row in the table of promotions is recognised by its icon.
void UIBtnCorner::UpdateWarriorBtnList() {
  for (const PromotionData& row : DataBank().GetPromotionListByType(PromotionType::Warrior)) {
    if (row.Icon.find("BossList") != std::string::npos && row.TribeGrade <= PlayersGrade()) {
      CreatePromotionBtn(row, /*index=*/0, /*popup=*/false);
    }
  }
}

// Adds an entry to the menu for each boss of the tribe. All these entries share one row of the table of promotions.
void UIBtnCorner::UpdateBossBtnList() {
  const auto& rows = DataBank().GetPromotionListByType(PromotionType::Boss);
  if (rows.empty() || !AccountInfo::MyTribe()) return;
  for (AvatarInst* each : AccountInfo::MyTribe()->RecruitedAvatars(AvatarType::Boss)) {
    UIPromotionBtn* entry = CreatePromotionBtn(rows.front(), /*index=*/0, /*popup=*/false);
    if (entry) entry->StandFor(*each);
  }
}

// Removes the menu's entries of one type. Unless force_destroy is set, entries with a TweenAlpha fade away first, and
// stay in the list until they have disappeared.
void UIBtnCorner::ClearPromotionBtnList(PromotionType type, bool force_destroy) {
  Entries& entries = m_prom_btns[type];
  std::erase_if(entries, [this, force_destroy](const Ref<UIPromotionBtn>& each) {
    const bool can_fade = each && !force_destroy && each->Get<TweenAlpha>();
    if (can_fade) FadeAway(*each);
    if (each && !can_fade) each->Object().Destroy();
    return !can_fade;
  });
}

// Lets the entry glide to the beginning of its list and fade, and then removes it.
void UIBtnCorner::FadeAway(UIPromotionBtn& entry) {
  constexpr float Pull = 19;  // strength of the spring
  Spring::Begin(entry.Object(), {}, Pull);
  TweenAlpha& fade = *entry.Get<TweenAlpha>();
  fade.PlayReverse();
  ListenOnce(fade.OnEnd, [this, &entry] {
    std::erase(m_prom_btns[entry.MyData()->Type], Ref<UIPromotionBtn>(entry));
    entry.Object().Destroy();
  });
}

// --- places ---

const UIBtnCorner::Entries* UIBtnCorner::GetPromotionBtnList(PromotionType type) const {
  const auto found = m_prom_btns.find(type);
  return found == m_prom_btns.end() ? nullptr : &found->second;
}

std::size_t UIBtnCorner::IndexOfType(PromotionType type) const {
  return static_cast<std::size_t>(std::ranges::find(PromTypeList, type) - PromTypeList.begin());
}

Vec3 UIBtnCorner::GetPositionByPromotionType(PromotionType type, int index) const {
  const std::size_t type_index = IndexOfType(type);
  if (type_index == PromTypeList.size() || DeltaList.size() < PromTypeList.size()) return {};
  return DeltaList[type_index] * static_cast<float>(index);
}

SceneObject& UIBtnCorner::GetRootByPromotionType(PromotionType type) const {
  const std::size_t index = IndexOfType(type);
  const bool has_root = index < PromTypeList.size() && RootList.size() >= PromTypeList.size() && RootList[index];
  return has_root ? *RootList[index] : Object();
}

// --- entries ---

// Creates the menu entry that `row` describes. `index` is its place among the entries of the same type. With `popup`,
// the entry first appears in the middle of the screen.
UIPromotionBtn* UIBtnCorner::CreatePromotionBtn(const PromotionData& row, int index, bool popup) {
  SceneObject* screen = Common::Instance->UILayer();
  SceneObject* parent = popup ? screen : &GetRootByPromotionType(row.MyType());
  SceneObject* created = CreateFrom(TemplateOf(row), parent);
  UIPromotionBtn* entry = created ? created->Get<UIPromotionBtn>() : nullptr;
  if (!entry) return nullptr;
  entry->Create(&row, /*content_root=*/screen);
  entry->CurIndex = index;
  Listen(entry->OnUIPromotionBtnUpdateNums, [this] { UpdateTotalNums(); });
  if (popup) {
    ArrangeNewEntries(*screen);
    Run(FlyToMenu(entry));  // inserts it later
  } else {
    created->Position = GetPositionByPromotionType(row.MyType(), index);
    Insert(*entry);
  }
  return entry;
}

void UIBtnCorner::Insert(UIPromotionBtn& entry) {
  const PromotionType type = entry.MyData()->MyType();
  Entries& entries = m_prom_btns[type];
  const bool comes_last = entry.CurIndex >= std::ssize(entries);
  if (!comes_last) MakeRoom(type, entry.CurIndex);
  entries.push_back(entry);
  UpdateTotalNums();
}

// Moves all entries with this or a higher index by one place, to make room for a new entry.
void UIBtnCorner::MakeRoom(PromotionType type, int index) {
  constexpr float Pull = 9;  // strength of the spring
  for (const Ref<UIPromotionBtn>& each : m_prom_btns[type]) {
    if (!each || each->CurIndex < index) continue;
    ++each->CurIndex;
    const Vec3 place = GetPositionByPromotionType(type, each->CurIndex);
    if (ShowAnimation) {
      Spring::Begin(each->Object(), place, Pull);
    } else {
      each->Object().Position = place;
    }
  }
}

// When the player's tribe reaches a new grade, shows the newly unlocked menu entries in the middle of the screen.
void UIBtnCorner::OnTribeInstUpgrade(TribeInst& tribe, int old_grade, int grade) {
  if (Concerns(tribe)) UpdateStatus();  // the menu's badge is about this tribe
  const bool is_players_tribe = tribe.ID == AccountInfo::TribeInstID;
  if (!is_players_tribe) return;
  for (const PromotionType type : PromTypeList) {
    int index = 0;  // place among the entries that the menu shows
    for (const PromotionData& entry : DataBank().GetPromotionListByType(type)) {
      if (!IsShownAt(grade, entry)) continue;
      const bool is_unlocked_now = entry.TribeGrade > old_grade;
      if (is_unlocked_now) CreatePromotionBtn(entry, index, /*popup=*/true);
      ++index;
    }
  }
}

// Shows a new entry in the middle of the screen for some seconds. Then the entry flies to the menu.
Routine UIBtnCorner::FlyToMenu(Ref<UIPromotionBtn> entry) {
  constexpr float PauseAfterEffect = 1.5f, FlightSeconds = 1;
  // If several entries of this menu appear at the same time, only the first one gets the effect.
  if (!m_effect_pop) m_effect_pop = EffectManager::CreateEffect(PrefabEffectPop, &entry->Object());
  if (m_effect_pop) m_effect_pop->Duration = PopupEffectSeconds;
  co_await Seconds(PopupEffectSeconds + PauseAfterEffect);
  if (!entry) co_return;

  const PromotionType type = entry->MyData()->MyType();
  const bool flies_to_open_menu = m_show_corner_menu;
  SceneObject* new_parent = flies_to_open_menu ? &GetRootByPromotionType(type) : Object().Parent();
  const Vec3 place = flies_to_open_menu ? GetPositionByPromotionType(type, entry->CurIndex) : Object().Position;
  entry->Object().SetParent(new_parent, KeepPlace::InWorld);
  Tween& flight = TweenPosition::Begin(entry->Object(), FlightSeconds, place);
  co_await Seconds(FlightSeconds);
  if (!entry) co_return;
  flight.Stop();
  entry->Object().Position = place;

  const bool is_menu_still_open = flies_to_open_menu && m_show_corner_menu;
  if (is_menu_still_open && !HasEntry(m_prom_btns[type], entry->MyData())) {
    Insert(*entry);
  } else {
    entry->Object().Destroy();  // the menu has this entry already, or creates it when it opens
  }
}

// --- derived classes ---

// Returns a number above 0 if any entry of the menu has a badge with a number.
int UIBtnCornerHome::Count() {
  int count = 0;
  for (const PromotionType type : PromTypeList) {
    const Entries* entries = GetPromotionBtnList(type);
    const int count_of_list = entries ? FirstCount(*entries) : 0;
    if (count_of_list > 0) count = count_of_list;
  }
  return count;
}

void UIBtnCornerHome::OnClickIcon() {
  UIBtnCorner::OnClickIcon();
  UserOption& option = AccountInfo::Option();
  if (IsForDevelopment()) {
    option.SetEnableDevelopMenu(ShowCornerMenu());
  } else {
    option.SetEnableCornerMenu(ShowCornerMenu());
  }
}

bool UIBtnCornerHome::WasLeftOpen() const {
  const UserOption& option = AccountInfo::Option();
  return IsForDevelopment() ? option.EnableDevelopMenu() : option.EnableCornerMenu();
}

bool UIBtnCornerHome::IsForDevelopment() const { return IndexOfType(PromotionType::Develop) < PromTypeList.size(); }

void UIBtnMap::OnClickIcon() {
  if (!HomeManager::Instance) return Log::Write(LogLevel::Warning, "OnClickMap, HomeManager.Instance == null");
  HomeManager::Instance->ShowMap(MapType::None, 0);
}
