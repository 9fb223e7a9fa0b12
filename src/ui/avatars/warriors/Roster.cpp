/*
 * Splits the avatars of one type into those that the player's tribe has and those that it could
 * still recruit, by comparing the ids of the table rows with the ProtoID of the tribe's avatars.
 */
#include "ui/avatars/warriors/Roster.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "ui/common/cards/UIAvatarItem.h"

std::vector<AvatarInst*> Roster::Recruited(AvatarType type) {
  const TribeInst* tribe = AccountInfo::MyTribe();
  return tribe ? tribe->RecruitedAvatars(type) : std::vector<AvatarInst*>();
}

// Returns the rows of the avatars of this type that players can recruit, but the tribe has not recruited yet.
std::vector<const AvatarData*> Roster::NotRecruited(AvatarType type) {
  // Without a tribe this list is empty, so all rows of the type with CanLord set are returned.
  const std::vector<AvatarInst*> recruited = Recruited(type);
  std::vector<const AvatarData*> rows;
  for (const auto& [id, row] : DataBank().AvatarDB) {
    const bool is_recruited = std::ranges::find(recruited, id, &AvatarInst::ProtoID) != recruited.end();
    if (row.CanLord && row.Type == type && !is_recruited) rows.push_back(&row);
  }
  return rows;
}

void Roster::NameCard(UIAvatarItem& card, int proto_id) { card.Object().SetName(FormatText("Card_{0}", proto_id)); }
