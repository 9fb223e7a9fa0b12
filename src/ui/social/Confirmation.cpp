/*
 * Waits on a scene object of its own until a request is over, then reports success or takes the
 * change back. AwaitConfirmation creates the object, Create stores the request and callbacks, and
 * Step polls the request. Only an event reveals a failure, so a request that ends without one
 * counts as a success.
 */
#include "ui/social/Confirmation.h"

#include <utility>

#include "app/panels/UIManager.h"
#include "model/account/AccountInfo.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/TribeMessages.h"
#include "ui/social/UISNSBoard.h"

namespace {

class Confirmation : public Component {
 public:
  void Create(RequestUnderWay request, NetProtocol id, std::function<void()> tell_success, std::function<void()> undo) {
    m_request = std::move(request);
    m_tell_success = std::move(tell_success);
    m_undo = std::move(undo);
    // A request that is not under way even now counts as failed, so the first Step takes the
    // change back.
    m_has_failed = !m_request;
    // The id alone may match another request of the same kind, so a failure is ignored while this
    // request is still under way.
    Listen(Requests::OnRequestFailed, [this, id](NetProtocol failed) { m_has_failed |= failed == id && !m_request; });
  }

 private:
  void Step(float) override {
    if (m_request) return;
    Object().Destroy();
    if (m_has_failed) return TakeBack();
    if (m_tell_success) m_tell_success();
  }

  void TakeBack() {
    if (m_undo) m_undo();
    UIManager::ClearUIs();
    UISNSBoard::CloseIfOpen();
    // A connection that is found again brings the tribe by itself.
    if (Requests::GameLink.IsConnected()) TribeMessages::SubmitGetTribeByID(AccountInfo::TribeInstID, true);
  }

  RequestUnderWay m_request;
  std::function<void()> m_tell_success, m_undo;
  bool m_has_failed = false;
};
COMPONENT(Confirmation)

}  // namespace

void AwaitConfirmation(RequestUnderWay request, NetProtocol id, std::function<void()> tell_success,
                       std::function<void()> undo) {
  SceneObject* waiting = SceneObject::Create("Confirmation", nullptr);
  // Without the object, neither callback runs.
  if (waiting) waiting->Add<Confirmation>().Create(std::move(request), id, std::move(tell_success), std::move(undo));
}
