#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "tests/net/protocol/BareClient.h"
#include "tests/net/protocol/Net.h"

class AvatarInst;
class BuildingInst;
class TaskInst;
class TribeInst;
struct TaskEventType;

// The client in talk with the sandbox, step by step.
class Conversation : public BareClient, public Listener {
 protected:
  Conversation();
  ~Conversation() override;

  // Registers, and founds the tribe that goes with the name.
  void Enter(const std::string& name);

  // Handles what comes until it is so. False when it never is.
  static bool Await(const std::function<bool()>& condition);
  // Until the sandbox has answered all that was asked, with all that it pushes behind.
  static void AwaitSilence();
  void MoveClock(int seconds);

  // What a tribe has in its store and its purse, by product. Its grade stands under 0, and what lies in its other
  // buildings under the negative id.
  using Wealth = std::map<int, int>;
  static Wealth WealthOfClient();

  // Waits for the answer, expects that client and sandbox then agree, and gives what has changed since the last step.
  Wealth Step(const PendingRequest& request);
  Wealth Step();

  static TribeInst& Tribe();
  static BuildingInst& BuildingOf(int proto_id);
  static AvatarInst& AvatarOf(int proto_id);
  static TaskInst& TaskOf(int proto_id);
  static TaskInst& PortOf(TaskEventType event);
  std::vector<TribeInst*> Neighbours();  // by their rank

  std::vector<std::string> warnings;
  std::vector<DBRetType> refusals;
  ProductStacks shown;  // in the last pop-up

 private:
  Wealth m_wealth;
};
