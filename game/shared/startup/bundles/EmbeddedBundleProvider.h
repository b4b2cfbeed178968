#pragma once
#include "engine/assets/Bundle.h"
#include "game/Game.h"

// Provides the content bundles that come with the build, so that a new installation doesn't have to download them.
class EmbeddedBundleProvider {
 public:
  void LoadManifest();
  bool Available() const { return available; }
  std::optional<ContentHash> TryGetHash(const std::string& bundleName) const;
  std::shared_ptr<Bundle> Load(const std::string& bundleName) const;  // null, and logs an error, if it can't be read

 private:
  std::map<std::string, ContentHash> _hashes;
  bool available = false;
};
