#include <filesystem>
#include <numeric>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/tasks/CombatInst.h"
#include "net/protocol/NetProtocol.h"
#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/base/Texts.h"
#include "platform/base/xml/Xml.h"
#include "platform/draw/Pixels.h"
#include "platform/model/Clip.h"
#include "platform/scene/DefaultLook.h"
#include "platform/sound/Sound.h"
#include "platform/storage/Resources.h"
#include "tests/support/Play.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"

// Finds mistakes in content/, such as the name of a picture, template, sound or text that does not exist. The game only
// logs such a name and goes on: the player sees an empty place, or the key instead of the text.

namespace {

using Names = std::vector<std::string>;

// Returns the paths of all files below a folder, relative to it and without extension.
Names FilesBelow(const std::string& folder) {
  Names names;
  for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
    if (file.is_regular_file()) names.push_back(file.path().lexically_relative(folder).replace_extension().string());
  }
  return names;
}

bool IsPicture(const std::string& path) { return !Resources::Find("Pictures/" + path, {".svg", ".png"}).empty(); }
bool IsTemplate(const std::string& path) { return !Resources::Find("Bundles/" + path, {".xml"}).empty(); }

// Whether a text looks like the path of a picture, a template or a sound that does not exist.
bool LeadsNowhere(const std::string& text) {
  const std::size_t slash = text.find('/');
  if (slash == 0 || slash == text.npos || text.ends_with('/') || text.find_first_of(" .{") != text.npos) return false;
  const std::string folder = text.substr(0, slash);
  if (folder == "Sounds" || folder == "Music") return !SoundClip(text);
  const auto is_below = [&](const char* top) { return std::filesystem::is_directory(top + folder); };
  if (!is_below("content/Pictures/") && !is_below("content/Bundles/")) return false;
  return !IsPicture(text) && !IsTemplate(text) && !Atlas::Find(text);
}

void ForEachElement(XmlElement element, const std::function<void(XmlElement)>& visit) {
  visit(element);
  for (XmlElement child = element.FirstChild(); child; child = child.Next()) ForEachElement(child, visit);
}

// Calls `visit` for each template and each scene. The arguments are its path, such as "Bundles/UI/UIOption", and its
// top object.
void ForEachTemplate(const std::function<void(const std::string&, const SceneObject&)>& visit) {
  for (const std::string& name : FilesBelow("content/Scenes")) {
    if (const SceneObject* scene = Templates::FindScene(name)) visit("Scenes/" + name, *scene);
  }
  for (const std::string& path : FilesBelow("content/Bundles")) {
    if (path.starts_with("XmlDB/")) continue;
    if (const SceneObject* original = Templates::Find(path)) visit("Bundles/" + path, *original);
  }
}

void ForEachObjectBelow(const SceneObject& top, const std::function<void(const SceneObject&)>& visit) {
  for (const SceneObject* child : top.Children()) {
    visit(*child);
    ForEachObjectBelow(*child, visit);
  }
}

// Whether one name is the beginning of the other, or they differ by at most two typing errors (their edit distance).
bool IsNearly(std::string_view name, std::string_view other) {
  if (name.starts_with(other) || other.starts_with(name)) return true;
  // changes[i] is the edit distance between the letters of `name` read so far and the first i letters of `other`.
  std::vector<std::size_t> changes(other.size() + 1);
  std::iota(changes.begin(), changes.end(), 0);
  for (const char letter : name) {
    std::size_t diagonal = changes[0]++;
    for (std::size_t i = 0; i < other.size(); ++i) {
      const std::size_t replaced = diagonal + (letter != other[i]);
      diagonal = changes[i + 1];
      changes[i + 1] = std::min({replaced, changes[i] + 1, changes[i + 1] + 1});
    }
  }
  return changes.back() <= 2;
}

