// The colours of the screens by name. `ColourInfo` fills them.
//
// The page of a single security and its charts read some of the sections GG and HQ. All others are read by plug-ins and
// editions, which know them by these names; our other screens ask `VyrColorSet` (colour_set.h).
#pragma once

#include <QColor>
#include <span>

// Holds the screens' colours as plain QColor members, next to tables that tie the key texts of two
// sources to those members. `ColourInfo` derives from the struct, walks each table and writes
// through the member pointer, so filling goes by key and reading by name. A default QColor is
// invalid, and the filling takes that as "no colour yet": a missing key then puts in the grey,
// while a valid earlier colour stays. Exchanging red and green swaps a few members of the
// dictionary part; those of the file part keep their values, and `GetUpDownColor` chooses among
// the Default ones when asked.
struct UiColours {
  // From the scheme's dictionary.
  QColor table_BackColor, cell_setting_backColor, cell_setting_labeltextColor, cell_setting_detailtextColor,
      cell_grid_backColor, cell_grid_select_backColor, cell_grid_labeltextColor, header_setting_backColor,
      header_setting_textColor, sel_table_BackColor, table_LineColor, sel_table_LineColor, table_TextColor,
      table_Detail_TextColor, sel_table_TextColor, title_TextColor, title_BackColor, label_BackColor,
      table_Label_TextColor, table_picker_label_TextColor, hq_backColor, zx_backColor, seg_tintColor, seg_back,
      seg_line, seg_sel_back, seg_text, seg_sel_text, grid_backColor, grid_code_textColor, hq_nowPrice_LineColor,
      hq_avePrice_lineColor, hq_title_ArrowColor, hq_up_Color, hq_down_Color, hq_down_Color2, hq_level_Color,
      hq_non_Color, hq_axis_LineColor, hq_axis_textColor, hq_frame_LineColor, hq_time_textColor, hq_Positive_KLineColor,
      hq_Negative_KLineColor, hq_Level_KLineColor, hq_title_TextColor, hq_other_TextColor, hq_textColor,
      hq_zb1_LineColor, hq_zb2_LineColor, hq_zb3_LineColor, hq_zb4_LineColor, hq_zb5_LineColor, hq_zb6_LineColor,
      zx_table_TitleColor, zx_table_TextColor, zx_tabledetail_textColor, zx_table_timeTextColor, zx_table_backColor,
      hq_selected_TextColor, hq_unselected_TextColor, jy_white_textColor, jy_black_textColor,
      zx_header_select_backColor, zx_header_unselect_backColor, switch_left_textColor, switch_right_textColor,
      switch_thrumb_textColor, combox_textColor, combox_label_textColor, icon_trade_titleColor, trade_backColor,
      trade_volum_textColor, paoma_textColor, button_normal_textColor, trade_grid_backColor, welcome_textColor,
      stateBar_Color, Ggbaseinfo_backColor_up, Ggbaseinfo_backColor_down, Ggbaseinfo_backColor_level,
      Ggbaseinfo_textColor_up, Ggbaseinfo_textColor_hyup, Ggbaseinfo_textColor_hydown, Ggbaseinfo_textColor_down,
      Ggbaseinfo_textColor_level, Ggbaseinfo_textColor_level2, Ggbaseinfo_textColor_hyname, Ggbaseinfo_gqrColor,
      Ggbaseinfo_arcColor, Ggbaseinfo_textColor_hqlevel, Ggbaseinfo_textColor_zflevel, Ggbaseinfo_textColor_zfupdown,
      Ggbaseinfo_labeltextColor, Ggbaseinfo_labeltextColor2, BK_SWITCH_BackColor, BK_SWITCH_SelColor,
      BK_SWITCH_LINEColor, BK_SWITCH_SELLINEColor, BK_SWITCH_TEXTColor, BK_SWITCH_TEXTSELColor, Zxg_TitleColor,
      Zxg_TitleBackColor, Cfg_TitleColor, Cfg_TitleBackColor, Xgbut_BackColor, Xgbut_TxtColor, XgbutNum_BackColor,
      XgbutNum_TxtColor, SC_HeadTxtColor, SC_ZSNAMEColor, Zxg_ZSNAMEColor, SC_BklzgNameColor, SC_BklzgZfColor,
      SC_HgtedColor, Zxg_GGNameColor, Zxg_GGCodeColor, Sc_HeadBackColor, GG_MmpNameColor, Zxg_ZsBackColor,
      Zxg_SingleColor, Zxg_DoubleColor, Zxg_tableline, SC_MoreTxtColor, GgTrade_BackColor, GgTrade_TxtColor,
      GgTrade_TxtSelColor, Config_txtColor, Zxg_InPmColor, Txqq_GouBackColor, Txqq_GouTxtColor, Txqq_GuBackColor,
      Txqq_GuTxtColor, Txqq_DateBackColor, Txqq_DateTxtColor, Txqq_HeaderBackColor, Txqq_HeaderTxtcolor, Zx_Titlecolor,
      Zx_Timecolor, GgJy_BackColor, GgJy_editBackColor, GgJy_loginBackColor, GgJy_BuyBackColor, GgJy_SellBackColor,
      GgJy_UnloginBSBackColor, GgJy_textColor, Txqq_Header_GouBackColor, Txqq_Header_GuBackColor, Txqq_Header_TxtColor,
      Txqq_1row_Backcolor, Txqq_2row_BackColor, Txqq_Xqj_TxtColor, Txqq_Xqj_BackColor, Txqq_Header_Mid_GouBackColor,
      Txqq_Header_Mid_GuBackColor, NewStock_CodeTxtColor, GgJy_TxtFocusColor, GgJy_BuyLineColor, GgJy_SellLineColor,
      SC_ZsLineColor, SC_BkNameColor, SC_GgNameColor;

