#pragma once
#include "Ivra.ActivitiesPlugin/Votes/VotesActivity.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::ActivitiesPlugin {

/// One tile of a vote.
class VoteChoiceViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The vote's board makes it.")
  /// The item's.
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Thumbnail, thumbnail)
  IVRA_READONLY_PROPERTY(bool, IsUpdatingResource, isUpdatingResource, false)
  IVRA_READONLY_PROPERTY(QString, ErrorMessage, errorMessage)
  IVRA_READONLY_PROPERTY(int, VotesCount, votesCount, 0)
  /// By the state of the vote, in the project's colours.
  IVRA_READONLY_PROPERTY(QColor, ChoiceColor, choiceColor)
  /// Their names, in the order of their votes.
  IVRA_COMPUTED_PROPERTY(QStringList, Voters, voters)
  /// False for the results of an earlier session.
  IVRA_COMPUTED_PROPERTY(bool, CanDeleteChoice, canDeleteChoice)

  /// Takes the button, as the place from which the item comes.
  IVRA_COMMAND(ShowInstanceCommand, showInstanceCommand)
  IVRA_COMMAND(RemoveChoiceCommand, removeChoiceCommand)
  IVRA_COMMAND(RefreshThumbnailCommand, refreshThumbnailCommand)

 public:
  VoteChoiceViewModel(std::shared_ptr<VotesActivity> activity, std::shared_ptr<VoteChoice> choice,
                      const Framework::Theme& theme);
  void Cleanup() override;

 private:
  void followChoice();
  void followActivity();

  const std::shared_ptr<VotesActivity> _activity;
  const std::shared_ptr<VoteChoice> _choice;
  const Framework::Theme _theme;
  Timer _counting;
  Subscriptions _following;
};

}  // namespace Ivra::ActivitiesPlugin
