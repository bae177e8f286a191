#include <gtest/gtest.h>

#include <QDir>
#include <QRandomGenerator>

#include "Ivra.Core.UI/Storage/Package/ProjectStateData.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.UI.Editor.Model/Actions/Internal/NumberedFolder.h"
#include "Support/Project/OpenProject.h"

namespace Ivra::Testing {
namespace {

using UI::Editor::FileGroup, UI::Editor::NumberedFolder;

struct File {
  int Id;
  QString Name;
};

void number(std::vector<File>& files) {
  std::vector<FileGroup> groups;
  for (const File& file : files) groups.push_back({{}, StemOf(file.Name), ExtensionOf(file.Name), {}});
  const auto numbered = NumberedFolder(groups).Groups();
  for (size_t i = 0; i < files.size(); ++i) files[i].Name = numbered[i].Stem + ExtensionOf(files[i].Name);
}

TEST(Numbering, KeepsWhatTellsNamesakesApart) {
  const struct {
    const char* Why;
    QStringList Names, Numbered;
  } cases[] = {
      {"only the year",
       {"Plan.pdf", "2024 Prices.pdf", "2025 Prices.pdf"},
       {"1 - Plan", "2 - 2024 Prices", "3 - 2025 Prices"}},
      {"the year stays", {"2 - 2025 Prices.pdf", "1 - 2024 Prices.pdf"}, {"1 - 2025 Prices", "2 - 2024 Prices"}},
      {"a year, a date and a house are no order",
       {"2024 Prices.pdf", "2023 - Plan.pdf", "2024-06-17 Minutes.pdf", "20240517_101010.png", "112 rue Hugo.pdf",
        "100 % Bio.pdf", "0815 Bolt.pdf", "3D Models"},
       {"1 - 2024 Prices", "2 - 2023 - Plan", "3 - 2024-06-17 Minutes", "4 - 20240517_101010", "5 - 112 rue Hugo",
        "6 - 100 % Bio", "7 - 0815 Bolt", "8 - 3D Models"}},
      {"nor are a time and a day",
       {"19.30 Choir.jpg", "6.1. Carols.jpg", "24.12.2026 Play.pdf", "24-12-2026 Play.pdf", "08h30 Start.pdf",
        "12-2026 Prices.pdf"},
       {"1 - 19.30 Choir", "2 - 6.1. Carols", "3 - 24.12.2026 Play", "4 - 24-12-2026 Play", "5 - 08h30 Start",
        "6 - 12-2026 Prices"}},
      {"an order",
       {"01_Intro.pdf", "7. Sea.pdf", "3 - Sky.pdf", "1.3D Sun.pdf", "2-2024 Sun.pdf", "3. 12 Suns.pdf"},
       {"1 - Intro", "2 - Sea", "3 - Sky", "4 - 3D Sun", "5 - 2024 Sun", "6 - 12 Suns"}},
      {"numbers of ours",
       {"2 - Card.png", "1 - Card.png", "3 - Card.png"},
       {"1 - 2 - Card", "2 - 1 - Card", "3 - Card"}},
      {"a number that another had", {"1 - 2 - Card.png", "3 - Card.png"}, {"1 - 2 - Card", "02 - Card"}},
      {"one without a number", {"Card.png", "1 - Card.png"}, {"01 - Card", "2 - 1 - Card"}},
  };
  for (const auto& c : cases) {
    std::vector<File> files;
    for (const QString& name : c.Names) files.push_back({0, name});
    number(files);
    QStringList stems;
    for (const File& file : files) stems.append(StemOf(file.Name));
    EXPECT_EQ(stems, c.Numbered) << c.Why;
  }
}

/// Boards were saved at any time. Some are opened by colleagues who have the folder as it was at another: then one of
/// several namesakes may be missing, but none is taken for another.
TEST(Numbering, LeavesEachFileToBeFoundByAllNamesItHasHad) {
  const QStringList names{
      "Card.png",        "1 - Card.png",   "2 - Card.png",   "3 - Card.png",  "4 - Card.png", "2024 Prices.png",
      "2025 Prices.png", "1 - Prices.png", "Prices.png",     "5 - Plan.png",  "01_Card.png",  "2 - 2024 Prices.png",
      "7.png",           "3D Card.png",    "19.30 Card.png", "6.1. Card.png", "30 Card.png",  "2-2024 Prices.png"};
  for (quint32 seed = 1; seed <= 500; ++seed) {
    QRandomGenerator random(seed);
    QStringList left = names;
    std::vector<File> files;
    while (files.size() < 5)
      files.push_back({static_cast<int>(files.size()), left.takeAt(random.bounded(static_cast<int>(left.size())))});
    std::vector<std::vector<File>> times{files};
    for (int step = 0; step < 5; ++step) {
      const int place = random.bounded(4);
      std::swap(files[place], files[place + 1]);
      number(files);
      times.push_back(files);
    }
    for (const auto& today : times) {
      for (const auto& then : times) {
        for (const File& file : then) {
          const auto found = Framework::FindWritten(today, file.Name, &File::Name);
          const bool mayBeMissing = &today != &times.back();
          ASSERT_TRUE(found == today.end() ? mayBeMissing : found->Id == file.Id)
              << "seed " << seed << ": " << file.Name.toStdString();
        }
      }
    }
  }
}

/// Authors number, take numbers away, delete and replace. Meanwhile colleagues open a board, put on it what it lacks,
/// and save it, each with the folder as it was at some time.
TEST(Numbering, NeitherTakesAPictureFromABoardNorPutsAnotherInItsPlace) {
  OpenProject project;
  const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
  kind->Id = "Picture";
  kind->SetExtension<Sdk::IItemExtension>();
  kind->AddIdentifier(ResourceStoreType::File, {"png"});
  project.Register(kind);
  const FilePath folder = project.Write("Harbour.png").Parent();

  for (quint32 seed = 1; seed <= 20; ++seed) {
    QRandomGenerator random(seed);
    const auto anyOf = [&](const auto& range) { return random.bounded(static_cast<int>(range.size())); };
    std::vector<File> files{{1, "Harbour.png"},         {2, "Harbour 2.png"},    {3, "01_Intro.png"},
                            {4, "2024-05-17 Port.png"}, {5, "112 rue Hugo.png"}, {6, "2024 Prices.png"}};
    std::vector<std::vector<File>> times{files};
    Core::UI::ProjectStateData board;
    QSet<int> onBoard;
    for (int step = 7; step < 20; ++step) {
      switch (random.bounded(5)) {
        case 0:
          files = times[anyOf(times)];
          break;
        case 1:
          files.erase(files.begin() + anyOf(files));
          [[fallthrough]];
        case 2:
          files.push_back({step, QString("%1 Prices.png").arg(2024 + step)});
          break;
        default:
          std::swap(files.front(), files[anyOf(files)]);
          number(files);
      }
      times.push_back(files);

      const std::vector<File>& today = times[anyOf(times)];
      for (const QString& name : QDir(folder.ToString()).entryList(QDir::Files)) Disk::Delete(folder / name);
      for (const File& file : today) project.Write(file.Name);
      project.Close();
      project.Initialize();
      WaitFor(ToProjectAsync(board, project.Get()));
      QSet<int> shown;
      for (const auto& instance : project->AllInstances()) {
        const auto isIt = [&](const File& file) { return file.Name.toLower() == instance->Item()->Id(); };
        shown.insert(std::ranges::find_if(today, isIt)->Id);
        ASSERT_TRUE(shown.contains(instance->Data().GetValue("file", 0))) << "seed " << seed << ", step " << step;
      }
      for (const File& file : today) {
        ASSERT_EQ(shown.contains(file.Id), onBoard.contains(file.Id)) << "seed " << seed << ", step " << step;
        JsonObject data;
        data.Set("file", file.Id);
        if (!onBoard.contains(file.Id)) project->CreateItemInstance(project.Find(file.Name), {}, data);
        onBoard.insert(file.Id);
      }
      board = Core::UI::ProjectStateData::Of(*project.Get());
    }
  }
}

}  // namespace
}  // namespace Ivra::Testing
