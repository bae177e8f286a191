// The file in which a profile keeps the cookies of sites.
#include "Application.h"
#include "Ivra.BasePlugin/Web/CookieService.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

using namespace Ivra;
using namespace Ivra::Testing;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const TempFolder profile;
  profile.Write("cookies.json", Fuzz::BytesOf(data, size));
  // Each call makes a new service, so the cookies come from the file and not from an earlier
  // service's memory.
  const auto read = [] {
    return WaitFor(std::make_shared<BasePlugin::CookieService>()->GetCookiesAsync(profile.Path(), "a.org"));
  };
  const QList<QNetworkCookie> cookies = read();
  QNetworkCookie another("another", "1");
  another.setDomain("a.org");
  WaitFor(std::make_shared<BasePlugin::CookieService>()->UpdateCookiesAsync(profile.Path(), {another}));
  const auto isKnown = [&](const QNetworkCookie& each) { return each.name() == another.name(); };
  // Adding a cookie whose name is there replaces it. Three cookies without "another" must become
  // four, and three with it stay three.
  if (read().size() != cookies.size() + (std::ranges::any_of(cookies, isKnown) ? 0 : 1)) qFatal("A cookie is lost.");
  return 0;
}
