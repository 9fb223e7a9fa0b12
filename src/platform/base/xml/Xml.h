#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace pugi {
class xml_document;
struct xml_attribute_struct;
struct xml_node_struct;
}  // namespace pugi

class XmlDocument;

// Refers to an element of an XmlDocument, or to none. It is cheap to copy, and valid as long as the document exists.
class XmlElement {
 public:
  XmlElement() = default;

  explicit operator bool() const { return m_node != nullptr; }
  std::string_view Tag() const;
  XmlElement FirstChild() const;  // skips text and comments, as Next does
  XmlElement FirstChild(std::string_view tag) const;
  XmlElement Next() const;
  std::string_view Text() const;  // the first text directly inside the element
  std::string Source() const;     // the element as XML, without added line breaks, for the log
  int Line() const;

  // Null if the element has no such attribute.
  const char* Attribute(std::string_view name) const;

  // Calls visit(name, value) with null-terminated strings for each attribute, in the order of the document.
  template <class Visitor>
  void ForEachAttribute(Visitor&& visit) const {
    for (const pugi::xml_attribute_struct* each = FirstAttribute(); each; each = NextAttribute(each)) {
      visit(AttributeName(each), AttributeValue(each));
    }
  }

 private:
  friend class XmlDocument;
  XmlElement(pugi::xml_node_struct* node, const XmlDocument* document) : m_node(node), m_document(document) {}
  const pugi::xml_attribute_struct* FirstAttribute() const;
  static const pugi::xml_attribute_struct* NextAttribute(const pugi::xml_attribute_struct* attribute);
  static const char* AttributeName(const pugi::xml_attribute_struct* attribute);
  static const char* AttributeValue(const pugi::xml_attribute_struct* attribute);

  pugi::xml_node_struct* m_node = nullptr;
  const XmlDocument* m_document = nullptr;
};

// A parsed XML text. Entities that its DOCTYPE defines are not replaced.
class XmlDocument {
 public:
  explicit XmlDocument(std::string text);
  ~XmlDocument();
  XmlDocument(const XmlDocument&) = delete;
  XmlDocument& operator=(const XmlDocument&) = delete;

  XmlElement Root() const;                              // no element if the text is not valid XML
  const std::string& Error() const { return m_error; }  // the problem and its line, or "" if the text is valid XML

 private:
  friend class XmlElement;
  int LineAt(std::ptrdiff_t offset) const;

  std::string m_text;
  std::string m_error;
  std::unique_ptr<pugi::xml_document> m_document;
};
