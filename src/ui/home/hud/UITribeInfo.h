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

// The heads-up display of the village and the sea map. It shows the name, grade and resources of a tribe, and has the
// buttons that open other screens.
class UITribeInfo : public Component {
 public:
  static inline Ref<UITribeInfo> Instance;

  // Raised with true when the display has slid in completely, and with false when it begins to slide out.
  static inline Event<UITribeInfo&, bool /*opened*/> OnTribeInfoOpened;
  // Raised with true when the display begins to slide in, and with false when it begins to slide out.
  static inline Event<bool /*show*/> OnTribeInfoChange;

  void Initial(int tribe_id, Common::GameState game_state);  // chooses the tribe whose values are shown
  void ChangeGameState(Common::GameState game_state);
  void TryShowPopBattlePoint();  // shows the battle points of the player's tribe if they have changed

  bool IsVisible() const { return m_cur_visible; }
  void SetVisible(bool show);

  // Creates the button for the automatic improvement of warriors, if there is none yet. Returns null if the display's
  // XML file has no place for it.
  UIBtnDevelop* ShowBtnDevelop();
  void HideCornerMenuTemply();  // folds the menu in the corner; RevertCornerMenu opens it again
  void RevertCornerMenu();

  void OnClickStoreDiamond();
  void OnClickBackToHome();

  int TribeID = 0;

  // Flying icons of money, wood and diamonds end at these sprites.
  Ref<Sprite> UISpriteIconMoney, UISpriteIconWoods, UISpriteIconDiamond;
  // The guide hand can point at these buttons.
  Ref<Button> UIBtnBackToHome, UIButtonFriend, UIBtnBattleFormation;
  Ref<UIPromotionBtn> UIBtnFirstPay, UIBtnPay;
  Ref<UIBtnCorner> UIBtnHomeTop, UIBtnHomeCorner, UIBtnHomeCornerDevelop;  // the menus

 private:
  // From this grade on, the tribe can claim back the diamonds that the player has spent at lower grades to finish
  // upgrades and new buildings early.
  static constexpr int ReturnGrade = 10;

  void Created() override;
  void Start() override;
  void Step(float seconds) override;

  TribeInst* Tribe() const;
  bool IsPlayerTribe() const;
  void ListenToTribe();
  void HideWhileCovered();
  void OnCovered(bool covered);
  void UpdateVisible() { SetVisible(m_cover_count <= 0 && !m_is_curtain_closed); }
  void OnSlideFinished();
  void ShowMoreButtons(bool show);

  void ShowOrHideMenus();
  void ShowMissions();
  void ShowButtons(TribeInst& tribe);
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

  Ref<Button> BtnVisited;  // an area over the name of a visited tribe, which reacts to taps
  Ref<Button> UIButtonHero, UIBtnTribeName, UIBtnPlusDiamond, UIBtnBoardcast;
  Ref<Label> UILabelTribeName, UILabelGrade, UILabelExp, UILabelReturnDiamonds;
  Ref<Label> UILabelMoney, UILabelWoods, UILabelDiamond, UILabelPower, UILabelMoneyMax, UILabelWoodsMax;
  Ref<ProgressBar> UISliderExp, UISliderMoney, UISliderWoods;
  Ref<Sprite> UISpriteExpCycle;
  Ref<UINums> UINumsRank;
  Ref<Grid> MoreRoot;  // buttons that are seldom needed; the button "more" shows them
  Ref<Grid> TopRow;    // a row of buttons; on the sea map, it is only shown together with MoreRoot
  Ref<UIAceMissionBoard> UIAceMissionRoot;
  Ref<UIMissionStoryBoard> UIMissionStoryRoot;
  Ref<UIPromotionBtn> UIBtnMap, UIBtnSevenDays;
  // Buttons that have to know which tribe is shown, for example to show its VIP level
  std::vector<Ref<UIPromotionBtn>> TribeBtnList;
  std::vector<Ref<SceneObject>> OwnTribeObjList;     // hidden while the player visits another tribe
  std::vector<Ref<TweenPosition>> RootTweenPosList;  // the groups of widgets, each of which slides out to one side
  Template<SceneObject> PrefabEffectHighlight, PrefabBtnDevelop;

  Common::GameState m_cur_game_state;
  int m_last_battle_point = 0;
  std::optional<int> m_shown_return_diamonds;
  bool m_cur_visible = true;
  bool m_is_curtain_closed = false;
  // How many things hide this display now, for example the layers behind open panels (UIBaseMask)
  int m_cover_count = 0;
  bool m_has_folded_corner_menu = false;
  Ref<EffectBase> m_effect_highlight;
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
