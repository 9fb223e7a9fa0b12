/*
 * Scans a text in place and hands out one start tag at a time. Next jumps from "<" to "<", skips
 * comments, CDATA and declarations, checks end tags against the stack m_open, and returns at a
 * start tag once its attributes are read. Names and values are views into the buffer, where
 * entities are decoded over their own source. The first error is kept and makes further calls of
 * Next return false.
 */
#include "platform/base/xml/XmlReader.h"

#include <utf8.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <cstring>

namespace {

constexpr auto Among(std::string_view letters) {
  std::array<bool, 256> table{};
  for (char letter : letters) table[static_cast<unsigned char>(letter)] = true;
  return table;
}
constexpr auto Blanks = Among(" \t\r\n");
// The length is given because the list contains a NUL, where a plain literal would end. That NUL
// stops ReadName at the end of the text.
constexpr auto NameEnds = Among(std::string_view(" \t\r\n=/><\"'\0", 11));
constexpr auto ValueStops = Among(std::string_view("&\"'\0", 4));

char* PastBlanks(char* at) {
  while (Blanks[static_cast<unsigned char>(*at)]) ++at;
  return at;
}

// The letter that stands for "amp" or "#x26", or 0.
char32_t LetterOf(std::string_view entity) {
  constexpr std::pair<std::string_view, char32_t> names[] = {
      {"amp", '&'}, {"lt", '<'}, {"gt", '>'}, {"quot", '"'}, {"apos", '\''}};
  for (const auto& [name, letter] : names) {
    if (entity == name) return letter;
  }
  if (!entity.starts_with('#')) return 0;
  const bool is_hexadecimal = entity.starts_with("#x");
  const char* begin = entity.data() + (is_hexadecimal ? 2 : 1);
  const char* end = entity.data() + entity.size();
  std::uint32_t code = 0;
  const auto result = std::from_chars(begin, end, code, is_hexadecimal ? 16 : 10);
  const bool is_letter = code < 0xD800 || (code > 0xDFFF && code <= 0x10FFFF);
  // A number must fill the entity to its end, so "#12a" gives 0 and stays in the value as written.
  return result.ec == std::errc() && result.ptr == end && is_letter ? code : 0;
}

}  // namespace

bool XmlReader::Next() {
  if (!m_error.empty()) return false;
  for (;;) {
    m_next = std::strchr(m_next, '<');
    if (!m_next) break;
    const std::string_view rest(m_next, static_cast<std::size_t>(m_text.data() + m_text.size() - m_next));
    bool is_good = true;
    // The order matters: "<!" also matches comments and CDATA, so it is tested after them.
    if (rest.starts_with("</")) {
      is_good = ReadEndTag();
    } else if (rest.starts_with("<!--")) {
      is_good = SkipPast("-->");
    } else if (rest.starts_with("<![CDATA[")) {
      is_good = SkipPast("]]>");
    } else if (rest.starts_with("<!")) {
      is_good = SkipDoctype();
    } else if (rest.starts_with("<?")) {
      is_good = SkipPast("?>");
    } else {
      return ReadStartTag();
    }
    if (!is_good) return false;
  }
  // The failed search left m_next null. Back at the closing NUL, Fail can count lines from it, and
  // another call of Next ends the same way.
  m_next = m_text.data() + m_text.size();
  if (!m_open.empty()) return Fail("<" + std::string(m_open.back()) + "> has no end");
  return m_depth > 0 ? false : Fail("there is no element");
}

bool XmlReader::ReadStartTag() {
  ++m_next;
  m_attributes.clear();
  m_tag = ReadName();
  // Only tags with an end tag to come are pushed to m_open. In "<a><b/><c>", a has depth 1, and
  // both b and c have depth 2.
  m_depth = static_cast<int>(m_open.size()) + 1;
  if (m_tag.empty()) return Fail("an element has no name");
  for (;;) {
    m_next = PastBlanks(m_next);
    if (*m_next == '>') {
      ++m_next;
      m_open.push_back(m_tag);
      return true;
    }
    if (*m_next == '/' && m_next[1] == '>') {
      m_next += 2;
      return true;
    }
    if (!ReadAttribute()) return false;
  }
}

