#pragma once

#include <string>
#include <string_view>
#include <type_traits>

class ClassInfo;
class SceneObject;

// Object trees read once from content/ and copied many times. The originals take part in nothing: they are not shown,
// run no hooks and are found by no search.
namespace Templates {

// The template "UI/UIOption" is the file content/Bundles/UI/UIOption.xml. Null, and one error line, without it; then
// the installation counts as damaged, as it does where a template names one that is not there.
const SceneObject* Find(std::string_view path);
bool Has(std::string_view path);
// The file content/Scenes/<name>.xml; upper and lower case are one. Null without it.
const SceneObject* FindScene(std::string_view name);
// What a component of the class looks like when no file says it.
const SceneObject* DefaultLook(const ClassInfo& info);
// A template from a text instead of a file, for tests.
const SceneObject* Declare(std::string_view path, std::string text);
void ForgetAll();

}  // namespace Templates

class TemplateBase {
 public:
  const SceneObject* Original() const;  // null when there is none
  explicit operator bool() const { return Original() != nullptr; }
  std::string_view Path() const { return m_path; }
  void SetPath(std::string_view path) { m_path = path; }
  void UseDefaultLook(const ClassInfo& info) { m_default = &info; }

 private:
  std::string m_path;
  const ClassInfo* m_default = nullptr;
};

// A field that names a template with a component of class T on its top object.
template <class T>
class Template : public TemplateBase {
 public:
  // The component on the template itself: its fields can be read without making a copy. Null without a template.
  const T* Get() const;
  // A copy under the parent, with scale 1 and the template's own position. Null without template or parent.
  T* Create(SceneObject* parent) const;
};

// SceneObject::Copy under a parent, with scale 1. Null without original or parent.
SceneObject* CreateFrom(const SceneObject* original, SceneObject* parent);
