// The service classes of the core, and who registers them.
#pragma once

namespace vyr::mobile {

class IAppCore;

// Those that do nothing until somebody asks for them. Every core has them.
void registerServicesOnDemand(IAppCore& core);

// Those that `Init` makes and that see every request: quote maintenance, rates, receipts, rights, answer cache, page
// requests and short links. The program registers them before `Init`; without them all requests go straight to the
// servers.
void registerGlobalServices(IAppCore& core);

}  // namespace vyr::mobile
