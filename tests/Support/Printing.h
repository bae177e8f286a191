#pragma once
#include <QColor>
#include <QDateTime>
#include <QDebug>
#include <QRectF>
#include <QUrl>
#include <QVariant>
#include <ostream>

// Lets a failed expectation show Qt's values, not their bytes.
#define IVRA_PRINT_AS_QT_DOES(Type) \
  inline void PrintTo(const Type& value, std::ostream* out) { *out << QDebug::toString(value).toStdString(); }

IVRA_PRINT_AS_QT_DOES(QString)
IVRA_PRINT_AS_QT_DOES(QByteArray)
IVRA_PRINT_AS_QT_DOES(QColor)
IVRA_PRINT_AS_QT_DOES(QDateTime)
IVRA_PRINT_AS_QT_DOES(QPointF)
IVRA_PRINT_AS_QT_DOES(QRectF)
IVRA_PRINT_AS_QT_DOES(QSize)
IVRA_PRINT_AS_QT_DOES(QSizeF)
IVRA_PRINT_AS_QT_DOES(QUrl)
IVRA_PRINT_AS_QT_DOES(QVariant)

#undef IVRA_PRINT_AS_QT_DOES

inline std::ostream& operator<<(std::ostream& out, const QString& text) { return out << text.toStdString(); }
