#pragma once
#include <QUrl>

#include "Ivra.Common/Web/WebProfile.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.OutlookO365Plugin/Mail/MailService.h"
#include "Ivra.Sdk/Export/IExportContext.h"

namespace Ivra::OutlookO365Plugin {

/// One export: the draft is made and stored, and then shown on Outlook's own page until that has saved it.
class OutlookViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The export makes it.")
  /// The page on which the draft is edited.
  IVRA_READONLY_PROPERTY(QUrl, WebLink, webLink)
  /// For each page that is shown: tells when it has changed a mail.
  IVRA_COMPUTED_PROPERTY(QString, Script, script)
  /// The page's. Null for the engine's standard one.
  Q_PROPERTY(QObject* profile READ Profile CONSTANT)

 public:
  OutlookViewModel(std::shared_ptr<IExportContext> context, std::shared_ptr<MailService> mail)
      : _context(std::move(context)), _mail(std::move(mail)) {}

  /// Whether the user has saved the draft. A draft stays in the mailbox unless the export is cancelled before that.
  /// Failures are shown.
  Task<bool> ShowAsync();
  QObject* Profile();

  /// Whether the page, on its way to that address, wants to edit some other mail.
  Q_INVOKABLE bool IsOtherDraft(const QUrl& address);
  /// What `Script` has sent from a page of that origin.
  Q_INVOKABLE void OnMessage(const QUrl& origin, const QString& name);
  Q_INVOKABLE void OnNavigationFailed(const QString& reason);

 private:
  Task<Message> prepareDraftAsync();
  void showFailure(const QString& key, const std::exception_ptr& failure);

  const std::shared_ptr<IExportContext> _context;
  const std::shared_ptr<MailService> _mail;
  std::shared_ptr<Common::WebProfile> _profile;
  QUrl _page;  // Where the link has led: Outlook has several hosts.
  TaskSource<bool> _isSaved;
};

}  // namespace Ivra::OutlookO365Plugin
