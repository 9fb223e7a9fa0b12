/*
 * Passes command lines to Options::Read and checks the resulting fields, or the exact message of
 * the exception for each mistake.
 */
#include <gtest/gtest.h>

#include <stdexcept>
#include <vector>

#include "platform/program/Options.h"

namespace {

// Takes the words by value because the pointers lead into these strings, which have to live and be
// writable until Options::Read returns. The program's own name is not among them.
Options Read(std::vector<std::string> words) {
  std::vector<char*> arguments;
  for (std::string& each : words) arguments.push_back(each.data());
  return Options::Read(arguments);
}

TEST(Options, AreReadAndALaterOneReplacesAnEarlierOne) {
  const Options options = Read({"--headless", "--script", "-", "--resolution", "1280x800", "--fullscreen", "--windowed",
                                "--login-server", "localhost:21000", "--data", "/tmp/x"});
  EXPECT_TRUE(options.Headless && !options.Fullscreen);
  EXPECT_EQ(options.Script, "-");
  EXPECT_EQ(options.Width, 1280);
  EXPECT_EQ(options.Height, 800);
  EXPECT_EQ(options.LoginServer, "localhost:21000");
  EXPECT_FALSE(options.IsSandbox);
  EXPECT_EQ(options.DataFolder, "/tmp/x");
}

TEST(Options, MistakesAreExplained) {
  const std::pair<std::vector<std::string>, std::string> cases[] = {
      {{"--full"}, "there is no option --full; see --help"},
      {{"--script"}, "--script needs FILE"},
      {{"--resolution", "1280"}, "--resolution needs WxH, not \"1280\""},
      {{"--resolution", "0x99999999999"}, "--resolution needs WxH, not \"0x99999999999\""},
      {{"--login-server", "localhost"}, "--login-server needs HOST:PORT, not \"localhost\""},
      {{"--login-server", "localhost:70000"}, "--login-server needs HOST:PORT, not \"localhost:70000\""},
      {{"--data", ""}, "--data needs DIR, not \"\""},
      {{"--headless"}, "--headless needs --script: nobody could tell the game what to do"},
  };
  for (const auto& [words, reason] : cases) {
    try {
      Read(words);
      // Is only reached if Read accepts the words, which would otherwise go unnoticed.
      ADD_FAILURE() << words[0];
    } catch (const std::invalid_argument& error) {
      EXPECT_EQ(error.what(), reason);
    }
  }
}

}  // namespace
