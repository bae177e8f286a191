#pragma once
#include <random>

#include "Support/Audience/Phone.h"

namespace Ivra::Testing {

/// People with names, each with a device of their own. They follow the board into its next session.
class Crowd {
 public:
  /// Lets the process have as many lines as the system allows: both ends of each are in it.
  explicit Crowd(AudienceService& service);

  /// All at once. Ends when everybody has been welcomed.
  Task<> JoinAsync(int count);
  /// One after the other, whenever there is a session; until there are so many.
  void TrickleIn(int count, Milliseconds interval);
  void Leave() { _phones.clear(); }

  /// From now on somebody does something at each interval, in whatever the board has them take part.
  void TakePart(Milliseconds interval);
  /// Everybody in turn does something, so many times in all, evenly spread over that time. Ends once all has been sent.
  Task<> ActAsync(int times, Milliseconds time);
  /// When that sent the last thing.
  std::chrono::steady_clock::time_point LastAct() const { return _lastAct; }
  /// Whoever presents turns to that page, of which the phone needs a picture, and on to the next, of which it needs
  /// none.
  Task<> TurnAsync(int page);

  const std::vector<std::unique_ptr<Phone>>& Phones() const { return _phones; }
  /// How often the board has welcomed the one whom it has welcomed least.
  size_t Welcomes() const;

 private:
  Phone& add();
  int roll(qsizetype sides) { return int(_luck() % size_t(sides)); }
  Task<Json> actAsync(Phone& phone);
  Task<Json> presentAsync(Phone& phone, const Json& document);

  AudienceService& _service;
  std::vector<std::unique_ptr<Phone>> _phones;
  QString _session;
  Timer _arrivals;
  Timer _acting;
  std::minstd_rand _luck;
  std::chrono::steady_clock::time_point _lastAct;
};

}  // namespace Ivra::Testing
