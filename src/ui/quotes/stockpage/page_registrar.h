// Registers the pages of charts, lists and panels, and the keys by which frame items ask for them.
#pragma once

class PageRegistry;

void VyrMacGG_Init(PageRegistry& pages);
