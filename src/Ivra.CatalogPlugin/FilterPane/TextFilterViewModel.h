#pragma once
#include "Ivra.CatalogPlugin/FilterPane/FilterViewModelBase.h"
#include "Ivra.CatalogPlugin/Filters/TextFilter.h"
#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::CatalogPlugin {

/// A text to look for. It is searched once the typing pauses.
class TextFilterViewModel final : public Ivra::CatalogPlugin::FilterViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_COMPUTED_PROPERTY(QString, Value, value)

 public:
  TextFilterViewModel(std::shared_ptr<TextFilter> filter, Applied apply)
      : FilterViewModelBase(std::move(filter), std::move(apply)) {}

  Q_INVOKABLE void Edit(const QString& value);
  /// Searches now for what was typed last.
  Q_INVOKABLE void Flush();
  void Refresh() override;
  void Reset() override;
  void Cleanup() override { Flush(); }

 private:
  QStringList Details() const override;
  TextFilter& text() const { return static_cast<TextFilter&>(Filter()); }

  Timer _pause;
  bool _isSearched = true;
};

}  // namespace Ivra::CatalogPlugin
