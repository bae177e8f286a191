#include "Ivra.Framework/UI/Controls/Pictures/Internal/PictureNode.h"

#include <QSGMaterial>
#include <cstring>

#include "Ivra.Framework/UI/SceneGraph.h"

namespace Ivra::Framework::UI {
namespace {

struct PictureMaterial final : QSGMaterial {
  QSGMaterialType* type() const override {
    static QSGMaterialType type;
    return &type;
  }
  QSGMaterialShader* createShader(QSGRendererInterface::RenderMode) const override;

  QSGTexture* Texture = nullptr;
  float Radius = 0;
  QVector2D Whole;  // The size of the picture, with what is cropped.
  QVector2D Shape;
};

struct PictureShader final : QSGMaterialShader {
  PictureShader() {
    setShaderFileName(VertexStage, ":/Ivra/Shaders/picture.vert.qsb");
    setShaderFileName(FragmentStage, ":/Ivra/Shaders/picture.frag.qsb");
  }

  bool updateUniformData(RenderState& state, QSGMaterial* material, QSGMaterial*) override {
    const auto& picture = static_cast<PictureMaterial&>(*material);
    struct {  // As the shaders declare it.
      float Matrix[16];
      float Opacity, Radius;
      QVector2D Whole, Shape;
    } values{{}, state.opacity(), picture.Radius, picture.Whole, picture.Shape};
    std::memcpy(values.Matrix, state.combinedMatrix().constData(), sizeof values.Matrix);
    std::memcpy(state.uniformData()->data(), &values, sizeof values);
    return true;
  }

  void updateSampledImage(RenderState& state, int, QSGTexture** texture, QSGMaterial* material, QSGMaterial*) override {
    *texture = static_cast<PictureMaterial*>(material)->Texture;
    (*texture)->commitTextureOperations(state.rhi(), state.resourceUpdateBatch());
  }
};

QSGMaterialShader* PictureMaterial::createShader(QSGRendererInterface::RenderMode) const { return new PictureShader; }

QVector2D vectorOf(QSizeF size) { return QVector2D(QPointF(size.width(), size.height())); }

/// The coordinates in a picture's texture, if the whole picture lies there.
QPointF texelAt(QPointF point, const QRectF& whole) {
  return {(point.x() - whole.x()) / whole.width(), (point.y() - whole.y()) / whole.height()};
}

}  // namespace

PictureNode::PictureNode(bool hasHardEdges) : _hasHardEdges(hasHardEdges) {
  setGeometry(new QSGGeometry(QSGGeometry::defaultAttributes_TexturedPoint2D(), 4));
  setMaterial(new PictureMaterial);
  material()->setFlag(QSGMaterial::Blending);
  setFlags(OwnsGeometry | OwnsMaterial);
  _rim.setGeometry(new QSGGeometry(QSGGeometry::defaultAttributes_TexturedPoint2D(), 10));
  _rim.setMaterial(material());
  _rim.setFlag(OwnsGeometry);
}

void PictureNode::Show(QQuickWindow& window, const QImage& pixels, QRectF whole, QRectF shown, qreal radius) {
  if (!pixels.isNull() && std::exchange(_pixelsKey, pixels.cacheKey()) != pixels.cacheKey()) {
    const bool isMuchLarger = pixels.width() > 2 * whole.width() * window.effectiveDevicePixelRatio();
    _texture.reset(window.createTextureFromImage(pixels));
    _texture->setFiltering(QSGTexture::Linear);
    _texture->setMipmapFiltering(isMuchLarger ? QSGTexture::Linear : QSGTexture::None);
    _opaque.setTexture(_texture.get());
    _opaque.setFiltering(_texture->filtering());
    _opaque.setMipmapFiltering(_texture->mipmapFiltering());
  }

  // The soft edge lies inside the shape, so the shape is half a pixel larger.
  const QRectF shape = _hasHardEdges ? shown : shown.adjusted(-0.5, -0.5, 0.5, 0.5);
  auto& picture = static_cast<PictureMaterial&>(*material());
  picture.Texture = _texture.get();
  picture.Radius = static_cast<float>(std::min({radius, shape.width() / 2, shape.height() / 2}));
  picture.Whole = vectorOf(whole.size());
  picture.Shape = vectorOf(shape.size());

  const double rim = _hasHardEdges ? 0 : SoftRim(picture.Radius);
  QRectF inside = shape.adjusted(rim, rim, -rim, -rim);
  const bool isOpaque = !_texture->hasAlphaChannel() && inside.isValid();
  if (!isOpaque) inside = shape;
  setOpaqueMaterial(isOpaque ? &_opaque : nullptr);  // Used unless the item fades.
  QSGGeometry::updateTexturedRectGeometry(geometry(), inside,
                                          {texelAt(inside.topLeft(), whole), texelAt(inside.bottomRight(), whole)});
  markDirty(DirtyGeometry | DirtyMaterial);

  const bool hasRim = inside != shape;
  if (hasRim && !_rim.parent()) appendChildNode(&_rim);
  if (!hasRim && _rim.parent()) removeChildNode(&_rim);
  auto* vertex = _rim.geometry()->vertexDataAsTexturedPoint2D();
  for (const QPointF point : RimBetween(shape, inside)) {
    const QVector2D place(point), texel(texelAt(point, whole));
    vertex++->set(place.x(), place.y(), texel.x(), texel.y());
  }
  _rim.markDirty(DirtyGeometry | DirtyMaterial);
}

}  // namespace Ivra::Framework::UI
