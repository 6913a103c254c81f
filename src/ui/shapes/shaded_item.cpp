/*
 * Puts an item on screen as one quad with a shader, or as a painted image under the software scene
 * graph. Changes reach `refresh`, which by default asks for an update; `updatePaintNode` then asks
 * the subclass for `area`, `shading` and `box` and copies the answers into the node. The node's
 * `Material` carries them as a `Block`, and `Shader` adds the matrix and opacity when it draws.
 */
#include "ui/shapes/shaded_item.h"

#include <QPainter>
#include <QQuickWindow>
#include <QSGGeometryNode>
#include <QSGImageNode>
#include <QSGMaterial>
#include <QSGTexture>

#include <cstring>
#include <map>

namespace {

/// The uniform block of "block.glsl".
struct Block {
  // The bytes are copied as they are, so order and types must match the shader's block. Being all
  // floats, the struct has no padding that could upset the `memcmp` in `compare`.
  std::array<float, 16> matrix;
  QVector4D frame;
  decltype(Shading::values) values;
  float opacity;
};

/// One texture for all items of a window that show the same picture; it dies with the last.
std::shared_ptr<QSGTexture> textureOf(const QImage& picture, QQuickWindow& window) {
  // Weak pointers leave ownership to the materials. `cacheKey` is the same for unchanged copies of
  // one `QImage`, so items that hold such copies meet here.
  thread_local std::map<std::pair<QQuickWindow*, qint64>, std::weak_ptr<QSGTexture>> textures;
  const std::pair key(&window, picture.cacheKey());
  if (const auto known = textures.find(key); known != textures.end())
    if (auto texture = known->second.lock()) return texture;

  std::erase_if(textures, [](const auto& entry) { return entry.second.expired(); });
  std::shared_ptr<QSGTexture> texture(window.createTextureFromImage(picture));
  texture->setFiltering(QSGTexture::Linear);
  textures[key] = texture;
  return texture;
}

class Material : public QSGMaterial {
public:
  explicit Material(Shading::Program program) : _program(program) { setFlag(Blending); }

  QSGMaterialType* type() const override {
    // The renderer tells materials apart by this address, so each program has a type of its own.
    static std::array<QSGMaterialType, Shading::Arc + 1> types;
    return &types.at(_program);
  }
  QSGMaterialShader* createShader(QSGRendererInterface::RenderMode) const override;

  /// Equal materials are drawn in one call.
  int compare(const QSGMaterial* material) const override {
    const auto& other = static_cast<const Material&>(*material);
    if (texture != other.texture) return texture < other.texture ? -1 : 1;
    return std::memcmp(&block, &other.block, sizeof block);
  }

  Block block{};
  std::shared_ptr<QSGTexture> texture;

private:
  Shading::Program _program;
};

class Shader : public QSGMaterialShader {
public:
  explicit Shader(Shading::Program program) {
    // In the order of `Shading::Program`, whose value is the index.
    constexpr std::array<QStringView, Shading::Arc + 1> names{u"picture", u"glow", u"shade",
                                                              u"arc"};
    setShaderFileName(VertexStage, u":/shaders/item.vert.qsb"_qs);
    setShaderFileName(FragmentStage, u":/shaders/%1.frag.qsb"_qs.arg(names.at(program)));
  }

  bool updateUniformData(RenderState& state, QSGMaterial* material, QSGMaterial*) override {
    // Works on a copy: in the material, matrix and opacity stay zero, so they never make two
    // materials differ.
    auto block = static_cast<Material*>(material)->block;
    const auto matrix = state.combinedMatrix();
    std::copy_n(matrix.constData(), block.matrix.size(), block.matrix.begin());
    block.opacity = state.opacity();
    std::memcpy(state.uniformData()->data(), &block, sizeof block);
    return true;
  }

  void updateSampledImage(RenderState& state, int, QSGTexture** texture, QSGMaterial* material,
                          QSGMaterial*) override {
    *texture = static_cast<Material*>(material)->texture.get();
    (*texture)->commitTextureOperations(state.rhi(), state.resourceUpdateBatch());
  }
};

QSGMaterialShader* Material::createShader(QSGRendererInterface::RenderMode) const {
  return new Shader(_program);
}

struct Quad : QSGGeometryNode {
  explicit Quad(Shading::Program program) : paint(program) {
    setGeometry(&corners);
    setMaterial(&paint);
  }

