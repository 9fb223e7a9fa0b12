#include "platform/scene/Template.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <unordered_set>

#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/base/xml/Xml.h"
#include "platform/scene/Component.h"
#include "platform/storage/Resources.h"

// Reads a template: each element is an object whose tag names its component ("Object" has none), attributes are the
// fields of the object and of the component.
//
//   <UIOption Width="700" Height="500">
//     <Sprite Name="Back" Position="0,40"/>
//     <Button Name="UIBtnClose" OnClick="OnClickBtnClose">
//       <Component Class="TweenScale" Duration="0.2"/>      another component of the same object
//     </Button>
//     <Sprite.TweenScale SpriteName="Coin" Duration="0.2" TweenScale.On="false"/>
//                                                            the same, short: a field goes to the first that has it
//     <Use Template="UI/UIPriceItem" Name="Price"/>          a copy of another template
//   </UIOption>
//
// A reference points to the object of its name below its component, or to those that an attribute names: "Back",
// "Top/Back", several for a list: "First;Second". A reference that finds nothing gets a default look, unless the
// attribute is there and empty, or the class calls the field optional.
class TemplateFile {
 public:
  TemplateFile(std::string_view name, std::string text) : m_name(name), m_document(std::move(text)) {}

  std::unique_ptr<SceneObject> Read() {
    if (!m_document.Error().empty()) {
      Log::Write(LogLevel::Error, m_name + ": " + m_document.Error());
      Resources::ReportDamage(m_name);
      return nullptr;
    }
    std::unique_ptr<SceneObject> root = ReadObject(m_document.Root());
    if (!root) return nullptr;
    if (!m_document.Root().Attribute("Name")) root->m_name = m_name.substr(m_name.rfind('/') + 1);
    for (const Attribute& each : m_references) PointTo(*root, each);
    AddMissing(*root);
    CheckBindings();
    return root;
  }

  static std::unique_ptr<SceneObject> MakeDefaultLook(const ClassInfo& info) {
    Rect area;
    return MakeDefaultLook(info, info.Name, area);
  }

 private:
  struct Attribute {
    Component* Owner;
    const ClassField* Field;
    std::string Value;
    int Line;
  };

  void Complain(int line, const std::string& what) {
    Log::Write(LogLevel::Error, m_name + ".xml:" + std::to_string(line) + ": " + what);
  }

  std::unique_ptr<SceneObject> ReadObject(XmlElement element) {
    const std::string tag(element.Tag());
    std::unique_ptr<SceneObject> object;
    if (tag == "Use") {
      const char* path = element.Attribute("Template");
      const SceneObject* used = Templates::Find(path ? path : "");
      if (!used) {
        Complain(element.Line(), "uses a template that does not exist");
        return nullptr;
      }
      object = SceneObject::CopyTree(*used);
      object->ForEachInTree([this](const SceneObject& each) {
        for (const auto& component : each.m_components) m_used.insert(component.get());
      });
    } else {
      object.reset(new SceneObject(tag));
      for (std::string_view class_name : Split(tag, '.')) {
        if (class_name != "Object" && !AddComponent(*object, element, class_name)) return object;
      }
    }
    element.ForEachAttribute([&](std::string_view name, std::string_view value) {
      if (tag == "Use" && name == "Template") return;
      if (ReadObjectField(*object, name, value, element)) return;
      Component* owner = OwnerOf(*object, name);
      ReadField(owner, name.substr(name.find('.') + 1), value, element);
    });
    for (XmlElement child = element.FirstChild(); child; child = child.Next()) {
      if (child.Tag() == "Component") {
        const char* class_name = child.Attribute("Class");
        Component* added = AddComponent(*object, child, class_name ? class_name : "");
        child.ForEachAttribute([&](std::string_view name, std::string_view value) {
          if (name != "Class") ReadField(added, name, value, child);
        });
      } else if (std::unique_ptr<SceneObject> read = ReadObject(child)) {
        object->Adopt(std::move(read));
      }
    }
    return object;
  }

  Component* AddComponent(SceneObject& object, XmlElement element, std::string_view class_name) {
    const ClassInfo* info = ClassInfo::Find(class_name);
    if (!info || !info->Make) {
      Complain(element.Line(), "there is no component \"" + std::string(class_name) + "\"");
      return nullptr;
    }
    return &object.AddComponent(*info);
  }

  // That of the class in "TweenScale.On"; or else the first component that has the field, or the first of all.
  static Component* OwnerOf(const SceneObject& object, std::string_view field) {
    const std::string_view class_name = field.substr(0, field.find('.'));
    for (const auto& each : object.m_components) {
      if (class_name != field ? each->Class().Name == class_name : each->Class().FindField(field) != nullptr) {
        return each.get();
      }
    }
    return object.m_components.empty() ? nullptr : object.m_components.front().get();
  }

