#pragma once

#include "platform/ui/Ui.h"

class EquipInst;
struct EquipData;

// A label for a piece of equipment. It shows the name of the piece or its type, such as "weapon".
class UIEquipItem : public Component {
 public:
  // `equip_id` stands for a kind of equipment: it is the id of a table row (EquipData). `equip_inst_id` stands for a
  // single piece of equipment that an avatar has (EquipInst).
  void Create(const EquipData& edata);
  void Create(int equip_id, SceneObject* father = nullptr);
  void Create(SceneObject* father, int equip_inst_id);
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

// The pop-up for replacing a piece of equipment. So far it only names the piece, and no button opens it. It closes when
// the player taps outside of all panels.
class UIEquipsChange : public UIEquipItem {
 public:
  void SelfDestroy() { Object().Destroy(); }

 private:
  void Created() override;
  OPERATIONS(UIEquipsChange, SelfDestroy)
};
