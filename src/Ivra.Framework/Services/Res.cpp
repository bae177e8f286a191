#include "Ivra.Framework/Services/Res.h"

#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <mutex>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Culture.h"

namespace Ivra::Framework::Res {
namespace {

constexpr Logger logger{"Res"};

std::mutex guard;
QStringList assemblies;
std::optional<QLocale> chosenCulture;
QHash<QString, QString> texts;  // Of the first `loadedAssemblies`, in `loadedLanguage`.
QLocale::Language loadedLanguage = QLocale::AnyLanguage;
qsizetype loadedAssemblies = 0;

QLocale currentCulture() { return chosenCulture ? *chosenCulture : CurrentCulture(); }

bool loadTable(QString assembly, const QString& language) {
  QFile file(":/" + assembly.replace('.', '/') + "/Strings/" + language + ".json");
  if (!file.open(QFile::ReadOnly)) return false;
  const QJsonObject table = QJsonDocument::fromJson(file.readAll()).object();
  for (auto entry = table.begin(); entry != table.end(); ++entry)
    if (const QString text = entry->toString(); !text.isEmpty()) texts.insert(entry.key(), text);
  return true;
}

void loadNewTables() {
  const QLocale::Language language = currentCulture().language();
  if (std::exchange(loadedLanguage, language) != language) {
    texts.clear();
    loadedAssemblies = 0;
  }
  for (; loadedAssemblies < assemblies.size(); ++loadedAssemblies) {
    const QString& assembly = assemblies[loadedAssemblies];
    if (!loadTable(assembly, "en")) logger.Error("Could not get resource loader for " + assembly);
    if (language != QLocale::English) loadTable(assembly, QLocale::languageToCode(language));
  }
}

void choose(std::optional<QLocale> culture) {
  const std::scoped_lock lock(guard);
  chosenCulture = std::move(culture);
}

QString formatForm(qint64 count, const QVariant& argument, const QString& many, const QString& one,
                   const QString& zero) {
  const QString& key = count == 0 ? zero : count == 1 ? one : many;
  return key.isEmpty() ? QString() : Res::FormatList(key, std::span(&argument, count == 0 ? 0 : 1));
}

}  // namespace

void AddAssembly(const QString& name) {
  const std::scoped_lock lock(guard);
  if (!assemblies.contains(name)) assemblies.append(name);
}

std::optional<QString> TryGet(const QString& key) {
  const std::scoped_lock lock(guard);
  loadNewTables();
  const auto found = texts.constFind(key);
  return found == texts.cend() ? std::nullopt : std::optional(*found);
}

QString Get(const QString& key) { return Get(key, '[' + key + ']'); }

QString Get(const QString& key, const QString& defaultText) { return TryGet(key).value_or(defaultText); }

QString FormatList(const QString& key, std::span<const QVariant> arguments) {
  if (const auto pattern = TryGet(key)) return Framework::FormatList(*pattern, arguments);
  QStringList shown;
  for (const QVariant& argument : arguments) shown.append(argument.toString());
  return '[' + key + "](" + shown.join(", ") + ')';
}

QString FormatWithCount(qint64 count, const QString& manyKey, const QString& oneKey, const QString& zeroKey) {
  return formatForm(count, count, manyKey, oneKey, zeroKey);
}

QString FormatWithEnumeration(const QStringList& items, const QString& manyKey, const QString& oneKey,
                              const QString& zeroKey) {
  const QString listed = items.size() < 2
                             ? items.value(0)
                             : items.first(items.size() - 1).join(", ") + ' ' + Res::Get("And") + ' ' + items.last();
  return formatForm(items.size(), listed, manyKey, oneKey, zeroKey);
}

QLocale GetCurrentCulture() {
  const std::scoped_lock lock(guard);
  return currentCulture();
}

bool SetCurrentCulture(const QString& name) {
  logger.Info("Setting UI culture to '" + name + "'");
  if (name.isEmpty()) return false;
  const QLocale culture(name);
  if (culture.language() == QLocale::C) {
    logger.Error("Could not set culture to " + name);
    return false;
  }
  choose(culture);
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
