// Registers the trading screens, and the ids by which frame items ask for them.
#pragma once

class PageRegistry;

void VyrMacTradePluginPlus_Init(PageRegistry& pages);
