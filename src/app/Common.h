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

// The curtain is the fog that hides the change from one scene to another. An open curtain is invisible.
enum class Curtain { Open, Closed };

// How the guide hand points at a button.
struct PointerView {
  bool PointLeft = true;
  Vec3 Offset = {};
  bool Mask = false;  // true: the player can touch nothing but the button
};

// Services for all screens, such as sounds, dialogs, floating texts and the guide hand.
class Common : public Singleton<Common>, public CommonTexts {
 public:
  ENUM(GameState, None, Home, Battle, Map, Loading)

  static inline Event<> OnGameStateChanged;
  GameState CurGameState() const { return m_cur_game_state; }
  void SetCurGameState(GameState state);  // if it has changed, also restarts the music of the scene

  // Default settings. The file content/Bundles/Root/Common.xml can set other values.
  bool EnablePayment = true;
  // For development: the game plays itself. For example, it taps the buttons that the guide hand points at, and wins
  // battles.
  bool AutoPilot = false;
  std::vector<int> NewAvatarIDs;
  float MoveSpeedRate = 1;
  float ModelScaleBuilding = 1, ModelScaleAvatar = 1, ModelScaleAvatarSkeleton = 40, ModelScaleHero = 1;
  std::string SceneHome = "home", SceneBattle = "battle", SceneBattleHero = "battle_hero", SceneCreateRole = "prepare";
  float HeroDangerRate = 0.35f;  // a hero with less than this part of his hit points is in danger

  std::string AudioOnClick, AudioOnUseMoney, AudioOnGoToBattle;
  Template<SceneObject> PrefabEffectDeathOnly, PrefabEffectFlyingSoul, PrefabEffectFloatDamage,
      PrefabEffectFloatDamageBig;

  bool IsStorePaying = false;                    // a purchase with real money is under way
  bool IsStoryPlay = false;                      // the opening story is shown
  static inline bool IsPointerCovering = false;  // the guide hand lets the player press only the button it points at
  static inline bool IsStoryTipShown = false;    // a story tip is on the screen; the player cannot scroll the world
  int TalkCount = 0;                             // the number of speech bubbles of all avatars, including hidden ones

  // The place that the sea map shows when it opens next. If the place is a level of a chapter, ChildboardAutoOpen also
  // opens the panel of the chapter.
  MapType CurMapType;
  int CurMapTargetID = 0;
  bool ChildboardAutoOpen = false;
  void SetCurMapType(MapType map_type, int target_id = 0, bool auto_open = false);

  // The latest rank list of each TribeRankType
  std::map<int, std::vector<TribeRankInfo>> TribeRankInfos;
  double LastUpdateRankTimeOA = 0;  // days from 30 December 1899 to the last update; 0 makes panels request new lists
  void UpdateTribeRankInfos(TribeRankType rtype, const std::vector<TribeRankInfo>& ranks);

  // Requests the records of all buildings of one kind that the tribe has.
  static void RefreshBuildingDataFromNetwork(int tribe_inst_id, int building_proto_id);

  bool EnablePaymentState() const;
  static bool IsMobileDevice();
  // The id of the sales channel for which this version was made. "0" and "999999" stand for none.
  static std::string ChannelID() { return "0"; }
  static bool IsChannelVersion() { return !ChannelID().empty() && ChannelID() != "0" && ChannelID() != "999999"; }
  static void QuitApplication();

  // True if the scene shows the player's own tribe. In a battle, true if that tribe is the attacker.
  static bool CheckCurrentMyTribe();
  static void LoadTablesIfNeeded();  // reads the static tables, unless that is done already

  static float ScreenHeight();     // in UI units
  static float ScreenScaleRate();  // ScreenHeight divided by 768, the height that layouts are made for
  static bool IsPad();
  static float RootScale();  // 1 divided by the scale of the scene's root object (SceneController::Scale)

  int GetNewBehaviourID() { return ++m_behaviour_count; }
  int GetNewAvatarID() { return ++m_avatar_count; }

