#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "game/shared/ui/NativeDialog.h"

// The part of AssetManager that downloads content bundles, or finds them on this device.
namespace StandardModule {
namespace {

constexpr int maxAttempts = 3;

// Returns null if the content can't be read. If it lacks the required asset, looks for an older version that has it.
std::shared_ptr<Bundle> ReadDownload(const RemoteAssetBundle& entry, const BundleRequest& request, ContentHash hash) {
  std::shared_ptr<Bundle> bundle;
  Guard("[AssetManager] reading " + entry.name, [&] { bundle = request.Content(); });
  if (!bundle) {
    LogError("[AssetManager] {} content was null after \"successful\" download! Retrying.", entry.name);
    return nullptr;
  }
  Log("[AssetManager] {} Response code: {}", entry.name, request.Code());
  if (entry.requiredAsset.empty() || bundle->Contains(entry.requiredAsset)) {
    BundleCache::Writing().DeleteOthers(entry.name, hash);
    return bundle;
  }
  Log("[AssetManager] Does asset bundle contain {}? False", entry.requiredAsset);
  for (const BundleCache& cache : BundleCache::All())
    for (const ContentHash older : cache.Versions(entry.name)) {
      if (older == hash) continue;
      const auto candidate = cache.Load(entry.name, older);
      if (candidate && candidate->Contains(entry.requiredAsset)) bundle = candidate;
    }
  return bundle;
}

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

// Uses the copy that comes with the build, but only if it is this version.
bool AssetManager::UseEmbeddedCopy(const RemoteAssetBundle& entry, ContentHash hash, bool skipValidCheck) {
  if (!hash || _embeddedBundles.TryGetHash(entry.name) != hash) return false;
  if (!Register(entry, _embeddedBundles.Load(entry.name), skipValidCheck)) {
    LogWarning("[AssetManager] Embedded load failed for {}; falling back to download.", entry.name);
    return false;
  }
  _bundleWasCached[entry.name] = true;
  return true;
}

// Sends a request, whose progress the loading screen shows. Downloads of bundles wait while `requestSlotTaken`
// is true; the manifest doesn't.
Routine AssetManager::SendRequest(Failover::Order order) {
  const Finally release([this] {
    _currentWebRequest.reset();
    requestSlotTaken = false;
  });
  requestSlotTaken = true;
  order.mirrorPrimaryBase = remoteAssetBundles.Current().mirrorPrimaryBase;
  order.mirrorBase = remoteAssetBundles.Current().mirrorBase;
  order.onRequestActive = [this](auto request) { _currentWebRequest = request; };
  co_await Failover::SendWithFailover(std::move(order));
}

// Ends when the bundle is in use or all attempts have failed. After each network failure, the player is told and has to
// press a button to continue.
Routine AssetManager::DownloadAndCacheAssetBundle(RemoteAssetBundle entry, DownloadOptions options) {
  if ((!options.skipValidCheck && !IsValidBundle(entry)) || assetBundles.contains(entry.name)) co_return;
  ++bundlesToLoad;
  const Finally countOnce([this, name = entry.name] {
    if (assetBundles.contains(name))
      ++bundlesLoaded;
    else
      --bundlesToLoad;  // given up, so nothing waits for it any more
  });

  for (int attempt = 1; attempt <= maxAttempts; ++attempt) {
    Attempt result{};
    co_await TryDownload(entry, options.skipValidCheck, attempt, &result);
    if (result == Attempt::NetworkFailure && attempt == 1 && !options.attemptLimit)
      co_await TryDownload(entry, options.skipValidCheck, attempt, &result);
    if (result == Attempt::Loaded) co_return;
    if (result == Attempt::NetworkFailure) co_await ShowDownloadFailedPopup(/*retry*/ true);
  }
}

Routine AssetManager::TryDownload(RemoteAssetBundle entry, bool skipValidCheck, int attempt, Attempt* result) {
  *result = Attempt::BadContent;  // the other two are set below
  std::string url;
  ContentHash hash;
  if (GetVariantInfo(entry.name, url, hash)) {
    Log("Will download variant bundle: {} - {} - {}", entry.name, hash.Text(), url);
  } else {
    url = entry.bundleUri;
    hash = GetRemoteHash(entry.name);
  }
  Log("[AssetManager] Attempt {} WebRequest bundle  {} with hash {}", attempt, entry.name, hash.Text());
  const double start = Time::RealNow();
  const bool cached = hash && BundleCache::IsCached(entry.name, hash);
  Log("Retrieving {} from cache? {}", entry.name, cached ? "True" : "False");
  _bundleWasCached[entry.name] = cached;
  if (!cached && UseEmbeddedCopy(entry, hash, skipValidCheck)) {
    _bundleDownloadTimes[entry.name] = Time::RealNow() - start;
    Log("[AssetManager] {} loaded from EMBEDDED build copy (hash {}).", entry.name, hash.Text());
    *result = Attempt::Loaded;
    co_return;
  }

  while (requestSlotTaken) co_await NextFrame();
  const auto holder = std::make_shared<Failover::Holder>();
  co_await SendRequest({.primaryUrl = url, .bundleName = entry.name, .hash = hash, .holder = holder});
  const BundleRequest& request = *holder->Request;
  _bundleDownloadTimes[entry.name] = Time::RealNow() - start;
  if (holder->UsedMirror) Log("[AssetManager] {} downloaded via mirror after primary stall/failure.", entry.name);

  if (request.Result() == WebResult::ConnectionError || request.Result() == WebResult::ProtocolError) {
    LogWarning("[AssetManager] {} {} Error: {} ({})", entry.name,
               request.Result() == WebResult::ProtocolError ? "Protocol" : "Connection", request.Error(),
               request.Code());
    *result = Attempt::NetworkFailure;
  } else if (const std::shared_ptr<Bundle> bundle = ReadDownload(entry, request, hash)) {
    if (Register(entry, bundle, false))
      Log("[AssetManager] Bundle downloaded {}\t{}\tcache count {}", bundle->Assets().size(), bundle->Name(),
          BundleCache::All().size());
    *result = Attempt::Loaded;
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
