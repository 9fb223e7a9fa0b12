#pragma once

#include "data/ProductStack.h"
#include "model/tasks/TaskInst.h"
#include "net/protocol/PendingRequest.h"
#include "ui/seamap/map/UITaskDrag.h"

class BoxInst;
class ConfirmDlg;

// Something that a boat finds on its route: treasure, or pirates, who have to be beaten before the boat can sail on.
class UIRootBoxItem : public MapObject {
 public:
  static inline Event<UIRootBoxItem&> OnRootBoxShowed;

  void Create(TaskInst& task, BoxInst& box);
  void UpdateStatus();
  void ShowRootBox();  // makes the treasure or the pirates visible; called when a boat has reached them
  void OnClickBox();
  // Takes the treasure. If the box stands for pirates, pays them instead: with goods, and with diamonds for missing
  // goods.
  void OnPurchaseConfirmOrder();
  void OnDiamondConfirmPirate() { OnPurchaseConfirmOrder(); }

  TaskInst* MyTaskInst() const { return m_task_inst; }

  RecordPtr<BoxInst> MyInst;
  Ref<Button> UIBtnClick;

 private:
  void Destroyed() override;
  bool IsFromGoldTransport() const;
  std::optional<Vec2> PlaceOfTreasure() const;
  std::optional<Vec2> PlaceOfPirate() const;
  void LetFloat();
  void Appear();
  void OfferBattle();
  void OnBoxInstGetRewardData(int box_inst_id, const ProductStacks& rewards);
  void ShowGain(const ProductStack& reward) const;

  Ref<Sprite> UISpriteBG;
  Template<SceneObject> PrefabEffectFloatingBox;
  SoundClip AudioClipEvent, AudioClipPirate;

  RecordPtr<TaskInst> m_task_inst;
  bool m_has_place = true;  // false if the map has no place for the box, which then stays hidden
  PendingRequest m_reward_request;
  Ref<ConfirmDlg> m_battle_offer;

  FIELDS(UIRootBoxItem, UIBtnClick, UISpriteBG, AudioClipEvent, AudioClipPirate)
  OPTIONAL_FIELDS(UIRootBoxItem, PrefabEffectFloatingBox)
  OPERATIONS(UIRootBoxItem, OnClickBox)
};
