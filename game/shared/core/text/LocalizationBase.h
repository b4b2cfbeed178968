#pragma once
#include "engine/interface/Pressable.h"
#include "engine/interface/Text.h"
#include "game/shared/core/text/LocalizationManager.h"

// A tag that a text may show, and the words that stand for it before they are translated. Without such words, whatever
// code writes is taken for them, and replaced by the tag's translation; LocalizedText::ShowAsIs() prevents that.
struct Tag {
  std::string tag, defaultText;
};
FIELDS(Tag, tag, defaultText)

// Remembers what a text, or the label of a button, shows by tag, and shows it in the current language. The font follows
// the language by itself: see TextLayout::language.
class LocalizationBase {
 public:
  static constexpr const char* SKIP_TRANSLATION = "skipTranslation";  // as a tag: the words stay as they are

  bool LocalizationEnabled = true, LocalizationIgnored = false;
  std::string txtTag;
  bool isVersionText = false;  // the version of the game follows
  std::vector<std::string> formattedValues;
  std::vector<Tag> additionalTags;
  bool forceUppercase = false, forceLowercase = false;
  std::string punctuation;                 // follows every translated text
  bool formatOnEnable = false;             // first finds its tag and values in the words that it shows
  bool alwaysLocalizeOnSet = false;        // also what code writes before the first translation
  std::vector<std::string> randomTxtTags;  // one of them each time
  std::vector<XMLDatabase> additionalDBs;  // tried before General

  bool LocalizationActive() const { return LocalizationEnabled && !LocalizationIgnored; }
  // `flagManual`: the tag stays. Else Localize() may find the words of an earlier tag in the text, and return to it.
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
  void Written();  // code has changed the text
  void Localize();
  void LocalizeContent();  // does nothing until a language is chosen
  void GetFormatValue(const std::string& text);

 private:
  const Tag* FindTag(const std::string& name) const;
  void SetupFormatSplitters();
  void CheckSkipTranslation(const std::string& text, bool foundTag);
  bool LocalizationBlocked();
  void DoLocalize();
  void SetTextWithTag(const std::string& tag);

  std::string GetTextValue() const;
  void SetTextValue(const std::string& value);

  Ref<Widget> component;
  bool initialized = false, writing = false, TagSetManually = false, formatValuesSetManually = false;
  std::string lastText;
  std::vector<std::string> formatSplitters;  // the default texts without their placeholders
};
FIELDS(LocalizationBase, LocalizationEnabled, LocalizationIgnored, txtTag, isVersionText, formattedValues,
       additionalTags, forceUppercase, forceLowercase, punctuation, formatOnEnable, alwaysLocalizeOnSet, randomTxtTags,
       additionalDBs)
