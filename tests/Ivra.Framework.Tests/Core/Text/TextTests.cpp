#include <gmock/gmock.h>
#include <QScopeGuard>

#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Text/Interpolate.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Storage/TextCoding.h"

namespace Ivra::Framework {
namespace {

using testing::ElementsAre;
using testing::Pair;

std::optional<QString> lookUp(const QString& name) {
  const std::map<QString, QString> values{{"name", "Bob"}, {"b", "X"}, {"aX", "nested"}, {"odd", "{name}"}};
  return values.contains(name) ? std::optional(values.at(name)) : std::nullopt;
}

TEST(Interpolate, ReplacesWhatItKnows) {
  const std::pair<const char*, const char*> cases[] = {
      {"Hello {name}, {name}!", "Hello Bob, Bob!"},
      {"{unknown} {b}", "{unknown} X"},
      {"{{name}} is {name}", "{name} is Bob"},
      {"{a{b}}", "nested"},
      {"{z{b}}", "{zX}"},
      {"{{b}{b}}", "{XX}"},
      {"{odd}", "{name}"},
      {"{} { }", "{} { }"},
      {"{{name}", "{{name}"},
      {"{name}}", "{name}}"},
      {"} {name} {", "} Bob {"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(Interpolate(text, lookUp), expected) << text;
}

TEST(Interpolate, TakesAnyDepth) {
  const QString deep = QString("{a").repeated(200'000) + QString("}").repeated(200'000);
  EXPECT_EQ(Interpolate(deep, [](const QString&) { return QString("x"); }), "x");
}

TEST(Format, RoundsAsPeopleDo) {
  const struct {
    double Value;
    QStringView Format;
    const char* Text;
  } cases[] = {{1.005, u"N2", "1.01"},
               {-2.675, u"F2", "-2.68"},
               {0.285, u"P0", "29%"},
               {0.145, u"0%", "15%"},
               {1'356.915, u"#,0.00", "1,356.92"},
               {237'450, u"0,.#K", "237.5K"},
               {0.4999999999, u"N0", "0"},
               {-0.004, u"N2", "0.00"},
               {999'999.5, u"C0", "$1,000,000"}};
  for (const auto& c : cases) EXPECT_EQ(FormatValue(c.Value, c.Format, QLocale("en_US")), c.Text) << c.Value;
}

TEST(Format, MarksAllThousandsOfAMillion) {
  EXPECT_EQ(FormatValue(1'250, u"N0", QLocale("es-ES")), "1250");
  EXPECT_EQ(FormatValue(1'250'000, u"N0", QLocale("es-ES")), "1.250.000");
  EXPECT_EQ(FormatValue(950.5, u"C2", QLocale("pl-PL")), "950,50\u00A0zł");
  EXPECT_EQ(FormatValue(1'250'000, u"C2", QLocale("pl-PL")), "1\u00A0250\u00A0000,00\u00A0zł");
}

TEST(Culture, SizesAreReadInTheUsersLanguage) {
  const auto restore = qScopeGuard([before = QLocale()] { QLocale::setDefault(before); });
  const std::tuple<const char*, qint64, const char*> cases[] = {
      {"C", 0, "0 B"},           {"C", 1023, "1023 B"},           {"C", 2560, "3 KB"},
      {"C", -2048, "-2 KB"},     {"C", 1610612736, "1.5 GB"},     {"C", INT64_MIN, "-8 EB"},
      {"fr_FR", 1023, "1023 o"}, {"fr_FR", 1610612736, "1,5 Go"},
  };
  for (const auto& [language, count, expected] : cases) {
    QLocale::setDefault(QLocale(language));
    EXPECT_EQ(GetBytesReadable(count), expected);
  }
}

TEST(Culture, DatesAreEnglishWhereTheDesktopIsWrittenFromTheRight) {
  const auto restore = qScopeGuard([before = QLocale()] { QLocale::setDefault(before); });
  const struct {
    const char *Desktop, *Universe, *Month;
  } cases[] = {
      {"ar_SA", nullptr, "March"},
      {"he_IL", nullptr, "March"},
      {"de_DE", nullptr, "März"},
      {"en_US", "ar_EG", "مارس"},
  };
  for (const auto& c : cases) {
    QLocale::setDefault(QLocale(c.Desktop));
    const QLocale culture = c.Universe ? QLocale(c.Universe) : CurrentCulture();
    EXPECT_EQ(FormatValue(QDate(2026, 3, 9), u"MMMM", culture), c.Month) << c.Desktop;
  }
}

TEST(Culture, AMachineWithoutALanguageSortsLikeADictionary) {
  EXPECT_LT(CompareForUser(u"apple", u"Banana"), 0);
  EXPECT_LT(CompareForUser(u"été", u"fall"), 0);
  EXPECT_EQ(CompareForUser(u"photo", u"PHOTO", Qt::CaseInsensitive), 0);
}

TEST(Culture, NamesWithNumbersComeInTheOrderInWhichPeopleLookForThem) {
  const QStringList names{"0,375 l", "0,75 l", "1,5 l", "9 l", "12 l", "Hall 9", "hall 10", "Hall 10 b", "Zürich"};
  for (qsizetype i = 1; i < names.size(); ++i) EXPECT_LT(CompareForUser(names[i - 1], names[i]), 0) << names[i];
  EXPECT_GT(CompareInDictionary(u"Hall 9", u"Hall 10"), 0);
  EXPECT_NE(CompareForUser(u"Hall 9", u"Hall 09"), 0);
}

TEST(StringExtensions, ASearchFindsWhatPeopleType) {
  const QStringList found[]{
      {"L’Été à Łódź", "l'ete", "lodz"},    {"Straße 9", "strasse", "STRAßE 9 "}, {"Søren – Ærø", "soren - aero"},
      {"Jose\u0301 ２０２６", "josé 2026"}, {"IĞDIR\u00a0m²", "ığdır m2"},
  };
  for (const QStringList& each : found)
    for (const QString& typed : each)
      EXPECT_TRUE(ToSearchable(each[0]).contains(ToSearchable(typed))) << each[0] << typed;
}

TEST(StringExtensions, TidiesTexts) {
  EXPECT_EQ(Hash("é"), "66ddcd97cfdeabb2f6fb8a999b4bc76f");
  EXPECT_EQ(CapitalizeFirstLetterForEachWord(" éLISE  de LA tour "), "Élise De La Tour");
  EXPECT_EQ(RemoveDiacritics("Crème brûlée"), "Creme brulee");
  EXPECT_EQ(ToSearchable("Œuvres d’ÉTÉ"), "oeuvres d'ete");
  EXPECT_EQ(Truncate("abcdef", 4, u'…'), "abc…");
  EXPECT_EQ(Truncate("a😀b", 2), "a");
}

TEST(StringExtensions, ReadsNumbersAsPeopleAndSpreadsheetsWriteThem) {
  const struct {
    const char* Culture;
    QString Text;
    std::optional<double> Number;
  } cases[] = {
      {"fr-FR", "1120.5", 1120.5},
      {"fr-FR", "1 120,5", 1120.5},
      {"de-DE", "1.290", 1290},
      {"de-AT", "1.290", 1290},
      {"de-CH", "1.290", 1.29},
      {"da-DK", "1.250 kr.", 1250},
      {"de-DE", "0.125 €", 0.125},
      {"en-GB", "0,125", 0.125},
      {"fr-FR", "1.290", 1.29},
      {"de-CH", "1,290", 1.29},
      {"fr-FR", "1\u202F290,00\u00A0€", 1290},
      {"fr-FR", " -3,50 € ", -3.5},
      {"de-DE", "1.290 €", 1290},
      {"de-DE", "1.290,00 €", 1290},
      {"en-US", "€1,290.00", 1290},
      {"en-US", "-$5", -5},
      {"fr-FR", "12€50", {}},
      {"fr-FR", "3 €/m²", {}},
      {"fr-FR", "12 %", {}},
      {"fr-FR", "dès 12 €", {}},
      {"fr-FR", "€", {}},
      {"fr-FR", "12.50 €", 12.5},
      {"de-DE", "€ 12.50", 12.5},
      {"es-ES", "1.290 €", 1290},
      {"fr-FR", "1.290,00 €", 1290},
      {"de-DE", "1 290,50 €", 1290.5},
      {"de-DE", "1'290.50", 1290.5},
      {"fr-FR", "-1,234,567.5", -1234567.5},
      {"de-DE", "1.290,-- €", 1290},
      {"fr-FR", "1.290,-", 1290},
      {"fr-FR", "12.05.2026", {}},
      {"de-DE", "1.290-", {}},
      {"de-DE", "1.290,00- €", -1290},
      {"de-CH", "CHF 1'290-", {}},
      {"de-CH", "1'290.50-", -1290.5},
      {"en-US", "(1,250.00)", -1250},
      {"en-US", "($1,250.50)", -1250.5},
      {"en-US", "$ (1,250.50)", -1250.5},
      {"de-DE", "(1.250,00 €)", -1250},
      {"de-CH", "(1’250.00) CHF", -1250},
      {"en-US", "(-5)", {}},
      {"en-US", "1,250-1,300", {}},
      {"en-US", "95-", {}},
      {"de-DE", "1 290 €", 1290},
      {"de-DE", "£18,869.71", {}},
      {"de-DE", "$12.50", 12.5},
      {"fr-FR", "1.290 €", 1290},
      {"sv-SE", "1\u00A0290,00\u00A0kr", 1290},
      {"de-CH", "CHF 1'290.-", 1290},
      {"de-CH", "CHF 1.532", {}},
      {"de-DE", "1.290,00 EUR", 1290},
      {"de-DE", "1 290,00 kr", {}},
      {"da-DK", "1.290,00 kr", 1290},
      {"pt-BR", "-R$ 12,50", -12.5},
      {"nb-NO", "kr\u00A0-12", -12},
      {"sv-SE", "kronljus 12", {}},
      {"C", "12 kr", {}},
  };
  for (const auto& c : cases)
    EXPECT_EQ(ReadNumber(c.Text, QLocale(c.Culture)), c.Number) << c.Culture << ' ' << c.Text.toStdString();
}

TEST(TextCoding, ReadsTablesAsSpreadsheetsAndPeopleWriteThem) {
  const QList<QStringList> expected{
      {"id", "Text", "5"}, {"1", "a\n\"b\"; c", ""}, {"2", "19\"", "\"Gull\" or \"Tern\""}, {"3", "\"stray", "7"}, {""},
      {"4", "", "8"}};
  EXPECT_EQ(SplitTable(";;\n\"id\";\"Text\";5\r\n1;\"a\r\n\"\"b\"\"; c\";\n2;19\";\"Gull\" or \"Tern\"\n"
                       "3;\"stray;7\r\r4;\"\";8"),
            expected);

  const QList<QStringList> ditto{{"id", "Group"}, {"1", "\""}, {"", ""}, {"2", "\""}, {"3", "Saws\n7 1/4\""}};
  EXPECT_EQ(SplitTable("id;Group\n1;\"\n;\n2;\"\n3;\"Saws\n7 1/4\"\"\""), ditto);

  const QList<QStringList> typed{{"id", "Maker", "Size"}, {"1", "Gull", "7\""}, {"2", "\"", "\""},  {"3", "\""},
                                 {"4", "\"", "9\""},      {"5", "\""},          {"6", "a; b", "\""}};
  EXPECT_EQ(SplitTable("id;Maker;Size\n1;Gull;7\"\n2;\";\"\n3;\"\n4;\";9\"\n5;\"\n6;\"a; b\";\""), typed);

  const QList<QStringList> cut{{"id", "Maker", "Size"}, {"1", "\"A text that was", "5"}, {"2", "Gull", "7\""}};
  EXPECT_EQ(SplitTable("id;Maker;Size\n1;\"A text that was;5\n2;Gull;7\""), cut);

  // Each of its lines could be a row, too.
  const QList<QStringList> lines{{"id", "Text", "Size"}, {"1", "a", "Oil\nParis; 1890; x"}, {"2", "\nb;\n", "5"}};
  EXPECT_EQ(SplitTable("id;Text;Size\n1;a;\"Oil\nParis; 1890; x\"\n2;\"\nb;\n\";5"), lines);
}

TEST(StringExtensions, ReadsPairsBackAndSkipsHalves) {
  const auto pairs = ReadAsKeyValuePairs("=x\nk=\r\nk2 : v2\rtime = 10:30\nplain");
  EXPECT_THAT(pairs, ElementsAre(Pair("k2", "v2"), Pair("time", "10:30")));
  EXPECT_EQ(ReadAsKeyValuePairs(ToFriendlyString(pairs)), pairs);
}

TEST(StringExtensions, KnowsGlyphCodes) {
  for (const char* text : {"E700", "\\uE700", " U+e700 ", "&#xE700;", "\uE700"})
    EXPECT_EQ(TryGetGlyph(text), QString(QChar(0xE700))) << text;
  for (const char* text : {"", "e", "1234", "E70", "EXYZ", "&#xE700"}) EXPECT_FALSE(TryGetGlyph(text)) << text;
}

TEST(StringExtensions, ChecksAddresses) {
  EXPECT_TRUE(IsValidEmail("Ann.O'Neil+x@Mail.example.org"));
  for (const QString& text :
       QStringList{"", "ann@host", "a..b@x.org", "a@x.org\n", "a@" + QString("a-").repeated(9999)})
    EXPECT_FALSE(IsValidEmail(text)) << text.left(20);
}

TEST(StringExtensions, ReadsAQueryInAnyLetterCase) {
  auto query = ParseQueryString(QUrl("kova://open?path=a%20b&uid=1&UID=7&flag"));
  EXPECT_THAT(query, ElementsAre(Pair("flag", ""), Pair("path", "a%20b"), Pair("uid", "7")));
}

}  // namespace
}  // namespace Ivra::Framework
