/*
 * Sends requests about avatars, their equipment, skills, power and formations to the game server,
 * and applies the replies to the client's records. Each Submit method passes its arguments to
 * Requests; avatar_handlers names the function that later gets the reply, often together with the
 * original request. A handler usually checks first whether the server has agreed, then reads the
 * remaining fields in the order of the packet, updates avatar and tribe, and raises an event. Many
 * replies do not name the avatar, so its id is read back from the request, which ties the argument
 * order of a Submit method to its handler.
 */
#include "net/protocol/messages/AvatarMessages.h"

#include "data/rows/AvatarRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/Replies.h"
#include "net/protocol/messages/StoreMessages.h"
#include "platform/base/Text.h"
#include "platform/ui/widgets/Label.h"

namespace {

// --- joining ---

void OnParseCreateRole(QoNwkPacket& reply) {
  const int id = ReadCountOrRefusal(reply);
  // The first number is the new avatar's id, or a value of zero or less if none was created. The
  // rest of the reply is read only for a real id.
  if (id <= 0) return AvatarMessages::OnRecruitAvatarInstData(false, nullptr);
  AvatarInst& avatar = ReadAvatar(reply, id);
  TribeInst* tribe = avatar.MyTribeInst();
  // The first hero of a tribe becomes its master. An id of 0 means that there is no master yet, so
  // a later hero does not replace an earlier one.
  if (avatar.Type == AvatarType::Hero && tribe && tribe->MasterInstID == 0) tribe->MasterInstID = id;
  AvatarMessages::OnRecruitAvatarInstData(true, &avatar);
}

void OnParseRecruitAvatarInst(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [proto_id, pay_with] = request.Read<int, PayWith>();
  const int id = ReadCountOrRefusal(reply);
  if (id <= 0) return AvatarMessages::OnRecruitAvatarInstData(false, nullptr);
  // What was bought and how it was paid stand only in the request. The price is taken before the
  // event is raised, so listeners see what the tribe has left. If there is no own tribe, the
  // avatar is still read and reported.
  if (TribeInst* tribe = AccountInfo::MyTribe()) tribe->RecruitAvatarInst(proto_id, pay_with);  // pays the price
  AvatarMessages::OnRecruitAvatarInstData(true, &ReadAvatar(reply, id));
}

// Raises no event of AvatarMessages; all the work is left to ReadAvatar.
void OnParseGetRoleByID(QoNwkPacket& reply) { ReadAvatar(reply); }

// --- grades ---

// The upgrade of an avatar has begun, unless the server has refused it.
void OnParseAvatarStartUp(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [id, pay_with] = request.Read<int, PayWith>();
  const bool is_accepted = ReadSuccess(reply);
  if (!is_accepted) {
    // A refusal brings no avatar record, so listeners get the one that the client has, or null if
    // it does not know the id.
    return AvatarMessages::OnAvatarStartUpgradeData(AvatarInfo::GetInst(id), pay_with, is_accepted);
  }
  // The avatar stands before the diamonds in the reply, so these two reads cannot change places.
  // IsUpgrading below also depends on this read, since it must show the state after the start of
  // the upgrade.
  AvatarInst& avatar = ReadAvatar(reply);
  TribeInst* tribe = AccountInfo::MyTribe();
  UpdateDiamonds(reply, tribe);
  // The building is found by the type of the avatar. It is null if there is no own tribe, and then
  // only the avatar is updated.
  BuildingInst* trainer = tribe ? tribe->GetAvatarBindBuildingInst(avatar.MyType()) : nullptr;
  const bool takes_time = avatar.IsUpgrading;  // an upgrade without a waiting time has already finished
  if (trainer && takes_time) trainer->ChangeProductID(avatar.ID);  // the building now works on this avatar
  AvatarMessages::OnAvatarStartUpgradeData(&avatar, pay_with, is_accepted);
}

// Handles the reply to a request to finish an avatar's upgrade.
void OnParseAvatarUpFinNow(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [id, use_diamond] = request.Read<int, bool>();
  const bool is_accepted = ReadSuccess(reply);
  AvatarInst* avatar = AvatarInfo::GetInst(id);
  // The reply holds no avatar record, so the client finishes the upgrade in its own record. This
  // happens before the event, so listeners see the finished avatar.
  if (is_accepted && avatar) avatar->FinishUpgrading();
  // The reply is read for diamonds only if the request offered them. The balance comes first, then
  // the diamonds to claim back.
  if (is_accepted && use_diamond) {
    UpdateDiamonds(reply, AccountInfo::MyTribe());
    UpdateReturnDiamonds(reply, AccountInfo::MyTribe());  // spent diamonds that the player can claim back
  }
  // Also raised on refusal. `avatar` is null if the client does not know the id, so listeners must
  // check both.
  AvatarMessages::OnAvatarInstFinishUpgradeData(is_accepted, avatar, use_diamond);
}

void OnParseAvatarUseExpWaterData(QoNwkPacket& reply, QoNwkPacket& request) {
  // Reads only the first two numbers of the request; the rest of what SendWithProducts has written
  // there is not needed.
  const auto [id, kinds] = request.Read<int, int>();
  // There is no separate branch for a refusal: listeners get the number from ReadCountOrRefusal
  // and must judge by it. OnParseUseWarriorItemData does the same.
  AvatarMessages::OnAvatarUseExpData(id, kinds, ReadCountOrRefusal(reply));
}

// --- evolution, stars and refining ---

void OnParseUseWarriorItemData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [id, slot] = request.Read<int, int>();
  AvatarMessages::OnUseWarriorItemData(id, slot, ReadCountOrRefusal(reply));
}

