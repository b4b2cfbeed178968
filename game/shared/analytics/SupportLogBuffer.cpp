#include "engine/base/Crypto.h"
#include "engine/base/Format.h"
#include "engine/base/Gzip.h"
#include "game/shared/core/SupportLog.h"

namespace {

using Entry = SupportLogBuffer::Entry;

// Cuts a text off after `limit` characters, which may have several bytes each, and adds how many were cut.
std::string Clip(const std::string& text, int limit) {
  if (text.size() <= size_t(limit)) return text;
  size_t kept = 0;
  int length = 0;
  for (size_t offset = 0; offset < text.size(); ++length) {
    if (length == limit) kept = offset;
    NextCode(text, offset);  // advances `offset`
  }
  return length <= limit ? text : fmt::format("{}… [{} chars cut]", text.substr(0, kept), length - limit);
}

std::string Render(const std::vector<Entry>& entries, int dropped, int64_t cap) {
  std::string text;
  if (dropped > 0) text += fmt::format("… {} older lines dropped to fit the {}-byte attachment cap\n", dropped, cap);
  for (const Entry& entry : entries) {
    if (entry.Time) text += entry.Time->Text("yyyy-MM-ddTHH:mm:ss.fff") + "Z ";
    text += fmt::format("[{}] {}", entry.Level, entry.Message);
    if (entry.Count > 1) text += fmt::format(" ×{}", entry.Count);
    text += '\n';
    const size_t end = entry.Stack.find_last_not_of(" \t\r\n") + 1;  // the indented stack trace follows
    for (size_t from = 0; from < end;) {
      const size_t to = std::min(entry.Stack.find('\n', from), end);
      std::string_view line(entry.Stack.data() + from, to - from);
      if (line.ends_with('\r')) line.remove_suffix(1);
      if (!line.starts_with("    ")) text += "    ";
      text += line;
      text += '\n';
      from = to + 1;
    }
  }
  return text;
}

}  // namespace

int64_t SupportLogBuffer::SizeOf(const Entry& entry) {
  constexpr int64_t otherFields = 64;  // bytes
  return int64_t(entry.Message.size() + entry.Stack.size()) + otherFields;
}

void SupportLogBuffer::Record(const std::string& level, const std::string& message, const std::string& stack,
                              std::optional<DateTime> timeUtc, int count) {
  // Redact before clipping: half a secret would no longer be recognised.
  Entry entry{.Time = timeUtc,
              .Level = level,
              .Message = Clip(SupportLogRedaction::Redact(message), maxMessageChars),
              .Stack = Clip(SupportLogRedaction::Redact(stack), maxStackChars),
              .Count = std::max(count, 1)};
  // game/shared/startup logs with this tag.
  entry.Priority = level == "error" || entry.Message.find("[Startup]") != std::string::npos;

  const std::lock_guard hold(gate);
  if (last && last->Level == entry.Level && last->Message == entry.Message && last->Stack == entry.Stack) {
    last->Count += entry.Count;
    return;
  }
  entry.Seq = seq++;
  chars += SizeOf(entry);
  std::list<Entry>& kept = entry.Priority ? priority : ordinary;
  last = &kept.emplace_back(std::move(entry));
  while (chars > maxChars && ordinary.size() + priority.size() > 1) Evict();
}

// Drops the oldest ordinary line. If there is none, drops the priority line in the middle, so that the first and the
// last ones are kept longest.
void SupportLogBuffer::Evict() {
  std::list<Entry>& from = ordinary.empty() ? priority : ordinary;
  const auto gone = ordinary.empty() ? std::next(from.begin(), ptrdiff_t(from.size() / 2)) : from.begin();
  chars -= SizeOf(*gone);
  if (last == &*gone) last = nullptr;
  from.erase(gone);
  ++droppedLines;
}

int SupportLogBuffer::DroppedLines() const {
  const std::lock_guard hold(gate);
  return droppedLines;
}

std::vector<Entry> SupportLogBuffer::Snapshot() const {
  const std::lock_guard hold(gate);
  std::vector<Entry> all(ordinary.begin(), ordinary.end());
  all.insert(all.end(), priority.begin(), priority.end());
  std::sort(all.begin(), all.end(), [](const Entry& a, const Entry& b) { return a.Seq < b.Seq; });
  return all;
}

SupportLogSection SupportLogBuffer::BuildSection(int64_t maxCompressedBytes, const std::string& source) const {
  constexpr int maxAttempts = 40;
  constexpr double targetFill = 0.9;  // fraction of the limit, so that it takes few attempts
  std::vector<Entry> entries = Snapshot();
  int dropped = 0;
  for (int attempt = 1;; ++attempt) {
    const std::string packed = Gzip(Render(entries, dropped, maxCompressedBytes));
    if (int64_t(packed.size()) <= maxCompressedBytes || entries.empty())
      return {.source = source,
              .lines = int(entries.size()),
              .droppedLines = dropped + DroppedLines(),
              .truncated = dropped > 0,
              .data = ToBase64(packed)};
    if (attempt == maxAttempts) throw std::runtime_error("Support log section did not fit its size cap.");

    const double excess = 1 - double(maxCompressedBytes) * targetFill / double(packed.size());
    int toDrop = std::max(1, int(std::ceil(excess * double(entries.size()))));
    const bool onlyPriority = std::all_of(entries.begin(), entries.end(), [](const Entry& e) { return e.Priority; });
    // Drops the oldest lines, those with priority last.
    dropped += int(
        std::erase_if(entries, [&](const Entry& entry) { return (onlyPriority || !entry.Priority) && toDrop-- > 0; }));
  }
}

// --- The log of this run

namespace {
SupportLogBuffer* captured = nullptr;  // never destroyed, since lines are logged until the very end
const AtStartup captureLog(StartupPhase::Earliest, SupportLogCapture::Install);
}  // namespace

void SupportLogCapture::Install() {
  constexpr int maxBytes = 2'000'000;
  constexpr int maxMessageChars = 2000, maxStackChars = 4000;
  if (captured) return;
  captured = new SupportLogBuffer(maxBytes, maxMessageChars, maxStackChars);
  AddLogHook(OnLog, /*anyThread*/ true);
}

void SupportLogCapture::OnLog(LogLevel type, const std::string& message, const std::string& stackTrace) {
  const bool error = type >= LogLevel::Error;
  const char* level = type == LogLevel::Warning ? "warn" : "info";
  if (error) level = "error";
  captured->Record(level, message, error ? stackTrace : "", DateTime::UtcNow(), 1);
}

std::optional<SupportLogSection> SupportLogCapture::BuildSection(int64_t jsonBytesLeft) {
  constexpr int64_t minLogSize = 1024;   // bytes, compressed
  constexpr int64_t otherFields = 1024;  // bytes
  // Base64 turns three bytes into four characters.
  const int64_t cap = std::min<int64_t>((jsonBytesLeft - otherFields) * 3 / 4, std::numeric_limits<int32_t>::max());
  if (!captured || cap < minLogSize) return {};
  try {
    return captured->BuildSection(cap, "rovanta");
  } catch (const std::exception& error) {
    LogWarning("Support log section skipped: {}", error.what());
    return {};
  }
}
