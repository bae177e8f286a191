#include "Ivra.CatalogPlugin/FilterPane/TextFilterViewModel.h"

namespace Ivra::CatalogPlugin {

QString TextFilterViewModel::Value() const { return text().Value(); }

void TextFilterViewModel::Edit(const QString& value) {
  if (value == Value()) return;
  text().SetValue(value);
  Refresh();
  _isSearched = false;
  _pause.Start(800ms, [this] { Flush(); });
}

void TextFilterViewModel::Flush() {
  _pause.Stop();
  if (!std::exchange(_isSearched, true)) ApplyFilter();
}

void TextFilterViewModel::Reset() {
  _pause.Stop();
  _isSearched = true;
  FilterViewModelBase::Reset();
}

void TextFilterViewModel::Refresh() {
  RaisePropertyChanged(&TextFilterViewModel::valueChanged);
  FilterViewModelBase::Refresh();
}

QStringList TextFilterViewModel::Details() const {
  QString shown = Value();
  while (shown.endsWith(',') || shown.endsWith(' ')) shown.chop(1);
  return {shown};
}

}  // namespace Ivra::CatalogPlugin
