#pragma once

#include <string>

#include "platform/scene/Ref.h"

class UIFogBoard;

// Changes from one scene of the game to another. Usually, LoadScene does all of it.
//
// If a reply of the server decides whether the scene changes:
// - StartFogFill closes the curtain, which is fog that covers the screen, while the request is sent.
// - After the reply, LoadWhenClosed changes the scene, or OpenCurtain shows the current one again.
class SceneChange {
 public:
  static void LoadScene(const std::string& name, int tribe_to_request = 0);

  // Closes the curtain. The text tells the player what the game is waiting for.
  static void StartFogFill(const std::string& text_while_waiting = "");
  // Loads the scene when the curtain has closed, or at once if no curtain is closing.
  static void LoadWhenClosed(const std::string& name, int tribe_to_request = 0);

  static void Forget();       // cancels a change of scene that has not happened yet
  static void OpenCurtain();  // cancels the change of scene, and opens the curtain again

  static const std::string& LoadingSceneName() { return m_next_scene; }
  static int GetTribeInstID() { return m_tribe_to_request; }

 private:
  static void OnFogFinish();

  static inline Ref<UIFogBoard> m_curtain;  // the fog that covers the screen before the scene changes
  static inline std::string m_text_while_waiting;
  static inline std::string m_next_scene;
  static inline int m_tribe_to_request = 0;
  static inline bool m_is_curtain_closing = false;
  static inline bool m_loads_when_closed = false;  // the next scene loads as soon as the curtain has closed
};
