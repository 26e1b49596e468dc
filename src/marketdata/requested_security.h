// Which security a quote request is about, for services that answer, keep or hold requests on their way.
#pragma once

#include <optional>
#include <string_view>

#include "marketdata/security_key.h"

namespace marketdata {

// Nothing for requests that name none or several, and for functions that aren't answered by security.
std::optional<SecurityKey> requestedSecurity(std::string_view request);

}  // namespace marketdata
