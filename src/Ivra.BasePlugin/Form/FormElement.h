#pragma once
#include <QHash>
#include <memory>
#include <vector>

#include "Ivra.BasePlugin/Form/VisibilityCalculator.h"

namespace Ivra::Core {
class ImageInfo;
class Item;
}  // namespace Ivra::Core

namespace Ivra::BasePlugin {

enum class FormElementKind { Form, Section, Input, Choice, Presenter, Entry, FormLink, Label };
enum class FormItemStyle { Center, Right, Left, Stretch };

/// One element of a form's definition, with those below it. docs/content/forms.md describes the file.
///
/// All instances of a form share its tree, which never changes once the form is imported.
struct FormElement {
  FormElementKind Kind = FormElementKind::Form;
  /// By their names in lower case. None is empty. What an element lacks it has from its parent, once inherited.
  QHash<QString, QString> Attributes;
  /// What the element's kind keeps: an input its choices, a form link its labels, a form or section everything.
  std::vector<FormElement> Content;

  /// From the attribute "visiblewhen".
  VisibilityCalculator Rule;
  /// The picture that the attribute "image" names, or null.
  std::shared_ptr<Core::ImageInfo> Image;
  /// The item that the attribute "source" names, or null.
  std::shared_ptr<Core::Item> SourceItem;
  /// Of a choice or entry: its question is compact.
  bool Compact = false;

  bool IsContainer() const { return Kind == FormElementKind::Form || Kind == FormElementKind::Section; }

  /// Empty where the attribute is missing.
  QString Attribute(const QString& name) const { return Attributes.value(name.toLower()); }
  /// "1" and "true" in any letter case.
  bool Flag(const QString& name) const;
  /// Nothing where the attribute is no finite number, as "3.5" or "1e3".
  std::optional<double> Number(const QString& name) const;
  /// Nothing where the attribute is no whole number.
  std::optional<qint64> Integer(const QString& name) const;

  QString Text() const { return Attribute("text"); }
  /// In lower case. "singlechoice" for an input; "othervalue" and "novalue" mark the special choices.
  QString Type() const { return Attribute("type").toLower(); }
  QString ValueKey() const { return Attribute("valuekey"); }
  bool IsDisabled() const { return Attribute("disabled").trimmed().compare(u"true", Qt::CaseInsensitive) == 0; }
  FormItemStyle Style() const;
  bool IsCompact() const;

  // Of a form.
  bool DarkTheme() const { return Attribute("theme").toLower() == "dark"; }
  /// Width over height, from 0.2 to 5.
  double AspectRatioValue() const;

  // Of an input.
  std::vector<const FormElement*> Choices() const;
  /// Null where there is none.
  const FormElement* OtherValueChoice() const;
  const FormElement* NoValueChoice() const;

  // Of a choice.
  /// What is stored: its value, else its text, else its image's name.
  QString ChoiceValue() const;
  /// What is shown: its text, else its value.
  QString ChoiceText() const;
};

}  // namespace Ivra::BasePlugin
