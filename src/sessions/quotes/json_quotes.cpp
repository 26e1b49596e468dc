/*
 * Translates between JSON objects and binary records with fixed offsets, driven by one table that
 * gives the place, width and kind of each field. Set translates a request at once and keeps the
 * record in request_; Execute sends that record, as often as it is called, with the caller's
 * number attached. The answer returns through OnJobSuccess, which looks up the same table by the
 * job's function and posts the JSON to that caller. Price limits are worked out on the spot and
 * send nothing.
 */
#include "sessions/quotes/json_quotes.h"

#include <algorithm>
#include <charconv>

#include "foundation/bytes/byte_reader.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/numbers.h"
#include "securities/price_limits.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;

namespace {

// Places count from the start of the record, or of the item for fields of a list. A field of kind
// rest takes all bytes that are left and ignores its width, so it must come last.
struct JsonField {
  enum Kind { number, text, rest };

  std::string_view key;
  std::size_t at, width;
  Kind kind = number;
};

// Request fields begin at byte 2, because JsonToRequest puts the function number before them. Each
// field must end within requestSize: the writers don't check. An answer without item has no list,
// and listAt and itemSize then mean nothing.
struct JsonFunction {
  int function;
  std::size_t requestSize;
  std::vector<JsonField> request, answer;
  // A "list" of "titlenum" items follows the answer's fields.
  std::size_t listAt = 0, itemSize = 0;
  std::vector<JsonField> item{};
};

const JsonFunction* jsonFunction(int function) {
  constexpr auto text = JsonField::text, rest = JsonField::rest;
  // clang-format off
  static const JsonFunction functions[] = {
      {4611, 14,
       {{"setcode", 2, 2}, {"code", 4, 8, text}, {"reserved", 12, 1}},
       {{"titlenum", 0, 2}},
       2, 100, {{"sTitle", 0, 12, text}, {"sFilePath", 12, 80, text}, {"nOffset", 92, 4}, {"nLength", 96, 4}}},
      {4612, 104,
       {{"setcode", 2, 2}, {"code", 4, 8, text}, {"sFilePath", 12, 80, text}, {"nOffset", 92, 4}, {"nLength", 96, 4},
        {"whichjbm", 100, 2}, {"reserved", 102, 1}},
       {{"setcode", 0, 2}, {"code", 2, 8, text}, {"num", 10, 2}, {"buf", 12, 0, rest}}},
      {4630, 74,
       {{"search_type", 2, 1}, {"from_order", 3, 4}, {"wantnum", 7, 2}, {"setcode", 9, 2}, {"code", 11, 22, text},
        {"fl_str", 33, 11, text}, {"type_id", 44, 1}},
       {{"totalnum", 0, 4}, {"from_order", 4, 4}, {"titlenum", 8, 2}},
       10, 372, {{"rec_id", 0, 4}, {"time_ymd", 4, 4}, {"time_hms", 8, 4}, {"title", 12, 121, text},
                 {"delflag", 133, 1}, {"unused", 135, 2, text}, {"show_id", 137, 1}, {"proc_id", 138, 1},
                 {"info_src", 139, 31, text}, {"info_format", 170, 1}, {"info_url", 171, 201, text}}},
      {4631, 114,
       {{"flag", 2, 4}, {"pos", 6, 4}, {"wantlen", 10, 4}, {"filename", 14, 100, text}},
       {{"flag", 0, 4}, {"num", 4, 4}, {"buf", 8, 0, rest}}},
      {4632, 49,
       {{"setcode", 2, 2}, {"code", 4, 22, text}, {"blocktype", 26, 1}, {"blockstyle", 27, 1}, {"blockid", 28, 19, text}},
       {{"blocktype", 0, 1}, {"blockstyle", 1, 1}, {"blockid", 2, 21, text}, {"num", 23, 4}, {"buf", 27, 0, rest}}}};
  // clang-format on
  const auto found = std::ranges::find(functions, function, &JsonFunction::function);
  return found == std::end(functions) ? nullptr : found;
}

// The lowest byte goes first: 4611 is 0x1203 and is written as 03 12. The caller must see to it
// that the record has room and that width is at most 8.
void putLittleEndian(std::string& record, std::size_t at, std::size_t width, std::int64_t number) {
  for (std::size_t i = 0; i < width; ++i) record[at + i] = char(number >> 8 * i);
}

void readJsonFields(foundation::ByteReader& in, std::size_t base, const std::vector<JsonField>& fields,
                    const JsonHandle& object) {
  for (const JsonField& field : fields) {
    // Each field is sought by its own place, so bytes that the table doesn't name are skipped.
    in.seek(base + field.at);
    // Numbers are read with their sign: a single byte 0xFF becomes -1. Widths other than 1 and 2
    // are read as four bytes.
    if (field.kind == JsonField::number)
      clibJsonSetChild(object, field.key,
                       clibJsonNewInt(field.width == 1   ? in.i8()
                                      : field.width == 2 ? in.i16()
                                                         : in.i32()));
    else
      clibJsonSetChild(object, field.key,
                       clibJsonNewString(TClibStr(in.text(field.kind == JsonField::rest ? in.left() : field.width))));
  }
}

}  // namespace

