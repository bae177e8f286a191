#pragma once
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.Sdk/Export/IExportContext.h"
#include "Ivra.WebVisualizerPlugin/Service/Messages.h"

namespace Ivra::WebVisualizerPlugin {

class WebVisualizerExportContext;

/// One thing that can be done with the link.
class KeepsakeLinkActionViewModel final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The link's page makes it.")
  Q_PROPERTY(QString icon MEMBER Icon CONSTANT)
  Q_PROPERTY(QString name MEMBER Name CONSTANT)
  Q_PROPERTY(QString description MEMBER Description CONSTANT)
  Q_PROPERTY(Ivra::Framework::UI::RelayCommand* command MEMBER Command CONSTANT)
  /// What the action confirms, once it is done.
  IVRA_PROPERTY(QString, Toast, toast)

 public:
  KeepsakeLinkActionViewModel(QString icon, QString name, QString description, RelayCommand* command)
      : Icon(std::move(icon)), Name(std::move(name)), Description(std::move(description)), Command(command) {}

  const QString Icon;
  const QString Name;
  const QString Description;
  RelayCommand* const Command;
};

/// A share that the service has made ready: its link, to be opened, copied or mailed.
class KeepsakeLinkViewModel final : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A web share makes it.")
  IVRA_LIST(keepsakeActions)
  Q_PROPERTY(bool hasPassword READ HasPassword CONSTANT)
  Q_PROPERTY(QString password READ Password CONSTANT)
  IVRA_COMMAND(TryLinkCommand, tryLinkCommand)
  IVRA_COMMAND(CopyLinkCommand, copyLinkCommand)
  IVRA_COMMAND(SendMailCommand, sendMailCommand)
  IVRA_COMMAND(SendOutlookOffice365MailCommand, sendOutlookOffice365MailCommand)

 public:
  static constexpr auto View = "qrc:/Ivra/WebVisualizerPlugin/Link/KeepsakeLinkPage.qml";

  KeepsakeLinkViewModel(std::shared_ptr<IExportContext> context, WebVisualizerConfig config, ExportProjectLink link);

  /// Shows the link until it has been mailed, or the dialog ends.
  Task<> ShowAsync(std::stop_token token);
  /// Whoever comes back from a mail has given it up.
  void OnNavigatedTo() override;

  bool HasPassword() const { return _config.IsPasswordProtected && !_link.Password.isEmpty(); }
  const QString& Password() const { return _link.Password; }

 private:
  void copyLink();
  Task<> sendOutlookMailAsync();

  const std::shared_ptr<IExportContext> _context;
  const WebVisualizerConfig _config;
  const ExportProjectLink _link;
  Framework::UI::ViewModelList<KeepsakeLinkActionViewModel> _keepsakeActions;
  std::shared_ptr<KeepsakeLinkActionViewModel> _copying;
  std::weak_ptr<WebVisualizerExportContext> _mail;
  TaskSource<> _mailed;
  Timer _toast;
};

}  // namespace Ivra::WebVisualizerPlugin
