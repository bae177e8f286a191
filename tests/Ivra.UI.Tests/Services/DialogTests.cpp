#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Services/Dialogs/DialogService.h"
#include "Ivra.UI/Services/Dialogs/DialogViewModels.h"
#include "Support/App/RunningApp.h"

namespace Ivra::Testing {
namespace {

struct Dialogs : testing::Test {
  RunningApp App;
  std::shared_ptr<IDialogService> Service = Resolve<IDialogService>();
};

TEST_F(Dialogs, QuestionsTakeTurns) {
  const auto first =
      Service->AskAsync({.Title = "Save?", .Text = "Trip has changed.", .Primary = "Save", .Secondary = "Discard"});
  const auto second = Service->AskAsync({.Text = "Rename it?", .Primary = "Rename"});
  EXPECT_TRUE(App.Shell().HasOpenPopups());
  EXPECT_FALSE(App.TryFind("Rename it?"));
  App.SavePicture("question");
  App.Tap("Discard");
  EXPECT_EQ(WaitFor(first), DialogResult::Secondary);

  App.Find("Rename it?");
  WaitUntil([&] { return App.Key(Qt::Key_Return), second.IsDone(); });
  EXPECT_EQ(second.Result(), DialogResult::Primary);
  Settle();
  EXPECT_FALSE(App.Shell().HasOpenPopups());
}

TEST_F(Dialogs, BothReturnAndEscapeCancelWhatCannotBeUndone) {
  for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape}) {
    const auto answer = Service->AskAsync({.Text = "Delete it?", .Primary = "Delete", .IsDestructive = true});
    App.Find("Delete it?");
    WaitUntil([&] { return App.Key(key), answer.IsDone(); });
    EXPECT_EQ(answer.Result(), DialogResult::None);
    Settle();
  }
}

TEST_F(Dialogs, WhoeverTypesOnAsAQuestionComesDoesNotAnswerIt) {
  const auto answer = Service->AskAsync({.Text = "Go on?", .Primary = "Yes"});
  App.Find("Go on?");
  App.Type("\nand so on\n");
  Settle();
  ASSERT_FALSE(answer.IsDone());
  App.Tap("Yes");
  EXPECT_EQ(WaitFor(answer), DialogResult::Primary);
}

TEST_F(Dialogs, AFailureIsShownInTheUsersLanguage) {
  Res::SetCurrentCulture("fr-FR");
  const auto run = Resolve<ITaskService>()->CheckAsync([] { throw Exception("<b>Trip.kova</b> cannot be written."); });
  App.Find("<b>Trip.kova</b> cannot be written.");
  App.SavePicture("failure");
  App.Tap("Fermer");
  EXPECT_FALSE(WaitFor(run));
}

TEST_F(Dialogs, TypingReplacesTheProposedText) {
  const auto name = Service->AskTextAsync({.Title = "Rename", .Label = "Name", .Value = "Trip"});
  App.SavePicture("text");
  App.Type("Tour\n");
  EXPECT_EQ(WaitFor(name), "Tour");

  const auto declined = Service->AskTextAsync({.Value = "Trip"});
  App.Key(Qt::Key_Escape);
  EXPECT_EQ(WaitFor(declined), std::nullopt);
}

TEST_F(Dialogs, TheIndicatorStaysUntilItsLastHandleEnds) {
  int cancels = 0;
  Subscription opening = Service->OnLoading("Opening…");
  const auto progress = std::make_shared<UIProgressInfo>();
  Subscription copying = Service->OnProgressLoading(progress, "Importing", [&] { ++cancels; });
  progress->Report("Copying 2 of 5", 0.4, "Harbour.png");
  App.Find("Harbour.png");
  WaitUntil([&] { return App.Property("loadingProgress", "value") == 0.4; });
  App.SavePicture("loading");
  const QPointF cancel = App.CentreOf("Cancel");
  App.Tap("Cancel");
  EXPECT_EQ(cancels, 1);

  Subscription saving = Service->OnLoading("Saving…");
  opening.Reset();
  EXPECT_TRUE(App.TryFind("Saving…"));
  EXPECT_FALSE(App.TryFind("Cancel"));
  App.Key(Qt::Key_Escape);
  EXPECT_EQ(cancels, 1);
  saving.Reset();
  EXPECT_TRUE(App.TryFind("Copying 2 of 5"));
  copying.Reset();
  EXPECT_FALSE(App.Shell().HasOpenPopups());

  copying = Service->OnProgressLoading(progress, "Importing", [&] { ++cancels; });
  App.Tap(cancel);
  EXPECT_EQ(cancels, 1) << "a second tap on the button that began it";
}

TEST_F(Dialogs, PeopleGoOnBesideOnlyTheWorkThatAllowsIt) {
  const auto begin = [&](const char* title) {
    return Service->OnProgressLoading(std::make_shared<UIProgressInfo>(), title);
  };
  Subscription othersGoOn = Resolve<UI::DialogService>()->LetPeopleGoOnBeside("Saving…");
  const Subscription saving = begin("Saving…");
  EXPECT_FALSE(App.Shell().HasOpenPopups());
  App.Find("Saving…");
  Subscription exporting = begin("Exporting…");
  EXPECT_TRUE(App.Shell().HasOpenPopups());
  App.Find("Exporting…");
  exporting.Reset();
  EXPECT_FALSE(App.Shell().HasOpenPopups());
  othersGoOn.Reset();
  EXPECT_TRUE(App.Shell().HasOpenPopups());
}

TEST_F(Dialogs, ASecondTapAnswersNoQuestionThatNobodyHasRead) {
  const auto first = Service->AskAsync({.Text = "Save?", .Primary = "Yes"});
  const QPointF yes = App.CentreOf("Yes");
  App.Tap(yes);
  WaitFor(first);
  const auto next = Service->AskAsync({.Text = "Replace what Ann has saved?", .Primary = "Yes"});
  App.Tap(yes);
  Testing::Settle();
  EXPECT_FALSE(next.IsDone());
  App.Tap("Yes");
  EXPECT_EQ(WaitFor(next), DialogResult::Primary);
}

TEST_F(Dialogs, OnlyTheTopmostTakesFingersAndKeys) {
  const auto below = Service->ShowAsync(UI::QuestionDialogViewModel::View,
                                        MakeShared<UI::QuestionDialogViewModel>(Question{.Primary = "Below"}));
  const QPointF button = App.CentreOf("Below");
  Subscription working = Service->OnLoading("Working…");
  App.Tap(button);
  App.Key(Qt::Key_Tab);
  App.Key(Qt::Key_Return);
  const auto question = Service->AskAsync({.Text = "Go on?", .Primary = "Yes"});
  for (int i = 0; i < 4; ++i) App.Key(Qt::Key_Tab);
  App.Key(Qt::Key_Space);
  ASSERT_TRUE(question.IsDone());
  EXPECT_EQ(question.Result(), DialogResult::Primary);
  EXPECT_FALSE(below.IsDone());

  Settle();
  working.Reset();
  WaitUntil([&] { return App.Key(Qt::Key_Return), below.IsDone(); });
  EXPECT_EQ(below.Result(), DialogResult::Primary);
}

TEST_F(Dialogs, OneThatCannotBeShownEndsAtOnce) {
  EXPECT_EQ(WaitFor(Service->ShowAsync("qrc:/Missing.qml", MakeShared<DialogViewModelBase>())), DialogResult::None);
  EXPECT_EQ(App.Troubles().size(), 1);
}

}  // namespace
}  // namespace Ivra::Testing
