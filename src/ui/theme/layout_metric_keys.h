// The sizes of the screens by name, in points. `PositionInfo` fills them.
//
// A name with "Font" is a font's size, its twin with "Bold" behind is 1 for a bold face; with "Height" as well it is a
// height. HP and SP are parts of a view's width, GGK's "x" names and MMPSpanLine widths of lines.
// Make it with {}: then what has no value here is 0.
//
// The page of a single security and its charts read some of the sections GG and HQ. Most others are read by plug-ins
// and editions only, which know them by these names; our other screens ask `VyrSizeSet` (size_set.h).
#pragma once

#include <span>

// Every member is a double, the flags for bold too, so that one type of member pointer in
// MetricKey reaches them all. A new size needs a member here and a row in one of the key tables,
// else reading by key passes it by. Plug-ins and editions use these names, so renaming a member
// can break them even where nothing here does.
struct LayoutMetrics {
  // Default_Font has the full set of a font: size, Bold and Height. The height is a value of its
  // own and doesn't follow the size, so a larger font may need a larger height as well.
  double Default_Height, Default_Edge, Default_Font, Default_FontBold, Default_FontHeight, Default_Space, Default_IconX,
      Default_IconY;
  // Three fonts with the full set each. SCZS below repeats these twelve names, so a wrong prefix
  // still compiles.
  double ZXZS_Height, ZXZS_FontName, ZXZS_FontNameBold, ZXZS_FontNameHeight, ZXZS_FontPrice, ZXZS_FontPriceBold,
      ZXZS_FontPriceHeight, ZXZS_FontUpDown, ZXZS_FontUpDownBold, ZXZS_FontUpDownHeight, ZXZS_Space1, ZXZS_Space2;
  double ZXGridHead_Height, ZXGridHead_Font, ZXGridHead_FontBold, ZXGridHead_Edge;
  // The height of FontCode is FontHeightCode here but FontCodeHeight in SCGrid, so the name can't
  // be built by one rule. FontPrice, FontOther and FontGroup have no height.
  double ZXGrid_Height, ZXGrid_Edge, ZXGrid_Font, ZXGrid_FontBold, ZXGrid_FontHeight, ZXGrid_FontCode,
      ZXGrid_FontCodeBold, ZXGrid_FontHeightCode, ZXGrid_Space, ZXGrid_FontPrice, ZXGrid_FontPriceBold,
      ZXGrid_FontUpDown, ZXGrid_FontUpDownBold, ZXGrid_FontUpDownHeight, ZXGrid_FontOther, ZXGrid_FontOtherBold,
      ZXGrid_FontGroup, ZXGrid_FontGroupBold;
  double SCSCROLL_Height, SCSCROLL_Font, SCSCROLL_FontBold;
  double SCLABEL_Height, SCLABEL_Edge, SCLABEL_Font, SCLABEL_FontBold, SCLABEL_Space, SCLABEL_IconX, SCLABEL_IconY;
  double SCZS_Height, SCZS_FontName, SCZS_FontNameBold, SCZS_FontNameHeight, SCZS_FontPrice, SCZS_FontPriceBold,
      SCZS_FontPriceHeight, SCZS_FontUpDown, SCZS_FontUpDownBold, SCZS_FontUpDownHeight, SCZS_Space1, SCZS_Space2;
  // The front part SCZS_HGT has an underscore of its own, and GGK_fst_xjx has one further back. A
  // key therefore can't be split at its first or last underscore; it has to be matched whole.
  double SCZS_HGT_Height, SCZS_HGT_FontName, SCZS_HGT_FontNameBold, SCZS_HGT_FontNameHeight, SCZS_HGT_FontNum,
      SCZS_HGT_FontNumBold, SCZS_HGT_FontNumHeight, SCZS_HGT_Space1;
  double SCBK_Height, SCBK_FontName, SCBK_FontNameBold, SCBK_FontNameHeight, SCBK_FontUpDown, SCBK_FontUpDownBold,
      SCBK_FontUpDownHeight, SCBK_FontLedName, SCBK_FontLedNameBold, SCBK_FontLedNameHeight, SCBK_FontLedUpDown,
      SCBK_FontLedUpDownBold, SCBK_FontLedUpDownHeight, SCBK_Space1, SCBK_Space2;
  double SCGridHead_Height, SCGridHead_Font, SCGridHead_FontBold, SCGridHead_Edge;
  // SCGrid_HeightHead and SCGridHead_Height are two separate values, and so are SCGrid_FontHead
  // and SCGridHead_Font: setting one leaves the other.
  double SCGrid_HeightHead, SCGrid_FontHead, SCGrid_FontHeadBold, SCGrid_Height, SCGrid_Edge, SCGrid_Font,
      SCGrid_FontBold, SCGrid_FontHeight, SCGrid_FontCode, SCGrid_FontCodeBold, SCGrid_FontCodeHeight, SCGrid_Space,
      SCGrid_FontPrice, SCGrid_FontPriceBold, SCGrid_FontPriceHeight, SCGrid_MenuFont, SCGrid_MenuFontBold,
      SCGrid_MenuHeight, SCGrid_MenuWidth;
  double SCQQHead_Height, SCQQHead_Edge, SCQQHead_FontName, SCQQHead_FontNameBold, SCQQHead_FontUpDown,
      SCQQHead_FontUpDownBold;
  double SCQQ_Height, SCQQ_Edge, SCQQ_Font, SCQQ_FontBold;
  double SCQQTHead_Height, SCQQTHead_Font, SCQQTHead_FontBold;
  // The same four names as SCQQ but with Edge before Height, so values copied by position would
  // land in the wrong members.
  double SCQQT_Edge, SCQQT_Height, SCQQT_Font, SCQQT_FontBold;
  // Height stands inside the font's name here: FontHeightStockName and FontHeightCode belong to
  // FontStockName and FontCode. HeightTitleBar and HeightGridHead have no Font in them and aren't
  // heights of a font.
  double ZXXGSG_HeightTitleBar, ZXXGSG_FontTitle, ZXXGSG_FontTitleBold, ZXXGSG_HeightGridHead, ZXXGSG_FontGridHead,
      ZXXGSG_FontGridHeadBold, ZXXGSG_FontNoInfo, ZXXGSG_FontNoInfoBold, ZXXGSG_FontStockName, ZXXGSG_FontStockNameBold,
      ZXXGSG_FontHeightStockName, ZXXGSG_FontCode, ZXXGSG_FontCodeBold, ZXXGSG_FontHeightCode, ZXXGSG_Space,
      ZXXGSG_FontOther, ZXXGSG_FontOtherBold;
  // The 5 belongs to the font's name, so the flag of FontPrice5 is FontPrice5Bold, not
  // FontPriceBold. FontPriceHeight goes with FontPrice; FontPrice5 has no height of its own.
  double GGHQ1_Edge, GGHQ1_SpaceTop, GGHQ1_FontPrice, GGHQ1_FontPriceBold, GGHQ1_FontPrice5, GGHQ1_FontPrice5Bold,
      GGHQ1_FontName, GGHQ1_FontNameBold, GGHQ1_FontName5, GGHQ1_FontName5Bold, GGHQ1_FontPriceHeight, GGHQ1_FontUpDown,
      GGHQ1_FontUpDownBold, GGHQ1_FontUpDownHeight, GGHQ1_Space, GGHQ1_WidthMax, GGHQ1_FontDelay, GGHQ1_FontDelayBold;
  double GGHQ2_Edge, GGHQ2_SpaceTop, GGHQ2_FontName, GGHQ2_FontNameBold, GGHQ2_FontNameHeight, GGHQ2_FontNum,
      GGHQ2_FontNumBold, GGHQ2_FontNumHeight, GGHQ2_Space1, GGHQ2_Space2;
  double GGHQ22_FontName, GGHQ22_FontNameBold, GGHQ22_SpaceTop, GGHQ22_FontNameHeight, GGHQ22_FontUpDown,
      GGHQ22_FontUpDownBold, GGHQ22_FontUpDownHeight, GGHQ22_SpaceIndustry, GGHQ22_ImgWidth;
  // These are the ten names of GGHQ2 with SpaceBottom added; the values are separate.
  double GGHQ3_Edge, GGHQ3_SpaceTop, GGHQ3_FontName, GGHQ3_FontNameBold, GGHQ3_FontNameHeight, GGHQ3_FontNum,
      GGHQ3_FontNumBold, GGHQ3_FontNumHeight, GGHQ3_Space1, GGHQ3_Space2, GGHQ3_SpaceBottom;
  double GGBAR_Height, GGBAR_Height2, GGBAR_Height3, GGBAR_Font, GGBAR_FontBold, GGBAR_Font2, GGBAR_Font2Bold;
  double GGNews_Height, GGNews_Edge, GGNews_Font, GGNews_FontBold, GGNews_FontHeight1, GGNews_FontHeight2,
      GGNews_FontTime, GGNews_FontTimeBold, GGNews_FontTimeHeight, GGNews_Space;
  // The initial values hold until others are assigned, so that these lines don't start at width 0.
  // GGK_DgtlFont starts at 13 with its flag at 0, which means a regular face of 13 points.
  double GGK_Height, GGK_Edge, GGK_fst_xjx = 1.5, GGK_fst_jjx = 1.5, GGK_drfst_xjx = 1.5, GGK_drfst_jjx = 1.5,
                               GGK_fxt_xxx = 0.75, GGK_DgtlFont = 13, GGK_DgtlFontBold;
  // The 0.5 of MMPSpanLine is one pixel on a screen with two pixels to a point.
  double GGKPanKou_Height, GGKPanKou_Font, GGKPanKou_FontBold, GGKPanKou_Font2, GGKPanKou_Font2Bold, GGKPanKou_Edge,
      GGKPanKou_MMPSpanLine = 0.5;
  double TOPBAR_Height, TOPBAR_Edge, TOPBAR_Font, TOPBAR_FontBold, TOPBAR_FontHeight, TOPBAR_IconX, TOPBAR_IconY,
      TOPBAR_Space;
  double BOTTOMBAR_Height, BOTTOMBAR_Font, BOTTOMBAR_FontBold, BOTTOMBAR_FontHeight, BOTTOMBAR_Font2,
      BOTTOMBAR_Font2Bold, BOTTOMBAR_Font2Height, BOTTOMBAR_Space;
  // The 2 is part of the section's name here, but in BOTTOMBAR_Font2 it is part of the font's:
  // BOTTOMBAR2_Font and BOTTOMBAR_Font2 are different values.
  double BOTTOMBAR2_Height, BOTTOMBAR2_IconX, BOTTOMBAR2_IconY, BOTTOMBAR2_Font, BOTTOMBAR2_FontBold, BOTTOMBAR2_Space;
  double Setting_Height, Setting_Space, Setting_Edge, Setting_IconWidth, Setting_SpaceIcon, Setting_SpaceArrow,
      Setting_FontFunc, Setting_FontFuncBold, Setting_FontDes, Setting_FontDesBold, Setting_FontGroupName,
      Setting_FontGroupNameBold, Setting_SpaceGroupName, Setting_FontBelow, Setting_FontBelowBold, Setting_SpaceBelow;
  // The names of Setting and five more: a height for FontFunc, the three values of FontFuncSub,
  // and SpaceFuncSub.
  double Setting2_Height, Setting2_Space, Setting2_Edge, Setting2_IconWidth, Setting2_SpaceIcon, Setting2_SpaceArrow,
      Setting2_FontFunc, Setting2_FontFuncBold, Setting2_FontFuncHeight, Setting2_FontFuncSub, Setting2_FontFuncSubBold,
      Setting2_FontFuncSubHeight, Setting2_SpaceFuncSub, Setting2_FontDes, Setting2_FontDesBold, Setting2_FontGroupName,
      Setting2_FontGroupNameBold, Setting2_SpaceGroupName, Setting2_FontBelow, Setting2_FontBelowBold,
      Setting2_SpaceBelow;
  // FontBottonTxt has to keep this spelling, since users of the name would no longer find it under
  // another.
  double MsgBox_TitleHeight, MsgBox_ButtonHeight, MsgBox_FontTitle, MsgBox_FontTitleBold, MsgBox_FontTxt,
      MsgBox_FontTxtBold, MsgBox_FontBottonTxt, MsgBox_FontBottonTxtBold;
  double TradeLabel_Height, TradeLabel_Font, TradeLabel_FontBold;
  // FontSub alone has a height here. WTFSHeight, InputHeight and ConfirmHeight have no Font in
  // their names and aren't heights of a font.
  double TradeComponent_Edge, TradeComponent_Space, TradeComponent_WTFSHeight, TradeComponent_InputHeight,
      TradeComponent_ConfirmHeight, TradeComponent_FontWTFS, TradeComponent_FontWTFSBold, TradeComponent_FontInput,
      TradeComponent_FontInputBold, TradeComponent_FontConfirm, TradeComponent_FontConfirmBold, TradeComponent_FontSub,
      TradeComponent_FontSubBold, TradeComponent_FontSubHeight;
  double GGBtnBar_Height;
  double ZXXGRLTitle_Height, ZXXGRLTitle_Font, ZXXGRLTitle_FontBold, ZXXGRLTitle_Edge;
  double ZXXGRLHead_Height, ZXXGRLHead_Font, ZXXGRLHead_FontBold, ZXXGRLHead_Edge;
  double ZXXGRL_Height, ZXXGRL_Edge, ZXXGRL_HeightNoInfo, ZXXGRL_FontNoInfo, ZXXGRL_FontNoInfoBold, ZXXGRL_FontName,
      ZXXGRL_FontNameBold, ZXXGRL_FontHeightName, ZXXGRL_FontCode, ZXXGRL_FontCodeBold, ZXXGRL_FontHeightCode,
      ZXXGRL_Space, ZXXGRL_FontOther, ZXXGRL_FontOtherBold, ZXXGRL_DateFont, ZXXGRL_DateFontBold;
  double Search_Height, Search_Font, Search_FontBold, Search_Edge;
  double Search_History_Height1, Search_History_Font1, Search_History_Font1Bold, Search_History_Height2,
      Search_History_Font2, Search_History_Font2Bold, Search_History_FontCode1, Search_History_FontCode1Bold,
      Search_History_FontType, Search_History_FontTypeBold, Search_History_Height3, Search_History_Font3,
      Search_History_Font3Bold, Search_History_FontAdded, Search_History_FontAddedBold;
  double ZXNull_IconX, ZXNull_Font, ZXNull_FontBold, ZXNull_Space1;
  double GGKTab_Height, GGKTab_Font, GGKTab_FontBold;
  double Pop_News_Height, Pop_News_Font, Pop_News_FontBold;
  // Shares, not points: of a view 400 wide, each of the two is 100. They mustn't be scaled as the
  // sizes are.
  double HP_Width1 = 0.25, HP_Width2 = 0.25;
  double GGUnitFXT_Width, GGUnitFXT_Font, GGUnitFXT_FontBold, GGUnitFXT_MoreWidth, GGUnitFXT_MoreImageWidth,
      GGUnitFXT_PopWidth, GGUnitFXT_PopHeight, GGUnitFXT_IconX, GGUnitFXT_IconY;
  double HQDPZSTSZ_TitleFont, HQDPZSTSZ_TitleFontBold, HQDPZSTSZ_ChartHeight, HQDPZSTSZ_TitleHeight,
      HQDPZSTSZ_IndexHeight, HQDPZSTSZ_Span1, HQDPZSTSZ_Span2, HQDPZSTSZ_TimeHeight;
  double TradeBar_LabelFont = 14, TradeBar_TxtFont = 14, TradeBar_LabelFontBold, TradeBar_TxtFontBold;

