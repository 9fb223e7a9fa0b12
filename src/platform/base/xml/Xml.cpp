/*
 * Hides pugixml behind small handles, each a raw node pointer plus the document it came from.
 * XmlDocument keeps its text beside the tree, since a line number is found by counting the line
 * breaks in that text up to an offset from pugixml. Navigation and text queries on a handle
 * without a node give null or empty results, so steps such as Root().FirstChild() can be chained
 * unchecked.
 */
#include "platform/base/xml/Xml.h"

#include <algorithm>
#include <pugixml.hpp>
#include <sstream>

namespace {

pugi::xml_node NextElement(pugi::xml_node node) {
  while (node && node.type() != pugi::node_element) node = node.next_sibling();
  return node;
}

}  // namespace

std::string_view XmlElement::Tag() const { return pugi::xml_node(m_node).name(); }

XmlElement XmlElement::FirstChild() const {
  return {NextElement(pugi::xml_node(m_node).first_child()).internal_object(), m_document};
}

XmlElement XmlElement::FirstChild(std::string_view tag) const {
  XmlElement child = FirstChild();
  while (child && child.Tag() != tag) child = child.Next();
  return child;
}

XmlElement XmlElement::Next() const {
  return {NextElement(pugi::xml_node(m_node).next_sibling()).internal_object(), m_document};
}

std::string_view XmlElement::Text() const { return pugi::xml_node(m_node).child_value(); }

std::string XmlElement::Source() const {
  std::ostringstream out;
  pugi::xml_node(m_node).print(out, "", pugi::format_raw);
  return out.str();
}

int XmlElement::Line() const { return m_document ? m_document->LineAt(pugi::xml_node(m_node).offset_debug()) : 0; }

const char* XmlElement::Attribute(std::string_view name) const {
  for (pugi::xml_attribute each : pugi::xml_node(m_node).attributes()) {
    if (each.name() == name) return each.value();
  }
  return nullptr;
}

const pugi::xml_attribute_struct* XmlElement::FirstAttribute() const {
  return pugi::xml_node(m_node).first_attribute().internal_object();
}
const pugi::xml_attribute_struct* XmlElement::NextAttribute(const pugi::xml_attribute_struct* attribute) {
  return pugi::xml_attribute(const_cast<pugi::xml_attribute_struct*>(attribute)).next_attribute().internal_object();
}
const char* XmlElement::AttributeName(const pugi::xml_attribute_struct* attribute) {
  return pugi::xml_attribute(const_cast<pugi::xml_attribute_struct*>(attribute)).name();
}
const char* XmlElement::AttributeValue(const pugi::xml_attribute_struct* attribute) {
  return pugi::xml_attribute(const_cast<pugi::xml_attribute_struct*>(attribute)).value();
}

XmlDocument::XmlDocument(std::string text)
    : m_text(std::move(text)), m_document(std::make_unique<pugi::xml_document>()) {
  // Fixing the encoding to UTF-8 keeps pugixml from converting the text, so its offsets count the
  // same bytes as m_text.
  const pugi::xml_parse_result result =
      m_document->load_buffer(m_text.data(), m_text.size(), pugi::parse_default, pugi::encoding_utf8);
  if (!result) {
    m_error = std::string(result.description()) + " in line " + std::to_string(LineAt(result.offset));
    // pugixml keeps what it had parsed before the error. Without the reset, Root could return an
    // element of a broken text.
    m_document->reset();
  }
}
XmlDocument::~XmlDocument() = default;

XmlElement XmlDocument::Root() const { return {m_document->document_element().internal_object(), this}; }

int XmlDocument::LineAt(std::ptrdiff_t offset) const {
  const std::ptrdiff_t end = std::clamp<std::ptrdiff_t>(offset, 0, static_cast<std::ptrdiff_t>(m_text.size()));
  return static_cast<int>(std::count(m_text.begin(), m_text.begin() + end, '\n')) + 1;
}
