/*
 * Runs GoogleTest and turns a file's short name into a filter of suite names, because GoogleTest
 * filters by test name, not by file.
 */
#include <gtest/gtest.h>

#include <string>

/// Runs all tests, or only those of one file: `tests units` runs the tests of tests/units_test.cpp.
int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    if (argc > 1) {
        const std::string fileEnding = std::string("/") + argv[1] + "_test.cpp";
        const testing::UnitTest& allTests = *testing::UnitTest::GetInstance();
        std::string filter;
        for (int i = 0; i < allTests.total_test_suite_count(); ++i) {
            const testing::TestSuite& suite = *allTests.GetTestSuite(i);
            // The suite's first test stands for the whole suite. With `units`, a suite `Rules`
            // from "/units_test.cpp" adds "Rules.*:".
            if (std::string_view(suite.GetTestInfo(0)->file()).ends_with(fileEnding))
                filter += suite.name() + std::string(".*:");
        }
        if (filter.empty()) {
            std::cerr << "There are no tests in a file tests" << fileEnding
                      << ". To run the tests of tests/units_test.cpp, call: tests units\n";
            return 1;
        }
        // Replaces a filter that was given with --gtest_filter.
        testing::GTEST_FLAG(filter) = filter;
    }
    return RUN_ALL_TESTS();
}
