#pragma once
#include <QString>
#include <qpdf/QPDF.hh>

namespace Ivra::DocumentConversionPlugin {

/// The document may be a stranger's: a `PdfExcessError` stops what would fill the memory.
void OpenPdf(QPDF& pdf, const QString& path);

/// Null for whatever has no such member, so that look-ups chain.
QPDFObjectHandle Member(QPDFObjectHandle object, const char* key);

}  // namespace Ivra::DocumentConversionPlugin
