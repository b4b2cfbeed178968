#include "engine/base/ObjectGraph.h"

namespace engine {
namespace {

constexpr std::string_view header = "RVOG1";  // the first bytes; a CBOR list of program, type and value follows

}  // namespace

std::string ObjectGraph::Write() const {
  std::string bytes(header);
  Json::to_cbor(Json::array({program, type, value}), bytes);
  return bytes;
}

ObjectGraph ObjectGraph::Read(std::string_view bytes, const Binder& binder) {
  if (!bytes.starts_with(header)) throw std::runtime_error("no object graph");
  Json graph = Json::from_cbor(bytes.substr(header.size()));
  ObjectGraph read{graph.at(0), graph.at(1), std::move(graph.at(2))};
  if (std::string currentType = binder.BindToType(read.program, read.type); !currentType.empty())
    read.type = std::move(currentType);
  return read;
}

}  // namespace engine
