#pragma once
#include "Support/Audience/AudienceService.h"

namespace Ivra::Testing {

/// Somebody's device in the audience, on a real line. It says who it is when it is asked.
class Phone {
 public:
  /// Without an id, the name serves.
  explicit Phone(AudienceService& service, QString name, const QString& id = {});
  Phone(const Phone&) = delete;

  const QString& Id() const { return _id; }
  Task<> JoinAsync() { return _line->ConnectAsync(_address); }
  void Leave() { _line->Close(); }
  bool IsIn() const { return _line->IsOpen(); }
  Task<Json> CallAsync(QString method, JsonArray arguments = {}) { return _line->InvokeAsync(method, arguments); }
  /// An event for the board.
  Task<Json> SendAsync(const QString& event, Json data) { return CallAsync("Send", {event, std::move(data)}); }

  struct Message {
    QString Name;
    Json Data;
  };
  /// What the board told it, oldest first.
  const std::vector<Message>& Heard() const { return _heard; }
  size_t CountHeard(const QString& name) const { return std::ranges::count(_heard, name, &Message::Name); }
  /// What came last by that name; null if nothing did.
  Json LastHeard(const QString& name) const;

 private:
  const QString _id;
  const Core::Activities::HubAddress _address;
  const std::shared_ptr<Core::Activities::HubConnection> _line;
  std::vector<Message> _heard;
  Subscription _listening;
};

}  // namespace Ivra::Testing
