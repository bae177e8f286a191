#pragma once
#include <gtest/gtest.h>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.DocumentConversionPlugin/Import/SlideshowImporter.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.SlideshowPlugin/Cache/SlideshowService.h"
#include "Ivra.SlideshowPlugin/Player/SlideshowViewModel.h"
#include "Ivra.SlideshowPlugin/SlideshowPlugins.h"
#include "Support/LogRecorder.h"
#include "Support/Matchers.h"
#include "Support/SampleDocuments.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

using namespace SlideshowPlugin;

inline void RegisterImporter() {
  Ioc::Instance().Register<Sdk::ISlideshowFileImporter, DocumentConversionPlugin::SlideshowImporter>();
}

/// With an `OpenProject` or a `ServedProject`.
void RegisterKinds(auto& project) {
  project.template Register<BasePlugin::ImagePlugin>();
  Ioc::RegisterDefault<SlideshowService>();
  project.template Register<SlideshowFilePlugin>();
  project.template Register<SlideshowFolderPlugin>();
  project.template Register<ReportPlugin>();
}

inline QByteArray Jpeg(QColor color, QSize size = {400, 200}) {
  QImage image(size, QImage::Format_RGB32);
  image.fill(color);
  return EncodeJpeg(image);
}

/// Null where the instance offers none.
inline std::shared_ptr<MenuAction> ActionOf(const IWorkspaceItemInstance& instance, const QString& key) {
  for (const auto& action : instance.MenuActions())
    if (action->Key() == key) return action;
  return nullptr;
}

}  // namespace Ivra::Testing
