#pragma once

#include <deque>
#include <string>

#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

// A line of text that moves through the bar of UIBoadcast.
class UIBoadcastItem : public Component {
 public:
  // Starts to scroll the text through the bar, and returns the animation.
  Tween& Create(const std::string& words, float start_x, float bar_width);
  float RightEnd() const;

 private:
  Ref<Label> UILabelWords;

  FIELDS(UIBoadcastItem, UILabelWords)
};

// Shows announcements of the server, which move through a bar from right to left. The bar opens for the first one and
// closes after the last.
class UIBoadcast : public Component {
 public:
  // Creates the bar in which this scene shows announcements. If there is one already, returns that bar.
  static UIBoadcast* CreateBoardcast();
  bool IsRunning() const { return !m_item_list.empty(); }

 private:
  void Start() override;
  void ShowNextMessage();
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
