#include <algorithm>
#include <map>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/Boss.h"
#include "model/base/CommonManager.h"
#include "model/tribe/PositionInst.h"
#include "sandbox/answers/TribeRequest.h"
#include "sandbox/world/World.h"

namespace {

// Reads the id of an avatar from the request. Returns the avatar, or null if the player's tribe has none with this id.
AvatarInst* ReadOwnAvatar(TribeRequest& request) { return request.OwnRecord<AvatarInst>(request.Read<int>()); }

// Answers a request for a change that the client has already applied locally, including its price or refund.
void ConfirmPaidChange(TribeRequest& request, bool is_done) {
  request.ConfirmLocalChange(is_done);
  request.AssumeClientKnowsBalance();
}

// --- recruiting ---

void CreateChief(TribeRequest& request) {
  const auto [proto_id, tribe_id, grade, name] = request.Read<int, int, int, std::string>();
  const AvatarData* row = DataBank().AvatarDB.Find(proto_id);
  const bool may_lead = row && row->CanLord && row->MyType() == AvatarType::Hero && request.Tribe.MasterInstID == 0;
  request.Reply(may_lead ? Enlist(request.Tribe, proto_id, request.Tribe.Grade, name) : nullptr);
  // The id of the tribe's new chief need not be sent again: the client takes it from the reply.
  request.AssumeClientKnowsBalance();
}

// The player buys an avatar. Its price is in the table of products, in the row with the avatar's own id.
void Recruit(TribeRequest& request) {
  const auto [proto_id, pay_with] = request.Read<int, PayWith>();
  const AvatarData* row = DataBank().AvatarDB.Find(proto_id);
  const ProductData* product = DataBank().GetProductData(proto_id);
  const bool has_already = request.Tribe.FindAvatarInstByProtoID(proto_id);
  const bool is_offered = row && row->CanLord && product && !has_already;  // CanLord: players can have this avatar
  if (!is_offered) return request.ReplyNone();
  const ProductStacks price{{product->ResourceID1, product->ResourceNum1}};
  const bool is_paid = request.Tribe.Pay(price, pay_with, DiamondEventType::BossRecruit);
  if (!is_paid) return request.ReplyNone();
  // The new balance is not sent: when the client gets the reply, it subtracts the price itself.
  request.AssumeClientKnowsBalance();
  AvatarInst* newcomer = EnlistNewcomer(request.Tribe, proto_id);
  request.Reply(newcomer);
}

void GetAvatar(TribeRequest& request) { request.Reply(AvatarInfo::GetInst(request.Read<int>())); }

// Gives the tribe experience for each grade that one of its avatars has gained.
void AddTribeExpForGrades(TribeInst& tribe, int from, int to) {
  for (int grade = from; grade < to; ++grade)
    tribe.DoAddExp(TribeInfo::GetTribeExpByEventType(TribeExpEvent::UpgradeWarrior, grade));
}

// Upgrades an avatar by one grade. On this server, the upgrade takes no time. Otherwise it would never end, because the
// client does not send the request that finishes an upgrade.
void RaiseGrade(TribeRequest& request) {
  AvatarInst* avatar = ReadOwnAvatar(request);
  const PayWith pay_with = request.Read<PayWith>();
  // With GoodsAndDiamonds, CanUpgrade only checks the grades of the avatar and the tribe, but no price.
  const bool do_grades_allow_it = avatar && avatar->CanUpgrade(PayWith::GoodsAndDiamonds);
  const bool is_paid = do_grades_allow_it && avatar->StartUpgradingByTime(pay_with);
  if (!request.ReplySuccess(is_paid)) return;
  avatar->FinishUpgrading();
  AddTribeExpForGrades(request.Tribe, avatar->Grade - 1, avatar->Grade);
  request.Reply(avatar);
  request.ReplyDiamonds();
  request.Reply(0);  // a value that the client does not read
}

template <bool (AvatarInst::*Cancel)()>
void CancelWait(TribeRequest& request) {
  AvatarInst* avatar = ReadOwnAvatar(request);
  ConfirmPaidChange(request, avatar && (avatar->*Cancel)());
}

// Whether the avatar likes all these products as food.
bool LikesAll(const AvatarInst& avatar, const ProductStacks& products) {
  return std::ranges::all_of(products, [&avatar](const ProductStack& stack) {
    const ProductData* product = stack.MyData();
    return product && Boss::Likes(avatar, *product);
  });
}

// The player feeds an avatar. Warriors and bosses can get souls, which bring experience. Bosses can also get food that
// they like.
void Feed(TribeRequest& request) {
  AvatarInst* avatar = ReadOwnAvatar(request);
  const ProductStacks products = ReadProducts(request.Packet);
  if (!avatar) return request.ReplyNone();
  const int old_grade = avatar->Grade;
  const int eaten = LikesAll(*avatar, products) ? avatar->FeedAvatarByProduct(products) : avatar->UseExpWater(products);
  request.Reply(eaten);
  AddTribeExpForGrades(request.Tribe, old_grade, avatar->Grade);
}

void PlaceItems(TribeRequest& request) {
  AvatarInst* avatar = ReadOwnAvatar(request);
  const auto [slot, remove, product_id] = request.Read<int, bool, int>();
  request.Reply(avatar && !remove ? avatar->UseProductInSlot(slot, product_id) : 0);
}

void Evolve(TribeRequest& request) {
  AvatarInst* avatar = ReadOwnAvatar(request);
  const PayWith pay_with = request.Read<PayWith>();
  if (!request.ReplySuccess(avatar && avatar->StartEvolution(pay_with))) return;
  if (avatar->IsEvoluting) avatar->FinishEvolution();
  request.AssumeClientKnowsBalance();
  request.Reply(avatar);
}

void AddAvatarStar(TribeRequest& request) {
  AvatarInst* avatar = ReadOwnAvatar(request);
  const bool is_rebirth = avatar && avatar->Stars == AvatarInst::MaxStars;
  if (!request.ReplySuccess(avatar && avatar->PlusStars(false))) return;
  if (is_rebirth) ++avatar->Age;
  request.Reply(avatar);
}

// Raises random attributes of an avatar, one for each stone, and returns how much each has gained.
std::map<int, int> RaiseRandomAttributes(AvatarInst& avatar, int stones) {
  std::vector<int> attributes = RefinedAttributes();
  // Leaves out the kind of attack that the avatar does not use.
  std::erase(attributes, avatar.CurAttPhysx() > 0 ? AttribType::AttMagic : AttribType::AttPhysx);
  std::map<int, int> gains;
  for (int stone = 0; stone < stones; ++stone) gains[DrawFrom(attributes)] += Dice().Next(1, 4);  // 1 to 3
  for (const auto& [attribute, gain] : gains)
    avatar.AddAttribInstValueByOrder(AttribType(attribute), static_cast<float>(gain));
  avatar.Convert1stTo2ndAttribs();  // updates the fighting values, which depend on the attributes
  return gains;
}

// Counts how often the tribe has refined avatars today. Despite their names, OrderFinishCountToday2 and
// LastFinishOrderTimeOA2 hold that number and the time of the last refining.
void AddToTodaysRefinings(TribeInst& tribe, int times) {
  if (!CommonManager::IsToday(ToDate(tribe.LastFinishOrderTimeOA2))) tribe.OrderFinishCountToday2 = 0;
  tribe.OrderFinishCountToday2 += times;
  tribe.LastFinishOrderTimeOA2 = CommonManager::CurDateTimeOA();
}

// The player pays stones to refine an avatar. The reply lists the attributes that have grown.
void Refine(TribeRequest& request) {
  const auto [id, stones] = request.Read<int, int>();
  AvatarInst* avatar = request.OwnRecord<AvatarInst>(id);
  if (!avatar) avatar = request.Tribe.FindAvatarInstByProtoID(id);  // clients may send the id of the table row instead
  const ProductStack price{CommonManager::RefineStoneProductID, stones};
  const bool is_paid = avatar && stones > 0 && request.Tribe.UseStorage(price, DiamondEventType::AvatarUseProduct);
  if (!request.ReplySuccess(is_paid)) return;
  const std::map<int, int> gains = RaiseRandomAttributes(*avatar, stones);
  AddToTodaysRefinings(request.Tribe, stones);
  request.Reply(avatar, static_cast<int>(gains.size()));
  for (const auto& [attribute, gain] : gains) request.Reply(attribute, gain);
}

// --- equipment and skills ---

void UpgradePieceOfWarrior(TribeRequest& request) {
  AvatarInst* avatar = ReadOwnAvatar(request);
  const int slot = request.Read<int>();
  EquipInst* piece = avatar ? avatar->PieceInSlot(slot) : nullptr;
  const bool is_paid = piece && request.Tribe.UseStorage(piece->GetForgePrice(), DiamondEventType::AvatarStartUpgrade);
  if (!request.ReplySuccess(is_paid)) return;
  piece->Forge();
  avatar->Convert1stTo2ndAttribs();  // adds the new values of the equipment to those of the avatar
}

void UpgradePieceOfHero(TribeRequest& request) {
  EquipInst* piece = request.OwnRecord<EquipInst>(request.Read<int>());
  const auto [pay_with, to_top] = request.Read<PayWith, bool>();
  ConfirmPaidChange(request, piece && piece->Upgrade(pay_with, to_top));
}

void EvolvePiece(TribeRequest& request) {
  EquipInst* piece = request.OwnRecord<EquipInst>(request.Read<int>());
  const PayWith pay_with = request.Read<PayWith>();
  ConfirmPaidChange(request, piece && piece->Evolution(pay_with));
}

void ChooseSkill(TribeRequest& request) {
  constexpr int MaxSlots = 16;
  AvatarInst* avatar = ReadOwnAvatar(request);
  const auto [index, skill_id] = request.Read<int, int>();
  request.ReplySuccess(avatar && index < MaxSlots && avatar->ChangeSkill(index, skill_id));
}

template <bool (AvatarInst::*Improve)(int, PayWith)>
void ImproveSkill(TribeRequest& request) {
  AvatarInst* avatar = ReadOwnAvatar(request);
  const auto [skill_id, pay_with] = request.Read<int, PayWith>();
  ConfirmPaidChange(request, avatar && (avatar->*Improve)(skill_id, pay_with));
}

// --- power, formations and horses ---

void RefillPower(TribeRequest& request) {
  AvatarInst* avatar = ReadOwnAvatar(request);
  const PayWith pay_with = request.Read<PayWith>();
  if (!request.ReplySuccess(avatar && avatar->AddPower(pay_with))) return;
  request.AssumeClientKnowsBalance();
  request.Reply(avatar->Power, avatar->RemainRecoverPowerTime());
}

void PlaceAvatar(TribeRequest& request) {
  const auto [group, id, position] = request.Read<int, int, int>();
  const AvatarInst* avatar = request.OwnRecord<AvatarInst>(id);
  if (!avatar || !request.Tribe.AddAvatarToPosition(*avatar, group, position)) return request.Reply(0);
  const int proto_id = PositionInfo::GetPositionProtoID(avatar->MyType() == AvatarType::Hero, group, position);
  request.Reply(request.Tribe.GetRelateObjByProtoID<PositionInst>(proto_id));
}

void ChooseFormation(TribeRequest& request) {
  request.ConfirmLocalChange(request.Tribe.ChangeCurrentGroup(request.Read<int>()));
}

void BuyHorse(TribeRequest& request) {
  const auto [tribe_id, horse_id, pay_with] = request.Read<int, int, PayWith>();
  ConfirmPaidChange(request, DataBank().HorseDB.Find(horse_id) && request.Tribe.BuyHorse(horse_id, pay_with));
}

void MountHorse(TribeRequest& request) {
  AvatarInst* avatar = ReadOwnAvatar(request);
  const int horse_id = request.Read<int>();
  request.ConfirmLocalChange(avatar && avatar->ChangeHorse(horse_id));
}

}  // namespace

