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

// Runs the scene "prepare", in which a new player chooses a chief and a name for the tribe.
class GamePrepare : public SceneController {
 public:
  TribeInst* ShownTribe() const override;

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;

  void ListenToReplies();
  void PrepareNameDialog();
  void FillCard(UIAvatarItem& card, int proto_id);
  void SelectAvatar(UIAvatarItem& card);
  void MoveMarkerTo(SceneObject& card);
  void OnClickContinue();
  void StopWaiting();
  void ReloadTribe();
  bool TryEnterGame();

  std::string NextSceneName = "play";
  Ref<UIAvatarItem> SelectedAvatar;           // a large card that shows the chosen avatar
  std::vector<Ref<UIAvatarItem>> AvatarList;  // the cards to choose from
  std::vector<int> AvatarIDList;              // the row id of the avatar on each card
  Ref<InputDlg> NameInputDlg;
  Ref<Button> UIBtnContinue;
  Template<SceneObject> PrefabEffectSelect;

  std::vector<TemporaryAvatar> m_candidates;
  int m_avatar_id = 0;              // the row id of the chosen avatar
  Ref<EffectBase> m_select_effect;  // marks the chosen card
  PendingRequest m_creation;

  FIELDS(GamePrepare, NextSceneName, SelectedAvatar, AvatarList, AvatarIDList, NameInputDlg, UIBtnContinue,
         PrefabEffectSelect)
  OPERATIONS(GamePrepare, OnClickContinue)
};
