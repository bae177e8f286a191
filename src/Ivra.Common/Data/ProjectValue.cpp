#include "Ivra.Common/Data/ProjectValue.h"

#include <QScopedValueRollback>
#include <map>

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Project/IProject.h"
#include "Ivra.Sdk/Settings/ISettings.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::Common {
namespace {

constexpr Logger logger{"ProjectValue"};

// What stands beside a value, below its key.
constexpr auto ValueName = "value";
constexpr auto DisplayName = "valueString";
constexpr auto NoValueName = "novalue";

bool IsSingleValue(QStringView key) {
  return !key.isEmpty() && !key.startsWith('$') && !key.startsWith('/') && !key.startsWith(u"*.");
}

bool LiesBelow(QStringView key, QStringView parent) {
  return key.size() > parent.size() && key[parent.size()] == '.' && key.startsWith(parent, Qt::CaseInsensitive);
}

bool isForgetting = false;
bool isAnswering = false;

/// What a kiosk's visitor has found at a key. All who ask for that value share it, and the last one puts it back.
struct Visit {
  std::weak_ptr<MetadataContainer> Data;
  QString Key;
  Json Value;
  QString Display;

  ~Visit() {
    const QScopedValueRollback forgetting(isForgetting, true);
    if (const auto data = Data.lock()) ProjectValue(data, Key, ProjectValue::Lasts::WithProject).Set(Value, Display);
  }
};

/// Null where nobody has to forget anything.
std::shared_ptr<Visit> VisitAt(const std::shared_ptr<MetadataContainer>& data, const QString& key, const Json& value,
                               const QString& display) {
  const auto settings = TryResolve<ISettings>();
  if (!settings || !settings->Get(Settings::Kiosk)) return nullptr;
  static std::map<std::pair<const MetadataContainer*, QString>, std::weak_ptr<Visit>> all;
  std::erase_if(all, [](const auto& entry) {
    const auto visit = entry.second.lock();
    return !visit || visit->Data.expired();
  });
  std::weak_ptr<Visit>& known = all[{data.get(), key}];
  auto visit = known.lock();
  if (!visit) known = visit = MakeShared<Visit>(data, key, value, display);
  return visit;
}

}  // namespace

bool IsConcerned(QStringView key, QStringView changed) {
  return changed.isEmpty() || changed.startsWith('$') || key.compare(changed, Qt::CaseInsensitive) == 0 ||
         LiesBelow(key, changed) || LiesBelow(changed, key);
}

bool ProjectValue::IsForgetting() { return isForgetting; }

bool ProjectValue::IsAnswering() { return isAnswering; }

ProjectValue::ProjectValue(const std::shared_ptr<Sdk::IProject>& project, const QString& key, Lasts lasts)
    : ProjectValue(project ? std::shared_ptr<Core::MetadataContainer>(project, &project->Data()) : nullptr, key,
                   lasts) {}

ProjectValue::ProjectValue(const std::shared_ptr<Core::MetadataContainer>& data, const QString& key, Lasts lasts)
    : _key(key.toLower()) {
  if (!data || !IsSingleValue(_key)) return;
  _data = data;
  _known = stored();
  _listening = data->ValueChanged.Subscribe([this](const QString& changed) {
    if (!IsConcerned(_key, changed)) return;
    if (Json now = stored(); now != _known) {
      _known = std::move(now);
      Changed.Raise();
    }
  });
  if (lasts == Lasts::WhileAsked) _visit = VisitAt(data, _key, value(), Display());
}

Json ProjectValue::stored() const {
  const auto data = _data.lock();
  return data ? data->GetValue<Json>(_key) : _known;
}

Json ProjectValue::value() const { return _known.AsObject() ? _known[ValueName] : _known; }

std::optional<double> ProjectValue::Amount() const {
  const Json stored = value();
  if (!stored.AsString()) return Get<double>();
  const QString text = Framework::WithPlainDigits(*stored.AsString());
  const QLocale culture = Res::GetCurrentCulture();
  // "250K" is no number, but has a price in it: 250.
  return Framework::ReadNumber(text, culture) ? Framework::ReadPrice(text, culture) : std::nullopt;
}

QString ProjectValue::Display() const { return _known[DisplayName].ToText(); }

void ProjectValue::Set(const Json& value, const QString& display) { store(value, display, /*isNoValue=*/false); }

void ProjectValue::SetNoValue() { store("", "-", /*isNoValue=*/true); }

bool ProjectValue::HasNoValue() const { return Framework::TryFromJson<bool>(_known[NoValueName]).value_or(false); }

void ProjectValue::store(const Json& value, const QString& display, bool isNoValue) {
  const bool isNothing = value.IsNull() || (value == Json("") && !isNoValue);
  JsonObject entry = _known.AsObject() ? *_known.AsObject() : JsonObject();  // With the values below this one.
  for (const char* name : {ValueName, DisplayName, NoValueName}) entry.Remove(name);
  const bool isAlone = entry.IsEmpty();
  if (!isNothing) entry.Set(ValueName, value);
  if (!isNothing && !display.isEmpty()) entry.Set(DisplayName, display);
  if (isNoValue) entry.Set(NoValueName, true);

  Json wanted = entry;
  if (entry.IsEmpty()) wanted = {};
  if (isAlone && !isNothing && entry.Size() == 1) wanted = value;
  if (wanted == _known) return;

  const Json before = std::exchange(_known, wanted);
  const auto data = _data.lock();
  if (!data) return;
  const QScopedValueRollback answering(isAnswering, !isForgetting);
  try {
    // A plain write would merge with what is there, and keep the old text for reports.
    if (wanted.IsNull())
      data->Remove(_key);
    else
      data->SetValue(_key + ".json", Framework::PrintJsonText(wanted));
  } catch (const Exception&) {
    _known = before;
    logger.Warn(Format("Nothing can be stored at \"{0}\".", _key.left(80)), std::current_exception());
  }
}

}  // namespace Ivra::Common
