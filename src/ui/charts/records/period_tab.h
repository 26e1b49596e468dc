// An entry of a chart's function bar: a period tab, or a row of the list behind "more".
#pragma once

#include <QString>
#include <vector>

struct EVyrSegDict1 {
  bool boemaction = false;  // `stroemaction` is valid
  bool bcfgflag = false;
  bool bsecflag = false;  // `nsecindex` is valid
  int ntypeid = -1;
  int nsecindex = 0;
  int ncustomvalue = 5;
  QString name{};  // as the user reads it
  QString html{};  // its command, such as "LAB_FXT_5"; "More" opens the list
  QString blockid{};
  QString stroemaction{};
  std::vector<EVyrSegDict1> psegarr{};  // entries below it; a copy has its own
};
