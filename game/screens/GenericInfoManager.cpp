#include "game/screens/GenericInfoManager.h"

REGISTER(GenericInfoMessage)
void GenericInfoMessage::SetMessage(const std::string&, const std::string&) {
  NotBuilt("GenericInfoMessage::SetMessage");
}

REGISTER(GenericInfoManager)
void GenericInfoManager::ShowGenericText(const std::string&, const std::string&, bool) {
  NotBuilt("GenericInfoManager::ShowGenericText");
}
void GenericInfoManager::ClearGenericTextAndPlayNext() { NotBuilt("GenericInfoManager::ClearGenericTextAndPlayNext"); }
