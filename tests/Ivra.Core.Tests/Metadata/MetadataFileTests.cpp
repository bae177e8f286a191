#include <gmock/gmock.h>
#include <QStringConverter>

#include "Ivra.Core/Metadata/EncodingHelper.h"
#include "Support/LogRecorder.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Core {
namespace {

using namespace Testing;
using testing::ElementsAre, testing::IsEmpty;

TEST(EncodingHelper, ReadsLinesInTheCharacterSetOfTheirAuthor) {
  const QString french =
      "Le vélo préféré de la fenêtre a été vendu à un élève très âgé, près de la forêt où il a dîné.";
  const QByteArray utf16 = QStringEncoder(QStringConverter::Utf16LE)(QString("日本語").repeated(5) + "\r\n一\r\n");
  const struct {
    const char* Why;
    QByteArray Bytes;
    QStringList Lines;
  } cases[] = {
      {"empty", "", {}},
      {"every line end", "a\r\nb\nc\rd\n", {"a", "b", "c", "d"}},
      {"a mark is no text", "\xEF\xBB\xBFvélo", {"vélo"}},
      {"UTF-16", QByteArray("\xFF\xFE\xE9\0\n\0b\0", 8), {"é", "b"}},
      {"UTF-16 without a mark", QByteArray("\xE9\0;\0\n\0b\0", 8), {"é;", "b"}},
      {"UTF-16 the other way round", QByteArray("\0\xE9\0;\0\n\0b", 8), {"é;", "b"}},
      {"UTF-32 without a mark", QByteArray("\xE9\0\0\0\n\0\0\0b\0\0\0", 12), {"é", "b"}},
      {"UTF-16 with few letters of ASCII", utf16, {QString("日本語").repeated(5), "一"}},
      {"Western European", french.toLatin1(), {french}},
      {"too short to tell", "1;\xE9", {"1;é"}},
      {"Swiss prices",
       QByteArray("Fl\xE4") + "che" +
           QByteArray(";1\x92"
                      "850.00")
               .repeated(20),
       {"Fläche" + QString(";1’850.00").repeated(20)}},
      {"Dutch countries",
       "Id;Land\nRome;Itali\xEB;\x80 640\nBrugge;Belgi\xEB;\x80 290",
       {"Id;Land", "Rome;Italië;€ 640", "Brugge;België;€ 290"}},
      {"Belgian days",
       "A;\xBD dag\nB;\xBD dag\nC;Belgi\xEB\nD;\xBD dag",
       {"A;½ dag", "B;½ dag", "C;België", "D;½ dag"}},
      {"flats", "A;45 m\xB2\nB;60 m\xB2\nC;75 m\xB2", {"A;45 m²", "B;60 m²", "C;75 m²"}},
      {"Czech countries",
       "Id;Zem\xEC\nRioja;\x8A"
       "pan\xEClsko;290 K\xE8\nBarolo;It\xE1lie;890 K\xE8",
       {"Id;Země", "Rioja;Španělsko;290 Kč", "Barolo;Itálie;890 Kč"}},
      {"Polish countries, from an old Mac",
       "Id;Pa\xC4stwo\nRioja;Hiszpania;49 z\xB8\nBarolo;W\xB8ochy;129 z\xB8\nTokaj;W\xABgry;59 z\xB8",
       {"Id;Państwo", "Rioja;Hiszpania;49 zł", "Barolo;Włochy;129 zł", "Tokaj;Węgry;59 zł"}},
      {"Greek", QByteArray("\xC1\xE8\xDE\xED\xE1 ").repeated(8), {QString("Αθήνα ").repeated(8)}},
      {"Japanese",
       QByteArray("\x82\xB1\x82\xF1\x82\xC9\x82\xBF\x82\xCD").repeated(8),
       {QString("こんにちは").repeated(8)}},
  };
  const TempFolder folder;
  for (const auto& c : cases) {
    folder.Write("data.csv", c.Bytes);
    EXPECT_EQ(WaitFor(EncodingHelper::GetStringsAsync(folder.File("data.csv"))), c.Lines) << c.Why;
  }
}

TEST(EncodingHelper, LogsAFileThatCannotBeRead) {
  const LogRecorder log;
  EXPECT_THAT(WaitFor(EncodingHelper::GetStringsAsync(TempFolder().File("gone.csv"))), IsEmpty());
  EXPECT_TRUE(log.Contains("Error reading text file "));
}

}  // namespace
}  // namespace Ivra::Core
