// How a base-quote panel tells the title bar and the charts which security it shows, and in what state.
#pragma once

#include <QString>
#include <QVariantMap>

#include "ui/charts/records/quote_snapshot.h"

// The user information of the notice "MSG_GGHQ_TITLE". All values are texts; flags are "1" or "0".
QVariantMap titleMessage(const EVyrSinHqInfo& quote, securities::Kind kind, const QString& broker, bool onStockPage);
