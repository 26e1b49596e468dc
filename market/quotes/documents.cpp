// What there is to read about a company: its sections, its notices and the tip of the day.
#include <algorithm>

#include "foundation/text/gbk.h"
#include "market/quotes/company_sections.h"
#include "market/quotes/handlers.h"
#include "market/quotes/quote_fields.h"

namespace market {
namespace {

// These requests know Beijing and the equities exchange as market 0.
const Security* companyOf(const World& world, const marketdata::SecurityKey& key) {
  // The key's own market is tried first. The other two count only for a key of market 0: a code
  // missing in market 1 gives null even if market 2 has it.
  for (const int market : {key.market, 2, 44})
    if (const Security* security = world.find(market, key.code); security && (market == key.market || key.market == 0))
      return security;
  return nullptr;
}

// As it travels: offsets and lengths count these bytes.
std::string wireText(World& world, const Security& company, std::size_t section) {
  // The view belongs to the converter, which is gone after this statement, so the bytes are copied
  // into a string.
  return std::string(clibUtf8ToMultiByte(sectionText(world, company, section)).view());
}

}  // namespace

marketdata::CompanySectionsAnswer answer(World& world, const marketdata::CompanySectionsRequest& request) {
  marketdata::CompanySectionsAnswer answer;
  const Security* company = companyOf(world, request.security);
  if (!company || !isShare(company->kind)) return answer;
  int offset = 0;
  for (std::size_t i = 0; i < sectionTitles.size(); ++i) {
    // Each section starts where the one before ended: lengths of 500 and 300 give offsets 0, 500
    // and 800. The lengths must come from wireText, as the text request below cuts its bytes from
    // the same texts.
    const int length = int(wireText(world, *company, i).size());
    answer.sections.push_back({std::string(sectionTitles[i]), company->code + ".txt", offset, length});
    offset += length;
  }
  return answer;
}

marketdata::CompanyTextAnswer answer(World& world, const marketdata::CompanyTextRequest& request) {
  marketdata::CompanyTextAnswer answer{.security = request.security};
  const Security* company = companyOf(world, request.security);
  if (!company || !isShare(company->kind)) return answer;
  std::string all;
  // The sections are joined in the order of the list above, without anything between them;
  // otherwise its offsets would miss.
  for (std::size_t i = 0; i < sectionTitles.size(); ++i) all += wireText(world, *company, i);
  // An offset past the end becomes the end and gives an empty text, where substr would throw.
  const std::size_t offset = std::min(std::size_t(std::max(request.offset, 0)), all.size());
  // One answer holds at most 30'000 bytes; a longer text takes further requests with higher
  // offsets.
  const std::size_t length = std::min(std::size_t(std::max(request.length, 0)), std::size_t{30'000});
  // Cut first and converted afterwards, because the same text has other lengths in UTF-8.
  answer.text = clibMultiByteToUtf8(std::string_view(all).substr(offset, length));
  return answer;
}

marketdata::NoticesAnswer answer(World& world, const marketdata::NoticesRequest& request) {
  marketdata::NoticesAnswer answer{.all = 2, .start = int(request.start)};
  const Security* company = find(world, request.security);
  // Here the count of 2 is dropped as well, so that nobody asks for notices that don't exist.
  if (!company || !isShare(company->kind)) return {.start = int(request.start)};
  constexpr std::string_view titles[] = {"关于召开股东大会的公告", "关于经营情况的公告"};
  // Start 1 with 5 wanted gives the second notice alone. The index also picks the date, so the
  // world needs two past days.
  for (std::int64_t i = std::max<std::int64_t>(request.start, 0);
       i < std::min<std::int64_t>(request.start + request.wanted, 2); ++i)
    answer.notices.push_back({.id = int(i) + 1,
                              .date = world.pastDays()[std::size_t(i)],
                              .time = 18'00'00,
                              .title = company->name + ":" + std::string(titles[i]),
                              .shown = 1,
                              .source = "示范公告"});
  return answer;
}

marketdata::TipAnswer answer(World& world, const marketdata::TipRequest& request) {
  marketdata::TipAnswer answer{.security = request.security, .type = request.type};
  // The text stays empty unless the security is found and suspended.
  if (const Security* security = find(world, request.security); security && security->habit == Habit::suspended)
    answer.text = security->name + "今日停牌";
  return answer;
}

}  // namespace market
