#pragma once

namespace StandardModule::Utils {

struct Constants {
  // What is stored in a file of its own, beside the save files. Several may share one. A new one comes last, as
  // Legacy.cpp tells old files by this order.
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
