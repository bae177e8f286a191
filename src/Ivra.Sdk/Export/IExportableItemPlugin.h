#pragma once
#include <QRectF>

#include "Ivra.Sdk/Export/IExportHelper.h"

namespace Ivra::Core {
class ImageInfo;
}

// An item plug-in may also be any of these.
namespace Ivra::Sdk {

/// Its instances leave in a format of their own, and not as a picture of their view.
class IExportableItemPlugin {
 public:
  virtual ~IExportableItemPlugin() = default;

  /// The extension of the instance's file, with or without its dot. Empty where the instance leaves as a picture after
  /// all.
  virtual QString GetInstanceExportExtension(const IItemInstance& instance) const = 0;
  virtual Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                     std::shared_ptr<IExportHelper> helper) = 0;
  /// The longer side of an instance's picture in a PDF with others, in pixels.
  virtual int PictureSize() const { return 1600; }
  /// Width over height of the exported page, turned as the instance is by its orientation.
  virtual double GetInstanceAspectRatio(const InstancePage& page) const = 0;
};

/// Gives the picture of a page more cheaply than its view would. The item is prepared by then.
class ICustomRenderItemPlugin {
 public:
  virtual ~ICustomRenderItemPlugin() = default;

  virtual bool CanRender(const InstancePage& page) const = 0;
  /// The page's picture, turned as the instance is, but without its ink and the items that stick to it.
  virtual Task<std::shared_ptr<Core::ImageInfo>> RenderAsync(InstancePage page, std::stop_token token) = 0;
};

/// Its views give ink only a part of themselves.
class IInkSitePlugin {
 public:
  virtual ~IInkSitePlugin() = default;

  /// Where the `AnnotationSite` lies in the view, in fractions of that. Pictures of the page show its ink there.
  virtual QRectF InkSite() const = 0;
};

}  // namespace Ivra::Sdk
