#pragma once
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.WebVisualizerPlugin/Mail/SignatureViewModel.h"
#include "Ivra.WebVisualizerPlugin/Package/ExportState.h"

namespace Ivra::WebVisualizerPlugin {

class EmailViewModel final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The mail form makes it.")
  Q_PROPERTY(QString email MEMBER Email CONSTANT)
  Q_PROPERTY(bool isValid MEMBER IsValid CONSTANT)

 public:
  explicit EmailViewModel(const QString& text);

  const QString Email;
  const bool IsValid;
};

/// What was typed for a mail that has not gone out. The next form begins with it, but on no other board.
struct UnsentMail {
  std::weak_ptr<IProject> Project;
  SharingInfo Sharing;
};

/// To whom the service mails the link, and what it says.
class MailFormViewModel final : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A web share makes it.")
  IVRA_PROPERTY(QString, Sender, sender)
  /// Something was typed that is no address.
  IVRA_COMPUTED_PROPERTY(bool, IsSenderWrong, isSenderWrong)
  IVRA_LIST(recipientEmails)
  /// What is being typed. It counts as a recipient already.
  IVRA_READONLY_PROPERTY(QString, LastRecipientEmail, lastRecipientEmail)
  IVRA_PROPERTY(QString, Subject, subject)
  IVRA_PROPERTY(QString, Message, message)
  Q_PROPERTY(QString documentsCount MEMBER DocumentsCount CONSTANT)
  Q_PROPERTY(QString size MEMBER Size CONSTANT)
  /// Null where the settings ask for none.
  Q_PROPERTY(Ivra::WebVisualizerPlugin::SignatureViewModel* signature READ Signature CONSTANT)
  IVRA_COMMAND(SendCommand, sendCommand)
  IVRA_COMMAND(EditSignatureCommand, editSignatureCommand)

 public:
  static constexpr auto View = "qrc:/Ivra/WebVisualizerPlugin/Mail/FormPage.qml";

  /// `packageSize` is in bytes.
  MailFormViewModel(std::shared_ptr<IExportContext> context, WebVisualizerConfig config, qint64 packageSize,
                    const UnsentMail& unsent);

  /// Shows the form, with what is known, until the user sends it.
  Task<SharingInfo> FillInAsync(std::stop_token token);

  SignatureViewModel* Signature() const { return _signature.get(); }

  /// Commas, semicolons and line breaks end a recipient, in a pasted list too.
  Q_INVOKABLE void TypeRecipient(const QString& text);
  Q_INVOKABLE void TryAddLastRecipient();
  Q_INVOKABLE void RemoveRecipient(int index);

  const QString DocumentsCount;
  const QString Size;

 private:
  void addRecipient(const QString& text);
  bool sharingInfoAreOk() const;
  SharingInfo sharingInfo() const;
  void saveData() const;
  QString knownSender() const;

  const std::shared_ptr<IExportContext> _context;
  const WebVisualizerConfig _config;
  Framework::UI::ViewModelList<EmailViewModel> _recipientEmails;
  std::shared_ptr<SignatureViewModel> _signature;
  TaskSource<> _sent;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::WebVisualizerPlugin
