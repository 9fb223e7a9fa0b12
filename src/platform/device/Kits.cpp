#include "platform/device/Kits.h"

#include <utility>

namespace {

// An answer of a service, such as the result of a payment, that waits to be delivered.
struct Answer {
  // Points to the member m_life of the service that has answered. If another service replaces this one, m_life is
  // destroyed, and the pointer expires. Kits::Step then drops the answer.
  std::weak_ptr<const int> LifeOfService;
  std::function<void()> Deliver;
};

std::vector<Answer>& Answers() {
  static auto* answers = new std::vector<Answer>;
  return *answers;
}

// Base class of the replacements for services that the device lacks. They answer in the next frame.
class Answering {
 protected:
  void AnswerNextFrame(std::function<void()> call) { Answers().push_back({m_life, std::move(call)}); }

 private:
  // Lets Kits::Step find out whether this service still exists. The value of the int is never used.
  std::shared_ptr<const int> m_life = std::make_shared<int>();
};

class NoVideo : public RewardedVideo, Answering {
 public:
  bool IsAvailable() const override { return false; }
  void Initialise(const std::string&, const std::string&) override {}
  void SetDebugLog(bool) override {}
  bool IsReady(const std::string&) override { return false; }
  void Load(const std::string& placement, const std::map<std::string, std::string>&) override {
    AnswerNextFrame([this, placement] { OnNotice(VideoNotice::LoadFailed, placement); });
  }
  void Show(const std::string&) override {}
};

// Does not ask for the player's age, and lets everybody enter as an adult.
class NoAgeCheck : public AgeCheck, Answering {
 public:
  void Initialise(Settings settings) override { m_settings = std::move(settings); }
  int AgeLimit() override { return m_age_limit; }
  void Start(const std::string&) override {
    AnswerNextFrame([this] {
      m_age_limit = Adult;
      // Calls a copy, because the function may call Initialise, which replaces the original.
      if (const auto on_result = m_settings.OnResult) on_result(MayEnter);
    });
  }
  void EnterGame() override {}

 private:
  static constexpr int Adult = 18;
  Settings m_settings;
  int m_age_limit = -1;
};

class NoPayment : public Payment, Answering {
 public:
  bool IsAvailable() const override { return false; }
  void Pay(const std::string&, std::function<void(bool, const std::string&)> answer) override {
    AnswerNextFrame([answer = std::move(answer)] { answer(false, "There is no payment on this device"); });
  }
};

class NoGameService : public GameService, Answering {
 public:
  void SignIn(std::function<void(bool)> answer) override {
    AnswerNextFrame([answer = std::move(answer)] { answer(false); });
  }
  std::string PlayerId() override { return {}; }
  void LoadFriends(std::function<void(const std::vector<std::string>&)> answer) override {
    AnswerNextFrame([answer = std::move(answer)] { answer({}); });
  }
};

}  // namespace

Kits& Kits::Current() {
  static auto* kits = new Kits{std::make_unique<NoVideo>(), std::make_unique<NoAgeCheck>(),
                               std::make_unique<NoPayment>(), std::make_unique<NoGameService>()};
  return *kits;
}

// Delivers answers, such as the result of a payment, to the game. Drops the answers of services that were replaced.
void Kits::Step() {
  const std::vector<Answer> due = std::exchange(Answers(), {});
  for (const Answer& each : due) {
    const bool was_service_replaced = each.LifeOfService.expired();
    if (was_service_replaced) continue;
    try {
      each.Deliver();
    } catch (...) {
      ReportException("answer of a kit");  // "kit": a service such as payment or advertising
    }
  }
}
