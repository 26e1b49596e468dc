// What a ticket's rules ask of the user, as alerts and windows.
#pragma once

#include <memory>

#include "trading/ordering/ticket_services.h"

class QWidget;

// The questions lie above the window of `ticket`; when that has gone, above the active one.
std::shared_ptr<TicketServices> makeTicketServices(QWidget* ticket);
