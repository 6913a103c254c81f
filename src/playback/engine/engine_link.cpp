/*
 * Turns calls into asynchronous libmpv requests and the library's events into signals on the
 * thread of the link. request() numbers each call and keeps its reply; the event with the same
 * number brings it back through answer(). The library's wakeup only queues drain(), which takes
 * events until none is left, passes them to dispatch() and then emits drained(). Property changes
 * are merely written into `_observed`, so listeners read a consistent state at that signal.
 * release() ends all of it and fails what is still open.
 */
#include "playback/engine/engine_link.h"

#include "base/json.h"
#include "playback/engine/engine_core.h"

#include <mpv/client.h>

namespace {

// Each name here needs its branch in observe(), or its changes are dropped.
constexpr std::pair<const char*, mpv_format> observedProperties[] = {
    {"pause", MPV_FORMAT_FLAG},           {"core-idle", MPV_FORMAT_FLAG},
    {"eof-reached", MPV_FORMAT_FLAG},     {"time-pos", MPV_FORMAT_DOUBLE},
    {"duration", MPV_FORMAT_DOUBLE},      {"sub-text", MPV_FORMAT_STRING},
    {"track-list", MPV_FORMAT_STRING},    {"width", MPV_FORMAT_DOUBLE},
    {"height", MPV_FORMAT_DOUBLE},        {"video-frame-info/interlaced", MPV_FORMAT_FLAG},
    {"hwdec-current", MPV_FORMAT_STRING}, {"current-ao", MPV_FORMAT_STRING},
};

// A property without a value arrives in another format, with no data to read; hence the check
// before the cast here and in the two functions below.
std::optional<bool> flagOf(const mpv_event_property& property) {
  if (property.format != MPV_FORMAT_FLAG) return std::nullopt;
  return *static_cast<const int*>(property.data) != 0;
}

std::optional<double> numberOf(const mpv_event_property& property) {
  if (property.format != MPV_FORMAT_DOUBLE) return std::nullopt;
  return *static_cast<const double*>(property.data);
}

QString textOf(const mpv_event_property& property) {
  if (property.format != MPV_FORMAT_STRING) return {};
  return QString::fromUtf8(*static_cast<char* const*>(property.data));
}

/// Read as text, the track list is JSON.
EngineTracks tracksOf(const QString& text) {
  const Json list = json::parse(text).value_or(Json());
  EngineTracks tracks;
  for (const Json& entry : json::array(list)) {
    const auto field = [&](const char* key) -> const Json& { return json::at(entry, key); };
    if (json::boolean(field("albumart"))) continue; // a cover isn't what plays
    const auto type = json::text(field("type"));
    // The engine makes this title up for a described track that has none.
    const auto title = json::text(field("title"));
    const bool isMadeUp = title == u"visual impaired" && json::boolean(field("visual-impaired"));
    tracks.all.append({
        .type = type == u"video"   ? EngineTrack::Type::Video
                : type == u"audio" ? EngineTrack::Type::Audio
                                   : EngineTrack::Type::Subtitle,
        .id = json::text(field("id")),
        .language = json::text(field("lang")),
        .title = isMadeUp ? QString() : title,
        .codec = json::text(field("codec")),
        .channels = int(json::integer(field("demux-channel-count")).value_or(0)),
        .selected = json::boolean(field("selected")),
        .isDefault = json::boolean(field("default")),
        .forced = json::boolean(field("forced")),
        .visualImpaired = json::boolean(field("visual-impaired")),
    });
  }
  return tracks;
}

EngineLink::FileEnd endOf(const mpv_event_end_file& end) {
  switch (end.reason) {
  case MPV_END_FILE_REASON_ERROR:
    // An error such as an unknown format means that the address did give something, so it counts
    // as `Failed`.
    return end.error == MPV_ERROR_LOADING_FAILED ? EngineLink::FileEnd::Unopened
                                                 : EngineLink::FileEnd::Failed;
  case MPV_END_FILE_REASON_REDIRECT: return EngineLink::FileEnd::Redirected;
  default: return EngineLink::FileEnd::Other;
  }
}

template <class T> const T& dataOf(const mpv_event& event) {
  return *static_cast<const T*>(event.data);
}

} // namespace

EngineLink::EngineLink(const EngineOptions& options)
    : _core(std::make_shared<EngineCore>(options)) {
  auto* const handle = _core->handle();
  if (!handle) return;
  for (const auto& [name, format] : observedProperties)
    mpv_observe_property(handle, 0, name, format);
  // With this hook the library halts each load until mpv_hook_continue() is called, which
  // continueLoad() does.
  mpv_hook_add(handle, 0, "on_preloaded", 0);
  mpv_set_wakeup_callback(handle, &EngineLink::wake, this);
}

EngineLink::~EngineLink() { release(); }

void EngineLink::set(const QString& name, const QString& value, Reply reply) {
  request(std::move(reply), [&](quint64 id) {
    // The library copies the text during the call, so these locals need not live until the reply.
    const auto bytes = value.toUtf8();
    const char* text = bytes.constData();
    return mpv_set_property_async(_core->handle(), id, name.toUtf8().constData(), MPV_FORMAT_STRING,
                                  static_cast<void*>(&text));
  });
}

void EngineLink::read(const QString& name, Reply reply) {
  request(std::move(reply), [&](quint64 id) {
    return mpv_get_property_async(_core->handle(), id, name.toUtf8().constData(),
                                  MPV_FORMAT_STRING);
  });
}

