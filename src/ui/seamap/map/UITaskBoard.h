#pragma once

#include <functional>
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

// How the camera gets to a place of the sea map.
enum class CameraMove { Glide, Jump };

// The sea map, with the player's tasks, islands and boats. It is hidden while the village is shown.
class UITaskBoard : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Ref<UITaskBoard> Instance;

  static inline Event<UITaskBoard&> OnTaskBoardOpened, OnTaskBoardClosed;
  // Raised when the map opens. If boat_mode is true, the button that leads back to the village disappears.
  static inline Event<UITaskBoard&, bool /*boat_mode*/> OnTaskBoardChangeMode;

  void InitialTaskList();  // creates everything on the map again, from the player's records
  void ShowTaskList();     // opens the map at the place that Common::SetCurMapType has set, or else at the next level
  void CloseUI();
  bool IsOpened() const { return m_is_opened; }

  // Things on the map (UITaskBoard.cpp)
  UITaskItem* FindTaskItem(int task_id) const;
  UITaskItem* FindTaskItemByEnermyID(TaskType task_type, int target_id) const;
  // Returns the icon of the next level to win on the island `task`, or null if there is none.
  UITaskItem* GetNextChildTask(const TaskInst& task) const;
  UIIslandItem* FindIslandItem(int island_inst_id) const;
  const std::map<int, Ref<UIIslandItem>>& CurIslandItems() const { return m_island_items; }
  const std::vector<Ref<UIBoat>>& BoatList() const { return m_boat_list; }
  UIBoat* FindBoat(int task_id) const;
  UIBoatRootItem* FindBoatRootByPosition(int task_id, int position) const;
  std::vector<UIRootBoxItem*> GetBoxItems(int task_inst_id, int position) const;
  // These three functions return where something lies on the map. Each point on the route of a task has a number, which
  // is called `position` here.
  static std::optional<Vec2> PlaceOfTask(int task_id);
  static std::optional<Vec2> PlaceOfRoot(int task_id, int position);    // a point on the task's route
  static std::optional<Vec2> PlaceOfIsland(int task_id, int position);  // the place for an island beside the route

  // Requests the player's records of all tasks below parent_id again.
  static void RefreshInstDataByParent(int parent_id);

  UITaskIconBase* CreateTaskIcon(UITaskItem& item) const;
  UIBoat* CreateBoat(TaskInst& task);  // returns the existing boat if the task has one
  void RemoveBoat(UIBoat& boat);
  UIBoatTransport* CreateBoatTransport(TaskInst& port);
  UIFalseBoat* CreateFalseBoat() const;

  // Fog, camera, arrows and fireworks (UITaskBoardView.cpp)
  void ImmediatelyClearFog(Vec2 place);
  void ClearFogsByParent(int parent_id);  // clears the fog around all tasks whose ParentID is parent_id
  void UpdateMapBoard();                  // lets the player scroll to all places without fog
  UIFogBoard* CurFogBoard() const { return m_fog_board.Get(); }
  // Prepares the fog to cover the screen like a curtain. The caller has to start the animation of the returned fog.
  UIFogBoard* PutUpCurtain();
  void LiftFogBoard();  // removes this curtain at once, without an animation
  void MoveCameraTo(Vec2 place);
  void TryMoveCameraTo(Vec2 place, CameraMove move);
  void MoveCameraToTask(CameraMove move, UITaskItem* target);
  void MoveCameraToIsland(CameraMove move, int island_inst_id);
  void PointAtIsland(int island_inst_id);  // shows the island, and the guide hand points at it
  void TryPointNextChildTask(const TaskInst& task);
  SceneObject* CreatePointEffect(UITaskItem& item);
  void CreateWinEffect(const SceneObject& target) const;

  // Taps, panels and battles (UITaskBoardActions.cpp)
  void OnClickChildIcon(UITaskIconBase& icon, int child_id);
  static UIChildTaskBoard* CurChildboard();
  static void ShowPortEvent(TaskInst& task);
  static void ShowActivityInfo(TaskInst& task);
  static void LeadToIsland(int island_inst_id);  // opens the map if necessary, and does what a tap on the island does
  void ClearAllInfo();
  // If a new hunt has begun, opens and returns a panel that introduces its boss. Hides current_panel meanwhile.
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
  void CreateRoute(const TaskData& row);
  void UpdateBoxes(TaskInst& task);
  void CreateBoxItem(BoxInst& box);
  void CreateIslandItem(IslandInst& island);

  void UpdateFogByAllTaskItems();
  void ClearFogByItem(const UITaskItem& item);
  void ClearFogAroundLargeIsle(Vec2 place);
  void ClearFogByRoute(int task_id);
  int TaskToFocus() const;
  void FocusOn(const TaskData& row);
  void OpenPanelAfterFocus(const TaskData& row, UITaskIconBase& icon);
  void PointAtNextLevel(const TaskInst& won);
  void CreatePointEffectArrow(UITaskItem& item);

  void IntroduceTask(const TaskInst& task, std::function<void()> then);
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
  std::map<int, Ref<UITaskItem>> m_task_items;               // tasks, by the id of their table row
  std::map<int, Ref<UIIslandItem>> m_island_items;           // islands, by the id of their record
  std::map<int, std::vector<Ref<UIBoatRootItem>>> m_routes;  // the points of each route, by the id of the task's row
  std::map<int, Ref<UIRootBoxItem>> m_box_items;             // treasure and pirates, by the id of their record
  std::vector<Ref<UIBoat>> m_boat_list;
  Ref<SceneObject> m_map_pointer, m_level_pointer, m_chapter_arrow, m_hard_chapter_arrow;

  FIELDS(UITaskBoard, TaskRoot, DragMapControler, m_fog_board, HomeMarker, SideMenu, PrefabBossTaskIcon, PrefabPortIcon,
         PrefabExplorerPortIcon, PrefabBoat, PrefabBoatTransport, PrefabFalseBoat, PrefabRootBox, PrefabEffectPoint,
         PrefabEffectArrow, PrefabEffectArrowLevel, PrefabEffectWin)
};

// Returns the sea map. Callers that can run in a scene without a map have to check UITaskBoard::Instance first.
inline UITaskBoard& TaskBoard() { return *UITaskBoard::Instance; }
