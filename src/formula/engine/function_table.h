// The functions and operators of the language: their names, their arguments, and the body that computes them.
//
// Every family of functions has a table of its own, and functions/families.h lists the tables. A new function is a
// body and a line:
//
//   void absoluteValue(CCalcContext&, Block& out, Arguments in) {
//     const Series x = in[0];
//     const Line result = out.line();
//     for (size_t bar = 0; bar < x.size(); ++bar)
//       if (isValid(x[bar])) result[bar] = std::abs(x[bar]);
//   }
//   {.name = "ABS", .number = 1170, .shape = Shape::one, .caption = "绝对值", .body = absoluteValue},
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <unordered_map>

#include "formula/engine/block.h"

class CCalcContext;

namespace formula {

// The arguments of a call in the order of the formula. Nobody may change them: they can be variables.
class Arguments {
 public:
  explicit Arguments(std::span<const Block* const> blocks) : blocks_(blocks) {}

  std::size_t size() const { return blocks_.size(); }
  Series operator[](std::size_t number) const { return blocks_[number]->line(); }
  // The same number at every bar.
  bool isNumber(std::size_t number) const { return blocks_[number]->isNumber; }
  const Block& block(std::size_t number) const { return *blocks_[number]; }

 private:
  std::span<const Block* const> blocks_;
};

// Computes all bars. `out` comes with the invalid number at every bar of every line: a body writes what it has. Only
// operators (`Shape::operation` and on) get it as it was left, and write every bar.
// Wanting to end the formula it says so in the context (`bAbort`, `bSkipRest`).
using FunctionBody = void (*)(CCalcContext& context, Block& out, Arguments in);

// How many arguments a function takes and what it gives.
enum class Shape : std::uint8_t {
  none = 3,
  one,
  two,
  three,
  four,
  five,
  six,        // plain functions by number of arguments
  skip = 10,  // `TESTSKIP`
  drawKLine = 12,
  stickLine,
  drawIcon,
  drawText,
  drawTextFixed,
  drawBand,
  drawBitmap,
  drawBackground,
  drawRectangle,
  drawNumber,
  drawNumberFixed,
  buy,
  sell,
  sellShort,
  buyShort,
  buyShortBuy,
  sellSellShort,
  closeAllLong,
  closeAllShort,  // trading signals
  drawSlantedLine,
  drawDividedBackground,
  partLine,
  operation = 100,   // an operator
  drawingOperation,  // an operator that gives the drawing when one operand is a drawing: the left one first
};

struct ShapeFacts {
  int arguments;
  int kind;   // of the block (`Block::kind`)
  int lines;  // that the body fills
};
ShapeFacts factsOf(Shape shape);

struct Function {
  std::string_view name;  // upper case
  std::string_view alias = {};
  int number = 0;  // where functions have known numbers
  Shape shape = Shape::none;
  std::string_view caption = {};  // Chinese, UTF-8
  FunctionBody body = nullptr;
  int periodMode = 0;  // how `#` makes one value of a longer period's (functions/frame/period_conversion.h)
  // Calls with equal arguments are computed once, except where each does something or gives another result.
  bool eachCallCounts = false;
  // A drawing as an argument is the result, as of the operators of `Shape::drawingOperation`.
  bool passesDrawings = false;
  // The arguments that may be texts, a bit for each from the lowest on. Elsewhere a text would count as its number in
  // the list of texts, which is another one after every start.
  std::uint8_t texts = 0;
};
constexpr Function takingTexts(std::uint8_t arguments, Function function) {
  function.texts = arguments;
  return function;
}

using FunctionFamily = std::span<const Function>;

class FunctionTable {
 public:
  explicit FunctionTable(std::span<const FunctionFamily> families);

  // By name or alias; letters in any case. Null when there is none.
  const Function* find(std::string_view name) const;

 private:
  std::unordered_map<std::string_view, const Function*> byName_;
};

// The table of the whole language.
const FunctionTable& functionTable();

}  // namespace formula
