// The calls by subject.
#pragma once

#include "market/services/call_table.h"
#include "market/services/records.h"

namespace market {

// --- identity_calls.cpp ---
CallRecord::Answer checkUser(CallContext& context, const CallRecord& request);
CallRecord::Answer applyToken(CallContext& context, const CallRecord& request);
// The login of a trading customer, under any prefix.
CallRecord::Answer tradeLogin(CallContext& context, const CallRecord& request);
// {'AID':'10001','PSWD':'...'} as text; the answer isn't a record.
std::string checkAccount(CallContext& context, std::string_view body);

// --- watchlists.cpp ---
template <Shelf shelf>
CallRecord::Answer listVersions(CallContext& context, const CallRecord& request);
template <Shelf shelf>
CallRecord::Answer downloadList(CallContext& context, const CallRecord& request);
template <Shelf shelf>
CallRecord::Answer uploadList(CallContext& context, const CallRecord& request);
CallRecord::Answer deleteList(CallContext& context, const CallRecord& request);

// --- cloud_items.cpp ---
CallRecord::Answer storeItem(CallContext& context, const CallRecord& request);
CallRecord::Answer queryItems(CallContext& context, const CallRecord& request);
CallRecord::Answer deleteItem(CallContext& context, const CallRecord& request);
// Applies what a device added, removed and reordered, and answers the whole.
CallRecord::Answer exchangeChanges(CallContext& context, const CallRecord& request);
// To the user's other connections.
void tellChange(CallContext& context, int type, const std::string& title, const std::string& id,
                bool isDeleted = false);

// --- subscriptions.cpp ---
CallRecord::Answer subscribe(CallContext& context, CallRecord& request);

}  // namespace market
