#include "playback/screen/playback_video.h"

#include "base/app_log.h"
#include "base/worker.h"
#include "playback/engine/engine_core.h"

#include <QGuiApplication>
#include <QOpenGLContext>
#include <QOpenGLFramebufferObject>
#include <QOpenGLFunctions>
#include <QQuickOpenGLUtils>
#include <mpv/render_gl.h>

namespace {

void* openGlFunction(void* /*unused*/, const char* name) {
  return reinterpret_cast<void*>(QOpenGLContext::currentContext()->getProcAddress(name));
}

/// Hardware decoders hand their pictures over without a copy only when they know the display.
mpv_render_param nativeDisplay() {
#if !defined(Q_OS_WIN) && QT_CONFIG(xcb)
  if (const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>())
    return {MPV_RENDER_PARAM_X11_DISPLAY, x11->display()};
#endif
  return {};
}

/// An engine's render context. It lives and dies on the render thread, with OpenGL current.
class VideoOutput {
public:
  /// `core` has been claimed for it.
  VideoOutput(std::shared_ptr<EngineCore> core, QPointer<QQuickItem> item)
      : _core(std::move(core)), _item(std::move(item)) {
    mpv_opengl_init_params openGl{.get_proc_address = openGlFunction};
    mpv_render_param parameters[] = {
        {MPV_RENDER_PARAM_API_TYPE, const_cast<char*>(MPV_RENDER_API_TYPE_OPENGL)},
        {MPV_RENDER_PARAM_OPENGL_INIT_PARAMS, &openGl},
        nativeDisplay(),
        {},
    };
    if (const int error = mpv_render_context_create(&_context, _core->handle(), parameters))
      AppLog::add(u"video"_qs, u"no video output: %1"_qs.arg(mpv_error_string(error)));
    else
      mpv_render_context_set_update_callback(_context, &VideoOutput::askForFrame, this);
    // After a failure too: the stream then goes on to an error of its own instead of waiting.
    _core->outputReady();
  }
  ~VideoOutput() {
    mpv_render_context_free(_context);
    _core->releaseOutput();
  }
  Q_DISABLE_COPY_MOVE(VideoOutput)

  const std::shared_ptr<EngineCore>& core() const { return _core; }

  bool draw(const QOpenGLFramebufferObject& target) {
    if (!_context) return false;
    mpv_opengl_fbo surface{.fbo = int(target.handle()), .w = target.width(), .h = target.height()};
    int waitsForItsTime = 0; // waiting would hold up the whole interface
    mpv_render_param parameters[] = {
        {MPV_RENDER_PARAM_OPENGL_FBO, &surface},
        {MPV_RENDER_PARAM_BLOCK_FOR_TARGET_TIME, &waitsForItsTime},
        {},
    };
    return mpv_render_context_render(_context, parameters) >= 0;
  }

private:
  // On one of the engine's threads.
  static void askForFrame(void* output) {
    onMainThread([item = static_cast<VideoOutput*>(output)->_item] {
      if (item) item->update();
    });
  }

  const std::shared_ptr<EngineCore> _core;
  const QPointer<QQuickItem> _item;
  mpv_render_context* _context = nullptr;
};

class VideoRenderer : public QQuickFramebufferObject::Renderer {
public:
  // The interface thread waits meanwhile, so the work is left to `render`.
  void synchronize(QQuickFramebufferObject* item) override {
    const auto* engine = static_cast<PlaybackVideo*>(item)->engine();
    _core = engine ? engine->core() : nullptr;
    _soundOnly = engine && engine->isSoundOnly();
    _item = item;
  }

  void render() override {
    QQuickOpenGLUtils::resetOpenGLState();
    followCore();
    // Under a radio station the engine would leave the last channel's picture.
    if (_soundOnly || !_output || !_output->draw(*framebufferObject())) clear();
    QQuickOpenGLUtils::resetOpenGLState();
  }

private:
  void followCore() {
    if (_output && _output->core() != _core) _output.reset();
    if (_output || !_core || !_core->handle()) return;
    if (_core->claimOutput())
      _output.emplace(_core, _item);
    else
      update(); // another item is about to let go of it
  }

  void clear() {
    framebufferObject()->bind();
    auto* const gl = QOpenGLContext::currentContext()->functions();
    gl->glClearColor(0, 0, 0, 1);
    gl->glClear(GL_COLOR_BUFFER_BIT);
  }

  std::shared_ptr<EngineCore> _core;
  bool _soundOnly = false;
  QPointer<QQuickItem> _item;
  std::optional<VideoOutput> _output;
};

} // namespace

PlaybackVideo::PlaybackVideo(QQuickItem* parent) : QQuickFramebufferObject(parent) {
  connect(this, &QQuickItem::visibleChanged, this, &PlaybackVideo::followPicture);
}

void PlaybackVideo::setEngine(EnginePlayer* engine) {
  if (engine == _engine) return;
  if (_engine) _engine->disconnect(this);
  _engine = engine;
  if (engine) {
    connect(engine, &EnginePlayer::playingChanged, this, &PlaybackVideo::followPicture);
    connect(engine, &EnginePlayer::hasPictureChanged, this, &PlaybackVideo::followPicture);
    connect(engine, &EnginePlayer::soundOnlyChanged, this, &QQuickItem::update);
    connect(engine, &EnginePlayer::released, this, [this] { setEngine(nullptr); });
  }
  applyFit();
  followPicture();
  update();
  emit engineChanged();
}

void PlaybackVideo::setFit(Fit fit) {
  if (std::exchange(_fit, fit) == fit) return;
  applyFit();
  emit fitChanged();
}

QQuickFramebufferObject::Renderer* PlaybackVideo::createRenderer() const {
  return new VideoRenderer;
}

void PlaybackVideo::applyFit() {
  if (!_engine) return;
  _engine->set(u"keepaspect"_qs, _fit == Fill ? u"no"_qs : u"yes"_qs);
  _engine->set(u"panscan"_qs, _fit == Cover ? u"1"_qs : u"0"_qs);
}

void PlaybackVideo::followPicture() {
  const bool plays = isVisible() && _engine && _engine->isPlaying() && _engine->hasPicture();
  if (!plays)
    _awake.reset();
  else if (!_awake)
    _awake.emplace();
}
