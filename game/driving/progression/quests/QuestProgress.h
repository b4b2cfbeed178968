#pragma once
#include "game/shared/save/SaveFileManager.h"

// How far the player was with the quests of another day.
struct LeftQuestDay {
  int version = 0;
  std::vector<float> dailyProgress, bonusProgress;
  std::vector<bool> dailyFinished, bonusFinished, dailyAccepted, bonusAccepted;
};
FIELDS(LeftQuestDay, version, dailyProgress, bonusProgress, dailyFinished, bonusFinished, dailyAccepted, bonusAccepted)

// The save file "QuestProgress": which day's quests are under way, and how far the player is with each. It holds
// nothing of its own; whatever is read comes from the file, and a change goes out with the next save.
class QuestProgress {
 public:
  static SaveFile& QuestSaveFile() { return SaveFileManager::GetSaveFile("QuestProgress"); }

  class Number {
   public:
    Number(const char* key, int otherwise) : key(key), otherwise(otherwise) {}
    operator int() const { return QuestSaveFile().Get(key, otherwise); }
    void operator=(int value) { QuestSaveFile().Set(key, value); }

   private:
    const char* const key;
    const int otherwise;
  };

  // An entry for each current quest, in their order. A new list also has to begin anew in ResetQuests(), and to be kept
  // in LeftQuestDay.
  template <class T>
  class List {
   public:
    explicit List(const char* key) : key(key) {}
    std::vector<T> Get() const { return QuestSaveFile().Get<std::vector<T>>(key); }
    size_t size() const { return Get().size(); }
    T operator[](size_t i) const { return Get().at(i); }
    void Set(size_t i, T value) const {
      std::vector<T> all = Get();
      all.at(i) = value;
      Replace(std::move(all));
    }
    void Replace(std::vector<T> all) const { QuestSaveFile().Set(key, std::move(all)); }

   private:
    const char* const key;
  };

  // When the current quests were chosen. The defaults are a day that has no quests.
  Number CurrentQuestsVersion{"CurrentQuestsVersion", -1}, CurrentQuestDay{"CurrentQuestDay", 1},
      CurrentQuestMonth{"CurrentQuestMonth", 1}, CurrentQuestYear{"CurrentQuestYear", 1};

  List<bool> DailyQuestsRewardsAccepted{"_dailyQuestsRewardsAccepted"},
      BonusQuestsRewardsAccepted{"_bonusQuestsRewardsAccepted"},
      CurrentDailyQuestsFinished{"_currentDailyQuestsFinished"},
      CurrentBonusQuestsFinished{"_currentBonusQuestsFinished"};
  List<float> CurrentDailyQuestsProgress{"_currentDailyQuestsProgress"},
      CurrentBonusQuestsProgress{"_currentBonusQuestsProgress"};

  // A wrong clock leads to another day. When it is right again, the day goes on where the player left it.
  int Day() const { return CurrentQuestYear * 10'000 + CurrentQuestMonth * 100 + CurrentQuestDay; }
  void LeaveDay();
  void ReturnToDay();  // nothing changes when it is new
};
