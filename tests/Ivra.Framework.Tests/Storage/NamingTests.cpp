#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.Framework/Storage/TextCoding.h"
#include "Ivra.Framework/Storage/Tools.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

TEST(Names, AreMadeSafe) {
  const std::tuple<QString, int, QString> cases[] = {{"a:b/c?\t.txt", 0, "a_b_c__.txt"},
                                                     {"Quarterly report.pptx", 10, "Quarterly…"},
                                                     {"abc", 3, "abc"},
                                                     {"..", 0, "__"},
                                                     {"", 5, ""}};
  for (const auto& [name, limit, safe] : cases) EXPECT_EQ(Tools::GetSafeFilename(name, limit), safe);
}

TEST(Names, CarryASortNumberAndAFriendlyName) {
  const struct {
    QString Name;
    std::optional<int> Number;
    QString Padded, Friendly;
  } cases[] = {
      {"01 - Intro.pptx", 1, "001 - Intro.pptx", "Intro"},
      {"10 – L'été.jpg", 10, "010 – L'été.jpg", "L'été"},
      {"7_Bond.mp4", 7, "007_Bond.mp004", "Bond"},
      {"Chapter 112", 12, "Chapter 112", "Chapter 112"},
      {"2024.txt", 20, "2024.txt", "2024"},
      {"12", 12, "012", "12"},
      {"12 .jpg", 12, "012 .jpg", ""},
      {"a5b", {}, "a5b", "a5b"},
      {".hidden", {}, ".hidden", ""},
      {"1 \u1112\u1161\u11AB.jpg", 1, "001 \u1112\u1161\u11AB.jpg", "\uD55C"},  // Korean from a Mac
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Tools::GetSortNumber(c.Name), c.Number) << c.Name;
    EXPECT_EQ(Tools::NormalizeSortNumber(c.Name, 3), c.Padded);
    EXPECT_EQ(Tools::GetFriendlyName(c.Name, FilePath("/x") / c.Name), c.Friendly);
  }
  EXPECT_EQ(Tools::GetFriendlyName("1 v1.2.tar.gz", {}, "tar.gz"), "v1.2");
}

TEST(Names, AreFoundInAnyLetterCaseAndWithTheirAccentsStoredEitherWay) {
  const QString composed = "\u00C9t\u00E9.jpg", apart = "E\u0301te\u0301.jpg";
  const struct {
    QStringList Names;
    QString Wanted;
    int Found;
  } cases[] = {
      {{"a.jpg", "A.jpg"}, "A.jpg", 1},  {{"b.jpg", "a.JPG", "A.jpg"}, "a.jpg", 1},
      {{apart, composed}, composed, 1},  {{apart, composed.toUpper()}, composed, 1},
      {{"Ete.jpg", apart}, composed, 1}, {{"Ete.jpg", composed.toLower()}, apart.toUpper(), 1},
      {{"Ete.jpg"}, composed, 1},  // none
  };
  for (const auto& c : cases)
    EXPECT_EQ(Framework::FindByName(c.Names, c.Wanted) - c.Names.begin(), c.Found) << c.Wanted;
}

TEST(Names, AreFoundBehindTheNumbersThatTheirFolderHasNow) {
  const struct {
    const char* Why;
    QStringList Names;
    QString Wanted;
    int Found;
  } cases[] = {
      {"numbered", {"1 - Cards.pdf", "2 - Sales.pdf"}, "sales.pdf", 1},
      {"numbered anew", {"1 - Cards.pdf", "2 - Sales.pdf"}, "7 - Sales.pdf", 1},
      {"with accents stored otherwise", {"1 - E\u0301te\u0301.pdf"}, "\u00C9t\u00E9.pdf", 0},
      {"its own number counts", {"1 - 2024 Prices.pdf", "2 - 2025 Prices.pdf"}, "2025 Prices.pdf", 1},
      {"the whole name goes first", {"1 - Prices.pdf", "2 - 2025 Prices.pdf"}, "2025 Prices.pdf", 1},
      {"namesakes that changed places", {"1 - 2 - Card.png", "2 - 1 - Card.png"}, "1 - Card.png", 1},
      {"a name of digits only", {"1 - 2024.pdf", "2 - 2025.pdf"}, "2025.pdf", 1},
      {"exactly that name", {"1 - 2 - Card.png", "2 - Card.png"}, "2 - Card.png", 1},
      {"either of two", {"1 - Prices.pdf", "2 - Prices.pdf"}, "2025 Prices.pdf", 2},
      {"either of two whole ones", {"1 - Card.png", "2 - Card.png", "3 - 2 - Card.png"}, "Card.png", 3},
      {"numbered by hand", {"04 Cards.pdf", "06 Sales.pdf"}, "05 Sales.pdf", 1},
      {"among many by hand", {"099 Cards.pdf", "100 Sales.pdf"}, "099 Sales.pdf", 2},
      {"its first number by hand", {"04 Cards.pdf", "05 Sales.pdf"}, "Sales.pdf", 1},
      {"another page by hand", {"02.jpg"}, "01.jpg", 1},
      {"another day", {"04.05. Minutes.pdf"}, "03.05. Minutes.pdf", 1},
      {"another article", {"0816 Bolt.pdf"}, "0815 Bolt.pdf", 1},
      {"another house", {"14 Main Street.pdf"}, "12 Main Street.pdf", 1},
      {"another day's", {"20240624 - Minutes.pdf"}, "20240517 - Minutes.pdf", 1},
      {"another team's", {"047148 - Piers.pdf", "12345 - Piers.pdf"}, "023870 - Piers.pdf", 2},
      {"a team's, which the editor has numbered", {"3 - Piers.pdf", "47148 - Piers.pdf"}, "23870 - Piers.pdf", 0},
      {"a team's, where the editor has taken its number back", {"23870 - Piers.pdf"}, "3 - Piers.pdf", 0},
      {"a day's, written otherwise", {"20240517 - Minutes.pdf"}, "20240517 Minutes.pdf", 0},
      {"among thousands", {"02025 - Card.png"}, "02024 - Card.png", 0},
      {"a folder that its author had numbered", {"1 - Valves", "2 - Pumps"}, "1. Pumps", 1},
      {"only a part", {"1 - My Sales.pdf", "2Sales.pdf"}, "Sales.pdf", 2},
  };
  for (const auto& c : cases) EXPECT_EQ(Framework::FindWritten(c.Names, c.Wanted) - c.Names.begin(), c.Found) << c.Why;
}

