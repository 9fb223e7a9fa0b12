#pragma once

#include <optional>
#include <vector>

#include "app/Common.h"
#include "platform/ui/Ui.h"

class EffectBase;
class TribeInst;
class UIAceMissionBoard;
class UIBtnCorner;
class UIBtnDevelop;
class UIMissionStoryBoard;
class UINums;
class UIPromotionBtn;
class UITribeTips;

// The heads-up display of the home and the sea map: a tribe's name, grade and goods, and the way to every other screen.
// It slides away behind a mask, the curtain and an egg break. Its template may leave out any widget.
class UITribeInfo : public Component {
 public:
  static inline Ref<UITribeInfo> Instance;

  static inline Event<UITribeInfo&, bool /*opened*/> OnTribeInfoOpened;  // it has come back; it begins to go
  static inline Event<bool /*show*/> OnTribeInfoChange;

  void Initial(int tribe_id, Common::GameState game_state);
  void ChangeGameState(Common::GameState game_state);
  void TryShowPopBattlePoint();

  bool IsVisible() const { return m_cur_visible; }
  void SetVisible(bool show);

  UIBtnDevelop* ShowBtnDevelop();
  void HideCornerMenuTemply();
  void RevertCornerMenu();

  void OnClickStoreDiamond();
  void OnClickBackToHome();

  int TribeID = 0;

  // What icons fly to, and what the guiding hand points at
  Ref<Sprite> UISpriteIconMoney, UISpriteIconWoods, UISpriteIconDiamond;
  Ref<Button> UIBtnBackToHome, UIButtonFriend, UIBtnBattleFormation;
  Ref<UIPromotionBtn> UIBtnFirstPay, UIBtnPay;
  Ref<UIBtnCorner> UIBtnHomeTop, UIBtnHomeCorner, UIBtnHomeCornerDevelop;

 private:
  static constexpr int ReturnGrade = 10;  // from which the diamonds spent on waiting come back

  void Created() override;
  void Start() override;
  void Step(float seconds) override;

  TribeInst* Tribe() const;
  bool IsPlayerTribe() const;
  void ListenToTribe();
  void ListenToCovers();
  void Cover(bool covered);
  void UpdateVisible() { SetVisible(m_invisible_count <= 0 && !m_fog_filled); }
  void OnSlideFinished();
  void Unfold(bool unfold);

  void BindMenus();
  void BindMissions();
  void BindButtons(TribeInst& tribe);
  void UpdateValues();
  void UpdateName();
  void UpdateResources();
  void UpdatePower();
  void UpdateGrade();
  void UpdateReturnDiamonds(const TribeInst& tribe);
  void UpdateRankReward();

  void OnClickTipsGrade();
  void OnClickVisited();
  void OnClickPopGrade();
  void OnClickStore();
  void OnClickStoreMoney();
  void OnClickStoreWoods();
  void OnClickPlusGrade();
  void ChangeTribeName();
  void OnClickRank();
  void OnClickMyHero();
  void OnClickOption();
  void OnClickMoneyIcon();
  void OnClickGiftCard();
  void OnClickCheckIn();
  void OnClickMailBox();
  void OnClickDailyReward();
  void OnClickEvent();
  void OnClickPlusPower();
  void OnClickReturnDiamonds();
  void OnClickFirstPay();
  void OnClickMore();

  Ref<Button> BtnVisited;  // the name of a neighbour
  Ref<Button> UIButtonHero, UIBtnTribeName, UIBtnPlusDiamond, UIBtnBoardcast;
  Ref<Label> UILabelTribeName, UILabelGrade, UILabelExp, UILabelReturnDiamonds;
  Ref<Label> UILabelMoney, UILabelWoods, UILabelDiamond, UILabelPower, UILabelMoneyMax, UILabelWoodsMax;
  Ref<ProgressBar> UISliderExp, UISliderMoney, UISliderWoods;
  Ref<Sprite> UISpriteExpCycle;
  Ref<UINums> UINumsRank;
  Ref<Grid> MoreRoot, TopRow;  // the buttons that are seldom needed; those that are so at sea
  Ref<UIAceMissionBoard> UIAceMissionRoot;
  Ref<UIMissionStoryBoard> UIMissionStoryRoot;
  Ref<UIPromotionBtn> UIBtnMap, UIBtnSevenDays;
  std::vector<Ref<UIPromotionBtn>> TribeBtnList;     // count for the tribe that is shown
  std::vector<Ref<SceneObject>> OwnTribeObjList;     // hidden on a visit
  std::vector<Ref<TweenPosition>> RootTweenPosList;  // take its groups off the screen
  Template<SceneObject> PrefabEffectHighlight, PrefabBtnDevelop;

  Common::GameState m_curgamestate;
  int m_last_battle_point = 0;
  std::optional<int> m_return_diamonds;  // as shown
  bool m_cur_visible = true, m_fog_filled = false;
  int m_invisible_count = 0;  // masks and egg breaks
  bool m_last_cornermenu_showed = false;
  Ref<EffectBase> m_effect_hightlight;
  Ref<UITribeTips> m_tribe_tips;
  Ref<UIBtnDevelop> m_obj_develop;

  OPTIONAL_FIELDS(UITribeInfo, UISpriteIconMoney, UISpriteIconWoods, UISpriteIconDiamond, UIBtnBackToHome,
                  UIButtonFriend, UIBtnBattleFormation, UIBtnFirstPay, UIBtnPay, UIBtnHomeTop, UIBtnHomeCorner,
                  UIBtnHomeCornerDevelop, UIButtonHero, UIBtnTribeName, UIBtnPlusDiamond, UIBtnBoardcast,
                  UILabelTribeName, UILabelGrade, UILabelExp, UILabelReturnDiamonds, UILabelMoney, UILabelWoods,
                  UILabelDiamond, UILabelPower, UILabelMoneyMax, UILabelWoodsMax, UISliderExp, UISliderMoney,
                  UISliderWoods, UISpriteExpCycle, UINumsRank, UIBtnMap, UIBtnSevenDays, TribeBtnList, OwnTribeObjList,
                  RootTweenPosList, PrefabEffectHighlight, PrefabBtnDevelop, UIAceMissionRoot, UIMissionStoryRoot,
                  MoreRoot, TopRow, BtnVisited)
  OPERATIONS(UITribeInfo, OnClickTipsGrade, OnClickPopGrade, OnClickStore, OnClickStoreMoney, OnClickStoreWoods,
             OnClickStoreDiamond, OnClickPlusGrade, OnClickBackToHome, ChangeTribeName, OnClickRank, OnClickMyHero,
             OnClickOption, OnClickMoneyIcon, OnClickGiftCard, OnClickCheckIn, OnClickMailBox, OnClickDailyReward,
             OnClickEvent, OnClickPlusPower, OnClickReturnDiamonds, OnClickFirstPay, OnClickMore, OnClickVisited)
};
