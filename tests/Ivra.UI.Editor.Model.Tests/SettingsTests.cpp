#include <QImage>

#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Editor/MetadataEditors.h"
#include "Ivra.UI.Editor.Model/EditorService.h"
#include "Ivra.UI.Editor.Model/Items/ItemTemplate.h"
#include "Support/Editor/EditedUniverse.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::ThrowsMessage;

class SettingsOfItems : public testing::Test, public EditedUniverse {
 protected:
  void set(const QString& path, const QString& key, std::optional<QString> value) const {
    Do(At(path)->CreateSetMetadataAction(key, std::move(value)));
    EXPECT_EQ(Shown(), Fresh());
  }
  void writePicture(const QString& path, QSize size = {16, 9}) const {
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(Qt::red);
    Drive.MakeFolder(path.section('/', 0, -2));
    ASSERT_TRUE(picture.save((Drive / path).ToString()));
  }

  LogRecorder log;
};

TEST_F(SettingsOfItems, ChangeOneLineAndLeaveTheRest) {
  WriteAll({"A.jpg", "F/B.jpg"});
  Write("F/_meta.txt", "; mine\n/films/*:video.loop = true\nname = Films\n*.mute = \xE9t\xE9\n");
  Write("F/_meta.json", R"({"video": {"loop": true, "speed": 2}, "note": "one\ntwo = 2", "*": {"fit": "fill"}})");
  Write("F/_designer/_meta.txt", "only.templates = 1");
  Write("F/_designer/T.jpg");
  Write("Away.kvurl", "url = https://example.org\nname = Away");
  Open();
  const QStringList before = Files();

  set("A.jpg", "name", "Alpha");
  EXPECT_EQ(Read("A_meta.txt"), "name = Alpha");
  set("A.jpg", "subname", "first");
  EXPECT_EQ(Read("A_meta.txt"), "name = Alpha\r\nsubname = first");
  set("F", "Name", "Movies");
  EXPECT_EQ(Read("F/_meta.txt"), "; mine\n/films/*:video.loop = true\nName = Movies\n*.mute = été\n");
  set("F", "video.loop", std::nullopt);
  EXPECT_EQ(ParseJson(QByteArrayView(Read("F/_meta.json"))),
            ParseJson(QStringView(uR"({"video": {"speed": 2}, "note": "one\ntwo = 2", "*": {"fit": "fill"}})")));
  set("Away.kvurl", "url", std::nullopt);
  set("Away.kvurl", "name", std::nullopt);
  EXPECT_EQ(Read("Away.kvurl"), "url = https://example.org\n");
  set("A.jpg", "name", std::nullopt);
  set("A.jpg", "subname", std::nullopt);
  EXPECT_FALSE(Names().contains("A_meta.txt"));

  while (Editor->History()->CanUndo()) Undo();
  EXPECT_EQ(Files(), before);
  EXPECT_EQ(Shown(), Fresh());
}

TEST_F(SettingsOfItems, TheRawTextWritesOnlyWhatItChanges) {
  WriteAll({"F/B.jpg"});
  Write("F/_meta.txt", "/films/*:video.loop = true\nname = Films");
  Write("F/_meta.json", R"({"note": "one\ntwo = 2", "size": 0.5, "old": true})");
  Write("F/_designer/_meta.txt", "only.templates = 1");
  Open();
  const auto folder = At("F");
  QString text = folder->RawMetadataText();
  Do(folder->CreateSetRawMetadataTextAction(text));
  EXPECT_FALSE(Editor->History()->CanUndo());

  Do(folder->CreateSetRawMetadataTextAction(text.replace("name = Films", "name = Movies").remove("old = True")));
  EXPECT_EQ(Read("F/_meta.txt"), "/films/*:video.loop = true\nname = Movies");
  EXPECT_EQ(ParseJson(QByteArrayView(Read("F/_meta.json"))),
            ParseJson(QStringView(uR"({"note": "one\ntwo = 2", "size": 0.5})")));
  EXPECT_EQ(Shown(), Fresh());
}

