/*
 * Builds the list of what the chosen channels show this evening and asks the backend for a short
 * text about it. load() gets the channels, then their guides, picks one programme per channel with
 * primeOf() and sorts by start; if the list has rows and there is no text yet, it also starts
 * buildDigest(). Both work across waits, so each checks afterwards whether its result is still
 * wanted.
 */
#include "discover/tonight/tonight_tv.h"

#include "backend/backend.h"
#include "base/endpoints.h"
#include "catalog/catalog.h"
#include "catalog/favorite_channels.h"
#include "guide/channel_guide.h"
#include "guide/reminders/program_reminders.h"
#include "media/quality.h"
#include "playback/open_player.h"
#include "store/store.h"
#include "ui/texts/languages.h"

namespace {

// The French rules are written out; for other languages the English text names the language to
// answer in.
QString digestRules() {
  if (I18n::isFrench())
    return u"Tu es un guide TV français chaleureux. On te donne le programme du soir. Réponds en 3 "
           u"phrases MAX, en français, en tutoyant, en mettant en avant 2-3 programmes qui valent "
           u"le coup (film, sport, émission phare). Pas de liste, pas de markdown, juste un petit "
           u"paragraphe naturel."_qs;
  return u"You are a warm TV guide. You are given tonight's TV schedule. Answer in 3 sentences "
         u"MAX, in %1, in a friendly informal tone, highlighting 2-3 programmes worth watching "
         u"(film, sport, flagship show). No list, no markdown, just a short natural "
         u"paragraph."_qs.arg(Language::current().englishName);
}

// The rules go in as the system message and the programmes as the user's, one line each, like
// "Channel — 20h45 Title". Only the first 20 are sent, which are the earliest, since load() has
// sorted the rows.
Json digestRequest(const std::vector<ProgramRow>& rows) {
  QStringList lines;
  for (const ProgramRow& row : rows)
    lines << u"%1 — %2 %3"_qs.arg(Quality::cleanTitle(row.channel.name),
                                  row.program.start.toLocalTime().toString(u"H'h'mm"),
                                  row.program.title);
  return Json::array({{{"role", "system"}, {"content", digestRules()}},
                      {{"role", "user"}, {"content", lines.mid(0, 20).join(u'\n')}}});
}

} // namespace

TonightTv::TonightTv(QObject* parent) : QObject(parent) {
  if (const Source* current = Store::get().sources().current()) _source = *current;
  detach(load());
  // A playlist's guide is first there some time after the start.
  connect(&ChannelGuide::get(), &ChannelGuide::changed, this, [this] {
    // Only an empty list is loaded again, so later changes of the guide don't move rows under the
    // user.
    if (_programs.count() == 0) detach(load());
  });
}

QCoro::Task<Result<QList<MediaItem>>> TonightTv::channelsOf(Source source) {
  // Preferences and audience are read before the first wait, so the whole answer reflects the
  // moment of the call.
  const ChannelPrefs prefs = Store::get().arrangements().channelPrefs();
  const Audience audience = Audience::current();
  auto channels = co_await favoriteChannelsOf(source);
  if (channels && channels->isEmpty())
    channels = co_await Catalog(source).streams(MediaKind::live, audience);
  if (!channels) co_return channels;
  // Hidden channels are removed before the cut, so they don't use up any of the 25 places. A
  // failure has been returned above and isn't mistaken for an empty list.
  co_return prefs.visible(*std::move(channels)).mid(0, 25);
}

std::optional<EpgProgram> TonightTv::primeOf(const QList<EpgProgram>& programs,
                                             const QDateTime& now) {
  // At 18:00 this is 20:00, at 21:10 it is 21:10. After midnight it is 20:00 of the new day, so
  // the evening to come is meant.
  const QDateTime from = std::max(now, QDateTime(now.date(), {20, 0}));
  const QDateTime to(now.date(), {23, 30});
  // The first match in list order wins, so the programmes are expected in order of time. The ends
  // are strict: one that ends exactly at 20:00 doesn't count.
  for (const EpgProgram& program : programs)
    if (program.start.isValid() && program.end.isValid() && program.start < to &&
        program.end > from)
      return program;
  return std::nullopt;
}

