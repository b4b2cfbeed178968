#pragma once
#include <set>

#include "game/Game.h"

// Names of the bundles that are only loaded on demand.
struct OnDemandBundleName {
  // A bundle can have several copies, with these suffixes. An asset is taken from the first copy that contains it.
  static constexpr std::string_view copies[] = {"_ondemand", "_p1", ""};
  static constexpr std::string_view suffix = copies[0], priorityCopy = copies[1];
  static std::string TryNormalize(std::string_view name);  // "gameboard" to "gameboard_ondemand"; empty if invalid
  static std::string GetBaseName(const std::string& normalized) {
    return normalized.substr(0, normalized.size() - suffix.size());
  }
};

// What happens when a bundle is needed: a load starts from the disk cache, the build or the network, the caller joins a
// load that is already running, or the request is rejected. "Exact" copies have the current version.
enum class OnDemandBundleReloadDecision {
  RejectNotReady,
  RejectInvalidBundle,
  RejectOfflineUnavailable,
  AlreadyLoaded,
  JoinInFlight,
  StartExactDiskCache,
  StartEmbeddedCopy,
  StartNetwork
};
enum class OnDemandBundleReloadSource { None, AlreadyLoaded, ExactDiskCache, EmbeddedCopy, Network };

struct OnDemandBundleReloadContext {
  bool IsReady = false, IsCatalogOnDemand = false, IsCurrentVersionLoaded = false, IsInFlight = false,
       IsOffline = false, HasExactDiskCache = false, HasExactEmbeddedCopy = false;
};
struct OnDemandBundleReloadPolicy {
  static OnDemandBundleReloadDecision Evaluate(const OnDemandBundleReloadContext& context);
  // Where a new load gets the bundle from. None if no load starts, even if the bundle is already in memory.
  static OnDemandBundleReloadSource GetReloadSource(OnDemandBundleReloadDecision decision);
};

// Whether a bundle was unloaded to free memory, and if not, why
enum class OnDemandBundleEvictionStatus {
  Evicted,
  NotLoaded,
  NotRegistered,
  InUse,
  Mandatory,
  InFlight,
  InvalidBundle,
  BundleReferenceInvalid,
  Failed
};
struct OnDemandBundleEvictionContext {
  std::string NormalizedBundleName;
  bool IsCatalogOnDemand = false, IsRegistered = false, IsMandatory = false, IsInFlight = false;
  int ActiveLeaseCount = 0;
  bool IsLoaded = false, HasValidBundleReference = false;
};
struct OnDemandBundleEvictionResult {
  std::string NormalizedBundleName;
  OnDemandBundleEvictionStatus Status = OnDemandBundleEvictionStatus::InvalidBundle;
  int ActiveLeaseCount = 0;
  bool UnloadedAllLoadedObjects = false;
  bool WasEvicted() const { return Status == OnDemandBundleEvictionStatus::Evicted; }
};
struct OnDemandBundleEvictionExecutor {
  static OnDemandBundleEvictionStatus Evaluate(const OnDemandBundleEvictionContext& context);
  // `unload` gets `unloadAllLoadedObjects`, and returns whether the bundle was unloaded.
  static OnDemandBundleEvictionResult Execute(const OnDemandBundleEvictionContext& context, bool unloadAllLoadedObjects,
                                              const std::function<bool(bool)>& unload);
};

// Keeps track of which bundles may be unloaded when memory is low, and of how often each is still in use.
class OnDemandBundleOwnershipRegistry : public Object {
 public:
  // A bundle stays loaded for as long as a lease on it exists.
  class Lease {
   public:
    Lease(OnDemandBundleOwnershipRegistry* registry, std::string name);
    ~Lease() { Dispose(); }
    Lease(const Lease&) = delete;
    void Dispose();
    const std::string NormalizedBundleName;

   private:
    Ref<OnDemandBundleOwnershipRegistry> registryReference;
    bool disposed = false;
  };
  std::unique_ptr<Lease> Acquire(const std::string& name);
  int GetLeaseCount(const std::string& name) const;
  std::set<std::string> registeredBundles;

 private:
  void Release(const std::string& name);
  std::map<std::string, int> leaseCounts;
};

// Hands out leases on bundles. AssetManager implements it.
class IOnDemandBundleLeaseProvider {
 public:
  virtual ~IOnDemandBundleLeaseProvider() = default;
  virtual std::unique_ptr<OnDemandBundleOwnershipRegistry::Lease> AcquireOnDemandBundleLease(
      const std::string& baseBundleName) = 0;
};

// Keeps a bundle in memory while the object that uses it is active.
class OnDemandBundleLeaseOwner : public Component {
 public:
  bool Configure(Ref<IOnDemandBundleLeaseProvider> newProvider, std::function<std::string()> resolver);
  bool RefreshBundleLease();
  void ReleaseBundleLease();
  bool IsLeaseHeld() const { return lease != nullptr; }
  const std::string& BundleName() const { return bundleName; }

  void OnEnable() override { RefreshBundleLease(); }
  void OnDisable() override { ReleaseBundleLease(); }
  void OnDestroy() override;
  MEMBERS(OnDemandBundleLeaseOwner, Component)

 private:
  Ref<IOnDemandBundleLeaseProvider> provider;
  std::function<std::string()> resolveBundleName;
  std::unique_ptr<OnDemandBundleOwnershipRegistry::Lease> lease;
  std::string bundleName;
};
