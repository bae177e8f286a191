#pragma once
#include "Ivra.UI/Activation/Internal/AppActivationBase.h"
#include "Ivra.UI/Activation/Internal/ProtocolAppActivationUriParser.h"

namespace Ivra::UI {

/// A "kova:" link to a project, a universe or a cloud's library.
class ProtocolAppActivation final : public AppActivationBase {
 public:
  explicit ProtocolAppActivation(const QUrl& uri) : AppActivationBase("ProtocolAppActivation"), _uri(uri), _link(uri) {}

  QString UIString() const override;

 private:
  Task<> HandleCoreAsync(AppActivationUIContext context) override;
  std::optional<Trace> GetTrace() const override;

  Task<bool> isOpenAsync() const;
  Task<> openProjectAsync();
  Task<> openUniverseAsync();
  Task<> addSourceAsync();
  bool describesSource() const { return !_link.Source.Category.isEmpty() && !_link.Source.Name.isEmpty(); }

  const QUrl _uri;
  const ProtocolAppActivationUriParser _link;
};

}  // namespace Ivra::UI
