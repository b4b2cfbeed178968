#include "game/shared/shop/OrdersSinceUpload.h"

#include "game/shared/save/cloud/CloudFiles.h"

using namespace StandardModules::SaveSystem::Backends;

namespace {

// Each is "player transaction season product". If the account changes, SyncFiles.cpp replaces the player.
using Lines = std::vector<std::string>;

}  // namespace

void OrdersSinceUpload::Remember(const Order& order) {
  if (order.transaction.empty()) return;
  Lines lines = cloud::LocalMeta().Get<Lines>(cloud::keySinceUpload);
  lines.push_back(fmt::format("{} {} {} {}", AuthController::UserId(), order.transaction, order.season, order.product));
  if (lines.size() > maxRemembered) lines.erase(lines.begin());
  cloud::LocalMeta().Set(cloud::keySinceUpload, lines, /*forceSave*/ true);
}

std::vector<OrdersSinceUpload::Order> OrdersSinceUpload::OfThisPlayer() {
  std::vector<Order> orders;
  for (const std::string& line : cloud::LocalMeta().Get<Lines>(cloud::keySinceUpload)) {
    std::istringstream words(line);
    std::string player;
    Order order;
    words >> player >> order.transaction >> order.season >> order.product;
    if (words && player == AuthController::UserId()) orders.push_back(std::move(order));
  }
  return orders;
}
