#include "game/shared/core/text/LocalizationManager.h"

#include <pugixml.hpp>

#include "engine/assets/Resources.h"
#include "engine/base/Format.h"
#include "engine/interface/TextLayout.h"
#include "engine/platform/Device.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/bundles/AssetManager.h"  // up: texts come in bundles
#include "services/Settings.h"

REGISTER(LocalizationManager)

namespace {

struct Table {
  XMLDatabase db;
  const char* key;  // of its file in a content bundle: "strings" for "strings-EN"
  std::string LocalizedLanguage::* file;
};

const Table tables[] = {
    {XMLDatabase::General, "strings", &LocalizedLanguage::localizedTextFile},
    {XMLDatabase::Data, "Data", &LocalizedLanguage::DataTextFile},
    {XMLDatabase::Notes, "Notes", &LocalizedLanguage::NotesTextFile},
    {XMLDatabase::PlayerInfoStatic, "PIS", &LocalizedLanguage::PISTextFile},
    {XMLDatabase::Quests, "Quests", &LocalizedLanguage::QuestTextFile},
    {XMLDatabase::SpecialEvents, "SpecialEvents", &LocalizedLanguage::SpecialEventsTextFile},
    {XMLDatabase::Tutorial, "Tut", &LocalizedLanguage::TutTextFile},
};
static_assert(std::size(tables) == CountUpTo<XMLDatabase::SpecialEvents>());

std::optional<std::string> BuiltIn(const std::string& path) {
  return path.empty() ? std::nullopt : Resources::Text(path);
}

}  // namespace

std::optional<std::string> LocalizedLanguage::Text(XMLDatabase db) const {
  if (const auto* newer = Lookup(fromBundle, db)) return *newer;
  for (const Table& table : tables)
    if (table.db == db) return BuiltIn(this->*table.file);
  return std::nullopt;
}

bool LocalizationManager::IsActive() {
  const LocalizationManager* manager = Instance();
  return manager && manager->localizationSettings && manager->localizationSettings->useLocalization;
}

void LocalizationManager::OnCreate() {
  Singleton::OnCreate();
  if (hasInitialized || !Enabled()) return;
  Log("[Localization] Initialize");
  ReadSettings(Resources::Text("LocalizationSettings"));
  currentLanaguage.languageCode = DEFAULT_PREF_VALUE;
  if (localizationSettings && localizationSettings->useLocalization) {
    FindSupported();
    isLocalizationSupported = !allLocalizedLanaguages.empty();
    GetCurrentLanguage();  // also chooses the language
  }
  if (::AssetManager::Available()) SubscribeToOnAssetBundlesLoaded();
  OnLocalizationInitializedEvent.Raise(currentLanaguage, isLocalizationSupported);
  hasInitialized = true;
}

void LocalizationManager::OnDisable() {
  if (::AssetManager::Available())
    ::AssetManager::Instance()->onAssetBundlesLoaded.Remove(this, &LocalizationManager::InitializeFromBundles);
}

void LocalizationManager::ReadSettings(const std::optional<std::string>& json) {
  if (!json) return;
  LocalizationSettings read;
  FromText(*json, "LocalizationSettings", read);
  localizationSettings = std::move(read);
}

void LocalizationManager::FindSupported() {
  allLocalizedLanaguages.clear();
  for (const LocalizedLanguage& lang : localizationSettings->localizedLanguages)
    if (lang.isLanguageEnabled && !lang.languageCode.empty() && lang.Text(XMLDatabase::General))
      allLocalizedLanaguages.push_back(lang);
}

// The first call chooses the language and stores it for the next runs.
const LocalizedLanguage* LocalizationManager::GetCurrentLanguage() {
  if (!isLocalizationSupported) return nullptr;
  if (!hasLanguageChanged) SetLocalizedLanguageOnAutoDetect(InitialLanguage());
  return &currentLanaguage;
}

// The stored language; if there is none, that of the device or the default.
const LocalizedLanguage& LocalizationManager::InitialLanguage() const {
  if (!QvPrefs::HasKey(LANG_PREF_KEY) && localizationSettings->localizeToSystemDetectedLanguage) {
    const std::string& device = Device::Profile().language;
    Log("[Localization] System default language: {}", device);
    for (const LocalizedLanguage& lang : allLocalizedLanaguages | std::views::reverse)  // the last match counts
      if (device.find(lang.languageName) != std::string::npos) return lang;
  }
  const size_t index = size_t(localizationSettings->defaultLanguage);
  const LocalizedLanguage& fallback = allLocalizedLanaguages[index < allLocalizedLanaguages.size() ? index : 0];
  const std::string code = QvPrefs::GetString(LANG_PREF_KEY, fallback.languageCode);
  const auto stored = std::ranges::find(allLocalizedLanaguages, code, &LocalizedLanguage::languageCode);
  return stored == allLocalizedLanaguages.end() ? fallback : *stored;  // the stored one may no longer be supported
}

// Sets the language, but doesn't update texts that are already shown. The player's choice stays stored even if it isn't
// supported yet, because its language may come with a bundle.
void LocalizationManager::SetLocalizedLanguageOnAutoDetect(const LocalizedLanguage& lang) {
  hasLanguageChanged = true;
  currentLanaguage = lang;
  InitLocalizedContent();
  if (!QvPrefs::HasKey(LANG_PREF_KEY)) QvPrefs::SetString(LANG_PREF_KEY, lang.languageCode);
}

void LocalizationManager::SetLocalizedLanguage(const LocalizedLanguage& lang) {
  QvPrefs::SetString(LANG_PREF_KEY, lang.languageCode);
  SetLocalizedLanguageOnAutoDetect(lang);
  OnLanguageChangedEvent.Raise(currentLanaguage);
}

