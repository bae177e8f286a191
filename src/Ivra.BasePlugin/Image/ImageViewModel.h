#pragma once
#include "Ivra.Common/UI/ItemTextViewModel.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/Controls/Board/AnnotationSite.h"

namespace Ivra::BasePlugin {

class ImageViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, ImageSource, imageSource)
  /// The markup of the shape that picture and ink are cut to; empty for none.
  IVRA_READONLY_PROPERTY(QString, Mask, mask)
  /// In degrees: 0, 90, 180 or 270.
  IVRA_READONLY_PROPERTY(int, Rotation, rotation)
  /// Empty without a mask.
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Shadow, shadow)
  IVRA_READONLY_PROPERTY(double, ShadowOpacity, shadowOpacity)
  /// Empty unless it sticks to another item.
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, StickDecoration, stickDecoration)
  /// It is one of a pad, and offers the next.
  IVRA_READONLY_PROPERTY(bool, CanAdd, canAdd)
  IVRA_READONLY_PROPERTY(bool, IsNote, isNote)
  /// Null where nothing can be written on it.
  IVRA_READONLY_PROPERTY(Ivra::Common::ItemTextViewModel*, Writing, writing)
  /// All but the picture's pixels is known.
  IVRA_READONLY_PROPERTY(bool, IsInitialized, isInitialized)

 public:
  Q_INVOKABLE void AttachInk(Ivra::Framework::UI::AnnotationSite* site);
  Q_INVOKABLE double ShadowMargin() const;
  /// Takes the shape of the picture that is shown, where its file was out of reach when the item was prepared.
  Q_INVOKABLE void FollowPicture();

 private:
  void OnInitialize() override;
  Adding WhatToAdd() const override { return {.ActionName = "Image.Add"}; }
  Task<> findStickColorAsync();
  Task<> findShapeAsync();
  void followParent();
  void followOrientation();
  double turnedAspectRatio() const;

  std::optional<QColor> _stickColor;
};

}  // namespace Ivra::BasePlugin
