#include "Support/Audience/Crowd.h"

#include <sys/resource.h>

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::Testing {
namespace {

constexpr std::array Names{"Ada Lovelace", "Bo",         "Chloé",    "Deniz Yılmaz", "Émile",  "Fatou Diop", "Gus",
                           "Hana",         "Ivo 🦊",     "Jean-Luc", "Kofi Mensah",  "李小龍", "Maja",       "Noor",
                           "Ольга",        "Priya Shah", "Quentin",  "Rosa Parra",   "Søren",  "Tariq",      "Uma"};

QString nameOf(size_t index) {
  const QString name = Names[index % Names.size()];
  return index < Names.size() ? name : name + ' ' + QString::number(index / Names.size() + 1);
}

}  // namespace

Crowd::Crowd(AudienceService& service) : _service(service) {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);
}

Phone& Crowd::add() {
  const size_t index = _phones.size();
  return *_phones.emplace_back(
      std::make_unique<Phone>(_service, nameOf(index), QString::number(index * 37 % 256, 16) + QString::number(index)));
}

Task<> Crowd::JoinAsync(int count) {
  std::vector<Task<>> joining;
  for (int i = 0; i < count; ++i) joining.push_back(add().JoinAsync());
  co_await WhenAll(joining);
  while (Welcomes() == 0) co_await Delay(1ms);
}

void Crowd::TrickleIn(int count, Milliseconds interval) {
  _arrivals.StartRepeating(interval, [this, count] {
    if (!_service.HasBoard()) return;
    if (std::exchange(_session, _service.Link()) != _service.Link()) Leave();
    if (std::ssize(_phones) < count) Safe::Forget("TrickleIn", add().JoinAsync());
  });
}

size_t Crowd::Welcomes() const {
  size_t least = _phones.empty() ? 0 : SIZE_MAX;
  for (const auto& phone : _phones) least = std::min(least, phone->CountHeard("SessionInfo"));
  return least;
}

}  // namespace Ivra::Testing
