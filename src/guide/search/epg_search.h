#pragma once

#include "base/waiting.h"
#include "media/epg_program.h"

/// Finds running and coming programmes by their titles, without asking anybody: in the short guides
/// that a panel has sent, and in the source's guide file. Called on the interface thread; a worker
/// of its own does the looking.
namespace EpgSearch {

struct Hit {
  QString channelId;
  EpgProgram program; ///< with the channel's shift
};

/// What may be found, so that nothing else takes one of the places, and when it is on. Asked on the
/// worker.
struct Scope {
  std::function<bool(const QString& id)> hasChannel = [](const QString&) { return true; };
  std::function<bool(const QString& title)> allows = [](const QString&) { return true; };
  QHash<QString, int> shifts{}; ///< minutes by channel id
};

/// Keeps a channel's latest short guide, without its shift, for 600 channels of each source.
void record(const QString& sourceId, const QString& channelId, const QList<EpgProgram>& programs);

/// Lets go of these short guides.
void forget(const QString& sourceId);

/// Loads the guide file and files its titles, so that the first search needn't.
QCoro::Task<> prepare(QString sourceId);

/// The 30 earliest; none for fewer than three letters. A guide file that isn't loaded is left out.
QCoro::Task<QList<Hit>> search(QString sourceId, QString query, Scope scope = {});

} // namespace EpgSearch
