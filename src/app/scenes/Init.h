#pragma once

#include <string>

#include "app/Singleton.h"

// Runs the first scene, "startup": sets up the program and loads the login scene.
class Init : public Singleton<Init> {
 public:
  static inline int mainThreadId = 0;

  void ExitGame();

 private:
  void Created() override { RegisterOrDestroy(); }
  void Start() override;

  // Identify this game at the advertising service.
  std::string AdvertisingId, AdvertisingKey;

  FIELDS(Init, AdvertisingId, AdvertisingKey)
  OPERATIONS(Init, ExitGame)
};
