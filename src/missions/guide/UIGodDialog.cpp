#include "missions/guide/UIGodDialog.h"

#include "app/Common.h"
#include "app/panels/Notifications.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/MissionRows.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "platform/ui/motion/Typewriter.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(UIGodDialog)

namespace {

// Returns the row ID of the player's chief. If a new player has no chief yet, returns the row ID of the first chief
// that he can choose.
int ChiefsRow() {
  if (const AvatarInst* chief = AccountInfo::MyChief()) return chief->ProtoID;
  const std::vector<int>& offered = Common::Instance->NewAvatarIDs;
  return offered.empty() ? 0 : offered.front();
}

// Replaces "%MyName%" in a text by the name of the player's chief.
std::string WithChiefsName(std::string words) {
  constexpr std::string_view Placeholder = "%MyName%";
  const AvatarInst* chief = AccountInfo::MyChief();
  if (!chief) return words;
  return ReplaceAll(std::move(words), Placeholder, EscapeMarkup(chief->Name));
}

std::string NameOfSpeaker(int avatar_id) {
  const AvatarInst* chief = AccountInfo::MyChief();
  if (chief && chief->ProtoID == avatar_id) return EscapeMarkup(chief->Name);
  const AvatarData* row = DataBank().AvatarDB.Find(avatar_id);
  return row ? row->Name : "";
}

}  // namespace

UIGodDialog* Common::ShowGodDialog(int dialog_id) {
  if (UIGodDialog* shown = UIManager::Find<UIGodDialog>()) shown->FinishDialog();
  return UIManager::Replace<UIGodDialog>(dialog_id);
}

// Prepares the dialog: the Back key works like a tap, and notifications wait until the dialog is closed. Speaker and
// speech bubble are hidden until somebody speaks.
void UIGodDialog::Created() {
  Opened::Add(*this, [this] { OnClick(); });
  Notifications::WaitUntilClosed(*this);
  SetShown(Sides, false);        // the speaker and the speech bubble
  SetShown(UILabelTips, false);  // the hint to tap, which StopTyping shows
  if (CurTypewriterEffect) {
    Listen(CurTypewriterEffect->OnEnd, [this] {
      if (m_cur_talk_step == TalkStep::Typewritting) StopTyping();
    });
  }
}

// Shows the first line and pauses a running battle.
void UIGodDialog::Create(int dialog_id) {
  m_dialog_id = dialog_id;
  for (const DialogData& each : DataBank().GetDialogDataList(dialog_id)) m_cur_dialog_list.push_back(&each);
  if (m_cur_dialog_list.empty() || !UILabelWords) {
    Log::Write(LogLevel::Error, "Dialog " + std::to_string(dialog_id) + " has no lines");
    After(0, &UIGodDialog::FinishDialog);  // on the next frame, because nobody listens for the end yet
    return;
  }
  ShowNextWords();
  m_hold.Begin();  // pauses a running battle
}

bool UIGodDialog::ShowNextWords() {
  if (m_cur_dialog_list.empty()) return false;
  const DialogData& line = *m_cur_dialog_list.front();
  Talk(line.RoleID != 0 ? line.RoleID : ChiefsRow(), line.Words, line.FaceToLeft);
  PlayVoice(line.Voice);
  return true;
}

// Lets a figure speak a line. With `start_at_right`, the figure stands at the right. The first line appears after a
// moment, when the dialog has faded in.
void UIGodDialog::Talk(int avatar_id, const std::string& word, bool start_at_right) {
  constexpr float FadeInTime = 0.25f;
  Common::ShowMaskDialog(Object());
  SetShown(Sides, true);  // the speaker and the speech bubble
  const bool is_same_speaker = m_speaker && m_speaker->ProtoID == avatar_id && start_at_right == m_last_at_right;
  if (!is_same_speaker) ShowSpeaker(avatar_id, start_at_right);
  m_cur_words = WithChiefsName(word);
  if (m_has_faded_in) return StartTyping();
  m_cur_talk_step = TalkStep::FadeIn;
  SetText(UILabelWords, "");
  m_fade_in = After(FadeInTime, &UIGodDialog::StartTyping);
}

