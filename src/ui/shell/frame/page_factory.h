// Makes the page of a frame item. Its class follows from the first rule that fits:
//
//   Template="Dylib"     the plug-in's class for the item's ID (plugin_loader.h)
//   Template="Custom"    the class that is registered under the item's ID (page_registry.h)
//   Type="HQMG" …        lists, charts, panels, web pages
//   Template="Tab" …     the containers
#pragma once

#include <memory>

#include "ui/shell/page/page.h"

// Null when the item names no class that the program has. Only the first two rules pass `param` on.
std::unique_ptr<Page> CreateViewController(const VyrItemInfo& item, const QVariantMap& param = {});

// For a place that must not stay blank: without a class it gives a page that says so.
std::unique_ptr<Page> createPageOrNotice(const VyrItemInfo& item);

// Whether an item gets a button or a segment. It doesn't when it names a class that this program was built without, or
// when it is a row of segments and none of them is offered. An item that names nothing known is a fault of the
// configuration: it is offered, and its page says so.
bool isOffered(const VyrItemInfo& item);

// Whether containers hand a page of the factory a new security directly instead of delivering the message.
bool IsVyrMacGGViewController(const Page& page);