TEST(Names, NameTheirGroups) {
  const struct {
    QString Name;
    Framework::GroupsAndName Split;
    QString Friendly;
  } cases[] = {
      {"Sales,Europe,03 - Leads", {{"Sales", "Europe"}, "03 - Leads"}, "Leads"},
      {"01 - Retail, 03 - Leads", {{"Retail"}, " 03 - Leads"}, "03 - Leads"},
      {"Shoes , ,", {{}, "Shoes"}, "Shoes"},
      {"2026-10 Fair", {{}, "2026-10 Fair"}, "2026-10 Fair"},
      {"2021,Sales,Paris", {{"2021", "Sales"}, "Paris"}, "Paris"},
      {"2026 Fair,Paris", {{"2026 Fair"}, "Paris"}, "Paris"},
      {"A,,B", {{"A"}, "B"}, "B"},
      {",Solo", {{}, ",Solo"}, ",Solo"},
      {", ,", {{}, ""}, ""},
  };
  for (const auto& c : cases) {
    const auto folder = FolderAt(FilePath("/x") / c.Name);
    EXPECT_EQ(GetGroupsAndName(*folder), c.Split) << c.Name;
    EXPECT_EQ(GetFriendlyNameWithoutGroups(*folder), c.Friendly);
  }
}

TEST(Paths, AreToldFromTheFolderThatHoldsTheRoot) {
  const std::array<QString, 3> cases[] = {
      {"/Data/Universe/", "/data/Universe/My Board/x.jpg", "Universe/My Board/x.jpg"},
      {"/Data/Universe", "/Data/Universe", "Universe"},
      {"/Data/Universe", "/data/universe", ""},
      {"C:\\A\\B\\R", "C:\\A\\X\\y", "../X/y"},
      {"/Data/Uni", "/Data/Universe/x", "Universe/x"},
      {"/Data/Universe", "/Data", "../Data"},
  };
  for (const auto& [root, path, relative] : cases) EXPECT_EQ(Tools::GetRelativePath(root, path), relative) << path;
}

TEST(Texts, AreReadByTheirMarkAndAsPairs) {
  const TempFolder disk;
  const auto file = FileAt(disk / "link.txt");
  for (const auto encoding : {UnicodeEncoding::Utf8, UnicodeEncoding::Utf16LE, UnicodeEncoding::Utf16BE}) {
    WaitFor(file->WriteTextAsync("é = b = c\r\nplain\r=x\nk=\n\nk = \n", encoding));
    EXPECT_EQ(WaitFor(file->ReadLinesAsync()), QStringList({"é = b = c", "plain", "=x", "k=", "", "k = "}));
    EXPECT_EQ(WaitFor(ReadAsKeyValuePairsAsync(file)),
              (std::vector<std::pair<QString, QString>>{{"é", "b = c"}, {"k", ""}}));
  }
  EXPECT_EQ(Framework::DecodeText(QByteArray("\xFF\xFE\0\0a\0\0\0", 8)), "a");
  EXPECT_EQ(WaitFor(ReadManyAsync({disk.File("none"), nullptr, FileAt(disk.Write("one", "1"))})),
            (std::vector<std::optional<QByteArray>>{std::nullopt, std::nullopt, "1"}));
}

}  // namespace
}  // namespace Ivra::Testing
