#include "Ivra.Framework/UI/Controls/Surfaces/Plate.h"

#include <QSGGeometryNode>
#include <QSGMaterial>
#include <cstring>

#include "Ivra.Framework/UI/SceneGraph.h"

namespace Ivra::Framework::UI {
namespace {

using Rgba = std::array<uchar, 4>;

/// In pixels. What is inside a smaller plate costs little, and many of them are drawn at once.
constexpr double large = 100;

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
  explicit PlateMaterial(bool blends) { setFlag(Blending, blends); }

  QSGMaterialType* type() const override {
    static QSGMaterialType type;
    return &type;
  }
  QSGMaterialShader* createShader(QSGRendererInterface::RenderMode) const override { return new PlateShader; }
  int compare(const QSGMaterial*) const override { return 0; }
};

struct PlateNode final : QSGGeometryNode {
  explicit PlateNode(int corners) : Corners(cornerLayout(), corners) {
    setGeometry(&Corners);
    setMaterial(&Material);
    setFlag(OwnsOpaqueMaterial);
  }

  void Place(const auto& places, const auto& cornerAt) {
    auto* corner = static_cast<Corner*>(Corners.vertexData());
    for (const QPointF place : places) *corner++ = cornerAt(place);
    markDirty(DirtyGeometry);
  }

  QSGGeometry Corners;
  PlateMaterial Material{/*blends=*/true};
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
  auto* node = old ? static_cast<PlateNode*>(old) : new PlateNode(4);
  const QPointF centre = boundingRect().center();
  const auto halfWidth = static_cast<float>(centre.x()), halfHeight = static_cast<float>(centre.y());
  const float radius = std::clamp(_radius, 0.0f, std::min(halfWidth, halfHeight));
  const Rgba upper = premultiplied(_color), lower = _lowerColor.isValid() ? premultiplied(_lowerColor) : upper;
  const Rgba rimColor = premultiplied(_rimColor);
  const auto cornerAt = [&](QPointF place) {
    const QVector2D at(place), fromCentre(place - centre);
    return Corner{at.x(),         at.y(),    fromCentre.x(),
                  fromCentre.y(), halfWidth, halfHeight,
                  radius,         _rimWidth, fromCentre.y() < 0 ? upper : lower,
                  rimColor};
  };

  const QRectF shape = boundingRect().adjusted(-1, -1, 1, 1);  // With room for the soft edge.
  const double thickness = SoftRim(radius) + _rimWidth;
  QRectF inside = shape.adjusted(thickness, thickness, -thickness, -thickness);
  const bool isOpaque = _color.alpha() == 255 && lower == upper && std::min(inside.width(), inside.height()) > large;
  if (!isOpaque) inside = shape;
  node->Place(std::array{inside.topLeft(), inside.bottomLeft(), inside.topRight(), inside.bottomRight()}, cornerAt);

  // The rim is a node of its own, so that the rest can be drawn without blending.
  auto* rim = static_cast<PlateNode*>(node->firstChild());
  if (isOpaque != (rim != nullptr)) {
    node->setOpaqueMaterial(isOpaque ? new PlateMaterial(/*blends=*/false) : nullptr);  // Used unless the item fades.
    delete std::exchange(rim, isOpaque ? new PlateNode(10) : nullptr);
    if (rim) node->appendChildNode(rim);
  }
  if (rim) rim->Place(RimBetween(shape, inside), cornerAt);
  return node;
}

void Plate::geometryChange(const QRectF& geometry, const QRectF& previous) {
  QQuickItem::geometryChange(geometry, previous);
  if (geometry.size() != previous.size()) update();
}

}  // namespace Ivra::Framework::UI
