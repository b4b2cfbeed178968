#pragma once
#include "engine/platform/BundleCache.h"
#include "game/Game.h"

struct BundleDownloadFailoverConfig {
  static inline double StallTimeoutSeconds = 12;   // without a single byte
  static inline double OverallTimeoutSeconds = 0;  // 0: downloads may take as long as they like
};

// Sends one request, watches it, and tries the mirror once when the first address fails for a reason worth another try.
// The caller reads the request that counts and does its own retries.
class BundleDownloadFailover {
 public:
  struct Holder {
    std::shared_ptr<BundleRequest> Request;
    bool UsedMirror = false;
  };
  struct Order {
    std::string primaryUrl, bundleName;
    ContentHash hash;  // zero for the manifest
    std::string mirrorPrimaryBase, mirrorBase;
    std::function<void(std::shared_ptr<BundleRequest>)> onRequestActive;
    std::shared_ptr<Holder> holder;
    std::optional<std::string> ifNoneMatch;  // the manifest's entity tag; empty: only bypass caches
  };
  static Routine SendWithFailover(Order order);

  static std::string TryRewriteForMirror(const std::string& url, const std::string& mirrorPrimaryBase,
                                         const std::string& mirrorBase);  // empty: no mirror
  static bool IsFailedResult(const BundleRequest* request);
  static std::string ClassifyResult(const BundleRequest* request);  // empty for a success
  static std::string ExtractBundleName(const std::string& url);

 private:
  static Routine RunWithWatchdog(std::shared_ptr<BundleRequest> request, std::string kind,
                                 std::shared_ptr<std::string> tripped);
  static void ReportFailoverEvent(const Order& order, const std::string& primaryReason, const std::string& outcome,
                                  double primarySeconds, int64_t primaryBytes);
};