void OnParseAvatarInstStartEvolution(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [asked_id, pay_with] = request.Read<int, PayWith>();
  // On refusal the id can only come from the request. On success the reply names the avatar
  // itself, and that id is used from there on.
  if (!ReadSuccess(reply)) return AvatarMessages::OnAvatarInstStartEvolutionData(asked_id, false);
  const int id = reply.ReadInt32();
  // Changes the local record first and reads the server's record afterwards, so that the server's
  // values win. In the other order, the local change would be applied on top of values that
  // already contain it. If the client does not know the avatar yet, only the second step happens.
  if (AvatarInst* avatar = AvatarInfo::GetInst(id)) avatar->StartEvolution(pay_with);
  ReadAvatar(reply, id);
  AvatarMessages::OnAvatarInstStartEvolutionData(id, true);
}

void OnParseAvatarFinishEvolutionNow(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [id, use_diamond] = request.Read<int, bool>();
  const bool ok = ReadSuccess(reply);
  // The new balance is read only if the server has agreed and the request offered diamonds.
  if (ok && use_diamond) UpdateDiamonds(reply, AccountInfo::MyTribe());
  // Passes on the avatar as the client has it, or null if the id is unknown.
  AvatarMessages::OnAvatarInstFinishEvolutionData(ok, AvatarInfo::GetInst(id), use_diamond);
}

void OnParseAvatarInstPlusStar(QoNwkPacket& reply) {
  // The request is not read here, so a refusal cannot tell listeners which avatar was meant.
  if (!ReadSuccess(reply)) return AvatarMessages::OnAvatarInstPlusStarData(nullptr, false);
  const int id = reply.ReadInt32();
  // As with the start of an evolution, the local step comes before ReadAvatar, so that the
  // server's record has the last word.
  if (AvatarInst* avatar = AvatarInfo::GetInst(id)) avatar->PlusStars(/*skip=*/true);
  AvatarMessages::OnAvatarInstPlusStarData(&ReadAvatar(reply, id), true);
}

// Returns the Chinese name of an attribute that refining can raise.
std::string NameOfAttribute(AttribType attribute) {
  switch (attribute) {
    case AttribType::HP:
      return "生命值";
    case AttribType::AttPhysx:
      return "物理攻击";
    case AttribType::AttMagic:
      return "魔法攻击";
    case AttribType::DefPhysx:
      return "物理防御";
    case AttribType::DefMagic:
      return "魔法防御";
    case AttribType::AttSpeed:
      return "攻击速度";
    case AttribType::DeDef:
      return "破甲";
    // Any other attribute gets an empty name, and the text about its gain then starts with the
    // blank before the plus sign.
    default:
      return "";
  }
}

