/*
 * Replaces the game service of the device with a fake and checks which warning the game shows
 * after the login reply. WarningOn installs the fake and the known id first, then loads a scene
 * and delivers the reply, since the comparison of the two ids needs both in place. The fake
 * answers within the call, so one frame brings the warning up.
 */
#include <memory>

#include "model/account/AccountInfo.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/device/Device.h"
#include "platform/device/Kits.h"
#include "tests/support/EndRun.h"
#include "tests/support/Play.h"

namespace {

struct FakeService : GameService {
  void SignIn(std::function<void(bool success)> answer) override { answer(IsReady); }
  std::string PlayerId() override { return "G:1"; }
  void LoadFriends(std::function<void(const std::vector<std::string>& names)> answer) override { answer({"Bert"}); }
  bool IsReady = true;
};

class SignIn : public Play {
 protected:
  // The run ends while the fake is still installed; the former service returns afterwards.
  ~SignIn() override {
    EndRun();
    Kits::Current().Players = std::move(m_before);
  }

  // Starts the game on this kind of device, for an account with this id at the sign-in service. Returns the warning on
  // the screen.
  std::string WarningOn(DeviceKind kind, const std::string& known_id, bool is_ready = true) {
    Device::SetKind(kind);
    auto service = std::make_unique<FakeService>();
    service->IsReady = is_ready;
    Kits::Current().Players = std::move(service);
    AccountInfo::ChannelUid = known_id;
    Templates::Declare("Scenes/empty", "<EmptyScene FogRoot=''><Object Name='UILayer'/></EmptyScene>");
    Engine::LoadScene("empty");
    Frame();
    TribeMessages::OnValidateLoginToken(7, 1, "");
    Frame();
    return Read("LableWarningText");
  }

 private:
  // Moving the service out leaves the slot empty until WarningOn fills it.
  std::unique_ptr<GameService> m_before = std::move(Kits::Current().Players);
};

TEST_F(SignIn, WarnsIfTheAccountBelongsToAnotherPlayer) {
  EXPECT_EQ(WarningOn(DeviceKind::IPhone, "G:2"), Texts::Get("GameCenterIDNotMatch"));
}
TEST_F(SignIn, ShowsNoWarningIfTheAccountMatches) { EXPECT_EQ(WarningOn(DeviceKind::IPhone, "G:1"), "(hidden)"); }
TEST_F(SignIn, WarnsIfTheSignInFails) {
  EXPECT_EQ(WarningOn(DeviceKind::IPhone, "", false), Texts::Get("GameCenterLoginFailed"));
}
// The ids differ on purpose, as an iPhone would show a warning for them.
TEST_F(SignIn, HappensOnlyOnIPhones) { EXPECT_EQ(WarningOn(DeviceKind::Android, "G:2"), "(hidden)"); }

}  // namespace
