#pragma once
#include "game/Game.h"
#include "services/rooms/RoomClient.h"

// Creates networked objects from the built-in templates or, for ids of the form "BUNDLE||NAME", from content bundles.
// The ids come from other players, so only cars and props for the shared city are allowed.
class AssetBundlePhotonPool : public services::rooms::ViewPool {
 public:
  SceneObject* Instantiate(const std::string& id, vec3 position, quat rotation) override;  // the new object is inactive
  void Destroy(SceneObject* object) override;

 private:
  SceneObject* Find(const std::string& bundle, const std::string& name, const std::string& id);
  std::map<std::string, SceneObject*> ResourceCache;  // by the template's name, without the bundle
};

// Creates an object from a bundle for everybody in the room.
struct QvPun {
  static SceneObject* Instantiate(const std::string& bundleName, const std::string& name, vec3 position, quat rotation);
};