// Puts the gains of an avatar, such as "HP +3", into messages for the player, up to three in each.
std::vector<std::string> MessagesAbout(const std::vector<std::string>& gains, const AvatarInst& avatar) {
  constexpr std::size_t MaxGainsPerMessage = 3;
  std::vector<std::string> messages;
  // Seven gains give three messages with 3, 3 and 1 gains: a new message begins at i = 0, 3 and 6.
  // No gains give no messages.
  for (std::size_t i = 0; i < gains.size(); ++i) {
    const bool begins_message = i % MaxGainsPerMessage == 0;
    if (begins_message) {
      // The avatar's name is escaped so that characters in it do not act as markup in the message.
      // The gains are built by the client and need no escaping.
      messages.push_back(FormatText("{0} 获得 {1}", EscapeMarkup(avatar.Name), gains[i]));  // "Olaf has gained HP +3"
    } else {
      // back() is valid here, because i = 0 has always added a message before this branch can run.
      messages.back() += "，" + gains[i];
    }
  }
  return messages;
}

// Despite its name, handles the reply to a request to refine a warrior. Tells the player which attributes have grown.
void OnParseFeedAvatarByProductData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [unused_id, requested_times] = request.Read<int, int>();
  // After a refusal the player gets only this warning; neither of the two events at the end is
  // raised.
  if (!ReadSuccess(reply)) return ReplyEvents::OnWarning("洗练失败");  // "refining has failed"
  AvatarInst& avatar = ReadAvatar(reply);
  std::vector<std::string> gains;
  // The gains follow the avatar's record in the reply, so ReadAvatar must have run before.
  ReadItems(reply, [&] {
    const auto [attribute, amount] = reply.Read<int, int>();
    // The pair (HP, 3) becomes "生命值 +3".
    gains.push_back(FormatText("{0} +{1}", NameOfAttribute(AttribType(attribute)), amount));
  });
  // Asks the server for the feed count again only if at least one attribute has grown.
  if (!gains.empty()) StoreMessages::SubmitGetFeedCount();
  for (const std::string& message : MessagesAbout(gains, avatar)) ReplyEvents::OnWarning(message);
  AvatarMessages::OnRandomAtt(avatar);  // the panel for refining then selects this avatar
  // Reports the number of times that was asked for, not the number of gains, which may differ.
  AvatarMessages::OnFeedAvatarByProductData(avatar.ID, /*is_success=*/true, requested_times);
}

// --- equipment and skills ---

// Handles the reply to SubmitEquipUp2. If the server has allowed the upgrade, subtracts the price and upgrades the
// equipment in the client's records.
void OnParseEquipUp2(QoNwkPacket& reply, QoNwkPacket& request) {
  if (!ReadSuccess(reply)) return ReplyEvents::OnWarning("[ffffff]装备升级失败[-]");  // "the upgrade has failed"
  // The reply tells only whether the upgrade is allowed. The avatar and the slot of the piece come
  // from the request.
  const auto [id, slot] = request.Read<int, int>();
  AvatarInst* avatar = AvatarInfo::GetInst(id);
  EquipInst* piece = avatar ? avatar->PieceInSlot(slot) : nullptr;
  // If the client does not know the avatar or has no piece in that slot, nothing is paid or
  // upgraded, and the player gets no message.
  if (!piece) return;
  if (TribeInst* tribe = AccountInfo::MyTribe()) {
    // Must come before Forge, so that the price is the one for the grade that the piece still has.
    tribe->UseStorage(piece->GetForgePrice(), DiamondEventType::AvatarStartUpgrade);
  }
  piece->Forge();                    // raises its grade
  // Needs the new grade, so it must follow Forge. The event below comes last, so that listeners
  // read values that are already up to date.
  avatar->Convert1stTo2ndAttribs();  // updates the avatar's fighting values
  ReplyEvents::OnUpDateEquipInstData();
  ReplyEvents::OnWarning("[ffffff]装备升级成功[-]");  // "the equipment was upgraded"
}

