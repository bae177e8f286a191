#include "../TestKinds.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Core/Universes/UniverseSelector.h"

namespace Ivra::Testing {
namespace {

namespace IvraUri = Core::IvraUri;

TEST(IvraUri, GivesBackThePartsThatItWasMadeOf) {
  const QString universe = IvraUri::MakeUId("local", "Été 100%"), project = IvraUri::MakeUId(universe, "Sales 2024/Q1");
  EXPECT_EQ(project, "local/%C3%89t%C3%A9%20100%25/Sales%202024%2FQ1");
  EXPECT_EQ(IvraUri::GetRootParts(project, 2), universe);
  EXPECT_EQ(IvraUri::GetRootParts(project, 5), project);
  EXPECT_EQ(IvraUri::GetUnescapedPart(project, 1), "Été 100%");
  EXPECT_EQ(IvraUri::GetUnescapedPart(project, 9), "Sales 2024/Q1");
}

TEST(IvraUri, CopesWithMissingPartsAndStrayPercentSigns) {
  EXPECT_EQ(IvraUri::MakeUId("local", "   "), "local/");
  EXPECT_EQ(IvraUri::GetRootParts(IvraUri::MakeUId({}, "a"), 1), std::nullopt);
  EXPECT_EQ(IvraUri::GetUnescapedPart({}, 0), "");
  EXPECT_EQ(IvraUri::UIString("a/50%zz%20b%"), "a/50%zz b%");
}

struct Entry final : Sdk::ISourceUniverseActionViewModel {
  QString UniverseName() const override { return "Sales"; }
  void Open() override {}
};

struct Source final : Sdk::ISourceViewModel {
  Theme SourceTheme() const override { return {}; }
  std::vector<std::shared_ptr<Sdk::ISourceUniverseActionViewModel>> UniverseEntries() const override {
    return {std::make_shared<Entry>()};
  }
};

struct Reader final : Sdk::IUniverseSelectorExtension {
  void Setup(const std::shared_ptr<Resource>& document) override {
    if (document->IsNamed(u"broken")) throw Exception("It is broken.");
  }
  Task<> PrepareAsync() override { return ++Preparations, Yield(); }
  int Preparations = 0;
};

struct View final : QObject, Sdk::IUniverseSelectorView {
  void Initialize(const std::shared_ptr<UniverseSelector>& selector) override { Selector = selector; }
  std::shared_ptr<UniverseSelector> Selector;
};

class UniverseSelectors : public ContentTest {
 protected:
  UniverseSelectors() {
    const auto kind = std::make_shared<Sdk::UniverseSelectorExtensionInfo>();
    kind->ResourceIdentifiers = {{"pdf", ResourceStoreType::File}};
    kind->SetUniverseSelector<Reader, View>("qrc:/Selector.qml");
    service->RegisterUniverseSelectorInfo(kind);
  }

  std::shared_ptr<UniverseSelector> Select(const QString& name) {
    const auto selector = std::make_shared<UniverseSelector>();
    selector->Setup(page, service->GetUniverseSelectorInfo(name),
                    std::make_shared<Resource>(ResourceType::Metadata, disk.File(name)));
    return selector;
  }

  std::shared_ptr<Source> page = std::make_shared<Source>();
};

TEST_F(UniverseSelectors, PrepareOnceAndMakeAViewForEachRequest) {
  const auto selector = Select("_universeSelector.PDF");
  WaitFor(WhenAll({selector->EnsureInitializedAsync(), selector->EnsureInitializedAsync()}));
  EXPECT_EQ(static_cast<Reader&>(*selector->Extension()).Preparations, 1);

  const auto view = selector->GetExtensionView();
  EXPECT_EQ(static_cast<View&>(*view.ViewModel).Selector, selector);
  EXPECT_NE(selector->GetExtensionView().ViewModel, view.ViewModel);
}

TEST_F(UniverseSelectors, FindTheUniverseThatALinkNames) {
  const auto selector = Select("a.pdf");
  for (const char* link : {"Sales", " ./Sales ", "/SALES"})
    EXPECT_TRUE(selector->GetSourceUniverseActionViewModel(link)) << link;
  EXPECT_FALSE(selector->GetSourceUniverseActionViewModel("Sales/2024"));
}

TEST_F(UniverseSelectors, FailWhenAskedIfTheirPluginFailedOrIsMissing) {
  for (const char* name : {"broken.pdf", "a.pptx"})
    EXPECT_THROW(WaitFor(Select(name)->EnsureInitializedAsync()), InvalidOperationException) << name;
  EXPECT_EQ(log.Troubles().filter("error during setup").size(), 2);
}

}  // namespace
}  // namespace Ivra::Testing
