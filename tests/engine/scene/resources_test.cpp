/*
 * Checks how assets are found, kept and released, from three sources: a shipped folder, bundles
 * packed in memory and object pools. The fixture writes three small files into a temporary folder
 * and points Files at it, so paths given to Resources resolve there until the fixture is
 * destroyed. Tests tell a cached asset from a newly made one by comparing addresses, and use weak
 * handles to see when one is gone. The pool test works on scene objects and needs the running
 * scene that the fixture inherits.
 */
#include "engine/scene/resources.h"

#include "engine/platform/files.h"
#include "engine/render/sprite.h"
#include "engine/scene/bundle.h"
#include "engine/scene/pool.h"
#include "engine/scene/template.h"
#include "tests/engine/scene/test_scene.h"
#include "tests/support/temp_folder.h"

namespace engine {
namespace {

constexpr std::string_view kSvg =
    "<svg xmlns='http://www.w3.org/2000/svg' width='8' height='6'><rect width='8' "
    "height='6'/></svg>";

class ResourceTest : public SceneTest {
 protected:
  ResourceTest() {
    // Has to be read before SetFolders below replaces it, as the destructor puts this value back.
    before_ = Files::ShippedFolder();
    Files::MakeFolder(folder_ / "Ui/Faces");
    Files::Write(folder_ / "Ui/Bell.xml", "<Object name='bell'/>");
    Files::Write(folder_ / "Ui/notes.txt", "ding");
    Files::Write(folder_ / "Ui/Faces/smile.svg", kSvg);
    Files::SetFolders({.shipped = folder_.Path()});
  }
  ~ResourceTest() override {
    // Drops what was cached from the temporary folder, so that a later test with the same paths
    // doesn't get it.
    Resources::ReleaseUnused();
    Files::SetFolders({.shipped = before_});
  }