void OnParseAvatarChangeSkill(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [id, index, skill_id] = request.Read<int, int, int>();
  // The event carries the success flag but not the index, so listeners learn which skill was
  // meant, but not its place.
  AvatarMessages::OnAvatarChangeSkillData(id, skill_id, ReadSuccess(reply));
}

// --- power and formations ---

void ReadAvatarPower(QoNwkPacket& reply, AvatarInst* avatar) {
  // Both values are read before `avatar` is checked. In a list, an unknown avatar must still use
  // up its fields, or the next entry would be read from the wrong place. A value that is absent
  // leaves the avatar's own value unchanged.
  const std::optional<int> power = ReadIfPresent<int>(reply);
  const std::optional<float> seconds_until_full = ReadIfPresent<float>(reply);
  if (avatar && power) avatar->Power = *power;
  if (avatar && seconds_until_full) avatar->SetRemainRecoverPowerTime(*seconds_until_full);
}

void OnParseAddAvatarInstPower(QoNwkPacket& reply, QoNwkPacket& request) {
  // This reply does not name the avatar, so the id is the first number of the request.
  if (ReadSuccess(reply)) ReadAvatarPower(reply, AvatarInfo::GetInst(request.ReadInt32()));
}

void OnParseAddAllAvatarPowerData(QoNwkPacket& reply) {
  // Here each entry begins with its avatar's id. The id is an argument, so it is read before
  // ReadAvatarPower reads the two values behind it.
  if (ReadSuccess(reply)) ReadItems(reply, [&] { ReadAvatarPower(reply, AvatarInfo::GetInst(reply.ReadInt32())); });
}

void OnParseUseAvatarInstInBattle(QoNwkPacket& reply, QoNwkPacket& request) {
  // The request also holds the avatar's id as a third number, which is not read because the event
  // does not carry it.
  const auto [combat_id, tribe_id] = request.Read<int, int>();
  if (ReadSuccess(reply)) AvatarMessages::OnUsePowerByBattleData(combat_id, tribe_id);
}

void OnParseAvatarInstChangePositionData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [group_id, id, position] = request.Read<int, int, int>();
  // A refusal gives a null record, and then no event is raised. Otherwise the event combines the
  // values that were asked for with the record from the server.
  if (PositionInst* record = ReadRecordOrRefusal<PositionInst>(reply))
    AvatarMessages::OnAddAvatarToPositionData(group_id, id, position, *record);
}

// Creating and fetching equipment share one handler, since both replies are treated as a plain
// record. Some requests below, such as those that cancel an upgrade or an evolution, have no entry
// here, so this table does nothing with their replies.
const ReplyHandlers avatar_handlers{
    Server::Game,
    {
        {Id::EVENT_MGS_CREATE_ROLEINST, OnParseCreateRole},
        {Id::EVENT_MGS_RECRUIT_AVATARINST, OnParseRecruitAvatarInst},
        {Id::EVENT_MGS_GET_ROLEINST_BY_INSTID, OnParseGetRoleByID},
        {Id::EVENT_MGS_START_AVATARUPGRADINGBYTIME, OnParseAvatarStartUp},
        {Id::EVENT_MGS_FINISH_AVATARUPGRADINGIMMEDIATELY, OnParseAvatarUpFinNow},
        {Id::EVENT_MGS_AVATARINST_USE_EXPWATER, OnParseAvatarUseExpWaterData},
        {Id::EVENT_MGS_USE_WARRIOR_ITEM, OnParseUseWarriorItemData},
        {Id::EVENT_MGS_AVATAR_START_EVOLUTION, OnParseAvatarInstStartEvolution},
        {Id::EVENT_MGS_FINISH_AVATAREVOLUTINGIMMEDIATELY, OnParseAvatarFinishEvolutionNow},
        {Id::EVENT_MGS_PLUS_STAR, OnParseAvatarInstPlusStar},
        {Id::EVENT_MGS_FEED_AVATAR_BY_PRODUCT, OnParseFeedAvatarByProductData},
        {Id::EVENT_MGS_CREATE_EQUIPINST, UpdateRecord<EquipInst>},
        {Id::EVENT_MGS_GET_EQUIPINST_BY_INSTID, UpdateRecord<EquipInst>},
        {Id::EVENT_MGS_START_EQUIPUPGRADE2, OnParseEquipUp2},
        {Id::EVENT_MGS_CHANGE_AVATARINSTSKILL, OnParseAvatarChangeSkill},
        {Id::EVENT_MGS_ADD_AVATARINST_POWER, OnParseAddAvatarInstPower},
        {Id::EVENT_MGS_ADD_ALL_AVATAR_POWER, OnParseAddAllAvatarPowerData},
        {Id::EVENT_MGS_USE_AVATARINST_POWER_BY_BATTLE, OnParseUseAvatarInstInBattle},
        {Id::EVENT_MGS_AVATARINST_CHANGE_POS, OnParseAvatarInstChangePositionData},
    }};

}  // namespace

