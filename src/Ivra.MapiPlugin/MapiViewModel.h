#pragma once
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.MapiPlugin/Mail.h"
#include "Ivra.MapiPlugin/MapiConfig.h"
#include "Ivra.Sdk/Export/IExportContext.h"

namespace Ivra::MapiPlugin {

/// One export: the files are made, the user sees how many and how large they are, and sends them on.
class MapiViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The export makes it.")
  /// "3 documents"
  IVRA_READONLY_PROPERTY(QString, FilesCountString, filesCountString)
  IVRA_READONLY_PROPERTY(QString, ReadableSize, readableSize)
  IVRA_COMMAND(SendCommand, sendCommand)

 public:
  MapiViewModel(std::shared_ptr<IExportContext> context, MapiConfig config)
      : _context(std::move(context)), _config(std::move(config)) {}

  /// Ends when the mail is on its way, or cannot be; failures are shown.
  Task<> ShowAsync();

 private:
  Task<> prepareAttachmentsAsync();
  Task<> sendAsync();
  Mail compose() const;
  /// A value of the project for a text that names one by "@".
  std::optional<QString> expandValue(const QString& value) const;
  std::optional<QString> projectValue(const QString& key) const;
  void showFailure(const QString& key, const std::exception_ptr& failure);

  const std::shared_ptr<IExportContext> _context;
  const MapiConfig _config;
  std::vector<FilePath> _mailFiles;
  TaskSource<> _end;
};

}  // namespace Ivra::MapiPlugin
