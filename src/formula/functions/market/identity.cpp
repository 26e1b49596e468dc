// What a security is called and where it belongs: code, name, industry, region, blocks and their indexes.
#include "formula/functions/families.h"
#include "formula/functions/frame/block_questions.h"
#include "formula/functions/frame/formula_texts.h"
#include "formula/functions/market/index_series.h"
#include "foundation/text/gbk_steps.h"

namespace formula {
namespace {

// --- blocks ---

void isInBlock(CCalcContext& context, Block& out, Arguments in) {
  // Text arguments reach a function as numbers; textOfNumber gives the text back. Only the last
  // value of the argument counts, so one name holds for all bars.
  const auto name = textOfNumber(context, lastValue(in[0]));
  // With no text the output stays unwritten, which differs from the 0 of a security outside the
  // block.
  if (!name) return;
  const BlockAnswer answer = askAboutBlocks(context, BlockQuestion::isMember, BlockFamily::any, *name);
  // The answer's fields lie one behind the other: this byte at 0, the two-byte count at 1, the
  // names from 3.
  writeEverywhere(out, answer.number<std::uint8_t>(0));
}

// The family is a template parameter so that each instance fits the function table without an
// argument of its own.
template <BlockFamily family>
void QueryBlockCount(CCalcContext& context, Block& out, Arguments) {
  writeEverywhere(out, askAboutBlocks(context, BlockQuestion::count, family).number<std::int16_t>(1));
}

template <BlockFamily family>
void QueryBlockNames(CCalcContext& context, Block& out, Arguments) {
  std::string names(askAboutBlocks(context, BlockQuestion::names, family).text(3, 1010));
  // The second byte of a GBK character can equal '|', so a plain bytewise replacement could damage
  // names. The search goes by whole characters and resumes at the blank just written, which is a
  // character of its own.
  for (std::size_t at = 0; (at = foundation::findGbk(names, '|', at)) != foundation::kNotFound;) names[at] = ' ';
  writeTextIfAny(context, out, names);
}

template <BlockFamily family>
void blockIndexCode(CCalcContext& context, Block& out, Arguments in) {
  const std::vector<BlockMember> indexes = blockIndexes(context, family);
  // Counted from 1: with three indexes, 3 reads element 2, while 0, negative numbers and 4 write
  // nothing. std::ssize keeps the comparison signed.
  if (const int n = lastWhole(in[0]); n >= 1 && n <= std::ssize(indexes))
    writeTextIfAny(context, out, indexes[std::size_t(n - 1)].code);
}

// --- code and name ---

std::string nameIn(const ProfileRecord& profile) { return std::string(profile.text(8, 20)); }

void codeBeginsWith(CCalcContext& context, Block& out, Arguments in) {
  const auto start = textOfNumber(context, lastValue(in[0]));
  // A missing text writes 0 here instead of leaving the output alone. The check of `start` must
  // come first, as it guards the dereference.
  writeEverywhere(out, start && context.szCode.view().starts_with(*start));
}

void nameBeginsWith(CCalcContext& context, Block& out, Arguments in) {
  // Leaves the output unwritten, so that "not known" isn't mistaken for "doesn't match".
  if (!hasHostData(context)) return;
  const auto start = textOfNumber(context, lastValue(in[0]));
  writeEverywhere(out, start && nameIn(fetchRecord<ProfileRecord>(context)).starts_with(*start));
}

void nameIncludes(CCalcContext& context, Block& out, Arguments in) {
  if (!hasHostData(context)) return;
  const auto part = textOfNumber(context, lastValue(in[0]));
  // This name comes from the finance data and is at most 8 bytes long, four Chinese characters, so
  // a longer part is never found. The GBK search keeps a match from starting in the middle of a
  // character.
  writeEverywhere(out, part && foundation::findGbk(context.finance.text(0, 8), *part) != foundation::kNotFound);
}

void ownCode(CCalcContext& context, Block& out, Arguments) {
  writeEverywhere(out, numberOfText(context, context.szCode));
}

void ownName(CCalcContext& context, Block& out, Arguments) {
  writeTextIfAny(context, out, nameIn(fetchRecord<ProfileRecord>(context)));
}

void nameOfCode(CCalcContext& context, Block& out, Arguments in) {
  const auto code = textOfNumber(context, lastValue(in[1]));
  // The first argument is the market and the second the code, but the key takes the code first.
  if (code) writeTextIfAny(context, out, nameIn(fetchRecordOf<ProfileRecord>(context, {*code, lastWhole(in[0])})));
}

// Offset and width are in bytes within the record. They are template parameters, so a further text
// field needs only a table entry.
template <typename Record, std::size_t offset, std::size_t width>
void textField(CCalcContext& context, Block& out, Arguments) {
  writeTextIfAny(context, out, fetchRecord<Record>(context).text(offset, width));
}

// --- industry and main index ---

void industryName(CCalcContext& context, Block& out, Arguments) {
  const auto profile = fetchRecord<ProfileRecord>(context);
  // The same byte 173 makes industryIndexCode choose 881 over 880, so the name and the index code
  // speak of the same industry.
  writeTextIfAny(context, out, profile.i8(173) ? profile.text(112, 31) : profile.text(81, 22));
}

void fineIndustryName(CCalcContext& context, Block& out, Arguments) {
  const auto extras = fetchRecord<ExtrasRecord>(context);
  // Two fields of 21 bytes follow the flag at 357: one from 358 to 378, the other from 379. A set
  // flag picks the second.
  writeTextIfAny(context, out, extras.text(extras.i8(357) ? 379 : 358, 21));
}

void codeOfIndustryIndex(CCalcContext& context, Block& out, Arguments) {
  const auto profile = fetchRecord<ProfileRecord>(context);
  // This number becomes the digits of the code: 5 gives 880005, or 881005 when byte 173 is set.
  // Without the check, 0 would give the code 880000.
  if (profile.i32(151) <= 0) return;
  writeTextIfAny(
      context, out,
      isBlockIndex(context) ? std::string(context.szCode.view()) : industryIndexCode(profile, context.nSetCode));
}

// Of the industry's index; an index without an industry gives its own.
template <typename Record, std::size_t offset>
void industryRatio(CCalcContext& context, Block& out, Arguments) {
  // The industry always comes from the profile, even where the ratio is read from another kind of
  // record.
  const auto profile = fetchRecord<ProfileRecord>(context);
  if (profile.i32(151) > 0) {
    // The fixed setcode 1 selects the 880 and 881 formats and is also the market the record is
    // fetched from, so the two must stay in step.
    const std::string code = isBlockIndex(context) ? std::string(context.szCode.view()) : industryIndexCode(profile, 1);
    writeEverywhere(out, fetchRecordOf<Record>(context, {code, 1}).f32(offset));
  } else if (profile.i8(33)) {
    // When byte 33 is zero too, nothing is written.
    writeEverywhere(out, fetchRecord<Record>(context).f32(offset));
  }
}

void codeOfMainIndex(CCalcContext& context, Block& out, Arguments) {
  writeTextIfAny(context, out, mainIndexCode(context));
}

void nameOfMainIndex(CCalcContext& context, Block& out, Arguments) {
  // These are all the codes mainIndexCode can return. A new one there needs a name here, or
  // DPZSNAME writes nothing for it.
  constexpr std::pair<std::string_view, std::string_view> names[] = {{"399006", "创业板指"},
                                                                     {"000688", "科创50"},
                                                                     {"399001", "深圳成指"},
                                                                     {"HSI", "恒生指数"},
                                                                     {"999999", "上证指数"}};
  for (const auto& [code, name] : names)
    if (code == mainIndexCode(context)) writeTextIfAny(context, out, TClibStr::FromUTF8(name));
}

// The bits of takingTexts mark the arguments that are texts: 0b1 the first, 0b10 the second. They
// must agree with the arguments the function passes to textOfNumber, and the shape with how many
// it reads.
constexpr Function identityFunctions[] = {
    takingTexts(0b1, {"INBLOCK", "", 0, Shape::one, "属于某板块", isInBlock}),
    takingTexts(0b1, {"NAMELIKE", "", 0, Shape::one, "模糊匹配品种名称", nameBeginsWith}),
    takingTexts(0b1, {"CODELIKE", "", 0, Shape::one, "模糊匹配品种代码", codeBeginsWith}),
    takingTexts(0b1, {"NAMEINCLUDE", "", 0, Shape::one, "品种名称中包含", nameIncludes}),
    {"GNBLOCKNUM", "", 0, Shape::none, "所属概念板块(个数)", QueryBlockCount<BlockFamily::concepts>},
    {"ZDBLOCKNUM", "", 0, Shape::none, "所属自定义板块(个数)", QueryBlockCount<BlockFamily::custom>},
    {"ZHBLOCKNUM", "", 0, Shape::none, "所属组合板块(个数)", QueryBlockCount<BlockFamily::combination>},
    {"FGBLOCKNUM", "", 0, Shape::none, "所属风格板块(个数)", QueryBlockCount<BlockFamily::style>},
    {"ZSBLOCKNUM", "", 0, Shape::none, "所属指数板块(个数)", QueryBlockCount<BlockFamily::index>},
    {"HYSYL", "", 0, Shape::none, "指数市盈率或个股所属行业的市盈率", industryRatio<ProfileRecord, 60>},
    {"HYSJL", "", 0, Shape::none, "指数市净率或个股所属行业的市净率", industryRatio<ExtendedQuoteRecord, 380>},
    {"CODE", "", 0, Shape::none, "品种代码", ownCode},
    {"STKNAME", "", 0, Shape::none, "品种名称", ownName},
    {"HYBLOCK", "", 0, Shape::none, "所属行业(字串)", industryName},
    {"MOREHYBLOCK", "", 0, Shape::none, "所属细分行业(字串)", fineIndustryName},
    {"DYBLOCK", "", 0, Shape::none, "所属地域(字串)", textField<ProfileRecord, 155, 18>},
    {"MAINBUSINESS", "", 0, Shape::none, "主营构成(字串)", textField<ExtrasRecord, 0, 51>},
    {"GNBLOCK", "", 0, Shape::none, "所属概念板块(字串)", QueryBlockNames<BlockFamily::concepts>},
    {"ZDBLOCK", "", 0, Shape::none, "所属自定义板块(字串)", QueryBlockNames<BlockFamily::custom>},
    {"ZHBLOCK", "", 0, Shape::none, "所属组合板块(字串)", QueryBlockNames<BlockFamily::combination>},
    {"FGBLOCK", "", 0, Shape::none, "所属风格板块(字串)", QueryBlockNames<BlockFamily::style>},
    {"ZSBLOCK", "", 0, Shape::none, "所属指数板块(字串)", QueryBlockNames<BlockFamily::index>},
    {"HYZSCODE", "", 0, Shape::none, "所属行业的板块指数代码", codeOfIndustryIndex},
    {"GNBKZSCODE", "", 0, Shape::one, "所属概念板块的指数代码", blockIndexCode<BlockFamily::concepts>},
    {"FGBKZSCODE", "", 0, Shape::one, "所属风格板块的指数代码", blockIndexCode<BlockFamily::style>},
    takingTexts(0b10, {"GETNAMEOFCODE", "", 0, Shape::two, "根据品种代码得到品种名称", nameOfCode}),
    {"DPZSCODE", "", 0, Shape::none, "所属的大盘指数的代码", codeOfMainIndex},
    {"DPZSNAME", "", 0, Shape::none, "所属的大盘指数的名称", nameOfMainIndex},
    {"UNDERCODE", "", 0, Shape::none, "对应标的的代码", textField<ProfileRecord, 178, 22>},
};

}  // namespace

FunctionFamily identity() { return identityFunctions; }

}  // namespace formula
