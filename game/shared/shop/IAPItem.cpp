#include "game/shared/shop/IAPItem.h"

#include "game/shared/core/GameClock.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/core/text/Say.h"

namespace {

struct IAPCatalog {
  std::vector<IAPRawItem> iapData;
};
FIELDS(IAPCatalog, iapData)

constexpr const char* soldPlatform = "Android";  // all versions of the game use the rows of this platform

PType ParseProductType(const std::string& text) {
  for (const PType type : {PType::Consumable, PType::NonConsumable, PType::Subscription})
    if (text == NameOf(type) || text == std::to_string(int(type))) return type;
  LogError("Wrong product Type found in the iap data = {}", text);
  return PType::Consumable;
}

}  // namespace

IAPItem::IAPItem(IAPRawItem rawData)
    : IAPRawItem(std::move(rawData)), productType(ParseProductType(IAPRawItem::productType)) {}

std::string IAPItem::ProductName() const {
  if (!LocalizationManager::IsActive()) return productName;
  const std::string tag = uniqueID.substr(0, uniqueID.find('_'));
  const std::string name = tag.empty() ? "" : SayTagged(tag, "");
  return name.empty() ? SayTagged(productID, productName) : name;
}

bool IAPItem::WithinTimeframe() const {
  if (!RunningGame()) return false;
  if (startDateTicks == 0 && endDateTicks == 0) return true;
  const int64_t now = GameClock::UtcNowTicks();
  return startDateTicks <= now && now <= endDateTicks;
}

bool IAPItem::IsInSeason() const {
  const int64_t now = GameClock::UtcNowTicks();
  return startDateTicks == 0 || endDateTicks == 0 || (startDateTicks < now && now < endDateTicks);
}

std::vector<IAPItem> ReadCatalogue(const std::string& text) {
  IAPCatalog read;
  FromText(text, "IapData", read);
  std::vector<IAPItem> items;
  for (IAPRawItem& row : read.iapData)
    if (row.platform.empty() || row.platform == soldPlatform) items.emplace_back(std::move(row));
  return items;
}
