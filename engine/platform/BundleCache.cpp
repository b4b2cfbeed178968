#include "engine/platform/BundleCache.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Task.h"
#include "engine/platform/Files.h"

namespace engine {

namespace fs = std::filesystem;

// The folder is named after a hash, because the bundle's name comes from outside and must not choose a path.
fs::path BundleCache::FolderOf(const std::string& name) const { return folder / ContentHash::Of(name).Text(); }
fs::path BundleCache::FileOf(const std::string& name, ContentHash hash) const {
  return FolderOf(name) / (hash.Text() + std::string(Bundle::ending));
}

bool BundleCache::Has(const std::string& name, ContentHash hash) const {
  std::error_code error;
  return fs::is_regular_file(FileOf(name, hash), error);
}

std::vector<ContentHash> BundleCache::Versions(const std::string& name) const {
  std::vector<std::pair<fs::file_time_type, ContentHash>> found;
  std::error_code error;
  for (const fs::path& file : Files::List(FolderOf(name)))
    if (const ContentHash hash = ContentHash::Parse(file.stem().string()))
      found.emplace_back(fs::last_write_time(file, error), hash);
  std::sort(found.begin(), found.end());
  std::vector<ContentHash> versions;
  for (const auto& [time, hash] : found) versions.push_back(hash);
  return versions;
}

std::shared_ptr<Bundle> BundleCache::Load(const std::string& name, ContentHash hash) const {
  if (!Has(name, hash)) return nullptr;
  std::shared_ptr<Bundle> bundle;
  if (!Guard("[BundleCache] " + name, [&] { bundle = Bundle::Load(FileOf(name, hash), hash); }))
    Files::Delete(FileOf(name, hash));
  return bundle;
}

bool BundleCache::Store(const std::string& name, ContentHash hash, std::string_view data) const {
  return ContentHash::Of(data) == hash && Files::Write(FileOf(name, hash), data);
}

void BundleCache::DeleteOthers(const std::string& name, ContentHash keep) const {
  for (const ContentHash hash : Versions(name))
    if (hash != keep) Files::Delete(FileOf(name, hash));
}

void BundleCache::Clear() const {
  std::error_code error;
  fs::remove_all(folder, error);
}

std::vector<BundleCache>& BundleCache::All() {
  static std::vector<BundleCache> all = {BundleCache(Files::CacheFolder() / "bundles")};
  return all;
}
BundleCache& BundleCache::Writing() { return All().back(); }
void BundleCache::WriteTo(fs::path folder) {
  std::erase_if(All(), [&](const BundleCache& cache) { return cache.folder == folder; });
  All().push_back(BundleCache(std::move(folder)));
}
bool BundleCache::IsCached(const std::string& name, ContentHash hash) {
  return std::any_of(All().begin(), All().end(), [&](const BundleCache& cache) { return cache.Has(name, hash); });
}

BundleRequest::BundleRequest(std::string url, std::string name, ContentHash hash)
    : WebRequest("GET", std::move(url), {}), name(std::move(name)), hash(hash) {}

void BundleRequest::Send() {
  if (!hash || !BundleCache::IsCached(name, hash)) return WebRequest::Send();
  unpacking = Task<std::shared_ptr<Bundle>>::Run([name = name, hash = hash, caches = BundleCache::All()] {
    for (const BundleCache& cache : caches)
      if (auto bundle = cache.Load(name, hash)) return bundle;
    return std::shared_ptr<Bundle>();
  });
  fromCache = true;
}

// Parses and caches the downloaded bundle on another thread.
void BundleRequest::Unpack() {
  constexpr int notModified = 304;  // a response without a bundle
  if (unpacking || WebRequest::Result() != WebResult::Success || WebRequest::Code() == notModified) return;
  unpacking =
      Task<std::shared_ptr<Bundle>>::Run([name = name, hash = hash, body = Body(), cache = BundleCache::Writing()] {
        auto bundle = Bundle::Parse(body, hash);
        if (hash && !cache.Store(name, hash, body)) LogWarning("[BundleCache] {} could not be kept", name);
        return bundle;
      });
}

// Takes the next step, if it is due: downloads the bundle if the cached copy was damaged, and unpacks it once it has
// arrived. Returns true once the request has ended.
bool BundleRequest::Advance() {
  const bool cacheFailed = fromCache && unpacking.Done() && !(unpacking.Succeeded() && unpacking.Value());
  if (cacheFailed) {
    fromCache = false;
    unpacking = {};
    WebRequest::Send();
  }
  if (!fromCache && !WebRequest::Done()) return false;
  Unpack();
  return !unpacking || unpacking.Done();
}

bool BundleRequest::Done() const { return aborted || const_cast<BundleRequest*>(this)->Advance(); }

void BundleRequest::Abort() {
  if (Done()) return;
  aborted = true;
  WebRequest::Abort();
}

WebResult BundleRequest::Result() const {
  if (!Done()) return WebResult::InProgress;
  if (aborted) return WebResult::ConnectionError;
  if (!unpacking) return WebRequest::Result();
  return unpacking.Succeeded() ? WebResult::Success : WebResult::DataError;
}
float BundleRequest::Progress() const { return fromCache ? 1 : WebRequest::Progress(); }
int BundleRequest::Code() const { return fromCache ? 200 : WebRequest::Code(); }
std::string BundleRequest::Error() const {
  if (aborted || !Done() || !unpacking) return WebRequest::Error();
  return unpacking.Error();
}
std::shared_ptr<Bundle> BundleRequest::Content() const { return Done() && unpacking ? unpacking.Value() : nullptr; }

}  // namespace engine
