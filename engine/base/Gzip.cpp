#include "engine/base/Gzip.h"

#include <zlib.h>

#include <stdexcept>

namespace engine {
namespace {

constexpr int withGzipHeader = 15 + 16;  // the largest window; adding 16 selects the gzip format
constexpr int memoryLevel = 8;           // the default

// Calls `step`, which is deflate() or inflate(), until it ends, fails or exceeds the limit.
template <class F>
int Pump(z_stream& stream, std::string_view data, std::string& result, size_t limit, F&& step) {
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
  stream.avail_in = uInt(data.size());
  char block[1 << 15];
  int state;
  do {
    stream.next_out = reinterpret_cast<Bytef*>(block);
    stream.avail_out = sizeof block;
    state = step();
    result.append(block, sizeof block - stream.avail_out);
  } while (state == Z_OK && result.size() <= limit);
  return state;
}

}  // namespace

std::string Gzip(std::string_view data) {
  z_stream stream{};
  deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, withGzipHeader, memoryLevel, Z_DEFAULT_STRATEGY);
  std::string packed;
  const int state = Pump(stream, data, packed, SIZE_MAX, [&] { return deflate(&stream, Z_FINISH); });
  deflateEnd(&stream);
  if (state != Z_STREAM_END) throw std::runtime_error("packing failed");
  return packed;
}

std::optional<std::string> Gunzip(std::string_view data, size_t limit) {
  z_stream stream{};
  if (inflateInit2(&stream, withGzipHeader) != Z_OK) return {};
  std::string plain;
  const int state = Pump(stream, data, plain, limit, [&] { return inflate(&stream, Z_NO_FLUSH); });
  inflateEnd(&stream);
  return state == Z_STREAM_END && plain.size() <= limit ? std::optional(std::move(plain)) : std::nullopt;
}

}  // namespace engine
