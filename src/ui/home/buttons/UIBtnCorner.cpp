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

constexpr float PopTime = 3;  // seconds in the middle of the screen

int PlayersGrade() { return AccountInfo::MyTribe() ? AccountInfo::MyTribe()->Grade : 0; }

const SceneObject* TemplateOf(const PromotionData& row) {
  return CommonNetwork::LoadResource(ResourceType::Button, row.Icon);
}

bool IsShownAt(int grade, const PromotionData& row) {
  const SceneObject* original = TemplateOf(row);
  const UIPromotionBtn* entry = original ? original->Get<UIPromotionBtn>() : nullptr;
  return row.TribeGrade <= grade && (!entry || entry->IsOffered());
}

bool HasEntry(const UIBtnCorner::Entries& entries, const PromotionData* row) {
  return std::ranges::any_of(entries, [row](const auto& each) { return each && each->MyData() == row; });
}

// New entries of all menus, until they fly to their places.
void SetSideBySide(const SceneObject& layer) {
  constexpr float Apart = 160;
  std::vector<SceneObject*> entries = layer.Children();
  std::erase_if(entries, [](const SceneObject* each) { return !each->Get<UIPromotionBtn>(); });
  float x = -Apart * static_cast<float>(std::ssize(entries) - 1) / 2;
  for (SceneObject* each : entries) each->Position = {std::exchange(x, x + Apart), 0, 0};
}

}  // namespace

void UIBtnCorner::Created() {
  UIPromotionBtn::Created();
  Listen(TribeInst::OnTribeInstUpgrade, &UIBtnCorner::OnTribeInstUpgrade);
}

void UIBtnCorner::Destroyed() {
  for (const PromotionType type : PromTypeList) ClearPromotionBtnList(type, true);
}

void UIBtnCorner::Initial() {
  Initial(AccountInfo::MyTribe());
  ChangeShowCornerMenu({.ShowAnim = false, .ShowMenu = true});  // its entries count what a folded one shows
  if (!WasLeftOpen()) ChangeShowCornerMenu({.ShowAnim = false, .ShowMenu = false});
}

// --- opening and folding ---

void UIBtnCorner::ChangeShowCornerMenu(const MenuChange& change) {
  ShowAnimation = change.ShowAnim;
  SetShowCornerMenu(change.ShowMenu);
}

void UIBtnCorner::SetShowCornerMenu(bool open) {
  if (std::exchange(m_show_corner_menu, open) == open) return;
  for (const PromotionType type : PromTypeList)
    open ? UpdatePromotionBtnList(type) : ClearPromotionBtnList(type, false);
  for (const PromotionType type : PromTypeList) OnPromotionListChanged(type, open);
  SetShown(UINumsIcon, !open);
  if (TweenRotationIcon) TweenRotationIcon->Play(open);
}

void UIBtnCorner::UpdatePromotionBtnList(PromotionType type) {
  ClearPromotionBtnList(type, true);
  if (type == PromotionType::Warrior) return UpdateWarriorBtnList();
  if (type == PromotionType::Boss) return UpdateBossBtnList();
  int index = 0;
  for (const PromotionData& row : DataBank().GetPromotionListByType(type)) {
    if (IsShownAt(PlayersGrade(), row)) CreatePromotionBtn(row, index++, false);
  }
}

void UIBtnCorner::UpdateWarriorBtnList() {
  for (const PromotionData& row : DataBank().GetPromotionListByType(PromotionType::Warrior)) {
    if (row.Icon.find("BossList") != std::string::npos && row.TribeGrade <= PlayersGrade()) {
      CreatePromotionBtn(row, 0, false);
    }
  }
}

void UIBtnCorner::UpdateBossBtnList() {
  const auto& rows = DataBank().GetPromotionListByType(PromotionType::Boss);
  if (rows.empty() || !AccountInfo::MyTribe()) return;
  for (AvatarInst* each : AccountInfo::MyTribe()->RecruitedAvatars(AvatarType::Boss)) {
    if (UIPromotionBtn* entry = CreatePromotionBtn(rows.front(), 0, false)) entry->StandFor(*each);
  }
}

void UIBtnCorner::ClearPromotionBtnList(PromotionType type, bool force_destroy) {
  Entries& entries = m_prom_btns[type];
  std::erase_if(entries, [this, force_destroy](const Ref<UIPromotionBtn>& each) {
    const bool fades = each && !force_destroy && each->Get<TweenAlpha>();
    if (fades) FadeAway(*each);
    if (each && !fades) each->Object().Destroy();
    return !fades;
  });
}

