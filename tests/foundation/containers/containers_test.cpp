/*
 * Checks the map, set, list and array classes, above all where a container is changed while it is
 * walked or is its own source. Positions act as cursors: a call such as GetNext returns an entry
 * and moves the position on, and an empty position ends the walk. Wrong indexes and missing keys
 * are ignored or give an empty value.
 */
#include <gtest/gtest.h>

#include <string>

#include "foundation/containers/arrays.h"
#include "foundation/containers/hash_map.h"
#include "foundation/containers/linked_list.h"

TEST(HashMap, KeepsOrderAndLetsTheCurrentEntryGo) {
  CMap<std::string, int> map;
  for (int i = 0; i < 100; ++i) EXPECT_FALSE(map.SetAt(std::to_string(i), i));
  EXPECT_TRUE(map.SetAt("7", 700));
  int value = 0, walked = 0;
  std::string key;
  for (auto at = map.GetStartPosition(); at; ++walked) {
    map.GetNextAssoc(at, key, value);
    EXPECT_EQ(value, walked == 7 ? 700 : walked);
    // GetNextAssoc has already moved `at` on, so the entry just returned may be removed without
    // breaking the walk.
    if (value % 2) EXPECT_TRUE(map.RemoveKey(key));
  }
  EXPECT_EQ(walked, 100);
  // Of the 50 odd numbers, 7 was changed to 700 and stays, so 49 go and 51 remain.
  EXPECT_EQ(map.GetCount(), 51);
  EXPECT_FALSE(map.Lookup("9", value));
  EXPECT_EQ(map.GetValueAt("9"), 0);
  map.RemoveAll();
  EXPECT_FALSE(map.GetStartPosition());

  CSet<int*> set;
  int member;
  set.Add(&member);
  set.Add(&member);
  EXPECT_EQ(set.GetCount(), 1);
  auto at = set.GetStartPosition();
  EXPECT_EQ(set.GetNext(at), &member);
  EXPECT_FALSE(at);
  EXPECT_TRUE(set.RemoveKey(&member));
  EXPECT_FALSE(set.Lookup(&member));
}

TEST(LinkedList, InsertsFindsAndRemoves) {
  CList<int> list, other;
  EXPECT_EQ(list.RemoveHead(), 0);
  list.AddTail(9);
  for (const int value : {1, 2, 3}) other.AddTail(value);
  list.AddHead(other);
  // The list is its own source, so copying must stop at the old tail or it would never end.
  list.AddTail(list);  // 1 2 3 9 1 2 3 9
  const auto first = list.Find(2);
  // The search begins behind the given position, so it finds the second 2.
  const auto second = list.Find(2, first);
  EXPECT_EQ(list.FindIndex(5), second);
  EXPECT_FALSE(list.Find(2, second));
  EXPECT_FALSE(list.FindIndex(8));
  EXPECT_FALSE(list.FindIndex(-1));
  list.InsertAfter(first, 5);
  // An empty position means the head for InsertBefore and the tail for InsertAfter.
  list.InsertBefore({}, 0);
  list.InsertAfter({}, 10);
  list.RemoveAt(second);
  std::vector<int> values;
  for (auto at = list.GetHeadPosition(); at;) values.push_back(list.GetNext(at));
  EXPECT_EQ(values, (std::vector{0, 1, 2, 5, 3, 9, 1, 3, 9, 10}));
}

TEST(Arrays, GrowAppendAndRefuseWrongIndexes) {
  CArray<char> bytes;
  EXPECT_EQ(bytes.SetAtGrow(5, 'x'), 5);
  EXPECT_EQ(bytes[4], 0);
  EXPECT_EQ(bytes.Append("abc", 3), 6);
  // Growing may move the storage that is being copied from.
  EXPECT_EQ(bytes.Append(bytes), 9) << "from its own storage";
  EXPECT_EQ(std::string(bytes.GetData() + 5, 13), std::string("xabc\0\0\0\0\0xabc", 13));
  bytes.RemoveAt(0, 5);
  // Elements 10 to 14 do not all exist among the 13 left, so nothing is removed.
  bytes.RemoveAt(10, 5);
  bytes.RemoveAt(-1);
  bytes.SetSize(-3);
  EXPECT_EQ(bytes.GetSize(), 13);
  bytes.SetSize(2);
  // Elements that come back by growing must be zero, not the old "bc".
  bytes.SetSize(4);
  EXPECT_EQ(std::string(bytes.GetData(), 4), std::string("xa\0\0", 4));

  CArray<std::string> texts;
  texts.SetAtGrow(2, "c");
  texts.RemoveAt(0);
  EXPECT_EQ(texts.GetSize(), 2);
  EXPECT_EQ(texts[1], "c");
}