  // The parent of new overlays, dialogs and panels in the current scene. Null if the scene has no such layer.
  SceneObject* UILayer() const;

  // Plays a sound once. `volume` and `pitch` are multiplied by the volume and the pitch in the player's settings
  // (UserOption).
  static void PlaySound(std::string_view name, float volume = 1, float pitch = 1);
  static void PlaySound(const SoundClip& clip, float volume = 1, float pitch = 1);

  // Puts a mask behind the panel `owner`. Several panels can share the mask. It disappears when CloseMask was called
  // for all of them.
  static UIBaseMask* ShowMask(SceneObject& owner, bool transparent = false);
  static void CloseMask(SceneObject& owner);
  static UIBaseMask* CurMaskUI() { return m_cur_mask_ui.Get(); }
  // Shows a second dark mask, for a dialog above the panels. Returns null if that mask is shown already.
  static UIBaseMask* ShowMaskDialog(SceneObject& owner);
  static void CloseMaskDialog();

  // Opens a dialog with a message or a question, in place of an earlier one.
  static ConfirmDlg* CreateConfirmDialog(const std::string& title, const std::string& tips, const std::string& btn_text,
                                         const ProductStacks& products = {});
  // Opens a dialog with two buttons, or with one if `no_text` is empty.
  static ConfirmDlg* CreateConfirmDialog(const std::string& title, const std::string& tips,
                                         const std::string& icon_name, const std::string& yes_text,
                                         const std::string& no_text, const ProductStacks& products = {});
  // Asks whether the player accepts a trade. Shows what he pays and what he gets.
  static ConfirmDlg* CreateConfirmDialog(const std::string& title, const std::string& tips, const std::string& yes_text,
                                         const std::string& no_text, const ProductStacks& products,
                                         const ProductStacks& rewards);
  static void CloseConfirmDialog();
  static InputDlg* CreateInputDialog(const InputForm& form);  // asks the player for a line of text

  // Copy a template. CreateObjectAtPos sets the scale of the copy to 1. CreateMeshObject, which is for models, keeps
  // the template's scale.
  static SceneObject* CreateObjectAtPos(const SceneObject* prefab, SceneObject* parent, const Vec3& pos, bool is_local);
  static SceneObject* CreateMeshObject(const SceneObject* prefab, SceneObject* parent);
  // Creates a UIPriceItem for each stack, which shows the product and the count.
  static std::vector<UIPriceItem*> GetItemsByProducts(const ProductStacks& products, SceneObject* root);
  // Converts a place of the scene to its place on the screen, in UI units from the middle.
  static Vec2 ConvertWorldToScreen(Vec2 place);

  // Shows a text such as "wood +20", which starts at the parent's origin plus `delta` and floats up, or down with
  // CreateFloatDownText. The text is green, unless a colour is given.
  static UIFloatUpText* CreateFloatUpText(SceneObject* parent, const Vec3& delta, const std::string& name, float count);
  static UIFloatUpText* CreateFloatUpText(SceneObject* parent, const Vec3& delta, const Color& color,
                                          const std::string& name, float count);
  static void CreateFloatUpText(float delay, SceneObject* parent, const Vec3& delta, const std::string& name,
                                float count);
  static UIFloatUpText* CreateFloatDownText(SceneObject* parent, const Vec3& delta, const Color& color,
                                            const std::string& name, float count);
  // Shows a floating text in large letters. Earlier texts about the same figure or building (`parent`) move up to make
  // room.
  static UIFloatUpText* CreateFloatUpTextBig(GameBehaviour* parent, SceneObject* root, const Vec3& delta,
                                             const Color& color, const std::string& name, float count);

