#include "Ivra.UI/Services/Pickers/PickerService.h"

#include <QDir>
#include <QQmlComponent>
#include <QQuickItem>
#include <QQuickWindow>
#include <QStandardPaths>

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Services/NextSignal.h"
#include "Ivra.UI/Services/UIService.h"

namespace Ivra::UI {
namespace {

FilePath documents() {
  const QDir folder(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
  return FilePath(folder.exists() ? folder.path() : QDir::homePath());
}

QStringList filtersOf(const QStringList& extensions) {
  if (extensions.isEmpty()) return {};
  const QStringList upper = extensions.join('/').toUpper().split('/');
  return {Res::Get("Picker.Files") + " (*" + (extensions + upper).join(" *") + ")"};
}

Task<std::vector<FilePath>> pickAsync(QString view, QVariantMap properties) {
  QQuickWindow* const window = Resolve<UIService>()->Window();
  if (!window) co_return {};
  QQmlComponent component(qmlEngine(window->contentItem()->childItems().constFirst()),
                          QUrl("qrc:/Ivra/UI/Services/Pickers/" + view));
  properties.insert({{"parentWindow", QVariant::fromValue(window)}, {"currentFolder", documents().ToUrl()}});
  const QPointer<QObject> picker = component.isReady() ? component.createWithInitialProperties(properties) : nullptr;
  if (!picker) throw Exception(Res::Format("Picker.CannotOpen", component.errorString()));
  picker->setParent(window->contentItem()->childItems().constFirst());

  NextSignal answer;
  answer.Watch(picker, "isAnswered");
  QMetaObject::invokeMethod(picker, "open");
  co_await answer.WaitAsync();
  if (!picker) co_return {};

  picker->deleteLater();
  std::vector<FilePath> chosen;
  for (const QString& address : picker->property("chosen").toStringList())
    if (const FilePath path = FilePath::FromUrl(QUrl(address)); !path.IsEmpty()) chosen.push_back(path);
  co_return chosen;
}

Task<std::optional<FilePath>> firstAsync(Task<std::vector<FilePath>> picking) {
  const std::vector<FilePath> chosen = co_await picking;
  co_return chosen.empty() ? std::nullopt : std::optional(chosen.front());
}

}  // namespace

Task<std::vector<FilePath>> PickerService::PickFilesAsync(QStringList extensions, bool allowsMany) {
  return pickAsync("FilePicker.qml", {{"allowsMany", allowsMany}, {"nameFilters", filtersOf(extensions)}});
}

Task<std::optional<FilePath>> PickerService::PickSingleFolderAsync() {
  return firstAsync(pickAsync("FolderPicker.qml", {}));
}

Task<std::optional<FilePath>> PickerService::PickSaveFileAsync(QString suggestedName) {
  const QString extension = ExtensionOf(suggestedName);
  return firstAsync(
      pickAsync("FilePicker.qml", {{"suggestion", documents().Child(suggestedName).ToUrl()},
                                   {"defaultSuffix", extension},
                                   {"nameFilters", filtersOf(extension.split('/', Qt::SkipEmptyParts))}}));
}

}  // namespace Ivra::UI
