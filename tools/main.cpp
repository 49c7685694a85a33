// bake: bakes the descriptions below data/ into OUT/baked/ and OUT/assets.pack.

#include <chrono>
#include <fstream>
#include <iostream>
#include <iterator>

#include "Baker.h"

namespace {
// Reads the running executable through Linux's /proc and hashes its bytes, so a baker built from
// changed code yields another hash for bakeAll. If the file can't be opened, the hash is that of
// no bytes and no error is raised.
std::string hashOfThisProgram() {
    std::ifstream in("/proc/self/exe", std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(in), {}};
    return contentHash(std::as_bytes(std::span(bytes)));
}
} // namespace

int main(int argc, char** argv) {
    std::filesystem::path data = "data", out = "build", tools, cache;
    bool verbose = false;
    // An option that takes a value matches only if another argument follows. A closing "--data"
    // therefore falls through to the usage text and exit code 2, as an unknown option does.
    for (int i = 1; i < argc; ++i) {
        std::string option = argv[i];
        if (option == "--verbose")
            verbose = true;
        else if (option == "--data" && i + 1 < argc)
            data = argv[++i];
        else if (option == "--out" && i + 1 < argc)
            out = argv[++i];
        else if (option == "--tools" && i + 1 < argc)
            tools = argv[++i];
        else if (option == "--cache" && i + 1 < argc)
            cache = argv[++i];
        else {
            std::cerr << "usage: bake [--data DIR] [--out DIR] [--tools DIR] [--cache DIR] [--verbose]\n";
            return 2;
        }
    }
    auto start = std::chrono::steady_clock::now();
    try {
        BakeResult result =
            bakeAll({data, out / "baked", out / "assets.pack", hashOfThisProgram(), tools, cache, verbose}, bakeKinds());
        for (const std::string& error : result.errors) std::cerr << error << "\n";
        std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
        std::cout << "bake: " << result.baked << " baked, " << result.unchanged << " unchanged, " << result.removed
                  << " removed, " << result.errors.size() << " faulty, " << took.count() << " s\n";
        // Faulty descriptions are collected and printed before the summary, and give 1, as an
        // exception does; 0 means there were no errors.
        return result.errors.empty() ? 0 : 1;
    } catch (const std::exception& error) {
        std::cerr << "bake: " << error.what() << "\n";
        return 1;
    }
}