bool XmlReader::ReadAttribute() {
  const std::string_view name = ReadName();
  m_next = PastBlanks(m_next);
  if (name.empty() || *m_next != '=') return Fail("an element is cut off or an attribute has no value");
  m_next = PastBlanks(m_next + 1);
  const char quote = *m_next;
  if (quote != '"' && quote != '\'') return Fail("a value stands without quotes");

  char* begin = ++m_next;
  while (!ValueStops[static_cast<unsigned char>(*m_next)]) ++m_next;
  // The scan also stops at "&" and at the other kind of quote; DecodeValue then finishes the
  // value. From "a&lt;b" it makes "a<b" followed by three blanks, and leaves m_next at the closing
  // quote.
  const std::string_view value = *m_next == quote ? std::string_view(begin, m_next) : DecodeValue(begin, quote);
  if (*m_next != quote) return Fail("a value has no end");
  ++m_next;
  m_attributes.push_back({name, value});
  return true;
}

// What is decoded is never longer than it was, so it takes its place. Blanks fill the rest.
std::string_view XmlReader::DecodeValue(char* begin, char quote) {
  char* out = m_next;
  while (*m_next && *m_next != quote) {
    constexpr std::size_t longest = 10;  // "&#1114111;"
    // strnlen keeps the search for ";" within the text and within ten bytes. An "&" that begins no
    // known entity is copied as it is.
    char* end = *m_next == '&' ? static_cast<char*>(std::memchr(m_next, ';', ::strnlen(m_next, longest))) : nullptr;
    const char32_t letter = end ? LetterOf({m_next + 1, end}) : 0;
    if (letter) {
      out = utf8::unchecked::append(letter, out);
      m_next = end + 1;
    } else {
      *out++ = *m_next++;
    }
  }
  // Without the blanks, line breaks that were moved forward would leave old copies behind, and
  // Line would count them twice.
  std::fill(out, m_next, ' ');
  return {begin, out};
}

bool XmlReader::ReadEndTag() {
  m_next += 2;
  const std::string_view name = ReadName();
  m_next = PastBlanks(m_next);
  if (m_open.empty() || m_open.back() != name || *m_next != '>')
    return Fail("</" + std::string(name) + "> ends nothing");
  m_open.pop_back();
  ++m_next;
  return true;
}

bool XmlReader::SkipPast(std::string_view end) {
  // strstr needs `end` to be null-terminated, as the literals passed here are. On failure m_next
  // has not moved, so the error names the line where the section begins.
  char* found = std::strstr(m_next, end.data());
  if (!found) return Fail("\"" + std::string(end) + "\" is missing");
  m_next = found + end.size();
  return true;
}

bool XmlReader::SkipDoctype() {
  // Declarations may be nested: "<!DOCTYPE a [<!ENTITY b 'c'>]>" takes the depth through 1, 2, 1
  // and 0.
  int depth = 0;
  for (; *m_next; ++m_next) {
    depth += (*m_next == '<') - (*m_next == '>');
    if (depth == 0) return true;
  }
  return Fail("the document type has no end");
}

std::string_view XmlReader::ReadName() {
  const char* begin = m_next;
  while (!NameEnds[static_cast<unsigned char>(*m_next)]) ++m_next;
  return {begin, m_next};
}

bool XmlReader::Fail(std::string_view what) {
  // Line counts up to the start of m_tag, so an empty tag at m_next makes it report the place of
  // the error.
  m_tag = {m_next, 0};
  m_attributes.clear();
  m_error = std::string(what) + " in line " + std::to_string(Line());
  return false;
}

const XmlReader::Attribute* XmlReader::Find(std::string_view name) const {
  const auto found = std::ranges::find(m_attributes, name, &Attribute::Name);
  return found == m_attributes.end() ? nullptr : &*found;
}

std::string XmlReader::Source() const {
  std::string source = "<" + std::string(m_tag);
  for (const Attribute& each : m_attributes) {
    // Values appear decoded and are not escaped again, so the result may not be valid XML.
    source += " " + std::string(each.Name) + "=\"" + std::string(each.Value) + "\"";
  }
  return source + "/>";
}

int XmlReader::Line() const {
  // Counting goes on from the last place asked about, so repeated calls don't rescan the text.
  // This relies on m_tag only moving forward.
  m_line += static_cast<int>(std::count(m_counted, m_tag.data(), '\n'));
  m_counted = m_tag.data();
  return m_line;
}
