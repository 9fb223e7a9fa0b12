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

// Reads a template. An element such as <Sprite> stands for an object with the component Sprite. Its attributes set
// fields of the object and of the component.
//
//   <UIOption Position="0,20">
//     <Sprite Name="Back" Position="0,40"/>
//     <Object Name="Top"/>                                   an object without a component
//     <Button Name="UIBtnClose" OnClick="OnClickClose">
//       <Component Class="TweenScale" Duration="0.2"/>       a second component on the same object
//     </Button>
//     <Sprite.TweenScale Duration="0.2"/>                    two components on one object, written in a shorter way
//     <Use Template="UI/UIPriceItem" Name="Price"/>          a copy of another template
//   </UIOption>
//
// To refer to another object, an attribute contains its name, such as "Back". Several objects are written as
// "Back;Top".
class TemplateFile {
 public:
  TemplateFile(std::string_view name, std::string text) : m_name(name), m_document(std::move(text)) {}

  // Creates the objects first and sets references afterwards, as these may point to any object of the template.
  std::unique_ptr<SceneObject> Read() {
    if (!m_document.Error().empty()) {
      Log::Write(LogLevel::Error, m_name + ": " + m_document.Error());
      Resources::ReportDamage(m_name);
      return nullptr;
    }
    std::unique_ptr<SceneObject> root = ReadObject(m_document.Root());
    if (!root) return nullptr;
    if (!m_document.Root().Attribute("Name")) root->m_name = m_name.substr(m_name.rfind('/') + 1);
    for (const Attribute& each : m_references) SetReference(*root, each);
    SetUnmentionedFields(*root);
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

  void LogError(int line, const std::string& what) {
    Log::Write(LogLevel::Error, m_name + ".xml:" + std::to_string(line) + ": " + what);
  }

  // Creates the object that an XML element describes, with its components and children.
  std::unique_ptr<SceneObject> ReadObject(XmlElement element) {
    const std::string tag(element.Tag());
    std::unique_ptr<SceneObject> object;
    if (tag == "Use") {
      const char* path = element.Attribute("Template");
      const SceneObject* used = Templates::Find(path ? path : "");
      if (!used) {
        LogError(element.Line(), "uses a template that does not exist");
        return nullptr;
      }
      object = SceneObject::CopyTree(*used);
      object->ForEachInTree([this](const SceneObject& each) {
        for (const auto& component : each.m_components) m_from_other_templates.insert(component.get());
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
      const std::string_view field_name = name.substr(name.find('.') + 1);  // the "On" of "TweenScale.On"
      ReadField(FindOwner(*object, name), field_name, value, element);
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
      LogError(element.Line(), "there is no component \"" + std::string(class_name) + "\"");
      return nullptr;
    }
    return &object.AddComponent(*info);
  }

  // Returns the component that an attribute belongs to. "TweenScale.On" belongs to the TweenScale, and "Duration" to
  // the first component that has such a field.
  static Component* FindOwner(const SceneObject& object, std::string_view attribute) {
    const std::string_view class_name = attribute.substr(0, attribute.find('.'));
    const bool names_class = class_name != attribute;
    for (const auto& each : object.m_components) {
      const ClassInfo& info = each->Class();
      const bool is_owner = names_class ? info.Name == class_name : info.FindField(attribute) != nullptr;
      if (is_owner) return each.get();
    }
    // The attribute "On" switches the first component on or off.
    return object.m_components.empty() ? nullptr : object.m_components.front().get();
  }

  // Sets a field of the object itself, such as Position. Returns false if the attribute belongs to a component instead.
  bool ReadObjectField(SceneObject& object, std::string_view name, std::string_view value, XmlElement element) {
    bool is_valid = true;
    if (name == "Name") {
      object.m_name = value;
    } else if (name == "Position") {
      is_valid = ReadValue(value, object.Position);
    } else if (name == "Scale") {
      const bool is_one_number = value.find(',') == value.npos;  // for x and y
      is_valid = is_one_number ? ReadValue(value, object.Scale.x) : ReadValue(value, object.Scale);
      if (is_one_number) object.Scale.y = object.Scale.x;
    } else if (name == "Rotation") {
      is_valid = ReadValue(value, object.Rotation);
    } else if (name == "Shown") {
      is_valid = ReadValue(value, object.m_shown_self);
    } else if (name == "SurvivesSceneChange") {
      is_valid = ReadValue(value, object.m_survives);
    } else {
      return false;
    }
    if (!is_valid) LogError(element.Line(), "\"" + std::string(value) + "\" is no " + std::string(name));
    return true;
  }

  // Sets a field of a component from an attribute. References have to wait until all objects exist.
  void ReadField(Component* owner, std::string_view name, std::string_view value, XmlElement element) {
    if (!owner) return;
    if (name == "On") {
      if (!ReadValue(value, owner->m_on)) LogError(element.Line(), "\"" + std::string(value) + "\" is no On");
      return;
    }
    const ClassField* field = owner->Class().FindField(name);
    if (!field) {
      LogError(element.Line(), owner->Class().Name + " has no field " + std::string(name));
    } else if (field->IsReference()) {
      m_references.push_back({owner, field, std::string(value), element.Line()});
    } else if (!field->Read(*owner, value)) {
      LogError(element.Line(), "\"" + std::string(value) + "\" is no value for " + std::string(name));
    } else {
      m_values.push_back({owner, field, std::string(value), element.Line()});
    }
  }

  // Sets a reference field to the object that the attribute names. For a list, the attribute can name several objects.
  void SetReference(SceneObject& root, const Attribute& reference) {
    if (Trim(reference.Value).empty()) return;
    for (std::string_view path : Split(reference.Value, ';')) {
      path = Trim(path);
      SceneObject* target = reference.Owner->Object().FindBelow(path);
      if (!target) target = path == root.m_name ? &root : root.FindBelow(path);
      if (!target || !reference.Field->Point(*reference.Owner, *target)) {
        LogError(reference.Line,
                 "there is no " + std::string(path) + " that " + std::string(reference.Field->Name) + " could be");
      }
    }
  }

  // Whether the file has an attribute for this field of the component.
  bool IsMentioned(const Component& owner, const ClassField& field) const {
    for (const auto* list : {&m_references, &m_values}) {
      for (const Attribute& each : *list) {
        if (each.Owner == &owner && each.Field == &field) return true;
      }
    }
    return false;
  }

  // Calls the function below for the components of `object` and of its descendants.
  void SetUnmentionedFields(SceneObject& object) {
    // The first loop may add children whose fields are set already. The second loop leaves these children out.
    const std::size_t old_child_count = object.m_children.size();
    for (std::size_t i = 0; i < object.m_components.size(); ++i) {
      SetInLines(SetUnmentionedFields(*object.m_components[i]), WidthOfRows);
    }
    for (std::size_t i = 0; i < old_child_count; ++i) SetUnmentionedFields(*object.m_children[i]);
  }

  // Finds objects for the references that the XML file leaves out. Creates missing ones, unless the field may stay
  // empty. Returns the created objects that the caller has to position.
  DefaultParts SetUnmentionedFields(Component& component) {
    DefaultParts created;
    for (const auto& field : component.Class().Fields) {
      if (IsMentioned(component, *field) || !field->IsEmpty(component)) continue;
      const bool may_stay_empty = field->IsOptional || m_from_other_templates.contains(&component);
      if (!field->IsReference()) {
        if (may_stay_empty) continue;
        field->UseDefaultLook(component);
        if (LogsDefaultLooks() && !field->IsEmpty(component)) LogDefaultLook(component, *field);
      } else if (!SetReferenceByName(component, *field) && !may_stay_empty) {
        const std::size_t count_before = created.size();
        CreateDefaultLook(component, *field, created);
        if (LogsDefaultLooks() && created.size() > count_before) LogDefaultLook(component, *field);
      }
    }
    return created;
  }

  // Whether to log what the XML file lacks. A test finds unfinished templates in this log.
  bool LogsDefaultLooks() const { return Log::CurrentLevel >= LogLevel::Test && m_document.Root(); }
  void LogDefaultLook(const Component& component, const ClassField& field) const {
    Log::Write(LogLevel::Test, m_name + ": " + component.Class().Name + "." + field.Name + " has a default look");
  }

  // Returns the descendant of `object` with this name, or null. Does not search below children that also have `field`.
  static SceneObject* FindOwn(const SceneObject& object, const ClassField& field, std::string_view name) {
    const auto has_field = [&field](const auto& each) { return each->Class().FindField(field.Name) != nullptr; };
    for (const auto& child : object.m_children) {
      if (child->m_name == name) return child.get();
      const bool child_has_field = std::ranges::any_of(child->m_components, has_field);
      if (child_has_field) continue;  // the objects below the child are meant for the child's own field
      if (SceneObject* found = FindOwn(*child, field, name)) return found;
    }
    return nullptr;
  }

  // Sets a reference field to the object that has the same name as the field. A list called StarList can also refer to
  // StarList0, StarList1 and so on.
  static bool SetReferenceByName(Component& component, const ClassField& field) {
    const std::string name(field.Name);
    SceneObject* target = FindOwn(component.Object(), field, name);
    if (target && field.Point(component, *target)) return true;
    if (!field.IsList()) return false;
    int count = 0;
    while ((target = FindOwn(component.Object(), field, name + std::to_string(count))) &&
           field.Point(component, *target)) {
      ++count;
    }
    return count > 0;
  }

  // Creates an object with a default look, and lets `field` refer to it. Some classes have no default look: then the
  // field stays empty.
  static void CreateDefaultLook(Component& component, const ClassField& field, DefaultParts& created) {
    const ClassInfo* info = field.Target();
    // An object called "...Root" becomes a ScrollView, in case it has to hold the rows of a list.
    if (!info && field.Name.ends_with("Root")) info = ClassInfo::Find("ScrollView");
    if (info && (!info->Make || !info->HasDefaultLook || info == &component.Class())) return;
    Rect area;
    std::unique_ptr<SceneObject> made =
        info ? MakeDefaultLook(*info, field.Name, area) : std::unique_ptr<SceneObject>(new SceneObject(field.Name));
    if (!made) return;
    SceneObject& object = component.Object().Adopt(std::move(made));
    field.Point(component, object);
    if (area.width > 0) created.push_back({&object, area});
  }

  // Creates a button for each function of the component that has a name like OnClickBuy, unless the component has a
  // field for that button, such as UIBtnBuy.
  static void CreateButtons(Component& component, DefaultParts& created) {
    const ClassInfo* button = ClassInfo::Find("Button");
    if (!button) return;
    constexpr std::string_view Prefix = "OnClick";
    for (const auto& [operation, call] : component.Class().Operations) {
      if (!operation.starts_with(Prefix) || operation.size() == Prefix.size()) continue;
      const auto calls_operation = [&](const auto& field) { return IsNamedAfter(operation, field->Name); };
      if (std::ranges::any_of(component.Class().Fields, calls_operation)) continue;
      const std::string name = "UIBtn" + std::string(operation.substr(Prefix.size()));
      Rect area;
      SceneObject& object = component.Object().Adopt(MakeDefaultLook(*button, name, area));
      created.push_back({&object, area});
    }
  }

  // Creates an object with a component of the class, and the children that this component needs. Sets `area` to the
  // area that they cover.
  static std::unique_ptr<SceneObject> MakeDefaultLook(const ClassInfo& info, const std::string& name, Rect& area) {
    static std::vector<const ClassInfo*> being_made;
    // Classes that refer to each other would otherwise cause endless recursion.
    if (std::ranges::find(being_made, &info) != being_made.end()) return nullptr;
    being_made.push_back(&info);
    std::unique_ptr<SceneObject> root(new SceneObject(name));
    Component& component = root->AddComponent(info);
    DefaultParts parts = TemplateFile(info.Name, "").SetUnmentionedFields(component);
    CreateButtons(component, parts);
    area = component.BuildDefaultLook(name, parts);
    being_made.pop_back();
    return root;
  }

  // Logs an error for each attribute such as OnClick="OnClickBuy" that names a function which cannot be found.
  void CheckBindings() {
    for (const Attribute& each : m_values) {
      const Binding* binding = each.Field->AsBinding(*each.Owner);
      if (binding && *binding && !binding->FindTarget(each.Owner->Object())) {
        LogError(each.Line, "nothing here has an operation " + binding->Operation);
      }
    }
  }

  std::string m_name;
  XmlDocument m_document;
  std::vector<Attribute> m_references;  // attributes that refer to objects
  std::vector<Attribute> m_values;      // attributes that do not refer to objects
  // Components that <Use> elements have copied from other templates. They got their default looks when those templates
  // were read, and must not get them again.
  std::unordered_set<const Component*> m_from_other_templates;
};

namespace {

std::unordered_map<std::string, std::unique_ptr<SceneObject>>& Known() {
  static auto* known = new std::unordered_map<std::string, std::unique_ptr<SceneObject>>;
  return *known;
}

// Returns the object tree of a template file, or null if it cannot be read. Reads each file only once.
const SceneObject* FindFile(const std::string& name) {
  const auto found = Known().find(name);
  if (found != Known().end()) return found->second.get();
  const std::optional<std::string> text = Resources::Text(name);
  if (!text) {
    Log::Write(LogLevel::Error, "There is no template " + name);
    Resources::ReportDamage(name);
  }
  Known()[name] = nullptr;  // so that a template which uses itself finds null, not an endless recursion
  std::unique_ptr<SceneObject> tree = text ? TemplateFile(name, *text).Read() : nullptr;
  const SceneObject* result = tree.get();
  Known()[name] = std::move(tree);
  return result;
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
  // Adds null, which DefaultLook returns for this class until the look is finished.
  Known()[name];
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
