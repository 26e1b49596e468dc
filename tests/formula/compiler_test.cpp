#include "formula/engine/compiler.h"

#include <gtest/gtest.h>

#include "formula/support/calculation.h"
#include "foundation/text/gbk.h"

using namespace formula;
using namespace formula::test;

namespace {

struct Source {
  CMainCalcInterface engine;
  tag_INDEXINFO record;

  explicit Source(std::string_view utf8) {
    record.acCode = "TEST";
    record.lpszDefTxt = clibUtf8ToMultiByte(utf8);
    engine.CompileFormula(record);
  }
  const SuperAnaly& error() const { return engine.GetCompileError(); }
};

}  // namespace

TEST(Compiler, TellsWhatIsWrongAndWhere) {
  struct Case {
    const char* source;
    int code, start, length;
    const char* detail;
  };
  const std::string deep = "A:" + std::string(100000, '('), comments = "A:" + std::string(500000, '{');
  const std::string lines = [] {
    std::string text;
    for (int i = 0; i < 101; ++i) text += "1;";
    return text;
  }();
  const Case cases[] = {
      {"A:(1;", 10, 2, 1, "缺少右括号 )"},
      {"A:FOO+1;", 12, 2, 3, "没有定义的名称: FOO"},
      {"A:FOO(1);", 13, 2, 3, "没有这个函数: FOO"},
      {"均线:(1，5);", 4, 7, 2, "标点符号须用半角: ，"},
      {"A:1,COLORSTIK;", 15, 4, 9, "没有这种线型属性: COLORSTIK"},
      {"A:=1;", 2, 0, 0, "公式没有输出线"},
      {" \n", 1, 0, 0, "公式没有源码"},
      {"A:1@2;", 3, 3, 1, "不能识别的字符: @"},
      {"A:1;{一{二};", 5, 4, 1, "注释缺少右括号 }"},
      {"A:'ST;", 6, 2, 1, "字符串缺少结尾的单引号"},
      {"A:\"MACD.DIF;", 7, 2, 1, "引用缺少结尾的双引号"},
      {"A:1.2B;", 8, 2, 4, "数字不正确: 1.2B"},
      {"A:1+;", 9, 4, 1, "此处缺少表达式"},
      {"A:1 2;", 11, 4, 1, "多余的内容: 2"},
      {"A:1\n B:2;", 25, 5, 1, "B 的上一句缺少结尾的分号 ;"},
      {"A:1\n{x} B:2;", 25, 8, 1, "B 的上一句缺少结尾的分号 ;"},
      {"A:1;//B", 27, 4, 2, "注释请写在 { } 中"},
      {"A:MA(C,'5');", 26, 7, 3, "此处应为数字,不能是字符串: 5"},
      {"A:-'5';", 26, 3, 3, "此处应为数字,不能是字符串: 5"},
      {"X:='5';A:C+X;", 26, 11, 1, "此处应为数字,不能是字符串: X"},
      {"A:1#FOO;", 16, 4, 3, "没有这个周期: FOO"},
      {"A:MACD.DIF;", 17, 2, 8, "没有这个指标: MACD"},
      {"A:000001$MACD.DIF;", 20, 9, 4, "引用其它品种的指标请用CALCSTOCKINDEX"},
      {lines.c_str(), 21, 200, 1, "输出线超过100条"},
      {deep.c_str(), 22, 102, 1, "括号嵌套过深"},
      {comments.c_str(), 5, 2, 1, "注释缺少右括号 }"},
  };
  for (const Case& each : cases) {
    const Source compiled(each.source);
    EXPECT_EQ(compiled.error().code, each.code) << each.source;
    EXPECT_EQ(compiled.error().start, each.start) << each.source;
    EXPECT_EQ(compiled.error().length, each.length) << each.source;
    EXPECT_EQ(compiled.error().detail.ToUTF8(), each.detail);
    EXPECT_FALSE(compiled.record.program);
  }
  for (const auto& [source, statement] : {std::pair{"B:1;\n A:FOO+1 ;C:2;", "A:FOO+1"},
                                          {"A:C;B:O;{注释 D:H;", "{注释 D:H"},
                                          {"A:C;｛注释｝B:O;", "｛注释｝B:O"},
                                          {"A:C;B:MA(C，5);D:O;E:H;", "B:MA(C，5)"}})
    EXPECT_EQ(Source(source).error().statement.ToUTF8(), statement);
  EXPECT_EQ(Source("A:1;").error().code, 0);
}

