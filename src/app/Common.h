#pragma once

#include <map>
#include <string>
#include <vector>

#include "app/CommonTexts.h"
#include "app/Singleton.h"
#include "data/ProductStack.h"
#include "net/protocol/messages/TribeRankInfo.h"
#include "platform/base/Enum.h"
#include "platform/base/Event.h"
#include "platform/scene/Template.h"

class Button;
class ConfirmDlg;
class EffectBase;
class FightSkill;
class GameBehaviour;
class InputDlg;
struct InputForm;
class SoundClip;
class UIBaseMask;
class UIFloatUpText;
class UIFogBoard;
class UIGodDialog;
class UIHelpIndicator;
class UIHelpTips;
class UILoginBoardcast;
struct TribeRankType;
class UIPriceItem;
struct Anchor;
struct AvatarType;
struct SkillData;

ENUM(MapType, None, Task, Boat, Island)

// How the guide hand points at a button.
struct PointerView {
  bool PointLeft = true;
  Vec3 Offset = {};
  bool Mask = false;  // nothing but the button can be touched
};

// What every part of the game shares: the state of the game, the layer for overlays and the overlays that exist once,
// and the texts for numbers, times and levels.
class Common : public Singleton<Common>, public CommonTexts {
 public:
  ENUM(GameState, None, Home, Battle, Map, Loading)

  static inline Event<> OnGameStateChanged;
  GameState CurGameState() const { return m_cur_game_state; }
  void SetCurGameState(GameState state);  // changes the music, too

  // Settings, on the template Root/Common
  bool EnablePayment = true;
  bool AutoPilot = false;  // for development: dialogs, results and guides go on by themselves
  std::vector<int> NewAvatarIDs;
  float MoveSpeedRate = 1;
  float ModelScaleBuilding = 1, ModelScaleAvatar = 1, ModelScaleAvatarSkeleton = 40, ModelScaleHero = 1;
  std::string SceneHome = "home", SceneBattle = "battle", SceneBattleHero = "battle_hero", SceneCreateRole = "prepare";
  float HeroDangerRate = 0.35f;  // of a hero's hit points

  std::string AudioOnClick, AudioOnUseMoney, AudioOnGoToBattle;
  Template<SceneObject> PrefabEffectDeathOnly, PrefabEffectFlyingSoul, PrefabEffectFloatDamage,
      PrefabEffectFloatDamageBig;

  // A purchase with real money is under way.
  bool IsStorePaying = false;
  bool IsStoryPlay = false;
  // A guiding hand lets only its own button through; a story tip holds the world still.
  static inline bool IsPointerCovering = false, IsStoryTipShown = false;
  int TalkCount = 0;  // speech bubbles on the screen

  // What the sea map shows when it is next opened.
  MapType CurMapType;
  int CurMapTargetID = 0;
  bool ChildboardAutoOpen = false;
  void SetCurMapType(MapType map_type, int target_id, bool auto_open);

  // The rank lists that last came, by TribeRankType, and when the panels last asked for them.
  std::map<int, std::vector<TribeRankInfo>> TribeRankInfos;
  double LastUpdateRankTimeOA = 0;
  void UpdateTribeRankInfos(TribeRankType rtype, const std::vector<TribeRankInfo>& ranks);

  // Asks the server for the tribe's buildings of that kind.
  static void RefreshBuildingDataFromNetwork(int tribe_inst_id, int building_proto_id);

  bool EnablePaymentState() const;
  static bool IsMobileDevice();
  static std::string ChannelID() { return "0"; }
  static bool IsChannelVersion() { return !ChannelID().empty() && ChannelID() != "0" && ChannelID() != "999999"; }
  static void QuitApplication();

  // The tribe on the screen is the player's own.
  static bool CheckCurrentMyTribe();
  // Reads the static tables, once a run.
  static int InitialLocalData();

  static float ScreenHeight();  // in UI units
  static float ScreenScaleRate();
  static bool IsPad();
  static float RootScale();  // from places of the scene's world to places of the scene

  int GetNewBehaviourID() { return ++m_behaviour_count; }
  int GetNewAvatarID() { return ++m_avatar_count; }

  // Where overlays, dialogs and panels are created: the layer of the present scene. Null without one.
  SceneObject* UILayer() const;

  // At the volume and pitch that the player has set.
  static void PlaySound(std::string_view name, float volume = 1, float pitch = 1);
  static void PlaySound(const SoundClip& clip, float volume = 1, float pitch = 1);

  // The mask behind a panel, shared by all that ask for it. A touch of the dark one closes them.
  static UIBaseMask* ShowMask(SceneObject& owner, bool transparent = false);
  static void CloseMask(SceneObject& owner);
  static UIBaseMask* CurMaskUI() { return m_cur_mask_ui.Get(); }
  static UIBaseMask* ShowMaskDialog(SceneObject& owner);  // null while there is one
  static void CloseMaskDialog();

  // One question at a time: a new one closes the one before. Without the first text for "no" it has one button.
  static ConfirmDlg* CreateConfirmDialog(const std::string& title, const std::string& tips, const std::string& btn_text,
                                         const ProductStacks& products = {});
  static ConfirmDlg* CreateConfirmDialog(const std::string& title, const std::string& tips,
                                         const std::string& icon_name, const std::string& yes_text,
                                         const std::string& no_text, const ProductStacks& products = {});
  // For a trade: with what the player gets for it.
  static ConfirmDlg* CreateConfirmDialog(const std::string& title, const std::string& tips, const std::string& yes_text,
                                         const std::string& no_text, const ProductStacks& products,
                                         const ProductStacks& rewards);
  static void CloseConfirmDialog();
  // Asks for a text of a length within the limits, each time anew. Random names can be had for a tribe.
  static InputDlg* CreateInputDialog(const InputForm& form);

