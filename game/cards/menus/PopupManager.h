#pragma once
#include <any>
#include <deque>
#include <map>

#include "game/shared/core/Singleton.h"

class CurrentSale;
class QvModal;
struct CustomPopupInfo;
struct NewSeasonInfo;

// Decides which popups the player sees when the menu opens, one at a time. Features request them by type. At the end of
// the frame, once no window is open, the one with the highest priority is shown. Those that may follow it are queued,
// and open when a window has closed. All others are dropped.
class PopupManager : public StrictSingleton<PopupManager> {
 public:
  // The value is the priority. RemoteConfig is requested whenever the menu opens. It shows nothing, and nothing may
  // follow it, so popups with a lower value never appear then. They have to be requested later.
  enum class PopupType {
    Tips = 150,
    PointEvent = 210,
    RemoteConfig = 230,
    ExistingSale = 240,
    SupportChest = 250,
    DailyCheckIn = 270,
    SaleChest = 300,
    GroupSale = 310,
    Rate = 320,
    Records = 330,
    Custom = 340,
    SeasonEnd = 350,
    NewSeasonDetails = 390,
    NewSeasonAnimation = 400,
    Profile = 450,
    Tutorial = 500
  };
  using Sale = std::shared_ptr<CurrentSale>;
  // What the popup shows: a NewSeasonInfo, a CustomPopupInfo, a Sale or a vector of them. Empty for all other types.
  using PopupParameters = std::any;
  using Entry = std::pair<PopupType, PopupParameters>;
  static constexpr float MENU_POPUP_DELAY = 0.05f;  // seconds until the menu requests its popups
  // While a chest is being opened or a new arena fills the screen, all requests are dropped.
  static inline bool PopupsBlocked = false;

  PopupManager() { autoFlagDDOL = false; }
  void Tutorial(int /*menuStep*/) { ShowPopup(PopupType::Tutorial); }
  void Profile() { ShowPopup(PopupType::Profile); }
  void NewSeasonAnimation(const NewSeasonInfo& newSeasonInfo);
  void NewSeasonDetails() { ShowPopup(PopupType::NewSeasonDetails); }
  void SeasonEnd() { ShowPopup(PopupType::SeasonEnd); }
  void CustomPopup(const CustomPopupInfo& info);
  void Records() { ShowPopup(PopupType::Records); }
  void Rate() { ShowPopup(PopupType::Rate); }
  void GroupSale(const std::vector<Sale>& groupedSales);
  void SaleChest() { ShowPopup(PopupType::SaleChest); }
  void DailyCheckIn() { ShowPopup(PopupType::DailyCheckIn); }
  void SupportChest() { ShowPopup(PopupType::SupportChest); }
  void ExistingSale(const std::vector<Sale>& groupedSales);
  void ExistingSale(const Sale& existingSale);
  void RemoteConfig() { ShowPopup(PopupType::RemoteConfig); }
  void PointEvent() { ShowPopup(PopupType::PointEvent); }
  void Tips() { ShowPopup(PopupType::Tips); }
  void ShowPopup(PopupType type) { Request(type, {}); }
  bool HasRoomFor(PopupType type) const;  // whether it could still follow the requested popups of higher priority
  void PopupClosed();                     // shows the next popup in the queue, unless a window is open

  void OnCreate() override;
  void OnUpdate() override { PopupClosed(); }
  MEMBERS(PopupManager, Component, Records, Tips, Rate, Profile)

 private:
  void Request(PopupType type, PopupParameters parameters);
  void PopupTriggered();
  Routine Choose();
  Entry TakeHighest();
  void QueuePopups(Entry last);
  bool StillOpen() const;
  void Display(PopupType type, const PopupParameters& parameters);  // calls Open(), and notes what has opened
  void Open(PopupType type, const PopupParameters& parameters);
  static void ShowCustomPopup(const CustomPopupInfo& info);
  void ShowSeasonEnd();

  std::map<PopupType, PopupParameters> popups;  // to choose from at the end of the frame
  std::deque<Entry> popupQueue;                 // shown one after the other, whenever a window has closed
  Ref<QvModal> onScreen;                        // the popup that was shown last
  RoutineHandle choosing;
};

// Lets buttons request popups. None uses it so far: the button in the menu calls `PopupManager.Records()` itself.
class SpawnPopup : public Component {
 public:
  void Popup(PopupManager::PopupType type);
  void RecordsPopup();
  void TipsPopup() { Popup(PopupManager::PopupType::Tips); }
  void ProfilePopup() { Popup(PopupManager::PopupType::Profile); }
  void RatePopup() { Popup(PopupManager::PopupType::Rate); }
  MEMBERS(SpawnPopup, Component, Popup, RecordsPopup, TipsPopup, ProfilePopup, RatePopup)
};
