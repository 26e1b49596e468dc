// Commands of tests, one a line, the same from a test and on standard input. Each is answered with "ok ..." or
// "error ...".
//
//   fault MATCH FAULT, clear [ID]       faults, such as "fault function=4650 times=1 silence"
//   seen MATCH                          the requests, one a line
//   advance SECONDS, speed X, time      the clock
//   next-day                            09:00 of the next trading day, which starts from this one's closing prices
//   quote CODE                          previous close, last price, upper and lower limit, minutes so far
//   price CODE PRICE                    the crowd's value, and a trade there
//   trade CODE PRICE SHARES buy|sell    an order, and one that meets it
//   suspend CODE, resume CODE, quiet    no trading there; no crowd anywhere
//   kick USER TEXT                      push 102, then that user's connections end; a customer of the broker gets
//                                       4200 with -5 for every call until it logs in again
//   push 103 TEXT, push 105 JSON, push 107, push N
//                                       pushes to everybody; 4300, 4302 and 4305 come from the trading centre. Text
//                                       103 is for plug-ins; no screen shows it
//   refuse PORT, full PORT, accept PORT
//   session key=INDEX algorithm=N digest=0|1
//   signature on|off                    signs the market's key; "ok" and the root certificate in hexadecimal digits
//   address-server on|off               the touch tells clients to ask the web port for their address
//   revoke token                        the tokens known so far no longer log in
//   rights LETTERS                      what logins are told from now on
//   conflict on|off                     a changed list that comes from an older version is refused
//   file NAME PATH, refuse-blocks N     a file for the store; the next blocks of uploads are refused
//   package MODULE FILE [KEY=VALUE ...] offers a file of the store, or its http:// address at the web port, as an
//                                       upgrade; the keys are those of its row (services/file_store.h)
//
//   fill ORDER SHARES, reject ORDER TEXT, account NUMBER name=value ...      see broker/broker_commands.h
//   orders [NUMBER]                     what the broker has booked since that order, one a line
//   order-timeout                       the next order is taken and filled, but not answered
//   page ROWS                           of the broker's lists; 0: as usual
//   dictionary changed|download|inline  another one for new connections; fetched by 3014, or as usual
//   notice TEXT                         the trading centre's notice at a login; no screen shows it
//
// CODE may be "market|code" where a code stands twice.
#pragma once

#include <string>
#include <string_view>

#include "market/server.h"

namespace market {

// On the loop's thread.
std::string runCommand(Server& server, std::string_view command);

}  // namespace market
