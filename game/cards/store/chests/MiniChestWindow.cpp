#include "game/cards/store/chests/MiniChestWindow.h"

#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/shared/core/text/Say.h"

REGISTER(MiniChestWindow)

namespace {

void ShowAmount(const Ref<SceneObject>& container, const Ref<Text>& text, const char* sign, int min, int max) {
  ShowPart(container, max > 0);
  SetText(text, min == max ? fmt::format("{} {}", sign, min) : fmt::format("{} {} - {}", sign, min, max));
}

void ShowCards(const Ref<SceneObject>& container, const Ref<Text>& text, const char* rarity, int count) {
  ShowPart(container, count > 0);
  SetText(text, fmt::format("{} x{}", RarityIcon(rarity), count));
}

}  // namespace

void MiniChestWindow::AddLine(const std::string& text) {
  if (!grantCardsText || !grantCardsContainer) return;
  grantCardsContainer->SetActive(true);
  Text* line = Copy(grantCardsText.Get(), grantCardsText->object->Parent());
  line->SetWords(text);
  line->object->SetActive(true);
}

void MiniChestWindow::SetInfo(const ChestInfo& chest, bool showGrantNames) {
  int common = chest.guaranteedCardsCommon + chest.newCardsCommon;
  int rare = chest.guaranteedCardsRare + chest.newCardsRare;
  int epic = chest.guaranteedCardsEpic + chest.newCardsEpic;
  int legendary = chest.guaranteedCardsLegendary + chest.newCardsLegendary;
  const Inventory* cards = showGrantNames ? Inventory::IfAvailable() : nullptr;
  ShowPart(grantCardsContainer, false);
  ShowPart(grantCardsText, false);

  // Specific cards are listed by name, and not counted with the rest.
  const std::vector<int>&ids = chest.specialCardGrantId, &quantities = chest.specialCardGrantQuantity;
  for (size_t i = 0; cards && i < std::min(ids.size(), quantities.size()); ++i) {
    const PlayerInfoStatic* card = ids[i] >= 0 && quantities[i] > 0 ? cards->GetPlayerInfoStatic(ids[i]) : nullptr;
    if (!card) continue;
    const std::map<std::string, int*> counts = {{"Rare", &rare}, {"Epic", &epic}, {"Legendary", &legendary}};
    *LookupOr(counts, card->rarity, &common) -= quantities[i];
    AddLine(fmt::format("{} x{} {}", card->RarityIconString(), quantities[i], card->Name()));
  }
  for (size_t i = 0; cards && i < chest.allowedCards.size(); ++i)
    if (const PlayerInfoStatic* card = cards->GetPlayerInfoStatic(chest.allowedCards[i]))
      AddLine(fmt::format("{} x1 {}{}", card->RarityIconString(), card->Name(),
                          i + 1 < chest.allowedCards.size() ? " " + Say("or") : ""));
  for (const int id : Chests::CurrentEmotes(chest))
    if (const EmoteCosmetic* emote = id > 0 ? CosmeticResources::GetEmote(id) : nullptr) AddLine(emote->NameWithKind());
  for (const int id : Chests::CurrentAvatars(chest))
    if (const AvatarCosmetic* avatar = id > 0 ? CosmeticResources::GetAvatar(id) : nullptr)
      AddLine(avatar->NameWithKind());

  ShowAmount(coinContainer, coinCount, "<sprite=1>", chest.goldMin, chest.goldMax);
  ShowAmount(gemContainer, gemCount, "<sprite=0>", chest.gemMin, chest.MaxGems());
  ShowAmount(ticketsContainer, ticketCount, "<sprite=12>", chest.eventTickets, chest.eventTickets);

  const bool mayHaveExtra = chest.extraCardChanceLegendary > 0;
  legendary = std::max(legendary, 0);
  ShowCards(commonCardsContainer, commonCardsText, "Common", common);
  ShowCards(rareCardsContainer, rareCardsText, "Rare", rare);
  ShowCards(epicCardsContainer, epicCardsText, "Epic", epic);
  ShowCards(legendaryCardsContainer, legendaryCardsText, "Legendary", legendary);
  if (mayHaveExtra) {
    ShowPart(legendaryCardsContainer, true);
    SetText(legendaryCardsText, fmt::format("{} x{}-{}", RarityIcon("Legendary"), legendary, legendary + 1));
  }
  ShowPart(normalCardsContainer, common > 0 || rare > 0 || epic > 0 || legendary > 0 || mayHaveExtra);
}
