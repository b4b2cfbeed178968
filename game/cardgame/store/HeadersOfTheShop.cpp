// What the shop promises to others and does not keep yet.
#include "game/cardgame/record/MiniChestWindow.h"
#include "game/cardgame/store/ChurnManager.h"
#include "game/cardgame/store/popups/CollectRewardsParticles.h"
#include "game/cardgame/store/popups/CommunityPopup.h"
#include "game/cardgame/store/popups/CoopPopup.h"
#include "game/cardgame/store/popups/CustomPopupDataHandler.h"
#include "game/cardgame/store/popups/TrophyResetPopup.h"
#include "game/cardgame/store/purchases/ShopListenerLocal.h"
#include "game/cardgame/store/sales/DailySale.h"
#include "game/cardgame/store/sales/OfferCarousel.h"
#include "game/cardgame/store/sales/SalePopup.h"
#include "game/cardgame/store/shop/DailyDeals.h"
#include "game/cardgame/store/shop/PurchaseChestButton.h"
#include "game/cardgame/store/shop/PurchaseCoinsButton.h"
#include "game/cardgame/store/shop/PurchaseSaleButton.h"
#include "game/cardgame/store/shop/ShopController.h"
#include "game/cardgame/store/shop/VipSection.h"
#include "game/ui/scrolling/KxScrollSnapBehaviour.h"
#include "game/ui/scrolling/LayoutHelpers.h"

// Each type is passed to REGISTER once. CurrentSale, VipSectionHelper, CustomPopupInfo and
// CustomPopupDataHandler have methods below but no entry in this list.
REGISTER(DailySale)
REGISTER(SalePopup)
REGISTER(MultiSalePopup)
REGISTER(OfferCarousel)
REGISTER(OfferCarouselItemBase)
REGISTER(BattlePassCarouselItem)
REGISTER(SaleOfferCarouselItem)
REGISTER(CinemaOfferCarouselItem)
REGISTER(PurchaseButton)
REGISTER(PurchaseSaleButton)
REGISTER(PurchaseCoinsButton)
REGISTER(PurchaseChestButton)
REGISTER(ShopSection)
REGISTER(ShopController)
REGISTER(DailyDeals)
REGISTER(ChurnManager)
REGISTER(CollectRewardsParticles)
REGISTER(DisableThisObject)
REGISTER(CommunityPopup)
REGISTER(CoopPopup)
REGISTER(TrophyResetPopup)