  bool ReadObjectField(SceneObject& object, std::string_view name, std::string_view value, XmlElement element) {
    bool good = true;
    if (name == "Name") {
      object.m_name = value;
    } else if (name == "Position") {
      good = ReadValue(value, object.Position);
    } else if (name == "Scale") {
      good = value.find(',') == value.npos ? ReadValue(value, object.Scale.x) : ReadValue(value, object.Scale);
      if (value.find(',') == value.npos) object.Scale.y = object.Scale.x;
    } else if (name == "Rotation") {
      good = ReadValue(value, object.Rotation);
    } else if (name == "Shown") {
      good = ReadValue(value, object.m_shown_self);
    } else if (name == "SurvivesSceneChange") {
      good = ReadValue(value, object.m_survives);
    } else {
      return false;
    }
    if (!good) Complain(element.Line(), "\"" + std::string(value) + "\" is no " + std::string(name));
    return true;
  }

  void ReadField(Component* owner, std::string_view name, std::string_view value, XmlElement element) {
    if (!owner) return;
    if (name == "On") {
      if (!ReadValue(value, owner->m_on)) Complain(element.Line(), "\"" + std::string(value) + "\" is no On");
      return;
    }
    const ClassField* field = owner->Class().FindField(name);
    if (!field) {
      Complain(element.Line(), owner->Class().Name + " has no field " + std::string(name));
    } else if (field->IsReference()) {
      m_references.push_back({owner, field, std::string(value), element.Line()});
    } else if (!field->Read(*owner, value)) {
      Complain(element.Line(), "\"" + std::string(value) + "\" is no value for " + std::string(name));
    } else {
      m_values.push_back({owner, field, std::string(value), element.Line()});
    }
  }

  void PointTo(SceneObject& root, const Attribute& reference) {
    if (Trim(reference.Value).empty()) return;
    for (std::string_view path : Split(reference.Value, ';')) {
      path = Trim(path);
      SceneObject* target = reference.Owner->Object().FindBelow(path);
      if (!target) target = path == root.m_name ? &root : root.FindBelow(path);
      if (!target || !reference.Field->Point(*reference.Owner, *target)) {
        Complain(reference.Line,
                 "there is no " + std::string(path) + " that " + std::string(reference.Field->Name) + " could be");
      }
    }
  }

  bool IsMentioned(const Component& owner, const ClassField& field) const {
    for (const auto* list : {&m_references, &m_values}) {
      for (const Attribute& each : *list) {
        if (each.Owner == &owner && each.Field == &field) return true;
      }
    }
    return false;
  }

  // Gives every field that the file does not mention the object of its name, or else its default look.
  void AddMissing(SceneObject& object) {
    const std::size_t written = object.m_children.size();  // what is added below is complete
    for (std::size_t i = 0; i < object.m_components.size(); ++i) {
      SetInLines(AddMissing(*object.m_components[i]), WidthOfRows);
    }
    for (std::size_t i = 0; i < written; ++i) AddMissing(*object.m_children[i]);
  }

  DefaultParts AddMissing(Component& component) {
    DefaultParts added;
    for (const auto& field : component.Class().Fields) {
      if (IsMentioned(component, *field) || !field->IsEmpty(component)) continue;
      const bool may_stay_empty = field->IsOptional || m_used.contains(&component);
      if (!field->IsReference()) {
        if (may_stay_empty) continue;
        field->UseDefaultLook(component);
        if (TellsDefaults() && !field->IsEmpty(component)) TellDefault(component, *field);
      } else if (!PointByName(component, *field) && !may_stay_empty) {
        const std::size_t seen = added.size();
        AddDefault(component, *field, added);
        if (TellsDefaults() && added.size() > seen) TellDefault(component, *field);
      }
    }
    return added;
  }

  bool TellsDefaults() const { return Log::CurrentLevel >= LogLevel::Test && m_document.Root(); }
  void TellDefault(const Component& component, const ClassField& field) const {
    Log::Write(LogLevel::Test, m_name + ": " + component.Class().Name + "." + field.Name + " has a default look");
  }

  // Like FindBelow, but what stands below a component with a field of the same name is that one's.
  static SceneObject* FindOwn(const SceneObject& object, const ClassField& field, std::string_view name) {
    const auto has_field = [&field](const auto& each) { return each->Class().FindField(field.Name) != nullptr; };
    for (const auto& child : object.m_children) {
      if (child->m_name == name) return child.get();
      if (std::ranges::any_of(child->m_components, has_field)) continue;
      if (SceneObject* found = FindOwn(*child, field, name)) return found;
    }
    return nullptr;
  }

  static bool PointByName(Component& component, const ClassField& field) {
    const std::string name(field.Name);
    SceneObject* target = FindOwn(component.Object(), field, name);
    if (!field.IsList()) return target && field.Point(component, *target);
    if (target && field.Point(component, *target)) return true;
    int found = 0;
    while ((target = FindOwn(component.Object(), field, name + std::to_string(found))) &&
           field.Point(component, *target)) {
      ++found;
    }
    return found > 0;
  }

