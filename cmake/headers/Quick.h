// Precompiled for the libraries that show something.
#include "Plain.h"

#include <QAbstractListModel>
#include <QGuiApplication>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickWindow>
