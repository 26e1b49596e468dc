// One formula with its parameters and output lines, as the engine keeps it and as charts, pickers and editors read it.
//
// Desktop editions carry a record as an image of 5052 bytes; export_file.h reads it. Members that are only
// carried have no meaning here: they stand in such files and go back into them.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/text/byte_text.h"

namespace formula {
struct Program;
}  // namespace formula

struct tag_ParaInfo {
  TClibStr acParaName;  // at most 16 bytes
  float nMin = 0, nMax = 0, nStep = 0, nDefault = 0;
  std::array<float, 25> afValue{};  // in use, by the code of the period
};

struct tag_LineInfo {
  TClibStr acLineName;  // at most 16 bytes; empty for a line without a name
  std::int32_t nStyle = 0;
  std::int32_t nColor = -1;  // 0xBBGGRR, -1 for the chart's own
  std::int32_t nThick = 1;
};

struct tag_INDEXINFO {
  static constexpr int kMostParameters = 16, kMostLines = 100;
  static constexpr int kUserGroup = 15;
  // Flags of `nDelStatus`.
  static constexpr int kUserFormula = 0x2, kProtected = 0x4, kNotToBeAdded = 0x20 | 0x40, kNoSource = 0x400;

  int nIndexNo = -1;           // its number in its kind; -1 outside the store
  std::uint8_t nSet = 0;       // carried from and to export files
  TClibStr acCode;             // name, at most 14 bytes
  TClibStr acName;             // caption, at most 50 bytes
  std::uint8_t nType = 0;      // group, 0 to 15
  std::int16_t nDrawMode = 0;  // 1 over the main chart, 512 in place of its bars, all else in a pane of its own
  std::array<std::uint8_t, 2> carried{};
  std::vector<tag_ParaInfo> aPara;               // `nParaNum`, at most 16
  std::vector<tag_LineInfo> aLine;               // `nLineNum`, at most 100; the compiler makes them
  std::uint8_t nAxisType = 0, nAddXAxisNum = 0;  // only carried from and to export files, down to nFlag_Ver
  std::array<float, 4> afAddXAxis{};
  std::array<float, 6> fAxisValue{};
  std::int8_t nZBXSFlag = 0, nZBShowXS = 0;
  std::array<std::uint8_t, 2> nFlag_Ver{};
  TClibStr lpszPassword;  // at most 20 bytes; not empty: the source is protected
  TClibStr lpszDefTxt;    // source
  TClibStr lpszSecond;    // only carried from and to export files
  TClibStr lpszHelp;
  std::int32_t nDelStatus = 0;

  int nParaNum() const { return int(aPara.size()); }
  int nLineNum() const { return int(aLine.size()); }

  // Engine only: what the compiler made of the source, and the source while it is hidden.
  std::shared_ptr<const formula::Program> program;
  TClibStr sealedSource;
};
