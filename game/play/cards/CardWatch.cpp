// Looks on while any script plays: the card game's menu, its windows and its matches show what the player has. A fault
// has to last, since pages slide in and numbers count up.
#include "engine/base/Format.h"
#include "engine/play/PlayScript.h"
#include "game/cards/matches/CoopModeButton.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/road/ArenaRoad.h"
#include "game/cards/matches/road/ArenaRoadDisplay.h"
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/cards/matches/streets/StreetMusic.h"
#include "game/cards/menus/AvatarWindow.h"
#include "game/cards/menus/Cosmetics.h"
#include "game/cards/menus/HomeLineUp.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/PlayerPrefsHandler.h"
#include "game/cards/menus/ProfileListeners.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/menus/quests/QuestsWindow.h"
#include "game/cards/menus/settings/PlayerProfileForm.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/collection/PlayerPrefab.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/BattlePassTierVis.h"
#include "game/cards/store/ChestInfo.h"
#include "game/cards/store/chests/ChestContainer.h"
#include "game/cards/store/chests/ChestSaveContainer.h"
#include "game/cards/store/chests/Chests.h"
#include "game/cards/store/sales/DailySale.h"
#include "game/cards/store/sales/OfferCarousel.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/audio/AudioManager.h"

namespace {

// What is shown and what is right, wherever the two differ.
std::map<std::string, std::string> faultsSeen;

void Expect(const std::string& what, const std::string& shown, const std::string& right) {
  if (shown != right) faultsSeen[what] = fmt::format("{}: the player sees \"{}\" for \"{}\"", what, shown, right);
}
void Expect(const std::string& what, bool shown, bool right) {
  Expect(what, std::string(shown ? "yes" : "no"), std::string(right ? "yes" : "no"));
}

void JudgeFaults(float passed) {
  constexpr float patience = 2.5f;  // seconds
  static std::map<std::string, float> lasting;
  std::erase_if(lasting, [](const auto& entry) { return !faultsSeen.contains(entry.first); });
  for (const auto& [what, words] : std::exchange(faultsSeen, {}))
    if ((lasting[what] += passed) > patience) throw std::runtime_error(words);
}

bool IsShown(const Ref<SceneObject>& part) { return part && part->Active(); }
std::string NameOfPicture(const Ref<Image>& image) { return image && image->picture ? image->picture->path : ""; }
std::string PictureOfCard(const PlayerInfoStatic& card) {
  return fmt::format("Sprites/Players/{}_{}", card.type, card.id);
}
std::string WordsOf(const Component& label) {
  const Text* text = label.Get<Text>();
  return text ? text->Words() : "";
}

// --- The bar above all pages

void LookAtBar(const UserData& player) {
  for (const auto* label : FindAll<FreemiumListener>())
    Expect("the coins", WordsOf(*label), CurrencyListener::Compact(player.FreemiumCurrency()));
  for (const auto* label : FindAll<PremiumListener>())
    Expect("the gems", WordsOf(*label), CurrencyListener::Compact(player.PremiumCurrency()));
  for (const auto* label : FindAll<TicketListener>())
    Expect("the tickets", WordsOf(*label), CurrencyListener::Compact(player.EventTickets()));
  for (const auto* label : FindAll<NicknameListener>())
    Expect("his name", WordsOf(*label).find(player.Nickname()) != std::string::npos, true);
  const AvatarCosmetic* face = CosmeticResources::GetAvatar(player.CurrentAvatar());
  for (const auto* picture : FindAll<AvatarListener>())
    if (face) Expect("his face", NameOfPicture(picture->avatar), face->avatarSprite);
}

// --- The home page

void LookAtTrucks() {
  for (const HomeLineUp* street : FindAll<HomeLineUp>())
    for (const HomeLineUp::Place& place : street->places) {
      const CardList* cards = Lookup(Inventory::Instance()->roster(), place.kind);
      if (cards && !cards->empty() && cards->front())
        Expect("the truck in front", NameOfPicture(place.truck), PictureOfCard(*cards->front()));
    }
}

void LookAtOffers() {
  const DailySale* shop = DailySale::Instance.Get();
  if (!shop || !Find<OfferCarousel>()) return;
  std::set<std::string> shown, open;
  for (const auto* offer : FindAll<SaleOfferCarouselItem>()) shown.insert(NameOfPicture(offer->saleGraphic));
  for (const Sale& sale : shop->GetOfferedSales())
    if (sale->HasRemainingPurchases() && !sale->IsOver())
      open.insert(fmt::format("salebanners/SaleBanner_{}_Icon", sale->item.saleGraphic));
  Expect("the offers at home", fmt::format("{}", fmt::join(shown, " ")), fmt::format("{}", fmt::join(open, " ")));
}

void LookAtChests() {
  const ChestContainer* places = ChestContainer::IfAvailable();
  ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  if (!places || !places->Active() || !chests || Remote().AutoOpenChests) return;
  for (int i = 0; i < int(places->slots.size()); ++i) {
    const ChestSlotInfo* chest = chests->Slot(i);
    const ChestSlotPrefab* view = places->Shown(i);
    const std::string place = fmt::format("the chest in place {}", i + 1);
    Expect(place, view ? NameOfPicture(view->normalChestImage) : "",
           chest ? Chests::GetChestSprite(ChestType(chest->chestId)) : "");
    if (view && chest)
      Expect("whether it opens", view->State() == ChestSlotPrefab::ChestSlotState::ReadyToOpen, chest->readyToOpen);
  }
}

void LookAtSigns(const UserData& player) {
  for (const ArenaRoadDisplay* road : FindAll<ArenaRoadDisplay>()) {
    Expect("the trophies on the road",
           road->trophyCount->Words().find(Format("{0:N0}", player.TotalTrophies())) != std::string::npos, true);
    Expect("whether the road has something for him", IsShown(road->unclaimedCountContainer),
           ArenaRoad::ArenaRoadData().UnclaimedRewardsCount() > 0);
  }
  const PlayerPrefsHandler& plays = *PlayerPrefsHandler::Instance();
  for (const CoopModeButton* together : FindAll<CoopModeButton>())
    Expect("the plays together", together->coopModeCount->Words(),
           fmt::format("{}/{}", plays.CoopModeCount(), plays.MaxCoopMode()));
  const bool paid = std::ranges::any_of(QuestManager::questTracker.activeQuests,
                                        [](const ActiveQuest& quest) { return quest.complete && !quest.redeemed; });
  for (const NotifiableBase* sign : FindAll<NotifiableBase>())
    if (paid && sign->GetNotifyOption() == NotifyOption::Quests)
      Expect("the dot of the quests", sign->IsNotified(), true);
}

// --- Windows and other pages

void LookAtCards() {
  for (const PlayerPrefab* tile : FindAll<PlayerPrefab>()) {
    const PlayerInfoStatic* card = tile->playerInfo;
    if (!card || !tile->isInitialized || tile->eventRoster || tile->keepLook) continue;
    Expect("the truck of " + card->name, NameOfPicture(tile->playerImage), PictureOfCard(*card));
    if (tile->overallText)
      Expect("the pull of " + card->name, tile->overallText->Words(), std::to_string(card->CurrentOverall()));
    if (tile->inInventory) Expect("whether he drives " + card->name, IsShown(tile->selectedImage), card->IsSelected());
  }
}

void LookAtPass(const UserData& player) {
  const BattlePassController* pass = Find<BattlePassController>();
  if (!pass) return;
  const int tierOfPlayer = std::min(player.BattlePassTier(), BattlePassController::BattlePassTierCount());
  Expect("the tier of the pass", pass->presentTier->tierNumberText->Words(), std::to_string(tierOfPlayer));
  Expect("whether the pass is his", IsShown(pass->passUnlockedContainer), player.IsBattlePassUnlocked());
  for (const BattlePassTierVis* tier : FindAll<BattlePassTierVis>())
    Expect("the tier for sale", IsShown(tier->unlockTierContainer),
           tier->tierIcon->tierNumberText->Words() == std::to_string(player.BattlePassTier() + 1));
}

void LookAtQuests() {
  for (const QuestDisplayPrefab* row : FindAll<QuestDisplayPrefab>()) {
    const ActiveQuest quest = QuestManager::GetActiveQuest(row->quest.questID);
    if (!quest.trackingID) continue;
    Expect("how far he is with " + quest.GetDescription(),
           fmt::format("{} {}", row->quest.questProgress, row->quest.redeemed),
           fmt::format("{} {}", quest.questProgress, quest.redeemed));
  }
}

void LookAtSettings() {
  const PlayerProfileForm* form = Find<PlayerProfileForm>();
  const AudioManager* audio = AudioManager::instance.Get();
  if (!form || !audio || !IsShown(form->audioSettings)) return;
  Expect("whether there is music", IsShown(form->musicToggleOn), !audio->MuteMusic());
  Expect("whether there are effects", IsShown(form->sfxToggleOn), !audio->MuteSFX());
}

// --- A match

void LookAtMatch(const MatchScreen& screen) {
  const GameController& game = *GameController::Instance;
  const StreetMatch& match = *screen.Match();
  const size_t me = GameController::IsPlayerHost() ? 0 : 1;
  const bool lent = game.matchType == MatchType::SpecialEvent;
  for (size_t i = 0; i < screen.hand.size(); ++i) {
    const MatchCard& card = *screen.hand[i]->card;
    const StreetMatch::Truck& truck = match.Trucks(int(me))[i];
    if (!card.Card()) continue;
    if (!lent)
      Expect("what his trucks draw", std::to_string(truck.pull - match.TasteOf(truck.kind)),
             std::to_string(card.Card()->CurrentOverall()));
    if (truck.sent) Expect("whether a truck has gone", screen.hand[i]->Sent(), true);
  }
  const bool together = match.GetKind() == StreetMatch::Kind::Together;
  const int settled = match.Now() - (screen.CanSend() || screen.Over() ? 0 : 1);  // the last one still counts up
  const int round = match.Now() / StreetMatch::size * StreetMatch::size;
  for (int i = round; i < settled; ++i) {
    const StreetTile& tile = *screen.tiles[size_t(i - round)];
    for (const size_t side : {me, 1 - me}) {
      const int sent = match.Streets()[size_t(i)].picks[side];
      const PlayerInfoStatic* card = sent < 0 ? nullptr : match.Trucks(int(side))[size_t(sent)].card;
      if (card)
        Expect(side == me ? "his truck in a street" : "the other truck in a street",
               NameOfPicture((side == me ? tile.mine : tile.theirs).truck), PictureOfCard(*card));
    }
    if (together) continue;
    const int winner = match.Streets()[size_t(i)].winner;
    const char* look = winner < 0 ? "Nobody" : "Theirs";
    if (winner == int(me)) look = "Mine";
    Expect("whose street it is", tile.face->colour.value == tile.looks.at(look).colour.value, true);
  }
  const bool band = std::ranges::any_of(screen.music->instruments, [](const auto& one) {
    return one->volume > 0.02f && one->Playing() && !one->Silent();
  });
  const AudioManager* audio = AudioManager::instance.Get();
  Expect("whether the band plays", band, !screen.Over() && !(audio && audio->MuteMusic()));
}

const PlayWatch cardWatch([](float seconds) {
  constexpr float often = 0.25f;  // seconds between two looks
  static float passed = 0;
  passed += std::min(seconds, Time::longestFrame);
  if (passed < often || !UserData::FinishedLoading() || !Inventory::FinishedLoading()) return;
  if (StandardUIController::IfAvailable() && Scene::Named("StandardMenu")) {
    const UserData& player = *UserData::Instance;
    LookAtBar(player);
    LookAtTrucks();
    LookAtOffers();
    LookAtChests();
    LookAtSigns(player);
    LookAtCards();
    LookAtPass(player);
    LookAtQuests();
    LookAtSettings();
  }
  const MatchScreen* screen = Find<MatchScreen>();
  if (screen && screen->Match() && GameController::Instance) LookAtMatch(*screen);
  JudgeFaults(std::exchange(passed, 0.f));
});

}  // namespace
