/*
 * Keeps formulas and the values of their parameters in JSON files and brings back what it can from
 * damaged ones. Overloads of read and toJson convert single values, and visitMembers applies them
 * to a record, so that reading and writing share one list of names. FormulaFiles adds the paths
 * and the care for what is on disk: knownDigest_ stands for the user's file as last loaded in full
 * or saved, knownValues_ for the parameter values after loading. setFolders comes first; until
 * then saveUserFormulas fails and saveParameterValues does nothing.
 */
#include "formula/engine/storage/formula_files.h"

#include <json/json.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <memory>

#include "crypto/digest/sha.h"
#include "formula/engine/storage/source_protection.h"
#include "foundation/diagnostics/log_file.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"

namespace formula {
namespace {

// parse refuses files with a higher number, so raising it shuts older programs out of new files.
constexpr int kVersion = 1;
constexpr std::uint64_t kLongestFile = 16 << 20;

// --- single values: false when a value has the wrong type ---

template <std::integral Number>
bool read(const Json::Value& json, Number& number) {
  if (!json.isInt64()) return false;
  const std::int64_t value = json.asInt64();
  // The narrowed value is stored even when it doesn't fit: 300 for an unsigned 8-bit member leaves
  // 44 and returns false, and readFormula then gives up the record.
  number = Number(value);
  return std::in_range<Number>(value);
}

bool read(const Json::Value& json, float& number) {
  if (!json.isNumeric() || json.isBool()) return false;
  const double value = json.asDouble();
  // Written as a negation so that NaN is refused too. On failure the number stays as it was, which
  // readParameterValues relies on.
  if (!(std::abs(value) <= std::numeric_limits<float>::max())) return false;
  number = float(value);
  return true;
}

// A text, or its lines.
bool read(const Json::Value& json, TClibStr& text) {
  if (json.isString()) {
    text = clibUtf8ToMultiByte(json.asString());
    return true;
  }
  if (!json.isArray()) return false;
  std::string lines;
  for (const Json::Value& line : json) {
    if (!line.isString()) return false;
    lines += (lines.empty() ? "" : "\n") + line.asString();
  }
  text = clibUtf8ToMultiByte(lines);
  return true;
}

template <typename Number, std::size_t size>
bool read(const Json::Value& json, std::array<Number, size>& numbers) {
  if (!json.isArray() || json.size() != size) return false;
  for (Json::ArrayIndex i = 0; i < size; ++i)
    if (!read(json[i], numbers[i])) return false;
  return true;
}

bool read(const Json::Value& json, std::vector<tag_ParaInfo>& parameters) {
  if (!json.isArray() || json.size() > tag_INDEXINFO::kMostParameters) return false;
  for (const Json::Value& entry : json) {
    tag_ParaInfo& parameter = parameters.emplace_back();
    // An entry is name, minimum, maximum, step and default, such as ["N", 1, 100, 1, 12]. The
    // values in use have a file of their own.
    if (!entry.isArray() || entry.size() != 5 || !read(entry[0], parameter.acParaName) ||
        !read(entry[1], parameter.nMin) || !read(entry[2], parameter.nMax) || !read(entry[3], parameter.nStep) ||
        !read(entry[4], parameter.nDefault))
      return false;
  }
  return true;
}

Json::Value toJson(std::integral auto number) { return Json::Int64(number); }

// In its shortest form: 0.02, not 0.0199999996.
Json::Value toJson(float number) {
  char digits[32];
  // to_chars finds the fewest digits that give this float back; read as a double they are printed
  // as they are, where a direct conversion would show the float's rounding.
  const auto end = std::to_chars(digits, digits + sizeof digits, number).ptr;
  double value = 0;
  std::from_chars(digits, end, value);
  return value;
}

Json::Value toJson(const TClibStr& text) { return text.ToUTF8(); }

template <typename Number, std::size_t size>
Json::Value toJson(const std::array<Number, size>& numbers) {
  // Null makes writeFormula leave out an array that holds only zeros.
  if (std::ranges::count(numbers, Number()) == size) return Json::nullValue;
  Json::Value json(Json::arrayValue);
  for (const Number number : numbers) json.append(toJson(number));
  return json;
}

Json::Value toJson(const std::vector<tag_ParaInfo>& parameters) {
  Json::Value json;
  for (const tag_ParaInfo& each : parameters) {
    Json::Value& entry = json.append(Json::arrayValue);
    entry.append(toJson(each.acParaName));
    for (const float number : {each.nMin, each.nMax, each.nStep, each.nDefault}) entry.append(toJson(number));
  }
  return json;
}

// --- formulas ---

// The members that files hold, by their names.
void visitMembers(auto& record, auto visit) {
  // These strings are the keys in the file: with another spelling existing files lose the member,
  // and a member not listed here isn't stored by this list.
  visit("acCode", record.acCode);
  visit("acName", record.acName);
  visit("nType", record.nType);
  visit("nDrawMode", record.nDrawMode);
  visit("aPara", record.aPara);
  visit("lpszDefTxt", record.lpszDefTxt);
  visit("lpszHelp", record.lpszHelp);
  visit("nDelStatus", record.nDelStatus);
  visit("nSet", record.nSet);
  visit("nAxisType", record.nAxisType);
  visit("nAddXAxisNum", record.nAddXAxisNum);
  visit("afAddXAxis", record.afAddXAxis);
  visit("fAxisValue", record.fAxisValue);
  visit("nZBXSFlag", record.nZBXSFlag);
  visit("nZBShowXS", record.nZBShowXS);
  visit("nFlag_Ver", record.nFlag_Ver);
  visit("lpszPassword", record.lpszPassword);
  visit("lpszSecond", record.lpszSecond);
}

std::optional<tag_INDEXINFO> readFormula(const Json::Value& json) {
  if (!json.isObject()) return std::nullopt;
  tag_INDEXINFO record;
  bool isSound = true;
  visitMembers(record, [&](const char* name, auto& member) {
    // A missing member is no error and keeps what a new record holds; one of the wrong type spoils
    // the whole record.
    if (const Json::Value& value = json[name]; !value.isNull()) isSound &= read(value, member);
  });
  // Comes after the members, because the password that opens the source is one of them.
  if (const Json::Value& sealed = json["sealed"]; sealed.isString())
    record.sealedSource = TClibStr(openSource(sealed.asString(), record.lpszPassword));
  if (!isSound || record.acCode.IsEmpty()) return std::nullopt;
  makeStorable(record);
  return record;
}

Json::Value writeFormula(const tag_INDEXINFO& record) {
  Json::Value json(Json::objectValue);
  visitMembers(record, [&](const char* name, const auto& member) {
    const Json::Value value = toJson(member);
    // Zeros, empty texts and nulls are left out; readFormula takes them for missing members.
    if (value != Json::Value(0) && value != Json::Value("") && !value.isNull()) json[name] = value;
  });
  if (!record.lpszPassword.IsEmpty()) {
    // With a password the source goes into the file only sealed, so the plain text written by the
    // visit above has to go.
    json.removeMember("lpszDefTxt");
    json["sealed"] = sealSource(sourceOf(record), record.lpszPassword);
  }
  return json;
}

// --- documents ---

std::optional<Json::Value> parse(std::string_view text) {
  Json::CharReaderBuilder builder;
  Json::CharReaderBuilder::strictMode(&builder.settings_);
  const std::unique_ptr<Json::CharReader> reader(builder.newCharReader());
  Json::Value root;
  std::string errors;
  try {
    // JsonCpp throws when a name is looked up in a number or an array, so the kind of the root is
    // checked before its version.
    if (!reader->parse(text.data(), text.data() + text.size(), &root, &errors) || !root.isObject()) return std::nullopt;
  } catch (const Json::Exception&) {  // nested too deeply
    return std::nullopt;
  }
  const Json::Value& version = root["version"];
  if (!version.isInt() || version.asInt() > kVersion) return std::nullopt;
  return root;
}

std::string print(const Json::Value& root) {
  Json::StreamWriterBuilder builder;
  builder["indentation"] = "";
  builder["emitUTF8"] = true;
  builder["precision"] = 9;  // enough for every float
  return Json::writeString(builder, root);
}

std::string digestOf(std::string_view text) {
  const auto digest = SHA1OfBuffer(text);
  return {digest.begin(), digest.end()};
}

// Text that comes back from a file as it is: bytes that are no character become question marks.
TClibStr writable(const TClibStr& text) {
  const auto survives = [](std::string_view part) {
    return clibUtf8ToMultiByte(clibMultiByteToUtf8(part)).view() == part;
  };
  // The whole text is tried first; only when something is lost on the way to UTF-8 and back are
  // its characters tested one by one.
  if (survives(text)) return text;
  std::string result;
  for (std::string_view rest = text; !rest.empty(); rest.remove_prefix(foundation::gbkCharacterSize(rest, 0))) {
    const std::string_view character = rest.substr(0, foundation::gbkCharacterSize(rest, 0));
    result += survives(character) ? character : "?";
  }
  return TClibStr(std::move(result));
}

// Replaces before it cuts, so the limit holds for the text as it is stored.
void takeOver(TClibStr& text, std::size_t longest) { text = TClibStr(foundation::leftGbk(writable(text), longest)); }

void makeFinite(float& number) {
  // JSON can't express NaN or infinity, and read would refuse such a number and with it the whole
  // formula.
  if (!std::isfinite(number)) number = 0;
}

}  // namespace

void makeStorable(tag_INDEXINFO& record) {
  constexpr std::size_t any = std::numeric_limits<std::size_t>::max();
  // The limits are the field sizes of the record image: 14 bytes for the name, 50 for the caption,
  // 20 for the password, 16 for a parameter's name.
  takeOver(record.acCode, 14);
  takeOver(record.acName, 50);
  takeOver(record.lpszPassword, 20);
  for (TClibStr* text : {&record.lpszDefTxt, &record.sealedSource, &record.lpszSecond, &record.lpszHelp})
    takeOver(*text, any);
  for (tag_ParaInfo& parameter : record.aPara) {
    takeOver(parameter.acParaName, 16);
    for (float* number : {&parameter.nMin, &parameter.nMax, &parameter.nStep, &parameter.nDefault}) makeFinite(*number);
  }
  std::ranges::for_each(record.afAddXAxis, makeFinite);
  std::ranges::for_each(record.fAxisValue, makeFinite);
}

std::optional<FormulaList> readFormulas(std::string_view text) {
  const auto root = parse(text);
  if (!root || !(*root)["formulas"].isArray()) return std::nullopt;
  FormulaList list;
  for (const Json::Value& entry : (*root)["formulas"]) {
    // A damaged entry costs only itself; isComplete tells the loader of the loss, so that the file
    // is kept before it is overwritten.
    if (auto record = readFormula(entry)) {
      list.formulas.push_back(std::move(*record));
      continue;
    }
    list.isComplete = false;
    const std::string name =
        entry.isObject() && entry["acCode"].isString() ? entry["acCode"].asString() : "without a name";
    XLog::shared().write(1, "formula left out, damaged: " + name);
  }
  return list;
}

std::string writeFormulas(std::span<const tag_INDEXINFO* const> formulas) {
  Json::Value root;
  root["version"] = kVersion;
  root["formulas"] = Json::arrayValue;
  for (const tag_INDEXINFO* record : formulas) root["formulas"].append(writeFormula(*record));
  return print(root);
}

void readParameterValues(std::string_view text, std::span<tag_INDEXINFO* const> formulas) {
  const auto root = parse(text);
  if (!root || !(*root)["values"].isObject()) return;
  for (tag_INDEXINFO* record : formulas) {
    // Values lie under the formula's name and then the code, as in {"MACD": {"5": [10, 26, 9]}}.
    const Json::Value& sets = (*root)["values"][record->acCode.ToUTF8()];
    if (!sets.isObject()) continue;
    for (std::size_t code = 0; code < tag_ParaInfo().afValue.size(); ++code) {
      const Json::Value& values = sets[std::to_string(code)];
      // A list of another length doesn't match the parameters the formula has now and is skipped
      // as a whole.
      if (!values.isArray() || values.size() != record->aPara.size()) continue;
      // A value that can't be read is passed over and leaves its parameter as it was.
      for (Json::ArrayIndex i = 0; i < values.size(); ++i) read(values[i], record->aPara[i].afValue[code]);
    }
  }
}

std::string writeParameterValues(std::span<const tag_INDEXINFO* const> formulas) {
  Json::Value root;
  root["version"] = kVersion;
  root["values"] = Json::objectValue;
  for (const tag_INDEXINFO* record : formulas)
    for (std::size_t code = 0; code < tag_ParaInfo().afValue.size(); ++code) {
      const auto isUsual = [code](const tag_ParaInfo& parameter) {
        return parameter.afValue[code] == parameter.nDefault;
      };
      // With defaults 12, 26, 9 and a first value of 10 at code 5, all three are written there as
      // [10, 26, 9]; codes with nothing but defaults are left out. A formula without parameters
      // gets no entry, since all_of is true for an empty list.
      if (std::ranges::all_of(record->aPara, isUsual)) continue;
      Json::Value& values = root["values"][record->acCode.ToUTF8()][std::to_string(code)];
      for (const tag_ParaInfo& parameter : record->aPara) values.append(toJson(parameter.afValue[code]));
    }
  return print(root);
}

// --- the files ---

static bool replaces(const std::string& path, std::string_view text) {
  return foundation::replaceFile(path, text) == foundation::ReplaceResult::done;
}

void FormulaFiles::setFolders(const std::string& homeFolder, const std::string& userFolder) {
  builtInPath_ = homeFolder + "/index.dat";
  userPath_ = userFolder + "/PriGS.dat";
  valuesPath_ = userFolder + "/PriCS.dat";
}

std::optional<FormulaList> FormulaFiles::loadBuiltIn() const {
  const auto text = foundation::readFile(builtInPath_, kLongestFile);
  auto list = text ? readFormulas(*text) : std::nullopt;
  if (!list) XLog::shared().write(1, "no built-in formulas: " + builtInPath_);
  return list;
}

std::optional<FormulaList> FormulaFiles::loadUserFormulas() {
  const auto text = foundation::readFile(userPath_, kLongestFile);
  auto list = text ? readFormulas(*text) : std::nullopt;
  // A list with losses doesn't make the file known, so the next saveUserFormulas copies it to .bad
  // first. Without a list the digest stays as it was.
  if (list) knownDigest_ = list->isComplete ? digestOf(*text) : std::string();
  return list;
}

std::optional<FormulaList> FormulaFiles::loadOrRecoverUserFormulas() {
  auto list = loadUserFormulas();
  // Damage means that the file can be fetched but not understood in full; when there is no file,
  // the empty result of loadUserFormulas is returned.
  const auto damaged = list && list->isComplete ? std::nullopt : foundation::readFile(userPath_, kLongestFile);
  if (!damaged) return list;
  hasFoundDamage_ = true;
  const bool isKept = replaces(userPath_ + ".bad", *damaged);
  // Some entries were sound: they are used, and the backup isn't consulted.
  if (list) return list;
  std::string older = foundation::readFile(userPath_ + ".bak", kLongestFile).value_or("");
  // A backup that can't be read either is replaced by an empty list.
  if (!readFormulas(older)) older = writeFormulas({});
  // The damaged file is overwritten only once its copy is stored; otherwise the older list is used
  // from memory.
  if (isKept && replaces(userPath_, older)) return loadUserFormulas();
  return readFormulas(older);
}

bool FormulaFiles::saveUserFormulas(std::span<const tag_INDEXINFO* const> formulas) {
  if (userPath_.empty()) return false;
  const bool exists = clibFileExists(userPath_);
  // With nothing to save no file is made, but an existing one is overwritten with an empty list,
  // as after deleting the last formula.
  if (formulas.empty() && !exists) return true;
  if (exists) {
    const auto old = foundation::readFile(userPath_);
    if (!old) return false;
    const bool isKnown = digestOf(*old) == knownDigest_;
    // Content that this object neither loaded in full nor wrote is copied to .bad; if that fails,
    // nothing is overwritten.
    if (!isKnown && !replaces(userPath_ + ".bad", *old)) return false;
    // Text that readFormulas can't take doesn't displace the last .bak. The backup must be stored
    // before the file changes.
    if ((isKnown || readFormulas(*old)) && !replaces(userPath_ + ".bak", *old)) return false;
  }
  const std::string text = writeFormulas(formulas);
  if (!replaces(userPath_, text)) return false;
  knownDigest_ = digestOf(text);
  return true;
}

void FormulaFiles::loadParameterValues(std::span<tag_INDEXINFO* const> formulas) {
  // parse is tried here first, because readParameterValues says nothing about a damaged text,
  // which has to be set aside.
  if (const auto text = foundation::readFile(valuesPath_, kLongestFile); text && parse(*text))
    readParameterValues(*text, formulas);
  else if (text)
    std::ignore = foundation::setDamagedFileAside(valuesPath_);
  // Made from the formulas and not from the file, so that saveParameterValues compares two texts
  // written in the same way.
  knownValues_ = writeParameterValues(std::vector<const tag_INDEXINFO*>(formulas.begin(), formulas.end()));
}

void FormulaFiles::saveParameterValues(std::span<const tag_INDEXINFO* const> formulas) {
  if (valuesPath_.empty()) return;
  const std::string text = writeParameterValues(formulas);
  if (text == knownValues_) return;
  if (!replaces(valuesPath_, text)) XLog::shared().write(1, "parameters of formulas not saved: " + valuesPath_);
}

}  // namespace formula
