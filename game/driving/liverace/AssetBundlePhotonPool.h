#pragma once
#include "game/Game.h"
#include "services/rooms/RoomClient.h"

// Finds the templates of networked objects among the built-in resources and, for ids of the form "BUNDLE||NAME", in
// content bundles. Ids come from other players: only cars and what people play with in the city can be shared.
class AssetBundlePhotonPool : public services::rooms::ViewPool {
 public:
  SceneObject* Instantiate(const std::string& id, vec3 position, quat rotation) override;  // switched off
  void Destroy(SceneObject* object) override;

 private:
  SceneObject* Find(const std::string& bundle, const std::string& name, const std::string& id);
  std::map<std::string, SceneObject*> ResourceCache;  // by the template's name alone
};

// Makes an object from a bundle that everybody in the room sees.
struct QvPun {
  static SceneObject* Instantiate(const std::string& bundleName, const std::string& name, vec3 position, quat rotation);
};
