#include "Ivra.Framework/UI/Controls/Pictures/Internal/PictureNode.h"

#include <QSGMaterial>
#include <QSGTextureMaterial>
#include <cstring>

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
  QVector2D Extent;
  QVector2D Crop;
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
      QVector2D Extent, Crop;
    } values{{}, state.opacity(), picture.Radius, picture.Extent, picture.Crop};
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

}  // namespace

PictureNode::PictureNode(bool isOpaque) : _isOpaque(isOpaque) {
  setGeometry(new QSGGeometry(QSGGeometry::defaultAttributes_TexturedPoint2D(), 4));
  if (_isOpaque)
    setMaterial(new QSGOpaqueTextureMaterial);
  else
    setMaterial(new PictureMaterial);
  material()->setFlag(QSGMaterial::Blending, !_isOpaque);
  setFlags(OwnsGeometry | OwnsMaterial);
}

void PictureNode::Show(QQuickWindow& window, const QImage& pixels, QRectF whole, QRectF shown, qreal radius) {
  if (!pixels.isNull() && std::exchange(_pixelsKey, pixels.cacheKey()) != pixels.cacheKey()) {
    const bool isMuchLarger = pixels.width() > 2 * whole.width() * window.effectiveDevicePixelRatio();
    _texture.reset(window.createTextureFromImage(pixels));
    _texture->setFiltering(QSGTexture::Linear);
    _texture->setMipmapFiltering(isMuchLarger ? QSGTexture::Linear : QSGTexture::None);
  }

  markDirty(DirtyGeometry | DirtyMaterial);
  if (_isOpaque) {
    const QSizeF part(shown.width() / whole.width(), shown.height() / whole.height());
    const QRectF crop({(1 - part.width()) / 2, (1 - part.height()) / 2}, part);
    QSGGeometry::updateTexturedRectGeometry(geometry(), shown, crop);
    auto& opaque = static_cast<QSGOpaqueTextureMaterial&>(*material());
    opaque.setFiltering(QSGTexture::Linear);
    return opaque.setTexture(_texture.get());
  }

  // The soft edge lies inside the shape, so the shape is half a pixel larger.
  const QRectF shape = shown.adjusted(-0.5, -0.5, 0.5, 0.5);
  QSGGeometry::updateTexturedRectGeometry(geometry(), shape, {0, 0, 1, 1});
  auto& picture = static_cast<PictureMaterial&>(*material());
  picture.Texture = _texture.get();
  picture.Radius = static_cast<float>(std::min({radius, shape.width() / 2, shape.height() / 2}));
  picture.Extent = vectorOf(shape.size());
  picture.Crop = picture.Extent / vectorOf(whole.size());
}

}  // namespace Ivra::Framework::UI
