#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>

#include "platform/storage/Credentials.h"
#include "tests/platform/LogWatch.h"
#include "tests/platform/TemporaryFolder.h"

namespace {

// Returns how many seconds the call takes.
double SecondsOf(const std::function<void()>& call) {
  const auto start = std::chrono::steady_clock::now();
  call();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

TEST(Credentials, AreForgottenWithoutAKeyring) {
  ::unsetenv("DBUS_SESSION_BUS_ADDRESS");
  ::unsetenv("XDG_RUNTIME_DIR");
  const LogWatch log;
  const double seconds = SecondsOf([] {
    Credentials::Open("/settings");
    EXPECT_EQ(Credentials::Get("Password"), "");
    Credentials::Set("Password", "opensesame");
    EXPECT_EQ(Credentials::Get("Password"), "opensesame");
    Credentials::Open("/settings");
    EXPECT_EQ(Credentials::Get("Password"), "");
    Credentials::Finish();
    EXPECT_FALSE(Credentials::IsLocked());
  });
  EXPECT_LT(seconds, 0.9) << "nobody waits";
  EXPECT_EQ(log.Count("No keyring"), 1);
  EXPECT_EQ(log.Count("opensesame"), 0);
}

// The game must not wait for a keyring that accepts connections but never answers. Each step has to return quickly.
void AskAKeyringThatHangs() {
  const TemporaryFolder folder;
  sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
  const std::string path = folder.Path("bus");
  std::ranges::copy(path, address.sun_path);
  const int silent_server = ::socket(AF_UNIX, SOCK_STREAM, 0);
  EXPECT_EQ(::bind(silent_server, reinterpret_cast<sockaddr*>(&address), sizeof(address)), 0);
  EXPECT_EQ(::listen(silent_server, 5), 0);
  ::setenv("DBUS_SESSION_BUS_ADDRESS", ("unix:path=" + path).c_str(), 1);

  // Open returns quickly, because the keyring is read in the background.
  EXPECT_LT(SecondsOf([] { Credentials::Open("/settings"); }), 0.9) << "it is read in the background";
  EXPECT_LT(SecondsOf([] {
              EXPECT_TRUE(Credentials::IsLocked());
              EXPECT_EQ(Credentials::Get("Password"), "");
              Credentials::Unlock();
            }),
            0.9);
}

TEST(Credentials, DoNotWaitForAKeyringThatHangs) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto ask = [] {
    AskAKeyringThatHangs();
    std::_Exit(testing::Test::HasFailure());
  };
  // `ask` runs in a process of its own, whose end also ends the thread that waits for the keyring.
  EXPECT_EXIT(ask(), testing::ExitedWithCode(0), "");
}

}  // namespace