void EngineLink::command(const QStringList& arguments, Reply reply) {
  request(std::move(reply), [&](quint64 id) {
    QByteArrayList bytes;
    std::vector<const char*> pointers;
    // The pointers lead to the arrays' own data, which stays where it is when the list grows and
    // moves its elements.
    for (const auto& argument : arguments)
      pointers.push_back(bytes.emplaceBack(argument.toUtf8()).constData());
    pointers.push_back(nullptr);
    return mpv_command_async(_core->handle(), id, pointers.data());
  });
}

void EngineLink::continueLoad() {
  // The id is taken out first, so a held load is continued once and further calls do nothing.
  if (const auto hook = std::exchange(_heldLoad, std::nullopt))
    mpv_hook_continue(_core->handle(), *hook);
}

void EngineLink::release() {
  if (!_core) return;
  continueLoad();
  // The video output may keep the instance alive after this link; its wakeups would then reach a
  // destroyed object.
  if (_core->handle()) mpv_set_wakeup_callback(_core->handle(), nullptr, nullptr);
  _core.reset();
  // Stops a drain() that is on the stack. The replies come last, when any request they make fails
  // at once for want of a core.
  _life.end();
  for (const auto& [id, reply] : std::exchange(_replies, {})) reply(std::nullopt);
}

void EngineLink::request(Reply reply, const std::function<int(quint64)>& send) {
  // Numbers start at 1, as 0 marks the observed properties and the hook. A request that can't be
  // sent is answered before this returns, so a caller must be ready for its reply at once.
  const auto id = ++_lastRequest;
  const bool sent = _core && _core->handle() && send(id) >= 0;
  if (!reply) return;
  if (sent)
    _replies.emplace(id, std::move(reply));
  else
    reply(std::nullopt);
}

void EngineLink::answer(quint64 id, std::optional<QString> value) {
  // Taken out of the map before it is called, so the reply may make requests or release the link.
  // Numbers of requests made without a reply find nothing here.
  if (const auto reply = _replies.extract(id)) reply.mapped()(std::move(value));
}

// On any of the library's threads.
void EngineLink::wake(void* link) {
  auto* const self = static_cast<EngineLink*>(link);
  // However many wakeups come before drain() runs, one call is queued.
  if (!self->_drainPosted.exchange(true))
    QMetaObject::invokeMethod(self, &EngineLink::drain, Qt::QueuedConnection);
}

void EngineLink::drain() {
  // Cleared before the events are read: a wakeup during the loop then queues another drain().
  // Cleared afterwards, it could swallow that wakeup and leave an event lying.
  _drainPosted = false;
  if (!_core) return;
  // Whoever hears a signal may release or destroy this link; the event's memory is the core's.
  const auto alive = _life.now();
  const auto core = _core;
  while (alive()) {
    const mpv_event& event = *mpv_wait_event(core->handle(), 0);
    if (event.event_id == MPV_EVENT_NONE) {
      emit drained();
      return;
    }
    dispatch(event);
  }
}

void EngineLink::dispatch(const mpv_event& event) {
  switch (event.event_id) {
  case MPV_EVENT_PROPERTY_CHANGE: return observe(dataOf<mpv_event_property>(event));
  case MPV_EVENT_GET_PROPERTY_REPLY:
    if (event.error < 0) return answer(event.reply_userdata, std::nullopt);
    return answer(event.reply_userdata, textOf(dataOf<mpv_event_property>(event)));
  case MPV_EVENT_SET_PROPERTY_REPLY:
  case MPV_EVENT_COMMAND_REPLY:
    // Success carries no value, so an empty text stands for it and none for failure.
    return answer(event.reply_userdata, event.error < 0 ? std::nullopt : std::optional(QString()));
  case MPV_EVENT_LOG_MESSAGE: {
    const auto& message = dataOf<mpv_event_log_message>(event);
    emit logged({message.prefix, message.level, QString::fromUtf8(message.text).trimmed()});
    return;
  }
  case MPV_EVENT_START_FILE: emit fileStarted(); return;
  case MPV_EVENT_HOOK:
    _heldLoad = dataOf<mpv_event_hook>(event).id;
    // Nothing has been read yet, so that a duration can only come from the file itself.
    read(u"duration"_qs,
         [this](const auto& length) { _observed.tellsLength = length.has_value(); });
    return;
  case MPV_EVENT_FILE_LOADED: emit fileLoaded(); return;
  case MPV_EVENT_PLAYBACK_RESTART: emit restarted(); return;
  case MPV_EVENT_END_FILE: emit fileEnded(endOf(dataOf<mpv_event_end_file>(event))); return;
  default: return;
  }
}

// A property that loses its value falls back to a default here: paused and idle count as true,
// sizes as 0, position and duration as none.
void EngineLink::observe(const mpv_event_property& property) {
  const std::string_view name = property.name;
  if (name == "time-pos")
    _observed.position = numberOf(property);
  else if (name == "duration")
    _observed.duration = numberOf(property);
  else if (name == "pause")
    _observed.paused = flagOf(property).value_or(true);
  else if (name == "core-idle")
    _observed.coreIdle = flagOf(property).value_or(true);
  else if (name == "eof-reached")
    _observed.endReached = flagOf(property).value_or(false);
  else if (name == "sub-text")
    _observed.subtitleText = textOf(property);
  else if (name == "track-list")
    _observed.tracks = tracksOf(textOf(property));
  else if (name == "width")
    _observed.width = int(numberOf(property).value_or(0));
  else if (name == "height")
    _observed.height = int(numberOf(property).value_or(0));
  else if (name == "video-frame-info/interlaced")
    _observed.interlaced = flagOf(property).value_or(false);
  else if (name == "hwdec-current")
    _observed.decoder = textOf(property);
  else if (name == "current-ao")
    _observed.audioOutput = textOf(property);
}