 private:
  // Members are destroyed after the destructor's body, so Files no longer points at this folder
  // when it goes.
  const TempFolder folder_;
  std::string before_;
};

TEST_F(ResourceTest, AreFoundWithoutCaseAndEndingAndMadeByTheirKind) {
  EXPECT_EQ(Resources::Load<Template>("res://ui/BELL")->Name(), "bell");
  EXPECT_EQ(Resources::Load<TextAsset>("ui/Notes.txt")->text, "ding");
  EXPECT_EQ(Resources::Load<Sprite>("ui/faces/smile")->Size(), (Vec2{8, 6}));
  // A folder loads as an atlas whose sprites go by their file names without ending.
  EXPECT_TRUE(Resources::Load<SpriteAtlas>("ui/faces")->Find("smile"));
  EXPECT_FALSE(Resources::Load<Sprite>("ui/notes"));  // of another kind
  EXPECT_TRUE(errors.empty());

  // A missing file, an empty path, a path that climbs out of the root, and a file used as a
  // folder. Exists and Load together log one error for each.
  for (const char* path : {"ui/none", "", "../Ui/Bell", "ui/bell/x"}) {
    errors.clear();
    EXPECT_FALSE(Resources::Exists(path)) << path;
    EXPECT_FALSE(Resources::Load(path)) << path;
    EXPECT_EQ(errors.size(), 1u) << path;
  }
}

TEST_F(ResourceTest, AreKeptWhileSomebodyOwnsThem) {
  const Ref<Object> bell = Resources::Load("ui/Bell");
  // The reference returned by Load dies with this statement, so nothing but the cache owns the
  // notes afterwards.
  Weak<Object> notes(Resources::Load("ui/notes").get());
  EXPECT_EQ(Resources::Load("UI/bell.xml").get() == bell.get(),
            false);  // another key, as asked for
  Resources::ReleaseUnused();
  EXPECT_EQ(Resources::Load("ui/Bell").get(), bell.get());
  EXPECT_FALSE(notes);
  Resources::Unload(bell);
  // The local bell still holds the old object, so its address can't be reused and a different
  // pointer proves a fresh load.
  EXPECT_NE(Resources::Load("ui/Bell").get(), bell.get());
}

TEST_F(ResourceTest, LoadOverFrames) {
  struct Loader : Script {
    Ref<Object> loaded, missing;
    bool done = false;
    static Task<> Load(Weak<Loader> self) {
      const Task<Ref<Object>> found = Resources::LoadOverFrames("ui/notes");
      self->loaded = co_await found;
      const Task<Ref<Object>> none = Resources::LoadOverFrames("ui/none");
      self->missing = co_await none;
      self->done = true;
    }
  };
  Loader* loader = SceneObject::Create("loader")->Add<Loader>();
  loader->StartTask(Loader::Load(loader));
  EXPECT_FALSE(loader->loaded);
  // The cap makes a load that never finishes fail the test after some 2 seconds of sleeping
  // instead of hanging it.
  for (int i = 0; i < 2000 && !loader->done; ++i) {
    MainLoop::RunFrame();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  ASSERT_TRUE(loader->loaded);
  EXPECT_EQ(loader->loaded.get(), Resources::Load("ui/notes").get());
  EXPECT_FALSE(loader->missing);
}

// ---- bundles ----

TEST_F(ResourceTest, BundlesGiveAssetsAndScenesUntilTheyAreUnloaded) {
  const Ref<Bundle> bundle = Bundle::Read(Bundle::Pack({
      {"ui/Bell.xml", CopyBytes("<Object name='bundled'/>")},
      {"faces/smile.svg", CopyBytes(kSvg)},
      {"scenes/bundled.xml", CopyBytes("<Scene name='bundled'/>")},
  }));
  // Inside a bundle the file name is enough: "bell" finds ui/Bell.xml, with folder, case and
  // ending left out.
  EXPECT_EQ(bundle->LoadAs<Template>("bell")->Name(), "bundled");
  const Ref<Sprite> smile = bundle->LoadAs<Sprite>("Smile.svg");
  EXPECT_EQ(smile->Size(), (Vec2{8, 6}));
  EXPECT_EQ(bundle->Load("smile").get(), smile.get());
  EXPECT_FALSE(bundle->Load("frown"));
  EXPECT_TRUE(SceneManager::Open("bundled"));

  const Weak<Sprite> handle(smile);
  // With true, assets go even while somebody owns them: smile still holds a reference here, yet
  // the weak handle empties. Don't use smile after this line.
  bundle->Unload(true);
  EXPECT_FALSE(handle);
  EXPECT_FALSE(bundle->Load("bell"));
  EXPECT_FALSE(SceneManager::Exists("bundled"));
}

TEST(Bundles, DamagedOnesAreRefused) {
  // The second file has no bytes but still counts as an entry.
  const Bytes whole = Bundle::Pack({{"a.txt", CopyBytes("hello")}, {"b.txt", {}}});
  EXPECT_EQ(Bundle::Read(whole)->Names().size(), 2u);
  EXPECT_EQ(Bundle::Read(whole)->LoadAs<TextAsset>("a")->text, "hello");
  for (size_t length : {size_t{0}, size_t{5}, size_t{9}, size_t{21}, whole.size() - 1}) {
    EXPECT_THROW(Bundle::Read(Bytes(whole.begin(), whole.begin() + static_cast<long>(length))),
                 std::runtime_error)
        << length;
  }
  // As an unsigned 64-bit number, eight bytes of 0xFF are the greatest value there is. Adding an
  // offset to it would wrap round to something small, so the reader can't rely on such a sum to
  // find the end.
  Bytes huge = whole;
  for (int i = 12; i < 20; ++i) huge[static_cast<size_t>(i)] = 0xFF;  // a length beyond all memory
  EXPECT_THROW(Bundle::Read(huge), std::runtime_error);
}

// ---- pools ----

TEST_F(ResourceTest, PoolsGiveBackWhatWasReturnedFirst) {
  ObjectPool pool;
  int taken = 0;
  pool.onTake = [&](SceneObject&) { ++taken; };
  // The original is inactive, yet what Take makes from it is active and bears the pool's key as
  // its name.
  SceneObject* original = SceneObject::Create("original", nullptr, false);
  pool.Register("fx/spark", *original);

  SceneObject* a = pool.Take("fx/spark");
  SceneObject* b = pool.Take("fx/spark");
  SceneObject* c = pool.Take("fx/spark");
  EXPECT_EQ(taken, 0);  // new ones
  EXPECT_EQ(a->Name(), "fx/spark");
  EXPECT_TRUE(a->IsActiveInScene());

  // Left running on purpose: the trip through the pool has to end it, which the idle check below
  // confirms.
  Tween::Start(MoveToX(b, 10, 1));
  // b is returned twice but must be queued once. The order is c, b, a, so with c destroyed the
  // next one out is b.
  for (SceneObject* object : {c, b, a, b}) pool.Return(object);
  EXPECT_FALSE(a->IsActive());
  c->Destroy();
  EXPECT_EQ(pool.Take("fx/spark"), b);  // the dead one is skipped
  EXPECT_TRUE(b->IsActive());
  EXPECT_EQ(taken, 1);
  MainLoop::RunFrame();
  EXPECT_TRUE(Tween::IsIdle());

  b->SetName("fx/star");
  pool.Return(b);
  // Just a is left here. Return files an object under its present name, so b went to "fx/star",
  // which can be taken although nothing was registered for it.
  EXPECT_EQ(pool.IdleCount("fx/spark"), 1);
  EXPECT_EQ(pool.Take("fx/star"), b);
  EXPECT_FALSE(pool.Take("fx/unknown"));
}

}  // namespace
}  // namespace engine
