// The fields that every trading request begins with: who asks, for which accounts, with which client.
//
//   120 account   134 password   123 shareholder code   125 its category   121 funds account
//   1292 (or 1235) "ulmex": stands for the terminal information   110 order method   361 what the client can do
#pragma once

#include "bridge/records/request_field.h"
#include "trading/trading_session.h"

// A field that is set again keeps its place.
void setRequestField(RequestFields& fields, const RequestField& field);
// Overwrites the values once they are sent: some are passwords.
void wipeRequestFields(RequestFields& fields);

// --- 123, 125 and 121; where the session has no fitting shareholder account, what was asked for is sent ---

RequestFields firstShareholderFields(const VyrTC50ClientInfo& session, HostType side);
RequestFields shareholderFields(const VyrTC50ClientInfo& session, HostType side, const QString& code, int category);
// With `prefersBeijing` an account of the Beijing exchange goes before one of the category.
RequestFields categoryFields(const VyrTC50ClientInfo& session, HostType side, int category, bool prefersBeijing);

// All of them around `accounts`. The password's value is null: whoever sends puts it in.
RequestFields commonFields(const VyrTC50ClientInfo& session, const RequestFields& accounts, const QString& brokerCode,
                           int machineFlag);