  // Show an icon that flies from `start_pos`, in world coordinates, to a widget such as the count of wood.
  static EffectBase* CreateFlyingEffectWoods(float duration, const Vec3& start_pos, const SceneObject* target_ui_obj);
  static EffectBase* CreateFlyingEffectMoney(float duration, const Vec3& start_pos, const SceneObject* target_ui_obj);
  static EffectBase* CreateFlyingEffectDiamond(float duration, const Vec3& start_pos, const SceneObject* target_ui_obj);
  static EffectBase* CreateFlyingEffectExp(float duration, const Vec3& start_pos, const SceneObject* target_ui_obj);

  // Shakes the scene, and returns the object that does so. If the scene shakes already, returns the object of the
  // running shake. Destroy the returned object to end the shake early.
  static SceneObject* CreateCameraShake();
  static SceneObject* CreateCameraShake(const SceneObject* prefab, SceneObject* root);

  static void ShowPopFullScreenTips(FightSkill& skill);
  static void ClosePopFullScreenTips(const FightSkill& skill);

  // Shows a hint in a speech bubble. The pivot is the corner of the bubble that points at the target.
  static SceneObject* ShowWordsTips(SceneObject* target, const std::string& words, Anchor pivot, bool show_mask);
  static void CloseWordsTips();

  // The guide hand points at an object or a button. For tribes above grade 10, it points at buttons only if the player
  // has asked for help.
  static void ShowIndicator(SceneObject* target);
  static UIHelpIndicator* ShowUIPointer(Button* button, const PointerView& view);
  static void ShowUIPointerDelay(Button* button, float delay, const PointerView& view);
  static void CloseUIPointer();
  static UIHelpIndicator* CurIndicator();

  // Shows an arrow in the direction in which the player should walk: forward, or back.
  static SceneObject* ShowPointerMove(SceneObject* parent, bool is_back);
  // Shows a hand that moves from one place to another, to demonstrate how to drag something there.
  static SceneObject* ShowDragIndicator(SceneObject* parent, const Vec3& from_pos, const Vec3& target_pos);
  static void ClearDragIndicator();
  // Shows a line of text at the top of the screen, for `duration` seconds. With 0 it stays until it is closed.
  static UIHelpTips* ShowUIHelpTips(const std::string& tips, float duration);
  static UIGodDialog* ShowGodDialog(int dialog_id);  // starts a dialogue, in place of a running one

  static void BeginFirstBattle();  // the battle that every new tribe starts with
  // Creates a skill for `owner`. `parent` is the skill that it belongs to, or null. The template is in the folder named
  // after `atype`. Returns null if there is no template.
  static FightSkill* CreateSkillObj(GameBehaviour& owner, AvatarType atype, const SkillData& row, FightSkill* parent);

  // Shows the announcements of the game server, or with `in_game` false those of the login server.
  static UILoginBoardcast* ShowLoaginBoardcast(bool in_game);

  // Shows the curtain, which is the fog that hides the change from one scene to another.
  UIFogBoard* ShowFogBoard(SceneObject* fog_root, Curtain curtain);
  UIFogBoard* FogBoard() const { return m_curtain.Get(); }

 private:
  void Created() override;
  void Step(float seconds) override;  // handles the Back key

  GameState m_cur_game_state = GameState::Loading;
  int m_behaviour_count = 500'000'000;
  int m_avatar_count = 700'000'000;

  Template<UIFogBoard> PrefabFogBoard;

  static inline Ref<UIBaseMask> m_cur_mask_ui, m_trans_mask_ui, m_cur_mask_dialog;
  Ref<UIFogBoard> m_curtain;

  FIELDS(Common, EnablePayment, AutoPilot, NewAvatarIDs, MoveSpeedRate, ModelScaleBuilding, ModelScaleAvatar,
         ModelScaleAvatarSkeleton, ModelScaleHero, SceneHome, SceneBattle, SceneBattleHero, SceneCreateRole,
         HeroDangerRate, AudioOnClick, AudioOnUseMoney, AudioOnGoToBattle, PrefabEffectDeathOnly,
         PrefabEffectFlyingSoul, PrefabEffectFloatDamage, PrefabEffectFloatDamageBig, PrefabFogBoard)
};