// Finds objects whose names are misspelt. The fields of a component refer to objects below it, and usually a field has
// the same name as its object. If no field has the name of `object`, but an empty field has nearly the same name, the
// object was probably meant for this field. Then this function returns the field, and otherwise null.
//
// Some buttons need no field: a click on the button UIBtnBuy calls the operation OnClickBuy of a component, because the
// names match. For such a button, this function also returns null.
const ClassField* MissedReference(const SceneObject& object) {
  const std::string& name = object.Name();
  // Objects such as "Slot0" and "Slot1" belong to a list that is named "Slot".
  const std::string_view name_of_list = std::string_view(name).substr(0, name.find_last_not_of("0123456789") + 1);
  const ClassField* missed = nullptr;
  for (const SceneObject* above = object.Parent(); above; above = above->Parent()) {
    for (const Component* owner : above->All<Component>()) {
      for (const auto& [operation, call] : owner->Class().Operations) {
        if (IsNamedAfter(operation, name)) return nullptr;
      }
      for (const auto& field : owner->Class().Fields) {
        if (field->Name == name || (field->IsList() && field->Name == name_of_list)) return nullptr;
        // If the template of a panel has no object named UIBtnClose, one is created. So the panel's field UIBtnClose is
        // not empty, even if the template has a close button with a misspelt name.
        const bool is_missing = field->IsReference() && (field->IsEmpty(*owner) || field->Name == "UIBtnClose");
        if (is_missing && IsNearly(name, field->Name)) missed = field.get();
      }
    }
  }
  return missed;
}

// A file of src/ as one long line without comments, in which the tests search for calls and texts.
struct SourceFile {
  std::string Path, Code;

  static std::vector<SourceFile> All() {
    std::vector<SourceFile> files;
    for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
      if (!file.is_regular_file()) continue;
      const std::string text = ReadFile(file.path()).value();
      files.push_back({file.path()});
      std::string& code = files.back().Code;
      for (std::string_view line : Split(text, '\n')) code.append(Trim(line.substr(0, line.find("// ")))) += ' ';
    }
    return files;
  }

  // Finds all calls that begin like this, such as "Warn(". Returns what follows, up to the end of the first argument.
  Names After(std::string_view beginning) const {
    Names found;
    for (std::size_t at = Code.find(beginning); at != Code.npos; at = Code.find(beginning, at + 1)) {
      std::size_t end = Code.find('(', at) + 1;
      for (int depth = 0; end < Code.size() && (depth > 0 || (Code[end] != ',' && Code[end] != ')')); ++end) {
        depth += (Code[end] == '(' || Code[end] == '{') - (Code[end] == ')' || Code[end] == '}');
      }
      found.push_back(Code.substr(at + beginning.size(), end - at - beginning.size()));
    }
    return found;
  }
};

// Returns the string literals in C++ code, in which the tests look for names of pictures, templates and texts. Leaves
// out literals beside a +, because they are only parts of a longer string.
Names WholeLiterals(std::string_view code) {
  Names found;
  for (std::size_t at = code.find('"'); at != code.npos;) {
    std::size_t end = at;
    if (at == 0 || code[at - 1] != '\'') {  // the character '"' does not begin a text
      for (++end; end < code.size() && code[end] != '"'; ++end) end += code[end] == '\\';
      if (end >= code.size()) break;
      const bool is_piece = code.substr(0, at).ends_with("+ ") || code.substr(end + 1).starts_with(" +");
      if (!is_piece && end > at + 1) found.emplace_back(code.substr(at + 1, end - at - 1));
    }
    at = code.find('"', end + 1);
  }
  return found;
}

class Content : public Play {
 protected:
  Content() { Resources::SetFolders({"content"}); }
  ~Content() override { Log::CurrentLevel = m_level; }

  static void Expect(bool is_there, const std::string& where, std::string_view name) {
    if (!is_there) ADD_FAILURE() << where << " names " << name << ", which is not there";
  }

 private:
  LogLevel m_level = Log::CurrentLevel;
};

