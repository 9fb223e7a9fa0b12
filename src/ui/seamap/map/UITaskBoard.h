#pragma once

#include <map>
#include <optional>
#include <vector>

#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"

class ActivityInst;
class BoxInst;
class CombatInst;
class IslandInst;
class PlayerInst;
class TaskInst;
class UIAvatarActivityBossTask;
class UIBoat;
class UIBoatRootItem;
class UIBoatTransport;
class UIChildTaskBoard;
class UIFalseBoat;
class UIFogBoard;
class UIGameBehavier;
class UIIslandItem;
class UIRootBoxItem;
class UITaskDrag;
class UITaskIconBase;
class UITaskItem;
struct TaskData;
struct TaskType;

// The sea map: the player's tasks, islands and boats under the fog, and the ways from them to panels and battles. The
// home scene has one, which is hidden while the strip is shown.
class UITaskBoard : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Ref<UITaskBoard> Instance;

  static inline Event<UITaskBoard&> OnTaskBoardOpened, OnTaskBoardClosed;
  static inline Event<UITaskBoard&, bool /*boat_mode*/> OnTaskBoardChangeMode;

  void InitialTaskList();  // builds it anew
  void ShowTaskList();     // opens it, at what Common::SetCurMapType has asked for
  void CloseUI();
  bool IsOpened() const { return m_is_opened; }

  // What stands on it (UITaskBoard.cpp)
  UITaskItem* FindTaskItem(int task_id) const;
  UITaskItem* FindTaskItemByEnermyID(TaskType task_type, int target_id) const;
  UITaskItem* GetNextChildTask(const TaskInst& task) const;  // of an exploration
  UIIslandItem* FindIslandItem(int island_inst_id) const;
  const std::map<int, Ref<UIIslandItem>>& CurIslandItems() const { return m_island_items; }
  const std::vector<Ref<UIBoat>>& BoatList() const { return m_boat_list; }
  UIBoat* FindBoat(int task_id) const;
  UIBoatRootItem* FindBoatRootByPosition(int task_id, int position) const;
  std::vector<UIRootBoxItem*> GetBoxItems(int task_inst_id, int position) const;
  // Where the templates put a task, a point of its route and the island beside that point.
  static std::optional<Vec2> PlaceOfTask(int task_id);
  static std::optional<Vec2> PlaceOfRoot(int task_id, int position);
  static std::optional<Vec2> PlaceOfIsland(int task_id, int position);

  // Asks the server anew for the player's tasks below that one.
  static void RefreshInstDataByParent(int parent_id);

  UITaskIconBase* CreateTaskIcon(UITaskItem& item) const;
  UIBoat* CreateBoat(TaskInst& task);  // or the one that it has
  void RemoveBoat(UIBoat& boat);
  UIBoatTransport* CreateBoatTransport(TaskInst& port);
  UIFalseBoat* CreateFalseBoat() const;

  // Fog, camera and marks (UITaskBoardView.cpp)
  void ImmediatelyClearFog(Vec2 place);
  void ClearFogsByParent(int parent_id);  // around each of its children
  void UpdateMapBoard();                  // lets the camera reach what is opened
  UIFogBoard* CurFogBoard() const { return m_fog_board.Get(); }
  UIFogBoard* LayFogBoard();  // as a curtain over what is seen
  void LiftFogBoard();        // at once
  void MoveCameraTo(Vec2 place);
  void TryMoveCameraTo(Vec2 place, bool move_immediate);
  void MoveCameraToTask(bool move_immediate, UITaskItem* target);
  void MoveCameraToIsland(bool move_immediate, int island_inst_id, bool point);
  void TryPointNextChildTask(const TaskInst& task);
  SceneObject* CreatePointEffect(UITaskItem& item);
  void CreateWinEffect(const SceneObject& target) const;

  // Taps, panels and battles (UITaskBoardActions.cpp)
  void OnClickChildIcon(UITaskIconBase& icon, int child_id);
  static UIChildTaskBoard* CurChildboard();
  static void ShowPortEvent(TaskInst& task);
  static void ShowActivityInfo(TaskInst& task);
  static void LeadToIsland(int island_inst_id);  // from the strip, too
  void ClearAllInfo();
  // Introduces a boss that the last battle has roused, if any, in place of the panel.
  static UIAvatarActivityBossTask* CheckActivityBossTask(UIGameBehavier& current_panel);
  void OnBeginTaskBattle(const TaskData& row);
  void OnBeginBoxBattle(const BoxInst& box);
  void OnBeginIslandBattle(const IslandInst& island);
  void OnBeginActivityBattle(const ActivityInst& activity, PlayerInst& player);
  void OnBeginReplay(CombatInst& combat);
  void OnClickVisitTribe(int tribe_inst_id, IslandInst* island);
  void OnClickBackToHome();

  Ref<SceneObject> TaskRoot;
  Ref<UITaskDrag> DragMapControler;

 private:
  void Created() override;

  void OnGetTaskInstData(TaskInst& task);
  void OnExplorationOver(TaskInst& task);
  void RemoveTaskItem(int task_id);
  void CreateTaskItem(TaskInst& task);
  void UpdateRootsByTask(const TaskData& row);
  void UpdateBoxInstsByTask(TaskInst& task);
  void CreateBoxItem(BoxInst& box);
  void CreateIslandItem(IslandInst& island);

  void UpdateFogByAllTaskItems();
  void ClearFogByItem(const UITaskItem& item);
  void ClearFogAroundLargeIsle(Vec2 place);
  void ClearFogByRoute(int task_id);
  int TaskToFocus() const;
  void FocusOn(const TaskData& row);
  void PointAtNextLevel(const TaskInst& won);
  void CreatePointEffectArrow(UITaskItem& item);

  void OpenPanel(TaskInst& task, int child_id);
  void LeaveForBattle();

  Ref<UIFogBoard> m_fog_board;
  Ref<SceneObject> HomeMarker, SideMenu;
  Template<UITaskIconBase> PrefabBossTaskIcon, PrefabPortIcon, PrefabExplorerPortIcon;
  Template<UIBoat> PrefabBoat;
  Template<UIBoatTransport> PrefabBoatTransport;
  Template<UIFalseBoat> PrefabFalseBoat;
  Template<UIRootBoxItem> PrefabRootBox;
  Template<SceneObject> PrefabEffectPoint, PrefabEffectArrow, PrefabEffectArrowLevel, PrefabEffectWin;

  bool m_is_opened = false, m_is_built = false, m_has_shown_fireworks = false;
  std::map<int, Ref<UITaskItem>> m_task_items;               // by row
  std::map<int, Ref<UIIslandItem>> m_island_items;           // by record
  std::map<int, std::vector<Ref<UIBoatRootItem>>> m_routes;  // by row
  std::map<int, Ref<UIRootBoxItem>> m_box_items;
  std::vector<Ref<UIBoat>> m_boat_list;
  Ref<SceneObject> m_map_pointer, m_level_pointer, m_chapter_arrow, m_hard_chapter_arrow;

  FIELDS(UITaskBoard, TaskRoot, DragMapControler, m_fog_board, HomeMarker, SideMenu, PrefabBossTaskIcon, PrefabPortIcon,
         PrefabExplorerPortIcon, PrefabBoat, PrefabBoatTransport, PrefabFalseBoat, PrefabRootBox, PrefabEffectPoint,
         PrefabEffectArrow, PrefabEffectArrowLevel, PrefabEffectWin)
};

// For all that stands on the map or is opened from it.
inline UITaskBoard& TaskBoard() { return *UITaskBoard::Instance; }
