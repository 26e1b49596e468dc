/*
 * Makes up the list of securities from fixed tables and a seed. Lister adds the companies first,
 * then their second listings, B shares and convertibles, then the securities with fixed names, and
 * at last it changes the special ones. B shares and convertibles find their companies by position
 * in the list, so the order of the steps and of the table rows matters. Figures are drawn from the
 * seed, market and code, while a company's name depends on how many companies came before it.
 * Prices are whole numbers, which Security::money turns into money.
 */
#include "market/world/securities.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "market/world/calendar.h"
#include "market/world/dice.h"

namespace market {
namespace {

struct Word {
  std::string_view text, initials;
  int industry = 0;  // of a trade
};

// addCompany counts on 24 entries here, and addConvertibles on texts of two characters, which take
// 6 bytes in UTF-8.
constexpr Word words[] = {{"纸月", "ZY"}, {"海兔", "HT"}, {"云鲸", "YJ"}, {"糖山", "TS"}, {"雪灯", "XD"},
                          {"绿狐", "LH"}, {"石猫", "SM"}, {"星柚", "XY"}, {"风琴", "FQ"}, {"竹船", "ZC"},
                          {"金梨", "JL"}, {"雨伞", "YS"}, {"木星", "MX"}, {"蓝豆", "LD"}, {"火柴", "HC"},
                          {"铜铃", "TL"}, {"棉花", "MH"}, {"冰糖", "BT"}, {"月饼", "YB"}, {"萤火", "YH"},
                          {"松果", "SG"}, {"贝壳", "BK"}, {"陶罐", "TG"}, {"南瓜", "NG"}};
// The number added to 881300 gives the code of a sector in `others`: 17 leads to 881317. A trade
// with a new number needs a row there to have a sector. addCompany counts on 12 entries.
constexpr Word trades[] = {{"银行", "YH", 17}, {"航空", "HK", 13}, {"乳业", "RY", 8},  {"钢铁", "GT", 3},
                           {"电子", "DZ", 5},  {"药业", "YY", 11}, {"软件", "RJ", 25}, {"重工", "ZG", 23},
                           {"食品", "SP", 8},  {"能源", "NY", 28}, {"地产", "DC", 14}, {"物流", "WL", 13}};

// `count` codes from the first one on.
struct Range {
  int market;
  std::string_view first;
  int count;
  Kind kind;
};

// clang-format off
constexpr Range companies[] = {
    {0, "000001", 30, Kind::mainBoard}, {0, "001201", 10, Kind::mainBoard}, {0, "002001", 15, Kind::mainBoard},
    {0, "300001", 20, Kind::chiNext},   {0, "301001", 10, Kind::chiNext},   {1, "600000", 25, Kind::mainBoard},
    {1, "601001", 10, Kind::mainBoard}, {1, "603001", 15, Kind::mainBoard}, {1, "605001", 5, Kind::mainBoard},
    {1, "688001", 24, Kind::star},      {1, "689009", 1, Kind::star},       {2, "430047", 3, Kind::beijing},
    {2, "830799", 5, Kind::beijing},    {2, "870199", 4, Kind::beijing},    {2, "920001", 3, Kind::beijing},
    {44, "400001", 2, Kind::equitiesExchange}, {44, "833001", 4, Kind::equitiesExchange},
    {31, "00001", 30, Kind::hongKong}};

// Companies that are listed on the mainland and in Hong Kong: the pairs of config/ahblock.xml.
struct Pair {
  int market;
  std::string_view code, hongKong;
};
// clang-format on
constexpr Pair pairs[] = {{1, "601939", "00939"}, {1, "601288", "01288"}, {1, "601398", "01398"},
                          {1, "601318", "02318"}, {1, "601628", "02628"}, {1, "600036", "03968"},
                          {1, "601857", "00857"}, {1, "600028", "00386"}, {1, "600585", "00914"},
                          {0, "002594", "01211"}, {0, "000063", "00763"}, {0, "000002", "02202"}};

struct Named {
  int market;
  std::string_view code, name, initials;
  Kind kind;
  int decimals;
  int unit;
  // Counted in units of the last decimal: 3120 with 3 decimals is 3.12, and 84'12 with 2 is 84.12.
  Price previousClose;
};

// clang-format off
constexpr Named others[] = {
    {0, "159901", "示范深证ETF", "SFSZE", Kind::fund, 3, 100, 3120},
    {0, "159902", "芯片ETF示范", "XPETFSF", Kind::fund, 3, 100, 1284},
    {0, "159903", "医疗ETF示范", "YLETFSF", Kind::fund, 3, 100, 876},
    {0, "159904", "储能ETF示范", "CNETFSF", Kind::fund, 3, 100, 952},
    {0, "159905", "红利ETF示范", "HLETFSF", Kind::fund, 3, 100, 1733},
    {0, "163901", "示范双用基金", "SFSYJJ", Kind::fund, 3, 100, 1105},
    {1, "510050", "示范50ETF", "SF50ETF", Kind::fund, 3, 100, 2876},
    {1, "510300", "示范300ETF", "SF300ETF", Kind::fund, 3, 100, 4012},
    {1, "512001", "银行ETF示范", "YHETFSF", Kind::fund, 3, 100, 1346},
    {1, "512002", "航空ETF示范", "HKETFSF", Kind::fund, 3, 100, 1058},
    {1, "512003", "软件ETF示范", "RJETFSF", Kind::fund, 3, 100, 793},
    {1, "512004", "食品ETF示范", "SPETFSF", Kind::fund, 3, 100, 1190},
    {1, "512005", "地产ETF示范", "DCETFSF", Kind::fund, 3, 100, 641},
    {1, "588000", "科创ETF示范", "KCETFSF", Kind::fund, 3, 100, 1027},
    {0, "101901", "示范国债01", "SFGZ01", Kind::bond, 3, 10, 101'250},
    {0, "101902", "示范国债02", "SFGZ02", Kind::bond, 3, 10, 99'870},
    {0, "101903", "示范国债03", "SFGZ03", Kind::bond, 3, 10, 103'420},
    {1, "019701", "示范国债11", "SFGZ11", Kind::bond, 3, 10, 100'610},
    {1, "019702", "示范国债12", "SFGZ12", Kind::bond, 3, 10, 102'080},
    {1, "163901", "示范公司债", "SFGSZ", Kind::bond, 3, 10, 100'150},
    {0, "131810", "Ｒ-001", "R001", Kind::repurchase, 3, 10, 1'785},
    {0, "131811", "Ｒ-002", "R002", Kind::repurchase, 3, 10, 1'810},
    {1, "204001", "GC001", "GC001", Kind::repurchase, 3, 10, 1'820},
    {1, "204007", "GC007", "GC007", Kind::repurchase, 3, 10, 1'905},
    {32, "13001", "纸月示范购", "ZYSFG", Kind::warrant, 3, 1, 215},
    {32, "13002", "海兔示范沽", "HTSFG", Kind::warrant, 3, 1, 148},
    {8, "10000001", "示范50ETF购3月2800", "SF50G", Kind::option, 4, 1, 1120},
    {8, "10000002", "示范50ETF购3月2900", "SF50G", Kind::option, 4, 1, 612},
    {8, "10000003", "示范50ETF购3月3000", "SF50G", Kind::option, 4, 1, 284},
    {8, "10000004", "示范50ETF沽3月2800", "SF50G", Kind::option, 4, 1, 337},
    {8, "10000005", "示范50ETF沽3月2900", "SF50G", Kind::option, 4, 1, 765},
    {8, "10000006", "示范50ETF沽3月3000", "SF50G", Kind::option, 4, 1, 1403},
    {28, "SR2609", "示范糖2609", "SFT2609", Kind::future, 0, 1, 5612},
    {28, "SR2701", "示范糖2701", "SFT2701", Kind::future, 0, 1, 5588},
    {28, "SRL8", "示范糖主连", "SFTZL", Kind::future, 0, 1, 5612},
    {28, "SRL9", "示范糖指数", "SFTZS", Kind::future, 0, 1, 5603},
    {47, "IF2609", "示范期指2609", "SFQZ2609", Kind::indexFuture, 0, 1, 4012},
    {47, "IF2612", "示范期指2612", "SFQZ2612", Kind::indexFuture, 0, 1, 4025},
    {74, "MOON", "Moonrise Works", "MOON", Kind::unitedStates, 2, 1, 84'12},
    {74, "TIDE", "Tidewater Tools", "TIDE", Kind::unitedStates, 2, 1, 31'60},
    {74, "OWL", "Owl Light Systems", "OWL", Kind::unitedStates, 2, 1, 212'35},
    {74, "FERN", "Fern Valley Foods", "FERN", Kind::unitedStates, 2, 1, 17'08},
    {10, "111000", "示范美元人民币", "SFMYRMB", Kind::currency, 4, 1, 6'8000},
    {10, "111010", "示范美元港元", "SFMYGY", Kind::currency, 4, 1, 7'7600},
    {10, "111020", "示范美元", "SFMY", Kind::currency, 4, 1, 98'4000},
    {10, "111030", "示范欧元美元", "SFOYMY", Kind::currency, 4, 1, 1'1200},
    {38, "5_RMBHK", "示范人民币港元", "SFRMBGY", Kind::currency, 4, 1, 1'1412},
    {101, "HKDCNY", "示范港元人民币", "SFGYRMB", Kind::currency, 4, 1, 8763},
    {1, "999999", "沪市示范指数", "HSSFZS", Kind::index, 2, 100, 3000'00},
    {1, "000300", "沪深示范300", "HSSF300", Kind::index, 2, 100, 4000'00},
    {1, "000688", "科创示范50", "KCSF50", Kind::index, 2, 100, 1000'00},
    {1, "000016", "沪市示范50", "HSSF50", Kind::index, 2, 100, 2800'00},
    {1, "000905", "示范中盘500", "SFZP500", Kind::index, 2, 100, 6000'00},
    {0, "399001", "深市示范成指", "SSSFCZ", Kind::index, 2, 100, 10'000'00},
    {0, "399006", "创业示范指数", "CYSFZS", Kind::index, 2, 100, 2000'00},
    {0, "399300", "沪深示范300", "HSSF300", Kind::index, 2, 100, 4000'00},
    {0, "399005", "中小示范100", "ZXSF100", Kind::index, 2, 100, 7000'00},
    {2, "899050", "北市示范50", "BSSF50", Kind::index, 2, 100, 1000'00},
    {2, "899601", "北市示范专精", "BSSFZJ", Kind::index, 2, 100, 1000'00},
    {27, "HSI", "港市示范指数", "GSSFZS", Kind::index, 2, 1, 20'000'00},
    {1, "881303", "钢铁", "GT", Kind::sector, 2, 100, 1000'00},
    {1, "881305", "电子", "DZ", Kind::sector, 2, 100, 1000'00},
    {1, "881308", "食品饮料", "SPYL", Kind::sector, 2, 100, 1000'00},
    {1, "881311", "医药生物", "YYSW", Kind::sector, 2, 100, 1000'00},
    {1, "881313", "交通运输", "JTYS", Kind::sector, 2, 100, 1000'00},
    {1, "881314", "房地产", "FDC", Kind::sector, 2, 100, 1000'00},
    {1, "881317", "银行", "YH", Kind::sector, 2, 100, 1000'00},
    {1, "881323", "机械设备", "JXSB", Kind::sector, 2, 100, 1000'00},
    {1, "881325", "计算机", "JSJ", Kind::sector, 2, 100, 1000'00},
    {1, "881328", "煤炭", "MT", Kind::sector, 2, 100, 1000'00},
    {1, "880501", "示范航天", "SFHT", Kind::sector, 2, 100, 1000'00},
    {1, "880502", "示范芯片", "SFXP", Kind::sector, 2, 100, 1000'00},
    {1, "880503", "示范医疗", "SFYL", Kind::sector, 2, 100, 1000'00},
    {1, "880504", "示范储能", "SFCN", Kind::sector, 2, 100, 1000'00},
    {1, "880505", "示范旅游", "SFLY", Kind::sector, 2, 100, 1000'00},
    {1, "880506", "示范农机", "SFNJ", Kind::sector, 2, 100, 1000'00}};

// The second byte of 東 is "|" in GBK, that of 誠 a backslash: whoever cuts texts by single bytes breaks them.
struct Special {
  int market;
  std::string_view code;
  Habit habit;
  std::string_view name, initials;  // empty: as usual
};
// clang-format on
constexpr Special specials[] = {
    {0, "000004", Habit::normal, "ST纸船", "STZC"},   {0, "001205", Habit::normal, "N雪灯", "NXD"},
    {1, "688020", Habit::normal, "N蓝豆", "NLD"},     {1, "600005", Habit::suspended, "", ""},
    {2, "830801", Habit::neverTraded, "", ""},        {1, "600006", Habit::normal, "雨東食品", "YDSP"},
    {1, "600007", Habit::normal, "柚誠药业", "YCYY"}, {1, "600010", Habit::risesToLimit, "", ""},
    {1, "600011", Habit::fallsToLimit, "", ""},       {0, "300005", Habit::halted, "", ""},
    {0, "300018", Habit::normal, "ST纸鸢", "STZY"}};

// Adds in decimal on the text itself, which keeps the leading zeros and the length. 29 steps after
// "000001": the last digit is 1 + 9 = 10, so 0 is written and the ten goes back into steps, 39;
// the next digit gets 3, which gives "000030". A carry beyond the first digit is dropped.
std::string codeAfter(std::string_view first, int steps) {
  std::string code(first);
  for (std::size_t i = code.size(); i-- > 0 && steps > 0; steps /= 10) {
    const int digit = code[i] - '0' + steps % 10;
    code[i] = char('0' + digit % 10);
    steps += digit / 10 * 10;
  }
  return code;
}

// Builds the list in one vector that grows with each security. Whatever has to outlast an add is
// therefore kept as a position, not as a reference or an iterator.
class Lister {
 public:
  Lister(std::uint64_t seed, int date) : seed_(seed), date_(date) {}

  std::vector<Security> list() {
    // These have to come first, because later steps count on their positions: 000001 stands at 0,
    // and 600000 at 85, after the 85 codes of market 0.
    for (const Range& range : companies)
      for (int i = 0; i < range.count; ++i) addCompany(range.market, codeAfter(range.first, i), range.kind);
    for (const Pair& pair : pairs) addPair(pair);
    for (int i = 0; i < 3; ++i) {
      // The positions 5 to 7 are 000006 to 000008, and below, 92 to 94 are 600007 to 600009. A
      // change to the rows before them would give the B shares other owners.
      addDerived(0, codeAfter("200001", i), Kind::bShare, "B", "B", std::size_t(i + 5));
      addDerived(1, codeAfter("900901", i), Kind::bShare, "B", "B", std::size_t(i + 92));
    }
    addConvertibles();
    for (const Named& named : others) addNamed(named);
    // Comes last, because it changes securities that must be listed by then. Names taken over
    // earlier stay as they were: the B share 900901 keeps the made-up name of 600007.
    for (const Special& special : specials) apply(special);
    // Leaves the lister empty, so it can give its list only once.
    return std::move(all_);
  }

 private:
  // Depends on nothing but the seed and the security itself, so its draws stay the same when
  // others are added before it. The market and the code must be set by then.
  Dice diceOf(const Security& security) const {
    return {seed_, Purpose::listing, subjectOf(security.market, security.code)};
  }

  // No two companies have the same word and trade.
  void addCompany(int market, std::string code, Kind kind) {
    const int number = companies_++;
    const Word& word = words[number % 24];
    // The shift by number / 24 gives a word another trade at each round: 6 takes word 6 with trade
    // 6, and 30 takes word 6 again but with trade 7. This lasts for 24 * 12 = 288 companies; after
    // that the names repeat.
    const Word& trade = trades[(number + number / 24) % 12];
    Security& security = add(market, std::move(code), kind);
    security.name = std::string(word.text) + std::string(trade.text);
    security.initials = std::string(word.initials) + std::string(trade.initials);
    security.industry = trade.industry;
    // From 1 to 6, for the sectors 880501 to 880506.
    security.theme = 1 + number % 6;
    if (kind == Kind::hongKong) {
      security.name += "集团";
      security.initials += "JT";
    }
    fillCompany(security);
  }

  void addPair(const Pair& pair) {
    const auto known = std::find_if(all_.begin(), all_.end(), [&](const Security& security) {
      return security.market == pair.market && security.code == pair.code;
    });
    // A position, since addCompany may move the vector's memory and leave the iterator dangling.
    std::size_t mainland = std::size_t(known - all_.begin());
    // Of the pairs the ranges hold just 000002; the mainland companies of the others are added
    // here.
    if (known == all_.end()) {
      mainland = all_.size();
      addCompany(pair.market, std::string(pair.code), Kind::mainBoard);
    }
    addDerived(31, std::string(pair.hongKong), Kind::hongKong, "", "", mainland);
  }

  // Another security of a company.
  void addDerived(int market, std::string code, Kind kind, std::string_view ending, std::string_view initials,
                  std::size_t company) {
    Security& security = add(market, std::move(code), kind);
    // Taken after add, which may move the vector; a reference to the owner from before it could
    // dangle.
    const Security& owner = all_[company];
    security.name = owner.name + std::string(ending);
    security.initials = owner.initials + std::string(initials);
    security.industry = owner.industry;
    // Draws its own figures by its own market and code: price and number of shares aren't taken
    // from the owner, just the name and the industry are.
    fillCompany(security);
  }

  void addConvertibles() {
    const std::pair<int, std::string_view> codes[] = {{0, "123001"}, {0, "123002"}, {0, "127001"},
                                                      {0, "127002"}, {1, "110001"}, {1, "110002"},
                                                      {1, "113001"}, {1, "113002"}, {1, "118001"}};
    for (std::size_t i = 0; i < std::size(codes); ++i) {
      // i runs on through both markets: 0 to 3 give the positions 8 to 11, which are 000009 to
      // 000012, and 4 to 8 give 99 to 103, which are 600014 to 600018.
      const std::size_t company = codes[i].first == 0 ? i + 8 : i + 95;
      Security& security = add(codes[i].first, std::string(codes[i].second), Kind::convertible);
      // The first 6 bytes are the word without the trade. This holds because the special names,
      // which may start otherwise, aren't applied yet.
      security.name = all_[company].name.substr(0, 6) + "转债";
      security.initials = all_[company].initials.substr(0, 2) + "ZZ";
      security.shareCode = all_[company].code;
      security.decimals = 3;
      security.unit = 10;
      // With 3 decimals a draw of 120 becomes 120'000, and the price lies between 98 and 150.
      security.previousClose = Price(diceOf(security).between(98, 150) * 1000);
      security.totalShares = security.floatShares = 20'000'000;
    }
  }

  void addNamed(const Named& named) {
    Security& security = add(named.market, std::string(named.code), named.kind);
    security.name = named.name;
    security.initials = named.initials;
    security.decimals = named.decimals;
    security.unit = named.unit;
    security.previousClose = named.previousClose;
    Dice dice = diceOf(security);
    const double shares = named.kind == Kind::fund           ? dice.lognormal(3e9, 0.7)
                          : named.kind == Kind::bond         ? 1e8
                          : named.kind == Kind::repurchase   ? 1e9
                          : named.kind == Kind::unitedStates ? dice.lognormal(5e8, 0.5)
                          : isIndex(named.kind)              ? 0
                                                             : 2e7;
    // Cut down to a multiple of 10,000; an index or a sector has no shares, so it gets 0.
    security.totalShares = security.floatShares = std::int64_t(shares) / 10'000 * 10'000;
  }

  // The reference is good until the next add, which may move the vector. Market and code are set
  // before the dice are made from them.
  Security& add(int market, std::string code, Kind kind) {
    Security& security = all_.emplace_back();
    security.market = market;
    security.code = std::move(code);
    security.kind = kind;
    const std::uint64_t liveliness = diceOf(security).below(10);
    // Of the values drawn, 0 makes a lively security, 1 and 2 a quiet one, and the rest an
    // ordinary one.
    security.eventsPerSecond = liveliness == 0 ? 3 : liveliness < 3 ? 0.1 : 1;
    return security;
  }

  void fillCompany(Security& security) {
    const bool foreign = security.kind == Kind::hongKong;
    const bool shanghaiB = security.kind == Kind::bShare && security.market == 1;
    security.decimals = foreign || shanghaiB ? 3 : 2;
    security.unit = foreign ? 1 : 100;
    // The draws below come from one sequence, so their order is part of the result: a new draw in
    // between changes the figures after it for the same seed.
    Dice dice(seed_, Purpose::company, subjectOf(security.market, security.code));
    // The bounds are in money, not in ticks: 0.4 to 200 for B shares of Shanghai, 3 to 200 for the
    // others. The next line turns 16.23 into 1623 with 2 decimals, so decimals must be set before.
    const double price = std::clamp(dice.lognormal(shanghaiB ? 1.2 : 16, 0.8), shanghaiB ? 0.4 : 3.0, 200.0);
    security.previousClose = Price(std::lround(price * std::pow(10, security.decimals)));
    // 16'234 is cut to 16'000 and raised to 16'500. An exact multiple of 500 moves up as well, so
    // the price can't become 0.
    if (foreign) security.previousClose = security.previousClose / 500 * 500 + 500;  // a tick of every tier
    const double total = std::clamp(dice.lognormal(2e9, 1), 5e8, 5e10);
    security.totalShares = std::int64_t(total / 10'000) * 10'000;
    security.floatShares = std::int64_t(total * dice.between(0.2, 1) / 10'000) * 10'000;
    // Taken after the rounding above, so that the ratios below fit the price that is shown.
    const double real = security.money(security.previousClose);
    // About one company in ten makes a loss, of 1 to 10% of its price. For the others the price is
    // 8 to 60 times the earnings: at 16.00 they are between 0.27 and 2.00 a share.
    security.earningsPerShare = dice.chance(0.1) ? -real * dice.between(0.01, 0.1) : real / dice.between(8, 60);
    security.netAssetsPerShare = real / dice.between(0.7, 6);
    security.region = 1 + int(dice.below(32));
    security.holders = int(dice.between(8'000, 400'000));
    // At least 300 days ago, so a company isn't new unless apply makes it so.
    security.listingDate = addDays(date_, -int(dice.between(300, 9000)));
  }

  void apply(const Special& special) {
    for (Security& security : all_) {
      // Both are compared, because a code alone isn't unique: 163901 is a fund in market 0 and a
      // bond in market 1. A special that finds no security changes nothing.
      if (security.market != special.market || security.code != special.code) continue;
      security.habit = special.habit;
      if (!special.name.empty()) {
        security.name = special.name;
        security.initials = special.initials;
      }
      // Replaces the past date from fillCompany by today.
      if (security.isFirstDay()) security.listingDate = date_;
      // Overrides the drawn liveliness, which could have been 0.1 or 3.
      if (special.habit == Habit::risesToLimit || special.habit == Habit::fallsToLimit) security.eventsPerSecond = 1;
    }
  }

  std::uint64_t seed_;
  int date_;
  int companies_ = 0;
  std::vector<Security> all_;
};

}  // namespace

double Security::money(Price price) const {
  // decimals picks the entry, so it has to lie between 0 and 6. The powers are doubles, which
  // keeps the fraction: 1284 with 3 decimals gives 1.284.
  constexpr std::array<double, 7> powers{1, 10, 100, 1e3, 1e4, 1e5, 1e6};
  return price / powers[std::size_t(decimals)];
}

std::vector<Security> listedSecurities(std::uint64_t seed, int date) { return Lister(seed, date).list(); }

// In market 1 the code 000001 stands for the index listed as 999999, while in market 0 it is a
// company and stays. Market 71 leads to the same code in market 31, and other pairs come back
// unchanged.
ListedUnder listedUnder(int market, std::string_view code) {
  if (market == 1 && code == "000001") return {1, "999999"};
  if (market == 71) return {31, code};
  return {market, code};
}

}  // namespace market
