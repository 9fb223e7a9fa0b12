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
#include "sandbox/answers/Visit.h"
#include "sandbox/world/World.h"

namespace {

// The avatar that the request names first; null for another tribe's.
AvatarInst* AskedAvatar(Visit& visit) { return visit.Own<AvatarInst>(visit.Request.ReadInt32()); }

// For a rule that the client has applied, with its price, before it asked.
void Confirm(Visit& visit, bool is_done) {
  visit.Confirm(is_done);
  visit.AgreeOnPurse();
}

// --- joining ---

void CreateChief(Visit& visit) {
  const auto [proto_id, tribe_id, grade, name] = visit.Request.Read<int, int, int, std::string>();
  const AvatarData* row = DataBank().AvatarDB.Find(proto_id);
  const bool may_lead = row && row->CanLord && row->MyType() == AvatarType::Hero && visit.Tribe.MasterInstID == 0;
  visit.Reply(may_lead ? Enlist(visit.Tribe, proto_id, visit.Tribe.Grade, name) : nullptr);
  visit.AgreeOnPurse();  // the client gives the tribe his name, too
}

void Recruit(Visit& visit) {
  const auto [proto_id, use_res] = visit.Request.Read<int, bool>();
  const AvatarData* row = DataBank().AvatarDB.Find(proto_id);
  const ProductData* price = DataBank().GetProductData(proto_id);
  const bool is_offered = row && row->CanLord && price && !visit.Tribe.FindAvatarInstByProtoID(proto_id);
  if (!is_offered ||
      !visit.Tribe.Pay({{price->ResourceID1, price->ResourceNum1}}, use_res, DiamondEventType::BossRecruit, 0, 0)) {
    return visit.Reply(0);
  }
  visit.AgreeOnPurse();
  visit.Reply(EnlistNewcomer(visit.Tribe, proto_id));
}

void GetAvatar(Visit& visit) { visit.Reply(AvatarInfo::GetInst(visit.Request.ReadInt32())); }

// --- growing. It takes no time, since the client never asks to end a wait. ---

void PayForGrades(TribeInst& tribe, int from, int to) {
  for (int grade = from; grade < to; ++grade)
    tribe.DoAddExp(TribeInfo::GetTribeExpByEventType(TribeExpEvent::UpgradeWarrior, grade));
}

void RaiseGrade(Visit& visit) {
  AvatarInst* avatar = AskedAvatar(visit);
  const bool use_res = visit.Request.ReadBoolean();
  if (!visit.Say(avatar && avatar->CanUpgrade(false) && avatar->StartUpgradingByTime(use_res))) return;
  avatar->FinishUpgrading();
  PayForGrades(visit.Tribe, avatar->Grade - 1, avatar->Grade);
  visit.Reply(avatar);
  visit.ReplyDiamonds();
  visit.Reply(0);
}

template <bool (AvatarInst::*Cancel)()>
void CancelWait(Visit& visit) {
  AvatarInst* avatar = AskedAvatar(visit);
  Confirm(visit, avatar && (avatar->*Cancel)());
}

// Souls teach; a boss is also given what he likes to eat.
void Feed(Visit& visit) {
  AvatarInst* avatar = AskedAvatar(visit);
  const ProductStacks products = ReadProducts(visit.Request);
  if (!avatar) return visit.Reply(0);
  const bool is_meal = std::ranges::all_of(
      products, [avatar](const ProductStack& each) { return each.MyData() && Boss::Likes(*avatar, *each.MyData()); });
  const int old_grade = avatar->Grade;
  visit.Reply(is_meal ? avatar->FeedAvatarByProduct(products) : avatar->UseExpWater(products));
  PayForGrades(visit.Tribe, old_grade, avatar->Grade);
}

void PlaceItems(Visit& visit) {
  AvatarInst* avatar = AskedAvatar(visit);
  const auto [slot, remove, product_id] = visit.Request.Read<int, bool, int>();
  visit.Reply(avatar && !remove ? avatar->UseProductInSlot(slot, product_id) : 0);
}

void Evolve(Visit& visit) {
  AvatarInst* avatar = AskedAvatar(visit);
  const bool use_res = visit.Request.ReadBoolean();
  if (!visit.Say(avatar && avatar->StartEvolution(use_res))) return;
  if (avatar->IsEvoluting) avatar->FinishEvolution();
  visit.AgreeOnPurse();
  visit.Reply(avatar);
}

void AddAvatarStar(Visit& visit) {
  AvatarInst* avatar = AskedAvatar(visit);
  const bool is_rebirth = avatar && avatar->Stars == AvatarInst::MaxStars;
  if (!visit.Say(avatar && avatar->PlusStars(false))) return;
  if (is_rebirth) ++avatar->Age;
  visit.Reply(avatar);
}

// Each stone raises one attribute by a little, but none that he has no use for.
void Refine(Visit& visit) {
  const auto [id, times] = visit.Request.Read<int, int>();
  TribeInst& tribe = visit.Tribe;
  AvatarInst* avatar = visit.Own<AvatarInst>(id);
  if (!avatar) avatar = tribe.FindAvatarInstByProtoID(id);
  constexpr int Stone = CommonManager::RefineStoneProductID;
  if (!visit.Say(avatar && times > 0 && tribe.UseStorage(Stone, times, DiamondEventType::AvatarUseProduct, 0, 0))) {
    return;
  }
  std::vector<int> attributes = RefinedAttributes();
  std::erase(attributes, avatar->CurAttPhysx() > 0 ? AttribType::AttMagic : AttribType::AttPhysx);
  std::map<int, int> gains;
  for (int time = 0; time < times; ++time) gains[DrawFrom(attributes)] += Dice().Next(1, 4);
  for (const auto& [attribute, gain] : gains)
    avatar->AddAttribInstValueByOrder(AttribType(attribute), static_cast<float>(gain));
  avatar->Convert1stTo2ndAttribs();
  if (!CommonManager::IsToday(ToDate(tribe.LastFinishOrderTimeOA2))) tribe.OrderFinishCountToday2 = 0;
  tribe.OrderFinishCountToday2 += times;
  tribe.LastFinishOrderTimeOA2 = CommonManager::CurDateTimeOA();
  visit.Reply(avatar, static_cast<int>(gains.size()));
  for (const auto& [attribute, gain] : gains) visit.Reply(attribute, gain);
}

// --- equipment and skills ---

void ForgePiece(Visit& visit) {
  AvatarInst* avatar = AskedAvatar(visit);
  const int slot = visit.Request.ReadInt32();
  EquipInst* piece = avatar ? avatar->PieceInSlot(slot) : nullptr;
  if (!visit.Say(piece && visit.Tribe.UseStorage(piece->GetForgePrice(), DiamondEventType::AvatarStartUpgrade, 0, 0)))
    return;
  piece->Forge();
  avatar->Convert1stTo2ndAttribs();
}

void RaisePiece(Visit& visit) {
  EquipInst* piece = visit.Own<EquipInst>(visit.Request.ReadInt32());
  const auto [use_res, to_top] = visit.Request.Read<bool, bool>();
  Confirm(visit, piece && piece->Upgrade(use_res, to_top));
}

void EvolvePiece(Visit& visit) {
  EquipInst* piece = visit.Own<EquipInst>(visit.Request.ReadInt32());
  const bool use_res = visit.Request.ReadBoolean();
  Confirm(visit, piece && piece->Evolution(use_res));
}

void ChooseSkill(Visit& visit) {
  constexpr int MostSlots = 16;
  AvatarInst* avatar = AskedAvatar(visit);
  const auto [index, skill_id] = visit.Request.Read<int, int>();
  visit.Say(avatar && index < MostSlots && avatar->ChangeSkill(index, skill_id));
}

template <bool (AvatarInst::*Improve)(int, bool)>
void ImproveSkill(Visit& visit) {
  AvatarInst* avatar = AskedAvatar(visit);
  const auto [skill_id, use_res] = visit.Request.Read<int, bool>();
  Confirm(visit, avatar && (avatar->*Improve)(skill_id, use_res));
}

// --- power, formations and horses ---

void RefillPower(Visit& visit) {
  AvatarInst* avatar = AskedAvatar(visit);
  const bool use_res = visit.Request.ReadBoolean();
  if (!visit.Say(avatar && avatar->AddPower(use_res))) return;
  visit.AgreeOnPurse();
  visit.Reply(avatar->Power, avatar->RemainRecoverPowerTime());
}

void SeatAvatar(Visit& visit) {
  const auto [group, id, position] = visit.Request.Read<int, int, int>();
  const AvatarInst* avatar = visit.Own<AvatarInst>(id);
  if (!avatar || !visit.Tribe.AddAvatarToPosition(*avatar, group, position)) return visit.Reply(0);
  const int seat = PositionInfo::GetPositionProtoID(avatar->MyType() == AvatarType::Hero, group, position);
  visit.Reply(visit.Tribe.GetRelateObjByProtoID<PositionInst>(seat));
}

void ChooseFormation(Visit& visit) { visit.Confirm(visit.Tribe.ChangeCurrentGroup(visit.Request.ReadInt32())); }

void BuyHorse(Visit& visit) {
  const auto [tribe_id, horse_id, use_res] = visit.Request.Read<int, int, bool>();
  Confirm(visit, DataBank().HorseDB.Find(horse_id) && visit.Tribe.BuyHorse(horse_id, use_res));
}

void MountHorse(Visit& visit) {
  AvatarInst* avatar = AskedAvatar(visit);
  const int horse_id = visit.Request.ReadInt32();
  visit.Confirm(avatar && avatar->ChangeHorse(horse_id));
}

}  // namespace

