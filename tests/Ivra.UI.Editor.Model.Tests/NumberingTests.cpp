#include <gtest/gtest.h>

#include <QRandomGenerator>

#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.UI.Editor.Model/Actions/Internal/NumberedFolder.h"

namespace Ivra::Testing {
namespace {

using UI::Editor::FileGroup, UI::Editor::NumberedFolder;

struct File {
  int Id;
  QString Name;
};

void number(std::vector<File>& files) {
  std::vector<FileGroup> groups;
  for (const File& file : files) groups.push_back({{}, file.Name, {}});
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
      {"nobody shares it", {"2024 Prices.pdf", "2025 Prices.png"}, {"1 - Prices", "2 - Prices"}},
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

/// Saved boards have its names from any time, and would show another's picture under its ink.
TEST(Numbering, LeavesEachFileToBeFoundByAllNamesItHasHad) {
  const QStringList names{"Card.png",        "1 - Card.png",        "2 - Card.png",   "3 - Card.png", "4 - Card.png",
                          "2024 Prices.png", "2025 Prices.png",     "1 - Prices.png", "Prices.png",   "5 - Plan.png",
                          "01_Card.png",     "2 - 2024 Prices.png", "7.png"};
  for (quint32 seed = 1; seed <= 2000; ++seed) {
    QRandomGenerator random(seed);
    QStringList left = names;
    std::vector<File> files;
    while (files.size() < 5)
      files.push_back({static_cast<int>(files.size()), left.takeAt(random.bounded(static_cast<int>(left.size())))});
    std::vector<File> former = files;
    for (int step = 0; step < 5; ++step) {
      const int place = random.bounded(4);
      std::swap(files[place], files[place + 1]);
      number(files);
      std::ranges::copy(files, std::back_inserter(former));
      for (const File& file : former) {
        const auto found = Framework::FindWritten(files, file.Name, &File::Name);
        ASSERT_TRUE(found != files.end() && found->Id == file.Id) << "seed " << seed << ": " << file.Name.toStdString();
      }
    }
  }
}

}  // namespace
}  // namespace Ivra::Testing
