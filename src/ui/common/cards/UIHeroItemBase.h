#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "platform/ui/Ui.h"

class EffectBase;
class UIAvatarAttribItem;
class UINums;
class UIPriceItem;
enum class CostText;

// Base of the widgets for the skills, the equipment and the horses of an avatar. Each template contains only some of
// the parts below, from a single icon to all details.
class UIHeroItemBase : public Component {
 public:
  bool IsUpgrade = true;  // whether the badge announces possible upgrades; false: possible evolutions
  bool IsSelected = false;
  Ref<Button> UIBtnIcon, UIBtnBG, UIBtnUpgrade, UIBtnEvolution;
  Ref<Label> UILabelName;

  virtual void UpdateStatus() {}
  virtual int UpdateNums() { return 0; }  // updates the red badge and returns its number
  virtual void OnClickIcon();
  void PlayEffect(const std::string& icon_name);

 protected:
  void Created() override;

  void CreateUpgradePriceList(const ProductStacks& products, CostText text);
  void CreateEvoPriceList(const ProductStacks& products);
  void ShowIcon(const std::string& name);
  int ShowNums(bool can_be_improved);
  void CelebrateUpgrade(const std::string& icon_name);

  Ref<Label> UILabelInfo, UILabelGrade, UILabelGradeNext, UILabelUnLock, UILabelUnLockEvo, UILabelUnLockStar;
  Ref<Sprite> UISpriteIcon, UISpriteBG, UISpriteSelect, UISpriteLock;
  SoundClip AudioClipClick, AudioClipUpgrade, AudioClipEvolution;
  std::vector<Ref<UIAvatarAttribItem>> CurrentAttribList, UpgradeAttribList;
  std::string m_org_bg_name;

 private:
  Ref<TweenScale> TweenScaleGrade;
  Template<EffectBase> PrefabEffectIcon;
  Ref<UINums> UINumsIcon;
  std::vector<Ref<UIPriceItem>> UpgradePriceList, EvoPriceList;

  FIELDS(UIHeroItemBase, IsUpgrade, AudioClipClick, AudioClipUpgrade, AudioClipEvolution)
  OPTIONAL_FIELDS(UIHeroItemBase, UIBtnIcon, UIBtnBG, UIBtnUpgrade, UIBtnEvolution, UILabelName, UILabelInfo,
                  UILabelGrade, UILabelGradeNext, UILabelUnLock, UILabelUnLockEvo, UILabelUnLockStar, UISpriteIcon,
                  UISpriteBG, UISpriteSelect, UISpriteLock, TweenScaleGrade, PrefabEffectIcon, UINumsIcon,
                  UpgradePriceList, EvoPriceList, CurrentAttribList, UpgradeAttribList)
  OPERATIONS(UIHeroItemBase, OnClickIcon)
};
