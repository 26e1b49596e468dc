// Results that are the same at every bar, and texts in formulas: a series carries the text's number in the engine's
// list (engine/text_list.h).
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>

#include "formula/engine/calculation_context.h"
#include "formula/engine/function_table.h"
#include "formula/engine/storage/formula_store.h"
#include "formula/functions/frame/series.h"

namespace formula {

// At most 250 bytes; nothing when the number names no text.
inline std::optional<std::string> textOfNumber(const CCalcContext& context, float number) {
  char buffer[251];
  if (!context.engine.GetFormulaListName(buffer, truncated(number))) return std::nullopt;
  return buffer;
}

// The invalid number when the list refuses the text.
inline float numberOfText(CCalcContext& context, std::string_view text) {
  const int number = context.engine.texts().AddGlobalFormulaName(text);
  return number < 0 ? kInvalid : float(number);
}

// One value at every bar.
inline void writeEverywhere(Block& out, double value) { std::ranges::fill(out.line(), validOrNothing(float(value))); }

// The body of a function without arguments that is one number.
template <double (*value)(const CCalcContext&)>
void everywhere(CCalcContext& context, Block& out, Arguments) {
  writeEverywhere(out, value(context));
}

// An empty text counts as no value.
inline void writeTextIfAny(CCalcContext& context, Block& out, std::string_view text) {
  if (!text.empty()) writeEverywhere(out, numberOfText(context, text));
}

}  // namespace formula
