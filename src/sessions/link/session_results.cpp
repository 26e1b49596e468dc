/*
 * Maps a session's internal result code to an external code and a display text by indexing a fixed
 * table.
 */
#include "sessions/link/session_results.h"

#include <cstdlib>
#include <iterator>

#include "foundation/text/byte_text.h"

namespace vyr::mobile {
namespace {

struct Row {
  int externalCode;
  const char* text;
};

// A row's position is its internal code, so rows must not be reordered: 7 and -7 both give the row
// of -11.
constexpr Row kRows[] = {
    {0, "成功"},
    {-1, "失败"},
    {-2, "等待完成"},
    {-3, "创建失败"},
    {-4, "空指针"},
    {-5, "无此错误信息"},
    {-6, "内存申请失败"},
    {-11, "请求超时!"},
    {-12, "错误的指针!"},
    {-1001, "Client对象创建失败"},
    {-1002, "实例创建失败"},
    {-1003, "启动失败"},
    {-1004, "创建JOB失败"},
    {-1005, "创建连接JOB失败"},
    {-1501, "事件状态查找失败"},
    {-1502, "返回值状态查找失败"},
    {-1503, "预运行状态错误"},
    {-1504, "互斥状态重入"},
    {-1505, "事件状态错误"},
    {-1506, "正在登陆,请稍后"},
    {-1507, "未初始化"},
    {-1508, "重连"},
    {-1701, "加载配置失败"},
    {-1702, "保存配置失败"},
};
constexpr std::size_t kUnknown = 5;

}  // namespace

SessionResult sessionResult(int code) {
  // Widened first, because the absolute value of the smallest `int` does not fit an `int`.
  const std::size_t index = std::size_t(std::abs(std::int64_t(code)));
  const Row& row = kRows[index < std::size(kRows) ? index : kUnknown];
  return {row.externalCode, std::string(TClibStr::FromUTF8(row.text).view())};
}

}  // namespace vyr::mobile
