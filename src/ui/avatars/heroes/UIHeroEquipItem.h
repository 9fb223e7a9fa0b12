#pragma once

#include <vector>

#include "data/rows/ObjectData.h"
#include "model/base/RecordPtr.h"
#include "ui/common/cards/UIHeroItemBase.h"

class EquipInst;
struct EquipData;

// A piece of the chief's equipment. What it raises or evolves is changed here at once, and then sent.
class UIHeroEquipItem : public UIHeroItemBase {
 public:
  Event<UIHeroEquipItem&> OnUIHeroEquipItemClick;

  void Create(EquipInst& inst);
  void Create(const EquipData& equip_data, int grade);  // as it could be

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
  Ref<SceneObject> UpgradeRoot;  // what the next grade brings

 private:
  void Created() override;

  void ShowUpgrade();
  void ShowEvolution();
  void ShowAttribs();
  bool HasRoomToGrow() const;  // or else warns
  void OnEquipInstUpgrade(EquipInst& equip);
  void OnEquipInstEvolution(EquipInst& equip);

  bool ShowTypeName = false;  // "weapon" instead of its own
  SoundClip AudioClipClickBody, AudioClipClickWeapon, AudioClipClickOther;
  std::vector<Ref<Sprite>> StarList;
  Ref<UIPriceItem> UIPriceItemQuickUpgrade;

  int m_grade = 0;

  FIELDS(UIHeroEquipItem, ShowTypeName, AudioClipClickBody, AudioClipClickWeapon, AudioClipClickOther)
  OPTIONAL_FIELDS(UIHeroEquipItem, UIBtnQuickUpgrade, UpgradeRoot, StarList, UIPriceItemQuickUpgrade)
  OPERATIONS(UIHeroEquipItem, OnClickUpgrade, OnClickQuickUpgrade, OnClickEvolution)
};