Routine LocalizationManager::RequestLanguageBundle(LocalizedLanguage lang) {
  Log("request lang bundle");
  const std::string name = LowerCase(lang.assetBundleName);
  if (!name.empty()) {
    const std::string location = Settings::RequiredText("localisation.bundles") + "/Android/" + lang.assetBundleName;
    Log("[Localization] Fetch language bundle '{}' at path {}", name, location);
    const Ref<::AssetManager> bundles = ::AssetManager::Instance();
    bundles->Run(bundles->DownloadAndCacheAssetBundle({name, location, "", "", ""}, {.skipValidCheck = true}));
    do co_await NextFrame();
    while (bundles->BundlesLoading());
    Log("[Localization] Language bundle loaded");
    const Bundle* bundle = bundles->GetAssetBundle(name);
    if (const std::string file = bundle ? bundle->Path(lang.fontAssetName, "font") : ""; !file.empty()) {
      Theme::AddFont(lang.fontAssetName, file + ".ttf");
      lang.fontAsset = lang.fontAssetName;
    }
  }
  SetLocalizedLanguage(lang);
  co_await NextFrame();
}

LocalizationManager::Tags LocalizationManager::PopulateTagDictionary(const std::optional<std::string>& xml) {
  Tags tags;
  if (!xml) return tags;
  pugi::xml_document document;
  if (const auto read = document.load_buffer(xml->data(), xml->size()); !read)
    LogError("[Localization] A text file cannot be read: {}", read.description());
  for (const pugi::xml_node text : document.document_element().children("string")) {
    const char* name = text.attribute("name").value();
    if (!tags.emplace(name, text.attribute("text").value()).second)
      LogError("[Localization] The tag {} is there twice.", name);
  }
  return tags;
}

void LocalizationManager::InitLocalizedContent() {
  std::map<XMLDatabase, Tags> newTags;
  for (const Table& table : tables) newTags[table.db] = PopulateTagDictionary(currentLanaguage.Text(table.db));
  newTags[XMLDatabase::General].merge(PopulateTagDictionary(BuiltIn(currentLanaguage.SMTextFile)));
  localizedTags = std::move(newTags);
  TextLayout::language = {currentLanaguage.fontAsset, !currentLanaguage.disableBoldText};
  numberSigns = currentLanaguage.decimalComma ? NumberSigns{'.', ','} : NumberSigns{};
}

std::string LocalizationManager::GetTextWithTag(const std::string& key, XMLDatabase db) {
  if (const std::string* text = Lookup(localizedTags[db], key)) return *text;
  Log("[Localization] Cannot get text from tag: {}.", key);
  return "";
}

std::optional<std::string> LocalizationManager::GetTextWithTag(const std::string& key,
                                                               const std::vector<XMLDatabase>& dbs) {
  for (const XMLDatabase db : dbs)
    if (const std::string text = GetTextWithTag(key, db); !text.empty()) return text;
  const std::string* text = Lookup(localizedTags[XMLDatabase::General], key);
  return text ? std::optional(*text) : std::nullopt;
}

std::optional<std::string> LocalizationManager::GetTextWithTag(const std::string& key, const std::string& langCode,
                                                               XMLDatabase db) {
  if (tempLocalizedLangCode != langCode || tempLocalizedDB != db) {
    tempLocalizedTags.clear();
    if (localizationSettings)
      for (const LocalizedLanguage& lang : localizationSettings->localizedLanguages)
        if (lang.isLanguageEnabled && lang.languageCode == langCode)
          tempLocalizedTags = PopulateTagDictionary(lang.Text(db));
    tempLocalizedLangCode = langCode;
    tempLocalizedDB = db;
  }
  const std::string* text = Lookup(tempLocalizedTags, key);
  return text ? std::optional(*text) : std::nullopt;
}

std::string LocalizationManager::Translate(const std::string& tag, std::string english, XMLDatabase db) {
  const std::string* text = IsActive() ? Lookup(Instance()->localizedTags[db], tag) : nullptr;
  return text ? *text : std::move(english);
}

void LocalizationManager::SubscribeToOnAssetBundlesLoaded() {
  if (std::exchange(hasSubscribedToAssetBundles, true)) return;
  ::AssetManager::Instance()->onAssetBundlesLoaded.Add(this, &LocalizationManager::InitializeFromBundles);
}

void LocalizationManager::InitializeFromBundles() {
  if (!localizationSettings || !localizationSettings->useAssetBundles) return;
  try {
    const auto settings = ::AssetManager::Instance()->LoadLocalizationSettings();
    Log("[Localization] Init from asset bundles");
    if (!settings) return;
    ReadSettings(settings);
    AssignTextFilesFromBundle();
    InitLocalizedContent();
    tempLocalizedLangCode.clear();
  } catch (const std::exception& error) {
    LogWarning(
        "[Localization] Could not load asset bundle localizations, keeping localization that app was built with ({})",
        error.what());
  }
}

void LocalizationManager::AssignTextFilesFromBundle() {
  Log("[Localization] Assign text files from bundle");
  for (LocalizedLanguage& lang : localizationSettings->localizedLanguages) {
    if (!lang.isLanguageEnabled) continue;
    for (const Table& table : tables) {
      const std::string file = fmt::format("{}-{}", table.key, lang.languageCode);
      if (const auto xml = ::AssetManager::Instance()->LoadLocalizationXML(file)) lang.fromBundle[table.db] = *xml;
    }
    if (lang.languageCode == currentLanaguage.languageCode) currentLanaguage = lang;
  }
  FindSupported();
  // The bundles may have brought the language that the player has chosen.
  for (const LocalizedLanguage& lang : allLocalizedLanaguages)
    if (lang.languageCode == QvPrefs::GetString(LANG_PREF_KEY)) currentLanaguage = lang;
}
