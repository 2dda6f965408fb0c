#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

// Ends the program without taking it apart: threads of the web engine may still be at work then.
int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    const int result = RUN_ALL_TESTS();
    std::fflush(nullptr);
    std::_Exit(result);
}
