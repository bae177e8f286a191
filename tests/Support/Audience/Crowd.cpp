/*
 * Lets many phones act on one audience service as people would. What goes on is not kept here: the
 * helpers read a phone's heard events backwards, newest first, to find the running activity, the
 * choices or the document, and actAsync picks a fitting event from that. Phones come at once or by
 * a timer, and act on a second timer or on a fixed schedule. The random numbers start from the
 * default seed, so the same calls in the same order roll the same.
 */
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
  // The newest word decides. "SessionInfo" counts like a start, so a phone that came late knows
  // the activity from its welcome.
  for (auto heard = phone.Heard().rbegin(); heard != phone.Heard().rend(); ++heard) {
    if (heard->Name == "StopActivity") return {};
    if (heard->Name == "StartActivity" || heard->Name == "SessionInfo") return heard->Data["activity"].ToText();
  }
  return {};
}

/// The choices of the vote that runs.
JsonArray choicesOf(const Phone& phone) {
  // Nothing here stops at the end of a vote, so ask only while activityOf says "Vote". Events
  // without choices are passed over.
  for (auto heard = phone.Heard().rbegin(); heard != phone.Heard().rend(); ++heard) {
    const Json& content = heard->Name == "updateVoteChoices" ? heard->Data : heard->Data["args"];
    if (const JsonArray* choices = content["choices"].AsArray()) return *choices;
  }
  return {};
}

/// What this phone presents; null for nothing.
Json documentOf(const Phone& phone) {
  // A stop that is newer than the last start ends the search, so an old document is not taken for
  // a running one.
  for (auto heard = phone.Heard().rbegin(); heard != phone.Heard().rend(); ++heard) {
    if (heard->Name == "startPresentation") return heard->Data;
    if (heard->Name == "stopPresentation" || heard->Name == "StopActivity") break;
  }
  return {};
}

// There are 21 names, and later rounds are numbered: index 21 is "Ada Lovelace 2", index 43 is "Bo
// 3".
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

// The phones sit behind pointers, so the reference outlasts growth of the list, until Leave. Index
// 10 gives 370 % 256 = 114, hence the id "7210".
Phone& Crowd::add() {
  const size_t index = _phones.size();
  return *_phones.emplace_back(
      std::make_unique<Phone>(_service, nameOf(index), QString::number(index * 37 % 256, 16) + QString::number(index)));
}

Task<> Crowd::JoinAsync(int count) {
  std::vector<Task<>> joining;
  for (int i = 0; i < count; ++i) joining.push_back(add().JoinAsync());
  // An open line is not yet a welcome, so the loop below waits until even the newest phone has its
  // "SessionInfo". Needs at least one phone, since Welcomes is 0 for none.
  co_await WhenAll(joining);
  while (Welcomes() == 0) co_await Delay(1ms);
}

void Crowd::TrickleIn(int count, Milliseconds interval) {
  _arrivals.StartRepeating(interval, [this, count] {
    if (!_service.HasBoard()) return;
    // The exchange stores the present link and gives the former one. If they differ, a new session
    // has begun, and the phones of the old one go.
    if (std::exchange(_session, _service.Link()) != _service.Link()) Leave();
    if (std::ssize(_phones) < count) Safe::Forget("TrickleIn", add().JoinAsync());
  });
}

void Crowd::TakePart(Milliseconds interval) {
  _acting.StartRepeating(interval, [this] {
    if (_phones.empty()) return;
    Phone* somebody = _phones[size_t(roll(std::ssize(_phones)))].get();
    // Whoever presents takes the place of the one picked at random, as nobody else can turn pages
    // or draw.
    for (const auto& phone : _phones)
      if (phone->IsIn() && !documentOf(*phone).IsNull()) somebody = phone.get();
    if (somebody->IsIn()) Safe::Forget("TakePart", actAsync(*somebody));
  });
}

