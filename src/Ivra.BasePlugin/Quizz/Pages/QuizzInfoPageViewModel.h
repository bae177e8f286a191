#pragma once
#include "Ivra.BasePlugin/Quizz/Pages/QuizzPageViewModelBase.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::BasePlugin {

class QuizzInfoPageViewModel;

/// One text field, whose text is stored at each key.
class QuizzInfoViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The page makes it.")
  Q_PROPERTY(QString label READ Label CONSTANT)
  IVRA_PROPERTY(QString, Value, value)

 public:
  QuizzInfoViewModel(const QuizzInfo& info, QuizzInfoPageViewModel& page) : _model(info), _page(page) {}

  const QuizzInfo& Model() const { return _model; }
  QString Label() const { return _model.Label; }
  Q_INVOKABLE void Type(const QString& text);

 private:
  const QuizzInfo& _model;
  QuizzInfoPageViewModel& _page;
};

/// Asks for texts, such as a name and an address. None of them is needed to go on.
class QuizzInfoPageViewModel : public Ivra::BasePlugin::QuizzPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")
  IVRA_LIST(infos)

 public:
  QuizzInfoPageViewModel(const AnyQuizzPage& page, QuizzRunner& runner);

  /// The fields begin with what the project's data has already.
  void Begin() override;
  JsonArray GetStateData() const override;
  void ResetState(const JsonArray& data) override;
  void StoreAnswer() override;
  QStringList GetExportValues() const override;
  QString Summary() const override;

 private:
  friend class QuizzInfoViewModel;

  ViewModelList<QuizzInfoViewModel> _infos;
};

}  // namespace Ivra::BasePlugin
