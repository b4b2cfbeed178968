#include "game/shared/startup/bundles/OnDemandBundles.h"

#include "engine/base/Format.h"

REGISTER(OnDemandBundleLeaseOwner)

std::string OnDemandBundleName::TryNormalize(std::string_view name) {
  name = Trimmed(name);
  if (name.ends_with(suffix)) name.remove_suffix(suffix.size());
  if (Trimmed(name).empty() || name.ends_with(priorityCopy)) return "";
  return std::string(name) + std::string(suffix);
}

// The first rule that applies wins, so their order matters.
OnDemandBundleReloadDecision OnDemandBundleReloadPolicy::Evaluate(const OnDemandBundleReloadContext& context) {
  using enum OnDemandBundleReloadDecision;
  const std::pair<bool, OnDemandBundleReloadDecision> rules[] = {
      {!context.IsReady, RejectNotReady},
      {!context.IsCatalogOnDemand, RejectInvalidBundle},
      {context.IsCurrentVersionLoaded, AlreadyLoaded},
      {context.IsInFlight, JoinInFlight},
      {context.HasExactDiskCache, StartExactDiskCache},
      {context.HasExactEmbeddedCopy, StartEmbeddedCopy},
      {context.IsOffline, RejectOfflineUnavailable},
  };
  for (const auto& [holds, decision] : rules)
    if (holds) return decision;
  return StartNetwork;
}

OnDemandBundleReloadSource OnDemandBundleReloadPolicy::GetReloadSource(OnDemandBundleReloadDecision decision) {
  using enum OnDemandBundleReloadDecision;
  switch (decision) {
    case StartExactDiskCache:
      return OnDemandBundleReloadSource::ExactDiskCache;
    case StartEmbeddedCopy:
      return OnDemandBundleReloadSource::EmbeddedCopy;
    case StartNetwork:
      return OnDemandBundleReloadSource::Network;
    case AlreadyLoaded:
    case JoinInFlight:
    case RejectNotReady:
    case RejectInvalidBundle:
    case RejectOfflineUnavailable:
      break;
  }
  return OnDemandBundleReloadSource::None;
}

// Here, too, the first rule that applies wins.
OnDemandBundleEvictionStatus OnDemandBundleEvictionExecutor::Evaluate(const OnDemandBundleEvictionContext& context) {
  using enum OnDemandBundleEvictionStatus;
  const std::pair<bool, OnDemandBundleEvictionStatus> rules[] = {
      {!context.IsCatalogOnDemand, InvalidBundle},
      {!context.IsRegistered, NotRegistered},
      {context.IsMandatory, Mandatory},
      {context.IsInFlight, InFlight},
      {context.ActiveLeaseCount > 0, InUse},
      {!context.IsLoaded, NotLoaded},
      {!context.HasValidBundleReference, BundleReferenceInvalid},
  };
  for (const auto& [holds, status] : rules)
    if (holds) return status;
  return Evicted;
}

OnDemandBundleEvictionResult OnDemandBundleEvictionExecutor::Execute(const OnDemandBundleEvictionContext& context,
                                                                     bool unloadAllLoadedObjects,
                                                                     const std::function<bool(bool)>& unload) {
  OnDemandBundleEvictionResult result{context.NormalizedBundleName, Evaluate(context),
                                      std::max(0, context.ActiveLeaseCount), false};
  if (!result.WasEvicted()) return result;
  try {
    if (!unload(unloadAllLoadedObjects)) result.Status = OnDemandBundleEvictionStatus::Failed;
  } catch (const std::exception& error) {
    LogError("[MemoryOptimization] On-demand bundle '{}' unload failed. {}", result.NormalizedBundleName, error.what());
    result.Status = OnDemandBundleEvictionStatus::Failed;
  }
  result.UnloadedAllLoadedObjects = unloadAllLoadedObjects && result.WasEvicted();
  return result;
}

using Registry = OnDemandBundleOwnershipRegistry;

Registry::Lease::Lease(Registry* registry, std::string name)
    : NormalizedBundleName(std::move(name)), registryReference(registry) {}
void Registry::Lease::Dispose() {
  if (!std::exchange(disposed, true) && registryReference) registryReference->Release(NormalizedBundleName);
}

std::unique_ptr<Registry::Lease> Registry::Acquire(const std::string& name) {
  ++leaseCounts[name];
  return std::make_unique<Lease>(this, name);
}
int Registry::GetLeaseCount(const std::string& name) const { return LookupOr(leaseCounts, name, 0); }
void Registry::Release(const std::string& name) {
  const auto count = leaseCounts.find(name);
  if (count != leaseCounts.end() && --count->second < 1) leaseCounts.erase(count);
}

bool OnDemandBundleLeaseOwner::Configure(Ref<IOnDemandBundleLeaseProvider> newProvider,
                                         std::function<std::string()> resolver) {
  ReleaseBundleLease();
  provider = newProvider;
  resolveBundleName = std::move(resolver);
  return RefreshBundleLease();
}

bool OnDemandBundleLeaseOwner::RefreshBundleLease() {
  if (!Enabled() || !object->Active()) {
    ReleaseBundleLease();
    return false;
  }
  const std::string wanted = resolveBundleName ? resolveBundleName() : "";
  if (lease && bundleName == wanted) return true;
  ReleaseBundleLease();
  if (!provider || Trimmed(wanted).empty()) return false;
  lease = provider->AcquireOnDemandBundleLease(wanted);
  if (lease) bundleName = wanted;
  return IsLeaseHeld();
}

void OnDemandBundleLeaseOwner::ReleaseBundleLease() {
  bundleName.clear();
  lease.reset();
}

void OnDemandBundleLeaseOwner::OnDestroy() {
  ReleaseBundleLease();
  provider = nullptr;
  resolveBundleName = nullptr;
}
