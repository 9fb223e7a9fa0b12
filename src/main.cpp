#include <cstdlib>
#include <exception>
#include <filesystem>
#include <iostream>
#include <stdexcept>

#include "model/account/UserOption.h"
#include "model/base/CommonManager.h"
#include "model/base/RecordPtr.h"
#include "net/protocol/NetworkDispatcher.h"
#include "platform/base/Texts.h"
#include "platform/device/Device.h"
#include "platform/net/HostName.h"
#include "platform/program/Options.h"
#include "platform/program/Program.h"
#include "platform/storage/Resources.h"

namespace {

void UseLoginServer(const std::string& host_and_port) {
  const std::size_t colon = host_and_port.rfind(':');
  const auto address = FindAddress(host_and_port.substr(0, colon));
  if (!address) throw std::runtime_error("there is no login server at " + host_and_port);
  NetworkDispatcher::LoginServerIP = *address;
  NetworkDispatcher::LoginServerPort = std::stoi(host_and_port.substr(colon + 1));
}

// Reads the settings for playing on the sandbox, the small server that comes with the game.
void UseSandbox() {
  const auto variable_value = [](const char* variable) {
    const char* value = std::getenv(variable);
    return std::string(value ? value : "");
  };
  UserOption::Realm = "Home";
  UserOption::OwnersKey = variable_value("SANDBOX_KEY");
  UserOption::LastPlayer = variable_value("SANDBOX_PLAYER");
}

// Reports a damaged installation if one of these folders is missing. Does not check the files in them.
void CheckContentFolders(const std::filesystem::path& content) {
  for (const char* folder :
       {"Bundles/Avatar", "Bundles/Buff", "Bundles/Building", "Bundles/Bullet", "Bundles/Button", "Bundles/Effect",
        "Bundles/Equip", "Bundles/Horse", "Bundles/Makeup", "Bundles/Mission", "Bundles/Product", "Bundles/Root",
        "Bundles/Skill", "Bundles/Task", "Clips", "Music", "Pictures", "Sounds"}) {
    if (!std::filesystem::is_directory(content / folder)) Resources::ReportDamage(folder);
  }
}

// Plays the game until the player closes it. Returns the exit status of the program.
int PlayGame(Options options) {
  // The game logs these two messages as errors, although nothing is wrong: one at each start, one when a player has
  // passed the age check.
  options.HarmlessErrors = {"mainThreadId:", "] : 500"};
  Device::SetApplicationVersion(VERSION);
  const std::string content = Resources::FolderOfProgram();
  Resources::SetFolders({content});
  CheckContentFolders(content);
  if (!options.LoginServer.empty()) UseLoginServer(options.LoginServer);
  if (options.IsSandbox) UseSandbox();  // the login server is then the small server that comes with the game
  const int status = RunProgram(Texts::Get("GameName"), /*first_scene=*/"startup", options);
  CommonManager::ClearAllInsts();  // some records hold each other, and would never be freed
  FreeRecords();
  return status;
}

}  // namespace

int main(int count, char** arguments) {
  try {
    const Options options = Options::Read({arguments + 1, arguments + count});
    if (options.Help) {
      std::cout << "An online tribe-building game.\n\n" << Options::HelpText();
    } else if (options.Version) {
      std::cout << VERSION "\n";
    } else {
      return PlayGame(options);
    }
    return 0;
  } catch (const std::exception& error) {
    std::cerr << "tribe: " << error.what() << "\n";
    return 1;
  }
}
