#include "game/driving/liverace/AssetBundlePhotonPool.h"

#include "engine/assets/Resources.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace {

constexpr std::string_view separator = "||";

// Whether players may create this object for each other. They could send any name, even that of a game manager.
bool IsShared(const std::string& bundle, const std::string& name) {
  if (name.find("..") != std::string::npos) return false;  // leads to other folders
  if (!bundle.empty())
    return bundle == OnDemandBundleName::TryNormalize(AssetManager::GetBundleName(BundleType::GameBoard));
  return name.starts_with("Playable Cars/") || name.starts_with("MultiPlayerProps/");
}

}  // namespace

SceneObject* AssetBundlePhotonPool::Find(const std::string& bundle, const std::string& name, const std::string& id) {
  const auto known = ResourceCache.find(name);
  if (known != ResourceCache.end()) return known->second;
  if (!IsShared(bundle, name)) {
    LogWarning("[AssetBundlePhotonPool] another player wants to share {}", id);
    return nullptr;
  }
  SceneObject* found = nullptr;
  if (!bundle.empty()) {
    if (AssetManager::Available()) found = AssetManager::Instance()->LoadObjectTemplate(bundle, name);
  } else if (const std::string path = Resources::Path(name, "template"); !path.empty())
    found = Template::Load(path);
  if (!found)
    LogError("[AssetBundlePhotonPool] there is no template {} ({})", name, id);
  else
    ResourceCache[name] = found;
  return found;
}

// Ignores anything after a second separator.
SceneObject* AssetBundlePhotonPool::Instantiate(const std::string& id, vec3 position, quat rotation) {
  const size_t cut = id.find(separator);
  const bool bundled = cut != std::string::npos;
  std::string name = bundled ? id.substr(cut + separator.size()) : id;
  name = name.substr(0, name.find(separator));
  SceneObject* original = Find(bundled ? id.substr(0, cut) : "", name, id);
  if (!original) return nullptr;
  const bool active = original->Active();
  original->SetActive(false);  // so that the copy is inactive
  SceneObject* copy = CopyAt(original, position, rotation);
  original->SetActive(active);
  // Any car can be shared, but only shared copies need this component. So it is added here, and not in the templates.
  if (copy->Get<VKX_CarControllerV3>() && !copy->Get<VKX_PhotonNetwork>()) copy->Add<VKX_PhotonNetwork>();
  return copy;
}

void AssetBundlePhotonPool::Destroy(SceneObject* object) { engine::Destroy(object); }

SceneObject* QvPun::Instantiate(const std::string& bundleName, const std::string& name, vec3 position, quat rotation) {
  return VKX_PhotonManager::Rooms().Instantiate(bundleName + std::string(separator) + name, position, rotation);
}
