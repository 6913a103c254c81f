#pragma once

#include "media/epg_program.h"

/// Reads what a portal says about its archive, in all the types in which portals say it.
namespace StalkerCatchup {

struct Page {
  QList<EpgProgram> programs;
  qint64 perPage = 0; ///< 0 when unknown
  qint64 total = 0;   ///< 0 when unknown
};

/// A number other than 0, or a word for yes.
bool isYes(const Json& value);
bool channelHasArchive(const Json& channelRow);
/// From "tv_archive_duration", where more than 30 means hours.
int archiveDaysOf(const Json& duration);

/// None without an id or a start.
std::optional<EpgProgram> programOf(const Json& row);
/// None when the answer holds no list of programmes, which is not the same as an empty one.
std::optional<Page> parsePage(const Json& js);

/// The moment by which a programme of another guide is found in the portal's: its middle, so that
/// the two may differ by some minutes. Invalid without a start.
QDateTime matchTime(const EpgProgram& program);

} // namespace StalkerCatchup
