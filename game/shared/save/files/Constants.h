#pragma once

namespace StandardModule::Utils {

struct Constants {
  // What is stored in files of its own, besides the save files. Several types can share one. Add new types at the end,
  // because Legacy.cpp recognises old files by this order.
  enum class FileType {
    Save,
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
