// Commands of tests, one a line, the same from a test and on standard input. Each is answered with "ok ..." or
// "error ...".
//
//   fault MATCH FAULT, clear [ID]       faults, such as "fault function=4650 times=1 silence"
//   seen MATCH                          the requests, one a line
//   advance SECONDS, speed X, time      the clock
//   price CODE PRICE                    the crowd's value, and a trade there
//   trade CODE PRICE SHARES buy|sell    an order, and one that meets it
//   suspend CODE, resume CODE, quiet    no trading there; no crowd anywhere
//   kick USER TEXT                      push 102, then that user's connections end
//   push 103 TEXT, push 107, push N     pushes to everybody
//   refuse PORT, full PORT, accept PORT
//   session key=INDEX algorithm=N digest=0|1
//   signature on|off                    signs the market's key; "ok" and the root certificate in hexadecimal digits
//   revoke token                        the tokens known so far no longer log in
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
