// Formulas whose source opens only with a password.
//
// Such a record keeps no password but a check text of 20 bytes: 01, 4 random letters or digits, and the first 15
// characters of the base64 text of PBKDF2-HMAC-SHA256 (password, the letters, 10000 rounds).
//
// A formula has to run without its password, so its source can only be kept from a glance at the file: it stands there
// as the base64 text of the source, filled up with zero bytes to whole blocks of 8 and enciphered under the check text.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "formula/engine/storage/formula_record.h"

namespace formula {

// Puts the check text in place of a clear password and hides the source.
void protectSource(tag_INDEXINFO& record);

std::string sealSource(std::string_view source, std::string_view checkText);
std::string openSource(std::string_view sealed, std::string_view checkText);

// The source whether it is hidden or not.
inline const TClibStr& sourceOf(const tag_INDEXINFO& record) {
  return record.lpszDefTxt.IsEmpty() ? record.sealedSource : record.lpszDefTxt;
}

}  // namespace formula

// Hide and show the source of a record with a password; others stay as they are.
void EncryptFormulaSource(tag_INDEXINFO& record);
void DecryptFormulaSource(tag_INDEXINFO& record);

bool CheckFormulaPassword(const tag_INDEXINFO& record, std::string_view entered);
