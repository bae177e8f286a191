#include "Ivra.Framework/UI/Controls/Surfaces/Plate.h"

#include <QSGGeometryNode>
#include <QSGMaterial>
#include <cstring>

namespace Ivra::Framework::UI {
namespace {

using Rgba = std::array<uchar, 4>;

/// As the shader declares it. All of a plate's look is in its corners, so that many are drawn at once.
struct Corner {
  float X, Y;
  float FromCentreX, FromCentreY;
  float HalfWidth, HalfHeight, Radius, RimWidth;
  Rgba Color, RimColor;
};

const QSGGeometry::AttributeSet& cornerLayout() {
  using Attribute = QSGGeometry::Attribute;
  static const Attribute attributes[] = {
      Attribute::create(0, 2, QSGGeometry::FloatType, true), Attribute::create(1, 2, QSGGeometry::FloatType),
      Attribute::create(2, 4, QSGGeometry::FloatType), Attribute::create(3, 4, QSGGeometry::UnsignedByteType),
      Attribute::create(4, 4, QSGGeometry::UnsignedByteType)};
  static const QSGGeometry::AttributeSet layout{std::size(attributes), sizeof(Corner), attributes};
  return layout;
}

struct PlateShader final : QSGMaterialShader {
  PlateShader() {
    setShaderFileName(VertexStage, ":/Ivra/Shaders/plate.vert.qsb");
    setShaderFileName(FragmentStage, ":/Ivra/Shaders/plate.frag.qsb");
  }

  bool updateUniformData(RenderState& state, QSGMaterial*, QSGMaterial*) override {
    struct {
      float Matrix[16];
      float Opacity;
    } values{{}, state.opacity()};
    std::memcpy(values.Matrix, state.combinedMatrix().constData(), sizeof values.Matrix);
    std::memcpy(state.uniformData()->data(), &values, sizeof values);
    return true;
  }
};

struct PlateMaterial final : QSGMaterial {
  PlateMaterial() { setFlag(Blending); }

  QSGMaterialType* type() const override {
    static QSGMaterialType type;
    return &type;
  }
  QSGMaterialShader* createShader(QSGRendererInterface::RenderMode) const override { return new PlateShader; }
  int compare(const QSGMaterial*) const override { return 0; }
};

struct PlateNode final : QSGGeometryNode {
  PlateNode() {
    setGeometry(&Corners);
    setMaterial(&Material);
  }

  QSGGeometry Corners{cornerLayout(), 4};
  PlateMaterial Material;
};

Rgba premultiplied(const QColor& color) {
  const QRgb rgb = qPremultiply(color.rgba());
  return {uchar(qRed(rgb)), uchar(qGreen(rgb)), uchar(qBlue(rgb)), uchar(qAlpha(rgb))};
}

}  // namespace

Plate::Plate(QQuickItem* parent) : QQuickItem(parent) {
  setFlag(ItemHasContents);
  connect(this, &Plate::lookChanged, this, &Plate::update);
}

void Plate::SetRadius(float radius) {
  if (std::exchange(_radius, radius) != radius) Q_EMIT lookChanged();
}

QSGNode* Plate::updatePaintNode(QSGNode* old, UpdatePaintNodeData*) {
  if (size().isEmpty() || _color.alpha() + _rimColor.alpha() == 0) {
    delete old;
    return nullptr;
  }
  auto* node = old ? static_cast<PlateNode*>(old) : new PlateNode;
  const float halfWidth = static_cast<float>(width() / 2), halfHeight = static_cast<float>(height() / 2);
  const float radius = std::clamp(_radius, 0.0f, std::min(halfWidth, halfHeight));
  const Rgba upper = premultiplied(_color), lower = _lowerColor.isValid() ? premultiplied(_lowerColor) : upper;
  const Rgba rim = premultiplied(_rimColor);
  auto* corner = static_cast<Corner*>(node->Corners.vertexData());
  for (const float x : {-halfWidth - 1, halfWidth + 1})  // With room for the soft edge.
    for (const float y : {-halfHeight - 1, halfHeight + 1})
      *corner++ = {halfWidth + x, halfHeight + y,        x,  y, halfWidth, halfHeight, radius,
                   _rimWidth,     y < 0 ? upper : lower, rim};
  node->markDirty(QSGNode::DirtyGeometry);
  return node;
}

void Plate::geometryChange(const QRectF& geometry, const QRectF& previous) {
  QQuickItem::geometryChange(geometry, previous);
  if (geometry.size() != previous.size()) update();
}

}  // namespace Ivra::Framework::UI
