#pragma once
#include "Ivra.Common/Editor/EditorPropertiesViewModelBase.h"

namespace Ivra::BasePlugin {

/// What an author sets of a web page, in the universe editor.
class EditorWebPropertiesViewModel : public Ivra::Common::EditorPropertiesViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The editor makes it.")
  /// Whether the item is an address, and no page of its own.
  IVRA_READONLY_PROPERTY(bool, IsUrlLink, isUrlLink, false)
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::SettingViewModel*, Url, url, nullptr)
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::SettingViewModel*, ShowChrome, showChrome, nullptr)
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::SettingViewModel*, ManipulationMode, manipulationMode, nullptr)
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::SettingViewModel*, ViewportWidth, viewportWidth, nullptr)
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::SettingViewModel*, ViewportHeight, viewportHeight, nullptr)

 public:
  static constexpr auto View = "qrc:/Ivra/BasePlugin/Web/EditorWebPropertiesView.qml";

 private:
  void OnInitialize(const std::shared_ptr<ICoreItemEditor>& editor) override;
};

}  // namespace Ivra::BasePlugin
