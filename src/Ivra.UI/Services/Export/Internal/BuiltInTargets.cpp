#include "Ivra.UI/Services/Export/Internal/BuiltInTargets.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Export/DefaultShareTargets.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Services/Export/Internal/Delivery.h"
#include "Ivra.UI/Services/Export/ShareSheet.h"

namespace Ivra::UI::Export {
namespace {

using Context = std::shared_ptr<IExportContext>;
namespace Share = Settings::Workspace::Share;

bool isSet(const Sdk::Setting<bool>& setting) { return Resolve<ISettings>()->Get(setting); }

Task<bool> askOptionsAsync(Context context) {
  const bool goesOn = co_await context->UiContext().RequestUserOptionsAsync(context->Info());
  co_return goesOn && !context->CancellationToken().stop_requested();
}

Task<Files> produceAsync(Context context, std::optional<DataPackage> package) {
  if (!package) co_return {};
  const UIProgress progress = context->UiContext().GetDefaultProgressUI({}, false);
  const Files files = co_await package->GetStorageItemsAsync(progress);
  ThrowIfStopped(context->CancellationToken());
  co_return files;
}

class WindowsShareUITarget final : public IExportTarget {
 public:
  QString TargetId() const override { return DefaultShareTargets::WindowsShareUITarget; }
  QString Icon() const override { return Glyphs::Share; }
  QString Name() const override { return Res::Get("ExportTarget.Share.Name"); }
  QString Description() const override {
    return Res::Get(CanMail() ? "ExportTarget.Share.Description" : "ExportTarget.Share.WithoutMail");
  }
  QString ActionLogUI() const override { return "Share.ShareUI"; }
  bool IsActive(const std::shared_ptr<IProject>&) const override { return !isSet(Share::DisableShareAction); }

  Task<> ShowExportUIAsync(Context context) override {
    if (!co_await askOptionsAsync(context)) co_return;
    const std::optional<DataPackage> package = context->ExportToDataPackage(TargetId());
    if (!package) co_return;
    const std::optional<ShareWay> way = co_await ShareSheet::AskForFilesAsync(package->Title, context);
    if (!way) co_return;

    const Files files = co_await produceAsync(context, package);
    if (files.empty()) co_return;
    switch (*way) {
      case ShareWay::Mail:
        co_return co_await MailAsync(
            {.Subject = package->Title, .Body = context->Info()->MessageBody, .Attachments = files});
      case ShareWay::Copy:
        co_return co_await CopyToClipboardAsync(files);
      case ShareWay::Save:
        co_return co_await SaveAsync(files, context);
      case ShareWay::Open:
        co_return co_await OpenAsync(files);
    }
  }
};

class WindowsFilePickerTarget final : public IExportTarget {
 public:
  QString TargetId() const override { return DefaultShareTargets::WindowsFilePickerTarget; }
  QString Icon() const override { return Glyphs::ExportToFile; }
  QString Name() const override { return Res::Get("ExportTarget.SaveAs.Name"); }
  QString Description() const override { return Res::Get("ExportTarget.SaveAs.Description"); }
  QString ActionLogUI() const override { return "Share.WindowsExplorer"; }
  bool IsActive(const std::shared_ptr<IProject>&) const override { return !isSet(Share::DisableSaveAsAction); }

  Task<> ShowExportUIAsync(Context context) override {
    if (!co_await askOptionsAsync(context)) co_return;
    co_await SaveAsync(co_await produceAsync(context, context->ExportToDataPackage(TargetId())), context);
  }
};

class WindowsOpenFileTarget final : public IExportTarget {
 public:
  QString TargetId() const override { return DefaultShareTargets::WindowsOpenFileTarget; }
  QString Icon() const override { return Glyphs::ExportToFile; }
  QString Name() const override { return Res::Get("ExportTarget.OpenFile.Name"); }
  QString Description() const override { return Res::Get("ExportTarget.OpenFile.Description"); }
  QString ActionLogUI() const override { return "Share.WindowsOpen"; }
  bool IsActive(const std::shared_ptr<IProject>&) const override { return false; }

  Task<> ShowExportUIAsync(Context context) override {
    context->Info()->ConcatInPdf = false;
    co_await OpenAsync(co_await produceAsync(context, context->ExportToDataPackage(TargetId())));
  }
};

}  // namespace

IExportService::Targets BuiltInTargets() {
  return {std::make_shared<WindowsShareUITarget>(), std::make_shared<WindowsFilePickerTarget>(),
          std::make_shared<WindowsOpenFileTarget>()};
}

}  // namespace Ivra::UI::Export