Task<> Crowd::ActAsync(int times, Milliseconds time) {
  const Milliseconds start = Clock::Current().Elapsed();
  std::vector<Task<Json>> acting;
  for (int i = 0; i < times; ++i) {
    _lastAct = std::chrono::steady_clock::now();
    // Not awaited here, so a slow answer does not hold up the next act. The crowd must not be
    // empty, or the remainder divides by zero.
    acting.push_back(actAsync(*_phones[size_t(i) % _phones.size()]));
    // Counted from the start, so delays do not add up: with 4 acts in 1000 ms the second is due at
    // 250 ms, and after a late one the next follows at once.
    const Milliseconds early = start + time * (i + 1) / times - Clock::Current().Elapsed();
    if (early > 0ms) co_await Delay(early);
  }
  co_await WhenAll(std::move(acting));
}

Task<> Crowd::TurnAsync(int page) {
  for (const auto& phone : _phones) {
    if (documentOf(*phone).IsNull()) continue;
    // Awaited only after the second turn is answered, so that the board gets the second while the
    // first may still be pending.
    const Task<Json> first = phone->SendAsync("pageChanged", JsonObject{{"newPage", page}, {"needsUpload", true}});
    co_await phone->SendAsync("pageChanged", JsonObject{{"newPage", page + 1}});
    co_await first;
  }
}

Task<Json> Crowd::actAsync(Phone& phone) {
  if (const Json document = documentOf(phone); !document.IsNull()) return presentAsync(phone, document);
  const QString activity = activityOf(phone);
  if (activity == "Vote") {
    const JsonArray choices = choicesOf(phone);
    // Rolling among no choices would divide by zero.
    if (choices.isEmpty()) return TaskFromResult(Json());
    // With three choices the chances are 5, 3 and 1 in 9.
    const int liked = std::min(roll(choices.size()), roll(choices.size()));  // The first ones more than the others.
    return phone.SendAsync("addVote", JsonObject{{"choiceId", choices[liked]["id"]}});
  }
  if (activity == "Note")
    return phone.SendAsync("addNote", JsonObject{{"text", Notes[size_t(roll(std::ssize(Notes)))]}});
  if (activity == "UploadFile") {
    QImage picture(320, 240, QImage::Format_RGB32);
    picture.fill(QColor::fromHsl(roll(360), 160, 140));
    JsonObject file = _service.Keep(Framework::EncodePng(picture), "image/png");
    file.Set("name", QString("Picture %1.png").arg(roll(20)));
    return phone.SendAsync("addFile", file);
  }
  return TaskFromResult(Json());
}

/// Turns a page now and then, and draws.
Task<Json> Crowd::presentAsync(Phone& phone, const Json& document) {
  const int pages = TryFromJson<int>(document["pageCount"]).value_or(1);
  // One act in four turns the page, to any from 0 to pages - 1; the others draw.
  if (pages > 1 && roll(4) == 0)
    return phone.SendAsync("pageChanged", JsonObject{{"newPage", roll(pages)}, {"needsUpload", true}});
  // The stroke spans 19 * 0.02 = 0.38 in x, so it ends at 0.97 at most.
  const double x = roll(60) / 100.0, y = roll(40) / 100.0;
  JsonArray points;
  for (int i = 0; i < 20; ++i) points << JsonObject{{"x", x + i * 0.02}, {"y", y + 0.05 * std::sin(i / 2.0)}};
  const JsonObject stroke{{"id", QString::number(_luck())},
                          {"color", QColor::fromHsl(roll(360), 200, 110).name()},
                          {"size", 4},
                          {"points", points}};
  return phone.SendAsync("pageChanged", JsonObject{{"strokes", JsonArray{stroke}}});
}

// The least count, not the sum: 2, 1 and 2 give 1. It rises only once everybody has been welcomed
// again.
size_t Crowd::Welcomes() const {
  size_t least = _phones.empty() ? 0 : SIZE_MAX;
  for (const auto& phone : _phones) least = std::min(least, phone->CountHeard("SessionInfo"));
  return least;
}

}  // namespace Ivra::Testing
