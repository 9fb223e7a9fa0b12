#pragma once

#include <string>

// The road from one scene of the game to another: the curtain closes, then the scene "loading" fetches a tribe, if one
// is asked for, and loads the other scene.
class SceneChange {
 public:
  static void LoadScene(const std::string& name, int get_tribe_inst_id = 0);

  static const std::string& LoadingSceneName() { return m_loading_scene_name; }
  static int GetTribeInstID() { return m_get_tribe_inst_id; }

 protected:
  static inline std::string m_loading_scene_name = "home";
  static inline int m_get_tribe_inst_id = 0;
};