std::span<const Answer> AvatarAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_CREATE_ROLEINST, CreateChief},
      {Id::EVENT_MGS_RECRUIT_AVATARINST, Recruit, Answer::AfterReply},
      {Id::EVENT_MGS_GET_ROLEINST_BY_INSTID, GetAvatar},
      {Id::EVENT_MGS_START_AVATARUPGRADINGBYTIME, RaiseGrade},
      {Id::EVENT_MGS_AVATARINST_CANCEL_UPGRADING, CancelWait<&AvatarInst::CancelUpgrading>},
      {Id::EVENT_MGS_AVATARINST_CANCEL_EVOLUTING, CancelWait<&AvatarInst::CancelEvoluting>},
      {Id::EVENT_MGS_AVATARINST_USE_EXPWATER, Feed},
      {Id::EVENT_MGS_USE_WARRIOR_ITEM, PlaceItems},
      {Id::EVENT_MGS_AVATAR_START_EVOLUTION, Evolve, Answer::AfterReply},
      {Id::EVENT_MGS_PLUS_STAR, AddAvatarStar},
      {Id::EVENT_MGS_FEED_AVATAR_BY_PRODUCT, Refine},
      {Id::EVENT_MGS_START_EQUIPUPGRADE2, ForgePiece, Answer::AfterReply},
      {Id::EVENT_MGS_START_EQUIPUPGRADE, RaisePiece},
      {Id::EVENT_MGS_START_EQUIPEVOLUTION, EvolvePiece},
      {Id::EVENT_MGS_CHANGE_AVATARINSTSKILL, ChooseSkill},
      {Id::EVENT_MGS_UP_AVATARINST_UPGRADESKILL, ImproveSkill<&AvatarInst::UpgradeSkill>},
      {Id::EVENT_MGS_DO_AVATARINST_EVOLUTIONSKILL, ImproveSkill<&AvatarInst::EvolutionSkill>},
      {Id::EVENT_MGS_ADD_AVATARINST_POWER, RefillPower},
      {Id::EVENT_MGS_AVATARINST_CHANGE_POS, SeatAvatar},
      {Id::EVENT_MGS_CHANGE_AVATAR_GROUP, ChooseFormation},
      {Id::EVENT_MGS_BUY_HORSE_BY_TRIBEINSTID_HORSEID, BuyHorse},
      {Id::EVENT_MGS_CHANGE_HORSE_BY_AVATARINSTID_HORSEID, MountHorse},
  };
  return answers;
}