bool CurrentSale::HasRemainingPurchases() const {
  // Empty braces for a bool mean false, here and in the bool methods below, so a sale reports no
  // purchases left whatever its fields hold.
  NotBuilt("CurrentSale::HasRemainingPurchases");
  return {};
}
// The two constructors part ways at the third parameter, a bool or an IAPItem, and share one
// label. Neither copies an argument into a member, so the fields keep whatever their own
// declarations give them.
CurrentSale::CurrentSale(int64_t, int, bool, bool, int, int) { NotBuilt("CurrentSale::CurrentSale"); }
CurrentSale::CurrentSale(int64_t, int, const IAPItem&, bool, int) { NotBuilt("CurrentSale::CurrentSale"); }
// The pair is 0 and 0, so a caller computing a fraction from it must guard against dividing by 0.
std::pair<int, int> CurrentSale::PurchaseProgress() const {
  NotBuilt("CurrentSale::PurchaseProgress");
  return {};
}
// Ends in 0, which callers cannot tell apart from a sale that has just run out.
int64_t CurrentSale::GetRemainingTime() const {
  NotBuilt("CurrentSale::GetRemainingTime");
  return {};
}
// Does not format the result of GetRemainingTime; the text is empty, not a written zero.
std::string CurrentSale::GetRemainingTimeString() const {
  NotBuilt("CurrentSale::GetRemainingTimeString");
  return {};
}
// Returns a default-built Sale by value. The type has no separate "none" here, so a caller must
// judge by the fields of the Sale it gets.
Sale DailySale::GetMostRecentSale() const {
  NotBuilt("DailySale::GetMostRecentSale");
  return {};
}
// An empty vector by value: loops over it do nothing, but front() or an index would be invalid.
std::vector<Sale> DailySale::GetOfferedSales() const {
  NotBuilt("DailySale::GetOfferedSales");
  return {};
}
std::vector<Sale> DailySale::FindGroupedSales(const Sale&) const {
  NotBuilt("DailySale::FindGroupedSales");
  return {};
}
// Answers false for any sale, so a caller using this as a check against duplicates goes on to add.
bool DailySale::SaleAlreadyActive(const Sale&) const {
  NotBuilt("DailySale::SaleAlreadyActive");
  return {};
}
// Returns a default-built Sale and does not pass it to AddSale, so the active sales stay as they
// are.
Sale DailySale::OfferSale() {
  NotBuilt("DailySale::OfferSale");
  return {};
}
void DailySale::AddSale(const Sale&) { NotBuilt("DailySale::AddSale"); }
// The pointer is not dereferenced, so null is accepted here.
void DailySale::SaleFinished(SceneObject*) { NotBuilt("DailySale::SaleFinished"); }
void DailySale::SetCurrentSaleFromProductID(const std::string&, bool) {
  NotBuilt("DailySale::SetCurrentSaleFromProductID");
}
void DailySale::ForceSaleUpdate() { NotBuilt("DailySale::ForceSaleUpdate"); }
void DailySale::ClearActiveSales() { NotBuilt("DailySale::ClearActiveSales"); }
void DailySale::ShowDailySale() { NotBuilt("DailySale::ShowDailySale"); }
void DailySale::HideDailySale() { NotBuilt("DailySale::HideDailySale"); }
// An empty string is not a JSON document, so a caller must test for it before parsing.
std::string DailySale::GetSaleCatalogAsJson() {
  NotBuilt("DailySale::GetSaleCatalogAsJson");
  return {};
}
// The text is not parsed, so malformed JSON causes no parse error at this point.
void DailySale::LoadSalesFromJson(const std::string&) { NotBuilt("DailySale::LoadSalesFromJson"); }
void DailySale::SaveSalesFromJson(const std::string&, int) { NotBuilt("DailySale::SaveSalesFromJson"); }
void DailySale::OnCreate() { NotBuilt("DailySale::OnCreate"); }
// The two actions come in by value and are neither run nor stored, so callers must not wait for
// one of them to fire.
void SalePopup::Show(const Sale&, Action<>, Action<>, const std::string&) { NotBuilt("SalePopup::Show"); }
bool SalePopup::SetExtraFeatureGraphic(const Sale&) {
  NotBuilt("SalePopup::SetExtraFeatureGraphic");
  return {};
}
// Does not keep the action. Purchase, further down, does not run one either.
void SalePopup::SetPurchaseCallback(Action<>) { NotBuilt("SalePopup::SetPurchaseCallback"); }
void SalePopup::SetCancelCallback(Action<>) { NotBuilt("SalePopup::SetCancelCallback"); }
void SalePopup::Purchase() { NotBuilt("SalePopup::Purchase"); }
void SalePopup::Cancel() { NotBuilt("SalePopup::Cancel"); }
// Takes the whole list by reference and keeps no hold on it, so the caller may free the vector
// after the call.
void MultiSalePopup::Show(const std::vector<Sale>&, bool, const std::string&) { NotBuilt("MultiSalePopup::Show"); }
bool MultiSalePopup::SetSaleBanner(const std::string&, bool) {
  NotBuilt("MultiSalePopup::SetSaleBanner");
  return {};
}
void MultiSalePopup::ClearContent() { NotBuilt("MultiSalePopup::ClearContent"); }
// The pair is false with a default-built Sale. Callers should test the first part before they use
// the second.
std::pair<bool, Sale> MultiSalePopup::DidPurchaseRequisite(const PurchaseSaleButton*) const {
  NotBuilt("MultiSalePopup::DidPurchaseRequisite");
  return {};
}
// Does not consult DidPurchaseRequisite, and the button pointer is not followed.
void MultiSalePopup::OnMultiSaleClick(PurchaseSaleButton*) { NotBuilt("MultiSalePopup::OnMultiSaleClick"); }
void MultiSalePopup::FinishClose() { NotBuilt("MultiSalePopup::FinishClose"); }
void BattlePassCarouselItem::ShowInCarousel(bool) { NotBuilt("BattlePassCarouselItem::ShowInCarousel"); }
void BattlePassCarouselItem::OnClick() { NotBuilt("BattlePassCarouselItem::OnClick"); }
void BattlePassCarouselItem::OnCreate() { NotBuilt("BattlePassCarouselItem::OnCreate"); }
void BattlePassCarouselItem::OnUpdate() { NotBuilt("BattlePassCarouselItem::OnUpdate"); }
// Does not go on to SetSaleInfo, whose bool answer a caller gets only by calling that method
// itself.
void SaleOfferCarouselItem::Initialize(const Sale&) { NotBuilt("SaleOfferCarouselItem::Initialize"); }
bool SaleOfferCarouselItem::SetSaleInfo(const Sale&) {
  NotBuilt("SaleOfferCarouselItem::SetSaleInfo");
  return {};
}
void SaleOfferCarouselItem::OnClick() { NotBuilt("SaleOfferCarouselItem::OnClick"); }
void SaleOfferCarouselItem::OnUpdate() { NotBuilt("SaleOfferCarouselItem::OnUpdate"); }
void CinemaOfferCarouselItem::ShowInCarousel(bool) { NotBuilt("CinemaOfferCarouselItem::ShowInCarousel"); }
void CinemaOfferCarouselItem::OnClick() { NotBuilt("CinemaOfferCarouselItem::OnClick"); }
void CinemaOfferCarouselItem::OnCreate() { NotBuilt("CinemaOfferCarouselItem::OnCreate"); }
// The raw pointer is not stored, so ownership stays with the caller and the carousel gains no
// item.
void OfferCarousel::AddOffer(OfferCarouselItemBase*, bool) { NotBuilt("OfferCarousel::AddOffer"); }
// Does not call AddSaleOffer for the entries of the list; the two work separately.
void OfferCarousel::DisplaySaleOffers(const std::vector<Sale>&) { NotBuilt("OfferCarousel::DisplaySaleOffers"); }
void OfferCarousel::AddSaleOffer(const Sale&) { NotBuilt("OfferCarousel::AddSaleOffer"); }
// Leaves the children in their present order.
void OfferCarousel::SortChildrenByPriority() { NotBuilt("OfferCarousel::SortChildrenByPriority"); }
void PurchaseButton::SetInfo() { NotBuilt("PurchaseButton::SetInfo"); }
void PurchaseButton::UpdateText() { NotBuilt("PurchaseButton::UpdateText"); }
// Answers false for any argument, so code that waits for complete information keeps waiting.
bool PurchaseButton::HasAllInfo(int) const {
  NotBuilt("PurchaseButton::HasAllInfo");
  return {};
}
void PurchaseButton::SetInteractable(bool) { NotBuilt("PurchaseButton::SetInteractable"); }
void PurchaseButton::EnableAds(bool) { NotBuilt("PurchaseButton::EnableAds"); }
// Neither the deal nor the number is read, so there is no index range to respect at this point.
void PurchaseButton::OverrideButtonType(const DailyPlayerDynamic&, int) {
  NotBuilt("PurchaseButton::OverrideButtonType");
}
void PurchaseButton::ShopItemClickEvent() { NotBuilt("PurchaseButton::ShopItemClickEvent"); }
void PurchaseSaleButton::SetSale(const Sale&, bool, const std::string&) { NotBuilt("PurchaseSaleButton::SetSale"); }
// PurchaseButton has a method of the same name. This one does not call it, and its label names
// PurchaseSaleButton, which tells the two apart.
void PurchaseSaleButton::SetInfo() { NotBuilt("PurchaseSaleButton::SetInfo"); }
void PurchaseSaleButton::InspectChestContents() { NotBuilt("PurchaseSaleButton::InspectChestContents"); }
void PurchaseSaleButton::InspectMultiSale() { NotBuilt("PurchaseSaleButton::InspectMultiSale"); }
void ShopSection::DisableSection() { NotBuilt("ShopSection::DisableSection"); }
// The scroll position stays where it is for any section, and ScrollToTop is not used as a
// fallback.
void ShopController::ScrollToSection(ShopSectionType, bool) { NotBuilt("ShopController::ScrollToSection"); }
void ShopController::ScrollToTop() { NotBuilt("ShopController::ScrollToTop"); }
void ShopController::ResetLayout(SceneObject*) { NotBuilt("ShopController::ResetLayout"); }
void ShopController::SetInfos() { NotBuilt("ShopController::SetInfos"); }
void DailyDeals::PurchaseGems() { NotBuilt("DailyDeals::PurchaseGems"); }
void DailyDeals::PurchaseCoins() { NotBuilt("DailyDeals::PurchaseCoins"); }
// The pointer is not followed, so null behaves like a real player. Nothing is charged, as
// UserData::Pay is not called.
void DailyDeals::PurchasePlayer(const PlayerInfoStatic*) { NotBuilt("DailyDeals::PurchasePlayer"); }
void DailyDeals::PurchaseChest(const ChestInfo*) { NotBuilt("DailyDeals::PurchaseChest"); }
void DailyDeals::RefreshDeals(bool) { NotBuilt("DailyDeals::RefreshDeals"); }
// The slot number is not checked or used, so an out-of-range value has no effect here.
void DailyDeals::ReplaceDailyDeal(int, const DailyPlayerDynamic&) { NotBuilt("DailyDeals::ReplaceDailyDeal"); }
void DailyDeals::UnlockDailyDealSlots() { NotBuilt("DailyDeals::UnlockDailyDealSlots"); }
void DailyDeals::CheckNotifyFree() { NotBuilt("DailyDeals::CheckNotifyFree"); }
// The list is empty, and DailyDealCatalogString does not build its text from it.
std::vector<DailyPlayerDynamic> DailyDeals::GetActiveDailyDeals() const {
  NotBuilt("DailyDeals::GetActiveDailyDeals");
  return {};
}
std::string DailyDeals::DailyDealCatalogString() const {
  NotBuilt("DailyDeals::DailyDealCatalogString");
  return {};
}
void DailyDeals::OnCreate() { NotBuilt("DailyDeals::OnCreate"); }
// The local static is built the first time control reaches it, and each later call returns the
// same object. Its address therefore stays valid until the program's static objects are destroyed,
// while NotBuilt is called each time.
VipSectionHelper& VipSectionHelper::Instance() {
  NotBuilt("VipSectionHelper::Instance");
  static VipSectionHelper none;
  return none;
}
// An optional without a value, so callers must test it before reading a VipInfo.
std::optional<VipInfo> VipSectionHelper::LoadVipInfo() const {
  NotBuilt("VipSectionHelper::LoadVipInfo");
  return {};
}
void VipSectionHelper::Reset() { NotBuilt("VipSectionHelper::Reset"); }
void ChurnManager::Preload() { NotBuilt("ChurnManager::Preload"); }
void ChurnManager::Init() { NotBuilt("ChurnManager::Init"); }
// False agrees with the header's rule that no rule is active until the record has loaded. The two
// daily deal queries below end in false by themselves and do not ask this one.
bool ChurnManager::IsActive() {
  NotBuilt("ChurnManager::IsActive");
  return {};
}
bool ChurnManager::DailyDealActive() {
  NotBuilt("ChurnManager::DailyDealActive");
  return {};
}
bool ChurnManager::DailyDealPayerActive() {
  NotBuilt("ChurnManager::DailyDealPayerActive");
  return {};
}
// Answers false for any chest origin and rarity, so no caller is told to replace a card with an
// unowned one.
bool ChurnManager::GrantUnownedCard(ChestOrigin, const std::string&) {
  NotBuilt("ChurnManager::GrantUnownedCard");
  return {};
}
// The leading :: names the enum outside the class. The class holds an alias of the same name for
// it, so both spellings are one type.
void ChurnManager::CheckChurnEndCases(::ChurnEndCase) { NotBuilt("ChurnManager::CheckChurnEndCases"); }
// Keeps no queue: the number is not stored, and neither OnCreate nor OnEnable below has anything
// to pick up from it.
void CollectRewardsParticles::EnqueueRewardParticle(int) { NotBuilt("CollectRewardsParticles::EnqueueRewardParticle"); }
void CollectRewardsParticles::OnCreate() { NotBuilt("CollectRewardsParticles::OnCreate"); }
void CollectRewardsParticles::OnEnable() { NotBuilt("CollectRewardsParticles::OnEnable"); }
// The four claimed queries end in false whatever was passed to the setters next to them, so
// callers cannot use a set followed by a get as a check.
bool CommunityPopup::DiscordCurrencyClaimed() {
  NotBuilt("CommunityPopup::DiscordCurrencyClaimed");
  return {};
}
void CommunityPopup::SetDiscordCurrencyClaimed(bool) { NotBuilt("CommunityPopup::SetDiscordCurrencyClaimed"); }
bool CommunityPopup::RedditCurrencyClaimed() {
  NotBuilt("CommunityPopup::RedditCurrencyClaimed");
  return {};
}
void CommunityPopup::SetRedditCurrencyClaimed(bool) { NotBuilt("CommunityPopup::SetRedditCurrencyClaimed"); }
bool CommunityPopup::WhatsappCurrencyClaimed() {
  NotBuilt("CommunityPopup::WhatsappCurrencyClaimed");
  return {};
}
void CommunityPopup::SetWhatsappCurrencyClaimed(bool) { NotBuilt("CommunityPopup::SetWhatsappCurrencyClaimed"); }
bool CommunityPopup::TiktokCurrencyClaimed() {
  NotBuilt("CommunityPopup::TiktokCurrencyClaimed");
  return {};
}
void CommunityPopup::SetTiktokCurrencyClaimed(bool) { NotBuilt("CommunityPopup::SetTiktokCurrencyClaimed"); }
// Answers false without combining the four claimed queries above.
bool CommunityPopup::ShouldEnableNotification() {
  NotBuilt("CommunityPopup::ShouldEnableNotification");
  return {};
}
// The four claim methods neither add gems nor mark the grant as claimed through the setters above.
void CommunityPopup::ClaimDiscordGems() { NotBuilt("CommunityPopup::ClaimDiscordGems"); }
void CommunityPopup::ClaimRedditGems() { NotBuilt("CommunityPopup::ClaimRedditGems"); }
void CommunityPopup::ClaimWhatsappGems() { NotBuilt("CommunityPopup::ClaimWhatsappGems"); }
void CommunityPopup::ClaimTiktokGems() { NotBuilt("CommunityPopup::ClaimTiktokGems"); }
// Opens no page, and does not lead to the matching claim method.
void CommunityPopup::GoToDiscord() { NotBuilt("CommunityPopup::GoToDiscord"); }
void CommunityPopup::GoToReddit() { NotBuilt("CommunityPopup::GoToReddit"); }
void CommunityPopup::GoToWhatsapp() { NotBuilt("CommunityPopup::GoToWhatsapp"); }
void CommunityPopup::GoToTiktok() { NotBuilt("CommunityPopup::GoToTiktok"); }
// The button pointer is not stored, so the popup holds no reference that could outlive the button.
void CoopPopup::Init(CoopModeButton*, int) { NotBuilt("CoopPopup::Init"); }
// Does not go through UserData::Pay, so the gem balance is unchanged.
void CoopPopup::SpendGem() { NotBuilt("CoopPopup::SpendGem"); }
void CoopPopup::AdReward() { NotBuilt("CoopPopup::AdReward"); }
void CoopPopup::GetVexelPass() { NotBuilt("CoopPopup::GetVexelPass"); }
// Answers false without reading the popup's own fields.
bool CustomPopupInfo::IsActive() const {
  NotBuilt("CustomPopupInfo::IsActive");
  return {};
}
// Works as VipSectionHelper::Instance does: one local static, built on first use and shared by
// later calls, so changes made through the reference are seen by every holder of it.
CustomPopupDataHandler& CustomPopupDataHandler::Instance() {
  NotBuilt("CustomPopupDataHandler::Instance");
  static CustomPopupDataHandler none;
  return none;
}
// Returns a default-built CustomPopupInfo, for which IsActive answers false. Callers can use that
// test before showing anything.
CustomPopupInfo CustomPopupDataHandler::GetPopupToShow() const {
  NotBuilt("CustomPopupDataHandler::GetPopupToShow");
  return {};
}
// The season information is passed by reference and not kept, so it need not outlive the call.
void TrophyResetPopup::Init(const NewSeasonInfo&) { NotBuilt("TrophyResetPopup::Init"); }
