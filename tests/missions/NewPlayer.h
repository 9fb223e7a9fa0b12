#pragma once

#include <cstdlib>
#include <iostream>

#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/Requests.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"
#include "tests/support/OnMission.h"
#include "tests/ui/battle/PlayWithThought.h"

// Plays like somebody who has never seen the game: taps what the guide hand shows. Without a hand, the player taps the
// only golden button, or closes the panel.
class NewPlayer : public OnMission {
 protected:
  static constexpr float LongestWait = 30;  // seconds without anything to tap, after which the player counts as stuck

  // Returns false, and lets the test fail, if the player has nothing to do for too long or makes too many moves.
  bool PlayUntil(const std::function<bool()>& condition) {
    constexpr int MostMoves = 90;
    constexpr float Glance = 0.3f;      // seconds between two looks at the screen
    constexpr float Hesitation = 1.5f;  // seconds before the player taps something that the guide hand does not show
    Await([] { return Engine::SceneName() != "Login"; });
    m_waited = 0;
    for (int moves = 0; !condition(); m_waited += Glance) {
      if (Fight()) {
        m_waited = 0;
      } else if (FollowHand() || (m_waited >= Hesitation && DoTheObvious())) {
        m_waited = 0;
        ++moves;
      }
      if (m_waited > LongestWait || moves > MostMoves) {
        Snap("Stuck");
        ADD_FAILURE() << "the player is stuck in the scene " << Engine::SceneName();
        return false;
      }
      for (int frame = 0; frame < 6; ++frame) Frame(Glance / 6);
      LetServerAnswer();
    }
    return true;
  }

  static bool IsFinished(int row_id) {
    const MissionInst* record = AccountInfo::MyTribe() ? Record(row_id) : nullptr;
    return record && record->MyStep() == MissionStep::Finished;
  }

  // Waits until the server has answered all requests so far, while the game's time stands still. So the test takes the
  // same course on a busy machine.
  static void LetServerAnswer() {
    // The server answers requests in order. So this function sends one more request, which asks for the server's time,
    // and waits for its reply: then all earlier requests are answered, too. Change::None makes sure that the request is
    // sent, even if the client still waits for the reply to an identical one.
    const PendingRequest asked = Requests::SendPacket(
        Guard::GameWithoutReconnect,
        Requests::MakePacket(QoNetwork::QoNwkPacket::NPT_REQUEST, NetProtocol::EVENT_MGS_SYNC_DATETIME),
        Requests::Change::None);
    for (; asked; Requests::Dispatch()) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }

  // Whether the player has found nothing to tap for 6 seconds.
  bool IsIdle() const { return m_waited > 6; }

  bool FightsByHimself = false;  // plays battles without following the guide hand

 private:
  // Plays the next moment of a battle. Returns false if no battle is running, or if the player has to follow the guide
  // hand or to read a dialog.
  bool Fight() {
    auto* battle = dynamic_cast<BattleScreen*>(BattleManager::Instance.Get());
    if (!FightsByHimself || !battle || !battle->IsFighting() || IsShown("UIGodDialog")) return false;
    battle->SetAutoBattleHero(battle->ShowHero);
    PlayWithThought(*battle);
    return true;
  }

  // Taps what the guide hand shows, or goes on in a dialog. Returns false if there is nothing to tap.
  bool FollowHand() {
    if (IsShown("UIGodDialog/UILabelWords")) return Note("dialog"), Hand::Touch("UIGodDialog/UILabelWords").empty();
    const SceneObject* tip = Hand::Find("Fingertip");
    if (!tip) return false;
    const SceneObject* below = Touches::Pick(Camera::ToPixels(tip->WorldPosition()));
    Note("hand " + (below ? below->Parent()->Name() + "/" + below->Name() : "nothing"));
    return Hand::Touch("Fingertip").empty();
  }

  // Taps the only golden button, or else one of a few buttons that lead on or close a panel. Types a name if there is a
  // field for it. Returns false if there is nothing to tap.
  bool DoTheObvious() {
    Hand::Type("InputBox", Engine::SceneName() == "home" ? "乘风破浪" : "浪花");
    if (IsShown("UIPopGetReward")) return false;  // closes by itself
    std::vector<std::string> obvious = GoldButtons();
    if (obvious.size() > 1 || IsRewardWaiting()) obvious.clear();
    obvious.insert(obvious.end(), {"DiscoverShip/UIBtnGo", "UIPopTribeUpgrade/BtnClose", "BtnNext", "UIBtnClose"});
    for (const std::string& button : obvious) {
      if (Hand::Click(button).empty()) return Note(button), true;
    }
    return false;
  }

  // Whether the player is in the village and can collect the reward for a mission of the tutorial there.
  static bool IsRewardWaiting() {
    return Engine::SceneName() == "home" && Tribe().FindChild<MissionInst>([](const MissionInst& each) {
      return each.Type == MissionType::Newbie && each.MyStep() == MissionStep::Achieve;
    });
  }

  // Returns the paths of all golden buttons that a tap can reach.
  static std::vector<std::string> GoldButtons() {
    std::vector<std::string> paths;
    for (const Button* button : Engine::Root().AllBelow<Button>()) {
      const SceneObject& object = button->Object();
      const Sprite* look = object.Get<Sprite>();
      if (!look || !look->SpriteName().ends_with("ButtonGold") || !object.IsShown() || !button->IsEnabled()) continue;
      if (Touches::Pick(Camera::ToPixels(object.WorldPosition())) != &object) continue;
      paths.push_back(object.Parent()->Name() + "/" + object.Name());
    }
    return paths;
  }

  // With the environment variable SCREENSHOTS, prints each new move and saves a picture.
  void Note(const std::string& move) {
    if (!std::getenv("SCREENSHOTS") || std::exchange(m_last_move, move) == move) return;
    std::cout << ++m_moves << " " << Engine::Time() << " " << move << std::endl;
    Snap(FormatText("Road{0}", 1000 + m_moves));
  }

  float m_waited = 0;
  int m_moves = 0;
  std::string m_last_move;
};
