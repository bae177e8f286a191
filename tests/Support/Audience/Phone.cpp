/*
 * Ties a hub connection to a ticket from the service, and records each event it receives.
 */
#include "Support/Audience/Phone.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"

namespace Ivra::Testing {
namespace {

// Held weakly, so that phones can share one client without a static keeping it alive beyond main.
std::shared_ptr<Framework::HttpClientService> client() {
  static std::weak_ptr<Framework::HttpClientService> shared;
  auto alive = shared.lock();
  if (!alive) shared = alive = std::make_shared<Framework::HttpClientService>();
  return alive;
}

}  // namespace

Phone::Phone(AudienceService& service, QString name, const QString& id)
    : _id(id.isEmpty() ? name : id),
      _address(service.Admit(_id, name)),
      _line(std::make_shared<Core::Activities::HubConnection>(client())) {
  // Subscribed before JoinAsync can open the line, so "whoareyou" is not missed.
  _listening = _line->Received.Subscribe([this](const QString& event, const JsonArray& arguments) {
    const QString text = arguments.isEmpty() ? QString() : FromJson<QString>(arguments[0]);
    // The first argument is JSON within a string. If it does not parse, the event is still kept,
    // with null data.
    _heard.push_back({event, TryParseJson(text).value_or(Json())});
    if (event == "whoareyou") Safe::Forget("whoareyou", CallAsync("Introduce"));
  });
}

Json Phone::LastHeard(const QString& name) const {
  const auto last =
      std::find_if(_heard.rbegin(), _heard.rend(), [&](const Message& each) { return each.Name == name; });
  return last == _heard.rend() ? Json() : last->Data;
}

}  // namespace Ivra::Testing
