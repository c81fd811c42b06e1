#include <gtest/gtest.h>

#include "core/reuse/ObjectPool.h"
#include "engine/scene/Scenes.h"

namespace {
struct Coin : IPoolable {
  static inline int made = 0, destroyed = 0;
  int resets = 0, id = made++;
  void IReset() override { ++resets; }
  void IDestory() override { ++destroyed; }
};

TEST(ObjectPool, TheObjectFreedLastIsReusedFirst) {
  Coin::made = Coin::destroyed = 0;
  ObjectPool<Coin> pool(/*initSize=*/2, /*addSize=*/0);
  pool.Init();
  Coin& first = pool.Obtain();
  Coin& second = pool.Obtain();
  Coin& third = pool.Obtain();  // grows by one, although `addSize` is 0
  EXPECT_EQ(Coin::made, 3);
  pool.Free(&second);
  pool.Free(&second);
  EXPECT_EQ(pool.FreeSize(), 1u) << "an object that is freed twice must be stored once";
  EXPECT_EQ(&pool.Obtain(), &second);
  // Each call of `Obtain` and `Free` resets the object, even if it is free already.
  EXPECT_EQ(second.resets, 4) << "taken twice and freed twice";
  pool.FreeAll();  // frees the last taken first: `second`, `third`, `first`
  EXPECT_EQ(&pool.Obtain(), &first);
  EXPECT_EQ(&pool.Obtain(), &third);
  pool.DestoryAll();
  EXPECT_EQ(Coin::destroyed, 3);
  EXPECT_EQ(pool.FreeSize() + pool.UsedSize(), 0u);
}

struct Row : Component, IPoolable {
  void IReset() override {}
  void IDestory() override { node().destroy(); }
};

TEST(ObjectPool, DestroyedWidgetsAreNotReused) {
  ObjectPool<Row> pool(/*initSize=*/0, /*addSize=*/1);
  pool.NewObject = [] { return &Node::create("row").add<Row>(); };
  Row& freeRow = pool.Obtain();
  pool.Obtain();  // this row stays in use
  pool.Free(&freeRow);
  scenes().clear();  // destroys both rows
  pool.FreeAll();
  EXPECT_TRUE(pool.Obtain().alive());
  scenes().clear();
}
}  // namespace
