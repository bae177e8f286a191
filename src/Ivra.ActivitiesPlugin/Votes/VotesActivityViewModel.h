#pragma once
#include "Ivra.ActivitiesPlugin/Common/ActivityViewModelBase.h"
#include "Ivra.ActivitiesPlugin/Votes/VoteChoiceViewModel.h"
#include "Ivra.Framework/UI/Lists/ObservableCollectionMapper.h"

namespace Ivra::ActivitiesPlugin {

class VotesActivityViewModel : public Ivra::ActivitiesPlugin::ActivityViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  /// One for each choice, in the order of their ranks.
  IVRA_LIST(choices)

 private:
  void OnInitialize() override;
  void OnCleanup() override;
  Json Results() const override;
  void ensureResetAction();
  Task<> resetAsync();

  std::shared_ptr<VotesActivity> _activity;
  ObservableCollectionMapper<std::shared_ptr<VoteChoice>, VoteChoiceViewModel> _choices;
};

}  // namespace Ivra::ActivitiesPlugin
