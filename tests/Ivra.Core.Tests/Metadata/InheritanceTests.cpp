#include <gmock/gmock.h>

#include "Ivra.Core/Metadata/PatterMatcher.h"
#include "Ivra.Core/Metadata/RootItemMetadataContainer.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Support/Printing.h"

namespace Ivra::Core {
namespace {

JsonObject Parse(const char* text) { return ParseJsonObject(QByteArrayView(text)); }

template <class Container = ItemMetadataContainer>
struct Node final : IMetadataOwner {
  explicit Node(QString path, const ItemMetadataContainer* above = nullptr) : Path(std::move(path)), Above(above) {}
  const QString& Id() const override { return Path; }
  QString Name() const override { return Path.section('/', -1); }
  const ItemMetadataContainer* ParentMetadata() const override { return Above; }

  QString Path;
  const ItemMetadataContainer* Above;
  Container Data{*this};
};

struct Inheritance : testing::Test {
  Node<> Root{""};
  Node<> Folder{"catalog", &Root.Data};
  Node<> Film{"catalog/02 - bikes.mp4", &Folder.Data};
};

TEST_F(Inheritance, TheNearestValueThatConvertsWins) {
  const struct {
    const char *Why, *Root, *Folder, *Film;
    std::optional<int> Value;
  } cases[] = {
      {"own over inherited", "{}", R"({"*":{"x":2}})", R"({"x":1})", 1},
      {"parent over grandparent", R"({"*":{"x":1}})", R"({"*":{"x":2}})", "{}", 2},
      {"a pattern over '*' on one level", "{}", R"({"*":{"x":2}, "/catalog/*":{"x":3}})", "{}", 3},
      {"a near '*' over a far pattern", R"({"/**":{"x":5}})", R"({"*":{"x":2}})", "{}", 2},
      {"the first pattern written", R"({"/**":{"x":5}, "/catalog/*":{"x":6}})", "{}", "{}", 5},
      {"a pattern is matched against the item", "{}", R"({"/catalog":{"x":5}})", "{}", {}},
      {"plain values are not inherited", "{}", R"({"x":9})", "{}", {}},
      {"what does not convert is passed over", R"({"*":{"x":1}})", R"({"/**":{"x":"big"}})", R"({"x":[]})", 1},
  };
  for (const auto& c : cases) {
    for (const auto& [node, text] : {std::pair{&Root, c.Root}, {&Folder, c.Folder}, {&Film, c.Film}}) {
      node->Data.Reset();
      node->Data.SetJsonObject(Parse(text));
    }
    EXPECT_EQ(Film.Data.TryGetValue<int>("x"), c.Value) << c.Why;
    EXPECT_EQ(Film.Data.HasValue("x"), c.Value.has_value()) << c.Why;
  }
}

TEST_F(Inheritance, AChangedFolderIsSeenByTheNextRead) {
  EXPECT_FALSE(Film.Data.GetValue<bool>("video.loop"));
  Root.Data.SetValue("*.video.loop", true);
  EXPECT_TRUE(Film.Data.GetValue<bool>("video.loop"));
}

TEST_F(Inheritance, TokensFillPlaceholdersWithoutChangingTheFolder) {
  Root.Data.SetValue("/catalog/<name>:card", Parse(R"({"label":"{name} {Name}", "tags":["{name}"], "count":3})"));
  EXPECT_EQ(Film.Data.GetValue<JsonObject>("card"), Parse(R"({"label":"bikes {Name}", "tags":["bikes"], "count":3})"));
  const Node<> other("catalog/tents", &Folder.Data);
  EXPECT_EQ(other.Data.GetValue<QString>("card.label"), "tents {Name}");
}

TEST_F(Inheritance, AnExplicitParentTakesThePlaceOfTheFolderWhileItLives) {
  Folder.Data.SetValue("*.x", 1);
  auto adopter = std::make_shared<ItemMetadataContainer>(Root);
  adopter->SetValue("*.x", 2);
  Film.Data.SetParent(adopter);
  EXPECT_EQ(Film.Data.GetValue<int>("x"), 2);
  adopter.reset();
  EXPECT_EQ(Film.Data.GetValue<int>("x"), 1);
}

TEST_F(Inheritance, ResetSharesNoPatternsWithItsSource) {
  Root.Data.SetValue("/**:x", 1);
  Folder.Data.Reset(&Root.Data);
  Root.Data.SetValue("/**:x", 2);
  EXPECT_EQ(Film.Data.GetValue<int>("x"), 1);
}

TEST(PatterMatcher, MatchesWholeIdentifiers) {
  const struct {
    const char16_t *Pattern, *Identifier;
    bool Matches;
    const char* Token = nullptr;
  } cases[] = {
      {u"Products/*", u"products/bikes.mp4", true},
      {u"products/*", u"products", false},
      {u"products/*", u"products/bikes/city.mp4", false},
      {u"products/**", u"products/bikes/city.mp4", true},
      {u"**.pdf", u"a/b.pdfx", false},
      {u"a.(b)", u"ax(b)", false},
      {u"products/<t>/*", u"products/02 - bikes/01 - city.mp4", true, "bikes"},
      {u"products/*/city.mp4", u"3 - products/2 - bikes/1 - city.mp4", true},
      {u"products/**/city.mp4", u"products/bikes/new/1 - city.mp4", true},
      {u"products/city/*", u"products/1 - city/a.mp4", true},
      {u"2024 plan.pdf", u"1 - plan.pdf", true},
      {u"2 - products/3 - plan.pdf", u"products/plan.pdf", true},
      {u"products/02 city.mp4", u"products/03 city.mp4", false},
      {u"products/city*", u"products/1 - city.mp4", false},
      {u"products/*city.mp4", u"products/1 - my city.mp4", true},
      {u"products", u"new - products", false},
      {u"<t>", u"2021", true, "2021"},
      {u"/catalog/<t>/", u"/catalog/tents.big.mp4/", true, "tents.big"},
      {u"<a b>", u"word", false},
      {u"<été>", u"word", true},
      {u"**a**a**a**a**a**a**a**a**a**a**b**", u"aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa",
       false},
  };
  for (const auto& c : cases) {
    const PatterMatcher matcher(c.Pattern);
    const auto match = matcher.Match(c.Identifier);
    ASSERT_EQ(match.has_value(), c.Matches) << QString::fromUtf16(c.Pattern);
    if (c.Token) EXPECT_EQ(match->TokenReplace(u"t"), QString(c.Token));
  }
}

struct Studio : testing::Test {
  Node<RootItemMetadataContainer> Root{""};
  Node<> Film{"film.mp4", &Root.Data};
};

TEST_F(Studio, ASwitchTurnsIntoPresetsThatYieldToTheUniverse) {
  Root.Data.SetValue("*.video.autoplay", false);
  Root.Data.SetValue("Studio.Use", "Yes");
  EXPECT_TRUE(Film.Data.GetValue<bool>("noHistory"));
  EXPECT_FALSE(Film.Data.GetValue("video.autoplay", true));
  EXPECT_TRUE(Root.Data.GetValue<bool>("board.disableTape"));
  EXPECT_FALSE(Root.Data.HasValue("studio.use"));

  Root.Data.SetValue("studio.presenter.position", "Left");
  EXPECT_FALSE(Film.Data.HasValue("menu.position"));
  EXPECT_EQ(Root.Data.GetValue<QString>("studio.presenter.position"), "Left");
}

TEST_F(Studio, ValuesGivenWithASwitchWinOverItsPresets) {
  Root.Data.AddInitialValues({{"use", "STUDIO"}, {"*.noHistory", false}, {"studio.chromakey.enabled", true}});
  EXPECT_FALSE(Film.Data.GetValue("noHistory", true));
  EXPECT_TRUE(Film.Data.GetValue<bool>("noImported"));
  EXPECT_TRUE(Root.Data.GetValue<bool>("studio.chromakey.enabled"));
  EXPECT_EQ(Film.Data.GetValue<QString>("video.backgroundColor"), "#04F404");
}

TEST_F(Studio, InAFileOnlyTheStudioKeysAreSwitchesAndTheyStay) {
  Root.Data.SetJsonObject(Parse(R"({"use":"studio"})"));
  EXPECT_FALSE(Film.Data.HasValue("noHistory"));
  Root.Data.SetJsonObject(Parse(R"({"studio":{"enabled":true}})"));
  EXPECT_TRUE(Film.Data.GetValue<bool>("noHistory"));
  EXPECT_TRUE(Root.Data.GetValue<bool>("studio.enabled"));
}

}  // namespace
}  // namespace Ivra::Core
