#include "Ivra.BasePlugin/Form/FormReader.h"

#include <QXmlStreamReader>

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

using enum FormElementKind;

struct KnownElement {
  QLatin1StringView Name;
  FormElementKind Kind;
};
constexpr std::array Elements{
    KnownElement{QLatin1StringView("section"), Section}, KnownElement{QLatin1StringView("input"), Input},
    KnownElement{QLatin1StringView("choice"), Choice},   KnownElement{QLatin1StringView("presenter"), Presenter},
    KnownElement{QLatin1StringView("entry"), Entry},     KnownElement{QLatin1StringView("formlink"), FormLink},
    KnownElement{QLatin1StringView("label"), Label},
};

bool Keeps(FormElementKind parent, FormElementKind child) {
  switch (parent) {
    case Form:
    case Section:
      return true;
    case Input:
      return child == Choice;
    case Presenter:
      return child == Entry;
    case FormLink:
      return child == Label;
    default:
      return false;
  }
}

/// Reads the element at which the reader stands, up to its end.
FormElement ReadElement(QXmlStreamReader& xml, FormElementKind kind, int depth) {
  if (depth > MaxFormDepth) xml.raiseError(Res::Get("Form.NestsTooDeeply"));
  FormElement element{.Kind = kind};
  if (kind == FormLink) element.Attributes["type"] = "formlink";
  for (const QXmlStreamAttribute& attribute : xml.attributes())
    if (!attribute.value().isEmpty())
      element.Attributes[attribute.name().toString().toLower()] = attribute.value().toString();

  while (xml.readNextStartElement()) {
    const auto known = std::ranges::find(Elements, xml.name().toString().toLower(), &KnownElement::Name);
    if (known != Elements.end() && Keeps(kind, known->Kind))
      element.Content.push_back(ReadElement(xml, known->Kind, depth + 1));
    else
      xml.skipCurrentElement();
  }
  return element;
}

/// These keep to what stands on themselves.
bool InheritsNothing(const FormElement& element) {
  return element.Kind == FormLink || element.Kind == Choice || element.Kind == Entry;
}

void InheritFrom(const FormElement* parent, FormElement& element) {
  constexpr auto MandatoryName = "mandatory";
  if (parent) {
    // Only what all around it want too is mandatory.
    const bool isMandatory = element.Flag(MandatoryName) && parent->Flag(MandatoryName);
    for (const auto& [name, text] : parent->Attributes.asKeyValueRange())
      if (!element.Attributes.contains(name)) element.Attributes[name] = text;
    element.Attributes[MandatoryName] = isMandatory ? "true" : "false";
  }
  if (element.IsContainer())
    for (FormElement& child : element.Content)
      if (!InheritsNothing(child)) InheritFrom(&element, child);
}

void CompileRules(FormElement& element) {
  if (const QString rule = element.Attribute("visiblewhen"); !rule.isEmpty()) element.Rule = VisibilityCalculator(rule);
  for (FormElement& child : element.Content) CompileRules(child);
}

}  // namespace

std::optional<FormElement> ReadForm(const QByteArray& bytes) {
  QXmlStreamReader xml(bytes);
  std::optional<FormElement> form;
  if (xml.readNextStartElement()) {
    if (xml.name() == u"form")
      form = ReadElement(xml, Form, 0);
    else
      xml.skipCurrentElement();
  }
  while (!xml.atEnd()) xml.readNext();  // What follows the root counts too.
  if (xml.hasError())
    throw FormException(Res::Format("Form.CannotBeRead", xml.errorString(),
                                    Res::Format("Form.Place", xml.lineNumber(), xml.columnNumber())));
  return form;
}

void Inherit(FormElement& form) {
  InheritFrom(nullptr, form);
  CompileRules(form);
}

}  // namespace Ivra::BasePlugin
