#pragma once
#include "engine/interface/Pressable.h"
#include "engine/interface/Text.h"
#include "game/shared/core/text/LocalizationManager.h"

// The key of a translation, and the untranslated text by which it is recognised when code writes that text. An empty
// text matches anything that code writes. LocalizedText::ShowAsIs() prevents the translation.
struct Tag {
  std::string tag, defaultText;
};
FIELDS(Tag, tag, defaultText)

// Translates a text, or the label of a button, by its tag, and keeps it in the current language. The font follows the
// language automatically: see TextLayout::language.
class LocalizationBase {
 public:
  static constexpr const char* SKIP_TRANSLATION = "skipTranslation";  // the tag of texts that are not translated

  bool LocalizationEnabled = true, LocalizationIgnored = false;  // each of them can turn the translation off
  std::string txtTag;
  bool isVersionText = false;  // appends the game's version
  std::vector<std::string> formattedValues;
  std::vector<Tag> additionalTags;
  bool forceUppercase = false, forceLowercase = false;
  std::string punctuation;                 // appended to every translation
  bool formatOnEnable = false;             // when enabled, first finds the tag and values in the text it shows
  bool alwaysLocalizeOnSet = false;        // also translates what code writes before the first translation
  std::vector<std::string> randomTxtTags;  // shows a random one each time
  std::vector<XMLDatabase> additionalDBs;  // searched before General

  bool LocalizationActive() const { return LocalizationEnabled && !LocalizationIgnored; }
  // `flagManual` keeps the tag. Otherwise Localize() may recognise the default text of another tag, and switch to that.
  void SetTxtTag(const std::string& tag, bool flagManual) {
    txtTag = tag;
    TagSetManually = flagManual;
  }
  void SetFormatValues(const std::vector<std::string>& values) {
    formattedValues = values;
    formatValuesSetManually = true;
  }
  std::vector<std::string> GetTags() const;
  std::string GetDefaultText(const std::string& tag) const;

  void SetComponent(Widget* widget) { component = widget; }
  void Init();
  void OnTextChanged();
  void Localize();         // finds the tag and values in the shown text first
  void LocalizeContent();  // uses the known ones; does nothing until a language has been chosen
  void GetFormatValue(const std::string& text);

 private:
  const Tag* FindTag(const std::string& name) const;
  bool CheckSkipTranslation(const std::string& text, bool foundTag) const;
  std::string TagOf(const std::string& text) const;
  void SetupFormatSplitters();
  bool LocalizationBlocked();
  void DoLocalize();
  void SetTextWithTag(const std::string& tag);

  std::string GetTextValue() const;
  void SetTextValue(const std::string& value);

  Ref<Widget> component;
  bool initialized = false, writing = false, TagSetManually = false, formatValuesSetManually = false;
  std::string lastText;                      // as shown after the last translation
  std::vector<std::string> formatSplitters;  // the default texts without their placeholders
};
FIELDS(LocalizationBase, LocalizationEnabled, LocalizationIgnored, txtTag, isVersionText, formattedValues,
       additionalTags, forceUppercase, forceLowercase, punctuation, formatOnEnable, alwaysLocalizeOnSet, randomTxtTags,
       additionalDBs)
