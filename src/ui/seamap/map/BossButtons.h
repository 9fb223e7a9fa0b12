#pragma once

#include "model/base/RecordPtr.h"
#include "platform/ui/Countdown.h"
#include "ui/home/buttons/UIBtnCorner.h"

class UIPriceItem;
struct AvatarData;

// A button at the side of the map. Shows how many of the tribe's bosses have full power, and opens a list of all its
// bosses.
class UIBtnTaskBossList : public UIBtnCorner {
 public:
  void OnClickIcon() override;

 private:
  void Subscribe() override;
  int Count() override;
  void ShowBosses(const std::vector<AvatarInst*>& bosses);
  void CountAgainAfterRecovery(const std::vector<AvatarInst*>& bosses);

  Ref<Sprite> CountPlate;
  Ref<Label> UILabelCount;
  std::vector<Ref<Sprite>> IconList;

  TimedCall m_next_ready;

  OPTIONAL_FIELDS(UIBtnTaskBossList, CountPlate, UILabelCount, IconList)
};

// A boss in the list of UIBtnTaskBossList, with the time until his power is full again.
class UIBtnTaskWarrior : public UIPromotionBtn {
 public:
  void StandFor(AvatarInst& avatar) override;
  void OnClickIcon() override;

 private:
  void Subscribe() override;
  void UpdatePower();

  Ref<ProgressBar> UISliderPower;
  Ref<Sprite> UISpritePower;
  Ref<Label> UILabelCountdown;

  RecordPtr<AvatarInst> m_avatar_inst;
  Countdown m_countdown;

  OPTIONAL_FIELDS(UIBtnTaskWarrior, UISliderPower, UISpritePower, UILabelCountdown)
};

// A small panel in which the player can pay to restore the power of one avatar. It slides out of the avatar's button.
class UITaskWarriorPowerRecInfo : public Component {
 public:
  void Create(AvatarInst& avatar);
  void CloseUI() { Object().Destroy(); }

 private:
  void UpdatePower();
  void UpdatePriceOfAll();
  void OnClickFullPower();

  Ref<Button> UIBtnAllFullPower;
  Ref<UIPriceItem> UIPriceProduct, UIPriceAllProduct;

  RecordPtr<AvatarInst> m_avatar_inst;

  FIELDS(UITaskWarriorPowerRecInfo, UIPriceProduct)
  OPTIONAL_FIELDS(UITaskWarriorPowerRecInfo, UIBtnAllFullPower, UIPriceAllProduct)
  OPERATIONS(UITaskWarriorPowerRecInfo, OnClickFullPower, CloseUI)
};

// The icon of a warrior. Shows his power if it is not full, or a lock if he is not recruited yet.
class UITaskWarriorIcon : public Component {
 public:
  void Create(const AvatarData& row);
  void Create(AvatarInst& avatar);
  void SetVisible(bool visible) { Object().Show(visible); }
  void SetSelect(bool selected);
  void SetMarked(bool marked) { SetShown(UISpriteMark, marked); }

 private:
  void Created() override;
  void ShowIdentity(const AvatarData& row, bool is_recruited);
  void UpdatePower();
  void OnAvatarInstPowerUpdate(AvatarInst& avatar);

  Ref<Sprite> UISpriteIcon, UISpriteMark, UISpriteLock, UISpritePower;
  Ref<Label> UILabelName, UILabelGrade, UILabelCountdown;
  Ref<Button> UIBtnSelect;
  Ref<ProgressBar> UISliderPower;
  Ref<SceneObject> SelectObj;
  std::vector<Ref<Sprite>> StarList;
  Template<SceneObject> PrefabEffectFullPower;
  SoundClip AudioClipSuccess;

  RecordPtr<AvatarInst> MyInst;

  FIELDS(UITaskWarriorIcon, UISpriteIcon, UILabelName, UILabelCountdown, UISliderPower, AudioClipSuccess)
  OPTIONAL_FIELDS(UITaskWarriorIcon, UISpriteMark, UISpriteLock, UISpritePower, UILabelGrade, UIBtnSelect, SelectObj,
                  StarList, PrefabEffectFullPower)
};
