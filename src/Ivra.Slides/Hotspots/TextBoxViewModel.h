#pragma once
#include <QtQml/qqmlregistration.h>

#include <QFont>

#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Slides/Hotspots/TextBoxValues.h"

namespace Ivra::Slides {

/// A box on a slide that is typed into. Lengths are in the units of its slide.
class InteractiveTextBoxViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A slide's view-model makes it.")
  IVRA_READONLY_PROPERTY(QRectF, Box, box)
  IVRA_READONLY_PROPERTY(double, Rotation, rotation)
  /// What the document calls the box.
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(QFont, Font, font)
  IVRA_READONLY_PROPERTY(QColor, FontColor, fontColor)
  /// A `Qt::Alignment`, as is `VerticalAlignment`.
  IVRA_READONLY_PROPERTY(int, HorizontalAlignment, horizontalAlignment)
  IVRA_READONLY_PROPERTY(int, VerticalAlignment, verticalAlignment)
  /// Whether the box is high enough for several lines, and so wraps its text.
  IVRA_READONLY_PROPERTY(bool, AcceptsReturn, acceptsReturn)
  IVRA_COMPUTED_PROPERTY(QString, Text, text)

 public:
  InteractiveTextBoxViewModel(InteractiveTextBox model, std::shared_ptr<TextBoxValues> values);

  Q_INVOKABLE void SetText(const QString& text);

 private:
  InteractiveTextBox _model;
  std::shared_ptr<TextBoxValues> _values;
};

/// A box on a slide that shows a value of the project. "@@key" follows the value of that key, and turns red where it
/// differs from "key.originalvalue". "@@@creationdate" keeps the day on which the box was first shown.
class ReportTextblockViewModel : public Ivra::Slides::InteractiveTextBoxViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A slide's view-model makes it.")

 public:
  ReportTextblockViewModel(const InteractiveTextBox& model, const std::shared_ptr<TextBoxValues>& values);

  void Cleanup() override { _following.Reset(); }

 private:
  void showValueOf(const Core::MetadataContainer& data);

  QString _valueKey;
  bool _listsInLines;
  QColor _originalColor = FontColor();
  bool _isForgotten = false;  // In a kiosk, whose visitor goes on reading it until somebody answers anew.
  Subscription _following;
};

}  // namespace Ivra::Slides
