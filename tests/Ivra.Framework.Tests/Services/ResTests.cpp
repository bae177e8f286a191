#include "Ivra.Framework/Services/Res.h"

#include <QScopeGuard>
#include <QXmlStreamReader>

#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/JsonFault.h"
#include "Support/LogRecorder.h"

namespace Ivra::Testing {
namespace {

TEST(Res, ShowsAMissingTextAsItsKey) {
  EXPECT_EQ(Res::Get("No.Such"), "[No.Such]");
  EXPECT_EQ(Res::Get("No.Such", ""), "");
  EXPECT_EQ(Res::Format("No.Such", 3, "x"), "[No.Such](3, x)");
}

TEST(Res, ChoosesTheFormThatFitsTheCount) {
  EXPECT_EQ(Res::FormatWithCount(0, "many", "one", "zero"), "[zero]()");
  EXPECT_EQ(Res::FormatWithCount(0, "many", "one"), "");
  EXPECT_EQ(Res::FormatWithCount(1, "many", "one"), "[one](1)");
  EXPECT_EQ(Res::FormatWithCount(-2, "many", "one"), "[many](-2)");
  EXPECT_EQ(Res::FormatWithEnumeration({"a"}, "many", "one"), "[one](a)");
  EXPECT_EQ(Res::FormatWithEnumeration({"a", "b", "c"}, "many", "one"), "[many](a, b and c)");
  EXPECT_EQ(Res::FormatWithEnumeration(QString("abcdefghijk").split("", Qt::SkipEmptyParts), "many", "one"),
            "[many](a, b, c, d, e, f, g, h, i and 2 more)");
  const QString longName(140, 'n');
  EXPECT_EQ(Res::FormatWithEnumeration({longName, longName, "c", longName}, "many", "one"),
            "[many](" + longName + ", " + longName + ", c and 1 more)");
}

TEST(Res, SwitchesItsLanguageAndFallsBackOnEnglish) {
  const LogRecorder log;
  EXPECT_TRUE(Res::SetCurrentCulture("fr-CA"));
  EXPECT_EQ(Res::Get("Cancel"), "Annuler");
  EXPECT_FALSE(Res::SetCurrentCulture(""));
  EXPECT_FALSE(Res::SetCurrentCulture("no language at all"));
  EXPECT_EQ(Res::Get("Cancel"), "Annuler");
  Res::ResetCurrentCulture();
  EXPECT_EQ(Res::Get("Cancel"), "Cancel");
  EXPECT_TRUE(Res::SetCurrentCulture("de-DE"));
  EXPECT_EQ(Res::Get("Cancel"), "Cancel");
}

TEST(Res, KeepsTheLanguageOfTheDesktopWhereAUniverseHasAThirdOne) {
  const QLocale before;
  QLocale::setDefault(QLocale("fr-FR"));
  const QScopeGuard restoring([&] { QLocale::setDefault(before); });
  Res::SetCurrentCulture("en-IE");
  EXPECT_EQ(Res::Get("Cancel"), "Cancel");
  Res::SetCurrentCulture("de-DE");
  EXPECT_EQ(Res::Get("Cancel"), "Annuler");
}

TEST(Res, ShowsTheMoneyOfTheCountryInAnyLanguage) {
  const std::pair<const char*, const char*> cases[] = {{"ru-AT", "12 €"},     {"ru-RU", "12 ₽"}, {"en-FR", "€12"},
                                                       {"en-IE", "€12"},      {"en", "$12"},     {"bg-BG", "12 €"},
                                                       {"de-CH", "12 CHF"},   {"hr-HR", "12 €"}, {"tr-DE", "€12"},
                                                       {"zh-Hans-CN", "¥12"}, {"en-SA", "SAR12"}};
  for (const auto& [name, price] : cases) {
    Res::SetCurrentCulture(name);
    const QLocale culture = Res::GetCurrentCulture();
    EXPECT_EQ(Framework::FormatValue(12, u"C0", culture).simplified(), price) << name;
    EXPECT_EQ(Framework::ReadNumber(price, culture), 12) << name;
  }
  Res::SetCurrentCulture("en-FR");
  EXPECT_EQ(Res::GetCurrentCulture().toString(QDate(2027, 3, 5), QLocale::ShortFormat), "05/03/2027");
  Res::ResetCurrentCulture();
  EXPECT_EQ(Framework::FormatValue(12, u"C0", QLocale("en-US")), "$12");
}

TEST(Res, ReadsASentenceFromItsOwnSideWhateverNameBeginsIt) {
  const auto isTurned = [](const QString& name) { return Res::Format("AndMore", name).isRightToLeft(); };
  EXPECT_TRUE(QString("\u05E9\u05DC more").isRightToLeft());
  EXPECT_FALSE(isTurned("\u05E9\u05DC"));
  EXPECT_EQ(Res::Format("AndMore", "Ann"), "Ann more");
}

struct Die {
  int Face = 0;
  static void Fields(auto& field, auto& self) { field("Face", self.Face); }
};

QString faultOf(QByteArrayView json) {
  try {
    Framework::FromJson<Die>(ParseJson(json));
  } catch (const JsonException& fault) {
    return Framework::Explain(fault);
  }
  return {};
}

TEST(Res, GivesQtAndCoreTheirWordsInTheLanguageOfTheUniverse) {
  const auto faults = [] {
    QXmlStreamReader xml("<page>");
    while (!xml.atEnd()) xml.readNext();
    return QStringList{xml.errorString(), faultOf("{\n  \"Face\" 1}"), faultOf(R"({"Face": "six"})")};
  };
  const QStringList english = faults();
  EXPECT_EQ(english, QStringList({"Premature end of document.", "There is a mistake in line 2, column 10.",
                                  "“Face” has no valid value."}));
  Res::SetCurrentCulture("fr-FR");
  EXPECT_EQ(faults(), QStringList({"Fin de document inattendue.", "Il y a une erreur à la ligne 2, colonne 10.",
                                   "« Face » n’a pas de valeur valide."}));
  Res::SetCurrentCulture("de-DE");
  EXPECT_EQ(faults(), english);
  Res::ResetCurrentCulture();
}

}  // namespace
}  // namespace Ivra::Testing
