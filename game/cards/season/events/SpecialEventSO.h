#pragma once

// Not used so far: settings for one type of special event.
class SpecialEventSO {
 public:
  virtual ~SpecialEventSO() = default;
  int EventId() const { return eventId; }

 protected:
  explicit SpecialEventSO(int eventId) : eventId(eventId) {}

 private:
  int eventId;
};

// The player drafts the cards for it, one by one.
class DraftSpecialEventSO final : public SpecialEventSO {
 public:
  explicit DraftSpecialEventSO(int eventId = 0) : SpecialEventSO(eventId) {}
};

// The player gets random cards for it.
class RandomRosterSpecialEventSO final : public SpecialEventSO {
 public:
  explicit RandomRosterSpecialEventSO(int eventId = 0) : SpecialEventSO(eventId) {}
};
