#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Text.h"
#include "game/cards/windows/QvWindow.h"

class KxScrollSnapBehaviour;

// A paragraph of a note, perhaps with a picture.
struct UpdateNoteSection {
  std::string sectionSprite;  // for AssetManager::GetSprite; empty = no picture
  vec2 horizontalOffset{0};   // margins to the left and right of the picture
  std::string updateNoteContent;
  bool hideDivider = false;       // between this paragraph and the next one
  std::string sectionTag;         // for its translation; UpdateNotePrefab derives it from the tag of the note
  vec2 preferredSizeOverride{0};  // of the picture; 0 = as in the template

  std::string UpdateNoteContent() const;  // in the player's language
  void SetTag(const std::string& tag) { sectionTag = tag; }
};
FIELDS(UpdateNoteSection, sectionSprite, horizontalOffset, updateNoteContent, hideDivider, sectionTag,
       preferredSizeOverride)

// What has changed in a version.
struct UpdateNote {
  struct UpdateLink {
    bool active = false;
    std::string text, link;
  };
  std::string updateNoteTitle, updateNoteTag, updateNoteDate;
  UpdateLink updateLink;
  std::vector<UpdateNoteSection> updateNoteSections;

  std::string UpdateNoteTitle() const;  // in the player's language
};
FIELDS(UpdateNote::UpdateLink, active, text, link)
FIELDS(UpdateNote, updateNoteTitle, updateNoteTag, updateNoteDate, updateLink, updateNoteSections)

struct UpdateNoteDB {
  std::vector<UpdateNote> updateNotes;  // the newest first

  std::vector<UpdateNote> GetUpdateNotes() const;  // never empty: if there are none, one note says so
  void AddUpdateNote() { updateNotes.insert(updateNotes.begin(), UpdateNote()); }
};
FIELDS(UpdateNoteDB, updateNotes)

class UpdateNotePrefabSection : public Component {
 public:
  Ref<SceneObject> sectionImageContainer;
  Ref<Rect> sectionImageRect;
  Ref<Image> sectionImage;
  Ref<Text> sectionContent;
  Ref<LayoutHint> layoutElement;

  void Initialize(const UpdateNoteSection& section);
  MEMBERS(UpdateNotePrefabSection, Component, sectionImageContainer, sectionImageRect, sectionImage, sectionContent,
          layoutElement)
};

class UpdateNotePrefab : public Component {
 public:
  struct UpdateLink {
    Ref<SceneObject> linkObject;
    Ref<Text> title;
    std::string link;
  };
  Ref<Text> title, date;
  UpdateLink updateLink;
  Ref<UpdateNotePrefabSection> sectionPrefab;
  Ref<SceneObject> sectionsContainer, sectionDivider;

  void SetUpdateNote(UpdateNote note);
  void OpenLink();
  MEMBERS(UpdateNotePrefab, Component, title, date, updateLink, sectionPrefab, sectionsContainer, sectionDivider,
          OpenLink)
};
FIELDS(UpdateNotePrefab::UpdateLink, linkObject, title, link)

// What's new: the latest versions, one page each.
class UpdateNotesController : public QvWindow {
 public:
  int maxShownNotes = 3;
  Ref<UpdateNotePrefab> updateNotePrefab;
  Ref<SceneObject> updateNotesContainer;
  Ref<KxScrollSnapBehaviour> scrollSnap;
  std::vector<UpdateNote> updateNotes;

  static bool Unread();  // the player hasn't opened the notes of this version yet
  static void SetRead();
  void LoadUpdateNotes();
  void PopulateUpdateNotes();
  void OnStart() override;
  MEMBERS(UpdateNotesController, QvWindow, maxShownNotes, updateNotePrefab, updateNotesContainer, scrollSnap)
};
