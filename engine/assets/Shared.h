#pragma once
#include <memory>
#include <string>
#include <unordered_map>

namespace engine {

// Loads assets by path, each only once: while an asset is in use, all callers get the same object.
template <class T>
class SharedAssets {
 public:
  template <class F>
  std::shared_ptr<T> Get(std::string_view path, F&& load) {
    if (path.starts_with('/')) path.remove_prefix(1);
    std::weak_ptr<T>& known = assets[std::string(path)];
    std::shared_ptr<T> asset = known.lock();
    if (!asset) known = asset = load(path);
    return asset;
  }

 private:
  std::unordered_map<std::string, std::weak_ptr<T>> assets;
};

}  // namespace engine
