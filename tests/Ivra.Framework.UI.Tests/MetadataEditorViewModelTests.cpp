#include <gmock/gmock.h>

#include "Ivra.Framework/UI/ViewModels/MetadataEditorViewModel.h"
#include "Support/FakeUI.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

enum class Side { Left, Right, Both };
constexpr auto NamesOf(Side) {
  return EnumNames<Side>({{Side::Left, "Left"}, {Side::Right, "Right"}, {Side::Both, "Both"}});
}

template <class T>
struct Model {
  T Stored;
  T Value() const { return Stored; }
  std::vector<T> PossibleValues() const { return {T::Right, T::Left}; }
  Task<> SetAsync(T value) {
    co_await Framework::Yield();
    Stored = value;
  }
};

TEST(MetadataEditor, ReadsAndWritesNumbersInTheUsersLanguage) {
  Res::SetCurrentCulture("fr-FR");
  const auto model = std::make_shared<Model<std::optional<double>>>(1234.5);
  const auto setting = MakeShared<MetadataEditorViewModel<std::optional<double>>>(model, "Editor.Width");
  EXPECT_EQ(setting->ValueAsString(), "1234,5");
  EXPECT_FALSE(setting->HasHeader());

  setting->SetValueAsString("0,25");
  Settle();
  EXPECT_EQ(setting->property("value"), QVariant(0.25));
  setting->SetValueAsString("１２");
  Settle();
  EXPECT_EQ(setting->property("value"), QVariant(12.0));

  setting->SetValueAsString(" ");
  Settle();
  EXPECT_EQ(model->Stored, std::nullopt);
}

TEST(MetadataEditor, ATextThatIsNoValueLeavesTheModelRefreshesTheViewAndIsTold) {
  const auto ui = FakeUI::Install();
  const auto model = std::make_shared<Model<int>>(7);
  const auto setting = MakeShared<MetadataEditorViewModel<int>>(model, "Editor.Count");
  for (const char* text : {"seven", "1,5", "99999999999", ""}) {
    std::vector<std::string> changes;
    const auto subscription =
        setting->PropertyChanged.Subscribe([&](std::string_view name) { changes.emplace_back(name); });
    setting->SetValueAsString(text);
    Settle();
    EXPECT_EQ(model->Stored, 7) << text;
    EXPECT_THAT(ui->Messages().last().toStdString(), testing::HasSubstr(text));
    EXPECT_THAT(changes, testing::ElementsAre("Value", "ValueAsString")) << text;
  }
}

TEST(MetadataEditor, OffersTheModelsChoicesAndFinishesAWriteAfterItsPanelClosed) {
  const auto model = std::make_shared<Model<Side>>(Side::Both);
  auto setting = MakeShared<EnumMetadataEditorViewModel<Side>>(model, "Editor.Side");
  EXPECT_EQ(setting->Choices(), QStringList({"[Editor.Side.Values.Right]", "[Editor.Side.Values.Left]"}));
  EXPECT_EQ(setting->SelectedIndex(), -1);

  setting->SetSelectedIndex(1);
  setting.reset();
  Settle();
  EXPECT_EQ(model->Stored, Side::Left);
}

}  // namespace
}  // namespace Ivra::Testing