QCoro::Task<> TonightTv::load() {
  const auto isWanted = _loads.next();
  const auto listed = co_await channelsOf(_source);
  if (!isWanted()) co_return;
  const QList<MediaItem> channels = listed.valueOr({});
  // All guides are asked before any is awaited, so they load side by side. Awaiting them in the
  // same order keeps guides[place] the answer for channels[place].
  std::vector<QCoro::Task<ChannelGuide::Programs>> asking;
  for (const MediaItem& channel : channels)
    asking.push_back(ChannelGuide::get().upcoming(_source, channel.id, 30, isWanted));
  QList<ChannelGuide::Programs> guides;
  for (auto& answer : asking) guides << co_await std::move(answer);
  if (!isWanted()) co_return;

  const QDateTime now = Clock::now();
  const Audience audience = Audience::current();
  std::vector<ProgramRow> rows;
  for (qsizetype place = 0; place < channels.size(); ++place)
    if (const auto prime = primeOf(guides[place].valueOr({}), now);
        prime && audience.allows(prime->title))
      rows.push_back(ProgramRow::of(channels[place], *prime));
  // Stable, so programmes that start together stay in the order of their channels.
  std::ranges::stable_sort(rows,
                           [](auto& one, auto& other) { return one.start() < other.start(); });
  _programs.show(std::move(rows));

  _isLoading = false;
  _message.clear();
  // One guide that answered is enough to avoid this message. The test for empty is needed because
  // none_of is also true of no guides at all.
  if (!listed || (!guides.isEmpty() && std::ranges::none_of(guides, &ChannelGuide::Programs::ok)))
    _message = I18n::l("Impossible de charger l'EPG.", "Could not load the EPG.");
  else if (_programs.count() == 0)
    _message = I18n::l(
        "Aucun programme trouvé — ta source ne fournit peut-être pas d'EPG, ou ajoute des chaînes en favoris.",
        "No programs found — your source may not provide EPG, or add favorite channels.");
  // Not asked again on a reload once there is a text, as offersDigest() is then false.
  if (offersDigest()) summarize();
  emit changed();
}

bool TonightTv::offersDigest() const {
  return Endpoints::get().hasBackend() && _programs.count() > 0 && !_isDigestLoading &&
         _digest.isEmpty();
}

QCoro::Task<> TonightTv::buildDigest() {
  // The flag is set and tested in one step, so a second request leaves while the first is waiting.
  if (std::exchange(_isDigestLoading, true)) co_return;
  emit changed();
  const auto isOpen = _life.now();
  const auto answer = co_await Backend::aiChat(digestRequest(_programs.rows()), 220);
  if (!isOpen()) co_return;
  // A failed answer leaves the text empty, which makes offersDigest() true again and lets the user
  // retry.
  _digest = answer.value_or(QString());
  _isDigestLoading = false;
  emit changed();
}

void TonightTv::toggleReminder(int row) {
  detach(toggleProgramReminder(_programs.at(row).channel, _programs.at(row).program));
}

// The row is taken by value because the list may be replaced while the request is prepared.
QCoro::Task<> TonightTv::zap(ProgramRow row) {
  if (std::exchange(_isZapping, true)) co_return;
  const auto isOpen = _life.now();
  PlayRequest request = co_await playRequestFor(_source, row.channel);
  if (!isOpen()) co_return;
  // Released before the test for a stream, so a channel that can't be played doesn't block the
  // next attempt.
  _isZapping = false;
  if (!request.hasStream()) co_return;
  request.title = row.channelName + u" · "_qs + row.program.title;
  request.zapsFavorites = true;
  co_await openPlayer(request);
}