std::optional<std::string> CHQJsonTranslator::JsonToRequest(const JsonHandle& request, int function) {
  const JsonFunction* layout = jsonFunction(function);
  if (!layout) return std::nullopt;
  std::string record(layout->requestSize, '\0');
  putLittleEndian(record, 0, 2, function);
  // Text is cut to one byte less than its field, so the zero fill always ends it: a code in a
  // field of 8 keeps at most 7 bytes. Bytes that no field covers stay zero.
  for (const JsonField& field : layout->request) {
    const TClibStr value = clibJsonGetString(clibJsonGetChild(request, field.key));
    if (field.kind == JsonField::number)
      putLittleEndian(record, field.at, field.width, clibAtol(value));
    else
      std::ranges::copy(foundation::leftGbk(value, field.width - 1), record.data() + field.at);
  }
  return record;
}

JsonHandle CHQJsonTranslator::AnswerToJson(int function, std::string_view answer) {
  const JsonFunction* layout = jsonFunction(function);
  if (!layout) return nullptr;
  foundation::ByteReader in(answer);
  const JsonHandle object = clibJsonNewChild(nullptr, {}, JT_OBJECT);
  readJsonFields(in, 0, layout->answer, object);
  if (!layout->item.empty()) {
    // The count is taken from the object that was just filled, so a function with a list must name
    // a "titlenum" among its answer fields.
    const int count = clibJsonGetInt(clibJsonGetChild(object, "titlenum"));
    const JsonHandle list = clibJsonNewChild(object, "list", JT_ARRAY);
    // For 4611 item 3 starts at 2 + 3 * 100 = 302. Testing the reader each time ends the loop at
    // the first item beyond the answer's end, however large the count; a negative count gives an
    // empty list.
    for (int i = 0; i < count && in.ok(); ++i)
      readJsonFields(in, layout->listAt + std::size_t(i) * layout->itemSize, layout->item,
                     clibJsonNewChild(list, {}, JT_OBJECT));
  }
  // A read beyond the end makes the whole answer void; the part already translated is dropped.
  return in.ok() ? object : nullptr;
}

std::int32_t CHQDataService::Set(std::string_view key, const vyr::Values& arguments) {
  if (key == "Target") return target_ = int(vyr::numberAt(arguments, 0)), 0;
  if (key != "RedirectData") return CDataServiceBase::Set(key, arguments);
  const JsonHandle json = clibJsonParseText(vyr::textAt(arguments, 1));
  if (clibJsonGetType(json) == JT_NULL) return -1;
  const int given = int(vyr::numberAt(arguments, 0));
  const int function = given ? given : std::int16_t(clibJsonGetInt(clibJsonGetChild(json, "req")));
  // A translated record has at least 14 bytes, so an empty one can stand for failure. An unknown
  // function thus also discards the request set before, while JSON that can't be parsed returns
  // earlier and leaves it.
  request_ = CHQJsonTranslator::JsonToRequest(json, function).value_or("");
  return request_.empty() ? -1 : 0;
}

vyr::Values CHQDataService::Get(std::string_view key, const vyr::Values& arguments) {
  if (key == "Target") return {target_};
  if (key != "CalcDZT") return {};
  // Only 3 gives three decimals; any other value, or none, gives two.
  const int decimals = vyr::numberAt(arguments, 4) == 3 ? 3 : 2;
  vyr::Values limits;
  for (const securities::Limit limit : {securities::Limit::upper, securities::Limit::lower}) {
    const float price =
        securities::priceLimit(limit, vyr::textAt(arguments, 1), int(vyr::numberAt(arguments, 3)),
                               vyr::textAt(arguments, 0), float(clibAtof(vyr::textAt(arguments, 2))), decimals);
    // The longest float has 39 digits before the point, so with sign, point and three decimals it
    // fits. to_chars writes no closing zero; its end pointer gives the length.
    char text[64];
    limits.emplace_back(
        std::string(text, std::to_chars(text, std::end(text), price, std::chars_format::fixed, decimals).ptr));
  }
  return limits;
}

std::int32_t CHQDataService::Execute(std::int32_t caller, std::string_view, std::int32_t) {
  const auto own = session();
  const JobPtr job = own ? makeQuoteJob(*own, request_, target_) : nullptr;
  // The caller's number travels with the job and comes back in OnJobSuccess or OnJobError, which
  // address the notice with it.
  return job && SubmitJob(job, std::uint64_t(caller)) == SubmitResult::sent ? 0 : 1;
}

void CHQDataService::OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t caller) {
  const int function = functionOf(job);
  if (const JsonHandle answer = CHQJsonTranslator::AnswerToJson(function, job.body()))
    return postLocalBody(session(), GetName(), caller, std::string(clibJsonToText(answer).view()) + '\0');
  // No JSON has two causes, and the table tells them apart: a known function had an answer that
  // was too short, an unknown one can't be translated at all.
  const std::string reason =
      jsonFunction(function) ? "数据解包错误。" : "该功能号翻译不存在(FuncID=" + std::to_string(function) + ")";
  PostLocalNotify({.error = localError(reason), .caller = caller});
}

bool CHQDataService::OnJobError(const vyr::ulmex::IJob& job, std::uint64_t caller) {
  PostLocalNotify({.error = job.error(), .caller = caller});
  return true;
}