// The columns Icon and PrefabName of the tables contain names of files. Each of these files must exist, in one of the
// folders that `columns` lists for the column.
TEST_F(Content, HasWhatTheTablesName) {
  struct NamingColumn {
    std::string Table, Name;
    Names Folders;  // each file that this column names must be in one of these folders
  };
  const NamingColumn columns[] = {
      {"Activity", "Icon", {"Pictures/Map"}},
      {"Avatar", "Icon", {"Pictures/Warrior"}},
      {"Avatar", "PrefabName", {"Bundles/Avatar"}},
      {"Buff", "PrefabName", {"Bundles/Buff"}},
      {"Building", "Icon", {"Pictures/Scene"}},
      {"Building", "PrefabName", {"Bundles/Building"}},
      {"Equip", "Icon", {"Pictures/Equip"}},
      {"Equip", "PrefabName", {"Bundles/Equip"}},
      {"Goods", "Icon", {"Pictures/Store", "Pictures/Skill"}},
      {"Horse", "Icon", {"Pictures/Skill"}},
      {"Horse", "PrefabName", {"Bundles/Horse"}},
      {"Makeup", "PrefabName", {"Bundles/Makeup"}},
      {"Mission", "Icon", {"Pictures/Mission"}},
      {"Mission", "PrefabName", {"Bundles/Mission"}},
      {"Product",
       "Icon",
       {"Pictures/Product", "Pictures/Item", "Pictures/Warrior", "Pictures/Skill", "Pictures/Store"}},
      {"Product", "PrefabName", {"Bundles/Product"}},
      {"Promotion", "Icon", {"Bundles/Button"}},
      {"Skill", "Icon", {"Pictures/Skill"}},
      {"Skill", "PrefabName", {"Bundles/Skill/Warrior", "Bundles/Skill/Hero", "Bundles/Skill/Building"}},
      {"Task", "Icon", {"Pictures/Map"}},
      {"Task", "PrefabName", {"Bundles/Task"}},
      {"Tribe", "Icon", {"Pictures/SceneBG"}},
  };
  for (const std::string& table : FilesBelow("content/Bundles/XmlDB")) {
    const XmlDocument document(Resources::Text("Bundles/XmlDB/" + table).value());
    ForEachElement(document.Root(), [&](XmlElement row) {
      for (const std::string name : {"Icon", "PrefabName"}) {
        const char* value = row.Attribute(name);
        if (!value || !*value) continue;
        if (table == "LocalPromotionData" && name == "PrefabName") continue;  // see EveryTemplate.OfAMenuEntryExists
        const auto has_it = [&](const std::string& folder) {
          return !Resources::Find(folder + "/" + value, {".svg", ".png", ".xml"}).empty();
        };
        const auto finds_it = [&](const NamingColumn& each) {
          const bool is_this = "Local" + each.Table + "Data" == table && each.Name == name;
          return is_this && std::ranges::any_of(each.Folders, has_it);
        };
        Expect(std::ranges::any_of(columns, finds_it), table + ":" + std::to_string(row.Line()) + " " + name, value);
      }
    });
  }
}

