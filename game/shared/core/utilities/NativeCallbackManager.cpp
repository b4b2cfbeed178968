#include "game/shared/core/utilities/NativeCallbackManager.h"

namespace Assets::Scripts::Native {

REGISTER(NativeCallbackManager)

NativeCallbackManager& NativeCallbackManager::Instance() {
  // OnCreate() sets `instance`.
  if (!instance) (new SceneObject("NativeCallbackManager"))->Add<NativeCallbackManager>()->object->KeepAcrossScenes();
  return *instance;
}

void NativeCallbackManager::OnCreate() {
  if (instance) return Destroy(object);
  instance = this;
}

std::string NativeCallbackManager::RegisterCallbackFunction(Callback callback) {
  const std::string id = std::to_string(++Instance()._index);
  Instance()._callbacks[id] = std::move(callback);
  return id;
}

void NativeCallbackManager::UnregistserCallbackId(const std::string& callbackId) {
  Instance()._callbacks.erase(callbackId);
}

}  // namespace Assets::Scripts::Native