TEST(Compiler, TellsFunctionsFromVariables) {
  struct Case {
    const char* source;
    int code, start, length;
  };
  for (const Case& each : {Case{"A:MA(C);", 14, 2, 2},
                           {"A:MA(C,5;", 10, 4, 1},
                           {"均线:MA(C，5);", 4, 9, 2},
                           {"A:MA;", 14, 2, 2},
                           {"MA5:MA(C,5);X:MA5+MA(C,3);", 0, 0, 0},
                           {"SAR:SAR(10,2,20);B:SAR;", 0, 0, 0},
                           {"DRAWTEXT(C>O,L,IF(STRCMP('a','b'),'涨','跌'));", 0, 0, 0},
                           {"A:C()", 0, 0, 0}}) {
    const Source compiled(each.source);
    EXPECT_EQ(compiled.error().code, each.code) << each.source;
    EXPECT_EQ(compiled.error().start, each.start) << each.source;
    EXPECT_EQ(compiled.error().length, each.length) << each.source;
  }
  EXPECT_EQ(Source("A:MA(C);").error().detail.ToUTF8(), "函数MA需要2个参数");
}

TEST(Compiler, KnowsHowStrongOperatorsBind) {
  struct Case {
    const char* source;
    Values lines;
  };
  const Case cases[] = {
      {"A:1+2*3;", {7}},
      {"A:-2*3; B:10-3-2; C1:8/4/2;", {-6, 5, 1}},
      {"A:1=2 OR 3>2 AND 0;", {0}},
      {"A:2>1=1;", {1}},
      {"甲:=5;乙:甲+1,COLORRED;", {6}},
      {"A:1{x{y}z}+1;", {2}},
      {"A:1{聖}+1;", {2}},
      {"A:=1;A:A+1;A:A+1;;a+.5", {2, 3, 3.5}},
      {"5日线:=3;A:- -5日线;B:-(1+1);C1:1<>1||1!=2&&3<=3", {3, -2, 1}},
      {"A:N*2;N:=1;B:N", {14, 1}},
  };
  for (const Case& each : cases) {
    CMainCalcInterface engine;
    tag_INDEXINFO record;
    record.lpszDefTxt = clibUtf8ToMultiByte(each.source);
    record.aPara = {{.acParaName = "n", .nDefault = 7}};
    Values last;
    for (const Values& line : runFormula(engine, record, dailyBars({1, 2, 3}))) last.push_back(line.back());
    EXPECT_EQ(last, each.lines) << each.source;
  }
}

TEST(Compiler, FillsTheOutputLines) {
  const Source compiled(
      "甲:1,COLORRED,DOTLINE;RGBXFF8000名:2,RGBXFF8000,LINETHICK3;3,PLAYSOUND20,nodraw,color0000ff,NOFRAME;"
      "一二三四五六七八九:=4,STICK;一二三四五六七八九:4,COLORSTICK");
  const auto& lines = compiled.record.aLine;
  ASSERT_EQ(lines.size(), 4u);
  EXPECT_EQ(lines[0].acLineName.ToUTF8(), "甲");
  EXPECT_EQ(lines[0].nColor, 0x0000FF);
  EXPECT_EQ(lines[0].nStyle, 9);
  EXPECT_EQ(lines[1].nColor, 0x0080FF);
  EXPECT_EQ(lines[1].nThick, 3);
  EXPECT_EQ(lines[2].acLineName, "");
  EXPECT_EQ(lines[2].nStyle, 255);
  EXPECT_EQ(lines[2].nColor, 0x0000FF);
  EXPECT_EQ(lines[2].nThick, 9);
  EXPECT_EQ(lines[3].acLineName.ToUTF8(), "一二三四五六七八") << "16 bytes";
  EXPECT_EQ(lines[3].nColor, -1);
}
