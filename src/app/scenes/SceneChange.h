#pragma once

#include <string>

#include "platform/scene/Ref.h"

class UIFogBoard;

// The road from one scene of the game to another: the curtain closes, and the scene "loading" fetches a tribe, if one
// is asked for, and loads the other scene. Those who have to wait for something else, too, close the curtain first and
// ask for the scene later.
class SceneChange {
 public:
  static void LoadScene(const std::string& name, int get_tribe_inst_id = 0);

  // Once closed, the curtain says what it waits for.
  static void StartFogFill(const std::string& waits_for = "");
  // Loads it now, or as soon as the curtain has closed.
  static void LoadWhenClosed(const std::string& name, int get_tribe_inst_id = 0);

  // Gives up what has not happened yet.
  static void Forget();
  static void OpenCurtain();  // and gives up, too

  static const std::string& LoadingSceneName() { return m_loading_scene_name; }
  static int GetTribeInstID() { return m_get_tribe_inst_id; }

 private:
  static void OnFogFinish();

  static inline Ref<UIFogBoard> m_fog_board;  // that was last closed
  static inline std::string m_waits_for;
  static inline std::string m_loading_scene_name;
  static inline int m_get_tribe_inst_id = 0;
  static inline bool m_wait_fog_finish = false;  // the curtain is closing
  static inline bool m_wait_load_scene = false;
};