  QSGGeometry corners{QSGGeometry::defaultAttributes_TexturedPoint2D(), 4};
  Material paint;
};

} // namespace

QVector4D Shading::premultiplied(const QColor& color) {
  // Half-transparent red becomes (0.5, 0, 0, 0.5), the form that the scene graph blends.
  return QVector4D(color.redF(), color.greenF(), color.blueF(), 1) * color.alphaF();
}

QVector4D Shading::vector(qreal x, qreal y, qreal z, qreal w) {
  return {float(x), float(y), float(z), float(w)};
}

ShadedItem::ShadedItem(QQuickItem* parent) : QQuickItem(parent) { setFlag(ItemHasContents); }

void ShadedItem::refreshOnChanges() {
  static const int slot = staticMetaObject.indexOfMethod("refresh()");
  // Inside a constructor `metaObject()` gives the class being constructed, so a call from
  // `ShadedItem`'s own constructor would miss the subclass's properties. The loop begins with
  // `radius`, the first property of this class.
  const auto& type = *metaObject();
  for (int i = staticMetaObject.propertyOffset(); i < type.propertyCount(); ++i)
    QMetaObject::connect(this, type.property(i).notifySignalIndex(), this, slot);
}

qreal ShadedItem::pixelRatio() const {
  return window() ? window()->effectiveDevicePixelRatio() : 1;
}

void ShadedItem::fillRounded(QPainter& painter, const QRectF& rect, qreal corner,
                             const QBrush& brush) {
  // A corner of 50 on a box of 100 by 20 becomes 10, which makes the short ends half-circles.
  corner = std::min({corner, rect.width() / 2, rect.height() / 2});
  painter.setPen(Qt::NoPen);
  painter.setBrush(brush);
  painter.drawRoundedRect(rect, corner, corner);
}

void ShadedItem::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  // A move alone changes the node's transform, not its content.
  if (now.size() != before.size()) refresh();
}

void ShadedItem::itemChange(ItemChange change, const ItemChangeData& data) {
  QQuickItem::itemChange(change, data);
  if (change == ItemDevicePixelRatioHasChanged) refresh();
}

QSGNode* ShadedItem::updatePaintNode(QSGNode* old, UpdatePaintNodeData*) {
  const auto drawn = area();
  if (drawn.isEmpty()) {
    delete old;
    return nullptr;
  }
  if (window()->rendererInterface()->graphicsApi() == QSGRendererInterface::Software)
    return paintedNode(old, drawn);

  const auto look = shading();
  const auto rounded = box();
  // The program is fixed when the node is made, so a subclass has to name the same one each time.
  auto* quad = old ? static_cast<Quad*>(old) : new Quad(look.program);
  // Texture coordinates are distances from the box's centre: a box 100 wide gets -50 to 50, and a
  // larger area reaches beyond that.
  QSGGeometry::updateTexturedRectGeometry(&quad->corners, drawn,
                                          drawn.translated(-rounded.center()));
  quad->paint.block.frame =
      Shading::vector(rounded.width() / 2, rounded.height() / 2, _radius, pixelRatio());
  quad->paint.block.values = look.values;
  if (!look.picture.isNull()) quad->paint.texture = textureOf(look.picture, *window());
  quad->markDirty(QSGNode::DirtyGeometry | QSGNode::DirtyMaterial);
  return quad;
}

QSGNode* ShadedItem::paintedNode(QSGNode* old, const QRectF& drawn) const {
  QImage canvas((drawn.size() * pixelRatio()).toSize().expandedTo({1, 1}),
                QImage::Format_ARGB32_Premultiplied);
  canvas.fill(Qt::transparent);
  {
    QPainter painter(&canvas);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // Rounding to whole pixels shifts the scale a little: 10.3 units at a ratio of 1.5 give 15
    // pixels, so the scale is 15 / 10.3, not 1.5.
    painter.scale(canvas.width() / drawn.width(), canvas.height() / drawn.height());
    painter.translate(-drawn.topLeft());
    paintInSoftware(painter);
  }
  auto* node = old ? static_cast<QSGImageNode*>(old) : window()->createImageNode();
  node->setTexture(window()->createTextureFromImage(canvas));
  node->setOwnsTexture(true);
  node->setFiltering(QSGTexture::Linear);
  node->setSourceRect(canvas.rect());
  node->setRect(drawn);
  return node;
}
