/*
 * Sends a PageStack through visit scripts in which each letter is one page, and reads the result
 * back as a string of the same kind. pageOf gives a letter a factory, so the stack makes the page
 * itself. historyOf uses up the way back while it reads it, so it comes last in a test.
 */
#include "Ivra.Framework/UI/Navigation/PageStack.h"

#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Support/LogRecorder.h"

namespace Ivra::Testing {
namespace {

/// A page named "w" is a waiting screen.
struct LetterPage : PageViewModelBase {
  bool IsTransient() const override { return objectName() == "w"; }
};

Page pageOf(QChar name, bool hasParameter = false) {
  // Keeps the letter by value, because the stack calls this after pageOf has returned.
  const auto create = [name] {
    auto page = MakeShared<LetterPage>();
    page->setObjectName(QString(name));
    return page;
  };
  return {name, create, hasParameter};
}

/// Walks all the way back, and tells the pages that it passed, oldest first.
QString historyOf(PageStack& stack) {
  QString pages = stack.Current().Address;
  while (stack.CanGoBack()) {
    stack.GoBack();
    pages.prepend(stack.Current().Address);
  }
  return pages;
}

TEST(PageStack, KeepsTheWayBack) {
  const struct {
    const char* Why;
    QString Visits;
    char BackTo;
    const char* History;
  } cases[] = {
      {"the page that is shown is not entered again", "SAA", 0, "SA"},
      {"a waiting screen is no way back", "SwA", 0, "SA"},
      {"back to the latest visit", "SABABC", 'A', "SABA"},
      {"back to the oldest", "SABC", 'S', "S"},
      {"never visited", "SBC", 'A', "SCA"},
      {"nothing to go back to", "S", 'A', "SA"},
  };
  for (const auto& c : cases) {
    PageStack stack;
    for (const QChar name : c.Visits) stack.NavigateTo(pageOf(name));
    // 0 leaves this step out. Going back to an A that was never visited has to turn "SBC" into
    // "SCA": B drops out and C becomes the way back.
    if (c.BackTo) stack.GoBackTo(pageOf(c.BackTo));
    EXPECT_EQ(historyOf(stack), c.History) << c.Why;
  }
}

TEST(PageStack, EntersTheSamePageAgainWithAParameter) {
  PageStack stack;
  stack.NavigateTo(pageOf('A'));
  stack.NavigateTo(pageOf('A', true));
  EXPECT_EQ(historyOf(stack), "AA");
}

TEST(PageStack, StaysWhereItIsWhenAPageCannotBeMade) {
  const LogRecorder log;
  PageStack stack;
  stack.NavigateTo(pageOf('A'));
  stack.NavigateTo({"B", []() -> std::shared_ptr<QObject> { throw Exception("Broken."); }});
  EXPECT_TRUE(log.Contains("navigateTo"));
  EXPECT_EQ(historyOf(stack), "A");
}

TEST(PageStack, APageMayNavigateWhileItIsMade) {
  PageStack stack;
  // The comma enters B first and only then hands over A's page, so A is finished when B is already
  // shown and must not push it aside.
  stack.NavigateTo({"A", [&] { return stack.NavigateTo(pageOf('B')), MakeShared<LetterPage>(); }});
  EXPECT_EQ(stack.Current().Address, "B");
  EXPECT_TRUE(stack.CanGoBack());
}

}  // namespace
}  // namespace Ivra::Testing
