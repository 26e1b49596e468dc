#include "ui/widgets/qt_texts.h"

#include <QCoreApplication>
#include <QTranslator>
#include <map>
#include <string_view>

#include "settings/screen_texts.h"

namespace {

const std::map<std::string_view, const char*>& chineseOfQtTexts() {
  static const std::map<std::string_view, const char*> texts = {
      {"Name", "名称"},
      {"Size", "大小"},
      {"Type", "类型"},
      {"Date Modified", "修改日期"},
      {"Computer", "计算机"},
      {"Drive", "磁盘"},
      {"Folder", "文件夹"},
      {"File", "文件"},
      {"%1 File", "%1 文件"},
      {"Directories", "文件夹"},
      {"Look in:", "位置"},
      {"File &name:", "名称"},
      {"Directory:", "名称"},
      {"Files of type:", "类型"},
      {"Back", "后退"},
      {"Forward", "前进"},
      {"Parent Directory", "上一级"},
      {"Create New Folder", "新建文件夹"},
      {"New Folder", "新建文件夹"},
      {"&New Folder", "新建文件夹"},
      {"List View", "列表"},
      {"Detail View", "详细信息"},
      {"Recent Places", "最近的位置"},
      {"Show ", "显示"},
      {"Show &hidden files", "显示隐藏文件"},
      {"&Rename", "重命名"},
      {"&Delete", "删除"},
      {"Remove", "移除"},
      {"&Open", "打 开"},
      {"&Save", "保 存"},
      {"&Choose", "确 定"},
      {"Cancel", "取 消"},
      {"&Cancel", "取 消"},
      {"OK", "确 定"},
      {"&OK", "确 定"},
      {"&Yes", "是"},
      {"&No", "否"},
      {"%1\nFile not found.\nPlease verify the correct file name was given.", "%1\n找不到该文件。"},
      {"%1\nDirectory not found.\nPlease verify the correct directory name was given.", "%1\n找不到该文件夹。"},
      {"%1 already exists.\nDo you want to replace it?", "%1 已存在，要替换吗？"},
      {"Are you sure you want to delete '%1'?", "确定要删除“%1”吗？"},
      {"&Undo", "撤销"},
      {"&Redo", "重做"},
      {"Cu&t", "剪切"},
      {"&Copy", "复制"},
      {"&Paste", "粘贴"},
      {"Delete", "删除"},
      {"Select All", "全选"},
      {"&Select All", "全选"},
      {"&Step up", "增加"},
      {"Step &down", "减少"}};
  return texts;
}

class QtTexts : public QTranslator {
 public:
  using QTranslator::QTranslator;

  bool isEmpty() const override { return false; }

  QString translate(const char* context, const char* english, const char*, int) const override {
    if (qstrcmp(context, "QShortcut") == 0) return {};  // in this context "Delete" and "Back" are key names
    const auto found = chineseOfQtTexts().find(english);
    return found == chineseOfQtTexts().end() ? QString() : VyrUtil::F(QString::fromUtf8(found->second));
  }
};

}  // namespace

void translateQtTexts() { QCoreApplication::installTranslator(new QtTexts(QCoreApplication::instance())); }
