#include "game/shared/startup/bundles/DataAssets.h"

#include "engine/assets/Resources.h"
#include "game/shared/startup/QvGameManager.h"

namespace StandardModule {

TextAsset DataAssets::LoadIapData() {
  const TextAsset found = Data("IapData");
  return found ? found : Resources::Text("Data/IapData");
}

TextAsset DataAssets::LoadTutorialList() {
  const int list = QvGameManager::Available() ? ::QvGameManager::Instance()->TutorialList : 0;
  return LoadTextAsset(BundleType::Tutorial, "TutorialList" + (list >= 1 ? std::to_string(list) : ""));
}

TextAsset DataAssets::LoadSpecialEventLoadout(int typeEventID, const std::string& suffix) {
  const std::string name = "SpecialEventAILoadout" + (typeEventID < 0 ? "" : suffix);
  Log("Loading Special Event Loadout {}. Full path: Data/SpecialEvent/{}.json", typeEventID, name);
  return LoadTextAsset(BundleType::SpecialEvent, name);
}

}  // namespace StandardModule
