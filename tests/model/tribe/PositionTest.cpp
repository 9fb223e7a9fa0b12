/*
 * Seats one avatar, then shows that an avatar with another TribeInstID is refused without
 * displacing it, and that removing the record of the seated avatar is enough to make the place
 * empty again.
 */
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/PositionInst.h"
#include "tests/model/ModelTest.h"

namespace {

using Positions = ModelTest;

TEST_F(Positions, APlaceAcceptsAvatarsOfItsTribeAndIsEmptyAfterTheirRemoval) {
  AddRow(DataBank().AvatarDB, 301);
  AvatarInst* avatar = Add<AvatarInst>(1, 301);
  AvatarInst* stranger = Make<AvatarInst>(2, 301);
  stranger->TribeInstID = 8;
  PositionInst* seat = Add<PositionInst>(1, PositionInfo::GetPositionProtoID(true, 2, 1));
  EXPECT_TRUE(seat->ChangeAvatar(*avatar));
  EXPECT_FALSE(seat->ChangeAvatar(*stranger));
  EXPECT_EQ(seat->MyAvatarInst(), avatar);
  AvatarInfo::RemoveInst(*avatar, false);
  EXPECT_FALSE(seat->MyAvatarInst());
}

}  // namespace
