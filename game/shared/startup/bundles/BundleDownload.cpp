#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "game/shared/ui/NativeDialog.h"

namespace StandardModule {
namespace {

constexpr int maxRequestAttempts = 3;

}  // namespace

// Adds a bundle to those in use. Only then is its hash stored as that of the version on this device.
bool AssetManager::Register(const RemoteAssetBundle& entry, std::shared_ptr<Bundle> bundle, bool skipValidCheck) {
  if (!bundle || assetBundles.contains(entry.name)) return false;
  entry.SetHash(bundle->Hash());
  if (RemoteAssetBundle* known = remoteAssetBundles.Find(entry.name)) known->updateAvailable = false;
  assetBundles[entry.name] = {std::move(bundle), entry.version.empty() ? Device::version : entry.version,
                              skipValidCheck};
  return true;
}

// Ends when the bundle is in use or all attempts have failed. After each failure, the player is asked before the next
// attempt. Without `attemptLimit`, the first retry happens without asking.
Routine AssetManager::DownloadAndCacheAssetBundle(RemoteAssetBundle entry, int requestCount, bool skipValidCheck,
                                                  bool attemptLimit) {
  if ((!skipValidCheck && !IsValidBundle(entry)) || assetBundles.contains(entry.name)) co_return;
  ++bundlesToLoad;
  const Finally countOnce([this, name = entry.name] {
    if (assetBundles.contains(name))
      ++bundlesLoaded;
    else
      --bundlesToLoad;  // given up, so nothing waits for it any more
  });

  for (;; ++requestCount) {
    std::string url;
    ContentHash hash;
    if (GetVariantInfo(entry.name, url, hash)) {
      Log("Will download variant bundle: {} - {} - {}", entry.name, hash.Text(), url);
    } else {
      url = entry.bundleUri;
      hash = GetRemoteHash(entry.name);
    }
    Log("[AssetManager] Attempt {} WebRequest bundle  {} with hash {}", requestCount, entry.name, hash.Text());
    const double start = Time::RealNow();
    const bool cached = hash && BundleCache::IsCached(entry.name, hash);
    Log("Retrieving {} from cache? {}", entry.name, cached ? "True" : "False");
    _bundleWasCached[entry.name] = cached;

    if (!cached && hash && _embeddedBundles.TryGetHash(entry.name) == hash) {
      if (Register(entry, _embeddedBundles.Load(entry.name), skipValidCheck)) {
        _bundleWasCached[entry.name] = true;
        _bundleDownloadTimes[entry.name] = Time::RealNow() - start;
        Log("[AssetManager] {} loaded from EMBEDDED build copy (hash {}).", entry.name, hash.Text());
        co_return;
      }
      LogWarning("[AssetManager] Embedded load failed for {}; falling back to download.", entry.name);
    }

    while (requestSlotTaken) co_await NextFrame();
    const auto holder = std::make_shared<Failover::Holder>();
    {
      const Finally release([this] {
        _currentWebRequest.reset();
        requestSlotTaken = false;
      });
      requestSlotTaken = true;
      const RemoteAssetBundleData& data = remoteAssetBundles.Current();
      co_await Failover::SendWithFailover({.primaryUrl = url,
                                           .bundleName = entry.name,
                                           .hash = hash,
                                           .mirrorPrimaryBase = data.mirrorPrimaryBase,
                                           .mirrorBase = data.mirrorBase,
                                           .onRequestActive = [this](auto request) { _currentWebRequest = request; },
                                           .holder = holder});
    }
    const std::shared_ptr<BundleRequest> request = holder->Request;
    _bundleDownloadTimes[entry.name] = Time::RealNow() - start;
    if (holder->UsedMirror) Log("[AssetManager] {} downloaded via mirror after primary stall/failure.", entry.name);

    bool networkFailed = false;
    if (request->Result() == WebResult::ConnectionError || request->Result() == WebResult::ProtocolError) {
      networkFailed = true;
      LogWarning("[AssetManager] {} {} Error: {} ({})", entry.name,
                 request->Result() == WebResult::ProtocolError ? "Protocol" : "Connection", request->Error(),
                 request->Code());
    } else if (std::shared_ptr<Bundle> bundle;
               Guard("[AssetManager] reading " + entry.name, [&] { bundle = request->Content(); }) && bundle) {
      Log("[AssetManager] {} Response code: {}", entry.name, request->Code());
      if (entry.requiredAsset.empty() || bundle->Contains(entry.requiredAsset)) {
        BundleCache::Writing().DeleteOthers(entry.name, hash);
      } else {
        Log("[AssetManager] Does asset bundle contain {}? False", entry.requiredAsset);
        for (const BundleCache& cache : BundleCache::All())
          for (const ContentHash older : cache.Versions(entry.name))
            if (const auto candidate = older == hash ? nullptr : cache.Load(entry.name, older);
                candidate && candidate->Contains(entry.requiredAsset))
              bundle = candidate;
      }
      if (Register(entry, bundle, false))
        Log("[AssetManager] Bundle downloaded {}\t{}\tcache count {}", bundle->Assets().size(), bundle->Name(),
            BundleCache::All().size());
      co_return;
    } else {
      LogError("[AssetManager] {} content was null after \"successful\" download! Retrying.", entry.name);
    }

    if (networkFailed && attemptLimit)
      co_await ShowDownloadFailedPopup(true);
    else if (networkFailed)
      requestCount = 0;  // the retry counts as the first attempt
    if (requestCount >= maxRequestAttempts) co_return;
    attemptLimit = true;
  }
}

// Waits for the player's answer. If `retry` is false, the only button quits the game.
Routine AssetManager::ShowDownloadFailedPopup(bool retry) {
  const auto answered = std::make_shared<bool>(false);
  const DialogText title = {"txtDownloadFailTitle", "Failed to download data"};
  if (retry)
    ShowNativeDialog(title, {"txtDownloadFailMessage", "Please ensure you're connected to the internet"},
                     {"txtRetry", "Retry"}, [answered] { *answered = true; });
  else
    ShowNativeDialog(title,
                     {"txtDownloadFailMessageQuit",
                      "There was a problem downloading required assets. Please check your internet connection and "
                      "restart the game."},
                     {"txtExitApp", "Exit"}, [] { App::Quit(); });
  while (!*answered) co_await NextFrame();
}

void AssetManager::InitCache() { BundleCache::WriteTo(Files::DataFolder() / "bundles"); }
void AssetManager::ClearCache() { BundleCache::Writing().Clear(); }

}  // namespace StandardModule
