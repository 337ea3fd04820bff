#include <cstdlib>
#include <gmock/gmock.h>

// What the font library and the message bus keep for the life of the process.
extern "C" const char *__lsan_default_suppressions()
{
    return "leak:libfontconfig\nleak:libdbus\n";
}

// What a test writes need not outlast a power cut, so none waits for the disk.
extern "C" int fsync(int)
{
    return 0;
}

int main(int argc, char **argv)
{
    // No test may reach the printers of the machine that it runs on.
    setenv("CUPS_SERVER", "/nonexistent/cups.sock", 1);
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