  // Copies of templates; null without template or parent.
  static SceneObject* CreateObjectAtPos(const SceneObject* prefab, SceneObject* parent, const Vec3& pos, bool is_local);
  static SceneObject* CreateMeshObject(const SceneObject* prefab, SceneObject* parent);                   // of a model
  static std::vector<UIPriceItem*> GetItemsByProducts(const ProductStacks& products, SceneObject* root);  // a chip each
  // From a place of the scene to where it is seen, counted from the middle of the screen.
  static Vec2 ConvertWorldToScreen(Vec2 place);

  // A name with a signed amount that floats away from the parent's origin, moved by delta. Green, unless it is told.
  static UIFloatUpText* CreateFloatUpText(SceneObject* parent, const Vec3& delta, const std::string& name, float count);
  static UIFloatUpText* CreateFloatUpText(SceneObject* parent, const Vec3& delta, const Color& color,
                                          const std::string& name, float count);
  static void CreateFloatUpText(float delay, SceneObject* parent, const Vec3& delta, const std::string& name,
                                float count);
  static UIFloatUpText* CreateFloatDownText(SceneObject* parent, const Vec3& delta, const Color& color,
                                            const std::string& name, float count);
  // Below the root. Those that are about the same parent, if any, make room for it.
  static UIFloatUpText* CreateFloatUpTextBig(GameBehaviour* parent, SceneObject* root, const Vec3& delta,
                                             const Color& color, const std::string& name, float count);

  // An icon that flies from a place of the scene (SceneObject::WorldPosition) to a part of the display.
  static EffectBase* CreateFlyingEffectWoods(float duration, const Vec3& start_pos, const SceneObject* target_ui_obj);
  static EffectBase* CreateFlyingEffectMoney(float duration, const Vec3& start_pos, const SceneObject* target_ui_obj);
  static EffectBase* CreateFlyingEffectDiamond(float duration, const Vec3& start_pos, const SceneObject* target_ui_obj);
  static EffectBase* CreateFlyingEffectExp(float duration, const Vec3& start_pos, const SceneObject* target_ui_obj);

  // Gives the shake that runs: a new one only where there was none. Destroying it ends it.
  static SceneObject* CreateCameraShake();
  static SceneObject* CreateCameraShake(const SceneObject* prefab, SceneObject* root);

  static void ShowPopFullScreenTips(FightSkill& skill);
  static void ClosePopFullScreenTips(const FightSkill& skill);

  // A speech bubble, one at a time. The pivot is its corner at the target.
  static SceneObject* ShowWordsTips(SceneObject* target, const std::string& words, Anchor pivot, bool show_mask);
  static void CloseWordsTips();

  // The guiding hand, one at a time: at something in the world, or at a button. With the mask nothing else can be
  // touched. A tribe above grade 10 is shown no button, unless the player has asked for the way.
  static void ShowIndicator(SceneObject* target);
  static UIHelpIndicator* ShowUIPointer(Button* button, const PointerView& view);
  static void ShowUIPointerDelay(Button* button, float delay, const PointerView& view);
  static void CloseUIPointer();
  static UIHelpIndicator* CurIndicator();
  // Hands that show a movement.
  static SceneObject* ShowPointerMove(SceneObject* parent, bool is_back);
  static SceneObject* ShowDragIndicator(SceneObject* parent, const Vec3& from_pos, const Vec3& target_pos);
  static void ClearDragIndicator();
  // What the story wants of the player; with a duration of 0 until it is closed.
  static UIHelpTips* ShowUIHelpTips(const std::string& tips, float duration);
  // Finishes the dialogue on the screen, and begins this one.
  static UIGodDialog* ShowGodDialog(int dialog_id);

  // Leads a new tribe into its first battle.
  static void BeginFirstBattle();
  // A skill under its owner, from the folder of that kind of owner. Null without a template.
  static FightSkill* CreateSkillObj(GameBehaviour& owner, AvatarType atype, const SkillData& row, FightSkill* parent);

  static UILoginBoardcast* ShowLoaginBoardcast(bool in_game);

  // The curtain, under this root from now on: covered at once, or clear.
  UIFogBoard* ShowFogBoard(SceneObject* fog_root, bool fill_window);
  UIFogBoard* FogBoard() const { return m_fog_board.Get(); }

 private:
  void Created() override;
  void Step(float seconds) override;  // listens to the Back key

  GameState m_cur_game_state = GameState::Loading;
  int m_behaviour_count = 500'000'000;
  int m_avatar_count = 700'000'000;

  Template<UIFogBoard> PrefabFogBoard;

  static inline Ref<UIBaseMask> m_cur_mask_ui, m_trans_mask_ui, m_cur_mask_dialog;
  Ref<UIFogBoard> m_fog_board;

  FIELDS(Common, EnablePayment, AutoPilot, NewAvatarIDs, MoveSpeedRate, ModelScaleBuilding, ModelScaleAvatar,
         ModelScaleAvatarSkeleton, ModelScaleHero, SceneHome, SceneBattle, SceneBattleHero, SceneCreateRole,
         HeroDangerRate, AudioOnClick, AudioOnUseMoney, AudioOnGoToBattle, PrefabEffectDeathOnly,
         PrefabEffectFlyingSoul, PrefabEffectFloatDamage, PrefabEffectFloatDamageBig, PrefabFogBoard)
};
