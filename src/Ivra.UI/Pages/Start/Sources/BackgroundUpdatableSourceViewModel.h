#pragma once
#include "Ivra.Sdk/Universes/ICloudUniverseSource.h"
#include "Ivra.UI/Pages/Start/Sources/SourceViewModel.h"

namespace Ivra::UI {

/// A cloud's library with a local copy. It follows the copy's updates while it is selected.
class BackgroundUpdatableSourceViewModel final : public Ivra::UI::SourceViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The start page makes it.")
  IVRA_COMPUTED_PROPERTY(bool, IsUpdating, isUpdating)
  /// From 0 to 1, or -1 while the end is not known.
  IVRA_COMPUTED_PROPERTY(double, LoadingProgress, loadingProgress)
  IVRA_COMPUTED_PROPERTY(QString, LoadingInfo, loadingInfo)
  IVRA_COMPUTED_PROPERTY(QString, LoadingDetails, loadingDetails)
  IVRA_COMPUTED_PROPERTY(QString, BackgroundUpdateStatusGlyph, backgroundUpdateStatusGlyph)
  /// Empty if it was never updated.
  IVRA_READONLY_PROPERTY(QString, LastBackgroundUpdateDateLabel, lastBackgroundUpdateDateLabel)

 public:
  /// Resumes an update that an earlier run has left unfinished.
  BackgroundUpdatableSourceViewModel(std::stop_token visit, std::shared_ptr<ICloudUniverseSource> cloud);

 private:
  void OnSelectedChanged() override;
  RelayCommand* makeRefreshCommand() override;
  void onProgressChanged();
  Task<> updateBackgroundUpdateInfoAsync();
  /// `Undefined` while none has ended.
  BackgroundUpdateEndStatus endStatus() const;

  const std::shared_ptr<ICloudUniverseSource> _cloud;
  const std::shared_ptr<IBackgroundUpdateProgress> _progress = _cloud->BackgroundUpdateProgress();
  Timer _refreshTimer;
  Subscription _following;
};

}  // namespace Ivra::UI