PendingRequest AvatarMessages::SubmitCreateRole(int proto_id, int tribe_id, int default_grade,
                                                const std::string& name) {
  // Limit that is given to CheckStringValidate. The text which that function returns is sent, not
  // `name` itself.
  constexpr int LongestName = 6;
  return Requests::Send(Guard::Game, Id::EVENT_MGS_CREATE_ROLEINST, proto_id, tribe_id, default_grade,
                        CommonManager::CheckStringValidate(name, LongestName));
}

// OnParseRecruitAvatarInst reads both arguments back to take the price, so the client pays for
// exactly what was asked for.
PendingRequest AvatarMessages::SubmitRecruitAvatarInst(int proto_id, PayWith pay_with) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_RECRUIT_AVATARINST, proto_id, pay_with);
}

PendingRequest AvatarMessages::SubmitGetRoleByID(int role_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_ROLEINST_BY_INSTID, role_id);
}

PendingRequest AvatarMessages::SubmitAvatarStartUp(int avatar_inst_id, PayWith pay_with) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_START_AVATARUPGRADINGBYTIME, avatar_inst_id, pay_with);
}

// `use_diamond` also decides how the reply is read: only if it is true does the handler look for
// diamonds.
PendingRequest AvatarMessages::SubmitAvatarUpFinNow(int avatar_inst_id, bool use_diamond) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_FINISH_AVATARUPGRADINGIMMEDIATELY, avatar_inst_id, use_diamond);
}

PendingRequest AvatarMessages::SubmitCancelAvatarInstUpgrading(int avatar_inst_id) {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_AVATARINST_CANCEL_UPGRADING, avatar_inst_id);
}

PendingRequest AvatarMessages::SubmitAvatarUseExpWater(int avatar_inst_id, const ProductStacks& products) {
  return SendWithProducts(Guard::Game, Id::EVENT_MGS_AVATARINST_USE_EXPWATER, avatar_inst_id, products);
}

// The handler reads back only the avatar and the slot, so these two must stay in front of `remove`
// and `product_id`.
PendingRequest AvatarMessages::SubmitUseWarriorItem(int avatar_inst_id, int slot, bool remove, int product_id) {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_USE_WARRIOR_ITEM, avatar_inst_id, slot, remove,
                                   product_id);
}

PendingRequest AvatarMessages::SubmitAvatarInstStartEvolution(int avatar_inst_id, PayWith pay_with) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_AVATAR_START_EVOLUTION, avatar_inst_id, pay_with);
}

PendingRequest AvatarMessages::SubmitAvatarFinishEvolutionNow(int avatar_inst_id, bool use_diamond) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_FINISH_AVATAREVOLUTINGIMMEDIATELY, avatar_inst_id, use_diamond);
}

PendingRequest AvatarMessages::SubmitCancelAvatarInstEvoluting(int avatar_inst_id) {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_AVATARINST_CANCEL_EVOLUTING, avatar_inst_id);
}

// The reply names the avatar, so the handler does not need this request. The same is not true of
// most requests here.
PendingRequest AvatarMessages::SubmitAvatarInstPlusStar(int avatar_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_PLUS_STAR, avatar_inst_id);
}

// `count` comes back to listeners as the requested number of times. The avatar itself is taken
// from the reply, not from `warrior_id`.
PendingRequest AvatarMessages::SubmitFeedAvatarByProduct(int warrior_id, int count) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_FEED_AVATAR_BY_PRODUCT, warrior_id, count);
}

