#include <gtest/gtest.h>

#include "Ivra.UI/Pages/Common/AddLocalSource.h"
#include "Support/FakePickers.h"
#include "Support/Project/ServedProject.h"
#include "Support/TempFolder.h"

namespace Ivra::UI {
namespace {

using namespace Testing;

TEST(AddLocalSource, FindsTheFolderOfUniversesFromWhatWasPicked) {
  const auto pickers = FakePickers::Install();
  const ServedProject services;
  const struct {
    const char* Why;
    const char* Picked;
    const char* Added;
  } cases[] = {
      {"a universe", "shelf/Class 4a", "shelf"},
      {"one where projects were saved", "stick/Class 5b", "stick"},
      {"the stick that holds it", "stick", "stick"},
      {"a folder that holds ours", "disk", "disk/Kovalis"},
  };
  const TempFolder files;
  files.MakeFolder("shelf/Class 4a/Maths");
  files.MakeFolder("stick/Class 5b/_projects");
  files.MakeFolder("disk/Kovalis");
  for (const auto& c : cases) {
    pickers->Answer = {files.Path() / c.Picked};
    const auto source = WaitFor(AddLocalSourceAsync("Add"));
    EXPECT_EQ(WaitFor(source->GetFolderAsync())->Path(), files.Path() / c.Added) << c.Why;
  }
}

}  // namespace
}  // namespace Ivra::UI
