#pragma once

// Settings for one type of special event. Not used so far.
class SpecialEventSO {
 public:
  virtual ~SpecialEventSO() = default;
  int EventId() const { return eventId; }

 protected:
  explicit SpecialEventSO(int eventId) : eventId(eventId) {}

 private:
  int eventId;
};

// An event for which players draft their cards, one by one.
class DraftSpecialEventSO final : public SpecialEventSO {
 public:
  explicit DraftSpecialEventSO(int eventId = 0) : SpecialEventSO(eventId) {}
};

// An event that gives players random cards.
class RandomRosterSpecialEventSO final : public SpecialEventSO {
 public:
  explicit RandomRosterSpecialEventSO(int eventId = 0) : SpecialEventSO(eventId) {}
};
