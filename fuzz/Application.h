#pragma once
#include <QGuiApplication>
#include <QTemporaryDir>

#include "Support.h"

// No input can cut the power.
extern "C" int fsync(int) { return 0; }
extern "C" int fdatasync(int) { return 0; }

/// For readers that need services: an application without a window, with an empty home. Both last until the end.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
  static const QTemporaryDir home;
  qputenv("HOME", home.path().toUtf8());
  for (const char* name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"}) qunsetenv(name);
  qputenv("QT_QPA_PLATFORM", "offscreen");
  static int count = 1;
  static char name[] = "fuzzer";
  static char* arguments[] = {name, nullptr};
  // Never destroyed: Qt 6.8 ends its network library first, which the application then looks for.
  [[maybe_unused]] static const auto& application = *new QGuiApplication(count, arguments);
  return 0;
}
