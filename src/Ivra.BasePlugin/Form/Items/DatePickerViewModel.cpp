#include "Ivra.BasePlugin/Form/Items/DatePickerViewModel.h"

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Text/DateCulture.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

constexpr int ShownDays = 6 * 7;

QLocale dates() { return Framework::DateCulture(Res::GetCurrentCulture()); }

/// The day as it is written, whatever time and zone follow. The first day of all stands for none.
std::optional<QDate> ReadDay(const QString& text) {
  const QDate day = QDate::fromString(text.left(10), Qt::ISODate);
  return day.isValid() && day > QDate(1, 1, 1) ? std::optional(day) : std::nullopt;
}

}  // namespace

QString DatePickerViewModel::PlaceholderText() const {
  const QString own = Model().Attribute("placeholder");
  return own.isEmpty() ? Res::Get("Form.SelectDate") : own;
}

bool DatePickerViewModel::IsRegular(const QString& text) const { return ReadDay(text).has_value(); }

void DatePickerViewModel::ReadAnswer() {
  _date = ReadDay(Answer<QString>().value_or(""));
  SetDateText(_date ? dates().toString(*_date, QLocale::ShortFormat) : QString());
  if (_month.isValid()) showMonth(_month);
}

QStringList DatePickerViewModel::Weekdays() const {
  const QLocale language = dates();
  QStringList names;
  for (int i = 0; i < 7; ++i)
    names.append(language.standaloneDayName((language.firstDayOfWeek() - 1 + i) % 7 + 1, QLocale::NarrowFormat));
  return names;
}

void DatePickerViewModel::Open() {
  Touch();
  const QDate shown = _date.value_or(Clock::Current().Now().toLocalTime().date());
  showMonth({shown.year(), shown.month(), 1});
}

void DatePickerViewModel::Turn(int months) {
  const QDate next = _month.addMonths(months);
  if (next.isValid() && next.year() >= 1 && next.year() <= 9999) showMonth(next);
}

void DatePickerViewModel::showMonth(QDate first) {
  const QLocale language = dates();
  _month = first;
  _firstShown = first.addDays(-((first.dayOfWeek() - language.firstDayOfWeek() + 7) % 7));
  SetMonthText(language.standaloneMonthName(first.month()) + " " + QString::number(first.year()));

  const QDate today = Clock::Current().Now().toLocalTime().date();
  QVariantList days;
  for (int i = 0; i < ShownDays; ++i) {
    const QDate day = _firstShown.addDays(i);
    days.append(QVariantMap{{"day", day.day()},
                            {"name", language.toString(day, QLocale::LongFormat)},
                            {"isOutside", day.month() != first.month()},
                            {"isToday", day == today},
                            {"isChosen", _date == day}});
  }
  SetDays(days);
}

void DatePickerViewModel::Choose(int index) {
  if (index < 0 || index >= ShownDays || !_month.isValid() || !Touch()) return;
  const QDate day = _firstShown.addDays(index);
  StoreAnswer(day.toString(Qt::ISODate), dates().toString(day, QLocale::ShortFormat));
  ReadAnswer();
}

}  // namespace Ivra::BasePlugin
