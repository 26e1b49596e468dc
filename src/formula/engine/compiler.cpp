#include "formula/engine/compiler.h"

#include <algorithm>
#include <string>
#include <unordered_map>
#include <utility>

#include "formula/engine/line_attributes.h"
#include "formula/engine/storage/source_protection.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"

namespace formula {
namespace {

constexpr std::size_t kLongestSource = 1 << 20, kMostInstructions = 5000, kLongestText = 250, kLongestSecurity = 49;
constexpr int kDeepest = 100;
constexpr int kStrongestOperator = 5;

struct Operator {
  std::string_view sign;
  int strength;  // the stronger binds first
};
constexpr Operator binaryOperators[] = {{"OR", 1}, {"||", 1}, {"AND", 2}, {"&&", 2}, {"=", 3},  {"==", 3},
                                        {"<>", 3}, {"!=", 3}, {"<", 3},   {">", 3},  {"<=", 3}, {">=", 3},
                                        {"+", 4},  {"-", 4},  {"*", 5},   {"/", 5}};

int strengthOf(const Word& word) {
  if (word.kind != Word::Kind::sign) return 0;
  const auto found =
      std::ranges::find_if(binaryOperators, [&](const Operator& each) { return sameLetters(each.sign, word.text); });
  return found == std::end(binaryOperators) ? 0 : found->strength;
}

std::size_t hashOf(const Instruction& instruction) {
  std::size_t hash = std::size_t(instruction.kind) ^ std::hash<float>()(instruction.number) ^
                     std::hash<const void*>()(instruction.function);
  for (const int operand : instruction.operands) hash = hash * 31 + std::size_t(operand);
  return hash;
}

// Recursive descent, one function for each form of the language. The first fault ends it: from then on every word is
// the end, so that all functions return.
class Compiler {
 public:
  Compiler(const tag_INDEXINFO& record, const CompilerSurroundings& surroundings)
      : record_(record), surroundings_(surroundings), source_(sourceOf(record)), reader_(source_) {}

  Compiled run();

 private:
  // Words.
  void advance();
  bool take(std::string_view sign);
  void fail(Fault fault, const Word& at, std::string_view word, int number = 0);
  void fail(Fault fault, const Word& at) { fail(fault, at, at.text); }
  bool failed() const { return error_.code != 0; }
  std::string_view failingStatement() const;
  bool beginsLine() const;

  // Statements.
  void statement();
  tag_LineInfo attributes(std::string_view name);
  void addLine(int value, tag_LineInfo line, const Word& at);
  bool isSilent(int value) const;

  // Expressions; each gives the number of its instruction.
  int expression(int strength = 1);
  void refuseText(int value, const Word& at);
  int signedOperand();
  int operandOfPeriod();
  int operand();
  int parentheses();
  int text();
  int bareName(const Word& at, std::string_view name);
  int functionWithoutArguments(const Word& at, std::string_view name);
  int call();
  int function(const Word& at, std::string_view name, std::vector<int> operands);
  int lineOfFormula(const Word& at, std::string_view formula, std::string_view line);
  int quotedReference();

  // After 000014$ stands a function, computed from the bars of that security.
  void enterSecurity(const Word& at, std::string_view security);
  int leaveSecurity(int value);
  int operandOfSecurity();

  const Function* findFunction(std::string_view name) const;
  const PlugInSlot::NamedFunction* findPlugIn(std::string_view name) const;
  int takePeriod();

  int emit(Instruction instruction);
  int emitNumber(float number) { return emit({.kind = Instruction::Kind::number, .number = number}); }
  int emitFunction(std::string_view name, std::vector<int> operands) {
    return emit(
        {.kind = Instruction::Kind::function, .function = functionTable().find(name), .operands = std::move(operands)});
  }
  void findLastReaders();

  const tag_INDEXINFO& record_;
  const CompilerSurroundings& surroundings_;
  std::string_view source_;
  WordReader reader_;
  Word word_, next_;
  std::size_t endOfLast_ = 0;  // where the word before `word_` ends