// Requests about heroes, warriors and bosses, each with the function that answers it.
std::span<const Answer> AvatarAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_CREATE_ROLEINST, CreateChief},
      {Id::EVENT_MGS_RECRUIT_AVATARINST, Recruit, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_GET_ROLEINST_BY_INSTID, GetAvatar},
      {Id::EVENT_MGS_START_AVATARUPGRADINGBYTIME, RaiseGrade},
      {Id::EVENT_MGS_AVATARINST_CANCEL_UPGRADING, CancelWait<&AvatarInst::CancelUpgrading>},
      {Id::EVENT_MGS_AVATARINST_CANCEL_EVOLUTING, CancelWait<&AvatarInst::CancelEvoluting>},
      {Id::EVENT_MGS_AVATARINST_USE_EXPWATER, Feed},
      {Id::EVENT_MGS_USE_WARRIOR_ITEM, PlaceItems},
      {Id::EVENT_MGS_AVATAR_START_EVOLUTION, Evolve, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_PLUS_STAR, AddAvatarStar},
      {Id::EVENT_MGS_FEED_AVATAR_BY_PRODUCT, Refine},
      {Id::EVENT_MGS_START_EQUIPUPGRADE2, UpgradePieceOfWarrior, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_START_EQUIPUPGRADE, UpgradePieceOfHero},
      {Id::EVENT_MGS_START_EQUIPEVOLUTION, EvolvePiece},
      {Id::EVENT_MGS_CHANGE_AVATARINSTSKILL, ChooseSkill},
      {Id::EVENT_MGS_UP_AVATARINST_UPGRADESKILL, ImproveSkill<&AvatarInst::UpgradeSkill>},
      {Id::EVENT_MGS_DO_AVATARINST_EVOLUTIONSKILL, ImproveSkill<&AvatarInst::EvolutionSkill>},
      {Id::EVENT_MGS_ADD_AVATARINST_POWER, RefillPower},
      {Id::EVENT_MGS_AVATARINST_CHANGE_POS, PlaceAvatar},
      {Id::EVENT_MGS_CHANGE_AVATAR_GROUP, ChooseFormation},
      {Id::EVENT_MGS_BUY_HORSE_BY_TRIBEINSTID_HORSEID, BuyHorse},
      {Id::EVENT_MGS_CHANGE_HORSE_BY_AVATARINSTID_HORSEID, MountHorse},
  };
  return answers;
}
