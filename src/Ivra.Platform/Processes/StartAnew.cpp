#include "Ivra.Platform/Processes/StartAnew.h"

#include <linux/close_range.h>
#include <unistd.h>
#include <QFile>
#include <cstring>
#include <vector>

namespace Ivra::Platform {
namespace {

/// The kernel keeps them as they were at the start: each text with its 0.
struct Texts {
  explicit Texts(const char* path) {
    if (QFile file(path); file.open(QFile::ReadOnly)) _all = file.readAll();
    for (char* text = _all.data(); text < _all.data() + _all.size(); text += std::strlen(text) + 1)
      Each.push_back(text);
    Each.push_back(nullptr);
  }
  std::vector<char*> Each;

 private:
  QByteArray _all;
};

}  // namespace

void StartAnew(const FilePath& program) {
  const Texts arguments("/proc/self/cmdline"), environment("/proc/self/environ");
  close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC);
  execve(QFile::encodeName(program.ToString()).constData(), arguments.Each.data(), environment.Each.data());
}

}  // namespace Ivra::Platform
