#include "../Annotation/Paper.h"
#include "Ivra.Common/Actions/TextActions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Ink/Handwriting/TesseractRecognizer.h"
#include "Support/Handwriting.h"
#include "Support/LogRecorder.h"

namespace Ivra::UI {
namespace {

using Ink::InkColor, Ink::InkInput, Ink::Pen;

/// Reads what it is told to.
struct Reader final : Ink::IInkRecognizer {
  Task<QStringList> RecognizeAsync(std::vector<Ink::InkLine>, QLocale::Language, std::stop_token) override {
    co_return Lines;
  }
  QStringList Lines;
};

class InkMenu : public Paper {
 protected:
  static MenuAction& actionOf(BoardItem& item, const QString& key) {
    return *item.Instance().EnsureAction(key, [](MenuAction&) { ADD_FAILURE(); });
  }
  QString text() { return _instance.Data().GetValue("text", "none"); }
  void type(const QString& text) { _instance.Data().SetValue("text", text); }
};

TEST_F(InkMenu, IsOfferedOnlyWhereTheItemOrItsUniverseTurnsItOn) {
  const struct {
    bool CanAnnotate;
    std::optional<bool> ItemDisables, UniverseDisables;
    bool IsOffered;
  } cases[] = {
      {true, {}, {}, false},      {true, false, {}, true}, {true, {}, true, false},
      {true, true, false, false}, {true, {}, false, true}, {false, false, false, false},
  };
  const auto set = [](Core::Item& item, std::optional<bool> value) {
    value ? item.Metadata().SetValue("actions.ink.disabled", *value) : item.Metadata().Remove("actions.ink.disabled");
  };
  for (const auto& c : cases) {
    _instance.Item()->CanAnnotate = c.CanAnnotate;
    set(*_instance.Item(), c.ItemDisables);
    set(*_instance.Project()->UniverseRootItem(), c.UniverseDisables);
    EXPECT_EQ(actionOf(_paper, "ink").IsActive(), c.IsOffered) << &c - cases;
  }
}

TEST_F(InkMenu, EachEntryChangesOneThingAndShowsTheCurrentInk) {
  const MenuAction::List entries = actionOf(_paper, "ink").Children;
  ASSERT_EQ(entries.size(), 8u);
  MenuAction &touch = *entries[0], &white = *entries[1]->Children[2], &marker = *entries[6], &eraser = *entries[7];
  EXPECT_EQ(white.IconColor(), QColor(0xEAEAEA));

  for (MenuAction* action : {&marker, &white, &touch, &eraser}) action->Invoke();
  EXPECT_TRUE(_instance.CurrentInk() == (Ink::Ink{Pen::Eraser(), InkColor::White, InkInput::Touch}));
  EXPECT_TRUE(touch.IsChecked() && eraser.IsChecked() && !marker.IsChecked());
  EXPECT_EQ(white.IconColor(), QColor(0xFCFCFC));

  for (MenuAction* action : {&eraser, &touch}) action->Invoke();
  EXPECT_TRUE(_instance.CurrentInk() == (Ink::Ink{Pen::Marker(), InkColor::White, InkInput::Pen}));
  EXPECT_TRUE(marker.IsChecked());
}

TEST_F(InkMenu, HandwritingBecomesTextAndInkAgain) {
  Ioc::Instance().Register<Ink::IInkRecognizer, Ink::TesseractRecognizer>();
  Common::EnsureInkManipulationAction(_instance, &siteOf(_paper));
  MenuAction& action = actionOf(_paper, "inkManipulation");
  action.Invoke();
  EXPECT_EQ(text(), "none") << "nothing is written";

  for (const QPolygonF& stroke : Testing::BlockLetters("TIME", {130, 260}, 50)) write(stroke);
  for (const QPolygonF& stroke : Testing::BlockLetters("THE ELEMENT", {130, 130}, 40)) write(stroke);
  const size_t count = strokes().size();
  action.Invoke();
  EXPECT_TRUE(_hands.TryFind("analyzerFeedback"));
  _instance.Data().SetValue("text", QString("Typed meanwhile"));
  Testing::WaitUntil([&] { return action.IsEnabled(); });
  EXPECT_EQ(text(), "Typed meanwhile\nTHE ELEMENT\r\nTIME");
  EXPECT_TRUE(_instance.Annotation()->IsEmpty());
  EXPECT_FALSE(_hands.TryFind("analyzerFeedback"));
  EXPECT_EQ(action.Label(), Res::Get("Menu.InkManipulation.ToInk"));

  action.Invoke();
  EXPECT_EQ(text(), "Typed meanwhile");
  EXPECT_EQ(strokes().size(), count);
  EXPECT_FALSE(_instance.Annotation()->IsEmpty());
  EXPECT_EQ(action.Label(), Res::Get("Menu.InkManipulation.ToText"));

  _instance.Data().Remove("text");
  action.Invoke();
  Testing::WaitUntil([&] { return action.IsEnabled(); });
  EXPECT_EQ(text(), "THE ELEMENT\r\nTIME");
  action.Invoke();
  EXPECT_EQ(text(), "none");
}

TEST_F(InkMenu, WhatBecameTextIsKeptWithItsPage) {
  Ioc::Instance().Register<Ink::IInkRecognizer, Reader>();
  std::static_pointer_cast<Reader>(Resolve<Ink::IInkRecognizer>())->Lines = {"Hello"};
  Common::EnsureInkManipulationAction(_instance, &siteOf(_paper));
  type("Typed");
  write({{150, 150}, {150, 200}});
  actionOf(_paper, "inkManipulation").Invoke();
  Testing::WaitUntil([&] { return text() == "Typed\nHello"; });

  const auto copy = Testing::WaitFor(_board.Project->DuplicateWorkspaceInstanceAsync(instanceOf(_paper), {}));
  _board.Rest();
  BoardItem& paper = _board.ItemOf(*copy);
  Common::EnsureInkManipulationAction(*copy, &siteOf(paper));
  EXPECT_TRUE(copy->Annotation()->IsEmpty());
  EXPECT_EQ(actionOf(paper, "inkManipulation").Label(), Res::Get("Menu.InkManipulation.ToInk"));
  actionOf(paper, "inkManipulation").Invoke();
  EXPECT_EQ(Testing::WaitFor(copy->Annotation()->GetStrokesAsync()).size(), 1u);
  EXPECT_EQ(copy->Data().GetValue("text", ""), "Typed");
}

TEST_F(InkMenu, OnlyTheWordsThatWereHandwritingGoBackToInk) {
  Ioc::Instance().Register<Ink::IInkRecognizer, Reader>();
  const auto reader = std::static_pointer_cast<Reader>(Resolve<Ink::IInkRecognizer>());
  Common::EnsureInkManipulationAction(_instance, &siteOf(_paper));
  MenuAction& action = actionOf(_paper, "inkManipulation");
  const auto leadsToInk = [&] { return action.Label() == Res::Get("Menu.InkManipulation.ToInk"); };
  const auto convert = [&](const QStringList& lines) {
    double top = 120;
    for (int line = 0; line < lines.size(); ++line, top += 80) write({{150, top}, {150, top + 40}});
    EXPECT_FALSE(leadsToInk()) << "something new was written";
    reader->Lines = lines;
    action.Invoke();
    Testing::WaitUntil([&] { return action.IsEnabled(); });
    EXPECT_TRUE(leadsToInk());
  };

  type("Monday");
  convert({"milk", "eggs"});
  type("Monday\nmilk\neggs\nbread\nmilk");  // As text boxes give it back.
  convert({"salt"});
  EXPECT_EQ(text(), "Monday\nmilk\neggs\nbread\nmilk\nsalt");
  convert({""});  // A sketch.
  EXPECT_EQ(strokes().size(), 1u);
  action.Invoke();
  EXPECT_EQ(text(), "Monday\nmilk\nbread");
  EXPECT_EQ(strokes().size(), 4u);
  EXPECT_FALSE(leadsToInk());

  convert({"salt"});
  type("Monday\nmilk\nbread\nsalt and pepper");
  action.Invoke();
  EXPECT_EQ(text(), "Monday\nmilk\nbread\nsalt and pepper") << "somebody has edited the word";

  _instance.Data().SetValue("text.converted", QStringList("bread"));  // As earlier versions leave it.
  type("bread");
  convert({"eggs"});
  action.Invoke();
  EXPECT_EQ(text(), "bread");
}

TEST_F(InkMenu, WithoutAnEngineInkAndTextStay) {
  struct Missing final : Ink::IInkRecognizer {
    Task<QStringList> RecognizeAsync(std::vector<Ink::InkLine>, QLocale::Language, std::stop_token) override {
      throw NotSupportedException("Not installed.");
    }
  };
  const Testing::LogRecorder log;
  Ioc::Instance().Register<Ink::IInkRecognizer, Missing>();
  Common::EnsureInkManipulationAction(_instance, &siteOf(_paper));
  _instance.Data().SetValue("text", QString("Typed"));
  write({{150, 150}, {150, 200}});
  actionOf(_paper, "inkManipulation").Invoke();
  Testing::Settle();
  EXPECT_TRUE(log.Contains("InkManipulation Error"));
  EXPECT_EQ(text(), "Typed");
  EXPECT_EQ(strokes().size(), 1u);
  EXPECT_FALSE(_hands.TryFind("analyzerFeedback"));
}

TEST_F(InkMenu, AddTextGivesTheKeyboardToItsTarget) {
  struct Field final : Sdk::ITextInput {
    void GetFocus() override { HasFocus = true; }
    void ReleaseFocus() override { HasFocus = false; }
    bool HasFocus = false;
  };
  const auto field = std::make_shared<Field>();
  Common::EnsureAddTextAction(_instance, field);
  actionOf(_paper, "addText").Invoke();
  EXPECT_TRUE(field->HasFocus);
}

}  // namespace
}  // namespace Ivra::UI
