#include "market/broker/dictionary.h"

#include <algorithm>
#include <cassert>
#include <set>

#include "foundation/bytes/byte_writer.h"
#include "foundation/text/gbk.h"
#include "market/broker/function_table.h"

namespace market::broker {
namespace {

// clang-format off
constexpr Field sentFields[] = {
    100, 110, 113, 120, 121, 123, 125, 126, 127, 130, 132, 133, 134, 135, 136, 137, 138, 140, 142, 144, 145, 146, 158,
    166, 173, 202, 213, 228, 229, 234, 241, 242, 243, 244, 245, 298, 299, 301, 361, 362, 391, 397, 514, 578, 800, 949,
    1101, 1103, 1104, 1106, 1107, 1108, 1203, 1206, 1207, 1210, 1214, 1216, 1217, 1223, 1227, 1228, 1229, 1235, 1236,
    1237, 1238, 1239, 1248, 1251, 1284, 1285, 1286, 1287, 1288, 1289, 1292, 1299, 1302, 1303, 1307, 4188, 5250, 5251,
    5260, 5265};

// A field has one title, in whichever answer it stands.
struct Title {
  Field field;
  std::string_view text;
};
constexpr Title titles[] = {
    {100, "市场"}, {101, "交易市场"}, {110, "委托方式"}, {113, "标志"}, {120, "客户号"}, {121, "资金账号"},
    {122, "姓名"}, {123, "股东代码"}, {124, "股东名称"}, {125, "账户类别"}, {126, "开始日期"}, {127, "终止日期"},
    {130, "买卖标志"}, {131, "业务名称"}, {132, "币种"}, {133, "单位"}, {140, "证券代码"}, {141, "证券名称"},
    {142, "日期"}, {143, "时间"}, {144, "委托数量"}, {145, "委托价格"}, {146, "委托编号"}, {147, "发行状态"},
    {149, "返回信息"}, {150, "成交编号"}, {152, "成交数量"}, {153, "成交价格"}, {154, "成交金额"}, {161, "冻结资金"},
    {163, "状态说明"}, {166, "报价代码"}, {167, "撤单标志"}, {173, "席位"}, {187, "每手数量"}, {194, "报价名称"},
    {200, "证券数量"}, {201, "可卖数量"}, {202, "成本价"}, {204, "浮动盈亏"}, {205, "最新市值"}, {206, "费用"},
    {225, "其他费用"}, {226, "买入价位"}, {227, "卖出价位"}, {230, "盈亏比例(%)"}, {234, "报价方式"},
    {246, "主账户标志"}, {250, "提示"}, {251, "限价提示"}, {252, "市价提示"}, {253, "大宗提示"}, {278, "参考汇率"},
    {280, "在途资金"}, {281, "信用标志"}, {296, "净资产"}, {299, "分支代码"}, {300, "资金余额"}, {301, "可用资金"},
    {302, "可取资金"}, {303, "发生金额"}, {310, "总资产"}, {318, "逾期利息"}, {333, "碎股标志"}, {350, "参考总资产"},
    {418, "申购价格"}, {522, "开仓日期"}, {598, "交易类型"}, {599, "板块"}, {628, "融券占用资金"}, {759, "合约编号"},
    {769, "价格下限"}, {770, "价格上限"}, {788, "大宗价格上限"}, {789, "大宗价格下限"}, {910, "买一价"},
    {930, "卖一价"}, {946, "昨收价"}, {949, "最新价"}, {958, "债券标志"}, {961, "数量上限"}, {962, "数量下限"},
    {963, "买入单位"}, {964, "卖出单位"}, {965, "科创板额度"}, {1066, "融券市值"}, {1092, "占款天数"},
    {1094, "当日盈亏"}, {1098, "价格笼子"}, {1099, "注册制标志"}, {1101, "银行代码"}, {1102, "银行名称"},
    {1103, "银行账号"}, {1106, "流水号"}, {1107, "转账金额"}, {1109, "银行余额"}, {1120, "转入密码"},
    {1121, "转出密码"}, {1123, "余额密码"}, {1150, "融资利息"}, {1153, "授信额度"}, {1154, "融资额度"},
    {1155, "融券额度"}, {1160, "融券卖出资金"}, {1163, "融资负债"}, {1164, "融券负债"}, {1166, "交易日说明"},
    {1170, "利息费用"}, {1171, "应还费用"}, {1172, "维持担保比例"}, {1173, "可用保证金"}, {1177, "合约类型"},
    {1182, "逾期息费"}, {1189, "风险状态"}, {1193, "总负债"}, {1196, "剩余额度"}, {1197, "融券剩余资金"},
    {1212, "营业部"}, {1213, "融券可用资金"}, {1217, "备注"}, {1223, "风险标志"}, {1227, "(参数)操作数据"},
    {1228, "附加信息"}, {1248, "会话"}, {1284, "标题"}, {1310, "当日融资利息"}, {1311, "当日融券费用"},
    {5513, "融资本金"}, {5549, "查询余额"}, {5669, "负债数量"}, {5670, "负债金额"}, {5671, "偿还优先级"},
    {5774, "申购额度"}, {5846, "市值(人民币)"}, {5847, "盈亏(人民币)"}, {9001, "折算率"}, {9002, "融资保证金比例"},
    {9003, "融券保证金比例"}, {9011, "买入参考汇率"}, {9012, "卖出参考汇率"}, {9013, "每日额度"}, {9014, "当日余额"}};
// clang-format on

constexpr Field hiddenFields[] = {field::market,   field::category, field::flag, field::isCancel,
                                  field::isCredit, field::isOddLot, field::data};

void writeDefinition(foundation::ByteWriter& out, Field field) {
  constexpr std::uint8_t textType = 10;
  constexpr std::size_t titleSize = 20;
  const auto title = std::ranges::find(titles, field, &Title::field);
  out.u16(field);
  out.u8(textType);
  out.u8(1);
  out.u16(0);
  [[maybe_unused]] const bool fits =
      out.text(clibUtf8ToMultiByte(title == std::end(titles) ? std::to_string(field) : title->text).view(), titleSize);
  assert(fits);
  out.u8(0);
  out.u8(std::ranges::find(hiddenFields, field) == std::end(hiddenFields));
  out.zeros(7);
}

void writeStructure(foundation::ByteWriter& out, int number, std::span<const Field> fields) {
  out.u16(std::uint16_t(fields.size()));
  out.u16(std::uint16_t(number));
  for (const Field field : fields) out.u16(field);
}

std::string dictionaryOf(std::span<const Function> functions, std::span<const Field> requestFields) {
  std::set<Field> used(requestFields.begin(), requestFields.end());
  for (const Function& function : functions) used.insert(function.columns.begin(), function.columns.end());

  foundation::ByteWriter out;
  out.u16(std::uint16_t(used.size()));
  for (const Field field : used) writeDefinition(out, field);
  out.u16(std::uint16_t(2 * functions.size()));
  for (const Function& function : functions) {
    writeStructure(out, function.number, requestFields);
    writeStructure(out, function.number + 1, function.columns);
  }
  return out.take();
}

}  // namespace

Dictionaries::Dictionaries(int edition) : requestFields(std::begin(sentFields), std::end(sentFields)) {
  std::ranges::rotate(requestFields, requestFields.begin() + edition % std::ssize(requestFields));
  entry = dictionaryOf({findFunction(kLoginFunction), 1}, requestFields);
  functions = dictionaryOf(allFunctions(), requestFields);
  empty = dictionaryOf({}, {});
}

std::string branchConfiguration() {
  constexpr std::string_view text =
      "[TOTAL]\r\n"
      "[GZ]\r\n"
      "SZGZDW=0\r\n"
      "SHGZDW=1\r\n"
      "[WTCONTROL]\r\n"
      "ZGHSTIP=转股按正股昨收价折算,回售每张100元。提交后立即办理,不能撤回!\r\n"
      "GETBJFSFROMTC=1\r\n"
      "GTZZC=0\r\n"
      "ZJCXCZBZ=0\r\n"
      "[TOTAL_SDX]\r\n"
      "SDX_GN=4\r\n"
      "SDX_FID_01=Stock.Buy;2\r\n"
      "SDX_FID_02=TroviBuy;2\r\n"
      "SDX_FID_03=Credit.dbpmr;2\r\n"
      "SDX_FID_04=Credit.Rzbuy;2\r\n"
      "[XYHYZQ]\r\n"
      "POLICY_NUM=0\r\n";
  return std::string(clibUtf8ToMultiByte(text).view());
}

}  // namespace market::broker
