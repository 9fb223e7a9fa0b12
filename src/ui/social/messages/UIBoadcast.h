#pragma once

#include <deque>
#include <string>

#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

// A line on its way through the marquee.
class UIBoadcastItem : public Component {
 public:
  Tween& Create(const std::string& words, float start_x, float bar_width);  // gives its motion
  float RightEnd() const;

 private:
  Ref<Label> UILabelWords;

  FIELDS(UIBoadcastItem, UILabelWords)
};

// The marquee: the server's word runs through a bar, which is open only meanwhile.
class UIBoadcast : public Component {
 public:
  static UIBoadcast* CreateBoardcast();  // one for the scene
  bool IsRunning() const { return !m_item_list.empty(); }

 private:
  void Start() override;
  void AdmitNext();
  void OnWordsTweenFinish(UIBoadcastItem& line);

  Template<UIBoadcastItem> PrefabWords;
  Ref<SceneObject> ItemRoot;
  Ref<Sprite> UISpriteBG;
  Ref<TweenScale> TweenScaleBG;

  RowList<UIBoadcastItem> m_item_list;
  std::deque<std::string> m_message_queue;

  FIELDS(UIBoadcast, PrefabWords, ItemRoot, UISpriteBG)
  OPTIONAL_FIELDS(UIBoadcast, TweenScaleBG)
};
