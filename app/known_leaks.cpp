// What the desktop's own libraries never give back is no leak of ours: the build with sanitizers
// would end every program that had a window with an error.
#ifdef __SANITIZE_ADDRESS__

extern "C" {
const char* __lsan_default_suppressions();
const char* __lsan_default_suppressions() { return "leak:libdbus-1\nleak:libasound\n"; }
const char* __lsan_default_options();
const char* __lsan_default_options() { return "print_suppressions=0"; }
}

#endif
