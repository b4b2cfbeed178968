#include "game/cards/menus/settings/UpdateNotes.h"

#include "engine/platform/OpenAddress.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(UpdateNotePrefabSection)
REGISTER(UpdateNotePrefab)
REGISTER(UpdateNotesController)

namespace {

std::string TextOfNote(const std::string& tag, const std::string& written) {
  return tag.empty() ? written : LocalizationManager::Translate(tag, written, XMLDatabase::Notes);
}

// The first two numbers of the version, as a decimal number: 1.4 for 1.4.2. So 1.9 has to be followed by 2.0: version
// 1.10 would count as 1.1, whose notes players have read.
float VersionOfNotes() { return std::strtof(ThisRun().CurrentVersion.c_str(), nullptr); }

}  // namespace

std::string UpdateNoteSection::UpdateNoteContent() const { return TextOfNote(sectionTag, updateNoteContent); }
std::string UpdateNote::UpdateNoteTitle() const { return TextOfNote(updateNoteTag, updateNoteTitle); }

std::vector<UpdateNote> UpdateNoteDB::GetUpdateNotes() const {
  if (!updateNotes.empty()) return updateNotes;
  UpdateNote nothing;
  nothing.updateNoteTitle = "Nothing yet!";
  nothing.updateNoteSections.emplace_back().updateNoteContent = "No update notes available. Check back later!";
  return {nothing};
}

// --- One note

void UpdateNotePrefabSection::Initialize(const UpdateNoteSection& section) {
  const bool illustrated = !section.sectionSprite.empty();
  ShowPart(sectionImageContainer, illustrated);
  if (layoutElement) {
    layoutElement->SetEnabled(illustrated);
    for (const int axis : {0, 1})
      if (section.preferredSizeOverride[axis] > 0) layoutElement->preferred[axis] = section.preferredSizeOverride[axis];
  }
  if (illustrated && sectionImage) sectionImage->picture = AssetManager::GetSprite(section.sectionSprite);
  if (illustrated && sectionImageRect && section.horizontalOffset != vec2(0)) {
    const vec4 inset = sectionImageRect->Inset();
    sectionImageRect->SetInset({section.horizontalOffset.x, inset.y, section.horizontalOffset.y, inset.w});
  }
  if (!sectionContent) return;
  sectionContent->alignX = AlignX::Left;
  if (illustrated)
    sectionContent->alignY = AlignY::Middle;
  else
    sectionContent->smallest = 0;  // there is enough room, so don't shrink it
  sectionContent->SetWords(section.UpdateNoteContent());
}

void UpdateNotePrefab::SetUpdateNote(UpdateNote note) {
  SetText(title, note.UpdateNoteTitle());
  SetText(date, note.updateNoteDate);
  if (note.updateLink.active) {
    ShowPart(updateLink.linkObject, true);
    updateLink.link = note.updateLink.link;
    SetText(updateLink.title, note.updateLink.text);
  }
  if (!sectionPrefab || !sectionsContainer) return;
  for (size_t i = 0; i < note.updateNoteSections.size(); ++i) {
    UpdateNoteSection& section = note.updateNoteSections[i];
    // The tags that tools/cards/data/seasons.py gives these texts
    section.SetTag(note.updateNoteTag.empty() ? "" : fmt::format("{}-{}", note.updateNoteTag, i));
    UpdateNotePrefabSection* shown = Copy(sectionPrefab.Get(), sectionsContainer.Get());
    shown->object->SetActive(true);
    shown->Initialize(section);
    if (i + 1 < note.updateNoteSections.size() && !section.hideDivider && sectionDivider)
      CopyObject(sectionDivider.Get(), sectionsContainer.Get())->SetActive(true);
  }
}

void UpdateNotePrefab::OpenLink() {
  if (!updateLink.link.empty()) OpenAddress(updateLink.link);
}

// --- The window

bool UpdateNotesController::Unread() { return PlayerPrefsHandler::Instance()->VersionPlayed() < VersionOfNotes(); }

void UpdateNotesController::SetRead() {
  if (Unread()) PlayerPrefsHandler::Instance()->SetVersionPlayed(VersionOfNotes());
}

void UpdateNotesController::OnStart() {
  QvWindow::OnStart();
  LoadUpdateNotes();
  PopulateUpdateNotes();
  SetRead();
  CardReport::Send("Tutorial Complete", {.counter = "menu", .type = "patchnotes"});
}

void UpdateNotesController::LoadUpdateNotes() {
  UpdateNoteDB notes;
  AssetManager* assets = AssetManager::IfAvailable();
  const TextAsset text = assets ? assets->LoadUpdateNotesDB(/*isRequired*/ false, /*fallbackPath*/ "") : TextAsset();
  if (text) Guard("[UpdateNotesController]", [&] { FromText(*text, "UpdateNotesDB", notes); });
  updateNotes = notes.GetUpdateNotes();
}

void UpdateNotesController::PopulateUpdateNotes() {
  if (updateNotes.empty() || !updateNotePrefab || !updateNotesContainer) return;
  const size_t shown = std::min(updateNotes.size(), size_t(std::max(maxShownNotes, 0)));
  for (size_t i = 0; i < shown; ++i) {
    UpdateNotePrefab* note = Copy(updateNotePrefab.Get(), updateNotesContainer.Get());
    note->object->SetActive(true);
    note->SetUpdateNote(updateNotes[i]);
  }
  if (scrollSnap) scrollSnap->Setup();
}
