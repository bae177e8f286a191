/*
 * Compares the English and French text tables in the program's resources, library by library: both
 * must have the same keys, and each pair of texts the same placeholders.
 */
#include <gtest/gtest.h>

#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>

namespace Ivra::Testing {
namespace {

/// Fails for a table that two branches have left unreadable, or with two texts for one key.
QJsonObject readTable(const QString& path) {
  QFile file(path);
  EXPECT_TRUE(file.open(QFile::ReadOnly));
  const QByteArray text = file.readAll();
  const QJsonObject table = QJsonDocument::fromJson(text).object();
  // A repeated key is one entry in the object but two in the raw text, and an unreadable table
  // gives an empty object. The count relies on each key starting a line indented by two spaces.
  EXPECT_EQ(table.size(), text.count("\n  \"")) << path.toStdString();
  return table;
}

/// "{0} of {1:N0}" has "{0" and "{1".
QStringList placesIn(const QJsonValue& text) {
  static const QRegularExpression place("\\{\\d");
  QStringList places;
  for (auto found = place.globalMatch(text.toString()); found.hasNext();) places << found.next().captured();
  // Sorted because a translation may put its placeholders in another order; repeated ones still
  // count.
  places.sort();
  return places;
}

TEST(Texts, AreTheSameInBothLanguages) {
  const QDir libraries(":/Ivra/Strings");
  const QStringList names = libraries.entryList(QDir::Dirs);
  // Without this, a missing resource folder would let the loop pass with nothing compared.
  EXPECT_GT(names.size(), 20);
  for (const QString& name : names) {
    const QJsonObject english = readTable(libraries.filePath(name + "/en.json"));
    const QJsonObject french = readTable(libraries.filePath(name + "/fr.json"));
    EXPECT_EQ(english.keys(), french.keys()) << name.toStdString();
    for (const QString& key : english.keys())
      EXPECT_EQ(placesIn(english[key]), placesIn(french[key])) << key.toStdString();
  }
}

}  // namespace
}  // namespace Ivra::Testing
