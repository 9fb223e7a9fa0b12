#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/panels/InputDlg.h"
#include "app/panels/UIManager.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/StoreMessages.h"

// The two questions for the tribe's name: with the choice of a chief, and for a new name alone.

namespace {

template <class Handler>
InputDlg* AskForTribeName(std::string_view look, const std::string& present, int longest, bool auto_random,
                          Handler answered) {
  constexpr int Shortest = 2;
  InputDlg* dialog =
      UIManager::Add<InputDlg>({.Template = look}, Texts::Get("InputYourTribeName"), present, longest, Shortest,
                               FormatText(Texts::Get("NeedMinChar"), Shortest, longest), auto_random);
  if (dialog) dialog->ListenOnce(dialog->OnDlgInput, answered);
  return dialog;
}

}  // namespace

InputDlg* UIManager::ShowCreateTribeMaster() {
  constexpr int LongestName = 6;  // the request for a chief holds no more letters
  return AskForTribeName("InputDlgChief", "", LongestName, true, [](InputDlg&, const std::string& name, int choice) {
    const std::vector<int>& chiefs = Common::Instance->NewAvatarIDs;
    const int chief = choice >= 0 && choice < std::ssize(chiefs) ? chiefs[choice] : CommonManager::ChiefProtoID;
    AvatarMessages::SubmitCreateRole(chief, AccountInfo::TribeInstID, 1, name);
  });
}

InputDlg* UIManager::ShowChangeTribeName(bool show_current, bool auto_random) {
  constexpr int LongestName = 8;
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (tribe && tribe->ChangeNameCount >= TribeInst::MaxNameChanges) {
    Warn("ChangeNameCountFinished");
    return nullptr;
  }
  const std::string present = show_current && tribe ? tribe->Name : "";
  return AskForTribeName("InputDlgName", present, LongestName, auto_random, [](InputDlg&, std::string name) {
    TribeInst* own = AccountInfo::MyTribe();
    if (!own || !CanSend() || !own->ChangeName(name, false)) return;
    StoreMessages::SubmitTribeNameChange(own->ID, name);
  });
}
