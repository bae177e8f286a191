#pragma once
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Services/Res.h"

// What can go wrong with a web share, in the user's words.
namespace Ivra::WebVisualizerPlugin {

class WebVisualizerException : public Exception {
 public:
  explicit WebVisualizerException(const QString& key, const QString& details = {})
      : Exception(details.isEmpty() ? Res::Get(key) : Res::Get(key) + "\n\n" + details) {}
};

class PackagePreparationErrorException final : public WebVisualizerException {
 public:
  explicit PackagePreparationErrorException(const std::exception_ptr& why)
      : WebVisualizerException("ExportTarget.WebShare.Notify.PackageError", MessageOf(why)) {}
};

class ServerConnectionException final : public WebVisualizerException {
 public:
  explicit ServerConnectionException(const std::exception_ptr& why)
      : WebVisualizerException("ExportTarget.WebShare.ConnectionError", MessageOf(why)) {}
};

class PackageUploadException final : public WebVisualizerException {
 public:
  explicit PackageUploadException(const QString& details)
      : WebVisualizerException("ExportTarget.WebShare.ShareError", details) {}
};

class NoExportableItemsException final : public WebVisualizerException {
 public:
  NoExportableItemsException() : WebVisualizerException("ExportTarget.WebShare.NoExportableItemError") {}
};

class MaximumSizeException final : public WebVisualizerException {
 public:
  /// Both in bytes.
  MaximumSizeException(qint64 size, qint64 limit)
      : WebVisualizerException("ExportTarget.WebShare.MaxSizeError",
                               Framework::GetBytesReadable(size) + " / " + Framework::GetBytesReadable(limit)) {}
};

}  // namespace Ivra::WebVisualizerPlugin
