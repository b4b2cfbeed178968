#include "game/shared/shop/OrdersSinceUpload.h"

#include "game/shared/save/cloud/CloudFiles.h"

using namespace StandardModules::SaveSystem::Backends;

namespace {

constexpr size_t mostRemembered = 100;
constexpr size_t keptAfterUpload = 20;  // the player may still choose a game of another device, which lacks them

using Lines = std::vector<std::string>;  // "player transaction season product"

std::string Start(const std::string& transaction) { return AuthController::UserId() + " " + transaction + " "; }

}  // namespace

void OrdersSinceUpload::Remember(const Order& order) {
  if (SaveFileManager::LocalOnly() || order.transaction.empty()) return;
  Lines lines = cloud::LocalMeta().Get<Lines>(cloud::keySinceUpload);
  lines.push_back(Start(order.transaction) + fmt::format("{} {}", order.season, order.product));
  if (lines.size() > mostRemembered) lines.erase(lines.begin());
  cloud::LocalMeta().Set(cloud::keySinceUpload, lines, true);
}

std::vector<OrdersSinceUpload::Order> OrdersSinceUpload::OfThisPlayer() {
  std::vector<Order> orders;
  if (SaveFileManager::LocalOnly()) return orders;
  for (const std::string& line : cloud::LocalMeta().Get<Lines>(cloud::keySinceUpload)) {
    std::istringstream words(line);
    std::string player;
    Order order;
    words >> player >> order.transaction >> order.season >> order.product;
    if (words && player == AuthController::UserId()) orders.push_back(std::move(order));
  }
  return orders;
}

void OrdersSinceUpload::Uploaded(const std::string& file, const std::string& text) {
  const bool loaded = SaveFileManager::LoadedStatus() == LoadStatus::Loaded;
  if (file != "CarSave" || !loaded) return;  // while it loads: the next upload reports it again
  Lines lines = cloud::LocalMeta().Get<Lines>(cloud::keySinceUpload);
  bool any = false;
  for (const Order& order : OfThisPlayer())
    if (lines.size() > keptAfterUpload && text.find(order.transaction) != std::string::npos)
      any |= std::erase_if(lines, [&](const std::string& line) { return line.starts_with(Start(order.transaction)); });
  if (any) cloud::LocalMeta().Set(cloud::keySinceUpload, lines);
}
