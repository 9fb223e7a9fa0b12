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

// Figures who speak the lines of a dialog, letter by letter. A tap shows the whole line, and then the next. A fight
// stands still meanwhile. See Common::ShowGodDialog.
class UIGodDialog : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static constexpr bool IsAskedFor = false;  // but for what it comes before, or after

  Event<UIGodDialog&, int /*dialog_id*/> OnDialogFinish;  // once, and never before the frame after its creation
  static inline Event<UIGodDialog&, int /*dialog_id*/> OnDialogFinished;

  void Create(int dialog_id);
  bool ShowNextWords();  // false when no line is left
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
  Ref<SceneObject> Sides;  // holds the speaker and the bubble, and is mirrored for one at the right
  Ref<Sprite> UISpriteBG;
  Ref<Label> UILabelWords, UILabelTips, UILabelSpeaker;
  Ref<SceneObject> TextRoot;  // in the bubble; mirrored back
  Ref<TweenPosition> TweenAvatarIn;
  Ref<Tween> TweenWordsIn;
  Ref<Typewriter> CurTypewriterEffect;

  int m_dialog_id = 0;
  std::deque<const DialogData*> m_cur_dialog_list;  // the present line first
  std::string m_cur_words;
  TalkStep m_cur_talk_step = TalkStep::None;
  TemporaryAvatar m_hero_inst;
  bool m_last_at_right = false, m_words_is_in = false, m_closed = false;
  TimedCall m_fade_in;
  SoundSource m_cur_audio_source;
  BattleHold m_hold;

  OPTIONAL_FIELDS(UIGodDialog, MyAvatarItem, Sides, UISpriteBG, UILabelWords, UILabelTips, UILabelSpeaker, TextRoot,
                  TweenAvatarIn, TweenWordsIn, CurTypewriterEffect)
};
