#pragma once
#include <QSet>
#include <map>

#include "Ivra.Framework/Core/Json/Json.h"
#include "Ivra.Platform/Processes/LineServer.h"
#include "Ivra.Platform/Storage/FilePath.h"
#include "Ivra.Sdk/Services/IExternalAppService.h"

namespace Ivra::UI {

/// Starts the helper program and answers its requests. Nothing listens before the first launch.
///
/// The helper gets the scenario as its argument, and KOVA_HELPER_SOCKET and KOVA_HELPER_TOKEN in its environment. Its
/// first line is that token, which opens one connection and is answered by "{}". Each further line is a JSON object
/// whose first member is the request: `{"mapi": "getMail"}` is answered by `{"mapi": "…"}` or `{"error": "…"}`.
class ExternalAppService final : public Sdk::IExternalAppService {
 public:
  /// "kova-helper" beside the program.
  ExternalAppService();
  explicit ExternalAppService(FilePath helper) : _helper(std::move(helper)) {}

  Task<> LaunchAsync(QString scenario) override;
  void RegisterRequestHandler(const QString& key, RequestHandler handler) override;
  void RegisterExtension(const QString& key, std::shared_ptr<Sdk::IExternalServiceExtension> extension) override;

 private:
  QString listen();
  /// Empty where there is none.
  RequestHandler findHandler(const QString& key) const;
  Task<> answerAsync(QByteArray line, Platform::LineServer::Reply reply) const;

  const FilePath _helper;
  std::map<QString, RequestHandler> _requestHandlers;
  std::map<QString, std::shared_ptr<Sdk::IExternalServiceExtension>> _extensions;
  QSet<QByteArray> _unusedTokens;
  std::optional<Platform::LineServer> _server;
};

}  // namespace Ivra::UI
