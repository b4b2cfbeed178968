#pragma once
#include "engine/assets/Picture.h"
#include "engine/platform/WebRequest.h"
#include "engine/sound/SoundClip.h"
#include "game/Game.h"

// Requests for web content, with a callback for each type of content. Not used so far.
namespace Assets::Scripts {

// A running download of web content.
struct LeanLoading {
  std::string cacheName;
  bool cacheUsed = false;
  std::shared_ptr<WebRequest> request;
  float fakeProgress = -1;  // −1 = show the real progress
};

// What to load from the web, whether a cached answer will do, and callbacks. Those ending in P also get `onLoadParam`.
struct LLOptions {
  using Parameters = OrderedMap<std::string, std::string>;
  template <class Content>
  using Loaded = Action<const Content&>;
  template <class Content>
  using LoadedP = Action<const Content&, const Parameters&>;

  Loaded<Picture> onImageLoad;
  LoadedP<Picture> onImageLoadP;
  Loaded<std::string> onTextLoad, onError;
  LoadedP<std::string> onTextLoadP;
  Loaded<Json> onJSONLoad;
  LoadedP<Json> onJSONLoadP;
  Loaded<std::shared_ptr<SoundClip>> onAudioLoad;
  LoadedP<std::shared_ptr<SoundClip>> onAudioLoadP;

  std::optional<Parameters> postParams;
  Parameters onLoadParam;
  bool useCache = false, useCacheAsBackup = false, useFile = false;
  bool isImage = false, isText = false, isJSON = false, isAudio = false;
  int cacheLife = 0;
  std::string cacheName;
  std::shared_ptr<LeanLoading> ll;  // the running download

  // Names the cache entry after the posted values.
  void savePostValues() {
    if (!postParams) return;
    cacheName.clear();
    for (const auto& [name, value] : *postParams) cacheName += "&" + name + "=" + value;
  }
};

}  // namespace Assets::Scripts
