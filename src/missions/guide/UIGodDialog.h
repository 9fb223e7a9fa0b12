#pragma once

#include <deque>
#include <string>

#include "missions/guide/Holds.h"
#include "model/avatars/AvatarInst.h"
#include "platform/sound/Sound.h"
#include "platform/ui/Ui.h"

class Typewriter;
class UIAvatarItem;
struct DialogData;

// A dialog in which figures speak, line by line. A running battle is paused until the dialog ends.
class UIGodDialog : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static constexpr bool IsAskedFor = false;  // opens by itself, so it ignores taps until the player has seen it

  // Raised when this dialog ends: once, and never during Create.
  Event<UIGodDialog&, int /*dialog_id*/> OnDialogFinish;
  // Raised when any dialog ends. For listeners that have no pointer to the dialog.
  static inline Event<UIGodDialog&, int /*dialog_id*/> OnDialogFinished;

  void Create(int dialog_id);
  bool ShowNextWords();  // returns false if no line is left
  void Talk(int avatar_id, const std::string& word, bool start_at_right);
  void OnClick();
  void FinishDialog();
  void PlayVoice(const std::string& voice_name);

 private:
  enum class TalkStep { None, FadeIn, Typewritting, Stop };

  void Created() override;
  void Clicked() override { OnClick(); }

  void ShowSpeaker(int avatar_id, bool at_right);
  void StartTyping();
  void StopTyping();

  Ref<UIAvatarItem> MyAvatarItem;
  Ref<SceneObject> Sides;  // the speaker and the speech bubble; mirrored if the speaker is at the right
  Ref<Sprite> UISpriteBG;
  Ref<Label> UILabelWords, UILabelTips, UILabelSpeaker;
  Ref<SceneObject> TextRoot;  // the text in the bubble; mirrored back if the bubble is mirrored, so that it can be read
  Ref<TweenPosition> TweenAvatarIn;
  Ref<Tween> TweenWordsIn;
  Ref<Typewriter> CurTypewriterEffect;

  int m_dialog_id = 0;
  std::deque<const DialogData*> m_cur_dialog_list;  // the line that is shown now, and all lines after it
  std::string m_cur_words;
  TalkStep m_cur_talk_step = TalkStep::None;
  TemporaryAvatar m_speaker;
  bool m_last_at_right = false, m_has_faded_in = false, m_closed = false;
  TimedCall m_fade_in;
  SoundSource m_cur_audio_source;
  BattleHold m_hold;

  OPTIONAL_FIELDS(UIGodDialog, MyAvatarItem, Sides, UISpriteBG, UILabelWords, UILabelTips, UILabelSpeaker, TextRoot,
                  TweenAvatarIn, TweenWordsIn, CurTypewriterEffect)
};
