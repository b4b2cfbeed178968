#include "game/shared/startup/bundles/BundleDownloadFailover.h"

#include "engine/base/Format.h"
#include "game/shared/core/RemoteValues.h"
#include "services/Analytics.h"

using Request = std::shared_ptr<BundleRequest>;

std::string BundleDownloadFailover::TryRewriteForMirror(const std::string& url, const std::string& mirrorPrimaryBase,
                                                        const std::string& mirrorBase) {
  if (url.empty() || mirrorPrimaryBase.empty() || mirrorBase.empty()) return "";
  if (!LowerCase(url).starts_with(LowerCase(mirrorPrimaryBase))) return "";
  const size_t path = std::min(url.find_first_not_of('/', mirrorPrimaryBase.size()), url.size());
  return mirrorBase.substr(0, mirrorBase.find_last_not_of('/') + 1) + "/" + url.substr(path);
}

bool BundleDownloadFailover::IsFailedResult(const BundleRequest* request) {
  if (!request) return true;
  const int code = request->Code();
  switch (request->Result()) {
    case WebResult::ConnectionError:
    case WebResult::DataError:
      return true;
    case WebResult::ProtocolError:
      return code == 0 || code >= 500 || code == 408 || code == 429;
    case WebResult::InProgress:
    case WebResult::Success:
      break;
  }
  return false;
}

std::string BundleDownloadFailover::ClassifyResult(const BundleRequest* request) {
  if (!request) return "null";
  const int code = request->Code();
  switch (request->Result()) {
    case WebResult::Success:
      return "";
    case WebResult::ConnectionError:
      return "connection_error";
    case WebResult::DataError:
      return "data_error";
    case WebResult::ProtocolError:
      break;
    case WebResult::InProgress:
      return "unknown";
  }
  if (code == 429 || code == 408) return "http_" + std::to_string(code);
  if (code == 0) return "http_none";
  if (code >= 500) return "http_5xx";
  return code >= 400 ? "http_4xx" : "http_other";
}

std::string BundleDownloadFailover::ExtractBundleName(const std::string& url) {
  if (url.empty()) return "(none)";
  const std::string path = url.substr(0, url.find('?'));
  const size_t slash = path.rfind('/');
  return slash == std::string::npos || slash + 1 == path.size() ? path : path.substr(slash + 1);
}

Routine BundleDownloadFailover::RunWithWatchdog(Request request, std::string kind,
                                                std::shared_ptr<std::string> abortReason) {
  request->Send();
  const double start = Time::RealNow();
  double lastProgress = start, frameStart = start;
  int64_t lastBytes = 0;
  while (!request->Done()) {
    const double now = Time::RealNow(), previous = std::exchange(frameStart, now);
    if (request->Progress() < 1) {  // at 1, the bundle is being unpacked, which may take a while
      const int64_t bytes = request->DownloadedBytes();
      const bool gamePaused = now - previous > 1;
      if (bytes > lastBytes || gamePaused) lastProgress = now;
      lastBytes = std::max(lastBytes, bytes);
      const bool stalled = now - lastProgress > BundleDownloadFailoverConfig::StallTimeoutSeconds;
      const double overall = BundleDownloadFailoverConfig::OverallTimeoutSeconds;
      if (stalled || (overall > 0 && now - start > overall)) {
        *abortReason = stalled ? "stalled" : "overall_timeout";
        LogWarning("[BundleDownloadFailover] {} {} (bytes={}, elapsed={:.1f}s, sinceLastProgress={:.1f}s). Aborting {}",
                   kind, *abortReason, bytes, now - start, now - lastProgress, request->Url());
        request->Abort();
        co_return;
      }
    }
    co_await NextFrame();
  }
}

Routine BundleDownloadFailover::SendWithFailover(Order order) {
  const bool isManifest = !order.hash;
  Request primary = std::make_shared<BundleRequest>(order.primaryUrl, order.bundleName, order.hash);
  if (isManifest && order.ifNoneMatch) {
    primary->SetHeader("Cache-Control", "no-cache");
    if (!order.ifNoneMatch->empty()) primary->SetHeader("If-None-Match", *order.ifNoneMatch);
  }
  order.onRequestActive(primary);
  const double start = Time::RealNow();
  const auto abortReason = std::make_shared<std::string>();
  co_await RunWithWatchdog(primary, "primary", abortReason);

  const double seconds = Time::RealNow() - start;
  const int64_t bytes = primary->DownloadedBytes();
  *order.holder = {primary, false};
  const bool aborted = !abortReason->empty();
  const bool notModified = isManifest && !order.ifNoneMatch.value_or("").empty() && primary->Code() == 304;
  if (!aborted && (notModified || !IsFailedResult(primary.get()))) co_return;

  const std::string reason = aborted ? *abortReason : ClassifyResult(primary.get());
  const std::string mirrorUrl = TryRewriteForMirror(order.primaryUrl, order.mirrorPrimaryBase, order.mirrorBase);
  if (mirrorUrl.empty()) {
    LogWarning(
        "[BundleDownloadFailover] Primary failed but no mirror is configured for URL {}. Returning primary "
        "result so caller can run its standard retry path.",
        order.primaryUrl);
    ReportFailoverEvent(order, reason, "no_mirror", seconds, bytes);
    co_return;
  }
  Log("[BundleDownloadFailover] Switching to mirror: {}", mirrorUrl);
  const Request mirror = std::make_shared<BundleRequest>(mirrorUrl, order.bundleName, order.hash);
  order.onRequestActive(mirror);
  abortReason->clear();
  co_await RunWithWatchdog(mirror, "mirror", abortReason);
  *order.holder = {mirror, true};
  const bool failed = !abortReason->empty() || IsFailedResult(mirror.get());
  ReportFailoverEvent(order, reason, failed ? "mirror_failed" : "mirror_ok", seconds, bytes);
}

void BundleDownloadFailover::ReportFailoverEvent(const Order& order, const std::string& primaryReason,
                                                 const std::string& outcome, double primarySeconds,
                                                 int64_t primaryBytes) {
  if (!Remote().BundleFailoverAnalyticsEnabled) return;
  Analytics::Log("bundle_failover", {{"kind", order.hash ? "bundle" : "manifest"},
                                     {"bundle", ExtractBundleName(order.primaryUrl)},
                                     {"primary_reason", primaryReason},
                                     {"outcome", outcome},
                                     {"primary_seconds", int(std::nearbyint(primarySeconds))},
                                     {"primary_kb", int(primaryBytes / 1024)}});
}