PendingRequest AvatarMessages::SubmitCreateEquip(int equip_id, int tribe_id, int role_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_CREATE_EQUIPINST, equip_id, tribe_id, role_inst_id);
}

PendingRequest AvatarMessages::SubmitGetEquipbyID(int equip_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_EQUIPINST_BY_INSTID, equip_inst_id);
}

PendingRequest AvatarMessages::SubmitEquipUp(int equip_inst_id, PayWith pay_with, bool quick) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_START_EQUIPUPGRADE, equip_inst_id, pay_with, quick);
}

// Names the piece by avatar and slot, not by its own id as SubmitEquipUp does. The handler uses
// both numbers to find the piece, its price and the avatar whose values must be updated.
PendingRequest AvatarMessages::SubmitEquipUp2(int avatar_inst_id, int slot) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_START_EQUIPUPGRADE2, avatar_inst_id, slot);
}

PendingRequest AvatarMessages::SubmitEquipEvolution(int equip_inst_id, PayWith pay_with) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_START_EQUIPEVOLUTION, equip_inst_id, pay_with);
}

// The handler reads three ints. `idx` and `skill_id` have the same type, so the compiler would not
// notice if they changed places.
PendingRequest AvatarMessages::SubmitAvatarChangeSkill(int avatar_inst_id, int idx, int skill_id) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_CHANGE_AVATARINSTSKILL, avatar_inst_id, idx,
                                   skill_id);
}

PendingRequest AvatarMessages::SubmitUpAvatarInstUpgradeSkill(int avatar_inst_id, int skill_id, PayWith pay_with) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_UP_AVATARINST_UPGRADESKILL, avatar_inst_id, skill_id,
                                   pay_with);
}

PendingRequest AvatarMessages::SubmitAvatarInstEvolutionSkill(int avatar_inst_id, int skill_id, PayWith pay_with) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_DO_AVATARINST_EVOLUTIONSKILL, avatar_inst_id, skill_id,
                        pay_with);
}

// `avatar_inst_id` must stay first: it is the only way for the handler to know whose power the
// reply describes.
PendingRequest AvatarMessages::SubmitAddAvatarInstPower(int avatar_inst_id, PayWith pay_with) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_ADD_AVATARINST_POWER, avatar_inst_id, pay_with);
}

// Needs no avatar ids, because the reply lists them itself, one before each pair of values.
PendingRequest AvatarMessages::SubmitAddAllAvatarPower(int tribe_inst_id, PayWith pay_with) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_ADD_ALL_AVATAR_POWER, tribe_inst_id, pay_with);
}

PendingRequest AvatarMessages::SubmitUseAvatarInstInBattle(int combat_inst_id, int tribe_inst_id, int avatar_inst_id) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_USE_AVATARINST_POWER_BY_BATTLE, combat_inst_id,
                                   tribe_inst_id, avatar_inst_id);
}

// These are three ints that the handler passes on to listeners in the same order, so a change of
// order here would silently mix up group, avatar and position.
PendingRequest AvatarMessages::SubmitAvatarInstChangePosition(int group_id, int avatar_inst_id, int position) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_AVATARINST_CHANGE_POS, group_id, avatar_inst_id,
                                   position);
}

// This request and the two about horses below have no entry in avatar_handlers, so no event of
// AvatarMessages is raised here when they are answered.
PendingRequest AvatarMessages::SubmitChangeAvatarGroup(int group_id) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_CHANGE_AVATAR_GROUP, group_id);
}

PendingRequest AvatarMessages::SubmitBuyHorseByTH(int tribe_inst_id, int horse_id, PayWith pay_with) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_BUY_HORSE_BY_TRIBEINSTID_HORSEID, tribe_inst_id,
                                   horse_id, pay_with);
}

PendingRequest AvatarMessages::SubmitSetCurHorse(int avatar_inst_id, int horse_id) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_CHANGE_HORSE_BY_AVATARINSTID_HORSEID, avatar_inst_id,
                                   horse_id);
}
