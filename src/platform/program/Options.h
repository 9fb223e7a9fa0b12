#pragma once

#include <span>
#include <string>
#include <vector>

// The options of the command line.
struct Options {
  bool Help = false, Version = false;
  bool Headless = false, Fullscreen = false;
  int Width = 0, Height = 0;  // the window's size; 0: the largest multiple of 1536 x 768 that fits
  std::string Script;         // a file of commands, or "-" for standard input
  bool Strict = false;        // the script fails if an error is logged
  // Logged errors that contain one of these texts do not make the script fail.
  std::vector<std::string> HarmlessErrors;
  std::string LoginServer;  // "host:port"; "" for the game's default server
  bool IsSandbox = false;   // whether LoginServer is the small test server of this project
  std::string DataFolder;   // for settings, logs and screenshots; "" for the usual folders of the desktop

  // Throws std::invalid_argument with the reason if the arguments are not valid.
  static Options Read(std::span<char*> arguments);
  static std::string HelpText();
};
