// The three identifiers by which brokers know this terminal again. Each is drawn once and kept in a file of the
// configuration folder (foundation/system/machine_id.h):
//
//   terminal.id                  the machine
//   <user>.id                    its user; <user> is the MD5 of the login name
//   <user><program>.id           this installation; <program> is the MD5 of the program's folder
//   terminal-names.ini           which name and folder these digests stand for
#pragma once

#include "tradecentre/terminal_information.h"

namespace tradecentre {

// One that can't be had stays empty.
void loadIdentifiers(MachineFacts& machine);

}  // namespace tradecentre
