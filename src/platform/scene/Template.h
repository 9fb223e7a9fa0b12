#pragma once

#include <string>
#include <string_view>
#include <type_traits>

class ClassInfo;
class SceneObject;

// Object trees that are read once from XML files in content/ and then copied. The originals are not part of the scene,
// so they are never drawn or touched.
namespace Templates {

// The template "UI/UIOption" is the file content/Bundles/UI/UIOption.xml. If the file does not exist, Find returns null
// and logs an error, and the installation counts as damaged.
const SceneObject* Find(std::string_view path);
bool Has(std::string_view path);
// Reads content/Scenes/<name>.xml. The name may be in upper or lower case. Returns null if there is no such file.
const SceneObject* FindScene(std::string_view name);
// Returns a simple template with a component of this class, for use where no XML file provides one.
const SceneObject* DefaultLook(const ClassInfo& info);
// Adds a template whose XML is `text`. For tests and benchmarks.
const SceneObject* Declare(std::string_view path, std::string text);
void ForgetAll();

}  // namespace Templates

// The part of Template<T> that does not depend on T.
class TemplateBase {
 public:
  // Returns the top object of the template, or null if there is no template.
  const SceneObject* Original() const;
  explicit operator bool() const { return Original() != nullptr; }
  std::string_view Path() const { return m_path; }
  void SetPath(std::string_view path) { m_path = path; }
  void UseDefaultLook(const ClassInfo& info) { m_default = &info; }

 private:
  std::string m_path;
  // Without m_path, the template is a simple object with a component of this class. If both are empty, there is none.
  const ClassInfo* m_default = nullptr;
};

// A reference to a template whose top object has a component of type T. Template<SceneObject> can refer to any
// template.
template <class T>
class Template : public TemplateBase {
 public:
  // The component on the top object of the template, to read its fields without creating a copy. Null if there is no
  // template.
  const T* Get() const;
  // Creates a copy below `parent`, with scale 1. Returns null if there is no template, and while a scene is being left.
  T* Create(SceneObject* parent) const;
};

// Like SceneObject::Copy, but sets the scale to 1, and returns null if `parent` is null.
SceneObject* CreateFrom(const SceneObject* original, SceneObject* parent);
