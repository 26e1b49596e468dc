// Kinds of shareholder accounts, and the forms of codes that belong to accounts abroad.
#pragma once

#include <string_view>

namespace securities {

// The market an account serves: 0, 1, 2, 44; -2 for Hong Kong connect, -1 for others.
int marketOfAccount(int accountKind);

bool isEquitiesExchangeAccount(int accountKind);  // an account for the NEEQ
bool isBeijingAccount(int accountKind);           // includes the accounts that serve both Beijing and the NEEQ
bool isOnlyBeijingAccount(int accountKind);       // excludes those that serve both

bool isHongKongCode(std::string_view code);      // five digits
bool isUnitedStatesCode(std::string_view code);  // letters and some signs
// The same for one edition: letters only, and only with an account "6USA".
bool isUnitedStatesCode(std::string_view code, std::string_view accountKind);
// Letters, digits and spaces, with an account "6SG" or none.
bool isSingaporeCode(std::string_view code, std::string_view accountKind);

// Whether a broker's tickets treat STAR shares in their own way.
bool hasStarTickets(std::string_view broker, bool otherwise);

}  // namespace securities
