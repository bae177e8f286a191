#include "Ivra.DynamicsCrmPlugin/Export/DynamicsCrmExportViewModel.h"

#include "Ivra.DynamicsCrmPlugin/Export/DynamicsCrmExportTarget.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

using enum DynamicsCrmServiceResultsType;

constexpr auto View = "qrc:/Ivra/DynamicsCrmPlugin/Export/DynamicsCrmResultsExportPage.qml";

struct Ending {
  const char* Message;
  const char* Icon;
};

Ending EndingOf(DynamicsCrmServiceResultsType result) {
  switch (result) {
    case AccessTokenMissing:
      return {"ExportTarget.ResultMessage.AccessTokenMissing", Glyphs::SignIn};
    case MissingCrmData:
      return {"ExportTarget.ResultMessage.MissingCrmData", Glyphs::NoCustomerData};
    case OperationCancelled:
      return {"ExportTarget.ResultMessage.OperationCancelled", Glyphs::Cancelled};
    case OperationFailed:
      return {"ExportTarget.ResultMessage.OperationFailed", Glyphs::ExportWarning};
    case OperationSucceeded:
      return {"ExportTarget.ResultMessage.OperationSucceeded", Glyphs::ExportSucceeded};
    case None:
      break;
  }
  return {"ExportTarget.ResultMessage.None", Glyphs::ExportWarning};
}

}  // namespace

Framework::Theme DynamicsCrmExportViewModel::Theme() const {
  const auto& project = _context->Info()->Project;
  return project ? project->Theme() : Framework::Theme();
}

QString DynamicsCrmExportViewModel::HyperlinkName() { return Res::Get("ExportTarget.ViewOnline"); }

Task<> DynamicsCrmExportViewModel::ShowAsync() {
  const auto self = SharedFrom(this);
  SetUIMessage(Res::Get("ExportTarget.Preparing"));
  _context->UiContext().Navigate(Framework::Page::On(View, self), {.ClearHistory = true});
  ContactUpdateResult result;
  try {
    result = co_await exportInstancesAsync();
  } catch (const OperationCanceledException&) {
    result.Result = OperationCancelled;
  } catch (const Exception& failure) {
    ClassLogger().Error("The meeting cannot be exported", std::current_exception());
    result = {OperationFailed, failure.what()};
  }
  showResult(result);
  co_await FailureOf(WaitAsync(_confirmed.GetTask(), _context->CancellationToken()));
}

Task<ContactUpdateResult> DynamicsCrmExportViewModel::exportInstancesAsync() {
  const auto self = SharedFrom(this);
  const auto progress = std::make_shared<UIProgressInfo>();
  const Subscription showing = progress->Changed.Subscribe([this, &reports = *progress] {
    if (!reports.UIMessage().isEmpty()) SetUIMessage(reports.UIMessage());
    SetDetails(reports.Details());
  });
  const auto project = _context->Info()->Project;
  if (!project) throw InvalidOperationException(Res::Get("ExportTarget.Dynamics.NoProject"));
  const std::vector<FilePath> files = co_await prepareFilesAsync(progress);
  ThrowIfStopped(_context->CancellationToken());
  co_return co_await Resolve<DynamicsCrmHelper>()->UpdateContactAsync(project, files, progress,
                                                                      _context->CancellationToken());
}

/// None where nothing is exported: then the contact and the opportunity go alone.
Task<std::vector<FilePath>> DynamicsCrmExportViewModel::prepareFilesAsync(UIProgress progress) {
  const std::optional<DataPackage> package = _context->ExportToDataPackage(DynamicsCrmExportTarget::TargetName);
  if (!package) co_return {};
  co_return co_await package->GetStorageItemsAsync(progress);
}

void DynamicsCrmExportViewModel::showResult(const ContactUpdateResult& result) {
  _results = result.Result;
  const Ending ending = EndingOf(_results);
  SetUIMessage(Res::Get(ending.Message));
  SetFontIcon(ending.Icon);
  SetDetails(result.Details);
  SetOpportunityUri(result.OpportunityUri);
  SetIsLoading(false);
}

RelayCommand* DynamicsCrmExportViewModel::OpenOpportunityCommand() {
  return GetCheckCommand("DynamicsCrm.OpenOpportunity", [this] {
    return Resolve<ISessionService>()->OpenNativeUrl(OpportunityUri().toString(QUrl::FullyEncoded));
  });
}

}  // namespace Ivra::DynamicsCrmPlugin
