#pragma once

#include "platform/ui/Ui.h"

class EquipInst;
struct EquipData;

// Shows the name of a piece of equipment. A cover can hide it. `father` is the object that has created the item.
class UIEquipItem : public Component {
 public:
  void Create(const EquipData& edata);
  void Create(int equip_id, SceneObject* father = nullptr);
  void Create(SceneObject* father, int equip_inst_id);  // shows the type of armour, hair and weapons, not their names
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

// The pop-up for replacing a piece of equipment. So far it only names the piece, and no button opens it. A tap on the
// world closes it.
class UIEquipsChange : public UIEquipItem {
 public:
  void SelfDestroy() { Object().Destroy(); }

 private:
  void Created() override;
  OPERATIONS(UIEquipsChange, SelfDestroy)
};
