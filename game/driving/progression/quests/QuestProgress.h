#pragma once
#include "game/shared/save/SaveFileManager.h"

// The quest progress of a day other than the current one
struct PastQuestDay {
  int version = 0;
  std::vector<float> dailyProgress, bonusProgress;
  // "Finished" quests have enough progress. "Accepted" means that their reward has been claimed.
  std::vector<bool> dailyFinished, bonusFinished, dailyAccepted, bonusAccepted;
};
FIELDS(PastQuestDay, version, dailyProgress, bonusProgress, dailyFinished, bonusFinished, dailyAccepted, bonusAccepted)

// The save file "QuestProgress": the day of the current quests, and the progress of each. This class stores nothing
// itself. It always reads the save file, and changes are written with the next save.
class QuestProgress {
 public:
  static SaveFile& QuestSaveFile() { return SaveFileManager::GetSaveFile("QuestProgress"); }

  class Number {
   public:
    Number(const char* key, int defaultValue) : key(key), defaultValue(defaultValue) {}
    operator int() const { return QuestSaveFile().Get(key, defaultValue); }
    void operator=(int value) { QuestSaveFile().Set(key, value); }

   private:
    const char* const key;
    const int defaultValue;
  };

  // One entry per current quest, in the same order. A new list must also be reset in ResetQuests() and saved in
  // PastQuestDay.
  template <class T>
  class List {
   public:
    explicit List(const char* key) : key(key) {}
    std::vector<T> Get() const { return QuestSaveFile().Get<std::vector<T>>(key); }
    size_t size() const { return Get().size(); }
    T operator[](size_t i) const { return Get().at(i); }
    void Set(size_t i, T value) const {
      std::vector<T> values = Get();
      values.at(i) = value;
      Replace(std::move(values));
    }
    void Replace(std::vector<T> values) const { QuestSaveFile().Set(key, std::move(values)); }

   private:
    const char* const key;
  };

  // The version of the quest data (−1 until quests have been chosen), and the day of the current quests
  Number CurrentQuestsVersion{"CurrentQuestsVersion", -1}, CurrentQuestDay{"CurrentQuestDay", 1},
      CurrentQuestMonth{"CurrentQuestMonth", 1}, CurrentQuestYear{"CurrentQuestYear", 1};

  List<bool> DailyQuestsRewardsAccepted{"_dailyQuestsRewardsAccepted"},
      BonusQuestsRewardsAccepted{"_bonusQuestsRewardsAccepted"},
      CurrentDailyQuestsFinished{"_currentDailyQuestsFinished"},
      CurrentBonusQuestsFinished{"_currentBonusQuestsFinished"};
  List<float> CurrentDailyQuestsProgress{"_currentDailyQuestsProgress"},
      CurrentBonusQuestsProgress{"_currentBonusQuestsProgress"};

  int Day() const { return CurrentQuestYear * 10'000 + CurrentQuestMonth * 100 + CurrentQuestDay; }  // e.g. 20250131
  // If the clock is wrong for a while, the quests of another day are shown. These two keep the progress made before.
  void SaveDay();
  void RestoreDay();  // no effect if nothing was saved for that day
};
