#pragma once
#include "engine/platform/BundleCache.h"
#include "game/Game.h"

struct BundleDownloadFailoverConfig {
  static inline double StallTimeoutSeconds = 12;   // without receiving anything
  static inline double OverallTimeoutSeconds = 0;  // 0: no limit
};

// Downloads a bundle. If the first address stalls or fails for a reason that may be temporary, it tries the mirror
// once. The caller reads the result from `holder`, and does further retries itself.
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
    // If set, the request bypasses caches. If it isn't empty, the manifest is only sent if its ETag is another one.
    std::optional<std::string> ifNoneMatch;
  };
  static Routine SendWithFailover(Order order);

  static std::string TryRewriteForMirror(const std::string& url, const std::string& mirrorPrimaryBase,
                                         const std::string& mirrorBase);  // empty if there is no mirror
  static bool IsFailedResult(const BundleRequest* request);               // for a reason that may be temporary
  static std::string ClassifyResult(const BundleRequest* request);        // the kind of any failure; empty on success
  static std::string ExtractBundleName(const std::string& url);

 private:
  static Routine RunWithWatchdog(std::shared_ptr<BundleRequest> request, std::string kind,
                                 std::shared_ptr<std::string> abortReason);
  static void ReportFailoverEvent(const Order& order, const std::string& primaryReason, const std::string& outcome,
                                  double primarySeconds, int64_t primaryBytes);
};
