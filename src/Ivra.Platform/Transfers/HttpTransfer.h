#pragma once
#include <QNetworkReply>
#include <QPointer>
#include <memory>

#include "Ivra.Platform/Storage/FilePath.h"

class QFile;

namespace Ivra::Platform {

struct TransferRequest {
  enum class Kind {
    Download,           ///< May travel compressed.
    ResumableDownload,  ///< Travels as it is, so that its bytes can be counted.
    Upload,
  };

  Kind What = Kind::Download;
  QUrl Url;
  FilePath File;
  /// They may hold credentials, and so go to the address's own host only, wherever it redirects.
  QMap<QByteArray, QByteArray> Headers;
  /// Names the version of which the file holds the beginning. The rest is fetched if the server still has that one.
  QByteArray Validator;
};

struct TransferOutcome {
  QNetworkReply::NetworkError Error = QNetworkReply::NoError;
  QString Message;
  int HttpStatus = 0;  ///< 0 without an answer.
  QUrl ActualUrl;
  QByteArray ContentType;
  QByteArray RetryAfter;

  bool Succeeded() const { return Error == QNetworkReply::NoError; }
  bool IsRefusal() const { return HttpStatus >= 300; }
};

/// One GET into a file or one PUT out of it, in constant memory. It starts from the event loop, and stops silently
/// when it is destroyed, leaving in the file what has arrived.
class HttpTransfer final : public QObject {
  Q_OBJECT

 public:
  HttpTransfer(QNetworkAccessManager& client, TransferRequest request);
  ~HttpTransfer() override;

 Q_SIGNALS:
  /// From now on the file holds the beginning of that version. Empty where the server names none.
  void Began(const QByteArray& validator);
  void Progressed(qint64 bytes, qint64 total);
  void Finished(const Ivra::Platform::TransferOutcome& outcome);

 private:
  void send(const QUrl& url);
  void advance();
  void redirect();
  void beginBody();
  void conclude();
  void finish(QNetworkReply::NetworkError error, const QString& message);
  void dropReply();
  /// The work tells whether it went well; if so, `then` follows at home.
  void onDisk(std::function<bool(QFile&)> work, std::function<void()> then);

  QPointer<QNetworkAccessManager> _client;
  TransferRequest _request;
  std::shared_ptr<QFile> _file;
  QPointer<QNetworkReply> _reply;
  qint64 _bytes = 0;
  qint64 _total = 0;  // 0 where it is not announced.
  int _redirects = 0;
  bool _hasBegun = false;
  bool _isWaitingForDisk = false;
};

}  // namespace Ivra::Platform
