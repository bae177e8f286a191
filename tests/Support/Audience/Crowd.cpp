#include "Support/Audience/Crowd.h"

#include <sys/resource.h>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Imaging/Imaging.h"

namespace Ivra::Testing {
namespace {

constexpr std::array Names{"Ada Lovelace", "Bo",         "Chloé",    "Deniz Yılmaz", "Émile",  "Fatou Diop", "Gus",
                           "Hana",         "Ivo 🦊",     "Jean-Luc", "Kofi Mensah",  "李小龍", "Maja",       "Noor",
                           "Ольга",        "Priya Shah", "Quentin",  "Rosa Parra",   "Søren",  "Tariq",      "Uma"};

constexpr std::array Notes{
    "More light, please",
    "Why not both?",
    "Plus grand !",
    "I like the second one.\nIt reminds me of the sea.",
    "🎉",
    "=1+1",
    "What does it cost, and when could it be there? My colleagues would like to know that first.",
    "הראשון"};

/// What the board has them take part in, as this phone knows; empty for nothing.
QString activityOf(const Phone& phone) {
  for (auto heard = phone.Heard().rbegin(); heard != phone.Heard().rend(); ++heard) {
    if (heard->Name == "StopActivity") return {};
    if (heard->Name == "StartActivity" || heard->Name == "SessionInfo") return heard->Data["activity"].ToText();
  }
  return {};
}

/// The choices of the vote that runs.
JsonArray choicesOf(const Phone& phone) {
  for (auto heard = phone.Heard().rbegin(); heard != phone.Heard().rend(); ++heard) {
    const Json& content = heard->Name == "updateVoteChoices" ? heard->Data : heard->Data["args"];
    if (const JsonArray* choices = content["choices"].AsArray()) return *choices;
  }
  return {};
}

/// What this phone presents; null for nothing.
Json documentOf(const Phone& phone) {
  for (auto heard = phone.Heard().rbegin(); heard != phone.Heard().rend(); ++heard) {
    if (heard->Name == "startPresentation") return heard->Data;
    if (heard->Name == "stopPresentation" || heard->Name == "StopActivity") break;
  }
  return {};
}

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

void Crowd::TakePart(Milliseconds interval) {
  _acting.StartRepeating(interval, [this] { ActOnce(); });
}

void Crowd::ActOnce() {
  if (_phones.empty()) return;
  for (const auto& phone : _phones)
    if (const Json document = documentOf(*phone); phone->IsIn() && !document.IsNull()) return present(*phone, document);
  Phone& phone = *_phones[size_t(roll(std::ssize(_phones)))];
  if (phone.IsIn()) act(phone, activityOf(phone));
}

void Crowd::act(Phone& phone, const QString& activity) {
  const auto send = [&](const char* event, Json data) { Safe::Forget(event, phone.SendAsync(event, std::move(data))); };
  if (activity == "Vote") {
    const JsonArray choices = choicesOf(phone);
    // Some are liked better than others.
    if (!choices.isEmpty())
      send("addVote", JsonObject{{"choiceId", choices[std::min(roll(choices.size()), roll(choices.size()))]["id"]}});
  } else if (activity == "Note") {
    send("addNote", JsonObject{{"text", Notes[size_t(roll(std::ssize(Notes)))]}});
  } else if (activity == "UploadFile") {
    QImage picture(320, 240, QImage::Format_RGB32);
    picture.fill(QColor::fromHsl(roll(360), 160, 140));
    JsonObject file = _service.Keep(Framework::EncodePng(picture), "image/png");
    file.Set("name", QString("Picture %1.png").arg(roll(20)));
    send("addFile", file);
  }
}

/// Turns a page now and then, and draws.
void Crowd::present(Phone& phone, const Json& document) {
  const int pages = TryFromJson<int>(document["pageCount"]).value_or(1);
  JsonObject done;
  if (pages > 1 && roll(4) == 0) {
    done.Set("newPage", roll(pages));
    done.Set("needsUpload", true);
  } else {
    const double x = roll(60) / 100.0, y = roll(40) / 100.0;
    JsonArray points;
    for (int i = 0; i < 20; ++i) points << JsonObject{{"x", x + i * 0.02}, {"y", y + 0.05 * std::sin(i / 2.0)}};
    const QString color = QColor::fromHsl(roll(360), 200, 110).name();
    done.Set("strokes", JsonArray{JsonObject{
                            {"id", QString::number(_luck())}, {"color", color}, {"size", 4}, {"points", points}}});
  }
  Safe::Forget("pageChanged", phone.SendAsync("pageChanged", done));
}

size_t Crowd::Welcomes() const {
  size_t least = _phones.empty() ? 0 : SIZE_MAX;
  for (const auto& phone : _phones) least = std::min(least, phone->CountHeard("SessionInfo"));
  return least;
}

}  // namespace Ivra::Testing
