/*
 * Checks the functions on path texts, which work without touching the disk, and then copying,
 * emptying, reading and finding files in a temporary folder. The last test covers functions that
 * keep the names and results of Windows calls, including threads and atomic counters. Paths may
 * use both kinds of slashes. Where files are copied or deleted, the tests look at what must not
 * have changed as well as at the result.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "foundation/system/files.h"
#include "foundation/system/path_texts.h"
#include "foundation/system/platform_calls.h"
#include "support/test_folders.h"

namespace fs = std::filesystem;

TEST(PathTexts, TakePathsApart) {
  // Either slash separates folders, and the last one stays part of the folder.
  EXPECT_EQ(clibGetParentDir("a/b\\c.txt"), "a/b\\");
  EXPECT_EQ(clibGetParentDir("c.txt"), "");
  EXPECT_EQ(clibGetFileName("a/b/"), "");
  EXPECT_EQ(clibGetFileTitle("dir.d/archive.tar.gz"), "archive.tar");
  // The dot at the start counts as the beginning of the extension, so no title is left.
  EXPECT_EQ(clibGetFileTitle(".hidden"), "");
  EXPECT_EQ(clibGetFileExt("dir.d/archive.tar.gz"), "gz");
  // A dot in the name of a folder must not be taken for an extension.
  EXPECT_EQ(clibGetFileExt("dir.d/archive"), "");
  // The search goes on behind the inserted text; otherwise the new "XX" would be replaced again
  // without end.
  EXPECT_EQ(clibReplaceAll("aXbX", "X", "XX"), "aXXbXX");
}

TEST(PathTexts, Resolve) {
  // Relative paths start at "/app/bin/", absolute ones ignore it. Quotes, blanks around the parts
  // and doubled slashes go, and "..." climbs two levels. Climbing stops at the root: of the four
  // steps in "../../../../x" two are used up by app and bin, and the other two stay in the result.
  // A ".." at the very end is not resolved either.
  const struct {
    const char* path;
    const char* resolved;
  } cases[] = {{"../etc/x.ini", "/app/etc/x.ini"},
               {"/etc/./x.ini", "/etc/x.ini"},
               {"\" a / b.ini \"", "/app/bin/a/b.ini"},
               {"sub\\\\x.ini", "/app/bin/sub/x.ini"},
               {"a/..", "/app/bin/a/.."},
               {".../x", "/x"},
               {"/../x", "/../x"},
               {"../../../../x", "/../../x"},
               {".hidden", "/app/bin/.hidden"},
               {"//server/a/../b", "//server/b"},
               {"C:\\a\\..\\b", "C:/b"},
               {"", "/app/bin/"}};
  for (const auto& [path, resolved] : cases) EXPECT_EQ(clibResolvePath("/app/bin/", path), resolved) << path;
  // The double slash at the start marks a server and stays, while later ones become one. Blanks
  // inside a name are kept, and a closing slash is added.
  EXPECT_EQ(clibMakeDirPath(" //srv \\ a b//c"), "//srv/a b/c/");
  EXPECT_EQ(clibMakeDirPath(" "), "");
}

TEST(PathTexts, MatchWildcards) {
  EXPECT_TRUE(clibMatchWildcard("abc", "a?c"));
  // The star must try again: the first "bc" matches the pattern but leaves text over, so it has to
  // go on to the second.
  EXPECT_TRUE(clibMatchWildcard("abcbc", "*bc"));
  // No pattern at all matches everything.
  EXPECT_TRUE(clibMatchWildcard("abc", nullptr));
  EXPECT_TRUE(clibMatchWildcard("", "*"));
  EXPECT_FALSE(clibMatchWildcard("abc", "A*"));
  EXPECT_FALSE(clibMatchWildcard("abc", "abc?"));
  // As on Windows, "*.*" also means names without a dot.
  EXPECT_TRUE(clibMatchFileName("README", "*.*"));
  EXPECT_FALSE(clibMatchFileName("a.zip", "*.ZIP"));
}

TEST(Files, AreCopiedWholeOrNotAtAll) {
  const TestFolders folders;
  const std::string source = folders.write("a/big", std::string(700'000, 'x') + "end");
  const std::string target = folders.root() + "/copy";
  fs::permissions(source, fs::perms::owner_read | fs::perms::owner_write);
  EXPECT_TRUE(CopyFile(source, target, false));
  EXPECT_EQ(TestFolders::read(target), TestFolders::read(source));
  EXPECT_EQ(fs::status(target).permissions(), fs::status(source).permissions());
  EXPECT_FALSE(CopyFile(source, target, true));
  // Copying a file onto itself must not empty it before it is read; the size is checked below.
  EXPECT_TRUE(CopyFile(source, source, false));
  EXPECT_EQ(fs::file_size(source), 700'003u);
  EXPECT_FALSE(CopyFile(folders.root() + "/missing", folders.root() + "/none", false));
  EXPECT_FALSE(clibFileExists(folders.root() + "/none"));
}

TEST(Files, AreCopiedIntoTheirOwnFolderOnce) {
  const TestFolders folders;
  folders.write("a/x", "1");
  folders.write("a/.hidden", "2");
  folders.write("a/sub/y", "3");
  // The target lies inside the source, so the copy must not pick up what it has just made, or it
  // would go on inside itself. Hidden files are not matched by the star here.
  EXPECT_TRUE(clibCopyFiles(folders.root() + "/a/*", folders.root() + "/a/sub/inner/", false));
  EXPECT_EQ(TestFolders::read(folders.root() + "/a/sub/inner/x"), "1");
  EXPECT_EQ(TestFolders::read(folders.root() + "/a/sub/inner/sub/y"), "3");
  EXPECT_FALSE(clibFileExists(folders.root() + "/a/sub/inner/sub/inner"));
  EXPECT_FALSE(clibFileExists(folders.root() + "/a/sub/inner/.hidden"));
}

TEST(Files, EmptyingKeepsHiddenFilesAndWhatLinksPointTo) {
  const TestFolders folders;
  const std::string outside = folders.write("outside/kept", "1");
  folders.write("cache/a", "");
  folders.write("cache/sub/b", "");
  folders.write("cache/.hidden", "");
  // Emptying must remove the link itself and not follow it, or the file outside the folder would
  // be lost.
  fs::create_directory_symlink(folders.root() + "/outside", folders.root() + "/cache/link");
  clibEmptyDirectory(folders.root() + "/cache");
  // Unlike the copying above, findFiles does list hidden names, so it can show that just this one
  // is left.
  const auto left = foundation::findFiles(folders.root() + "/cache/*");
  ASSERT_EQ(left.size(), 1u);
  EXPECT_EQ(left[0].name, ".hidden");
  EXPECT_TRUE(clibFileExists(outside));
}

TEST(Files, AreReadWholeUpToALimit) {
  const TestFolders folders;
  const std::string path = folders.write("x", "12345");
  EXPECT_EQ(foundation::readFile(path), "12345");
  // A file above the limit gives nothing, not its first 4 bytes.
  EXPECT_EQ(foundation::readFile(path, 4), std::nullopt);
  EXPECT_EQ(foundation::readFile(folders.root()), std::nullopt);
}

TEST(PlatformCalls, SayWhatHappened) {
  const TestFolders folders;
  const std::string folder = folders.root() + "/made", file = folder + "/x";
  EXPECT_TRUE(CreateDirectory(folder));
  EXPECT_FALSE(CreateDirectory(folder));
  folders.write("made/x", "12345");
  // The values are those of Windows: 16 for a folder and 128 for an ordinary file. At the end, 0
  // stands for a path that does not exist.
  EXPECT_EQ(GetFileAttributes(folder), 16u);
  EXPECT_EQ(GetFileAttributes(file), 128u);
  FILE* open = fopen(file.c_str(), "rb");
  EXPECT_EQ(_filelength(fileno(open)), 5);
  fclose(open);
  _finddata_t found;
  const std::intptr_t search = _findfirst(folder + "/*", &found);
  // The first match is the file, so "." and ".." do not turn up in the search.
  EXPECT_EQ(folder + '/' + found.name, file);
  EXPECT_EQ(_findnext(search, &found), -1);
  EXPECT_EQ(_findclose(search), 0);
  FINDDATA data;
  // Closing succeeds only if the search found something, so one check covers both calls.
  EXPECT_TRUE(FindClose(FindFirstFile(folder + "/*", &data)));
  EXPECT_EQ(std::pair(data.attributes, data.sizeLow), std::pair(128u, 5u));
  EXPECT_FALSE(FindClose(FindFirstFile(folder + "/no*", &data)));
  // A folder with a file in it cannot be removed, so the file has to go first.
  EXPECT_FALSE(RemoveDirectory(folder));
  EXPECT_TRUE(DeleteFile(file));
  EXPECT_TRUE(RemoveDirectory(folder));
  EXPECT_EQ(GetFileAttributes(folder), 0u);

  // A folder cannot be loaded as a library, and looking up a name in the failed result must give
  // nothing.
  EXPECT_FALSE(GetProcAddress(LoadLibrary(folder), "main"));

  std::int32_t number = INT32_MAX;
  const auto increment = [](void* counter) -> void* {
    InterlockedIncrement(static_cast<std::int32_t*>(counter));
    return counter;
  };
  void* result = nullptr;
  // Joining waits for the thread and passes on the pointer it returned, so `number` can be read
  // afterwards without a race.
  EXPECT_TRUE(clibJoinThread(clibCreateThread(increment, &number), &result));
  EXPECT_EQ(result, &number);
  // Adding 1 to the largest value wraps round to the smallest.
  EXPECT_EQ(number, INT32_MIN);
  // InterlockedExchangeAdd and InterlockedExchange return the value from before the change,
  // InterlockedDecrement the one after it: 7 becomes 6.
  EXPECT_EQ(InterlockedExchangeAdd(&number, 5), INT32_MIN);
  EXPECT_EQ(InterlockedExchange(&number, 7), INT32_MIN + 5);
  EXPECT_EQ(InterlockedDecrement(&number), 6);
}
