#pragma once
#include <map>

#include "Ivra.BasePlugin/Form/FormElement.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::BasePlugin {

/// Reads a form's definition, and finds the pictures around it.
class FormExtension final : public Sdk::IItemExtension {
 public:
  /// Instance data: the ratio that the form had last.
  static constexpr auto AspectRatioKey = "form.aspectRatio";

  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;

  /// Null for a folder without a definition.
  const std::shared_ptr<const FormElement>& ImportedForm() const { return _form; }
  /// Holds the answer to a question of the form that has no "valuekey". It lives as long as the item, and is no part of
  /// the project's data.
  std::shared_ptr<MetadataContainer> LocalAnswer(const FormElement& question);
  // Each may be null.
  const std::shared_ptr<Framework::IIvraFile>& Background() const { return _background; }
  const std::shared_ptr<Framework::IIvraFile>& Header() const { return _header; }
  const std::shared_ptr<Framework::IIvraFile>& Footer() const { return _footer; }

 private:
  std::shared_ptr<const FormElement> _form;
  std::map<const FormElement*, std::shared_ptr<MetadataContainer>> _localAnswers;
  std::shared_ptr<Framework::IIvraFile> _background;
  std::shared_ptr<Framework::IIvraFile> _header;
  std::shared_ptr<Framework::IIvraFile> _footer;
};

}  // namespace Ivra::BasePlugin
