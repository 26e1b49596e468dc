// The colours of the charts by name. `EVyrGetData` fills them.
//
// Charts read those of charts, marks, costs and titles. All others are read by plug-ins and editions, which know them
// by these names; our other screens ask `VyrColorSet` (colour_set.h).
#pragma once

#include <QColor>
#include <array>
#include <span>

struct ChartColours {
  // Tables.
  QColor GridBackColor, GridLineColor, GridSelectBackColor, GridSelectTextColor, GridTitleTextColor, GridTitleBackColor,
      GridoddBackColor, GridevenBackColor, GridTitleArrowColor, Grid_Up_Color, Grid_Down_Color, Grid_Level_Color,
      Grid_NoData_Color, Grid_CodeName_Color, Grid_Volume_Color, Grid_Other_Color;

  // Charts: background, axes, lines, rise (KP), fall (KN; the skin gives all three one colour) and level, indicators,
  // labels.
  QColor HQ_BACKCOLOR, HQ_BACKCOLOR_FULLFXT, HQ_BACKCOLOR_FULLFXT_INNER, HQ_AXISCOLOR, HQ_AXISCOLOR_BASE,
      HQ_FXTHERICOLOR, HQ_TIMECOLOR, HQ_TIMECOLOR2, HQ_GRAPHCOLOR, HQ_KPCOLOR, HQ_KNCOLOR, HQ_KNCOLOR2, HQ_KNCOLOR3,
      HQ_LEVELCOLOR, HQ_LEVELCOLOR2, HQ_BIGTITLECOLOR, HQ_VOLCOLOR, HQ_SEGTXTCOLOR, HQ_FQTXTCOLOR, HQ_FQHIGHTXTCOLOR,
      HQ_MINECOLOR, HQ_POPOVERBAKCOLOR, ACTION_POPOVERBAKCOLOR, HQ_LABELNUMCOLOR, HQ_FXTZQSEG_BACKCOLOR,
      HQ_FXTZQSEG_BACKCOLOR_SEL, HQ_FXTZQSEG_TXTCOLOR, HQ_FXTZQSEG_SELTXTCOLOR, HQ_CROSSLINECOLOR,
      HQ_FXTZQSEG_LINECOLOR, HQ_FXTZQSEG_BACKCOLOR2, HQ_FXTZQSEG_BACKCOLOR_SEL2, HQ_FXTZQSEG_BACKCOLOR_SEL3,
      HQ_FXTZQSEG_TXTCOLOR2, HQ_FXTZQSEG_SELTXTCOLOR2, HQ_NOWLINECOLOR, HQ_JUNXIANCOLOR, HQ_CCLCOLOR, HQ_ZSTZONECOLOR,
      HQ_ZSTZONECOLOR2, HQ_ZXG_UPDOWNCOLOR, HQ_ZQZBBACKCOLOR, HQ_ZQZBTEXTCOLOR;
  std::array<QColor, 6> HQ_ZBCOLOR;  // lines of indicators
  double HQ_FXTHERIALPHA = 0;

  // Titles of charts that fill the window.
  QColor FULLFXT_NAMECOLOR, FULLFXT_CODECOLOR, FULLFXT_PRICECOLOR, FULLFXT_UPDOWNCOLOR, FULLFXT_LABELNAMECOLOR,
      FULLFXT_LABELNUMCOLOR;

  // News and lists.
  QColor ZX_ListTxtColor, ZX_DrListTxtColor, ZX_ListSelectTxtColor, ZX_ListBackColor, ZX_ListSelecBackColor,
      ZX_TxtColor, ZX_BackColor, ZX_TABLEBackColor, ZX_PaomaTxtColor, ZX_ViewBackColor, Zx_SegTintColor, F10_BAKCOLOR,
      ZX_SepLinecolor, Mine_TableBackColor, Mine_SepLinecolor, Info_TableBackColor, Info_SepLinecolor;

