#include "app/scenes/Init.h"

#include <unistd.h>

#include "platform/base/Texts.h"
#include "platform/device/Device.h"
#include "platform/device/Kits.h"
#include "platform/scene/Engine.h"

COMPONENT(Init)

// Sets up the advertising service and the language, and goes on to the login.
void Init::Start() {
  mainThreadId = gettid();
  Log::WritePlain(LogLevel::Error, "mainThreadId:" + std::to_string(mainThreadId));
  Engine::FrameRate = 30;
  RewardedVideo& video = *Kits::Current().Video;
  video.SetDebugLog(Device::Kind() == DeviceKind::DeveloperTool);
  video.Initialise(AdvertisingId, AdvertisingKey);
  Texts::SetLanguage("Chinese");
  Engine::LoadScene("Login");
}

void Init::ExitGame() { Engine::Quit(); }
