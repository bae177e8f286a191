#include "Support/UI/HeldText.h"

#include <private/qinputmethod_p.h>
#include <qpa/qplatforminputcontext.h>
#include <QGuiApplication>

namespace Ivra::Testing {
namespace {

class HeldText final : public QPlatformInputContext {
 public:
  explicit HeldText(const QString& text) : _text(text) { used() = this; }
  ~HeldText() override { used() = nullptr; }

  void commit() override {
    QInputMethodEvent event;
    event.setCommitString(std::exchange(_text, {}));
    QCoreApplication::sendEvent(QGuiApplication::focusObject(), &event);
  }

 private:
  static QPlatformInputContext*& used() {
    return QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext;
  }

  QString _text;
};

}  // namespace

std::unique_ptr<QObject> HoldBack(const QString& text) { return std::make_unique<HeldText>(text); }

}  // namespace Ivra::Testing
