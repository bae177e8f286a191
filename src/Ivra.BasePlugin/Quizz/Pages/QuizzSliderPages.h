#pragma once
#include "Ivra.BasePlugin/Quizz/Pages/QuizzPageViewModelBase.h"

namespace Ivra::BasePlugin {

/// A page that is answered by moving a slider over whole numbers.
class QuizzSliderPageViewModelBase : public Ivra::BasePlugin::QuizzPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")
  Q_PROPERTY(int minimum READ Minimum CONSTANT)
  Q_PROPERTY(int maximum READ Maximum CONSTANT)
  Q_PROPERTY(int stepSize READ StepSize CONSTANT)
  Q_PROPERTY(QString minLabel READ MinLabel CONSTANT)
  Q_PROPERTY(QString maxLabel READ MaxLabel CONSTANT)
  Q_PROPERTY(QString currentValueLabel READ CurrentValueLabel NOTIFY currentValueChanged)
  /// The room that the current value's label may need.
  Q_PROPERTY(QString longestLabel READ LongestLabel CONSTANT)
  IVRA_READONLY_PROPERTY(int, CurrentValue, currentValue, 0)

 public:
  using QuizzPageViewModelBase::QuizzPageViewModelBase;

  bool VisualReplacesLabel() const override { return true; }
  virtual int Minimum() const { return 0; }
  virtual int Maximum() const = 0;
  virtual int StepSize() const { return 1; }
  virtual QString MinLabel() const = 0;
  virtual QString MaxLabel() const = 0;
  virtual QString CurrentValueLabel() const = 0;
  virtual QString LongestLabel() const { return MinLabel().size() > MaxLabel().size() ? MinLabel() : MaxLabel(); }

  /// What the slider does. A value beyond its ends changes nothing.
  Q_INVOKABLE void MoveTo(double value);

  void Begin() override;
  void Enter() override;
  JsonArray GetStateData() const override { return {CurrentValue()}; }
  void ResetState(const JsonArray& data) override;
  void StoreAnswer() override;
  QStringList GetExportValues() const override { return {CurrentValueLabel()}; }
  QString Summary() const override { return CurrentValueLabel(); }

 protected:
  /// Where the slider stands before anybody has moved it. A number that another item has stored may lie beyond the
  /// ends.
  virtual int Default() const = 0;
  /// Whether a stored answer still says what it did if the author has moved the ends since. A number does, and a label
  /// that is gone is none.
  virtual bool CanShow(qint64 value) const { return std::in_range<int>(value); }
  /// Whether a page that nobody has touched counts as answered.
  virtual bool StoresDefault() const { return false; }
  /// What reports show for the answer.
  virtual QString StoredText() const { return CurrentValueLabel(); }
  /// The answer that the project's data has, perhaps from another page or item.
  std::optional<int> storedValue() const;

 private:
  bool isWithin(qint64 value) const { return value >= Minimum() && value <= Maximum(); }
  void write();
};

/// Whole numbers between two ends.
class QuizzNumericSliderPageViewModel : public Ivra::BasePlugin::QuizzSliderPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")

 public:
  using QuizzSliderPageViewModelBase::QuizzSliderPageViewModelBase;
  const QuizzNumericSliderPage& Model() const { return std::get<QuizzNumericSliderPage>(GenericModel()); }

  int Minimum() const override;
  int Maximum() const override;
  int StepSize() const override;
  QString MinLabel() const override;
  QString MaxLabel() const override;
  QString CurrentValueLabel() const override;

 private:
  int Default() const override;
  bool StoresDefault() const override { return true; }
  QString formatted(int value) const;
};

/// Answers side by side, of which the slider chooses one.
class QuizzLabelSliderPageViewModel : public Ivra::BasePlugin::QuizzSliderPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")

 public:
  using QuizzSliderPageViewModelBase::QuizzSliderPageViewModelBase;
  const QuizzLabelSliderPage& Model() const { return std::get<QuizzLabelSliderPage>(GenericModel()); }

  /// -1 without answers.
  int Maximum() const override { return static_cast<int>(Model().Answers.size()) - 1; }
  QString MinLabel() const override { return labelAt(0); }
  QString MaxLabel() const override { return labelAt(Maximum()); }
  QString CurrentValueLabel() const override { return labelAt(CurrentValue()); }
  QString LongestLabel() const override;

 private:
  int Default() const override;
  QString labelAt(int place) const;
};

/// A place between two pictures.
class QuizzImageSliderPageViewModel : public Ivra::BasePlugin::QuizzSliderPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")
  Q_PROPERTY(Ivra::Framework::PictureSource leftVisual READ LeftVisual CONSTANT)
  Q_PROPERTY(Ivra::Framework::PictureSource rightVisual READ RightVisual CONSTANT)
  Q_PROPERTY(bool showImageDecorations READ ShowImageDecorations CONSTANT)

 public:
  using QuizzSliderPageViewModelBase::QuizzSliderPageViewModelBase;
  const QuizzImageSliderPage& Model() const { return std::get<QuizzImageSliderPage>(GenericModel()); }

  int StepQuantity() const;
  int Maximum() const override { return StepQuantity() - 1; }
  QString MinLabel() const override { return Model().LeftLabel.isEmpty() ? Model().LeftVisual : Model().LeftLabel; }
  QString MaxLabel() const override { return Model().RightLabel.isEmpty() ? Model().RightVisual : Model().RightLabel; }
  QString CurrentValueLabel() const override;
  Framework::PictureSource LeftVisual() const { return PictureOf(Model().LeftVisual); }
  Framework::PictureSource RightVisual() const { return PictureOf(Model().RightVisual); }
  bool ShowImageDecorations() const { return !Model().HideImageDecorations; }

  // What a tap on a picture does: one step towards it.
  Q_INVOKABLE void StepLeft();
  Q_INVOKABLE void StepRight();

  QString Summary() const override;

 private:
  int Default() const override;
  bool CanShow(qint64 value) const override { return value >= 0 && value <= Maximum(); }
  /// How far the slider has come, of as many steps as there are places. So it never says "100%".
  QString StoredText() const override;
};

}  // namespace Ivra::BasePlugin
