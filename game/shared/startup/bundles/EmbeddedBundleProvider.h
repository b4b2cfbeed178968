#pragma once
#include "engine/assets/Bundle.h"
#include "game/Game.h"

// Copies of content bundles that came with the build, so that a fresh installation need not fetch them.
class EmbeddedBundleProvider {
 public:
  void LoadManifest();
  bool Available() const { return available; }
  std::optional<ContentHash> TryGetHash(const std::string& bundleName) const;
  std::shared_ptr<Bundle> Load(const std::string& bundleName) const;  // none, and logged, when it cannot be read

 private:
  std::map<std::string, ContentHash> _hashes;
  bool available = false;
};
