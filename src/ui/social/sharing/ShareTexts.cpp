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
  // The table with the horse, level or other object that the message is about. None if there is no such object.
  Table About;
  std::string_view Atlas;  // the folder with the pictures of these objects
  // The text after the tribe's name. {0}: VIP level, stars or rank. {1}: name, such as that of a new horse. {2}: number
  // of a level.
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

// The horse, level or other object that a message to other players is about.
struct Subject {
  std::string Name, Icon;  // Icon is the name of its picture
};

// Returns the row's name and icon, or nothing if the row is null.
template <class Row>
std::optional<Subject> SubjectFrom(const Row* row) {
  if (!row) return std::nullopt;
  return Subject{row->Name, row->Icon};
}

// Finds the object that a message is about: the row with this id. Returns nothing if the table has no such row. For
// Table::None, returns an object without name and picture.
std::optional<Subject> FindSubject(Table table, int id) {
  switch (table) {
    case Table::Tribe:
      return SubjectFrom(DataBank().GetTribeData(id));
    case Table::Horse:
      return SubjectFrom(DataBank().HorseDB.Find(id));
    case Table::Equip:
      return SubjectFrom(DataBank().GetEquipData(id));
    case Table::Skill:
      return SubjectFrom(DataBank().GetSkillData(id));
    case Table::Product:
      return SubjectFrom(DataBank().GetProductData(id));
    case Table::Task:
      return SubjectFrom(DataBank().TaskDB.Find(id));
    case Table::None:
      break;
  }
  return Subject();
}

}  // namespace

// Returns the text and the picture for a share. Both are empty if the client does not know what the share is about.
ShareText DescribeShare(const ShareInst& share) {
  const auto wording = std::ranges::find(ShareWordings, share.MyType(), &ShareWording::Type);
  if (wording == std::end(ShareWordings)) return {};
  const std::optional<Subject> subject = FindSubject(wording->About, share.ProtoID);
  if (!subject) return {};

  const std::string yellow_name = "[ffff00]" + DisplayName(share.TribeName) + "[-]";
  // The last two digits of the level's id. Only the text for ShareType::Elite shows them.
  const int level_number = share.ProtoID >= 100 ? share.ProtoID % 100 : 1;
  const bool has_picture = !wording->Atlas.empty();
  return {.Info = yellow_name + FormatText(wording->Pattern, share.Grade, subject->Name, level_number),
          .Name = subject->Name,
          .Atlas = wording->Atlas,
          .Icon = has_picture ? subject->Icon : ""};
}