TEST_F(SettingsOfItems, TheRawTextShowsWhatPatternsAssignToOthersAndRemovesIt) {
  WriteAll({"F/B.jpg"});
  Write("F/_meta.txt", "/films/*:video.loop = true");
  Write("F/_meta.json", R"({"/films/*.mp4": {"video": {"mute": true, "speed": 2}}, "/days/*": {"fit": "fill"}})");
  Open();
  const QString text = At("F")->RawMetadataText();
  EXPECT_THAT(text.split("\r\n"),
              testing::UnorderedElementsAre("/films/*:video.loop = true", "/films/*.mp4:video.mute = True",
                                            "/films/*.mp4:video.speed = 2", "/days/*:fit = fill"));

  Do(At("F")->CreateSetRawMetadataTextAction(
      QString(text).remove("/films/*.mp4:video.mute = True").remove("/days/*:fit = fill")));
  EXPECT_EQ(Read("F/_meta.txt"), "/films/*:video.loop = true");
  EXPECT_EQ(ParseJson(QByteArrayView(Read("F/_meta.json"))),
            ParseJson(QStringView(uR"({"/films/*.mp4": {"video": {"speed": 2}}})")));
  Do(At("F")->CreateSetRawMetadataTextAction(""));
  EXPECT_FALSE(Names().contains("F/_meta.txt") || Names().contains("F/_meta.json"));
  EXPECT_EQ(Shown(), Fresh());
}

TEST_F(SettingsOfItems, TheRawTextTakesJsonWholeAndNothingThatIsNoSetting) {
  WriteAll({"F/B.jpg"});
  Write("F/_meta.txt", "/films/*:video.loop = true\nname = Films");
  Write("F/_meta.json", R"({"note": "one\ntwo", "rows": [{"label": "Price"}, 2]})");
  Open();
  const auto type = [this](const QString& text) { Do(At("F")->CreateSetRawMetadataTextAction(text)); };
  const QString shown = At("F")->RawMetadataText();
  const QStringList before = Files();
  const std::pair<QString, const char*> refused[] = {
      {R"({"video": {"loop": true})", "line 1, column 25"},
      {"{\n  \"video\": {\n    \"loop\": yes}}", "line 3, column 13"},
      {shown + "\nvideo.loop: true", "“video.loop: true”"},
      {shown + "\n{\"name\": \"a = b\"}", "“{\"name\": \"a = b\"}”"},
      {QString(shown).replace("Films", R"(Films{"video": {"loop": true}})"), "“name = Films{"},
      {shown + "\nrows.json = [1", "“rows.json = [1”"},
  };
  for (const auto& [text, named] : refused) {
    EXPECT_THAT([&] { type(text); }, ThrowsMessage<Exception>(HasSubstr(named)));
    EXPECT_EQ(Files(), before) << named;
  }

  type(R"({"name": "Films", "note": "uno\ndos", "video": {"loop": true}, "rows": [{"label": "Price"}, 3],
           "*": {"fit": "fill", "video.loop": true}, "/days/*": {"video": {"mute": true}}})");
  EXPECT_EQ(Shown(), Fresh());
  const auto settings = [this] { return At("F")->EditedItem()->Metadata().GetInternalStore(); };
  EXPECT_EQ(settings(), *ParseJson(QStringView(uR"({"name": "Films", "note": "uno\ndos", "video": {"loop": "True"},
                                        "rows": [{"label": "Price"}, 3]})"))
                             .AsObject());
  EXPECT_THAT(Read("F/_meta.txt").toStdString(), testing::AllOf(Not(HasSubstr("/films/*")), HasSubstr("*.fit = fill"),
                                                                HasSubstr("/days/*:video.mute = True")));
  type(At("F")->RawMetadataText().replace("3]", "4]"));
  EXPECT_EQ(settings()["rows"].AsArray()->last(), Json(4));

  EXPECT_EQ(At("F/B.jpg")->EditedItem()->Metadata().GetValue<bool>("video.loop"), true);

  type("");
  EXPECT_EQ(At("F")->RawMetadataText(), "");
  while (Editor->History()->CanUndo()) Undo();
  EXPECT_EQ(Files(), before);
}

TEST_F(SettingsOfItems, ALinkAlwaysLeadsSomewhere) {
  Write("Shop.kvurl", "url = https://example.org");
  Write("Plan.jpg");
  Open();
  const std::pair<const char*, const char*> cases[] = {
      {"www.example.com", "https://www.example.com"},
      {" shop.example:8080/a?b=c ", "https://shop.example:8080/a?b=c"},
      {"http://example.com", "http://example.com"},
      {"two words", nullptr},
      {"gone", nullptr},
      {"javascript:alert()", nullptr},
      {"file:///etc/passwd", nullptr},
  };
  for (const auto& [typed, stored] : cases) {
    const auto type = At("Shop.kvurl")->CreateSetMetadataAction("url", typed);
    if (!stored) {
      EXPECT_THROW(Do(type), ArgumentException) << typed;
      continue;
    }
    Do(type);
    EXPECT_EQ(At("Shop.kvurl")->EditedItem()->Resource()->Uri, stored);
  }
  Do(At("Shop.kvurl")->CreateSetRawMetadataTextAction("url = Plan.jpg"));
  EXPECT_TRUE(At("Shop.kvurl")->IsLink());
}

TEST_F(SettingsOfItems, AreRefusedWhereAnotherItemWouldGetThem) {
  WriteAll({"Sales.jpg", "Sales.pdf"});
  Open();
  EXPECT_THAT([&] { set("Sales.pdf", "name", "x"); }, ThrowsMessage<Exception>(HasSubstr("Sales.jpg")));
  EXPECT_THROW(set("Sales.jpg", "name", "two\nlines"), ArgumentException);
  EXPECT_THROW(set("Sales.jpg", "a=b", "x"), ArgumentException);
  set("Sales.jpg", "name", "x");
  EXPECT_EQ(At("Sales.pdf")->Name(), "Sales");
}

enum class Side { Left, Right };
constexpr auto NamesOf(Side) { return EnumNames<Side>({{Side::Left, "Left"}, {Side::Right, "Right"}}); }

TEST_F(SettingsOfItems, HaveTypesBoundsAndDefaults) {
  Res::SetCurrentCulture("fr-FR");
  Write("A.jpg");
  Open();
  const auto item = ItemAt("A.jpg");
  const auto width = item->DesiredWidth();
  const struct {
    DoubleOrPercent Set;
    const char* Stored;
  } widths[] = {{{10}, "80"},         {{9000}, "6000"},      {{120.5}, "120.5"},
                {{0.01, true}, "5%"}, {{2.5, true}, "200%"}, {{0.07, true}, "7%"}};
  for (const auto& [value, stored] : widths) {
    WaitFor(width->SetAsync(value));
    EXPECT_EQ(item->MetadataText("desiredWidth"), stored);
    EXPECT_EQ(width->Value(), DoubleOrPercent::Parse(stored));
  }
  EXPECT_EQ(DoubleOrPercent::Parse("50 %"), std::nullopt);

  BoolMetadataEditor loop(item, "video.loop");
  loop.DefaultValue = false;
  WaitFor(loop.SetAsync(true));
  EXPECT_EQ(item->MetadataText("video.loop"), "True");
  WaitFor(loop.SetAsync(false));
  EXPECT_EQ(item->MetadataText("video.loop"), std::nullopt);
  EXPECT_TRUE(loop.IsDefaultValue());
  const auto history = Editor->History();
  IntegerMetadataEditor count(item, "count");
  count.MinValue = 1;
  count.MaxValue = 5;
  WaitFor(count.SetAsync(9));
  EXPECT_EQ(count.Value(), 5);
  EnumMetadataEditor<Side> side(item, "side");
  EXPECT_EQ(side.Value(), Side::Left);
  WaitFor(side.SetAsync(Side::Right));
  EXPECT_EQ(item->MetadataText("side"), "Right");
  Res::ResetCurrentCulture();
}

TEST_F(SettingsOfItems, CanDifferFromWhatTheirFolderHandsDown) {
  WriteAll({"F/A.mp4", "F/B.mp4"});
  Write("F/_meta.txt", "*.video.loop = true\n/F/B*:video.mute = true");
  Write("F/B_meta.txt", "video.loop = true");
  Open();
  const struct {
    const char *Why, *Item, *Key;
    bool Set;
    const char* Stored;
  } cases[] = {{"off, where all others are on", "F/A.mp4", "video.loop", false, "video.loop = False"},
               {"on again, as the folder has it", "F/A.mp4", "video.loop", true, ""},
               {"off, where it was on by itself, too", "F/B.mp4", "video.loop", false, "video.loop = False"},
               {"on by a pattern", "F/B.mp4", "video.mute", false, "video.loop = False\r\nvideo.mute = False"}};
  for (const auto& c : cases) {
    const auto setting = Sdk::CreateMetadataEditor<bool>(ItemAt(c.Item), c.Key, false);
    WaitFor(setting->SetAsync(c.Set));
    EXPECT_EQ(setting->Value(), c.Set) << c.Why;
    EXPECT_EQ(ItemAt(c.Item)->RawMetadataText(), c.Stored) << c.Why;
  }
}

TEST_F(SettingsOfItems, PicturesReplaceOneAnotherAndComeBack) {
  WriteAll({"A.jpg", "F/B.jpg"});
  writePicture("desk/new.png");
  writePicture("desk/icon.png");
  Open();
  const auto item = At("A.jpg"), folder = At("F");
  const QStringList before = Files();
  const auto has = [&](const QStringList& names) {
    for (const QString& name : QStringList{"A_preview.png", "A_icon.png", "F/_icon.png", "F/_preview.png"})
      EXPECT_EQ(Names().contains(name), names.contains(name)) << name.toStdString();
  };
  Do(item->CreateToggleCustomPreviewAutoLookAction());
  EXPECT_FALSE(Editor->History()->CanUndo());
  Do(item->CreateSetCustomPreviewAction(Drive.File("desk/new.png"), true));
  has({"A_preview.png"});
  Do(item->CreateToggleCustomPreviewAutoLookAction());
  has({"A_icon.png"});
  WaitFor(item->EnsurePreviewLoadedAsync());
  EXPECT_TRUE(item->Preview().Image && !item->Preview().IsAutoLook);
  Do(item->CreateSetCustomPreviewAction(item->GetCustomPreview().Image->StorageFile(), true));
  has({"A_preview.png"});
  Do(folder->CreateSetCustomPreviewAction(Drive.File("desk/icon.png"), true));
  has({"A_preview.png", "F/_icon.png"});
  Do(item->CreateSetCustomPreviewAction(nullptr, true));
  has({"F/_icon.png"});
  WaitFor(item->EnsurePreviewLoadedAsync());
  EXPECT_FALSE(item->Preview().Image);

  while (Editor->History()->CanUndo()) Undo();
  EXPECT_EQ(Files(), before);
}

TEST_F(SettingsOfItems, BackgroundsSuitTheScreenAndColourTheUniverse) {
  Write("A.jpg");
  writePicture("desk/wide.png", {160, 90});
  writePicture("desk/plain.png", {100, 30});
  Open();
  const auto root = Editor->RootItem();
  EXPECT_EQ(Editor->Theme(), Theme::Default());
  const auto wide = WaitFor(UI::Editor::RootItemEditor::GetBackgroundImageFileInfoAsync(Drive.File("desk/wide.png")));
  const auto plain = WaitFor(UI::Editor::RootItemEditor::GetBackgroundImageFileInfoAsync(Drive.File("desk/plain.png")));
  ASSERT_TRUE(wide && plain);
  Do(root->CreateSetBackgroundImageFileAction(*wide, Drive.File("desk/wide.png")));
  Do(root->CreateSetBackgroundImageFileAction(*plain, Drive.File("desk/plain.png")));
  EXPECT_EQ(Names(), QStringList({"A.jpg", "_background.png", "_background16_9.png"}));
  EXPECT_EQ(root->GetPreferedBackgroundImageFile(16.0 / 9)->Name(), "_background16_9.png");
  EXPECT_EQ(root->GetPreferedBackgroundImageFile(1)->Name(), "_background.png");
  EXPECT_NE(Editor->Theme(), Theme::Default());
  QList<Theme> drawn;
  const auto item = At("A.jpg");
  const Subscription drawing =
      item->PropertyChanged.Subscribe([&](std::string_view) { drawn << item->EditedItem()->Theme(); });
  Do(item->CreateSetMetadataAction("zoom", "2"));
  EXPECT_THAT(drawn, testing::Each(Editor->Theme()));
  Undo();
  EXPECT_THROW(root->CreateSetBackgroundImageFileAction(*wide, Drive.File("Show/A.gif")), ArgumentException);
  Undo();
  Undo();
  EXPECT_EQ(Names(), QStringList("A.jpg"));
  EXPECT_EQ(Editor->Theme(), Theme::Default());
  EXPECT_EQ(root->BackgroundType(), UI::Editor::BackgroundType::MetadataImage);
}

TEST_F(SettingsOfItems, AChangedBackgroundColoursTheUniverseBeforeAllMistakesAreFound) {
  Write("A.jpg");
  Open();
  Write("A_meta.json", "{");
  writePicture("Show/_background.png");
  QStringList found;
  const Subscription coloring =
      Editor->PropertyChanged.Subscribe([&](std::string_view) { found << Editor->Mistakes(); });
  Do(Editor->RootItem()->CreateRefreshAction());
  EXPECT_THAT(found, ElementsAre(QString()));
  EXPECT_FALSE(Editor->Mistakes().isEmpty());
}

TEST_F(SettingsOfItems, TemplatesAreNamedInTheUsersLanguage) {
  WriteAll({"F/_designer/1 - Plain.jpg", "F/_designer/2 - Named.jpg", "F/_designer/3 - German.jpg", "G/x.jpg"});
  Write("F/_designer/2 - Named_meta.txt",
        "designer.template.name.EN = Poster\ndesigner.template.name.fr = Affiche\ndesigner.template.name.en-us = No");
  Write("F/_designer/3 - German_meta.txt", "designer.template.name.de = Plakat");
  Open();
  const auto names = [&] {
    QStringList all;
    for (const auto& each : At("F")->ChildTemplates()) all.append(each->LocalizedFriendlyName());
    return all;
  };
  Res::SetCurrentCulture("fr-FR");
  EXPECT_EQ(names(), QStringList({"Plain", "Affiche", "Plakat"}));
  Res::SetCurrentCulture("en-GB");
  EXPECT_EQ(names(), QStringList({"Plain", "Poster", "Plakat"}));
  Res::ResetCurrentCulture();
  EXPECT_TRUE(At("G")->ChildTemplates().empty());
  Do(At("G")->CreateAddNewItemFromTemplateAction(At("F")->ChildTemplates()[1]->StoreItem()));
  EXPECT_TRUE(Names().contains("G/2 - Named.jpg"));
}

TEST_F(SettingsOfItems, TheServiceRemembersTheScreenAndTidiesUp) {
  WriteAll({"A.jpg", "B.jpg"});
  const auto service = MakeShared<UI::Editor::EditorService>();
  EXPECT_EQ(service->CurrentDesignerSize().Size(), QSizeF(1536, 864));
  service->SetCurrentDesignerSize(service->DesignerSizes().back());
  EXPECT_EQ(MakeShared<UI::Editor::EditorService>()->CurrentDesignerSize().Id, 61);
  EXPECT_EQ(service->DesignerSizes()[6].ToString(), "Microsoft Surface Pro 7 12.3\" (3:2)");

  Open();
  const auto info = Editor->Info();
  Close();
  service->EditUniverse(info);
  WaitFor(service->CurrentUniverse()->EnsureRootLoadedAsync());
  Editor = service->CurrentUniverse();
  Do(Delete({"A.jpg"}));
  Editor.reset();
  service->EditUniverse(info);  // The same folder, while the first editor is still closing.
  Editor = service->CurrentUniverse();
  WaitFor(Editor->EnsureRootLoadedAsync());
  Do(Delete({"B.jpg"}));
  Settle();
  EXPECT_TRUE(HasBin());
  Undo();
  EXPECT_EQ(Names(), QStringList("B.jpg"));
  WaitFor(service->CloseUniverseAsync());
  EXPECT_FALSE(service->CurrentUniverse());
}

}  // namespace
}  // namespace Ivra::Testing
