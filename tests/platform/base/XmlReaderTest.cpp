/*
 * Checks XmlReader with tables of short documents. The helper Read walks through a document with
 * Next and flattens it into one line of depths, tags and attributes, or returns the error, so that
 * a case is a single text comparison.
 */
#include <gtest/gtest.h>

#include "platform/base/xml/XmlReader.h"

namespace {

// "1 Root; 2 Data ID=5; ..." or the error.
std::string Read(const std::string& text) {
  XmlReader reader(text);
  std::string elements;
  while (reader.Next()) {
    elements += std::to_string(reader.Depth()) + " " + std::string(reader.Tag());
    for (const auto& [name, value] : reader.Attributes())
      elements += " " + std::string(name) + "=" + std::string(value);
    elements += "; ";
  }
  // An error replaces the elements found before it, so the failing cases compare the message
  // alone.
  return reader.Error().empty() ? elements : reader.Error();
}

TEST(XmlReader, GoesThroughAllElements) {
  // The cases cover what is skipped (byte order mark, declaration, document type, comments, text
  // and CDATA) and how values are decoded. Decoding happens once, so "&amp;amp;" gives "&amp;".
  // Unknown names and numbers that are no valid character stay as written.
  const std::pair<const char*, const char*> cases[] = {
      {"\xEF\xBB\xBF<?xml version='1.0'?><!DOCTYPE a [<!ENTITY b \"c\">]>\n<a><!-- <b> --><b c = '1'/><d\n e=\"\" ></d "
       "></a>\n",
       "1 a; 2 b c=1; 2 d e=; "},
      {"<a>text<b><c/></b><![CDATA[<d>]]><e/></a>", "1 a; 2 b; 3 c; 2 e; "},
      {"<a b='&lt;&amp;amp;&#x5f;&#37096;&quot;\"' c=\"a\tb\n'\"/>", "1 a b=<&amp;_部\"\" c=a\tb\n'; "},
      {"<a b='&unknown; &; &#0; &#xD800; &#99999999999; & '/>", "1 a b=&unknown; &; &#0; &#xD800; &#99999999999; & ; "},
  };
  for (const auto& [text, elements] : cases) EXPECT_EQ(Read(text), elements);
}

TEST(XmlReader, SaysWhereATextIsNoXml) {
  // The line is where reading stopped, not where the faulty element began: a value left open in
  // the third line is reported there. The explicit length 8 in the last case keeps the zero byte,
  // which would otherwise end the literal.
  const std::pair<std::string, const char*> cases[] = {
      {"", "there is no element in line 1"},
      {"\n\n", "there is no element in line 3"},
      {"<a>\n<b>\n</a>", "</a> ends nothing in line 3"},
      {"<a>\n<b/>", "<a> has no end in line 2"},
      {"<a b='1\n\n' c='2", "a value has no end in line 3"},
      {"<a b=1/>", "a value stands without quotes in line 1"},
      {"<a\n\nb/>", "an element is cut off or an attribute has no value in line 3"},
      {"<a b='1' ", "an element is cut off or an attribute has no value in line 1"},
      {"<a/><", "an element has no name in line 1"},
      {"<a><!-- ", "\"-->\" is missing in line 1"},
      {"<!DOCTYPE a [", "the document type has no end in line 1"},
      {std::string("<a>\0</a>", 8), "<a> has no end in line 1"},
  };
  for (const auto& [text, error] : cases) EXPECT_EQ(Read(text), error) << text;
}

TEST(XmlReader, ShowsAnElementForALogLine) {
  XmlReader reader("<a e='&lt;\n'>\n<b c='&amp;'  d=\"2\"></b></a>");
  reader.Next();
  reader.Next();
  // The element is rebuilt from decoded values, with double quotes, single spaces and a closed
  // tag, whatever the document had.
  EXPECT_EQ(reader.Source(), "<b c=\"&\" d=\"2\"/>");
  EXPECT_EQ(reader.Line(), 3);
  EXPECT_EQ(reader.Find("d")->Value, "2");
  // The attribute e belongs to the parent, and Find looks at the current element.
  EXPECT_EQ(reader.Find("e"), nullptr);
}

}  // namespace
