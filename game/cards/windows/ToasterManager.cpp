#include "game/cards/windows/ToasterManager.h"

REGISTER(ToasterManager)
REGISTER(ToasterMessagePrefab)

void ToasterMessagePrefab::SetMessage(const std::string& message) { SetText(infoText, message); }

void ToasterManager::Toast(std::string message) {
  if (!ToastAlreadyQueued(message)) queue.push_back({std::move(message)});
  if (!_running) ShowOldestInQueue();
}

void ToasterManager::ShowNow(std::string message) {
  _running = true;
  shown.clear();
  ShowNextMessage({std::move(message)});
}

void ToasterManager::WaitFor(SceneObject* blocker) {
  blockers.push_back(blocker);
  if (!_running) return;
  toastSeq.Kill();
  if (!shown.empty()) queue.push_front({shown});  // shows it again later
  ClearMessageAndShowNext();
}

bool ToasterManager::IsOnHold() const {
  return std::ranges::any_of(blockers, [](const auto& blocker) { return blocker && blocker->Active(); });
}

void ToasterManager::OnUpdate() {
  if (blockers.empty() || IsOnHold()) return;
  blockers.clear();
  if (!_running) ShowOldestInQueue();
}

bool ToasterManager::ToastAlreadyQueued(const std::string& message) const {
  return std::any_of(queue.begin(), queue.end(), [&](const ToasterMessage& one) { return one.message == message; });
}

void ToasterManager::ShowOldestInQueue() {
  if (!Alive() || queue.empty() || IsOnHold() || !object->Active()) return;
  _running = true;
  const ToasterMessage next = std::move(queue.front());
  queue.pop_front();
  shown = next.message;
  ShowNextMessage(next);
}

void ToasterManager::ShowNextMessage(const ToasterMessage& message) {
  constexpr float duration = 3.5f;  // seconds, even while the game is paused
  if (toasterPrefab) toasterPrefab->object->SetActive(false);
  toastSeq.Kill();
  toastSeq = Tween::Of(this).Unscaled();
  toastSeq.Call([=, this] { SetMessage(message.message); });
  toastSeq.Wait(duration).Call([this] { ClearMessageAndShowNext(); });
}

void ToasterManager::SetMessage(const std::string& message) {
  if (!toasterPrefab) return;
  toasterPrefab->SetMessage(message);
  toasterPrefab->object->SetActive(true);
}

void ToasterManager::ClearMessageAndShowNext() {
  if (toasterPrefab) {
    toasterPrefab->object->SetActive(false);
    toasterPrefab->SetMessage({});
  }
  _running = false;
  ShowOldestInQueue();
}
