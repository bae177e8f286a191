#pragma once
#include <QObject>
#include <QString>
#include <functional>

#include "Ivra.Framework/Core/Ownership.h"

namespace Ivra::Framework {

/// Somewhere to navigate to. A back stack keeps only this: view and view-model are made anew at each visit.
struct Page {
  /// The QML file ("qrc:/Ivra/UI/Pages/Start/StartPage.qml"), which has a `required property … viewModel`.
  QString View;
  std::function<std::shared_ptr<QObject>()> CreateViewModel;
  /// Without a parameter, navigating to the page that is shown does nothing.
  bool HasParameter = false;

  /// The page of a view-model class with a `static constexpr auto View`. Its constructor gets the parameters.
  template <class ViewModel, class... Parameters>
  static Page Of(Parameters... parameters) {
    return {ViewModel::View, [=] { return MakeShared<ViewModel>(parameters...); }, sizeof...(Parameters) > 0};
  }

  /// A page on a view-model that exists already, as the steps of one dialog share theirs. Its owner keeps it alive.
  static Page On(QString view, std::weak_ptr<QObject> viewModel) {
    return {std::move(view), [viewModel] { return viewModel.lock(); }, true};
  }

  /// "StartPage"
  QString Name() const { return View.section('/', -1).section('.', 0, 0); }
};

}  // namespace Ivra::Framework