// Shows the picture and name of the figure that speaks. The picture needs an avatar record, so a temporary one exists
// as long as this figure speaks.
void UIGodDialog::ShowSpeaker(int avatar_id, bool at_right) {
  m_last_at_right = at_right;
  // For a speaker at the right, everything is mirrored. The text is mirrored a second time, so that it can be read.
  for (const Ref<SceneObject>& mirrored : {Sides, TextRoot}) {
    if (mirrored) mirrored->Scale.x = at_right ? -1 : 1;
  }
  TemporaryAvatar speaker(AvatarInfo::GenerateTemporary(avatar_id));
  SetShown(MyAvatarItem, speaker != nullptr);
  if (MyAvatarItem && speaker) MyAvatarItem->Create(/*owner=*/nullptr, /*owner_ui=*/nullptr, speaker);
  m_speaker = std::move(speaker);
  SetText(UILabelSpeaker, NameOfSpeaker(avatar_id));
  if (TweenAvatarIn) TweenAvatarIn->Restart();
  if (TweenWordsIn) TweenWordsIn->Restart();
}

// Shows the present line letter by letter.
void UIGodDialog::StartTyping() {
  m_fade_in.Cancel();
  m_has_faded_in = true;
  m_cur_talk_step = TalkStep::Typewritting;
  if (!UILabelWords) return;
  constexpr Color AlmostBlack{0.15f, 0.15f, 0.15f, 1};
  const bool has_own_colours = m_cur_words.find("[-]") != std::string::npos;  // in markup, "[-]" ends a coloured part
  UILabelWords->SetColor(has_own_colours ? Color() : AlmostBlack);            // Color() is white
  // The space is typed like a letter, so the typing ends a moment after the last word.
  SetText(UILabelWords, m_cur_words + " ");
  if (CurTypewriterEffect) CurTypewriterEffect->Restart();
}

void UIGodDialog::StopTyping() {
  m_cur_talk_step = TalkStep::Stop;
  if (CurTypewriterEffect && CurTypewriterEffect->IsTyping()) CurTypewriterEffect->Finish();
  SetShown(UILabelTips, true);
}

// A tap completes the present line. If the line is complete already, the tap shows the next one, or closes the dialog
// after the last one.
void UIGodDialog::OnClick() {
  if (m_cur_talk_step == TalkStep::FadeIn) StartTyping();
  if (m_cur_talk_step == TalkStep::Typewritting && CurTypewriterEffect) return StopTyping();
  if (!m_cur_dialog_list.empty()) m_cur_dialog_list.pop_front();
  if (!ShowNextWords()) FinishDialog();
}

// Closes the dialog, lets a paused battle continue, and notifies the listeners. Further calls do nothing.
void UIGodDialog::FinishDialog() {
  if (m_closed) return;
  m_closed = true;
  Common::CloseMaskDialog();
  m_cur_dialog_list.clear();
  m_hold.End();
  Object().Destroy();                    // deletes the dialog at the end of the frame
  OnDialogFinish(*this, m_dialog_id);    // for listeners to this dialog
  OnDialogFinished(*this, m_dialog_id);  // for listeners to all dialogs
}

void UIGodDialog::PlayVoice(const std::string& voice_name) {
  constexpr float Loudness = 1.6f;
  const UserOption& option = AccountInfo::Option();
  if (voice_name.empty() || option.AudioVolume() <= 0) return;
  const SoundClip voice("Voice/" + voice_name);
  if (!voice) return;
  m_cur_audio_source.Stop();
  m_cur_audio_source = Sound::PlayOnce(voice, option.AudioVolume() * Loudness, option.AudioPitch());
}
