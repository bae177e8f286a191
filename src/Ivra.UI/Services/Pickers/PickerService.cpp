#include "Ivra.UI/Services/Pickers/PickerService.h"

#include <private/qguiapplication_p.h>
#include <qpa/qplatformtheme.h>
#include <QDir>
#include <QQmlComponent>
#include <QQuickItem>
#include <QQuickWindow>
#include <QStandardPaths>

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/UI/NextSignal.h"
#include "Ivra.Sdk/Settings/ISettings.h"
#include "Ivra.UI/Services/Pickers/FileBrowser.h"
#include "Ivra.UI/Services/Shell/UIService.h"

namespace Ivra::UI {
namespace {

/// On a share they may not answer, and are not asked.
FilePath documents() {
  const FilePath folder(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
  const bool isElsewhere = Disk::DriveOf(folder) != Disk::OwnDrive();
  return isElsewhere || Disk::Exists(folder) ? folder : FilePath(QDir::homePath());
}

QStringList filtersOf(const QStringList& extensions) {
  if (extensions.isEmpty()) return {};
  const QStringList upper = extensions.join('/').toUpper().split('/');
  return {Res::Get("Picker.Files") + " (*" + (extensions + upper).join(" *") + ")"};
}

/// The desktop's list what was chosen last, which on a shared computer was somebody else's.
bool usesDesktopsPickers() {
  const QPlatformTheme* const theme = QGuiApplicationPrivate::platformTheme();
  return theme && theme->usePlatformNativeDialog(QPlatformTheme::FileDialog) && !Resolve<ISettings>()->IsSharedMode();
}

/// Asks by the desktop's own dialog.
Task<std::vector<FilePath>> askDesktopAsync(FileQuestion question) {
  QQuickWindow* const window = Resolve<UIService>()->Window();
  if (!window) co_return {};
  QVariantMap properties{{"parentWindow", QVariant::fromValue(window)},
                         {"title", question.Title},
                         {"currentFolder", question.Start.ToUrl()}};
  const bool isFolder = question.Wanted == FileQuestion::Folder;
  if (!isFolder) {
    properties.insert("allowsMany", question.Wanted == FileQuestion::SeveralFiles);
    properties.insert("nameFilters", filtersOf(question.Extensions));
  }
  if (question.Wanted == FileQuestion::NewFile)
    properties.insert("suggestion", question.Start.Child(question.Name).ToUrl());

  QQuickItem* const shell = window->contentItem()->childItems().constFirst();
  const QString view = isFolder ? "FolderPicker.qml" : "FilePicker.qml";
  QQmlComponent component(qmlEngine(shell), QUrl("qrc:/Ivra/UI/Services/Pickers/" + view));
  const QPointer<QObject> picker = component.isReady() ? component.createWithInitialProperties(properties) : nullptr;
  if (!picker) throw Exception(Res::Format("Picker.CannotOpen", component.errorString()));
  picker->setParent(shell);

  const Subscription leaving = Resolve<UIService>()->Navigated.Subscribe([picker] {
    if (picker) QMetaObject::invokeMethod(picker, "reject");  // It would lie over the next page.
  });
  NextSignal answer;
  answer.Watch(picker, "isAnswered");
  QMetaObject::invokeMethod(picker, "open");
  co_await answer.WaitAsync();
  if (!picker) co_return {};

  picker->deleteLater();
  std::vector<FilePath> paths;
  for (const QString& address : picker->property("chosen").toStringList())
    paths.push_back(FilePath::FromUrl(QUrl(address)));
  std::erase(paths, FilePath());
  co_return paths;
}

Task<std::vector<FilePath>> askAsync(FileQuestion question) {
  question.Start = documents();
  return usesDesktopsPickers() ? askDesktopAsync(std::move(question)) : FileBrowser::AskAsync(std::move(question));
}

std::optional<FilePath> firstOf(const std::vector<FilePath>& paths) {
  return paths.empty() ? std::nullopt : std::optional(paths.front());
}

}  // namespace

Task<std::vector<FilePath>> PickerService::PickFilesAsync(QStringList extensions, bool allowsMany) {
  return askAsync({.Wanted = allowsMany ? FileQuestion::SeveralFiles : FileQuestion::OneFile,
                   .Title = Res::Get(allowsMany ? "Picker.Files.Title" : "Picker.File.Title"),
                   .Extensions = std::move(extensions)});
}

Task<std::optional<FilePath>> PickerService::PickSingleFolderAsync(QString title) {
  const bool isToSave = title.isEmpty();  // Who adds a location says so.
  co_return firstOf(co_await askAsync({.Wanted = FileQuestion::Folder,
                                       .Title = isToSave ? Res::Get("Picker.Folder.Title") : title,
                                       .OnlyDrives = isToSave && Resolve<ISettings>()->IsSharedMode()}));
}

Task<std::optional<FilePath>> PickerService::PickSaveFileAsync(QString suggestedName) {
  const QString extension = ExtensionOf(suggestedName);
  const std::optional<FilePath> picked =
      firstOf(co_await askAsync({.Wanted = FileQuestion::NewFile,
                                 .Title = Res::Get("Picker.Save.Title"),
                                 .Extensions = extension.split('/', Qt::SkipEmptyParts),
                                 .Name = suggestedName,
                                 .OnlyDrives = Resolve<ISettings>()->IsSharedMode()}));
  if (!picked || !picked->Extension().isEmpty()) co_return picked;

  // The desktop has asked about the name as it was typed.
  const FilePath file(picked->ToString() + extension);
  const bool isTaken = co_await ReadDisk(file, [file] { return Disk::Exists(file); });
  co_return !isTaken || co_await FileBrowser::MayReplaceAsync(file) ? std::optional(file) : std::nullopt;
}

}  // namespace Ivra::UI
