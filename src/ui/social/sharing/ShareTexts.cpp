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

struct ShareWording {
  ShareType Type;
  Table About;             // the table that contains the thing that the share is about
  std::string_view Atlas;  // the folder of its picture
  // The text after the tribe's name. {0}: grade of the share, {1}: name of the thing, {2}: number of the level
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

// Returns name and picture from the row with this id in the table, or nothing if there is no such row.
std::optional<ShareText> NameAndIcon(Table table, int id) {
  const auto of = [](const auto* row) -> std::optional<ShareText> {
    if (!row) return std::nullopt;
    return ShareText{.Info = {}, .Name = row->Name, .Atlas = {}, .Icon = row->Icon};
  };
  switch (table) {
    case Table::Tribe:
      return of(DataBank().GetTribeData(id));
    case Table::Horse:
      return of(DataBank().HorseDB.Find(id));
    case Table::Equip:
      return of(DataBank().GetEquipData(id));
    case Table::Skill:
      return of(DataBank().GetSkillData(id));
    case Table::Product:
      return of(DataBank().GetProductData(id));
    case Table::Task:
      return of(DataBank().TaskDB.Find(id));
    case Table::None:
      break;
  }
  return ShareText();
}

}  // namespace

// Returns the text and picture for a share. The text is empty if this type of share has none, or if the tables have no
// row for the thing that the share is about.
ShareText DescribeShare(const ShareInst& share) {
  const auto wording = std::ranges::find(ShareWordings, share.MyType(), &ShareWording::Type);
  if (wording == std::end(ShareWordings)) return {};
  std::optional<ShareText> text = NameAndIcon(wording->About, share.ProtoID);
  if (!text) return {};

  const int stage = share.ProtoID >= 100 ? share.ProtoID % 100 : 1;  // the last two digits of a level's id
  text->Info =
      "[ffff00]" + DisplayName(share.TribeName) + "[-]" + FormatText(wording->Pattern, share.Grade, text->Name, stage);
  text->Atlas = wording->Atlas;
  if (text->Atlas.empty()) text->Icon.clear();
  return *text;
}
