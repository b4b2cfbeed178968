#pragma once
#include "game/cards/menus/emotes/PurchaseEmoteButton.h"
#include "game/shared/core/Renewal.h"

// The emotes of the day in the shop: three for gems, replaced after 24 hours.
class DailyEmotes : public Component {
 public:
  static constexpr int EmotePrice = 250;  // gems
  static inline Ref<DailyEmotes> Instance;

  struct DailyEmotesData {
    int64_t startTime = 0;  // UTC ticks
    std::vector<int> currentEmotes;
  };

  Ref<Text> nextCycleText;
  Ref<SceneObject> emoteContainer;
  Ref<PurchaseEmoteButton> emotePrefab;
  int emotesToShow = 3;

  const std::vector<int>& Offered() const { return dailyEmotesData.currentEmotes; }
  bool Sells(int emoteId) const;
  void ForceRefresh();
  static std::string GetDailyEmotesAsJson();
  // Nobody calls these so far. Loading doesn't update the tiles, and saving ignores the flag.
  static void LoadDailyEmotesFromJson(const std::string& json);
  static void SaveDailyEmoteDealsFromJson(const std::string& json, bool saveEvenIfDownloadingFromCloud);

  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(DailyEmotes, Component, nextCycleText, emoteContainer, emotePrefab, emotesToShow)

 private:
  void Refresh();
  bool ShouldRefresh() const;
  Renewal NextEmotes() const { return {dailyEmotesData.startTime, TimeSpan::perDay}; }
  void GenerateNewDailyEmotes();
  void PopulateDailyEmotes();
  void UpdateCycleRemainingText();

  DailyEmotesData dailyEmotesData;
  std::vector<Ref<PurchaseEmoteButton>> tiles;
};
FIELDS(DailyEmotes::DailyEmotesData, startTime, currentEmotes)
