#include "engine/base/ObjectGraph.h"

namespace engine {
namespace {

constexpr std::string_view mark = "RVOG1";  // the bytes begin with it; a CBOR list of program, type and value follows

}  // namespace

std::string ObjectGraph::Write() const {
  std::string bytes(mark);
  Json::to_cbor(Json::array({program, type, value}), bytes);
  return bytes;
}

ObjectGraph ObjectGraph::Read(std::string_view bytes, const Binder& binder) {
  if (!bytes.starts_with(mark)) throw std::runtime_error("no object graph");
  Json graph = Json::from_cbor(bytes.substr(mark.size()));
  ObjectGraph read{graph.at(0), graph.at(1), std::move(graph.at(2))};
  if (std::string today = binder.BindToType(read.program, read.type); !today.empty()) read.type = std::move(today);
  return read;
}

}  // namespace engine
