#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.DocumentConversionPlugin/Settings/PdfConfig.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::DocumentConversionPlugin {

/// Tells which renderer draws PDF pages, as of the moment when the panel opened.
class SettingsControlViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The host makes it.")
  IVRA_READONLY_PROPERTY(bool, IsUsingPdfium, isUsingPdfium, PdfConfig::Current().UsesPdfium())
};

}  // namespace Ivra::DocumentConversionPlugin
