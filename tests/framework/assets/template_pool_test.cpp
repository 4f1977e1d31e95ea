/*
 * Checks that a pool makes objects from the template files below its prefix and hands a returned
 * object out again.
 */
#include "framework/assets/template_pool.h"

#include "tests/framework/assets/assets_test.h"

namespace {

using engine::SceneObject;

class TemplatePoolTest : public AssetsTest {
 protected:
  TemplatePoolTest() {
    Write("entities/rock.xml", "<Object name=\"boulder\"/>");
    pool.prefix = "res://entities/";
  }
  TemplatePool pool;
};

TEST_F(TemplatePoolTest, ObjectsAreMadeFromTheFolderOfThePool) {
  SceneObject* rock = pool.Take("rock");
  ASSERT_TRUE(rock);
  // The name asked for wins over the "boulder" in the file.
  EXPECT_EQ(rock->Name(), "rock");
  EXPECT_EQ(pool.Take("tree"), nullptr);
}

TEST_F(TemplatePoolTest, WhatNobodyUsesLiesBelowTheRoot) {
  // The shed is inactive, so the last check holds only if Take brings the rock out from under it.
  SceneObject* shed = SceneObject::Create("shed", nullptr, false);
  pool.root = shed;
  SceneObject* rock = pool.Take("rock");
  EXPECT_TRUE(rock->IsActiveInScene());
  pool.Return(rock);
  EXPECT_EQ(rock->Parent(), shed);
  EXPECT_EQ(pool.Take("rock"), rock);
  EXPECT_TRUE(rock->IsActiveInScene());
}

}  // namespace