  static void AddDefault(Component& component, const ClassField& field, DefaultParts& added) {
    const ClassInfo* info = field.Target();
    // What is called a root gets rows at run time.
    if (!info && field.Name.ends_with("Root")) info = ClassInfo::Find("ScrollView");
    if (info && (!info->Make || !info->HasDefaultLook || info == &component.Class())) return;
    Rect area;
    std::unique_ptr<SceneObject> made =
        info ? MakeDefaultLook(*info, field.Name, area) : std::unique_ptr<SceneObject>(new SceneObject(field.Name));
    if (!made) return;
    SceneObject& object = component.Object().Adopt(std::move(made));
    field.Point(component, object);
    if (area.width > 0) added.push_back({&object, area});
  }

  // What only a button of the template could call gets one.
  static void AddButtons(Component& component, DefaultParts& added) {
    const ClassInfo* button = ClassInfo::Find("Button");
    for (const auto& [operation, call] : component.Class().Operations) {
      const auto calls_it = [&](const auto& field) { return IsNamedAfter(operation, field->Name); };
      const std::string_view name = operation.substr(std::min(operation.size(), std::string_view("OnClick").size()));
      if (!button || name.empty() || !operation.starts_with("OnClick") ||
          std::ranges::any_of(component.Class().Fields, calls_it)) {
        continue;
      }
      Rect area;
      SceneObject& object = component.Object().Adopt(MakeDefaultLook(*button, "UIBtn" + std::string(name), area));
      added.push_back({&object, area});
    }
  }

  // Null for a class that refers to itself, or to one that does.
  static std::unique_ptr<SceneObject> MakeDefaultLook(const ClassInfo& info, const std::string& name, Rect& area) {
    static std::vector<const ClassInfo*> in_making;
    if (std::ranges::find(in_making, &info) != in_making.end()) return nullptr;
    in_making.push_back(&info);
    std::unique_ptr<SceneObject> root(new SceneObject(name));
    Component& component = root->AddComponent(info);
    DefaultParts parts = TemplateFile(info.Name, "").AddMissing(component);
    AddButtons(component, parts);
    area = component.BuildDefaultLook(name, parts);
    in_making.pop_back();
    return root;
  }

  void CheckBindings() {
    for (const Attribute& each : m_values) {
      const Binding* binding = each.Field->AsBinding(*each.Owner);
      if (binding && *binding && !binding->FindTarget(each.Owner->Object())) {
        Complain(each.Line, "nothing here has an operation " + binding->Operation);
      }
    }
  }

  std::string m_name;
  XmlDocument m_document;
  std::vector<Attribute> m_references;
  std::vector<Attribute> m_values;
  std::unordered_set<const Component*> m_used;  // from other files, which have said what they do without
};

namespace {

std::unordered_map<std::string, std::unique_ptr<SceneObject>>& Known() {
  static auto* known = new std::unordered_map<std::string, std::unique_ptr<SceneObject>>;
  return *known;
}

const SceneObject* FindFile(const std::string& name) {
  const auto found = Known().find(name);
  if (found != Known().end()) return found->second.get();
  const std::optional<std::string> text = Resources::Text(name);
  if (!text) {
    Log::Write(LogLevel::Error, "There is no template " + name);
    Resources::ReportDamage(name);
  }
  Known()[name];  // empty while it is read: a template cannot hold itself
  std::unique_ptr<SceneObject> read = text ? TemplateFile(name, *text).Read() : nullptr;
  return (Known()[name] = std::move(read)).get();
}

}  // namespace

const SceneObject* Templates::Find(std::string_view path) {
  return path.empty() ? nullptr : FindFile("Bundles/" + std::string(path));
}

bool Templates::Has(std::string_view path) {
  const std::string name = "Bundles/" + std::string(path);
  return Known().contains(name) ? Known()[name] != nullptr : !Resources::Find(name, {".xml"}).empty();
}

const SceneObject* Templates::FindScene(std::string_view name) {
  for (const auto& [known, scene] : Known()) {
    if (scene && EqualsIgnoreCase(known, "Scenes/" + std::string(name))) return scene.get();
  }
  for (const std::string& each : Resources::List("Scenes")) {
    if (EqualsIgnoreCase(each, name)) return FindFile("Scenes/" + each);
  }
  return nullptr;
}

const SceneObject* Templates::DefaultLook(const ClassInfo& info) {
  const std::string name = "Default/" + info.Name;
  const auto found = Known().find(name);
  if (found != Known().end()) return found->second.get();
  Known()[name];  // empty while it is made: see the caller
  return (Known()[name] = TemplateFile::MakeDefaultLook(info)).get();
}

const SceneObject* Templates::Declare(std::string_view path, std::string text) {
  const std::string name = (path.starts_with("Scenes/") ? "" : "Bundles/") + std::string(path);
  return (Known()[name] = TemplateFile(name, std::move(text)).Read()).get();
}

void Templates::ForgetAll() { Known().clear(); }

const SceneObject* TemplateBase::Original() const {
  if (!m_path.empty()) return Templates::Find(m_path);
  return m_default ? Templates::DefaultLook(*m_default) : nullptr;
}

SceneObject* CreateFrom(const SceneObject* original, SceneObject* parent) {
  SceneObject* created = parent ? SceneObject::Copy(original, parent) : nullptr;
  if (created) created->Scale = {1, 1, 1};
  return created;
}