  // In no shipped file.
  double SP_Width1 = 0.33, SP_Width2 = 0.33;
  // In this style of names the flag for bold ends in _BOLDFLAG: ZX_F11 has ZX_F11_BOLDFLAG. A
  // search for Bold at the end finds none of them.
  double ZX_H, ZX_H12, ZX_FH11, ZX_FH12, ZX_F11, ZX_F12, ZX_F2, ZX_FN, ZX_FH2, ZX_FHN, ZX_DYNASIZE, ZX_F11_BOLDFLAG,
      ZX_F12_BOLDFLAG, ZX_F2_BOLDFLAG, ZX_FN_BOLDFLAG;
  // FontHorizonlNum and its Bold have an l that FontHorizonNumHeight lacks, so adding Height to
  // the font's name doesn't give the third.
  double GGHQ_Edge, GGHQ_SpaceTop, GGHQ_FontPrice, GGHQ_FontPriceBold, GGHQ_FontPriceHeight, GGHQ_FontUpDown,
      GGHQ_FontUpDownBold, GGHQ_FontUpDownHeight, GGHQ_Space, GGHQ_WidthMax, GGHQ_SpaceLeft, GGHQ_FontVerticalName,
      GGHQ_FontVerticalNameBold, GGHQ_FontVerticalNameHeight, GGHQ_FontVerticalNum, GGHQ_FontVerticalNumBold,
      GGHQ_FontVerticalNumHeight, GGHQ_SpaceVertical1, GGHQ_SpaceVertical2, GGHQ_FontIndustry, GGHQ_FontIndustryBold,
      GGHQ_FontIndustryHeight, GGHQ_FontIndustryUpDown, GGHQ_FontIndustryUpDownBold, GGHQ_FontIndustryUpDownHeight,
      GGHQ_SpaceIndustry, GGHQ_ImgWidth, GGHQ_SpaceMiddle, GGHQ_FontHorizonName, GGHQ_FontHorizonNameBold,
      GGHQ_FontHorizonNameHeight, GGHQ_FontHorizonlNum, GGHQ_FontHorizonlNumBold, GGHQ_FontHorizonNumHeight,
      GGHQ_SpaceHorizon1, GGHQ_SpaceHorizon2, GGHQ_SpaceBottom;

