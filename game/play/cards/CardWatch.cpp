#include "game/play/cards/CardWatch.h"

#include "engine/base/Format.h"
#include "engine/platform/Window.h"
#include "engine/sound/SoundSource.h"
#include "game/cards/arenas/ArenaScreen.h"
#include "game/cards/arenas/CanvasFindingOpponent.h"
#include "game/cards/arenas/CoopModeButton.h"
#include "game/cards/arenas/GameModeBoosts.h"
#include "game/cards/arenas/UpgradeListener.h"
#include "game/cards/arenas/road/ArenaRoad.h"
#include "game/cards/arenas/road/ArenaRoadDisplay.h"
#include "game/cards/collection/NewCardListener.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/collection/lineup/StaticRosterDisplay.h"
#include "game/cards/guides/HighlightOverlay.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/guides/MenuTutorialMessage.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/AvatarWindow.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/ProfileListeners.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/home/HomeLineUp.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/chests/ChestContainer.h"
#include "game/cards/store/chests/FreeChestTimer.h"
#include "game/cards/store/chests/GoalChest.h"
#include "game/cards/store/sales/DailySale.h"
#include "game/cards/store/sales/OfferCarousel.h"
#include "game/cards/windows/lists/ScrollRectElementCull.h"
#include "game/play/shared/PlayEyes.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/audio/AudioManager.h"