  // Rankings.
  QColor SORT_BACKCOLOR, SORT_SELCOLOR, SORT_ODDCOLOR, SORT_EVENCOLOR, SORT_TITLE_BACKCOLOR, SORT_TITLE_TXTCOLOR,
      SORT_NAME_COLOR, SORT_CODE_COLOR, SORT_SEPLINECOLOR;

  // Orders.
  QColor WT_CellBackColor, WT_MENUCOLOR, WT_FULLTITLECOLOR, WT_SPLINECOLOR, WT_TOOLBARTXTCOLOR, WT_SDMMBACKCOLOR;

  // Settings.
  QColor SYS_TableBackColor, SYS_TitleColor, SYS_TxtColor, SYS_POPOVERBAKCOLOR, SYS_SEPLINECOLOR, portrait_txtcolor;

  // Quick search.
  QColor KEYBOARD_BACKCOLOR, KEYBOARD_SELCOLOR, KEYBOARD_TXTCOLOR, KEYBOARD_HIGHTXTCOLOR;

  // What a section without a colour of its own takes.
  QColor Default_Up, Default_Down, Default_Level, Default_BackColor, Default_TxtColor, Default_SubTxtColor,
      Default_CtrlTxtColor, Default_NoteTxtColor, Default_BtnbackColor, Default_BtnTxtColor, Default_BtnbackColor_Sel,
      Default_BtnTxtColor_Sel, Default_UnderlineColor, Default_BorderlineColor, Default_DivideColor,
      Default_TitleBarArrowColor, Default_BackColor_Sel, Default_OddRowBackColor, Default_EvenRowBackColor,
      Default_NameColor, Default_CodeColor, Default_PriceColor, Default_VolumeColor, Default_UpDownColor,
      Default_LedColor, Default_OtherColor, Default_AxisColor, Default_TimeColor, Default_AreaColor, Default_KDotColor,
      Default_ZBColor1, Default_ZBColor2, Default_ZBColor3, Default_CrossColor, Default_HqTextColor;
  bool bhqtextcolorflag = false;  // the skin gave Default_HqTextColor

  // Marks and areas in charts.
  QColor XSKX_K1_AreaColor, Jhjj_AreaColor, GGK_QK, GGK_HstTxtColor, GGK_AxisColor2, GGK_ZsLayColor, GGK_HyLayColor,
      GGK_ZsHyGrayLayColor;

  // Distribution of costs.
  QColor CMFB_BackColor, CMFB_AxisColor, CMFB_BtnBorder_Sel, CMFB_TitleTxtColor, CMFB_TxtColor, CMFB_TxtColor3_Sel,
      CMFB_TxtColor2, CMFB_InTxtColor, CMFB_OutTxtColor, CMFB_MiddleColor, CMFB_MiddleLineColor, CMFB_ZBColor1,
      CMFB_ZBColor2, CMFB_OutColor0, CMFB_OutColor1, CMFB_OutColor2, CMFB_OutColor3, CMFB_OutColor4, CMFB_OutColor5,
      CMFB_OutColor6, CMFB_InColor0, CMFB_InColor1, CMFB_InColor2, CMFB_InColor3, CMFB_InColor4, CMFB_InColor5,
      CMFB_InColor6;

  // Landscape charts.
  QColor HQHeri_KPCOLOR, HQHeri_KNCOLOR, HQHeri_LEVELCOLOR;

  // How bars and lists are drawn.
  int nstyle = 0, nsysbarstyle = 0, njybarstyle = 0, nzxbarstyle = 0, portrait_nliststyle = 0;
};

// A key that fills several colours comes several times.
struct ChartColourKey {
  const char* key;
  QColor ChartColours::*colour;
};
struct ChartNumberKey {
  const char* key;
  int ChartColours::*number;
};

// Names of config/colorset.xml, and "<section>_<name>" of a skin's colour file. "HQ_ZBCOLOR1" to "HQ_ZBCOLOR6" and
// "GGK_ZBColor1" to "GGK_ZBColor6", the lines of indicators, aren't among them.
std::span<const ChartColourKey> chartFileColours();
std::span<const ChartNumberKey> chartFileNumbers();
std::span<const ChartColourKey> skinChartColours();
