#pragma once

#include <vector>

#include "data/rows/ObjectData.h"
#include "model/base/RecordPtr.h"
#include "ui/common/cards/UIHeroItemBase.h"

class EquipInst;
struct EquipData;
struct EquipEvolutionData;

// Shows a piece of the chief's equipment, which the player can upgrade or let evolve. The client changes the piece at
// once and then informs the server.
class UIHeroEquipItem : public UIHeroItemBase {
 public:
  Event<UIHeroEquipItem&> OnUIHeroEquipItemClick;

  void Create(EquipInst& inst);
  void Create(const EquipData& equip_data, int grade);  // a piece that the chief does not have yet

  void UpdateStatus() override;
  int UpdateNums() override;
  void UpdateSelection(bool on_select);

  void OnClickIcon() override;
  void OnClickUpgrade();
  void OnClickQuickUpgrade();
  void OnClickEvolution();

  RecordPtr<EquipInst> MyInst;
  const EquipData* MyData = nullptr;
  Ref<Button> UIBtnQuickUpgrade;
  Ref<SceneObject> UpgradeRoot;  // contains the attributes at the next grade

 private:
  void Created() override;

  void ShowUpgrade();
  void ShowEvolution();
  std::string ObstacleToEvolution(const EquipEvolutionData* next) const;
  void ShowAttribs();
  bool CanUpgradeOrWarn() const;  // warns if the piece has already reached the chief's grade
  void OnEquipInstUpgrade(EquipInst& equip);
  void OnEquipInstEvolution(EquipInst& equip);

  bool ShowTypeName = false;  // shows the type, such as "weapon", instead of the equipment's name
  SoundClip AudioClipClickBody, AudioClipClickWeapon, AudioClipClickOther;
  std::vector<Ref<Sprite>> StarList;
  Ref<UIPriceItem> UIPriceItemQuickUpgrade;

  int m_grade = 0;

  FIELDS(UIHeroEquipItem, ShowTypeName, AudioClipClickBody, AudioClipClickWeapon, AudioClipClickOther)
  OPTIONAL_FIELDS(UIHeroEquipItem, UIBtnQuickUpgrade, UpgradeRoot, StarList, UIPriceItemQuickUpgrade)
  OPERATIONS(UIHeroEquipItem, OnClickUpgrade, OnClickQuickUpgrade, OnClickEvolution)
};
