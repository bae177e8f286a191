/*
 * Collects the distinct values of a column, puts them in order, and keeps which of them are
 * chosen. Values pass through ToChoice() and are told apart by an identity string until Sort()
 * ends the round; derived filters replace single steps, such as the comparison. Stored and default
 * choices count only if they are among the available values, so loading has to follow the
 * collecting.
 */
#include "Ivra.CatalogPlugin/Filters/SetFilter.h"

#include <QRegularExpression>

#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Text/Culture.h"

namespace Ivra::CatalogPlugin {
namespace {

/// Tells the values of one column apart.
QString identityOf(const TypedValue& value) {
  if (const auto* date = std::get_if<QDateTime>(&value)) return QString::number(date->toMSecsSinceEpoch());
  return std::get<QString>(value);
}

Json toStored(const TypedValue& value) {
  if (const auto* date = std::get_if<QDateTime>(&value)) return date->toString("yyyy-MM-ddTHH:mm:ss");
  return std::get<QString>(value);
}

// Takes the first whole number with its sign, wherever it stands: "Étage 3" gives 3, and "R-1"
// gives -1. Without a number, "RDC" gives 0 and other labels 999, which puts them behind the
// numbered storeys.
int floorNumber(const QString& label) {
  static const QRegularExpression pattern("[-+]?\\d+");
  constexpr int last = 999;
  const QString text = label.toLower();
  bool isNumber = false;
  const int number = pattern.match(text).captured().toInt(&isNumber);
  return isNumber ? number : text.contains("rdc") ? 0 : last;
}

}  // namespace

bool SetFilter::Select(const TypedValue& value) {
  if (IsSelected(value)) return false;
  // In the modes other than Multiple, a new choice replaces the old one.
  if (!IsMultiple()) _selection.clear();
  _selection.append(value);
  return true;
}

void SetFilter::Reset() {
  _available.clear();
  _known.clear();
}

bool SetFilter::OnValueAdded(const PropertyValue& value) {
  const auto choice = ToChoice(value);
  if (!choice) return false;
  if (const QString identity = identityOf(choice->Value); !_known.contains(identity)) {
    _known.insert(identity);
    _available.append(*choice);
  }
  return true;
}

void SetFilter::Sort() {
  // The identities have done their work once the values are in; a new round has to begin with
  // Reset().
  _known.clear();
  std::vector<Choice> sorted(_available.begin(), _available.end());
  Framework::SafeSort(sorted, [this](const Choice& a, const Choice& b) { return CompareChoices(a, b); });
  _available = QList(sorted.begin(), sorted.end());
}

std::optional<SetFilter::Choice> SetFilter::ToChoice(const PropertyValue& value) const {
  if (!std::holds_alternative<QString>(value.Value)) return std::nullopt;
  // A blank cell keeps its own text as the value, and is shown as a dash.
  const bool isBlank = value.ToText({}).trimmed().isEmpty();
  return Choice{value.Value, isBlank ? QString("–") : value.ToText(Description().Format)};
}

std::optional<TypedValue> SetFilter::ReadStored(const Json& stored) const { return TryFromJson<QString>(stored); }

void SetFilter::selectStored(const JsonArray& stored) {
  for (const Json& each : stored) {
    const std::optional<TypedValue> value = ReadStored(each);
    const bool isAvailable =
        value && std::ranges::any_of(_available, [&](const Choice& choice) { return choice.Value == *value; });
    if (isAvailable) Select(*value);
    // Select() would replace the first choice by the next: of a stored "a" and "b", both
    // available, "a" has to stay.
    if (!IsMultiple() && isAvailable) return;
  }
}

void SetFilter::RestoreDefaultValues() {
  const Json& value = Description().DefaultValue;
  if (value.IsNull()) return;  // Or it would choose the blank cells.
  selectStored(value.AsArray() ? *value.AsArray() : JsonArray{value});
}

void SetFilter::Load(const MetadataContainer& data) {
  Clear();
  const auto stored = data.TryGetValue<Json>(ValueKey());
  // Even an empty array counts as stored, and keeps the default from coming back.
  if (stored && stored->AsArray())
    selectStored(*stored->AsArray());
  else
    RestoreDefaultValues();
}

/// That nothing is chosen has to be said only where something else would be.
void SetFilter::Save(MetadataContainer& data) const {
  JsonArray stored;
  for (const TypedValue& value : _selection) stored.append(toStored(value));
  const bool goesWithoutSaying = stored.isEmpty() && Description().DefaultValue.IsNull();
  data.ChangeValue(ValueKey(), goesWithoutSaying ? Json() : Json(stored));
}

int SingleStringFilter::CompareChoices(const Choice& a, const Choice& b) const {
  const QString &first = std::get<QString>(a.Value), &second = std::get<QString>(b.Value);
  // Two values are taken for a column of yes and no; with any other number they compare as texts,
  // ignoring case.
  if (AvailableValues().size() == 2) return Framework::YesOrNoComparer()(first, second);
  return Framework::CompareForUser(first, second, Qt::CaseInsensitive);
}

int FloorFilter::CompareChoices(const Choice& a, const Choice& b) const {
  const int first = floorNumber(std::get<QString>(a.Value)), second = floorNumber(std::get<QString>(b.Value));
  return (first > second) - (first < second);
}

}  // namespace Ivra::CatalogPlugin
