// What the program knows about itself and the machine it runs on.
#pragma once

#include <cstdint>
#include <string>

namespace engine {

class Device {
 public:
  // The program; set once by the application, before anything asks.
  struct Program {
    std::string id = "org.quillmere.game";
    std::string name = "Quillmere";
    std::string version = "1.0.0";
    int build = 0;
  };
  static const Program& GetProgram();
  static void SetProgram(Program program);

  // The machine.
  static std::string Platform();          // "Linux"
  static std::string Model();             // "ThinkPad X1", or the processor's kind when unknown
  static std::string Name();              // the host name
  static std::string OperatingSystem();   // "Debian GNU/Linux 12 (bookworm)"
  static std::int64_t AllocatedMemory();  // bytes that the program holds now

  // Made at random once and kept in the persistent folder: 32 lower-case hexadecimal digits.
  static std::string UniqueId();

  // The system's language as a code: 6 Chinese, 10 English, 40 simplified Chinese. Others are
  // English, which everybody gets who has neither.
  static int Language();

  // Dots per inch of the screen; what is reported as nonsense reads as 160.
  static float Dpi();
  static void SetDpi(float dpi);  // 0: ask the system

  // Opens a web address in the browser. Only http and https; false when it can't be opened.
  static bool OpenUrl(const std::string& url);
};

}  // namespace engine
