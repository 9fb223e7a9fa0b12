#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "tests/net/protocol/ClientWithSandbox.h"
#include "tests/net/protocol/Net.h"

class AvatarInst;
class BuildingInst;
class TaskInst;
class TribeInst;
struct TaskEventType;

// For tests in which the client sends requests to the sandbox. After each step, both must agree about the tribe's goods
// and avatars.
class Conversation : public ClientWithSandbox, public Listener {
 protected:
  Conversation();
  ~Conversation() override;

  // Creates an account and a tribe. Names such as "grown" or "young" decide how advanced the tribe is; see the README.
  void Enter(const std::string& name);

  // Handles packets until the condition is true. Returns false if that takes longer than about 30 seconds.
  static bool WaitUntil(const std::function<bool()>& condition);
  // Waits until the sandbox has answered all requests and has pushed all messages about them.
  static void WaitForReplies();
  void MoveClock(int seconds);

  // How much the tribe owns of each product. The key is the product's id, or the negative id for products that are
  // still in other buildings than the store. Key 0 is the tribe's grade.
  using Wealth = std::map<int, int>;
  static Wealth WealthOfClient();

  // Waits for the answer, and expects that client and sandbox agree about the tribe's goods and avatars. Returns which
  // goods the tribe has gained and lost since the last step.
  Wealth Step(const PendingRequest& request);
  Wealth Step();

  static TribeInst& Tribe();
  static BuildingInst& BuildingOf(int proto_id);
  static AvatarInst& AvatarOf(int proto_id);
  static TaskInst& TaskOf(int proto_id);
  static TaskInst& PortOf(TaskEventType event);
  std::vector<TribeInst*> Neighbours();  // five other tribes

  std::vector<std::string> warnings;
  std::vector<DBRetType> refusals;
  ProductStacks shown;  // the rewards that OnRewards reported last

 private:
  Wealth m_wealth;
};
