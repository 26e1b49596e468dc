// The formulas and their parameters on disk: JSON in UTF-8.
//
//   index.dat, PriGS.dat   {"version": 1, "formulas": [FORMULA, ...]}
//   PriCS.dat              {"version": 1, "values": {"MACD": {"4": [12, 26, 9], ...}, ...}}
//
//   FORMULA  the members of the record by their names; 0 and empty texts are left out
//            "aPara": [["N", 1, 100, 1, 14], ...]            name, minimum, maximum, step, default
//            "lpszDefTxt": "A:C;" or ["A:C;", "B:O;"]        a text, or its lines
//            "sealed": "..."                                 in its place where a password protects the source
//
// Values in use are kept by the code of the period, and only where they differ from the defaults.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "formula/engine/storage/formula_record.h"

namespace formula {

struct FormulaList {
  std::vector<tag_INDEXINFO> formulas;
  bool isComplete = true;  // no formula had to be left out
};

// Nothing for a text that is no list of formulas or one of a later version. Single formulas that are damaged are left
// out and logged.
std::optional<FormulaList> readFormulas(std::string_view json);
std::string writeFormulas(std::span<const tag_INDEXINFO* const> formulas);

// Puts the stored values into the formulas; unknown names and periods are passed over.
void readParameterValues(std::string_view json, std::span<tag_INDEXINFO* const> formulas);
std::string writeParameterValues(std::span<const tag_INDEXINFO* const> formulas);

// Cuts each text to the length of its member, and replaces what would not come back from a file: bytes that are no
// character by question marks, numbers that are none by 0.
void makeStorable(tag_INDEXINFO& record);

// The files of one engine. Without folders nothing is read or written.
class FormulaFiles {
 public:
  void setFolders(const std::string& homeFolder, const std::string& userFolder);

  std::optional<FormulaList> loadBuiltIn() const;
  std::optional<FormulaList> loadUserFormulas();
  // The same at the start, when nobody has the formulas in memory: a damaged file is kept as "PriGS.dat.bad", and the
  // version before it takes its place.
  std::optional<FormulaList> loadOrRecoverUserFormulas();
  bool hasFoundDamage() const { return hasFoundDamage_; }
  // The version before stays as "PriGS.dat.bak". A file that isn't the one last read or written, such as somebody
  // else's, is kept as "PriGS.dat.bad" too, which the next save leaves alone.
  bool saveUserFormulas(std::span<const tag_INDEXINFO* const> formulas);

  void loadParameterValues(std::span<tag_INDEXINFO* const> formulas);
  void saveParameterValues(std::span<const tag_INDEXINFO* const> formulas);

 private:
  std::string builtInPath_, userPath_, valuesPath_;
  std::string knownDigest_;  // of the user's file as it was last read or written
  std::string knownValues_;
  bool hasFoundDamage_ = false;
};

}  // namespace formula