// The name of a field tells what its value must be: the key of a text, a picture, a sound and so on.
TEST_F(Content, HasWhatTheTemplatesName) {
  const auto check = [](const std::string& where, std::string_view field, const std::string& value) {
    const bool is_key = field.ends_with("Key") || field == "Title" || field == "OperationName";
    if (is_key) return Expect(Texts::Has(value), where, value);
    if (field == "MainTexture" || field == "PictureName") return Expect(IsPicture(value), where, value);
    if (field == "AtlasName" || field == "Folders") return Expect(Atlas::Find(value), where, value);
    if (field == "Sets") return Expect(!Clip::LoadSet(value).empty(), where, value);
    if (field == "DefaultClip") return Expect(static_cast<bool>(Clip::Load(value)), where, value);
    if (field.starts_with("Prefab") && value.find('/') != value.npos) return Expect(IsTemplate(value), where, value);
    if (field.starts_with("Audio") || field == "Sound") {
      return Expect(static_cast<bool>(SoundClip(where.ends_with("/BGMusic") ? "Music/" + value : value)), where, value);
    }
    Expect(!LeadsNowhere(value), where, value);
  };
  ForEachTemplate([&](const std::string& file, const SceneObject& original) {
    const XmlDocument document(Resources::Text(file).value());
    ForEachElement(document.Root(), [&](XmlElement element) {
      element.ForEachAttribute([&](std::string_view field, std::string_view values) {
        for (std::string_view value : Split(values, ';')) {
          if (!value.empty()) check(file, field.substr(field.find('.') + 1), std::string(Trim(value)));
        }
      });
    });
    for (const Sprite* each : original.AllBelow<Sprite>()) {
      const std::string path = (each->AtlasName().empty() ? "" : each->AtlasName() + "/") + each->SpriteName();
      Expect(each->SpriteName().empty() || IsPicture(path), file, path);
    }
  });
}

// Checks the string literals in the source code. If a literal looks like the path of a picture, a template or a sound,
// the path must exist. If a literal is the first argument of Warn or a similar function, it is the key of a text, and
// this text must exist.
TEST_F(Content, HasWhatTheCodeNames) {
  for (const SourceFile& file : SourceFile::All()) {
    for (const std::string& each : WholeLiterals(file.Code)) {
      Expect(!LeadsNowhere(each) || IsTemplate("UI/" + each), file.Path, each);
    }
    for (const char* takes_a_key : {"Texts::Get(", "Warn(", "ShowTitle(", "GiveUp(", "CancelStart("}) {
      for (const std::string& argument : file.After(takes_a_key)) {
        for (const std::string& key : WholeLiterals(argument)) Expect(Texts::Has(key), file.Path, key);
      }
    }
  }
}

// The code puts some names of pictures and some keys of texts together: from a prefix, which may be empty, and the name
// of a member of an enumeration. For example, "Map/Icon" and TaskEventType::Transport give "Map/IconTransport".
TEST_F(Content, HasWhatTheCodePutsTogether) {
  const auto joined = [](const std::string& prefix, std::span<const EnumName> members) {
    Names names;
    for (const EnumName& each : members) {
      if (each.Name != "None") names.push_back(prefix + std::string(each.Name));
    }
    return names;
  };
  for (const Names& keys :
       {joined("", DBRetType::Names()), joined("", CombatErrorEnum::Names()), joined("", AttribType::Names()),
        joined("", LevelColor::Names()), joined("", AvatarBattleType::Names()), joined("Rule", StarRule::Names()),
        joined("Short", StarRule::Names()), joined("Event", TaskEventType::Names()),
        joined("Info", TaskEventType::Names())}) {
    for (const std::string& each : keys) Expect(Texts::Has(each), "The code", each);
  }
  for (const Names& paths :
       {joined("Attrib/Property", AttribType::Names()), joined("Card/BG_", LevelColor::Names()),
        joined("Attrib/Catalog", AvatarCatalog::Names()), joined("Map/Icon", TaskEventType::Names())}) {
    for (const std::string& each : paths) Expect(IsPicture(each), "The code", each);
  }
}

// A building without a place would not appear in the village. And a building to the left of StartPoint or to the right
// of EndPoint could be out of sight, because the camera looks only a little beyond these points.
TEST_F(Content, HasAPlaceForEachBuildingOfAVillage) {
  LocalDataManager::Instance().LoadData();
  const SceneObject* home = Templates::FindScene("home");
  const HomeManager* manager = home->AllBelow<HomeManager>().front();
  std::set<int> placed;
  for (const ScenePlace* place : home->AllBelow<ScenePlace>()) {
    if (!DataBank().BuildingDB.Find(place->ProtoID)) continue;
    placed.insert(place->ProtoID);
    const float x = place->Object().Position.x;
    EXPECT_TRUE(x > manager->StartPoint->Position.x && x < manager->EndPoint->Position.x)
        << place->ProtoID << " is out of reach";
  }
  for (const TribeBuildingData& each : DataBank().GetTribeBuildingDataList(CommonManager::PlayerTribeProtoID)) {
    EXPECT_TRUE(placed.contains(each.BuildingID)) << each.BuildingID << " has no place";
  }
}