  // From a scheme of its own, syscfg/posinfo_6p.dict, which an edition may have.
  double sc_header_height, sc_header_arrow_left, sc_header_arrow_txtspan, sc_header_more_rightspan, LISTH_H, LISTH_F,
      EDGE_W, LIST_H, LIST_H12, LIST_F11, LIST_F12, LIST_FH11, LIST_FH12, LIST_F, SCROLL_H, SCROLL_W5, SCROLL_F, ZS_H,
      ZS_F11, ZS_F12, ZS_F13, ZS_FH11, ZS_FH12, ZS_FH13, ZS_H12, ZS_H23, BK_H, BK_F11, BK_F12, BK_F13, BK_FH11, BK_FH12,
      BK_FH13, BK_H12, BK_H23, HGT_H, HGT_F11, HGT_F12, HGT_FH11, HGT_FH12, HGT_H12, TXQQ_F, LISTF_BOLDFLAG,
      LIST_F11_BOLDFLAG, LIST_F12_BOLDFLAG, LIST_F_BOLDFLAG, SCROLL_F_BOLDFLAG, ZS_F11_BOLDFLAG, ZS_F12_BOLDFLAG,
      ZS_F13_BOLDFLAG, BK_F11_BOLDFLAG, BK_F12_BOLDFLAG, BK_F13_BOLDFLAG, HGT_F11_BOLDFLAG, HGT_F12_BOLDFLAG, GG_EDGE_W,
      GG_TOP, GG_G1_F11, GG_G1_F11_BOLDFLAG, GG_G1_F12, GG_G1_F12_BOLDFLAG, GG_G1_FH11, GG_G1_FH12, GG_G1_H12, GG_G1_W1,
      GG_G2_LEFT, GG_G2_F11, GG_G2_F11_BOLDFLAG, GG_G2_F12, GG_G2_F12_BOLDFLAG, GG_G2_FH11, GG_G2_FH12, GG_G2_H12,
      GG_G2_H0, GG_G2_FC1, GG_G2_FC1_BOLDFLAG, GG_G2_FC2, GG_G2_FC2_BOLDFLAG, GG_G2_FHC1, GG_G2_FHC2, GG_G2_HC,
      GG_G2_WC, GG_G23_H0, GG_G3_F11, GG_G3_F11_BOLDFLAG, GG_G3_FH11, GG_G3_H0, GG_G3_W0, GG_BOTTOM, GG_ZX_EDGE,
      GG_ZX_H, GG_ZX_F, GG_ZX_F_BOLDFLAG, GG_ZX_FT, GG_ZX_FT_BOLDFLAG, GG_ZX_FH1, GG_ZX_FH2, GG_ZX_FHT, GG_ZX_HT,
      GG_BTN_H, GG_BTN_F, GG_JY_H, GG_JY_W, GG_JY_W1, GG_JY_H0, GG_JY_F1, GG_JY_FK, GGQQ_NAME_H, GGQQ_NAME_F,
      GGQQ_MONTH_H, GGQQ_MONTH_F, GGQQ_HQ_HEAD_H, GGQQ_HQ_HEAD_F, GGQQ_HQ_LIST_H, GGQQ_HQ_LIST_F;
};

// Ties the text of a key to its member, so that one loop over a table can fill any LayoutMetrics.
// For a font one row can cover two members, the size and the flag. Test bold before applying it:
// using a null member pointer is undefined.
struct MetricKey {
  const char* key;
  double LayoutMetrics::*metric;
  double LayoutMetrics::*bold = nullptr;  // of a font
};

// "<group>_<name>" of syscfg/size_set.xml, and the names of the scheme of its own.
std::span<const MetricKey> sizeSetMetrics();
// A flag's name can't be derived here either: LISTF_BOLDFLAG exists, but there is no member LISTF.
std::span<const MetricKey> schemeMetrics();
