#include "ui/social/sharing/ShareTexts.h"

#include <algorithm>
#include <optional>

#include "data/LocalDataManager.h"
#include "data/rows/EquipRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/SkillRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/social/ShareInst.h"
#include "platform/ui/DisplayText.h"

namespace {

enum class Table { None, Tribe, Horse, Equip, Skill, Product, Task };

// The text of a share: a message to other players about what a tribe has achieved, or its request for help.
struct ShareWording {
  ShareType Type;
  Table About;             // the table with the thing that the share is about, such as the new horse
  std::string_view Atlas;  // the folder of that thing's picture
  // The text after the tribe's name. {0}: the share's Grade, {1}: name of the thing, {2}: number of the level
  std::string_view Pattern;
};

const ShareWording ShareWordings[] = {
    {ShareType::PortCarrier, Table::None, "", "请求帮助完成一个货箱交易"},
    {ShareType::IslandExplorer, Table::Tribe, "", "请求帮助完成一次远征战斗"},
    {ShareType::VIP, Table::None, "", "晋升[ff0000]VIP{0}[-]"},
    {ShareType::NewHorse, Table::Horse, "Skill", "获得新坐骑---[00ff00]{1}[-]"},
    {ShareType::EquipEvolution, Table::Equip, "Equip", "获得装备---[00ff00]{1}[-]"},
    {ShareType::SkillEvolution, Table::Skill, "Skill", "已拥有[ff0000]{0}星[-]技能---[00ff00]{1}[-]"},
    {ShareType::SeedFarm, Table::Product, "Product", "的农田种下[ff0000]{1}[-]"},
    {ShareType::Port, Table::Task, "Map", "成功完成[ffff00]{1}[-]任务"},
    {ShareType::ThreeStar, Table::Task, "Map", "成功完成[ffff00]{1}[-]任务"},
    {ShareType::Island, Table::Task, "Map", "登上[ffff00]{1}[-]王座"},
    {ShareType::Elite, Table::Task, "Map", "在[ffff00]{1}[-]中闯过第[ffff00]{2}[-]关"},
    {ShareType::RankRaise, Table::Task, "Map", "的[ffff00]{1}[-]排名提升至[ffff00]{0}[-]"},
};

// What a share (a message to other players) is about, such as a certain horse.
struct Thing {
  std::string Name, Icon;
};

// Returns the row's name and icon, or nothing if the row is null.
template <class Row>
std::optional<Thing> ThingFrom(const Row* row) {
  if (!row) return std::nullopt;
  return Thing{row->Name, row->Icon};
}

// Returns the thing with this id from the table, or nothing if the table has no such row.
std::optional<Thing> FindThing(Table table, int id) {
  switch (table) {
    case Table::Tribe:
      return ThingFrom(DataBank().GetTribeData(id));
    case Table::Horse:
      return ThingFrom(DataBank().HorseDB.Find(id));
    case Table::Equip:
      return ThingFrom(DataBank().GetEquipData(id));
    case Table::Skill:
      return ThingFrom(DataBank().GetSkillData(id));
    case Table::Product:
      return ThingFrom(DataBank().GetProductData(id));
    case Table::Task:
      return ThingFrom(DataBank().TaskDB.Find(id));
    case Table::None:
      break;
  }
  return Thing();  // the text of this share mentions no thing
}

}  // namespace

// Returns the text and the picture for a share. The text is empty if the share cannot be described.
ShareText DescribeShare(const ShareInst& share) {
  const auto wording = std::ranges::find(ShareWordings, share.MyType(), &ShareWording::Type);
  if (wording == std::end(ShareWordings)) return {};
  const std::optional<Thing> thing = FindThing(wording->About, share.ProtoID);
  if (!thing) return {};

  const std::string yellow_name = "[ffff00]" + DisplayName(share.TribeName) + "[-]";
  const int level_number = share.ProtoID >= 100 ? share.ProtoID % 100 : 1;  // the last two digits of a level's id
  const bool has_picture = !wording->Atlas.empty();
  return {.Info = yellow_name + FormatText(wording->Pattern, share.Grade, thing->Name, level_number),
          .Name = thing->Name,
          .Atlas = wording->Atlas,
          .Icon = has_picture ? thing->Icon : ""};
}
