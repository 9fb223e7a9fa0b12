/*
 * Checks how Texts looks up keys in a language file that the test writes into a temporary folder,
 * and what it logs about keys and files that it cannot use.
 */
#include <gtest/gtest.h>

#include "platform/base/Texts.h"
#include "tests/platform/LogWatch.h"
#include "tests/platform/TemporaryFolder.h"

namespace {

class TextsTest : public testing::Test {
 protected:
  TextsTest() { Resources::SetFolders({m_folder.Path()}); }
  // Folders and language are global, so they are put back for the tests that follow.
  ~TextsTest() override {
    Resources::SetFolders({"content"});
    Texts::SetLanguage("Chinese");
  }
  TemporaryFolder m_folder;
  LogWatch m_log;
};

TEST_F(TextsTest, AKeyWithoutATextIsShownItselfAndLoggedOnce) {
  m_folder.Write("Texts/Test.xml", R"(<Texts>
    <Text Key="HomeOf" Value="的部落"/> <Text Key="Quiet" Value=""/>
    <Text Key="HomeOf" Value="twice"/>
  </Texts>)");
  Texts::SetLanguage("Test");
  EXPECT_EQ(Texts::Get("HomeOf"), "的部落");
  // An empty value counts as a text, so the key is not shown in its place.
  EXPECT_EQ(Texts::Get("Quiet"), "");
  // The first text of a repeated key wins, and the repetition is logged with its line.
  EXPECT_EQ(m_log.Count("Texts/Test, line 3"), 1);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(Texts::Get("Unknown"), "Unknown");
  EXPECT_EQ(m_log.Count("Unknown"), 1);
  EXPECT_FALSE(Texts::Has("Unknown"));
}

TEST_F(TextsTest, AFileThatIsNoXmlIsLogged) {
  m_folder.Write("Texts/Torn.xml", "<Texts>\n<Text Key=");
  Texts::SetLanguage("Torn");
  EXPECT_EQ(Texts::Get("HomeOf"), "HomeOf");
  EXPECT_EQ(m_log.Count("Texts/Torn: "), 1);
}

}  // namespace