  // From the skin's colour file, section by section.
  QColor Default_Up, Default_Down, Default_Level, Default_Levelback, Default_BackColor, Default_TxtColor,
      Default_SubTxtColor, Default_CtrlTxtColor, Default_NoteTxtColor, Default_BtnbackColor, Default_BtnTxtColor,
      Default_BtnbackColor_Sel, Default_BtnTxtColor_Sel, Default_UnderlineColor, Default_BorderlineColor,
      Default_DivideColor, Default_TitleBarArrowColor, Default_BackColor_Sel, Default_OddRowBackColor,
      Default_EvenRowBackColor, Default_NameColor, Default_CodeColor, Default_PriceColor, Default_VolumeColor,
      Default_UpDownColor, Default_LedColor, Default_OtherColor, Default_AxisColor, Default_TimeColor,
      Default_AreaColor, Default_KDotColor, Default_ZBColor1, Default_ZBColor2, Default_ZBColor3, Default_CrossColor;
  // A valid ZXZS_UpDownColor from the skin is also copied to the price list of `ColourInfo`, and
  // `GetUpDownColor` then returns it for rise, fall and level alike. Without one this member still
  // holds the former colour or the grey, but the call goes by direction. So the member alone
  // doesn't tell which case holds.
  QColor ZXZS_BackColor, ZXZS_DivideColor, ZXZS_NameColor, ZXZS_PriceColor, ZXZS_UpDownColor;
  // Section and name are joined with an underscore before the lookup, so a head colour and a
  // ZXGrid colour of the same name are separate keys. `FillColorSet` itself borrows nothing from
  // the grid when a head colour is missing.
  QColor ZXGridHead_BackColor, ZXGridHead_NewStockColor, ZXGridHead_TxtColor, ZXGridHead_CtrlTxtColor,
      ZXGridHead_ArrowColor;
  // The skin can fix ZXGrid_PriceColor and ZXGrid_UpDownColor for every direction, each by itself.
  // Where it doesn't, a level change gets Default_Levelback from `GetUpDownColor` and a level
  // price gets Default_Level. ZXGrid_VolumeColor isn't in the price list, so under that key only
  // the direction counts.
  QColor ZXGrid_BackColor, ZXGrid_DivideColor, ZXGrid_BackColor_Sel, ZXGrid_NameColor, ZXGrid_CodeColor,
      ZXGrid_PriceColor, ZXGrid_VolumeColor, ZXGrid_UpDownColor, ZXGrid_OtherColor, ZXGrid_OddRowBackColor,
      ZXGrid_EvenRowBackColor;
  // The opacity of SCSCROLL_UnderlineColor stays inside the colour itself. `ColourInfo` has
  // separate opacity members only for underlines of sections that begin with GG.
  QColor SCSCROLL_BtnbackColor, SCSCROLL_BtnTxtColor, SCSCROLL_BtnbackColor_Sel, SCSCROLL_BtnTxtColor_Sel,
      SCSCROLL_CtrlTxtColor, SCSCROLL_UnderlineColor;
  QColor SCLABEL_BackColor, SCLABEL_TxtColor;
  // SCZS_UpDownColor is in the price list like ZXZS_UpDownColor. If the skin gives none, a level
  // index change gets Default_Level, because Default_Levelback is returned for the
  // ZXGrid_UpDownColor key alone.
  QColor SCZS_BackColor, SCZS_DivideColor, SCZS_NameColor, SCZS_PriceColor, SCZS_UpDownColor;
  // These keys hold two underscores, and the lookup sees only the joined text: section SCZS_HGT
  // with name NumColor and section SCZS with name HGT_NumColor would both become
  // SCZS_HGT_NumColor. If a file had both, the later entry would win.
  QColor SCZS_HGT_BackColor, SCZS_HGT_NameColor, SCZS_HGT_NumColor, SCZS_HGT_DivideColor;
  // SCBK_UpDownColor isn't in the price list. `GetUpDownColor` asked with this key ignores the
  // member and answers from the Default colours, so the skin's own colour is had only by reading
  // the member.
  QColor SCBK_BackColor, SCBK_DivideColor, SCBK_NameColor, SCBK_UpDownColor, SCBK_LedNameColor, SCBK_LedUpDownColor;
  QColor SCGridHead_BackColor, SCGridHead_DivideColor, SCGridHead_TxtColor, SCGridHead_CtrlTxtColor,
      SCGridHead_ArrowColor;
  // Four keys of this section are in the price list: price, change, volume and volume ratio. Each
  // is decided by itself, so a skin may fix the volume's colour and still let the price follow its
  // direction.
  QColor SCGrid_BackColor, SCGrid_DivideColor, SCGrid_BackColor_Sel, SCGrid_NameColor, SCGrid_CodeColor,
      SCGrid_PriceColor, SCGrid_VolumeColor, SCGrid_UpDownColor, SCGrid_LedColor, SCGrid_VolumeRatioColor,
      SCGrid_OddRowBackColor, SCGrid_EvenRowBackColor, SCGrid_MenuBackColor, SCGrid_MenuBackColor_Sel,
      SCGrid_MenuTxtColor, SCGrid_MenuTxtColor_Sel;
  QColor SCEditHead_BackColor, SCEditHead_TxtColor, SCEditHead_CtrlTxtColor;
  QColor SCEditSel_BackColor, SCEditSel_BtnbackColor, SCEditSel_BtnTxtColor, SCEditSel_BtnbackColor_Sel,
      SCEditSel_BtnTxtColor_Sel, SCEditSel_SubTxtColor, SCEditSel_DivideColor;
  QColor SCEditUnSel_BackColor, SCEditUnSel_BtnbackColor, SCEditUnSel_BtnTxtColor, SCEditUnSel_BtnbackColor_Sel,
      SCEditUnSel_BtnTxtColor_Sel, SCEditUnSel_SubTxtColor, SCEditUnSel_DivideColor;
  // SCQQHead_UpDownColor is in the price list too: a valid colour from the skin hides the
  // direction, and red-green reversal then has no effect on what `GetUpDownColor` returns for this
  // key.
  QColor SCQQHead_BackColor, SCQQHead_NameColor, SCQQHead_UpDownColor;
  QColor SCQQ_BackColor, SCQQ_BackColor_Sel, SCQQ_DivideColor, SCQQ_TxtColor;
  // `reverse_redgreen` doesn't exchange the Up and Down backgrounds here. Whoever paints with them
  // gets the file's colours whatever `breverse_redgreen` says.
  QColor SCQQTHead_UpBackColor, SCQQTHead_GouBackColor, SCQQTHead_DownBackColor, SCQQTHead_GuBackColor,
      SCQQTHead_TxtColor;
  QColor SCQQT_BackColor, SCQQT_BackColor_Sel, SCQQT_OddRowBackColor, SCQQT_EvenRowBackColor, SCQQT_TxtColor,
      SCQQT_DivideColor, SCQQT_PingQuanBackColor, SCQQT_XingQuanBackColor, SCQQT_PingQuanTxtColor,
      SCQQT_XingQuanTxtColor, SCQQT_OtherTxtColor;
  QColor ZXXGRLTitle_BackColor, ZXXGRLTitle_TxtColor;
  QColor ZXXGRLHead_BackColor, ZXXGRLHead_DivideColor, ZXXGRLHead_TxtColor;
  QColor ZXXGRL_DivideColor, ZXXGRL_BackColor, ZXXGRL_BackColor_Sel, ZXXGRL_SubTxtColor, ZXXGRL_NameColor,
      ZXXGRL_CodeColor, ZXXGRL_OtherColor, ZXXGRL_GuTxtColor;
  // `GetUpDownColor` reads two of these members itself. GGHQ1_Level is the level colour for the
  // keys GGHQ1_PriceColor and GGHQ1_UpDownColor, and GGHQ1_Down is the answer to
  // `Direction::panelFall` until red and green are exchanged, when Default_Up takes its place. Of
  // the two keys only GGHQ1_UpDownColor can be fixed by the skin for all directions.
  QColor GGHQ1_BackColor, GGHQ1_PriceColor, GGHQ1_NameColor, GGHQ1_UpDownColor, GGHQ1_Down, GGHQ1_Level,
      GGHQ1_BtnItemTxtColor, GGHQ1_TxtColor, GGHQ1_MoreTxtColor, GGHQ1_DelayTxtColor;
  QColor GGHQ2_BackColor, GGHQ2_NameColor, GGHQ2_NumColor;
  // A section of its own beside GGHQ2. `IsConfigColor` compares lengths as well as both ends,
  // which keeps them apart: GGHQ22_NameColor has 16 characters, while section GGHQ2 with name
  // NameColor makes 5 + 1 + 9 = 15.
  QColor GGHQ22_BackColor, GGHQ22_NameColor, GGHQ22_UpDownColor;
  QColor GGHQ3_BackColor, GGHQ3_NameColor, GGHQ3_NumColor;
  // The opacity of GGHQ4_UnderlineColor is also copied to GGHQ4_UnderlineColor_Alpha, as a number
  // from 0 to 1. GGHQ4_UnderlineColor2 has no such copy.
  QColor GGHQ4_LabBackColor, GGHQ4_LabTxtColor, GGHQ4_BidLabBackColor, GGHQ4_TabBackColor, GGHQ4_BtnTxtColor_Sel,
      GGHQ4_BtnTxtColor, GGHQ4_UnderlineColor, GGHQ4_UnderlineColor2, GGHQ4_TitleBackColor, GGHQ4_TextColor,
      GGHQ4_NoteTextColor, GGHQ4_IndexTextColor, GGHQ4_BackColor, GGHQ4_SelectedTextColor, GGHQ4_SelectedBackColor,
      GGHQ4_BtnFrameColor2;
  // GGHQ5_PopTxtColorUp and GGHQ5_PopTxtColorDown stay as the file gives them when red and green
  // are exchanged; a reader that must follow the exchange has to look at `breverse_redgreen`.
  QColor GGHQ5_PopBackColor, GGHQ5_PopTxtColor, GGHQ5_PopTxtColorUp, GGHQ5_PopTxtColorDown;
  // Neither GGHQ_PriceColor nor GGHQ_UpDownColor is in the price list, unlike GGHQ22_UpDownColor.
  // Passing these keys to `GetUpDownColor` gives a colour by direction, not these members.
  QColor GGHQ_BackColor, GGHQ_PriceColor, GGHQ_UpDownColor, GGHQ_LabelNameColor, GGHQ_LabelNumColor,
      GGHQ_IndustryNameColor, GGHQ_IndustryUpDownColor;
  QColor ZBSET_BackColor, ZBSET_NameTxtColor, ZBSET_MainTxtColor, ZBSET_TitleBackColor, ZBSET_TitleTxtColor,
      ZBSET_ZbTxtColor, ZBSET_HstTxtColor, ZBSET_BackColor3_sel;
  // GGBAR_UnderlineColor passes its opacity on to GGBAR_UnderlineColor_Alpha as well; the other
  // lines of this section carry theirs only within the colour.
  QColor GGBAR_BtnbackColor, GGBAR_BtnbackColor2, GGBAR_BtnbackColor3, GGBAR_BtnbackColor_Sel2, GGBAR_BtnTxtColor,
      GGBAR_BtnbackColor_Sel, GGBAR_BtnTxtColor_Sel, GGBAR_UplineColor, GGBAR_UnderlineColor, GGBAR_UnderlineColor2,
      GGBAR_BorderlineColor, GGBAR_BtnTxtColor5;
  QColor GGBARSEC_BackColor, GGBARSEC_BtnbackColor, GGBARSEC_BtnTxtColor, GGBARSEC_BtnbackColor_Sel,
      GGBARSEC_BtnTxtColor_Sel, GGBARSEC_UplineColor, GGBARSEC_UnderlineColor, GGBARSEC_UnderlineColor2,
      GGBARSEC_BorderlineColor;
  QColor GGNews_BackColor, GGNews_DivideColor, GGNews_BackColor_Sel, GGNews_TxtColor, GGNews_TimeColor;
  // GGKPanKou_PriceColor is in the price list, so a skin can give the prices here one colour.
  // GGKPanKou_VolumeColor isn't, and has to be read as a member.
  QColor GGKPanKou_BackColor, GGKPanKou_DivideColor, GGKPanKou_DivideBuyColor, GGKPanKou_DivideSellColor,
      GGKPanKou_TxtColor, GGKPanKou_PriceColor, GGKPanKou_VolumeColor, GGKPanKou_BigMountColor, GGKPanKou_TimeColor,
      GGKPanKou_TipBackColor, GGKPanKou_TipTxtColor;
  // GGK_Up, GGK_Down and GGK_Level are a set apart from the Default ones. `GetUpDownColor` never
  // returns them and `reverse_redgreen` never swaps them.
  QColor GGK_TimeColor, GGK_BackColor, GGK_NameColor, GGK_Up, GGK_Down, GGK_Level, GGK_CrossColor, GGK_AxisColor,
      GGK_VolumeColor, GGK_HstTxtColor, GGK_HstBackColor, GGK_DGTLBackColor, GGK_DGTLNameColor, GGK_DGTLVolColor,
      GGK_DGTLOtherColor, GGK_TopLineColor;
  QColor TOPBAR_BackColor, TOPBAR_TxtColor, TOPBAR_BtnTxtColor_Sel, TOPBAR_BtnTxtColor, TOPBAR_SubTxtColor,
      TOPBAR_SpanColor, TOPBAR_WindowTitleColor;
  QColor BOTTOMBAR_BtnbackColor, BOTTOMBAR_BtnbackColor_Sel, BOTTOMBAR_BtnTxtColor, BOTTOMBAR_BtnTxtColor_Sel;
  QColor Setting_BackColor, Setting_BackColor1, Setting_BackColor1_sel, Setting_DivideColor, Setting_TxtColor,
      Setting_SubTxtColor, Setting_NoteTxtColor, Setting_NoteTxtColor2, Setting_NoteTxtColor3;
  QColor SettingLeft_DivideColor, SettingLeft_TxtColor, SettingLeft_BackColor1_sel, SettingLeft_NoteTxtColor;
  QColor MsgBox_BackColor, MsgBox_BackColor2, MsgBox_BackColor3, MsgBox_DivideColor, MsgBox_DivideColor2,
      MsgBox_TxtColor, MsgBox_TxtColor2, MsgBox_TxtColor3;
  QColor Misc_LabelColor, Misc_LabelTxtColor, Misc_HintTxtColor;
  QColor Search_BackColor, Search_TxtColor, Search_NoteTxtColor;
  QColor Search_History_BackColor, Search_History_BackColor_Sel, Search_History_TxtColor, Search_History_SubTxtColor,
      Search_History_NoteTxtColor, Search_History_TypeTxtColor, Search_History_AddedTxtColor,
      Search_History_CtrlTxtColor, Search_History_DivideColor;
  QColor ZXNull_TxtColor;
  // GGKTab_UnderlineColor_Alpha follows GGKTab_UnderlineColor only if the entry is valid and not
  // marked as inherited. An inherited entry still sets the colour here but leaves the opacity
  // number as it was.
  QColor GGKTab_BtnbackColor, GGKTab_BtnTxtColor, GGKTab_BtnbackColor_Sel, GGKTab_BtnTxtColor_Sel,
      GGKTab_UnderlineColor, GGKTab_UnderlineColor2;
  QColor Level2_BtnBackColor;
  QColor Pop_News_BackColor, Pop_News_BackColor_Sel, Pop_News_TxtColor, Pop_News_DivideColor;
  QColor PZDJSZ_BackColor, PZDJSZ_TitleBackColor, PZDJSZ_TitleTextColor, PZDJSZ_BtnTxtColor, PZDJSZ_BtnBackColor,
      PZDJSZ_BtnFrameColor, PZDJSZ_BtnTxtColor_Sel, PZDJSZ_BtnBackColor_Sel, PZDJSZ_BtnFrameColor_Sel,
      PZDJSZ_ZstDjColor1, PZDJSZ_ZstDjColor2, PZDJSZ_ZstDjColor3, PZDJSZ_FxtDjColor1, PZDJSZ_TipColor;
  QColor GGCQCZ_BackColor, GGCQCZ_TitleBackColor, GGCQCZ_TitleTextColor, GGCQCZ_HeadTxtColor, GGCQCZ_TxtColor,
      GGCQCZ_TxtColor2;
  QColor GGKEX_CbxColor, GGKEX_JColor, GGKEX_BColor, GGKEX_SColor, GGKEX_TColor, GGKEX_QColor;
  QColor HQXZZBEX_SzBtnTxtColor, HQXZZBEX_AddBtnTxtColor;
  // The Up, Down and Level colours of this section are reached only as members, and hold what the
  // file gives in either setting of `breverse_redgreen`.
  QColor HQDPYDJL_BackColor, HQDPYDJL_DivideColor, HQDPYDJL_BtnBackColor, HQDPYDJL_TitleTextColor,
      HQDPYDJL_HeadTxtColor, HQDPYDJL_CtrlTxtColor, HQDPYDJL_BtnTxtColor, HQDPYDJL_BtnTxtColor_Sel, HQDPYDJL_Up,
      HQDPYDJL_Down, HQDPYDJL_Level, HQDPYDJL_NoteTxtColor, HQDPYDJL_DateColor;
};

// One table row: the text to look up and the member that receives the colour. The pointer belongs
// to `UiColours` and is applied to a `ColourInfo` through inheritance. `key` doesn't own its text,
// and is read as Latin-1.
struct UiColourKey {
  const char* key;
  QColor UiColours::*colour;
};

// Keys of the scheme's dictionary, and "<section>_<name>" of the colour file.
std::span<const UiColourKey> dictionaryColours();
// A new member needs a row in one of the two tables. The filling visits table rows only, so a
// member without one stays an invalid QColor and doesn't even get the grey.
std::span<const UiColourKey> colourFileColours();
