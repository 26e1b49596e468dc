// Cancelling listed orders: the request for a row, the question before it, and what the user is told afterwards.
#pragma once

#include "platform/base/alert_text.h"
#include "ui/trading/cancel/cancel_queries.h"
#include "ui/trading/grid/submission_run.h"

// False for one of today's orders that is filled, cancelled or void by its state, and for one of a past day: only the
// number is sent, and that may be another order's today.
bool mayBeCancelled(const TradeRow& row, const CancelMode& mode, const QDate& today);
// Nothing when the session has ended. A menu's feature id replaces the list's.
std::optional<Submission> cancelOf(const TradeRowPtr& row, const CancelMode& mode, const ClientInfoPtr& session,
                                   const QString& menuFeatureID);

AlertText cancelQuestion(const TradeRows& rows, const CancelMode& mode);
QString cancelSummary(const RunResult& result, const CancelMode& mode);
