#pragma once

namespace StandardModule::Utils {

struct Constants {
  // What is stored in a file of its own, beside the save files. Several may share one. A new one comes last, as
  // Legacy.cpp tells old files by this order. FileSerializer.cpp gives it a name, and lists it in PlayersFiles() when
  // it belongs to the player: otherwise the next one who signs in would find it.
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