// Searches the code for calls such as UIManager::Show<UIOption>(), which need the template UI/UIOption.
TEST_F(Content, HasATemplateForEachPanelThatIsOpened) {
  // The game itself never opens these panels, so they need no template.
  const Names never_opened = {"UIPKBattleInfo", "UITribePowerInfo"};
  for (const SourceFile& file : SourceFile::All()) {
    for (const char* opens : {"Show<", "Replace<", "Add<"}) {
      for (const char* before : {"UIManager::", " "}) {
        for (const std::string& call : file.After(std::string(before) + opens)) {
          const std::string kind = call.substr(0, call.find('>'));
          if (!ClassInfo::Find(kind) || std::ranges::count(never_opened, kind) > 0) continue;
          // Without an explicit template, a panel is created from the one that is named like its class.
          const bool names_templates = call.find(".Template") != call.npos;
          for (const std::string& name : names_templates ? WholeLiterals(call) : Names{kind}) {
            Expect(IsTemplate("UI/" + name), file.Path, "UI/" + name);
          }
        }
      }
    }
  }
}

// A button or label that its template does not describe gets a default look, which players should never see. The log
// names each of them.
TEST_F(Content, LeavesNothingToTheDefaultLook) {
  Log::CurrentLevel = LogLevel::Test;
  // This XML describes none of the dialog's parts, so they get a default look. The ASSERT below checks that the
  // function reports_default_look finds them in the log.
  Build("<ConfirmDlg/>");
  const auto reports_default_look = [](const std::string& line) {
    const bool is_as_designed = line.find(".UIBtnClose ") != line.npos;  // the round button that all panels have
    return line.ends_with("has a default look") && !is_as_designed;
  };
  ASSERT_TRUE(std::ranges::any_of(Logged(), reports_default_look));

  ForEachTemplate([](const std::string&, const SceneObject&) {});  // loads them all
  for (const std::string& line : Logged()) EXPECT_FALSE(reports_default_look(line)) << line;
}

// A component fills its fields with the objects below it that have the same names. If the name of an object is
// misspelt, an optional field stays empty, and the game does not report that.
TEST_F(Content, MisspellsNoNameOfAReference) {
  ForEachTemplate([](const std::string& file, const SceneObject& original) {
    ForEachObjectBelow(original, [&file](const SceneObject& object) {
      const bool is_unnamed = ClassInfo::Find(object.Name());
      const ClassField* missed = is_unnamed ? nullptr : MissedReference(object);
      EXPECT_FALSE(missed) << file << " has " << object.Name() << ", and nothing that " << missed->Name << " could be";
    });
  });
}

// Each picture must load without an error, and must not be completely transparent.
TEST_F(Content, HasOnlyPicturesThatCanBeDrawn) {
  constexpr int Side = 48;
  for (const std::string& name : FilesBelow("content/Pictures")) {
    EXPECT_TRUE(Picture::Load(name)) << name;
    const std::string path = Resources::Find("Pictures/" + name, {".svg", ".png"});
    const std::string file = ReadFile(path).value_or("");
    Pixels pixels = path.ends_with(".png") ? Pixels::ReadPng(file) : Pixels(Side, Side);
    EXPECT_EQ(path.ends_with(".png") ? "" : pixels.DrawSvg(file), "") << name;
    const bool shows_something = pixels && std::any_of(pixels.Row(0), pixels.Row(pixels.Height()), std::identity());
    EXPECT_TRUE(shows_something) << name;
  }
}

}  // namespace
