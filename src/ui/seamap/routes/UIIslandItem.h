#pragma once

#include "model/base/PayWith.h"
#include "model/tasks/IslandInst.h"
#include "net/protocol/PendingRequest.h"
#include "platform/ui/Countdown.h"
#include "ui/seamap/map/UITaskDrag.h"

// A picture on the map that can be tapped.
class UISeaStuff : public Component {
 public:
  Ref<Sprite> UISpriteIcon;
  Ref<Button> UIBtnClick;

  FIELDS(UISeaStuff, UISpriteIcon, UIBtnClick)
};

// The name plate of an island on the map, with a grade and a portrait.
class UIRootBoxTitle : public Component {
 public:
  Event<> OnCountdownFinish;

  void Create(const std::string& title, const std::string& sprite_name, int grade, bool is_enemy);
  void SetStars(int cur_stars);
  // Starts a countdown of this number of seconds. Shows the title followed by the time that is left.
  void UpdateCountdown(const std::string& title, float seconds);

  Ref<Button> UIBtnIcon;

 private:
  Ref<Sprite> UISpriteBG, UISpriteGradeBG, UISpriteIcon;
  Ref<Label> UILabelTitle, UILabelGrade, UILabelTime;
  std::vector<Ref<Sprite>> UISpriteStarList;

  Countdown m_countdown;

  FIELDS(UIRootBoxTitle, UISpriteBG, UISpriteGradeBG, UILabelTitle, UILabelGrade)
  OPTIONAL_FIELDS(UIRootBoxTitle, UIBtnIcon, UISpriteIcon, UISpriteStarList, UILabelTime)
};

// The animation on an island that pays tribute to the player: mining for money, or logging for wood.
class UIMapIslandIcon : public Component {
 public:
  void Create(const IslandInst& island);

 private:
  Ref<SpriteAnimation> UIAnimationIcon;

  FIELDS(UIMapIslandIcon, UIAnimationIcon)
};

// The small panel beside an island. Shows the tribute that the island pays in an hour.
class UIPopIslandInfo : public Component {
 public:
  void Create(const IslandInst& island);

 private:
  void OnClickClose() { Object().Destroy(); }

  Ref<Label> UILabelTribute, UILabelGrade;
  Ref<Sprite> UISpriteProductIcon;

  FIELDS(UIPopIslandInfo, UILabelTribute, UILabelGrade, UISpriteProductIcon)
  OPERATIONS(UIPopIslandInfo, OnClickClose)
};

// An island that a boat has discovered. It pays a tribute to the player, unless somebody else holds it.
class UIIslandItem : public MapObject {
 public:
  void Create(IslandInst& island);
  void OnClickIsland();
  void ShowPopInfo();
  // Asks the server for a different opponent. With IfTooEarly::PayDiamonds, the player pays to skip the waiting time.
  void RefreshPKTribe(IfTooEarly if_too_early);

  IslandInst* MyInst() const { return m_island_inst; }

  Ref<UISeaStuff> MySeaStuff;

 private:
  bool IsHeld() const;  // whether a tribe other than the player's holds the island
  void UpdateStatus();
  Routine ShowSearchUntilAnswered();  // an effect while the server looks for a different opponent

  Ref<UIMapIslandIcon> m_map_island_icon;
  Ref<UIRootBoxTitle> m_box_title;
  Ref<SceneObject> EffectWaiting;

  RecordPtr<IslandInst> m_island_inst;
  PendingRequest m_search;

  FIELDS(UIIslandItem, MySeaStuff, m_map_island_icon, m_box_title, EffectWaiting)
  OPERATIONS(UIIslandItem, OnClickIsland)
};
