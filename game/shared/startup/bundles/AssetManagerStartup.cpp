#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "game/shared/ui/NativeDialog.h"
#include "services/CrashLog.h"

REGISTER(AssetManager)
REGISTER(StandardModule::AssetManager)

namespace StandardModule {
namespace {

constexpr int maxManifestAttempts = 3;

QvGameManager* Manager() { return QvGameManager::IfAvailable(); }
bool InStage(LoadingStage stage) { return Manager() && Manager()->Stage() == stage; }
double Percent(double seconds, double total) { return total > 0 ? seconds / total * 100 : 0; }

// Returns Data if no type has this name.
BundleType TypeOf(const std::string& bundleName) {
  for (int kind = 0; !NameOf(BundleType(kind)).empty(); ++kind)
    if (AssetManager::GetBundleName(BundleType(kind)) == bundleName) return BundleType(kind);
  return BundleType::Data;
}

}  // namespace

::AssetManager* AssetManager::instance() { return ::AssetManager::Instance(); }
bool AssetManager::AssetBundlesReady() { return Available() && instance()->initState == InitState::Ready; }

void AssetManager::OnStart() {
  if (LocalizationManager::Available()) LocalizationManager::Instance()->SubscribeToOnAssetBundlesLoaded();
}

void AssetManager::OnUpdate() {
  if (initState == InitState::NotStarted &&
      (InStage(LoadingStage::AssetBundleInit) || CanPrepareManifestDuringConsent())) {
    initState = InitState::LoadingFirst;
    _startupInitCoroutine = Run(Init());
  }
  const bool isLoading = initState == InitState::LoadingFirst || initState == InitState::LoadingRest;
  if (isLoading && !_coroutineManagingProgressBar && InStage(LoadingStage::AssetBundleInit)) UpdateProgressBar();
}

// If this component is disabled during the consent form of a first start, initialisation restarts when it is enabled.
void AssetManager::OnDisable() {
  if (!_consentManifestCatalog) return;
  _startupInitCoroutine.Stop();
  if (_currentWebRequest) _currentWebRequest->Abort();
  _currentWebRequest.reset();
  requestSlotTaken = false;
  ReleaseConsentManifest();
  initState = InitState::NotStarted;
}

void AssetManager::UpdateProgressBar() {
  if (!Manager()) return;
  if (!BundlesLoading() || bundlesToLoad < 1)
    return Manager()->UpdateProgressBar(0, SayTagged("txtLoading", "Loading") + " ...");
  Manager()->UpdateProgressBar(std::min(1.f, float(bundlesLoaded) / AssetBundleCount),
                               SayTagged("txtFetchingAssets", "Fetching assets") + " ...");
}

bool AssetManager::CanPrepareManifestDuringConsent() {
  QvGameManager* manager = Manager();
  return manager && manager->IsFirstSession && !manager->IsOfflineMode && manager->Stage() == LoadingStage::Ump &&
         manager->remoteConfigInitialized() == RemoteConfigStatus::Success &&
         !QvGameManager::CheckIfNewVersionAvailable(manager->CurrentVersion, manager->forceUpdateVersion);
}

Routine AssetManager::PrepareManifestDuringConsent() {
  _consentManifestCatalog = Manager()->RemoteAssetBundles;
  if (Trimmed(*_consentManifestCatalog).empty()) co_return;
  RemoteAssetBundleHandler handler;
  try {
    handler.Parse(*_consentManifestCatalog);
  } catch (const std::exception& error) {
    CrashLog::Line(std::string("Consent manifest catalog could not be parsed: ") + error.what());
  }
  if (handler.IsBlank()) co_return;
  const RemoteAssetBundleData& data = handler.Current();
  const auto holder = std::make_shared<Failover::Holder>();
  co_await Failover::SendWithFailover({.primaryUrl = data.manifest,
                                       .bundleName = "manifest",
                                       .mirrorPrimaryBase = data.mirrorPrimaryBase,
                                       .mirrorBase = data.mirrorBase,
                                       .onRequestActive = [this](auto request) { _consentManifestRequest = request; },
                                       .holder = holder});
}

void AssetManager::ReleaseConsentManifest() {
  if (_consentManifestRequest) _consentManifestRequest->Abort();
  _consentManifestRequest.reset();
  _consentManifestCatalog.reset();
}

Routine AssetManager::Init() {
  if (CanPrepareManifestDuringConsent()) {
    co_await PrepareManifestDuringConsent();
    while (Manager() && !InStage(LoadingStage::AssetBundleInit)) co_await NextFrame();
    if (!Manager()) {
      ReleaseConsentManifest();
      initState = InitState::NotStarted;
      co_return;
    }
  }
  const std::string text = Manager()->RemoteAssetBundles;
  Log("Initializing Asset Bundles. Offline? {} RemoteAssetBundles: {}", Manager()->IsOfflineMode ? "True" : "False",
      text);
  if (text.empty()) {
    ReleaseConsentManifest();
    InvokeCallbacks();
    LogError("QvGameManager.RemoteAssetBundles IS EMPTY, not downloading ANY asset bundles.");
    Log("Setting AssetManager.initialized to true");
    co_return;
  }
  initStart = Time::RealNow();
  _bundleDownloadTimes.clear();
  _bundleWasCached.clear();
  // If the remote catalogue can't be read, uses that of the build, so that a typo doesn't cost players all content.
  if (!ReadCatalogue(text) && !ReadCatalogue(RemoteAssetBundleHandler::BuiltIn())) {
    ReleaseConsentManifest();
    ShowDamaged("resources/AssetBundles.json");  // without it, there are no missions
    co_return co_await AssetBundlesFailed();
  }
  RegisterEvictionHandler();
  OnBeforeBundleInit();
  _embeddedBundles.LoadManifest();
  InitCache();
  if (!Manager()->IsOfflineMode) co_return co_await InitWithCatalogue();
  ReleaseConsentManifest();
  co_await InitBundlesOffline();
  InvokeCallbacks();
}

bool AssetManager::ReadCatalogue(const std::string& text) {
  return Guard("[AssetManager] This catalogue is no use", [&] { remoteAssetBundles.Parse(text); });
}

Routine AssetManager::InitWithCatalogue() {
  const double manifestStart = Time::RealNow();
  const auto holder = std::make_shared<Failover::Holder>();
  for (int attempt = 1;; ++attempt) {
    co_await GetStartupManifest(holder);
    if (ReadManifest(*holder)) break;
    if (attempt == maxManifestAttempts) {
      LogError("[AssetManager] Request to get asset bundle manifest failed several times. Giving up.");
      co_return co_await AssetBundlesFailed();
    }
    LogWarning("[AssetManager] Request for asset bundle manifest was null! Retrying.");
  }
  const double manifestSeconds = Time::RealNow() - manifestStart;
  Log("[AssetManager] Manifest downloaded in {:.2f}s", manifestSeconds);
  Log("[AssetManager] Starting priority-based bundle loading...");
  Log("[AssetManager] manual override p0 bundles:");
  for (const std::string& name : _mandatoryBundleTypes) Log("    {}", name);

  const double batchStart = Time::RealNow();
  const Entries first = SelectPriorityZero();
  co_await LoadPriorityZero(first);
  const auto missing = [this](const RemoteAssetBundle& entry) {
    return !assetBundles.contains(entry.name) && IsValidBundle(entry);
  };
  if (std::any_of(first.begin(), first.end(), missing)) co_return co_await AssetBundlesFailed();
  const double priorityZeroSeconds = Time::RealNow() - batchStart;
  Log("[AssetManager] All priority 0 bundles loaded in {:.2f}s, calling onP1BundlesLoaded", priorityZeroSeconds);
  onP1BundlesLoaded.Raise();
  initState = Manager() && Manager()->WaitForAllBundles ? InitState::LoadingRest : InitState::Ready;
  Preferences::SetString(LAST_BUNDLE_DOWNLOAD_VERSION_KEY, Device::version);

  const double restStart = Time::RealNow();
  Entries rest;
  for (const RemoteAssetBundle& entry : remoteAssetBundles.Bundles())
    if (!entry.isOnDemand && entry.loadPriority > 0) rest.push_back(entry);
  co_await LoadRemaining(rest);
  if (std::any_of(rest.begin(), rest.end(), missing)) co_return co_await AssetBundlesFailed();
  for (RemoteAssetBundle& entry : remoteAssetBundles.Bundles())
    if (entry.isOnDemand && !assetBundles.contains(entry.name))
      entry.updateAvailable = GetLocalHash(entry.name) != GetRemoteHash(entry.name);

  const double total = Time::RealNow() - initStart, restSeconds = Time::RealNow() - restStart;
  LogTimes({"=== [AssetManager] Startup Timing Summary ===", Format("  Total Init:      {0:F2}s", total),
            Format("  Manifest:        {0:F2}s ({1:F1}%)", manifestSeconds, Percent(manifestSeconds, total)),
            Format("  P0 Phase:        {0:F2}s ({1:F1}%) — {2} bundles", priorityZeroSeconds,
                   Percent(priorityZeroSeconds, total), first.size()),
            Format("  P1 Phase:        {0:F2}s ({1:F1}%) — {2} bundles", restSeconds, Percent(restSeconds, total),
                   rest.size())},
           "=== End Startup Timing Summary ===", total);
  Log("[AssetManager] All bundles loaded successfully");
  InvokeCallbacks();
}

// The manifest may have been fetched during the consent form. Then this only asks the server whether it has changed.
Routine AssetManager::GetStartupManifest(std::shared_ptr<Failover::Holder> holder) {
  const RemoteAssetBundleData& data = remoteAssetBundles.Current();
  const auto early = _consentManifestRequest;
  const bool prepared = _consentManifestCatalog.has_value();
  const bool usable = early && early->Result() == WebResult::Success &&
                      _consentManifestCatalog == Manager()->RemoteAssetBundles && early->Url() == data.manifest;
  std::string tag = usable ? early->Header("ETag") : "";
  // A weak tag may stay the same when the content changes.
  if (tag.starts_with("W/") || tag.starts_with("w/")) tag.clear();

  const Finally release([this] { ReleaseConsentManifest(); });
  co_await SendRequest({.primaryUrl = data.manifest,
                        .bundleName = "manifest",
                        .holder = holder,
                        .ifNoneMatch = prepared ? std::optional(tag) : std::nullopt});
  constexpr int notModified = 304;
  const auto& reply = holder->Request;
  if (!tag.empty() && reply && reply->Url() == early->Url() && reply->Code() == notModified) {
    holder->Request = early;
    _consentManifestRequest.reset();  // otherwise `release` would abort it
  }
}

bool AssetManager::ReadManifest(const Failover::Holder& holder) {
  if (!holder.Request) return false;
  std::map<std::string, ContentHash> read;
  try {
    if (const auto bundle = holder.Request->Content()) {
      const Json hashes = ParseJson(bundle->Text("AssetBundleManifest").value_or("{}"), "AssetBundleManifest");
      for (const auto& [name, hash] : hashes.items()) read[name] = ContentHash::Parse(hash.get<std::string>());
    }
  } catch (const std::exception& error) {
    LogError("Exception getting ManifestBundle content at [{}]: {}", holder.Request->Url(), error.what());
  }
  Log("[AssetManager] Manifest downloaded?: {}\tresponse: {}", read.empty() ? "False" : "True", holder.Request->Code());
  if (read.empty() || holder.Request->Code() >= 400) return false;
  manifest = std::move(read);
  return true;
}

// Selects the bundles that the game can't start without, and those that are already on the device and need no download.
// To save memory on Android, cached bundles are left out if they are only needed on demand.
AssetManager::Entries AssetManager::SelectPriorityZero() {
  Entries batch;
  const auto add = [&](const RemoteAssetBundle& entry) {
    if (std::none_of(batch.begin(), batch.end(), [&](const auto& known) { return known.name == entry.name; }))
      batch.push_back(entry);
  };
  for (const RemoteAssetBundle& entry : remoteAssetBundles.Bundles())
    if ((entry.loadPriority == 0 && !entry.isOnDemand) || IsMandatoryStartupBundle(entry)) add(entry);
  const bool saveMemory =
      Device::Profile().platform == Platform::Android && Manager() && Manager()->AndroidMemoryOptimizationEnabled;
  for (const RemoteAssetBundle& entry : remoteAssetBundles.Bundles()) {
    if (!BundleCache::IsCached(entry.name, GetRemoteHash(entry.name))) continue;
    const bool deferred = saveMemory && entry.isOnDemand && !IsMandatoryStartupBundle(entry);
    if (!deferred)
      add(entry);
    else
      Log("[MemoryOptimization] Deferred cached optional on-demand bundle from startup P0; bundle='{}', "
          "currentHashCached=True, mandatory=False, reason=cached_on_demand.",
          entry.name);
  }
  return batch;
}

Routine AssetManager::LoadPriorityZero(Entries batch) {
  if (batch.empty()) co_return;
  Log("[AssetManager] Loading {} priority 0 bundles", batch.size());
  const Finally done([this] { _coroutineManagingProgressBar = false; });
  _coroutineManagingProgressBar = true;
  std::vector<RoutineHandle> downloads;
  for (const RemoteAssetBundle& entry : batch)
    downloads.push_back(
        Run(DownloadAndCacheAssetBundle(entry, {.skipValidCheck = remoteAssetBundles.Current().skipValidCheck})));
  while (std::any_of(downloads.begin(), downloads.end(), [](const RoutineHandle& load) { return bool(load); })) {
    if (Manager())
      Manager()->UpdateProgressBar(
          bundlesToLoad < 1 ? 0 : (float(bundlesLoaded) + RequestProgress()) / float(bundlesToLoad),
          SayTagged("txtDownloadingAssets", "Downloading assets ({0}/{1})...", bundlesLoaded, bundlesToLoad));
    co_await NextFrame();
  }
}

Routine AssetManager::LoadRemaining(Entries batch) {
  if (batch.empty()) co_return;
  Log("[AssetManager] Loading {} remaining bundles with priority > 0", batch.size());
  const auto ended = std::make_shared<size_t>(0);
  for (const RemoteAssetBundle& entry : batch)
    Run([this, entry, ended]() -> Routine {
      const Finally count([ended] { ++*ended; });
      co_await DownloadAndCacheAssetBundle(
          entry, {.skipValidCheck = remoteAssetBundles.Current().skipValidCheck, .attemptLimit = false});
      if (!assetBundles.contains(entry.name)) co_return;
      Log("[AssetManager] Bundle {} loaded, calling onP2BundleLoaded", entry.name);
      onP2BundleLoaded.Raise(TypeOf(entry.name));
      onBundleLoadedByName.Raise(entry.name);
    });
  while (*ended < batch.size()) {
    if (Manager())
      Manager()->UpdateProgressBar(
          (float(*ended) + RequestProgress()) / float(batch.size()),
          SayTagged("txtDownloadingContent", "Downloading additional content ({0}/{1})...", *ended, batch.size()));
    co_await NextFrame();
  }
}

// Ends the start-up. AssetBundlesReady() is still false for listeners of onP1BundlesLoaded, and true for those of
// onAssetBundlesLoaded.
void AssetManager::InvokeCallbacks() {
  if (initState == InitState::LoadingFirst) onP1BundlesLoaded.Raise();
  initState = InitState::Ready;
  onAssetBundlesLoaded.Raise();
}

void AssetManager::LogTimes(const std::vector<std::string>& head, const char* last, double total) const {
  std::vector<std::pair<std::string, double>> slowest(_bundleDownloadTimes.begin(), _bundleDownloadTimes.end());
  std::stable_sort(slowest.begin(), slowest.end(), [](const auto& a, const auto& b) { return a.second > b.second; });
  std::string text;
  for (const std::string& line : head) text += line + "\n";
  text += "  --- Per-Bundle Breakdown (sorted slowest first) ---\n";
  for (const auto& [name, seconds] : slowest) {
    text += Format("  {0,-40} {1,7:F2}s  {2,5:F1}%  [{3}]\n", name, seconds, Percent(seconds, total),
                   LookupOr(_bundleWasCached, name, false) ? "CACHED" : "DOWNLOADED");
  }
  Log("{}{}", text, last);
}

// The game starts with what is on the device, or not at all if it can't be played offline.
Routine AssetManager::AssetBundlesFailed() {
  if (!Manager() || !Manager()->allowOfflineMode) co_return co_await ShowDownloadFailedPopup(/*retry*/ false);
  co_await InitBundlesOffline();
  InvokeCallbacks();
}

// Without a usable connection, the game uses the bundles that come with the build. Downloaded ones are only used if
// this version has already had all bundles of priority 0.
Routine AssetManager::InitBundlesOffline() {
  const Entries entries = remoteAssetBundles.Bundles();
  for (const RemoteAssetBundle& entry : entries)
    if (!assetBundles.contains(entry.name) && _embeddedBundles.TryGetHash(entry.name) &&
        RegisterOffline(entry, _embeddedBundles.Load(entry.name)))
      Log("[AssetManager] {} loaded OFFLINE from EMBEDDED build copy.", entry.name);

  const auto missing = [this](const RemoteAssetBundle& entry) {
    return !entry.isOnDemand && !assetBundles.contains(entry.name);
  };
  if (std::none_of(entries.begin(), entries.end(), missing)) co_return;
  const auto damaged = std::find_if(entries.begin(), entries.end(), [&](const RemoteAssetBundle& entry) {
    return missing(entry) && _embeddedBundles.TryGetHash(entry.name);
  });
  if (damaged != entries.end()) co_return ShowDamaged(damaged->name);  // a connection wouldn't fix that
  const std::string lastVersion = Preferences::GetString(LAST_BUNDLE_DOWNLOAD_VERSION_KEY);
  if (lastVersion != Device::version) {
    ShowNativeDialog({"txtOutdatedAssetsTitle", "Outdated Assets"},
                     {"txtOutdatedAssetsMessage",
                      "Current assets are outdated and only fallback assets will be available. Please restart with a "
                      "stable internet connection to download the latest assets."},
                     {"txtOk", "OK"});
    Log("[AssetManager] No bundles downloaded for current version {} (last version: {}). Skipping offline bundle "
        "loading to avoid loading outdated bundles.",
        Device::version, lastVersion);
    co_return;
  }
  co_await LoadDownloadedBundles(entries);
}

bool AssetManager::RegisterOffline(const RemoteAssetBundle& entry, const std::shared_ptr<Bundle>& bundle) {
  if (!Register(entry, bundle, false)) return false;
  ++offlineBundlesLoaded;
  if (entry.loadPriority > 0) onP2BundleLoaded.Raise(TypeOf(entry.name));
  return true;
}

Routine AssetManager::LoadDownloadedBundles(Entries entries) {
  Log("[AssetManager] Loading offline bundles for version {}", Device::version);
  const double start = Time::RealNow();
  int fromCache = 0, skipped = 0;
  for (const RemoteAssetBundle& entry : entries) {
    if (!ShouldTryLoadBundleOffline(entry) || assetBundles.contains(entry.name)) continue;
    const double begin = Time::RealNow();
    std::shared_ptr<Bundle> bundle;
    for (const BundleCache& cache : BundleCache::All())
      if (!bundle) bundle = cache.Load(entry.name, entry.Hash());
    if (!bundle) {
      LogError("We don't appear to have {} downloaded. Skipping.", entry.name);
      ++skipped;
      continue;
    }
    _bundleDownloadTimes[entry.name] = Time::RealNow() - begin;
    _bundleWasCached[entry.name] = true;
    RegisterOffline(entry, bundle);
    ++fromCache;
    Log("[AssetManager] Bundle loaded OFFLINE: {}\t{}\tcache count {}", bundle->Assets().size(), bundle->Name(),
        BundleCache::All().size());
    co_await EndOfFrame();
  }
  const double total = Time::RealNow() - start;
  LogTimes({"=== [AssetManager] Offline Startup Timing Summary ===", Format("  Total Offline Load: {0:F2}s", total),
            Format("  Bundles Loaded:     {0}", fromCache), Format("  Bundles Skipped:    {0}", skipped)},
           "=== End Offline Startup Timing Summary ===", total);
}

bool AssetManager::ShouldTryLoadBundleOffline(const RemoteAssetBundle& entry) const {
  return entry.Hash() && (!entry.isOnDemand || IsMandatoryBundleAlias(entry.name));
}

}  // namespace StandardModule
