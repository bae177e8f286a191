#include "Ivra.UI/Services/Pickers/PickerService.h"

#include <QDir>
#include <QQmlComponent>
#include <QQuickItem>
#include <QQuickWindow>
#include <QStandardPaths>

#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/UI/NextSignal.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.UI/Services/Shell/UIService.h"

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

struct Picked {
  std::vector<FilePath> Paths;
  /// The desktop's dialogs ask before they name a file that exists. Qt's own does not.
  bool HasAskedToReplace = true;

  std::optional<FilePath> First() const { return Paths.empty() ? std::nullopt : std::optional(Paths.front()); }
};

/// Null unless Qt's own dialog is asking for a name.
QQuickItem* ownNameField(const QQuickWindow& window) {
  for (QQuickItem* item : FindChildrenImplementing<QQuickItem>(window.contentItem()))
    if (item->objectName() == "fileNameTextField" && item->isVisible()) return item;
  return nullptr;
}

Task<Picked> pickAsync(QString view, QVariantMap properties, QString suggestedName = {}) {
  QQuickWindow* const window = Resolve<UIService>()->Window();
  if (!window) co_return {};
  QQuickItem* const shell = window->contentItem()->childItems().constFirst();
  QQmlComponent component(qmlEngine(shell), QUrl("qrc:/Ivra/UI/Services/Pickers/" + view));
  properties.insert({{"parentWindow", QVariant::fromValue(window)}, {"currentFolder", documents().ToUrl()}});
  if (!suggestedName.isEmpty()) properties.insert("suggestion", documents().Child(suggestedName).ToUrl());
  const QPointer<QObject> picker = component.isReady() ? component.createWithInitialProperties(properties) : nullptr;
  if (!picker) throw Exception(Res::Format("Picker.CannotOpen", component.errorString()));
  picker->setParent(shell);

  Picked picked;
  NextSignal answer;
  answer.Watch(picker, "isAnswered");
  QMetaObject::invokeMethod(picker, "open");
  if (QQuickItem* const field = ownNameField(*window)) {  // It drops the name of a file that is not there yet.
    picked.HasAskedToReplace = false;
    field->setProperty("text", suggestedName);
    QMetaObject::invokeMethod(field, "editingFinished");
  }
  co_await answer.WaitAsync();
  if (!picker) co_return {};

  picker->deleteLater();
  for (const QString& address : picker->property("chosen").toStringList())  // What was typed comes as a bare path.
    picked.Paths.push_back(address.startsWith('/') ? FilePath(address) : FilePath::FromUrl(QUrl(address)));
  std::erase(picked.Paths, FilePath());
  co_return picked;
}

}  // namespace

Task<std::vector<FilePath>> PickerService::PickFilesAsync(QStringList extensions, bool allowsMany) {
  const QVariantMap properties{{"allowsMany", allowsMany}, {"nameFilters", filtersOf(extensions)}};
  co_return (co_await pickAsync("FilePicker.qml", properties)).Paths;
}

Task<std::optional<FilePath>> PickerService::PickSingleFolderAsync() {
  co_return (co_await pickAsync("FolderPicker.qml", {})).First();
}

Task<std::optional<FilePath>> PickerService::PickSaveFileAsync(QString suggestedName) {
  const QString extension = ExtensionOf(suggestedName);
  const QVariantMap properties{{"nameFilters", filtersOf(extension.split('/', Qt::SkipEmptyParts))}};
  const Picked picked = co_await pickAsync("FilePicker.qml", properties, suggestedName);
  if (!picked.First()) co_return std::nullopt;

  const FilePath named = *picked.First();
  const FilePath file = named.Extension().isEmpty() ? FilePath(named.ToString() + extension) : named;
  if (picked.HasAskedToReplace && file == named) co_return file;
  if (!co_await RunInBackground([file] { return Disk::Exists(file); })) co_return file;
  const Question replace{.Title = Res::Format("Picker.Replace.Title", file.Name()),
                         .Text = Res::Get("Picker.Replace.Text"),
                         .Primary = Res::Get("Picker.Replace"),
                         .IsDestructive = true};
  if (co_await Resolve<IDialogService>()->AskAsync(replace) != DialogResult::Primary) co_return std::nullopt;
  co_return file;
}

}  // namespace Ivra::UI
