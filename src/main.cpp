#include <exception>
#include <iostream>

#include "platform/base/Texts.h"
#include "platform/device/Device.h"
#include "platform/program/Options.h"
#include "platform/program/Program.h"
#include "platform/storage/Resources.h"

int main(int count, char** arguments) {
  try {
    const Options options = Options::Read({arguments + 1, arguments + count});
    if (options.Help) {
      std::cout << "An online tribe-building game.\n\n" << Options::HelpText();
    } else if (options.Version) {
      std::cout << VERSION "\n";
    } else {
      Device::SetApplicationVersion(VERSION);
      Resources::SetFolders({CONTENT});
      return RunProgram(Texts::Get("GameName"), "startup", options);
    }
    return 0;
  } catch (const std::exception& error) {
    std::cerr << "tribe: " << error.what() << "\n";
    return 1;
  }
}
