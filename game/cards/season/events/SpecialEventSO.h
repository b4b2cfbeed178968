#pragma once

// Settings that the content may hold for one kind of special event.
class SpecialEventSO {
 public:
  virtual ~SpecialEventSO() = default;
  int EventId() const { return eventId; }

 protected:
  explicit SpecialEventSO(int eventId) : eventId(eventId) {}

 private:
  int eventId;
};

// The player chooses his cards for it, one after the other.
class DraftSpecialEventSO final : public SpecialEventSO {
 public:
  explicit DraftSpecialEventSO(int eventId = 0) : SpecialEventSO(eventId) {}
};

// The player gets random cards for it.
class RandomRosterSpecialEventSO final : public SpecialEventSO {
 public:
  explicit RandomRosterSpecialEventSO(int eventId = 0) : SpecialEventSO(eventId) {}
};
