/*
 * Tries the input first as a single visibility rule and then as a whole form, whose elements are
 * all evaluated against fixed answers.
 */
#include "Ivra.BasePlugin/Form/FormReader.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace {

using namespace Ivra;

bool Evaluate(const BasePlugin::FormElement& element, const MetadataContainer& answers) {
  bool isVisible = element.Rule.GetVisibility(answers) && element.AspectRatioValue() > 0;
  // The operator |= doesn't stop at the first visible child, so each child's rule is evaluated.
  for (const BasePlugin::FormElement& child : element.Content) isVisible |= Evaluate(child, answers);
  return isVisible;
}

}  // namespace

/// A definition, whose rules meet answers of every kind; and the same bytes as one rule.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  static const MetadataContainer answers(JsonObject{
      {"a", "1"}, {"b", 2.5}, {"c", JsonArray{"x", "y"}}, {"d", JsonObject{{"value", 3}}}, {"e", true}, {"f", ""}});
  const QByteArray bytes(data, static_cast<qsizetype>(size));
  // Outside the try block: a rule must cope with any text, while a form may be refused with a
  // FormException.
  BasePlugin::VisibilityCalculator(QString::fromUtf8(bytes)).GetVisibility(answers);
  try {
    if (auto form = BasePlugin::ReadForm(bytes)) {
      BasePlugin::Inherit(*form);
      Evaluate(*form, answers);
    }
  } catch (const BasePlugin::FormException&) {
  }
  return 0;
}
