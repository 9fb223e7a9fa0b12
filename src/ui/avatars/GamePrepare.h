#pragma once

#include <string>
#include <vector>

#include "app/scenes/SceneController.h"
#include "model/avatars/AvatarInst.h"
#include "net/protocol/PendingRequest.h"
#include "platform/ui/Ui.h"

class EffectBase;
class InputDlg;
class UIAvatarItem;

// Runs the scene "prepare": a new player chooses the chief, and names chief and tribe.
class GamePrepare : public SceneController {
 public:
  TribeInst* ShownTribe() const override;

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;

  void FillCard(UIAvatarItem& card, int proto_id);
  void SelectAvatar(UIAvatarItem& card);
  void MoveMarkerTo(SceneObject& card);
  void OnClickContinue();
  void StopWaiting();
  void LookForChief();
  bool TryGoOn();  // once the tribe has a chief

  std::string NextSceneName = "play";
  Ref<UIAvatarItem> SelectedAvatar;  // the large card
  std::vector<Ref<UIAvatarItem>> AvatarList;
  std::vector<int> AvatarIDList;  // by card
  Ref<InputDlg> NameInputDlg;
  Ref<Button> UIBtnContinue;
  Template<SceneObject> PrefabEffectSelect;

  std::vector<TemporaryAvatar> m_candidates;
  int m_avatar_id = 0;  // the chosen kind
  Ref<EffectBase> m_select_effect;
  PendingRequest m_creation;

  FIELDS(GamePrepare, NextSceneName, SelectedAvatar, AvatarList, AvatarIDList, NameInputDlg, UIBtnContinue,
         PrefabEffectSelect)
  OPERATIONS(GamePrepare, OnClickContinue)
};
