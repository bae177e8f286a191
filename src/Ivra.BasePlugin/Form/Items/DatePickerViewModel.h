#pragma once
#include <QDate>

#include "Ivra.BasePlugin/Form/Items/InputViewModelBase.h"

namespace Ivra::BasePlugin {

/// A day, without a time and so without a time zone. It is stored as "2026-12-31".
class DatePickerViewModel : public Ivra::BasePlugin::InputViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  /// In the short form of the texts' language; empty without an answer.
  IVRA_READONLY_PROPERTY(QString, DateText, dateText)
  Q_PROPERTY(QString placeholderText READ PlaceholderText CONSTANT)

  // The calendar shows one month in six whole weeks.
  /// "December 2026"
  IVRA_READONLY_PROPERTY(QString, MonthText, monthText)
  /// "M", "T"… from the day on which weeks begin.
  Q_PROPERTY(QStringList weekdays READ Weekdays CONSTANT)
  /// `day` is a number, `name` the whole date; `isOutside` tells the days of the months around.
  IVRA_READONLY_PROPERTY(QVariantList, Days, days)

 public:
  using InputViewModelBase::InputViewModelBase;

  QString PlaceholderText() const;
  QStringList Weekdays() const;

  /// Turns the calendar to the month of the answer, or else to this month. Answers nothing.
  Q_INVOKABLE void Open();
  /// Turns the calendar by so many months, within the years 1 to 9999.
  Q_INVOKABLE void Turn(int months);
  /// Chooses one of `days`.
  Q_INVOKABLE void Choose(int index);

 private:
  void ReadAnswer() override;
  bool IsRegular(const QString& text) const override;
  void showMonth(QDate first);

  std::optional<QDate> _date;
  QDate _month;
  QDate _firstShown;
};

}  // namespace Ivra::BasePlugin
