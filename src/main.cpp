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

// Whoever has started the small server with the game tells both of them its key, and the game who played there last.
void UseSandbox() {
  const auto told = [](const char* variable) {
    const char* value = std::getenv(variable);
    return std::string(value ? value : "");
  };
  UserOption::Realm = "Home";
  UserOption::OwnersKey = told("SANDBOX_KEY");
  UserOption::LastPlayer = told("SANDBOX_PLAYER");
}

// A name that is not there is no reason to stop, as servers may send one. Without a whole folder it is.
void ExpectFolders(const std::filesystem::path& content) {
  for (const char* folder :
       {"Bundles/Avatar", "Bundles/Buff", "Bundles/Building", "Bundles/Bullet", "Bundles/Button", "Bundles/Effect",
        "Bundles/Equip", "Bundles/Horse", "Bundles/Makeup", "Bundles/Mission", "Bundles/Product", "Bundles/Root",
        "Bundles/Skill", "Bundles/Task", "Clips", "Music", "Pictures", "Sounds"}) {
    if (!std::filesystem::is_directory(content / folder)) Resources::ReportDamage(folder);
  }
}

}  // namespace

int main(int count, char** arguments) {
  try {
    Options options = Options::Read({arguments + 1, arguments + count});
    if (options.Help) {
      std::cout << "An online tribe-building game.\n\n" << Options::HelpText();
    } else if (options.Version) {
      std::cout << VERSION "\n";
    } else {
      options.Tolerated = {"mainThreadId:", "] : 500"};  // logged as errors at each start and each passed age check
      Device::SetApplicationVersion(VERSION);
      const std::string content = Resources::FolderOfProgram();
      Resources::SetFolders({content});
      ExpectFolders(content);
      if (!options.LoginServer.empty()) UseLoginServer(options.LoginServer);
      if (options.IsSandbox) UseSandbox();
      const int status = RunProgram(Texts::Get("GameName"), "startup", options);
      CommonManager::ClearAllInsts();  // some hold each other
      FreeRecords();
      return status;
    }
    return 0;
  } catch (const std::exception& error) {
    std::cerr << "tribe: " << error.what() << "\n";
    return 1;
  }
}
