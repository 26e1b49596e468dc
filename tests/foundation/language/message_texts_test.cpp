#include "foundation/language/message_texts.h"

#include <gtest/gtest.h>

#include "support/test_folders.h"

TEST(MessageTexts, ComeFromTheShippedFile) {
  const TestFolders folders;
  EXPECT_EQ(CMLangMngr::LoadString(20091).ToUTF8(), "连接服务器失败");
  EXPECT_EQ(CMLangMngr::LoadString(65536 + 20091), CMLangMngr::LoadString(20091));
  EXPECT_EQ(CMLangMngr::LoadString(20300, 24).ToUTF8(), "通讯引擎创建失败(24)");
  EXPECT_EQ(CMLangMngr::LoadString(1), "");
}
