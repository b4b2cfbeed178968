#pragma once

namespace StandardModule::Utils {

struct Constants {
  // The "per-feature files": data that isn't stored in the save files of SaveFileManager. Several types can share a
  // file. Add new types at the end, because Legacy.cpp recognises old files by this order.
  enum class FileType {
    Save,  // the card game's player data
    Inventory,
    Chests,
    Deals,
    History,
    Quests,
    Sales,
    EmoteDeals,
    LimitedSales,
    Dummy,
    Minigolf,
    QvAnalytics,
    Events
  };
};

}  // namespace StandardModule::Utils

using StandardModule::Utils::Constants;
