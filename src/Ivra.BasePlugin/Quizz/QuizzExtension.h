#pragma once
#include "Ivra.BasePlugin/Quizz/Model/Quizz.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::Framework {
class IIvraFile;
}

namespace Ivra::BasePlugin {

/// Reads the quiz of a folder. The media that it names are looked for page by page, as they are shown.
class QuizzExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;

  /// Null until it has been read. It has pages.
  const std::shared_ptr<const BasePlugin::Quizz>& Quizz() const { return _quizz; }
  /// May be null.
  const std::shared_ptr<Framework::IIvraFile>& Background() const { return _background; }

 private:
  std::shared_ptr<const BasePlugin::Quizz> _quizz;
  std::shared_ptr<Framework::IIvraFile> _background;
};

}  // namespace Ivra::BasePlugin
