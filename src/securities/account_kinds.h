// Kinds of shareholder accounts, and the forms of codes that belong to accounts abroad.
#pragma once

#include <string_view>

namespace securities {

// The market an account serves (`GetSetCodeFromZhlb:`): 0, 1, 2, 44; -2 for Hong Kong connect, -1 for others.
int marketOfAccount(int accountKind);

bool isEquitiesExchangeAccount(int accountKind);  // `IsXsbZhlb:`
bool isBeijingAccount(int accountKind);           // `IsbjsZhlb:`, with the accounts that serve both
bool isOnlyBeijingAccount(int accountKind);       // `IsbjsZhlb2:`

bool isHongKongCode(std::string_view code);      // `IsGgGPcode:`, five digits
bool isUnitedStatesCode(std::string_view code);  // `IsMGGPcode:`, letters and some signs
// The same for one edition: letters only, and only with an account "6USA" (`IsMGGPcode_VUPA:zhlb:`).
bool isUnitedStatesCode(std::string_view code, std::string_view accountKind);
// Letters, digits and spaces, with an account "6SG" or none (`IsSGGPcode:zhlb:`).
bool isSingaporeCode(std::string_view code, std::string_view accountKind);

// Whether a broker's tickets treat STAR shares in their own way (`IsPcKcbMode:`).
bool hasStarTickets(std::string_view broker, bool otherwise);

}  // namespace securities
