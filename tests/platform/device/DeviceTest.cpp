/*
 * Checks that the device's ID is stored in the open user folder and that unusable content is
 * replaced by a new ID.
 */
#include <gtest/gtest.h>

#include "platform/device/Device.h"
#include "platform/storage/UserFolders.h"
#include "tests/platform/TemporaryFolder.h"

namespace {

TEST(Device, SavesItsIdAndReplacesADamagedOne) {
  const TemporaryFolder first, second;
  UserFolders::Open("game", first.Path());
  const std::string id = Device::UniqueId();
  EXPECT_EQ(id.size(), 32u);
  EXPECT_EQ(first.Read("device-id"), id + "\n");

  second.Write("device-id", "damaged");
  UserFolders::Open("game", second.Path());
  EXPECT_NE(Device::UniqueId(), id);
  EXPECT_EQ(Device::UniqueId().size(), 32u);
  // Returning to the first folder brings back its ID, so the ID follows the folder.
  UserFolders::Open("game", first.Path());
  EXPECT_EQ(Device::UniqueId(), id);
}

}  // namespace
