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

// Two dialogs that ask for the name of the tribe: one also lets a new player choose a chief, the other changes the
// name.

namespace {

// Opens a dialog that asks for the name of the tribe, with at least two letters. The tribe's chief gets the same name.
template <class Handler>
InputDlg* AskForTribeName(std::string_view dialog_template, InputForm form, Handler answered) {
  form.Title = Texts::Get("InputYourTribeName");
  form.MinChar = 2;
  form.Tips = FormatText(Texts::Get("NeedMinChar"), form.MinChar, form.Limit);
  InputDlg* dialog = UIManager::Add<InputDlg>({.Template = dialog_template}, form);
  if (dialog) dialog->ListenOnce(dialog->OnDlgInput, answered);
  return dialog;
}

}  // namespace

// Lets a new player choose his chief, and type a name that both the chief and the tribe get. Then asks the server to
// create the chief.
InputDlg* UIManager::ShowCreateTribeMaster() {
  constexpr int LongestName = 6;                                   // the request to create a chief cuts longer names
  const InputForm form{.Limit = LongestName, .AutoRandom = true};  // begins with a random name
  return AskForTribeName("InputDlgChief", form, [](InputDlg&, const std::string& name, int chosen_picture) {
    const std::vector<int>& chiefs = Common::Instance->NewAvatarIDs;
    const bool has_chief = chosen_picture >= 0 && chosen_picture < std::ssize(chiefs);
    const int chief_id = has_chief ? chiefs[chosen_picture] : CommonManager::ChiefProtoID;
    AvatarMessages::SubmitCreateRole(chief_id, AccountInfo::TribeInstID, /*default_grade=*/1, name);
  });
}

// Lets the player change the name of his tribe, unless he has done so too often.
InputDlg* UIManager::ShowChangeTribeName(SuggestedName suggested) {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (tribe && tribe->ChangeNameCount >= TribeInst::MaxNameChanges) {
    Warn("ChangeNameCountFinished");
    return nullptr;
  }
  InputForm form{.Limit = 8, .AutoRandom = suggested == SuggestedName::Random};
  if (tribe && suggested == SuggestedName::Current) form.DefaultText = tribe->Name;
  return AskForTribeName("InputDlgName", form, [](InputDlg&, std::string name) {
    TribeInst* own = AccountInfo::MyTribe();
    if (!own || !CanSend()) return;
    const bool has_changed = own->ChangeName(name, /*force=*/false);
    if (has_changed) StoreMessages::SubmitTribeNameChange(own->ID, name);
  });
}
