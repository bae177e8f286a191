#include "Ivra.Framework/Services/Res.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLibraryInfo>
#include <QLoggingCategory>
#include <QTranslator>
#include <mutex>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Culture.h"

namespace Ivra::Framework::Res {
namespace {

constexpr Logger logger{"Res"};

std::recursive_mutex guard;  // A table that a language lacks makes Qt ask for the text of that failure.
std::optional<QLocale> chosenCulture;
QHash<QString, QString> texts;  // In `loadedLanguage`, as are the next.
QTranslator qtTexts;
QLocale::Language loadedLanguage = QLocale::AnyLanguage;

QLocale currentCulture() { return chosenCulture ? *chosenCulture : CurrentCulture(); }

/// The texts of all libraries in one language.
QHash<QString, QString> readTables(QLocale::Language language) {
  QHash<QString, QString> found;
  const QDir libraries(":/Ivra/Strings");
  for (const QString& library : libraries.entryList(QDir::Dirs)) {
    QFile file(libraries.filePath(library + '/' + QLocale::languageToCode(language) + ".json"));
    if (!file.open(QFile::ReadOnly)) continue;
    const QJsonObject table = QJsonDocument::fromJson(file.readAll()).object();
    for (auto entry = table.begin(); entry != table.end(); ++entry) {
      Q_ASSERT_X(!found.contains(entry.key()), "Res", qPrintable("Two libraries have the key " + entry.key()));
      if (const QString text = entry->toString(); !text.isEmpty()) found.insert(entry.key(), text);
    }
  }
  return found;
}

void loadTables() {
  QLocale::Language language = currentCulture().language();
  if (std::exchange(loadedLanguage, language) == language) return;
  texts = readTables(QLocale::English);
  if (language != QLocale::English) {
    QHash<QString, QString> own = readTables(language);
    if (own.isEmpty()) own = readTables(language = CurrentCulture().language());
    if (own.isEmpty()) language = QLocale::English;  // Qt's words stand in the same sentences.
    texts.insert(own);
  }
  (void)qtTexts.load(QLocale(language), "qtbase", "_", QLibraryInfo::path(QLibraryInfo::TranslationsPath));
}

void choose(std::optional<QLocale> culture, QLocale::Territory country = QLocale::AnyTerritory) {
  const std::scoped_lock lock(guard);
  chosenCulture = std::move(culture);
  ChooseMoneyOf(country);
}

QString formatForm(qint64 count, const QVariant& argument, const QString& many, const QString& one,
                   const QString& zero) {
  const QString& key = count == 0 ? zero : count == 1 ? one : many;
  return key.isEmpty() ? QString() : Res::FormatList(key, std::span(&argument, count == 0 ? 0 : 1));
}

/// Answers Qt, whose words many failures quote, and Core, which stands below the tables: `qtTrId(key)`.
class Translator final : public QTranslator {
 public:
  bool isEmpty() const override { return false; }

  QString translate(const char* context, const char* text, const char* meaning, int count) const override {
    if (!context) return TryGet(text).value_or(QString());
    const std::scoped_lock lock(guard);
    loadTables();
    return qtTexts.translate(context, text, meaning, count);
  }
};

void installTranslator() {
  (void)QLoggingCategory::defaultCategory();  // Qt 6.8 asks for words while it makes this, and they need it themselves.
  static Translator translator;
  QCoreApplication::installTranslator(&translator);
}
Q_COREAPP_STARTUP_FUNCTION(installTranslator)

}  // namespace

std::optional<QString> TryGet(const QString& key) {
  const std::scoped_lock lock(guard);
  loadTables();
  const auto found = texts.constFind(key);
  return found == texts.cend() ? std::nullopt : std::optional(*found);
}

QString Get(const QString& key) { return Get(key, '[' + key + ']'); }

QString Get(const QString& key, const QString& defaultText) { return TryGet(key).value_or(defaultText); }

QString FormatList(const QString& key, std::span<const QVariant> arguments) {
  if (const auto pattern = TryGet(key)) {
    const QString text = Framework::FormatList(*pattern, arguments).normalized(QString::NormalizationForm_C);
    constexpr QChar leftToRight(0x200E);  // Or an Arabic name at its start would turn the whole sentence round.
    return text.isRightToLeft() ? leftToRight + text : text;
  }
  QStringList shown;
  for (const QVariant& argument : arguments) shown.append(argument.toString());
  return '[' + key + "](" + shown.join(", ") + ')';
}

QString FormatWithCount(qint64 count, const QString& manyKey, const QString& oneKey, const QString& zeroKey) {
  return formatForm(count, count, manyKey, oneKey, zeroKey);
}

QString FormatWithEnumeration(const QStringList& items, const QString& manyKey, const QString& oneKey,
                              const QString& zeroKey) {
  // Else "a, b, c and 5 more": a notice has room for a dozen lines, and must still say what became of them.
  constexpr qsizetype most = 10, mostLetters = 300;
  QStringList named = items.first(items.size() > most ? most - 1 : items.size());
  while (named.size() > 1 && named.join(", ").size() > mostLetters) named.removeLast();
  if (named.size() < items.size()) named << Res::Format("AndMore", items.size() - named.size());
  const QString last = named.isEmpty() ? QString() : named.takeLast();
  const QString listed = named.isEmpty() ? last : named.join(", ") + ' ' + Res::Get("And") + ' ' + last;
  return formatForm(items.size(), listed, manyKey, oneKey, zeroKey);
}

QLocale GetCurrentCulture() {
  const std::scoped_lock lock(guard);
  return currentCulture();
}

bool SetCurrentCulture(const QString& name) {
  logger.Info("Setting UI culture to '" + name + "'");
  if (name.isEmpty()) return false;
  QLocale culture(name);
  if (culture.language() == QLocale::C) {
    logger.Error("Could not set culture to " + name);
    return false;
  }
  const QLocale::Territory country = QLocale::codeToTerritory(name.section('-', 1).section('-', -1));
  // Qt gives "en-US" for "en-FR": only Americans write the month first.
  if (culture.name() == "en_US" && country != QLocale::AnyTerritory && country != QLocale::UnitedStates)
    culture = QLocale("en-GB");
  choose(culture, country);
  return true;
}

void ResetCurrentCulture() { choose(std::nullopt); }

QString GetTextResource(const QString& path) {
  QFile file(path);
  if (file.open(QFile::ReadOnly)) return QString::fromUtf8(file.readAll());
  logger.Error("Failed to get resource from uri", std::make_exception_ptr(Exception(path + ": " + file.errorString())));
  return {};
}

}  // namespace Ivra::Framework::Res
