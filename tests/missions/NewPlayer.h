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

// Someone who has never seen the game: he touches what the hand shows, and else does the one obvious thing.
class NewPlayer : public OnMission {
 protected:
  static constexpr float LongestWait = 30;  // seconds in which there is nothing to do

  // False, and the test fails, where he is left alone for too long or goes round in circles.
  bool PlayUntil(const std::function<bool()>& condition) {
    constexpr int MostMoves = 90;
    constexpr float Glance = 0.3f, Hesitation = 1.5f;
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
        ADD_FAILURE() << "he does not get on in the scene " << Engine::SceneName();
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

  // The game's time stands still meanwhile, so that a busy machine plays as a quiet one does.
  static void LetServerAnswer() {
    // Counted by nobody, it goes out although the heartbeat may have asked the same before.
    const PendingRequest asked = Requests::SendPacket(
        Guard::GameWithoutReconnect,
        Requests::MakePacket(QoNetwork::QoNwkPacket::NPT_REQUEST, NetProtocol::EVENT_MGS_SYNC_DATETIME),
        Requests::Counts::Nobody);
    for (; asked; Requests::Dispatch()) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }

  // For the condition of PlayUntil: neither a hand nor a button has led him on for 6 seconds.
  bool IsIdle() const { return m_waited > 6; }

  bool FightsByHimself = false;

 private:
  // Where no lesson shows him the cards.
  bool Fight() {
    auto* battle = dynamic_cast<BattleScreen*>(BattleManager::Instance.Get());
    if (!FightsByHimself || !battle || !battle->IsFighting() || IsShown("UIGodDialog")) return false;
    battle->SetAutoBattleHero(battle->ShowHero);
    PlayWithThought(*battle);
    return true;
  }

  bool FollowHand() {
    if (IsShown("UIGodDialog/UILabelWords")) return Note("dialog"), Hand::Touch("UIGodDialog/UILabelWords").empty();
    const SceneObject* tip = Hand::Find("Fingertip");
    if (!tip) return false;
    const SceneObject* below = Touches::Pick(Camera::ToPixels(tip->WorldPosition()));
    Note("hand " + (below ? below->Parent()->Name() + "/" + below->Name() : "nothing"));
    return Hand::Touch("Fingertip").empty();
  }

  bool DoTheObvious() {
    Hand::Type("InputBox", Engine::SceneName() == "home" ? "乘风破浪" : "浪花");
    if (IsShown("UIPopGetReward")) return false;  // it goes by itself
    std::vector<std::string> obvious = GoldButtons();
    if (obvious.size() > 1 || IsRewardWaiting()) obvious.clear();
    obvious.insert(obvious.end(), {"DiscoverShip/UIBtnGo", "UIPopTribeUpgrade/BtnClose", "BtnNext", "UIBtnClose"});
    for (const std::string& button : obvious) {
      if (Hand::Click(button).empty()) return Note(button), true;
    }
    return false;
  }

  // He has done what he was asked to, and leaves the panel.
  static bool IsRewardWaiting() {
    return Engine::SceneName() == "home" && Tribe().FindChild<MissionInst>([](const MissionInst& each) {
      return each.Type == MissionType::Newbie && each.MyStep() == MissionStep::Achieve;
    });
  }

  // Those that a finger can reach.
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

  // With SCREENSHOTS, each new move is printed and has a picture.
  void Note(const std::string& move) {
    if (!std::getenv("SCREENSHOTS") || std::exchange(m_last_move, move) == move) return;
    std::cout << ++m_moves << " " << Engine::Time() << " " << move << std::endl;
    Snap(FormatText("Road{0}", 1000 + m_moves));
  }

  float m_waited = 0;
  int m_moves = 0;
  std::string m_last_move;
};
