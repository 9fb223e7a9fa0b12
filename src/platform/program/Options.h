#pragma once

#include <span>
#include <string>
#include <vector>

// What the command line asks for.
struct Options {
  bool Help = false, Version = false;
  bool Headless = false, Fullscreen = false;
  int Width = 0, Height = 0;           // of the screen, in pixels; 0: as large as suits the desktop
  std::string Script;                  // a file of commands, or "-" for standard input
  bool Strict = false;                 // an error in the log fails the script
  std::vector<std::string> Tolerated;  // but not one that holds any of these texts
  std::string LoginServer;             // "host:port"; empty: the game's own
  bool IsSandbox = false;              // it is the small one, of this machine
  std::string DataFolder;              // for settings, logs and screenshots; empty: the places of the desktop

  // Throws std::invalid_argument with the reason.
  static Options Read(std::span<char*> arguments);
  static std::string HelpText();
};