  Program program_;
  std::vector<tag_LineInfo> lines_;
  SuperAnaly error_;
  std::unordered_map<std::string, int> variables_;   // by their names in upper case
  std::unordered_multimap<std::size_t, int> known_;  // instructions by hash
  std::size_t statement_ = 0;
  int depth_ = 0;
  int lastSkip_ = -1;
  bool otherSecurity_ = false;
  std::optional<int> quotedPeriod_;  // of the quoted reference that is being read
};

// --- words ---

void Compiler::advance() {
  // A wrong word after a semicolon opens a statement of its own.
  if (word_.isSign(";") && next_.fault != Fault::none) statement_ = next_.start;
  endOfLast_ = word_.start + word_.length;
  word_ = next_;
  next_ = failed() ? Word{} : reader_.next();
  if (word_.fault != Fault::none) fail(word_.fault, word_);
}

bool Compiler::take(std::string_view sign) {
  if (!word_.isSign(sign)) return false;
  advance();
  return true;
}

void Compiler::fail(Fault fault, const Word& at, std::string_view word, int number) {
  if (failed()) return;
  constexpr std::size_t largest = 32767;
  error_.code = int(fault);
  error_.start = std::int16_t(std::min(at.start, largest));
  error_.length = std::int16_t(std::min(at.length, largest));
  error_.detail = describeFault(fault, word, number);
  error_.statement = TClibStr(failingStatement());
  word_ = next_ = {};
}

std::string_view Compiler::failingStatement() const {
  const std::string_view rest = source_.substr(statement_);
  WordReader reader(rest);
  std::size_t end = rest.size();
  for (Word word = reader.next(); word.kind != Word::Kind::end || word.fault != Fault::none; word = reader.next())
    if (word.isSign(";") || word.fault == Fault::openComment) {
      end = rest.find(';', word.start);
      break;
    }
  constexpr std::string_view blanks = " \t\r\n";
  return foundation::trimRightGbk(foundation::trimLeft(rest.substr(0, end), blanks), blanks);
}

bool Compiler::beginsLine() const {
  return source_.substr(endOfLast_, word_.start - endOfLast_).find('\n') != std::string_view::npos;
}

// --- statements ---

Compiled Compiler::run() {
  if (foundation::trimLeft(source_, " \t\r\n").empty()) fail(Fault::noSource, {});
  if (source_.size() > kLongestSource) fail(Fault::tooLong, {});
  if (record_.aPara.size() > tag_INDEXINFO::kMostParameters) fail(Fault::tooManyParameters, {});
  advance();
  advance();
  while (word_.kind != Word::Kind::end) statement();
  statement_ = source_.size();
  if (lines_.empty()) fail(Fault::noLine, {});
  error_.formula = record_.acCode;
  if (failed()) return {.error = std::move(error_)};
  findLastReaders();
  return {std::make_shared<const Program>(std::move(program_)), std::move(lines_), std::move(error_)};
}

void Compiler::statement() {
  if (take(";")) return;
  const Word first = word_;
  statement_ = first.start;
  const bool isVariable = next_.isSign(":="),
             isNamed = word_.kind == Word::Kind::name && (isVariable || next_.isSign(":"));
  if (isNamed) {
    advance();
    advance();
  }
  const int value = expression();
  tag_LineInfo line = attributes(isNamed ? first.text : std::string_view());
  if (word_.kind != Word::Kind::end && !take(";")) fail(beginsLine() ? Fault::noSemicolon : Fault::surplus, word_);
  if (failed()) return;
  if (isNamed) variables_[upperCase(first.text)] = value;
  if (isNamed ? !isVariable : !isSilent(value)) addLine(value, std::move(line), first);
}

tag_LineInfo Compiler::attributes(std::string_view name) {
  tag_LineInfo line{.acLineName = lineName(name)};
  while (take(",")) {
    if (word_.kind != Word::Kind::name || !applyAttribute(line, word_.text)) fail(Fault::unknownAttribute, word_);
    advance();
  }
  return line;
}

void Compiler::addLine(int value, tag_LineInfo line, const Word& at) {
  if (lines_.size() == tag_INDEXINFO::kMostLines) return fail(Fault::tooManyLines, at);
  // Each line has an instruction of its own: a run that ends early has no lines from then on, and signals are
  // filtered line by line.
  if (value <= lastSkip_ || std::ranges::count(program_.lines, value))
    value = emit({.kind = Instruction::Kind::store, .operands = {value}});
  program_.lines.push_back(value);
  lines_.push_back(std::move(line));
}

// Calls that only say something about the formula.
bool Compiler::isSilent(int value) const {
  const Function* function = program_.instructions[std::size_t(value)].function;
  return function && (function->shape == Shape::skip || function->name == "AUTOFILTER");
}

// --- expressions ---

int Compiler::expression(int strength) {
  if (strength > kStrongestOperator) return signedOperand();
  const Word first = word_;
  int left = expression(strength + 1);
  while (strengthOf(word_) == strength) {
    const std::string_view sign = word_.text;
    advance();
    const Word second = word_;
    const int right = expression(strength + 1);
    if (functionTable().find(sign)->texts == 0) {
      refuseText(left, first);
      refuseText(right, second);
    }
    left = emitFunction(sign, {left, right});
  }
  return left;
}

void Compiler::refuseText(int value, const Word& at) {
  if (!failed() && program_.instructions[std::size_t(value)].kind == Instruction::Kind::text)
    fail(Fault::textForNumber, at);
}

int Compiler::signedOperand() {
  bool isNegative = false;
  for (; word_.isSign("-") || word_.isSign("+"); advance()) isNegative ^= word_.isSign("-");
  if (!isNegative) return operandOfPeriod();
  if (word_.kind == Word::Kind::number && !next_.isSign("$") && !next_.isSign("#")) {
    const int number = emitNumber(-word_.number);
    advance();
    return number;
  }
  const Word operand = word_;
  const int zero = emitNumber(0), value = operandOfPeriod();
  refuseText(value, operand);
  return emitFunction("-", {zero, value});
}

// Functions turn their own result into a longer period; whatever else stands before `#` is copied first, so that a
// variable stays as it is.
int Compiler::operandOfPeriod() {
  int value = operand();
  while (word_.isSign("#"))
    value = emit({.kind = Instruction::Kind::store, .period = std::uint8_t(takePeriod()), .operands = {value}});
  return value;
}

int Compiler::takePeriod() {
  advance();
  const auto code = periodOfKeyword(word_.text);
  if (!code || word_.kind != Word::Kind::name) fail(Fault::unknownPeriod, word_);
  advance();
  return code.value_or(period::none);
}

int Compiler::operand() {
  const Word first = word_;
  const bool isName = first.kind == Word::Kind::name;
  if ((isName || first.kind == Word::Kind::number) && next_.isSign("$")) {
    enterSecurity(first, first.text);
    advance();
    advance();
    return leaveSecurity(operandOfSecurity());
  }
  if (isName && next_.isSign("(")) return call();
  if (first.isSign("(")) return parentheses();
  if (first.kind == Word::Kind::text) return text();
  if (first.kind == Word::Kind::reference) return quotedReference();
  if (isName && next_.isSign(".")) {
    advance();
    advance();
    const Word line = word_;
    if (line.kind != Word::Kind::name && line.kind != Word::Kind::number) fail(Fault::noExpression, line);
    advance();
    return lineOfFormula({.start = first.start, .length = line.start + line.length - first.start}, first.text,
                         line.text);
  }
  advance();
  if (first.kind == Word::Kind::number) return emitNumber(first.number);
  if (isName) return bareName(first, first.text);
  fail(Fault::noExpression, first);
  return 0;
}

int Compiler::parentheses() {
  const Word opening = word_;
  if (++depth_ > kDeepest) fail(Fault::tooDeep, opening);
  advance();
  const int value = expression();
  if (!take(")")) fail(Fault::openParenthesis, opening);
  --depth_;
  return value;
}

// A text travels as its number in the engine's list.
int Compiler::text() {
  if (word_.text.size() > kLongestText) fail(Fault::surplus, word_, word_.text.substr(kLongestText));
  const int number = failed() ? 0 : surroundings_.texts.AddGlobalFormulaName(word_.text);
  advance();
  return emit({.kind = Instruction::Kind::text, .number = float(number)});
}

int Compiler::bareName(const Word& at, std::string_view name) {
  if (const auto variable = variables_.find(upperCase(name)); variable != variables_.end()) return variable->second;
  const auto parameter =
      std::ranges::find_if(record_.aPara, [&](const tag_ParaInfo& each) { return sameLetters(each.acParaName, name); });
  if (parameter != record_.aPara.end())
    return emit({.kind = Instruction::Kind::parameter, .parameter = std::uint8_t(parameter - record_.aPara.begin())});
  return functionWithoutArguments(at, name);
}

int Compiler::functionWithoutArguments(const Word& at, std::string_view name) {
  if (!findFunction(name) && !findPlugIn(name)) fail(Fault::unknownName, at, name);
  return function(at, name, {});
}

int Compiler::call() {
  const Word name = word_, opening = next_;
  if (!findFunction(name.text) && !findPlugIn(name.text)) fail(Fault::unknownFunction, name);
  if (++depth_ > kDeepest) fail(Fault::tooDeep, opening);
  advance();
  advance();
  std::vector<int> operands;
  const Function* known = findFunction(name.text);
  if (!take(")")) {
    do {
      const Word argument = word_;
      const std::size_t place = operands.size();
      operands.push_back(expression());
      if (known && (place >= 8 || !(known->texts >> place & 1))) refuseText(operands.back(), argument);
    } while (take(","));
    if (!take(")")) fail(Fault::openParenthesis, opening);
  }
  --depth_;
  return function(name, name.text, std::move(operands));
}

int Compiler::function(const Word& at, std::string_view name, std::vector<int> operands) {
  if (failed()) return 0;
  const Function* function = findFunction(name);
  const PlugInSlot::NamedFunction* plugIn = function ? nullptr : findPlugIn(name);
  if (plugIn) function = functionTable().find("USERFUNC" + std::to_string(plugIn->arguments));
  const int wanted = function ? factsOf(function->shape).arguments : 0;
  if (!function || std::size_t(wanted) != operands.size()) {
    fail(Fault::wrongArguments, at, name, wanted);
    return 0;
  }
  const int code = quotedPeriod_ ? *std::exchange(quotedPeriod_, {}) : word_.isSign("#") ? takePeriod() : period::none;
  if (function->name == "AUTOFILTER") program_.filtersSignals = true;
  const int value = emit({.kind = Instruction::Kind::function,
                          .period = std::uint8_t(code),
                          .function = function,
                          .operands = std::move(operands),
                          .text = plugIn ? TClibStr(name) : TClibStr()});
  if (function->shape == Shape::skip) lastSkip_ = value;
  return value;
}

// Signs, AND and OR stand in the same table and are no functions; nor are words without a body.
const Function* Compiler::findFunction(std::string_view name) const {
  const Function* function = functionTable().find(name);
  return function && function->body && function->shape < Shape::operation ? function : nullptr;
}

const PlugInSlot::NamedFunction* Compiler::findPlugIn(std::string_view name) const {
  for (const PlugInSlot& slot : surroundings_.plugIns)
    for (const PlugInSlot::NamedFunction& function : slot.named)
      if (sameLetters(function.name, name)) return &function;
  return nullptr;
}

int Compiler::lineOfFormula(const Word& at, std::string_view formula, std::string_view line) {
  if (failed()) return 0;
  if (otherSecurity_) {
    fail(Fault::formulaOfOtherSecurity, at);
    return 0;
  }
  if (const Fault fault = surroundings_.findLine(formula, line); fault != Fault::none) {
    const std::string both = std::string(formula) + "." + std::string(line);
    fail(fault, at, fault == Fault::unknownLine ? both : formula);
    return 0;
  }
  return emit({.kind = Instruction::Kind::formulaOutput, .text = TClibStr(formula), .line = TClibStr(line)});
}

// "BOLL-2.MID#WEEK": a reference whose names hold signs.
int Compiler::quotedReference() {
  const Word at = word_;
  std::string_view rest = at.text;
  advance();
  if (const std::size_t hash = foundation::findLastGbk(rest, '#'); hash != foundation::kNotFound) {
    quotedPeriod_ = periodOfKeyword(rest.substr(hash + 1));
    if (!quotedPeriod_) fail(Fault::unknownPeriod, at, rest.substr(hash + 1));
    rest = rest.substr(0, hash);
  }
  const std::size_t dollar = foundation::findGbk(rest, '$');
  const bool isOther = dollar != foundation::kNotFound && isWord(rest.substr(0, dollar));
  if (isOther) {
    enterSecurity(at, rest.substr(0, dollar));
    rest = rest.substr(dollar + 1);
  }
  const std::size_t point = foundation::findLastGbk(rest, '.');
  int value = point != foundation::kNotFound ? lineOfFormula(at, rest.substr(0, point), rest.substr(point + 1))
              : isOther                      ? functionWithoutArguments(at, rest)
                                             : bareName(at, rest);
  if (quotedPeriod_)  // no function has taken it
    value = emit({.kind = Instruction::Kind::store,
                  .period = std::uint8_t(*std::exchange(quotedPeriod_, {})),
                  .operands = {value}});
  return isOther ? leaveSecurity(value) : value;
}

// --- other securities ---

void Compiler::enterSecurity(const Word& at, std::string_view security) {
  if (otherSecurity_) fail(Fault::formulaOfOtherSecurity, at);
  if (security.size() > kLongestSecurity) fail(Fault::surplus, at, security.substr(kLongestSecurity));
  otherSecurity_ = true;
  emit({.kind = Instruction::Kind::security, .text = TClibStr(security)});
}

int Compiler::operandOfSecurity() {
  const Word first = word_;
  if (first.kind != Word::Kind::name) fail(Fault::noExpression, first);
  if (next_.isSign(".") || next_.isSign("$")) fail(Fault::formulaOfOtherSecurity, first);
  if (next_.isSign("(")) return call();
  advance();
  return functionWithoutArguments(first, first.text);
}

int Compiler::leaveSecurity(int value) {
  otherSecurity_ = false;
  return emitFunction("$", {value});
}

// --- the program ---

int Compiler::emit(Instruction instruction) {
  if (failed()) return 0;
  // Identical instructions with identical operands are computed once. Not after `$`: functions then read another
  // security's bars, which their operands don't show.
  const bool isRepeatable =
      !otherSecurity_ && instruction.kind != Instruction::Kind::store &&
      !(instruction.function && (instruction.function->eachCallCounts || instruction.function->name == "$"));
  const std::size_t hash = isRepeatable ? hashOf(instruction) : 0;
  if (isRepeatable)
    for (auto [at, end] = known_.equal_range(hash); at != end; ++at)
      if (program_.instructions[std::size_t(at->second)] == instruction) return at->second;
  if (program_.instructions.size() == kMostInstructions) {
    fail(Fault::tooLong, word_);
    return 0;
  }
  const int number = int(program_.instructions.size());
  if (isRepeatable) known_.emplace(hash, number);
  program_.instructions.push_back(std::move(instruction));
  return number;
}

void Compiler::findLastReaders() {
  auto& instructions = program_.instructions;
  for (int number = 0; number < int(instructions.size()); ++number) {
    instructions[std::size_t(number)].lastReader = number;
    for (const int operand : instructions[std::size_t(number)].operands)
      instructions[std::size_t(operand)].lastReader = number;
  }
  for (const int line : program_.lines) instructions[std::size_t(line)].lastReader = int(instructions.size());
}

struct FaultText {
  Fault fault;
  std::string_view text;
};
constexpr FaultText faultTexts[] = {
    {Fault::noSource, "公式没有源码"},
    {Fault::noLine, "公式没有输出线"},
    {Fault::unknownCharacter, "不能识别的字符: %s"},
    {Fault::wideSign, "标点符号须用半角: %s"},
    {Fault::openComment, "注释缺少右括号 }"},
    {Fault::openText, "字符串缺少结尾的单引号"},
    {Fault::openReference, "引用缺少结尾的双引号"},
    {Fault::wrongNumber, "数字不正确: %s"},
    {Fault::noExpression, "此处缺少表达式"},
    {Fault::openParenthesis, "缺少右括号 )"},
    {Fault::surplus, "多余的内容: %s"},
    {Fault::noSemicolon, "%s 的上一句缺少结尾的分号 ;"},
    {Fault::textForNumber, "此处应为数字,不能是字符串: %s"},
    {Fault::foreignComment, "注释请写在 { } 中"},
    {Fault::unknownName, "没有定义的名称: %s"},
    {Fault::unknownFunction, "没有这个函数: %s"},
    {Fault::wrongArguments, "函数%s需要%d个参数"},
    {Fault::unknownAttribute, "没有这种线型属性: %s"},
    {Fault::unknownPeriod, "没有这个周期: %s"},
    {Fault::unknownFormula, "没有这个指标: %s"},
    {Fault::unknownLine, "指标没有这个输出: %s"},
    {Fault::circle, "指标互相引用: %s"},
    {Fault::formulaOfOtherSecurity, "引用其它品种的指标请用CALCSTOCKINDEX"},
    {Fault::tooManyLines, "输出线超过100条"},
    {Fault::tooDeep, "括号嵌套过深"},
    {Fault::tooLong, "公式过长"},
    {Fault::tooManyParameters, "参数超过16个"},
    {Fault::noName, "公式名称不能为空"},
    {Fault::tooManyFormulas, "公式总数已达5000个"},
    {Fault::tooManyUserFormulas, "用户公式已达500个"},
    {Fault::notToBeAdded, "此公式不允许导入"},
    {Fault::sealedForGood, "公式已完全加密,没有源码,不能使用"},
};

}  // namespace

Compiled compileFormula(const tag_INDEXINFO& record, const CompilerSurroundings& surroundings) {
  return Compiler(record, surroundings).run();
}

TClibStr describeFault(Fault fault, std::string_view word, int number) {
  const auto found = std::ranges::find(faultTexts, fault, &FaultText::fault);
  if (found == std::end(faultTexts)) return {};
  constexpr std::size_t longestWord = 100;
  TClibStr text = clibUtf8ToMultiByte(found->text);
  text.Replace("%d", std::to_string(number).c_str());
  text.Replace("%s", TClibStr(foundation::leftGbk(word, longestWord)).c_str());
  return text;
}

TClibStr lineName(std::string_view name) { return TClibStr(foundation::leftGbk(name, 16)); }

}  // namespace formula