void UIBtnCorner::FadeAway(UIPromotionBtn& entry) {
  constexpr float Pull = 19;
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

std::size_t UIBtnCorner::PlaceOfType(PromotionType type) const {
  return static_cast<std::size_t>(std::ranges::find(PromTypeList, type) - PromTypeList.begin());
}

Vec3 UIBtnCorner::GetPositionByPromotionType(PromotionType type, int index) const {
  const std::size_t place = PlaceOfType(type);
  if (place == PromTypeList.size() || DeltaList.size() < PromTypeList.size()) return {};
  return DeltaList[place] * static_cast<float>(index);
}

SceneObject& UIBtnCorner::GetRootByPromotionType(PromotionType type) const {
  const std::size_t place = PlaceOfType(type);
  const bool has_root = place < PromTypeList.size() && RootList.size() >= PromTypeList.size() && RootList[place];
  return has_root ? *RootList[place] : Object();
}

// --- entries ---

UIPromotionBtn* UIBtnCorner::CreatePromotionBtn(const PromotionData& row, int index, bool popup) {
  SceneObject* layer = Common::Instance->UILayer();
  SceneObject* created = CreateFrom(TemplateOf(row), popup ? layer : &GetRootByPromotionType(row.MyType()));
  UIPromotionBtn* entry = created ? created->Get<UIPromotionBtn>() : nullptr;
  if (!entry) return nullptr;
  entry->Create(&row, layer);
  entry->CurIndex = index;
  Listen(entry->OnUIPromotionBtnUpdateNums, [this] { UpdateTotalNums(); });
  if (popup) {
    SetSideBySide(*layer);
    Run(Land(entry));
  } else {
    created->Position = GetPositionByPromotionType(row.MyType(), index);
    Insert(*entry);
  }
  return entry;
}

void UIBtnCorner::Insert(UIPromotionBtn& entry) {
  constexpr float Pull = 9;
  const PromotionType type = entry.MyData()->MyType();
  Entries& entries = m_prom_btns[type];
  const bool pushes = entry.CurIndex < std::ssize(entries);
  for (const Ref<UIPromotionBtn>& each : entries) {
    if (!pushes || !each || each->CurIndex < entry.CurIndex) continue;
    const Vec3 place = GetPositionByPromotionType(type, ++each->CurIndex);
    if (ShowAnimation) {
      Spring::Begin(each->Object(), place, Pull);
    } else {
      each->Object().Position = place;
    }
  }
  entries.push_back(entry);
  UpdateTotalNums();
}

void UIBtnCorner::OnTribeInstUpgrade(TribeInst& tribe, int old_grade, int grade) {
  if (Concerns(tribe)) UpdateStatus();
  if (tribe.ID != AccountInfo::TribeInstID) return;
  for (const PromotionType type : PromTypeList) {
    int index = 0;
    for (const PromotionData& row : DataBank().GetPromotionListByType(type)) {
      if (!IsShownAt(grade, row)) continue;
      if (row.TribeGrade > old_grade) CreatePromotionBtn(row, index, true);
      ++index;
    }
  }
}

Routine UIBtnCorner::Land(Ref<UIPromotionBtn> entry) {
  constexpr float Rest = 1.5f, Flight = 1;
  if (!m_effect_pop) m_effect_pop = EffectManager::CreateEffect(PrefabEffectPop, &entry->Object());
  if (m_effect_pop) m_effect_pop->Duration = PopTime;
  co_await Seconds(PopTime + Rest);
  if (!entry) co_return;

  const PromotionType type = entry->MyData()->MyType();
  const bool flies_to_root = m_show_corner_menu;
  entry->Object().SetParent(flies_to_root ? &GetRootByPromotionType(type) : Object().Parent(), KeepPlace::InWorld);
  const Vec3 place = flies_to_root ? GetPositionByPromotionType(type, entry->CurIndex) : Object().Position;
  Tween& flight = TweenPosition::Begin(entry->Object(), Flight, place);
  co_await Seconds(Flight);
  if (!entry) co_return;
  flight.Stop();  // its last step would take the entry back from where one that lands with it pushes it
  entry->Object().Position = place;

  // A menu that was opened meanwhile has made an entry of its own for the row.
  if (flies_to_root && m_show_corner_menu && !HasEntry(m_prom_btns[type], entry->MyData())) {
    Insert(*entry);
  } else {
    entry->Object().Destroy();
  }
}

// --- kinds ---

int UIBtnCornerHome::Count() {
  int count = 0;
  for (const PromotionType type : PromTypeList) {
    const Entries* entries = GetPromotionBtnList(type);
    if (!entries) continue;
    const auto first =
        std::ranges::find_if(*entries, [](const auto& each) { return each && each->UINumsIcon && each->Nums() > 0; });
    if (first != entries->end()) count = (*first)->Nums();
  }
  return count;
}

void UIBtnCornerHome::OnClickIcon() {
  UIBtnCorner::OnClickIcon();
  UserOption& option = AccountInfo::Option();
  IsForDevelopment() ? option.SetEnableDevelopMenu(ShowCornerMenu()) : option.SetEnableCornerMenu(ShowCornerMenu());
}

bool UIBtnCornerHome::WasLeftOpen() const {
  const UserOption& option = AccountInfo::Option();
  return IsForDevelopment() ? option.EnableDevelopMenu() : option.EnableCornerMenu();
}

bool UIBtnCornerHome::IsForDevelopment() const { return PlaceOfType(PromotionType::Develop) < PromTypeList.size(); }

void UIBtnMap::OnClickIcon() {
  if (!HomeManager::Instance) return Log::Write(LogLevel::Warning, "OnClickMap, HomeManager.Instance == null");
  HomeManager::Instance->ShowMap(MapType::None, 0);
}
