#pragma once

#include <string>

#include "app/Singleton.h"

// The first thing that runs, on the scene "startup": prepares the program and goes on to the login.
class Init : public Singleton<Init> {
 public:
  static inline int mainThreadId = 0;

  void ExitGame();

 private:
  void Created() override { Register(); }
  void Start() override;

  // The operator's account with the advertising service
  std::string AdvertisingId, AdvertisingKey;

  FIELDS(Init, AdvertisingId, AdvertisingKey)
  OPERATIONS(Init, ExitGame)
};
