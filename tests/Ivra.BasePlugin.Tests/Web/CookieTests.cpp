#include <gmock/gmock.h>

#include "Ivra.BasePlugin/Web/CookieService.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace {

using namespace Ivra;
using namespace Ivra::Testing;
using BasePlugin::CookieService;

QNetworkCookie cookie(const char* name, const char* value, const char* domain) {
  QNetworkCookie made(name, value);
  made.setDomain(domain);
  made.setPath("/");
  return made;
}

TEST(Cookies, OfASessionLastInTheirOwnProfileAndForTheirUserAlone) {
  const TempFolder folder;
  const FilePath profile = folder.Path() / "profile";
  QNetworkCookie lasting = cookie("lasting", "x", "a.org");
  lasting.setExpirationDate(QDateTime::currentDateTime().addDays(1));

  WaitFor(std::make_shared<CookieService>()->UpdateCookiesAsync(profile, {lasting}));
  EXPECT_FALSE(QFile::exists((profile / "cookies.json").ToString()));
  const auto first = std::make_shared<CookieService>();
  WaitFor(first->UpdateCookiesAsync(profile, {cookie("s", "1", "a.org"), cookie("t", "2", "a.org")}));
  WaitFor(first->UpdateCookiesAsync(profile, {cookie("s", "3", "a.org")}));

  const auto next = std::make_shared<CookieService>();
  QStringList found;
  for (const QNetworkCookie& each : WaitFor(next->GetCookiesAsync(profile, "a.org")))
    found << each.name() + each.value();
  EXPECT_EQ(found, (QStringList{"s3", "t2"}));
  EXPECT_TRUE(WaitFor(next->GetCookiesAsync(profile, "www.a.org")).isEmpty());
  EXPECT_TRUE(WaitFor(next->GetCookiesAsync(folder.Path() / "other", "a.org")).isEmpty());
  const auto others = QFile::ReadGroup | QFile::WriteGroup | QFile::ReadOther | QFile::WriteOther;
  EXPECT_FALSE(QFile::permissions((profile / "cookies.json").ToString()) & others);
}

}  // namespace
