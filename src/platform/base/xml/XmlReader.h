#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

// Reads an XML text one element after the other, without building a tree of it. Large flat files load several times
// faster with it than through an XmlDocument. Entities of the text's own making are not read.
//
//   while (reader.Next()) {
//     if (reader.Tag() == "Data") ...
//   }
class XmlReader {
 public:
  struct Attribute {
    std::string_view Name;
    std::string_view Value;
  };

  explicit XmlReader(std::string text) : m_text(std::move(text)), m_next(m_text.data()) {}
  XmlReader(const XmlReader&) = delete;
  XmlReader& operator=(const XmlReader&) = delete;

  // Goes on to the next element, a child before the next sibling. False at the end, and where the text is no XML.
  bool Next();
  const std::string& Error() const { return m_error; }  // "" until something is wrong; then what, and in which line

  // The current element. Texts hold until the next one.
  std::string_view Tag() const { return m_tag; }
  int Depth() const { return m_depth; }  // 1 for the root
  std::span<const Attribute> Attributes() const { return m_attributes; }
  const Attribute* Find(std::string_view name) const;  // null when there is no such attribute
  std::string Source() const;                          // on one line, for a log line
  int Line() const;

 private:
  bool ReadStartTag();
  bool ReadAttribute();
  bool ReadEndTag();
  bool SkipPast(std::string_view end);
  bool SkipDoctype();
  std::string_view ReadName();
  std::string_view DecodeValue(char* begin, char quote);
  bool Fail(std::string_view what);

  std::string m_text;
  char* m_next;  // the NUL behind the text ends every search
  std::string_view m_tag;
  int m_depth = 0;
  std::vector<Attribute> m_attributes;
  std::vector<std::string_view> m_open;  // tags whose end is still to come
  std::string m_error;
  mutable const char* m_counted = m_text.data();  // m_line is the line that stands here
  mutable int m_line = 1;
};
