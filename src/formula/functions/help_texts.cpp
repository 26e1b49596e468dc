#include "formula/functions/help_texts.h"

#include <string>

namespace formula {
namespace {

// Names, separated by blanks, and their text.
constexpr std::pair<std::string_view, std::string_view> kHelpTexts[] = {
    {"MA", "MA(X,N) X的N周期简单移动平均"},
    {"EMA", "EMA(X,N) X的N周期指数移动平均,越近的数据权重越大"},
    {"SMA", "SMA(X,N,M) X的N周期移动平均,M为权重,须小于N"},
    {"MEMA", "MEMA(X,N) X的N周期平滑移动平均,从前N个数据的平均值开始"},
    {"EXPMEMA", "EXPMEMA(X,N) X的N周期指数平滑移动平均,从前N个数据的平均值开始"},
    {"WMA", "WMA(X,N) X的N周期加权移动平均,最近一个周期的权重为N,最早的为1"},
    {"TMA", "TMA(X,A,B) 结果为A*上一周期的结果+B*X"},
    {"AMA", "AMA(X,A) 结果为上一周期的结果+A*(X-上一周期的结果)"},
    {"DMA", "DMA(X,A) 以A为权重的动态移动平均,A须小于1,支持变量"},
    {"XMA", "XMA(X,N) 属于未来函数,以当前周期为中心的N周期平均"},
    {"DRAWKLINE", "DRAWKLINE(最高价,开盘价,最低价,收盘价) 画K线"},
    {"STICKLINE",
     "STICKLINE(条件,价格1,价格2,宽度,空心) 条件成立时从价格1到价格2画柱线;空心:0为实心,-1为虚线,其余为空心"},
    {"DRAWICON", "DRAWICON(条件,价格,图标号) 条件成立时在该价格处画图标"},
    {"DRAWTEXT", "DRAWTEXT(条件,价格,'文字') 条件成立时在该价格处写文字"},
    {"DRAWBAND", "DRAWBAND(数据1,颜色1,数据2,颜色2) 在两组数据之间填色:数据1较大时用颜色1,否则用颜色2"},
    {"DRAWNUMBER", "DRAWNUMBER(条件,价格,数字) 条件成立时在该价格处写数字"},
    {"DRAWTEXT_FIX", "DRAWTEXT_FIX(条件,横向位置,纵向位置,对齐,'文字') 在固定位置写文字,位置从0到1,左上角为0,0"},
    {"DRAWNUMBER_FIX", "DRAWNUMBER_FIX(条件,横向位置,纵向位置,对齐,数字) 在固定位置写数字,位置从0到1,左上角为0,0"},
    {"DRAWBMP", "DRAWBMP(条件,价格,'图片名') 条件成立时在该价格处画图片"},
    {"DRAWGBK", "DRAWGBK(条件,颜色1,颜色2,横向渐变,'图片名',拉伸) 条件成立时填充背景,两种颜色都为0时画图片"},
    {"DRAWRECTREL", "DRAWRECTREL(左,上,右,下,颜色) 在窗口的相对位置画矩形,窗口的宽和高各为1000"},
    {"DRAWSL", "DRAWSL(条件,价格,斜率,长度,方向) 条件成立时从该价格画斜线;方向:0向右,1向左,2双向"},
    {"DRAWGBK_DIV", "DRAWGBK_DIV(条件,颜色1,颜色2,填充方式,填充范围) 条件成立时填充部分背景"},
    {"PARTLINE",
     "PARTLINE(数据,颜色,方向) 画线,每一段用该周期的颜色,例如PARTLINE(C,IF(C>O,RGB(255,0,0),RGB(0,255,0)),0)"},
    {"DRAWLINE", "DRAWLINE(条件1,价格1,条件2,价格2,延长) 从条件1成立处到条件2成立处画直线段,延长不为0时继续画下去"},
    {"PLOYLINE", "PLOYLINE(条件,价格) 以条件成立处的价格为顶点画折线"},
    {"RGB", "RGB(红,绿,蓝) 颜色,每个数从0到255"},
    {"CROSS", "CROSS(A,B) A从下方向上穿过B时返回1"},
    {"LONGCROSS", "LONGCROSS(A,B,N) A在B下方保持N周期后上穿B时返回1"},
    {"UPNDAY", "UPNDAY(X,N) X连涨N个周期时返回1"},
    {"DOWNNDAY", "DOWNNDAY(X,N) X连跌N个周期时返回1"},
    {"NDAY", "NDAY(X,Y,N) X连续N个周期大于Y时返回1"},
    {"EXIST", "EXIST(条件,N) 最近N周期内条件成立过时返回1"},
    {"EXISTR", "EXISTR(条件,A,B) 从前A周期到前B周期内条件成立过时返回1"},
    {"EVERY", "EVERY(条件,N) 最近N周期内条件一直成立时返回1"},
    {"LAST", "LAST(条件,A,B) 从前A周期到前B周期条件一直成立时返回1"},
    {"RANGE", "RANGE(X,下限,上限) X大于下限且小于上限时返回1"},
    {"BETWEEN", "BETWEEN(X,A,B) X介于A和B之间时返回1,A和B不分大小"},
    {"IF", "IF(条件,A,B) 条件成立时返回A,否则返回B"},
    {"IFN", "IFN(条件,A,B) 条件不成立时返回A,否则返回B"},
    {"VALUEWHEN", "VALUEWHEN(条件,X) 条件成立时取X的当前值,否则保持上一次的值"},
    {"SIGNALS_SYS", "SIGNALS_SYS(编号,类型) 类型:0没有数据的周期无值,1沿用上一个值,2为0"},
    {"SIGNALS_QS", "SIGNALS_QS(编号,类型) 类型:0没有数据的周期无值,1沿用上一个值,2为0"},
    {"SIGNALS_USER", "SIGNALS_USER(编号,类型) 类型:0没有数据的周期无值,1沿用上一个值,2为0"},
    {"EXTERNVALUE", "EXTERNVALUE(类型,编号)"},
    {"EXTERNSTR", "EXTERNSTR(类型,编号)"},
    {"EXTDATA_USER", "EXTDATA_USER(编号,类型) 类型:0没有数据的周期无值,1沿用上一个值,2为0,3沿用下一个值"},
    {"FINONE", "FINONE(编号,年,月日)"},
    {"GPJYVALUE", "GPJYVALUE(编号,N,类型) N:取第1或第2个数据;类型:0没有数据的周期无值,1沿用上一个值,2为0"},
    {"GPJYONE", "GPJYONE(编号,N,年,月日) N:取第1或第2个数据"},
    {"BKJYVALUE", "BKJYVALUE(编号,N,类型) N:取第1或第2个数据;类型:0没有数据的周期无值,1沿用上一个值,2为0"},
    {"BKJYONE", "BKJYONE(编号,N,年,月日) N:取第1或第2个数据"},
    {"SCJYVALUE", "SCJYVALUE(编号,N,类型) N:取第1或第2个数据;类型:0没有数据的周期无值,1沿用上一个值,2为0"},
    {"SCJYONE", "SCJYONE(编号,N,年,月日) N:取第1或第2个数据"},
    {"GETNAMEOFCODE", "GETNAMEOFCODE(市场,'品种代码')"},
    {"MAINZSHQ",
     "MAINZSHQ(指数,数据项) "
     "指数:0所属大盘,1上证指数,2深证成指,3创业板指,4科创50;数据项:0现价,1昨收,2今开,3最高,4最低,5成交额,6上涨家数,"
     "7下跌家数,8涨幅,9三日涨幅"},
    {"MAX", "MAX(A,B) 返回两个数中较大的"},
    {"MIN", "MIN(A,B) 返回两个数中较小的"},
    {"MAX6", "MAX6(A,B,C,D,E,F) 返回六个数中最大的"},
    {"MIN6", "MIN6(A,B,C,D,E,F) 返回六个数中最小的"},
    {"POW", "POW(A,B) A的B次幂"},
    {"ROUND2", "ROUND2(X,N) X四舍五入到N位小数"},
    {"MOD", "MOD(A,B) A除以B的余数"},
    {"BARSLASTS", "BARSLASTS(条件,N) 条件倒数第N次成立到当前的周期数"},
    {"BARSSINCEN", "BARSSINCEN(条件,N) N周期内条件第一次成立到当前的周期数"},
    {"REF", "REF(X,N) N周期前的X"},
    {"REFV", "REFV(X,N) N周期前的X,数据不足时沿用最早的值"},
    {"REFX", "REFX(X,N) 属于未来函数,N周期后的X"},
    {"REFXV", "REFXV(X,N) 属于未来函数,N周期后的X,数据不足时沿用上一个值"},
    {"REFDATE", "REFDATE(X,日期) 该日期的X,例如1240102为2024年1月2日"},
    {"TFILT", "TFILT(X,日期1,时间1,日期2,时间2) 只保留两个时刻之间的X,例如TFILT(C,1240102,930,1240102,1130)"},
    {"ZTPRICE", "ZTPRICE(前收盘价,涨幅) 例如ZTPRICE(REF(C,1),0.1)"},
    {"DTPRICE", "DTPRICE(前收盘价,跌幅) 例如DTPRICE(REF(C,1),0.1)"},
    {"SPLIT", "SPLIT(N,类型) 倒数第N次除权除息,0为最近一次;类型:0每股送转比例,1每股现金红利"},
    {"SPLITBARS", "SPLITBARS(N,类型) 倒数第N次除权除息到当前的周期数,0为最近一次;类型:0送转,1现金红利,2两者"},
    {"VYRDLL1 VYRDLL2 VYRDLL3 VYRDLL4 VYRDLL5 VYRDLL6 VYRDLL7 VYRDLL8 VYRDLL9 VYRDLL10",
     "第一个参数为函数号,其余为数据"},
    {"FILTER", "FILTER(条件,N) 条件成立后,其后N周期内的成立不再算"},
    {"FILTERX", "FILTERX(条件,N) 属于未来函数,条件成立前N周期内的成立不再算"},
    {"BACKSET", "BACKSET(条件,N) 属于未来函数,条件成立时将当前和之前共N周期设为1"},
    {"TFILTER", "TFILTER(买入,卖出,N) 过滤掉连续的同向信号;N:0两种信号都过滤,1只过滤买入,2只过滤卖出"},
    {"TTFILTER", "TTFILTER(买开,卖平,卖开,买平,N) 过滤多空信号"},
    {"SUBSTR", "SUBSTR('文字',起始位置,长度) 按字节计算,从1开始,一个汉字占2"},
    {"FINDSTR", "FINDSTR('文字1','文字2') 文字1中有文字2时返回1"},
    {"STRCMP", "STRCMP('文字1','文字2') 两段文字相同时返回1"},
    {"STRCAT", "STRCAT('文字1','文字2')"},
    {"VARCAT", "VARCAT(文字1,文字2) 每个周期分别相加"},
    {"CON2STR", "CON2STR(X,N) 最后一个X转为N位小数的文字"},
    {"VAR2STR", "VAR2STR(X,N) 每个周期的X转为N位小数的文字"},
    {"ORDERBUY ORDERSELL", "参数依次为:条件,数量类型,数量,价格类型,价格"},
    {"HHV", "HHV(X,N) N周期内X的最高值,N为0时从第一个数据算起"},
    {"LLV", "LLV(X,N) N周期内X的最低值,N为0时从第一个数据算起"},
    {"HHVBARS", "HHVBARS(X,N) N周期内X的最高值到当前的周期数"},
    {"LLVBARS", "LLVBARS(X,N) N周期内X的最低值到当前的周期数"},
    {"HHVLLV", "HHVLLV(X,类型,N1,N2) 从前N1周期到前N2周期内X的最高值,类型为1时是最低值"},
    {"HOD", "HOD(X,N) 当前X在N周期内从高到低的名次"},
    {"LOD", "LOD(X,N) 当前X在N周期内从低到高的名次"},
    {"FINDHIGH", "FINDHIGH(X,N,M,T) N周期前的M周期内第T个最大值"},
    {"FINDHIGHBARS", "FINDHIGHBARS(X,N,M,T) N周期前的M周期内第T个最大值到当前的周期数"},
    {"FINDLOW", "FINDLOW(X,N,M,T) N周期前的M周期内第T个最小值"},
    {"FINDLOWBARS", "FINDLOWBARS(X,N,M,T) N周期前的M周期内第T个最小值到当前的周期数"},
    {"COUNT", "COUNT(条件,N) N周期内条件成立的次数,N为0时从第一个数据算起"},
    {"SUM", "SUM(X,N) N周期内X的总和,N为0时从第一个数据算起"},
    {"MULAR", "MULAR(X,N) N周期内X的乘积,N为0时从第一个数据算起"},
    {"SUMBARS", "SUMBARS(X,A) 向前累加X,到不小于A为止的周期数"},
    {"SUMBARSX", "SUMBARSX(X,A) 向前累加X,到不小于A为止的周期数,累加不到A时无值"},
    {"AVEDEV", "AVEDEV(X,N) 返回平均绝对偏差"},
    {"DEVSQ", "DEVSQ(X,N) 返回数据偏差平方和"},
    {"FORCAST", "FORCAST(X,N) 返回线性回归预测值,N支持变量"},
    {"SLOPE", "SLOPE(X,N) 返回线性回归斜率,N支持变量"},
    {"STD", "STD(X,N) 返回估算标准差,N支持变量"},
    {"STDP", "STDP(X,N) 返回总体标准差,N支持变量"},
    {"STDDEV", "STDDEV(X,N) 返回标准偏差"},
    {"VAR", "VAR(X,N) 返回估算样本方差,N支持变量"},
    {"VARP", "VARP(X,N) 返回总体样本方差,N支持变量"},
    {"COVAR", "COVAR(X,Y,N) 返回X和Y的N周期的协方差,N支持变量"},
    {"RELATE", "RELATE(X,Y,N) 返回X和Y的N周期的相关系数,N支持变量"},
    {"BETA",
     "β(Beta)系数\r\nBETA(N) "
     "返回当前证券N周期收益与对应大盘指数收益相比的贝塔系数,N支持变量\r\n\r\n(对应指数的数据必须要先下载到本地)"},
    {"BETAEX", "BETAEX(X,Y,N) 返回X与Y的N周期的相关放大系数,N支持变量"},
    {"IVOLAT", "IVOLAT(N,M) 返回期权波动率 N表示计算周期 M表示类型,0:标的证券的历史波动率 1:隐含波动率"},
    {"CALCSTOCKINDEX",
     "指标引用.\r\n用法:CALCSTOCKINDEX(品种代码,指标名称,指标输出),返回该指标相应输出的计算值.\r\n例如:\r\n "
     "CALCSTOCKINDEX('SH600000','KDJ',3)表示上证600000的KDJ指标第3个输出即J之值,第一个参数可在前面加SZ(深市),SH(沪市),"
     "BJ(京市),或市场_,,\r\nCALCSTOCKINDEX('47_IFL0','MACD',2)表示IFL0品种的MACD指标第2个输出值.\r\n\r\n注意:"
     "引用品种的对应周期的数据必须要先下载到本地"},
    {"BLOCKSETNUM",
     "BLOCKSETNUM.横向统计\r\n用法:\r\n "
     "BLOCKSETNUM(板块名称),\r\n返回该板块的股票个数.\r\n板块名称支持系统板块(上证Ａ股,深证Ａ股,沪深Ａ股/"
     "全部Ａ股,创业板,科创板,自选股,板块指数等),地区,行业(按系统设置的Orvane二级或研究二级),概念,风格,指数,"
     "组合和自定义板块,注意名称要准确(HY.和GN.和MY.开头就直接找行业和概念和自定义板块,此函数计算有较大耗时,"
     "请慎用于画线指标),\r\n第一个参数也可以是HYBLOCK等,某板块指数的STKNAME"},
    {"HORCALC",
     "HORCALC.横向统计\r\n用法:\r\n HORCALC(板块名称,数据项,计算方式,权重),\r\n数据项:\r\n "
     "100-HIGH,101-OPEN,102-LOW,103-CLOSE,104-VOL,105-涨幅,106-成交额\r\n计算方式:\r\n "
     "0-累加,1-排名次,2-平均值\r\n平均值权重:\r\n "
     "0-总股本,1-流通股本,2-等同权重,3-流通市值,4-总市值.\r\n板块名称支持系统板块(上证Ａ股,深证Ａ股,沪深Ａ股/"
     "全部Ａ股,创业板,科创板,自选股,板块指数等),地区,行业(按系统设置的Orvane二级或研究二级),概念,风格,指数,"
     "组合和自定义板块,注意名称要准确(HY.和GN.和MY.开头就直接找行业和概念和自定义板块,此函数计算有较大耗时,"
     "请慎用于画线指标),\r\n第一个参数也可以是HYBLOCK等,某板块指数的STKNAME"},
    {"INSORT",
     "INSORT.横向统计\r\n用法:INSORT(板块名称,指标名称,指标输出,升降序),"
     "\r\n返回该股在板块成份股中某项指标输出数值的排序序号\r\n例如:\r\n "
     "INSORT('房地产','KDJ',3,0)表示该股的KDJ指标第三个输出即J之值在房地产板块中的排名,\r\n最后一个参数为0表示降序排名."
     "\r\n板块名称支持系统板块(上证Ａ股,深证Ａ股,沪深Ａ股/"
     "全部Ａ股,创业板,科创板,自选股,板块指数等),地区,行业(按系统设置的Orvane二级或研究二级),概念,风格,指数,"
     "组合和自定义板块,注意名称要准确(HY.和GN.和MY.开头就直接找行业和概念和自定义板块,此函数计算有较大耗时,"
     "请慎用于画线指标),\r\n第一个参数也可以是HYBLOCK等,某板块指数的STKNAME;\r\n对于支持Level2行情的版本,"
     "若第一个参数为HYINSORT,则表示其所属行业板块指数在所有行业板块指数中的排名;若为GNINSORT.?或FGINSORT.?,"
     "则表示其所属的第?个概念或风格板块指数在所有概念或风格指数中的排名"},
    {"INSUM",
     "INSUM.横向统计\r\n用法:INSUM(板块名称,指标名称,指标输出,计算类型),"
     "\r\n返回板块各成分该指标相应输出按计算类型得到的计算值.计算类型:0-累加,1-平均数,2-最大值,3-最小值,4-"
     "最大值所处的品种序号,5-最小值所处的品种序号.\r\n例如:\r\n "
     "INSUM('房地产','KDJ',3,0)表示房地产板块中所有股票的KDJ指标第三个输出即J之值的累加值.\r\n板块名称支持系统板块("
     "上证Ａ股,深证Ａ股,沪深Ａ股/"
     "全部Ａ股,创业板,科创板,自选股,板块指数等),地区,行业(按系统设置的Orvane二级或研究二级),概念,风格,指数,"
     "组合和自定义板块,注意名称要准确(HY.和GN.和MY.开头就直接找行业和概念和自定义板块,此函数计算有较大耗时,"
     "请慎用于画线指标),\r\n第一个参数也可以是HYBLOCK等,某板块指数的STKNAME,\r\n若为MYGNBK和MYFGBK(Level2行情的版本),"
     "则为它所属的一些概念板块指数和风格板块指数,例如:INSUM('MYGNBK','KDJ',3,4)"},
    {"COST",
     "成本分布情况.\r\n用法:\r\n "
     "COST(10),表示10%获利盘的价格是多少,即有10%的持仓量在该价格以下,其余90%在该价格以上,"
     "为套牢盘\r\n该函数仅对日线分析周期有效"},
    {"WINNER",
     "获利盘比例.\r\n用法:\r\n "
     "WINNER(CLOSE),表示以当前收市价卖出的获利盘比例,例如返回0.1表示10%获利盘;WINNER(10.5)表示10."
     "5元价格的获利盘比例\r\n该函数仅对日线分析周期有效"},
    {"LWINNER",
     "近期获利盘比例.\r\n用法: LWINNER(5,CLOSE),表示最近5天的那部分成本以当前收市价卖出的获利盘比例\r\n例如:\r\n "
     "返回0.1表示10%获利盘"},
    {"PWINNER",
     "远期获利盘比例.\r\n用法: PWINNER(5,CLOSE),表示5天前的那部分成本以当前收市价卖出的获利盘比例\r\n例如:\r\n "
     "返回0.1表示10%获利盘"},
    {"COSTEX",
     "区间成本.\r\n用法:\r\n "
     "例如COSTEX(CLOSE,REF(CLOSE,1)),表示近两日收盘价格间筹码的成本\r\n该函数仅对日线分析周期有效"},
    {"PPART", "远期成本分布比例.\r\n用法:\r\n PPART(10),表示10个周期前的成本占总成本的比例,0.2表示20%"},
    {"ZIG",
     "属于未来函数,之字转向.\r\n用法:\r\n "
     "ZIG(K,N),当价格变化量超过N%时转向,K表示0:开盘价,1:最高价,2:最低价,3:收盘价,其余:数组信息\r\n例如:\r\n "
     "ZIG(3,5)表示收盘价的5%的ZIG转向"},
    {"ZIGA",
     "属于未来函数,之字转向.\r\n用法:\r\n "
     "ZIGA(K,X),当价格变化超过X时转向,K表示0:开盘价,1:最高价,2:最低价,3:收盘价,其余:数组信息\r\n例如:\r\n "
     "ZIGA(3,1.5)表示收盘价变化1.5元的ZIGA转向"},
    {"PEAK",
     "属于未来函数,前M个ZIG转向波峰值.\r\n用法:\r\n "
     "PEAK(K,N,M)表示之字转向ZIG(K,N)的前M个波峰的数值,M必须大于等于1\r\n例如:\r\n "
     "PEAK(1,5,1)表示%5最高价ZIG转向的上一个波峰的数值"},
    {"PEAKBARS",
     "属于未来函数,前M个ZIG转向波峰到当前距离.\r\n用法:\r\n "
     "PEAKBARS(K,N,M)表示之字转向ZIG(K,N)的前M个波峰到当前的周期数,M必须大于等于1\r\n例如:\r\n "
     "PEAKBARS(0,5,1)表示%5开盘价ZIG转向的上一个波峰到当前的周期数"},
    {"TROUGH",
     "属于未来函数,前M个ZIG转向波谷值.\r\n用法:\r\n "
     "TROUGH(K,N,M)表示之字转向ZIG(K,N)的前M个波谷的数值,M必须大于等于1\r\n例如:\r\n "
     "TROUGH(2,5,2)表示%5最低价ZIG转向的前2个波谷的数值"},
    {"TROUGHBARS",
     "属于未来函数,前M个ZIG转向波谷到当前距离.\r\n用法:\r\n "
     "TROUGHBARS(K,N,M)表示之字转向ZIG(K,N)的前M个波谷到当前的周期数,M必须大于等于1\r\n例如:\r\n "
     "TROUGHBARS(2,5,2)表示%5最低价ZIG转向的前2个波谷到当前的周期数"},
    {"SAR",
     "抛物转向.\r\n用法:\r\n SAR(N,S,M),N为计算周期,S为步长,M为极值\r\n例如:\r\n "
     "SAR(10,2,20)表示计算10日抛物转向,步长为2%,极限值为20%"},
    {"SARTURN",
     "抛物转向点.\r\n用法:\r\n "
     "SARTURN(N,S,M),N为计算周期,S为步长,M为极值,若发生向上转向则返回1,若发生向下转向则返回-1,"
     "否则为0\r\n其用法与SAR函数相同"},
    {"NEWSAR",
     "新抛物转向函数\r\n用法:\r\n NewSAR(N,S),N为起始统计天数,S为加速因子\r\n例如:\r\n "
     "NewSAR(10,2)表示从10日后开始统计,加速因子为2的抛物转向"},
    {"LFS", "LFS    返回个股锁定因子"},
    {"INDEXA",
     "INDEXA    "
     "返回对应的大盘成交额,分别是上证指数,深证成指,科创50,创业板指,港股为恒生指数,国内期货为对应的L9指数品种(持仓量)"
     "\r\n\r\n(对应指数的数据必须要先下载到本地)"},
    {"INDEXADV",
     "INDEXADV  返回对应的上涨家数,分别是上证指数,深证成指,科创50,创业板指\r\n\r\n(对应指数的数据必须要先下载到本地)"},
    {"INDEXDEC",
     "INDEXDEC  返回对应的下跌家数,分别是上证指数,深证成指,科创50,创业板指\r\n\r\n(对应指数的数据必须要先下载到本地)"},
    {"INDEXC",
     "INDEXC    "
     "返回对应的大盘收盘价,分别是上证指数,深证成指,科创50,创业板指,港股为恒生指数,国内期货为对应的L9指数品种\r\n\r\n("
     "对应指数的数据必须要先下载到本地) 注:多日线周期(除缺省45日),需要对应数据日期一致"},
    {"HY_INDEXC",
     "HY_INDEXC    "
     "返回对应的行业指数收盘价,如果没有Orvane板块指数,港美股没有扩展板块指数,则不支持\r\n\r\n("
     "对应指数的数据必须要先下载到本地)"},
    {"HY_INDEXADV",
     "HY_INDEXADV  "
     "返回对应的行业指数上涨家数,如果没有Orvane板块指数,则不支持\r\n\r\n(对应指数的数据必须要先下载到本地)"},
    {"UNDERLYC",
     "UNDERLYC 返回对应标的的收盘价,对于股票期权品种和可转债品种等有效\r\n\r\n(对应指数的数据必须要先下载到本地)"},
    {"INDEXH",
     "INDEXH    "
     "返回对应的大盘最高价,分别是上证指数,深证成指,科创50,创业板指,港股为恒生指数,国内期货为对应的L9指数品种\r\n\r\n("
     "对应指数的数据必须要先下载到本地)"},
    {"HY_INDEXH",
     "HY_INDEXH    "
     "返回对应的行业指数最高价,如果没有Orvane板块指数,港美股没有扩展板块指数,则不支持\r\n\r\n("
     "对应指数的数据必须要先下载到本地)"},
    {"INDEXL",
     "INDEXL    "
     "返回对应的大盘最低价,分别是上证指数,深证成指,科创50,创业板指,港股为恒生指数,国内期货为对应的L9指数品种\r\n\r\n("
     "对应指数的数据必须要先下载到本地)"},
    {"HY_INDEXL",
     "HY_INDEXL    "
     "返回对应的行业指数最低价,如果没有Orvane板块指数,港美股没有扩展板块指数,则不支持\r\n\r\n("
     "对应指数的数据必须要先下载到本地)"},
    {"INDEXO",
     "INDEXO    "
     "返回对应的大盘开盘价,分别是上证指数,深证成指,科创50,创业板指,港股为恒生指数,国内期货为对应的L9指数品种\r\n\r\n("
     "对应指数的数据必须要先下载到本地)"},
    {"HY_INDEXO",
     "HY_INDEXO    "
     "返回对应的行业指数开盘价,如果没有Orvane板块指数,港美股没有扩展板块指数,则不支持\r\n\r\n("
     "对应指数的数据必须要先下载到本地)"},
    {"INDEXV",
     "INDEXV    "
     "返回对应的大盘成交量,分别是上证指数,深证成指,科创50,创业板指,港股为恒生指数,国内期货为对应的L9指数品种\r\n\r\n("
     "对应指数的数据必须要先下载到本地)"},
    {"HY_INDEXV",
     "HY_INDEXV    "
     "返回对应的行业指数成交量,如果没有Orvane板块指数,港美股没有扩展板块指数,则不支持\r\n\r\n("
     "对应指数的数据必须要先下载到本地)"},
    {"HY_INDEXA",
     "HY_INDEXA    "
     "返回对应的行业指数成交额,如果没有Orvane板块指数,港美股没有扩展板块指数,则不支持\r\n\r\n("
     "对应指数的数据必须要先下载到本地)"},
    {"HY_INDEXDEC",
     "HY_INDEXDEC  "
     "返回对应的行业指数下跌家数,如果没有Orvane板块指数,则不支持\r\n\r\n(对应指数的数据必须要先下载到本地)"},
    {"TRADENUM", "TRADENUM\r\n逐笔成交总单数,沪深京品种的资金流向,仅日线以上周期,用于特定版本"},
    {"TRADEINNUM",
     "TRADEINNUM\r\n逐笔买入成交单数,相当于L2_VOLNUM(0,0)+L2_VOLNUM(1,0),沪深京品种的资金流向,仅日线以上周期,"
     "用于特定版本"},
    {"TRADEOUTNUM",
     "TRADEOUTNUM\r\n逐笔卖出成交单数,相当于L2_VOLNUM(0,1)+L2_VOLNUM(1,1),沪深京品种的资金流向,仅日线以上周期,"
     "用于特定版本"},
    {"LARGETRDINNUM",
     "LARGETRDINNUM\r\n逐笔买入大单成交单数,相当于L2_VOLNUM(0,0),沪深京品种的资金流向,仅日线以上周期,用于特定版本"},
    {"LARGETRDOUTNUM",
     "LARGETRDOUTNUM\r\n逐笔卖出大单成交单数,相当于L2_VOLNUM(0,1),沪深京品种的资金流向,仅日线以上周期,用于特定版本"},
    {"ACTINVOL",
     "ACTINVOL\r\n主动买成交量,相当于L2_VOL(0,2)+L2_VOL(1,2)+L2_VOL(2,2)+L2_VOL(3,2),沪深京品种的资金流向,"
     "仅日线以上周期,用于特定版本"},
    {"ACTOUTVOL",
     "ACTOUTVOL\r\n主动卖成交量,相当于L2_VOL(0,3)+L2_VOL(1,3)+L2_VOL(2,3)+L2_VOL(3,3),沪深京品种的资金流向,"
     "仅日线以上周期,用于特定版本"},
    {"LARGEINTRDVOL",
     "LARGEINTRDVOL\r\n逐笔买入大单成交量,相当于L2_VOL(0,0)+L2_VOL(1,0),沪深京品种的资金流向,仅日线以上周期,"
     "用于特定版本"},
    {"LARGEOUTTRDVOL",
     "LARGEOUTTRDVOL\r\n逐笔卖出大单成交量,相当于L2_VOL(0,1)+L2_VOL(1,1),沪深京品种的资金流向,仅日线以上周期,"
     "用于特定版本"},
    {"L2_VOLNUM",
     "L2_VOLNUM(N,M)\r\n单数分档,按: "
     "N(0--1):(超大+大)/(中+小),M(0--1):买/卖二类,沪深京品种的资金流向,仅日线以上周期,用于特定版本"},
    {"L2_VOL",
     "L2_VOL(N,M)\r\n成交量分档,按: "
     "N(0--3):超大/大/中/小四档处理,M(0--3):买入/卖出/主买/主卖四类,沪深京品种的资金流向,仅日线以上周期,用于特定版本"},
    {"L2_AMO",
     "L2_AMO(N,M)\r\n成交额分档,按: "
     "N(0--3):超大/大/中/小四档处理,M(0--3):买入/卖出/主买/主卖四类,沪深京品种的资金流向,仅日线以上周期,用于特定版本"},
    {"BIDORDERVOL BIDCANCELVOL",
     "专业版等(资金流向功能)沪深京品种行情专用\r\n累计总有效委买量-累计总有效撤买量=总买+总成交量"},
    {"OFFERORDERVOL OFFERCANCELVOL",
     "专业版等(资金流向功能)沪深京品种行情专用\r\n累计总有效委卖量-累计总有效撤卖量=总卖+总成交量"},
    {"AVGBIDPX AVGOFFERPX CUR_BUYORDER CUR_SELLORDER", "专业版等(资金流向功能)沪深京品种行情专用"},
    {"BUY SELL SELLSHORT BUYSHORT BUYSHORT_BUY SELL_SELLSHORT CLOSEALLD CLOSEALLK",
     "参数1为触发条件,参数2为标记放置位置"},
    {"LASTSIGNAL", "1:买入开仓 2:卖出平仓 3:卖出开仓 4:买入平仓 7:清多头仓 8:清空头仓"},
    {"BUYPRICE SELLPRICE SELLSHORTPRICE BUYSHORTPRICE", "当时数据品种的K线的收盘价"},
    {"AUTOFILTER",
     "1.连续的同方向指令只有第一个有效,其他的将被过滤;\r\n2.交易信号必须配对出现(比如前面已经有了买开指令,"
     "则后面只允许出现卖平指令,其他的指令都被过滤掉)"},
    {"SHAPE_SHORT SHAPE_MID SHAPE_LONG",
     "1.倒V型反转 2.V型反转 3.W底 4.M顶 5.盘整 6.盘整后上行 7.盘整后下跌 8.上升通道 9.下降通道 10.拐头下跌 11.拐头上升 "
     "12.上行盘整 13.下跌盘整 14.其它形态"},
    {"DYNAINFO(13)", "转换成幅度需要乘100"},
    {"DYNAINFO(52)", "单位为万"},
    {"CAPITAL TOTALCAPITAL", "债券1手为10张,其它为100"},
    {"SETCODE FINANCE(2)",
     "0:深圳 1:上海 2:北京 47:中金所期货 28:郑州商品 29:大连商品 30:上海商品,27:香港指数 31:香港主板,48:香港创业板..."},
    {"FINANCE(3)", "0:指数,1:A股主板,2:北证A股,3:创业板,4:科创板,5:B股,6:债券,7:基金,8:权证,9:其它,10:非沪深京品种"},
    {"BUYPOSITION TODAYBUY BUYAVGPRICE BUYPROFITLOSS SELLPOSITION TODAYSELL SELLAVGPRICE SELLPROFITLOSS TOTALPOSITION "
     "CANUSEPOSITION TOTALAVGPRICE FREEMONEY CURRENTEQUITY PREVIOUSEQUITY PROFITLOSS CLOSEPROFIT TOTALMARGIN FEERATE "
     "MARGINRATE",
     "两种情况下支持:1.本地策略交易时,2.程序交易评测时配合交易函数使用"},
};

}  // namespace

std::string_view helpText(std::string_view name) {
  const std::string word = ' ' + std::string(name) + ' ';
  for (const auto& [names, text] : kHelpTexts)
    if ((' ' + std::string(names) + ' ').find(word) != std::string::npos) return text;
  return {};
}

}  // namespace formula
