#pragma once
#include <list>
#include <mutex>

#include "engine/base/DateTime.h"
#include "game/Game.h"

// The sources are in game/shared/analytics: SupportLogBuffer.cpp and SupportLogRedaction.cpp.

// The recent log, as it is sent to support.
struct SupportLogSection {
  int version = 1;
  std::string encoding = "gzip-base64", source;
  int lines = 0, droppedLines = 0;
  bool truncated = false;  // lines were left out to fit
  std::string data;
};
FIELDS(SupportLogSection, version, encoding, source, lines, droppedLines, truncated, data)

// Keeps recent log lines, up to a total size. Drops the oldest ordinary lines first, and errors and start-up lines only
// when no others are left. Thread-safe.
class SupportLogBuffer {
 public:
  struct Entry {
    uint64_t Seq = 0;
    std::optional<DateTime> Time;
    std::string Level;      // "info", "warn" or "error"
    std::string Message;    // clipped, and without secrets
    std::string Stack;      // stack trace, also clipped and without secrets
    int Count = 1;          // identical lines in a row
    bool Priority = false;  // an error or start-up line: dropped last
  };
  SupportLogBuffer(int maxChars, int maxMessageChars, int maxStackChars)
      : maxChars(std::max(maxChars, 1)), maxMessageChars(maxMessageChars), maxStackChars(maxStackChars) {}

  void Record(const std::string& level, const std::string& message, const std::string& stack,
              std::optional<DateTime> timeUtc, int count);
  int DroppedLines() const;
  std::vector<Entry> Snapshot() const;  // the oldest first
  SupportLogSection BuildSection(int64_t maxCompressedBytes, const std::string& source) const;

 private:
  static int64_t SizeOf(const Entry& entry);
  void Evict();

  mutable std::mutex gate;
  const int maxChars, maxMessageChars, maxStackChars;
  std::list<Entry> ordinary, priority;
  int64_t chars = 0;      // total size of all entries
  Entry* last = nullptr;  // the newest entry, unless it has been dropped
  uint64_t seq = 0;
  int droppedLines = 0;
};

// Records the log from the very beginning, for the export that is sent to support.
class SupportLogCapture {
 public:
  static void Install();
  static void OnLog(LogLevel type, const std::string& message, const std::string& stackTrace);
  static std::optional<SupportLogSection> BuildSection(int64_t jsonBytesLeft);  // empty if there is no room
};

// Removes passwords, tokens and keys from a text.
struct SupportLogRedaction {
  static std::string Redact(std::string text);
};
