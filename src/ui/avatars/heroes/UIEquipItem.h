#pragma once

#include "platform/ui/Ui.h"

class EquipInst;
struct EquipData;

// The name of a piece of equipment, under a cover or not. `father` is what it was made for.
class UIEquipItem : public Component {
 public:
  void Create(const EquipData& edata);
  void Create(int equip_id, SceneObject* father = nullptr);
  void Create(SceneObject* father, int equip_inst_id);  // by its type, where that has a name
  void Create(const EquipInst& inst, SceneObject* father, bool show_cover);
  void Create(int equip_id, SceneObject* father, bool show_cover);
  void SetCover(bool show) { SetShown(UICover, show); }

  int thisEquipsID = 0, thisEquipInstID = 0;
  const EquipData* thisEquipData = nullptr;
  Ref<SceneObject> hisFather;
  bool IsFromEquipID = false;

 private:
  Ref<Label> UILabelTitle;
  Ref<SceneObject> UICover;
  FIELDS(UIEquipItem, UILabelTitle, UICover)
};

// The pop-up for changing a piece. There is nothing to change to, so it lists nothing; a tap on the world ends it.
class UIEquipsChange : public UIEquipItem {
 public:
  void SelfDestroy() { Object().Destroy(); }

 private:
  void Created() override;
  OPERATIONS(UIEquipsChange, SelfDestroy)
};
