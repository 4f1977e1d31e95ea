// What the interface costs: drawing and laying out, on the screen's own renderer.
#include <string>

#include "benchmarks/figures.h"
#include "benchmarks/screen.h"
#include "engine/scene/main_loop.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"

using engine::Label;
using engine::MainLoop;
using engine::SceneObject;
using engine::Layout::RebuildNow;

namespace {

std::string Times(int count, const std::string& text) {
  std::string all;
  for (int i = 0; i < count; ++i) all += text;
  return all;
}

// Everything is drawn again, as when something moves.
void DrawWindow(benchmark::State& state) {
  // The 150 rows hold an image and a text each, which makes the 300 of the figure's name.
  Screen screen;
  screen.Make(
      "<Panel style='window' title='All'><Grid anchor='fill' margin='10' cell='120 30'>" +
      Times(150, "<Row gap='4'><Image icon='person' size='24 24'/><Text text='Gu Yan'/></Row>") +
      "</Grid></Panel>");
  for (auto _ : state) {
    // Nothing in the window changes between the runs, so each has to ask for the drawing itself.
    MainLoop::Redraw();
    MainLoop::RunFrame();
  }
}
BENCHMARK(DrawWindow)->Name("frame_300")->Unit(benchmark::kMillisecond);

void LayOutLabels(benchmark::State& state) {
  Screen screen;
  SceneObject& column =
      screen.Make("<Scroll><Column>" + Times(1000, "<Text text='Gu Yan practises the sword.'/>") +
                  "</Column></Scroll>");
  const std::vector<Label*> labels = column.GetAll<Label>();
  // Turns over in each run, so that every label gets a text that differs from its last one in
  // length and has to be measured again.
  bool longer = false;
  for (auto _ : state) {
    longer = !longer;
    for (Label* label : labels) {
      label->SetText(longer ? "Gu Yan practises the sword until nightfall, and again at dawn."
                            : "Gu Yan practises the sword.");
    }
    MainLoop::RunFrame();
    RebuildNow(*column.GetRect());
  }
}
BENCHMARK(LayOutLabels)->Name("layout_1000")->Unit(benchmark::kMillisecond);

// A screen of characters that were never drawn before.
void DrawNewText(benchmark::State& state) {
  Screen screen;
  Label& label = *screen.Make("<Text valign='top'/>").Get<Label>();
  // Each run takes the next 600 code points, so no character comes twice before the range starts
  // again.
  char32_t next = 0x4E00;
  for (auto _ : state) {
    std::string text;
    for (int i = 0; i < 600; ++i) engine::text::Append(text, next++);
    if (next > 0x9000) next = 0x4E00;
    label.SetText(text);
    MainLoop::RunFrame();
  }
}
// The number of runs is fixed because the characters are limited: 20 runs use 12,000, while 0x4E00
// to 0x9000 holds 16,896. Left to choose, the library could run on past the return to 0x4E00 and
// time characters it has already drawn.
BENCHMARK(DrawNewText)->Name("new_text")->Unit(benchmark::kMillisecond)->Iterations(20);

}  // namespace
