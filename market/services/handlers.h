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

// --- subscriptions.cpp ---
CallRecord::Answer subscribe(CallContext& context, CallRecord& request);

}  // namespace market
