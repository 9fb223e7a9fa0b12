/*
 * Plays sounds and opens masks and dialogs for callers in all scenes. Both kinds of request pass
 * through static state: a table of the frame in which each clip last played, and references to the
 * current masks. Panel masks count their owners, so ShowMask and CloseMask belong in pairs with
 * the same owner, while the dialog mask has a single holder. The dialogs themselves are left to
 * UIManager.
 */
#include <map>
#include <string>
#include <utility>

#include "app/Common.h"
#include "app/login/UILoginBoardcast.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/InputDlg.h"
#include "app/panels/UIBaseMask.h"
#include "app/panels/UIManager.h"
#include "model/account/AccountInfo.h"
#include "platform/scene/Engine.h"
#include "platform/sound/Sound.h"

// The functions of Common for sounds, for dialogs, and for masks, which cover the screen behind a panel or a dialog.

void Common::PlaySound(std::string_view name, float volume, float pitch) {
  if (!name.empty()) PlaySound(SoundClip(name), volume, pitch);
}

// Plays a sound at most once per frame, because playing it twice at once would only make it louder.
void Common::PlaySound(const SoundClip& clip, float volume, float pitch) {
  // The key is the clip's name, so separate SoundClip objects with the same name count as one
  // sound.
  static std::map<std::string, long> last_frame_of_sound;
  if (!clip) return;
  const long frame = Engine::FrameNumber();
  long& last_frame = last_frame_of_sound[clip.Name()];
  // If two calls ask for a clip in frame 120, the first stores 120 and the second returns here, so
  // its volume and pitch have no effect. In frame 121 the clip can play again.
  if (last_frame == frame) return;
  last_frame = frame;
  const UserOption& option = AccountInfo::Option();
  Sound::PlayOnce(clip, volume * option.AudioVolume(), pitch * option.AudioPitch());
}

// Creates a mask. Without `.Parent`, UIManager::Add could make the mask ignore taps at first.
static UIBaseMask* AddMask(std::string_view template_name) {
  // Common::Instance must exist by now. UILayer gives null while there is no current scene.
  return UIManager::Add<UIBaseMask>({.Template = template_name, .Parent = Common::Instance->UILayer()});
}

UIBaseMask* Common::ShowMask(SceneObject& owner, bool transparent) {
  Ref<UIBaseMask>& mask = transparent ? m_trans_mask_ui : m_cur_mask_ui;
  // A dying mask still exists, so a null check alone would give the new owner a mask that is about
  // to vanish.
  if (!mask || mask->IsDying()) {
    mask = AddMask(transparent ? "UIMaskTransparent" : "UIMask");
  }
  // An owner that asks twice is entered once, so one CloseMask is enough to release it.
  if (mask && !mask->ContainsOwner(owner)) mask->AddOwner(owner);
  return mask.Get();
}

void Common::CloseMask(SceneObject& owner) {
  // Looks at the normal mask first and stops at the first one that had this owner. A panel that
  // owns both masks needs two calls.
  for (const Ref<UIBaseMask>& mask : {m_cur_mask_ui, m_trans_mask_ui}) {
    if (!mask || !mask->RemoveOwner(owner)) continue;
    mask->TryCloseEmptyMask();
    return;
  }
}

UIBaseMask* Common::ShowMaskDialog(SceneObject& owner) {
  if (m_cur_mask_dialog && !m_cur_mask_dialog->IsDying()) return nullptr;
  m_cur_mask_dialog = AddMask("UIMask");
  if (m_cur_mask_dialog) m_cur_mask_dialog->AddOwner(owner);
  return m_cur_mask_dialog.Get();
}

// Destroys the mask at once, whoever its owner is, unlike CloseMask.
void Common::CloseMaskDialog() {
  if (m_cur_mask_dialog) m_cur_mask_dialog->Object().Destroy();
}

ConfirmDlg* Common::CreateConfirmDialog(const std::string& title, const std::string& tips, const std::string& btn_text,
                                        const ProductStacks& products) {
  return UIManager::Replace<ConfirmDlg>(title, tips, btn_text, products);
}

ConfirmDlg* Common::CreateConfirmDialog(const std::string& title, const std::string& tips, const std::string& icon_name,
                                        const std::string& yes_text, const std::string& no_text,
                                        const ProductStacks& products) {
  return UIManager::Replace<ConfirmDlg>({.Template = "ConfirmDlgYesNo"}, title, tips, icon_name, yes_text, no_text,
                                        products);
}

// The fifth argument tells this overload from the one above: there it is a string and the third
// one names an icon, here it is the products and the third is the text for yes.
ConfirmDlg* Common::CreateConfirmDialog(const std::string& title, const std::string& tips, const std::string& yes_text,
                                        const std::string& no_text, const ProductStacks& products,
                                        const ProductStacks& rewards) {
  return UIManager::Replace<ConfirmDlg>({.Template = "ConfirmDlgTrade"}, title, tips, yes_text, no_text, products,
                                        rewards);
}

void Common::CloseConfirmDialog() { UIManager::Close<ConfirmDlg>(); }

InputDlg* Common::CreateInputDialog(const InputForm& form) {
  return UIManager::Add<InputDlg>({.Template = form.IsTribeName ? "InputDlgName" : "InputDlg"}, form);
}

UILoginBoardcast* Common::ShowLoaginBoardcast(bool in_game) { return UIManager::Replace<UILoginBoardcast>(in_game); }
