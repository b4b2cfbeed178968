#pragma once
#include "game/Game.h"

namespace Assets::Scripts::Native {

// Keeps callbacks for native code, by an id that is unique within the run. Not used so far.
class NativeCallbackManager : public Component {
 public:
  using Callback = Action<const std::string&>;  // receives the answer
  static std::string RegisterCallbackFunction(Callback callback);
  static void UnregistserCallbackId(const std::string& callbackId);

  void OnCreate() override;
  MEMBERS(NativeCallbackManager, Component)

 private:
  static NativeCallbackManager& Instance();  // created by the first call
  static inline Ref<NativeCallbackManager> instance;
  int64_t _index = 0;
  std::map<std::string, Callback> _callbacks;
};

}  // namespace Assets::Scripts::Native
