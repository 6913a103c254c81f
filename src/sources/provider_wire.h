#pragma once

// What the requests and replies of panels and portals have in common.

#include "base/address.h"
#include "base/http.h"

/// The most that a list of channels or titles may unpack to: some 500,000 rows.
constexpr qint64 largestList = megabytes(256);
/// The most rows that any list may have: a small row takes far more memory than it has bytes.
constexpr qsizetype mostListRows = 1'500'000;
/// What a list with more rows is.
Failure tooManyRows();

/// The parameters in their order, as a form sends them: a blank is "+", and an empty value leaves
/// the bare name.
QString formQuery(const Address::Query& parameters);

/// `{"error":"busy"}` and its like: a failure that came with status 200.
bool isExcuse(const Json& reply);
/// What such a reply stands for.
Failure excused();

/// The reply's JSON, or `Unreadable`. A long one is decoded off this thread.
QCoro::Task<Result<Json>> decodeBody(HttpResponse response);

/// Brings back which servers want the program under another name, and keeps what is learnt of it.
/// Called once.
void rememberProgramNames();

/// For a reply with an error status. When the provider itself turns the login away, that is
/// `Refused` without a status: any web server, firewall or blocking page can send a 401 or 403.
Failure failureOf(const HttpResponse& response);