namespace CardWatch {

void ExpectWithin(const std::string& what, const Ref<Text>& text, const std::string& words, float patience) {
  if (!text) return;
  const std::string shown = text->Words();
  const auto isDigit = [&](size_t place) { return place < shown.size() && shown[place] >= '0' && shown[place] <= '9'; };
  const auto splitsNumber = [&](size_t place) { return place > 0 && isDigit(place - 1) && isDigit(place); };
  size_t matchStart = shown.find(words);
  while (matchStart != std::string::npos && (splitsNumber(matchStart) || splitsNumber(matchStart + words.size())))
    matchStart = shown.find(words, matchStart + 1);
  if (matchStart == std::string::npos) Expect(what, shown, words, patience);  // reports a fault, since the two differ
}

void ExpectTrucks(const std::string& what, const StaticRosterDisplay& shown, const std::vector<int>& cards) {
  for (size_t i = 0; i < std::min(cards.size(), shown.staticPlayerCards.size()); ++i)
    if (const PlayerInfoStatic* card = Inventory::Instance()->GetPlayerInfoStatic(cards[i]))
      Expect(what, NameOfPicture(shown.staticPlayerCards[i].playerImage), shown.isMini ? card->Icon() : card->Picture(),
             atOnce);
}

std::string NameOfPicture(const Ref<Image>& image) { return image && image->picture ? image->picture->path : ""; }
std::string PictureOfAvatar(int avatar) {
  const AvatarCosmetic* face = CosmeticResources::GetAvatar(avatar);
  return face ? face->avatarSprite : "";
}

namespace {

std::string WordsOf(const Component& label) {
  const Text* text = label.Get<Text>();
  return text ? text->Words() : "";
}

// --- The bar above all pages

void CheckBar(const UserData& player) {
  for (const auto* label : FindAll<FreemiumListener>())
    Expect("the coins", WordsOf(*label), CurrencyListener::Compact(player.FreemiumCurrency()));
  for (const auto* label : FindAll<PremiumListener>())
    Expect("the gems", WordsOf(*label), CurrencyListener::Compact(player.PremiumCurrency()));
  for (const auto* label : FindAll<TicketListener>())
    Expect("the tickets", WordsOf(*label), CurrencyListener::Compact(player.EventTickets()));
  for (const auto* label : FindAll<NicknameListener>())
    Expect("the player's name", WordsOf(*label).find(player.Nickname()) != std::string::npos, true);
  for (const auto* picture : FindAll<AvatarListener>())
    Expect("the player's face", NameOfPicture(picture->avatar), PictureOfAvatar(player.CurrentAvatar()));
}

// --- The home page

void CheckTrucks() {
  if (!HomeLineUp::IsVisible()) return;  // the trucks are only updated while the page is visible
  for (const HomeLineUp* lineUp : FindAll<HomeLineUp>())
    for (const HomeLineUp::Place& place : lineUp->places) {
      const CardList* cards = Lookup(Inventory::Instance()->roster(), place.kind);
      if (cards && !cards->empty() && cards->front())
        Expect("the truck in front", NameOfPicture(place.truck), cards->front()->Picture());
    }
}

void CheckOffers() {
  const DailySale* shop = DailySale::Instance.Get();
  if (!shop || !Find<OfferCarousel>()) return;
  std::set<std::string> shown, expected;
  for (const auto* offer : FindAll<SaleOfferCarouselItem>()) shown.insert(NameOfPicture(offer->saleGraphic));
  for (const Sale& sale : shop->GetOfferedSales())
    if (sale->HasRemainingPurchases() && !sale->IsOver())
      expected.insert(fmt::format("salebanners/SaleBanner_{}_Icon", sale->item.saleGraphic));
  Expect("the offers at home", fmt::format("{}", fmt::join(shown, " ")), fmt::format("{}", fmt::join(expected, " ")));
}

void CheckChests() {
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

void CheckHomePage(const UserData& player) {
  const PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  const ArenaInfo& arena = Arena::instance->GetArenaInfo(player.Arena());
  for (const ArenaRoadDisplay* road : FindAll<ArenaRoadDisplay>()) {
    Expect("the trophies on the road",
           road->trophyCount->Words().find(Format("{0:N0}", player.TotalTrophies())) != std::string::npos, true);
    Expect("whether the road has something for the player", IsShown(road->unclaimedCountContainer),
           ArenaRoad::ArenaRoadData().UnclaimedRewardsCount() > 0);
    ExpectWithin("the player's arena", road->arenaName, arena.Name());
    Expect("the picture of the player's arena", NameOfPicture(road->arenaPicture), "Sprites/Arenas/" + arena.image);
  }
  for (const NavBarPlayButton* play : FindAll<NavBarPlayButton>()) {
    const std::string& price = play->button->aside;
    const bool free = Arena::NextMatchIsGuided();
    Expect("what a match costs", price.find(fmt::format(" {}\n", arena.betAmount)) != std::string::npos, !free);
    Expect("what a win brings",
           price.find(fmt::format(" {}</style>", Arena::Prize(arena.betAmount))) != std::string::npos, !free);
    Expect("whether a match is too dear", price.starts_with("<color"),
           !free && player.FreemiumCurrency() < arena.betAmount);
  }
  for (const GameModeButton* mode : FindAll<GameModeButton>())
    if (mode->boostedVisuals)
      Expect("whether the next win is boosted", mode->boostedVisuals->ActiveSelf(),
             GameModeBoosts::GetGameModeBoosted(mode->isPVP ? BoostMode::PVP : BoostMode::Coop));
  for (const GoalChest* crowds : FindAll<GoalChest>())
    ExpectWithin("the streets for the Crowd Chest", crowds->progressText,
                 fmt::format("{}/{}", prefs.GoalTarget(), Chests::Instance()->GetGoalChestInfo().Target()));
  for (const FreeChestTimer* basket : FindAll<FreeChestTimer>())
    Expect("whether a free basket waits", basket->collectNotification->ActiveSelf(),
           FreeChestTimer::IsChestAvailable());
  for (const CoopModeButton* together : FindAll<CoopModeButton>())
    Expect("the co-op matches", together->coopModeCount->Words(),
           fmt::format("{}/{}", prefs.CoopModeCount(), prefs.MaxCoopMode()));
  const bool canCollect = std::ranges::any_of(QuestManager::questTracker.activeQuests, &QuestManager::CanBeCollected);
  for (const NotifiableBase* badge : FindAll<NotifiableBase>())
    if (badge->GetNotifyOption() == NotifyOption::QuestRedeemable)
      Expect("the dot of the quests", badge->IsNotified(), canCollect);
}

// A match fades the music out, and the menu starts it again.
void CheckMusic() {
  constexpr float fadeTime = 5;  // seconds
  const AudioManager* audio = AudioManager::instance.Get();
  if (!audio || Find<CanvasFindingOpponent>()) return;
  const bool isPlaying = std::ranges::any_of(FindAll<SoundSource>(), [&](const SoundSource* source) {
    return PlayEyes::CanHear(*source) && source->clip->path.starts_with("music/");
  });
  Expect("whether music plays in the menu", isPlaying, !audio->MuteMusic(), fadeTime);
}

// --- The cards page, and guides

// The badges on the tab of the cards page.
void CheckTabs() {
  const auto& cards = Inventory::Instance()->playerInfoStatic;
  for (const NewCardListener* tab : FindAll<NewCardListener>())
    if (tab->PageToggle->interactable)
      Expect("how many cards are new", tab->newCardnotificationObject->ActiveSelf() ? tab->newCardText->Words() : "0",
             std::to_string(std::ranges::count_if(cards, &PlayerInfoStatic::IsNew)));
  for (const UpgradeListener* tab : FindAll<UpgradeListener>())
    if (tab->PageToggle->interactable)
      Expect("whether cards can grow", tab->upgradenotificationObject->ActiveSelf(),
             std::ranges::any_of(cards, &PlayerInfoStatic::IsUpgradeable));
}

// Guides that have ended must leave nothing on the screen.
void CheckGuides() {
  if (MenuTutorialController::VisualTutorialRunning() || GameController::IsFirstChestGuided()) return;
  for (const GuideFinger* finger : FindAll<GuideFinger>())
    Expect("whether a finger still points somewhere", finger->Shown(), false);
  for (const StandardUI::HighlightOverlay* dark : FindAll<StandardUI::HighlightOverlay>())
    Expect("whether a guide still darkens the menu", dark->Lit(), false);
  for (const MenuTutorialMessage* speech : FindAll<MenuTutorialMessage>())
    Expect("whether a guide still speaks", IsShown(speech->windowRect), false);
}

void CheckCards() {
  for (const PlayerPrefab* tile : FindAll<PlayerPrefab>()) {
    const PlayerInfoStatic* card = tile->playerInfo;
    if (!card || !tile->isInitialized || tile->eventRoster || tile->keepLook) continue;
    Expect("the truck of " + card->name, NameOfPicture(tile->playerImage), card->Picture());
    if (tile->overallText)
      Expect("the pull of " + card->name, tile->overallText->Words(), std::to_string(card->CurrentOverall()));
    ExpectWithin("the level of " + card->name, tile->LevelText(), std::to_string(card->DisplayLevel()));
    if (!tile->inInventory) continue;
    const auto middle = PlayEyes::MiddleOf(Rect::Of(tile->object));
    const bool isInSight = middle && glm::all(glm::greaterThan(*middle, vec2(0))) &&
                           glm::all(glm::lessThan(*middle, vec2(Window::Size())));
    if (isInSight && tile->culler)
      Expect("whether " + card->name + ", who is in sight, can be seen", tile->culler->group->alpha > 0, true);
    Expect("whether the player drives " + card->name, tile->selectedImage->ActiveSelf(), card->IsSelected());
    Expect("whether " + card->name + " is locked", tile->lockedImage->ActiveSelf(), card->IsLocked());
    Expect("whether " + card->name + " is marked as new", tile->newCardBadge->ActiveSelf(), card->IsNew());
    if (!card->IsLocked() && !card->IsMaxLevel() && !tile->isStarterPlayer)
      Expect("the copies of " + card->name, tile->ProgressText()->Words(),
             fmt::format("{}/{}", card->CardCount(), card->GetUpgradeCardCost()));
  }
}

const PlayWatch cardWatch({.every = 0.25f, .patience = 2.5f}, [](float) {
  if (!UserData::FinishedLoading() || !Inventory::FinishedLoading()) return;
  if (StandardUIController::IfAvailable() && Scene::Named("StandardMenu")) {
    const UserData& player = *UserData::Instance;
    CheckBar(player);
    CheckTrucks();
    CheckOffers();
    CheckChests();
    CheckHomePage(player);
    CheckMusic();
    CheckCards();
    CheckTabs();
    CheckGuides();
    CheckWindows();
  }
  CheckMatches();
});

}  // namespace

}  // namespace CardWatch
