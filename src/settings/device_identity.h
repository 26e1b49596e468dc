// The identifier by which the services know this installation. Main thread only.
#pragma once

#include <QString>

namespace VyrKeychain {

// "VyrMac_" and a UUID that is drawn once and kept with the secrets. Where it can't be kept, it lasts for this run.
QString getVyrIDFV();

}  // namespace VyrKeychain
