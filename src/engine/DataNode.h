#pragma once
// Authored data as it was written, XML or JSON alike, with the place of every value for error messages.

#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// A fault in authored data: what() reads "file:line: what is wrong".
struct DataError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct DataNode {
    enum class Kind { Null, Text, Record, List };
    Kind kind = Kind::Null;
    std::string name;            // of the member or element
    std::string text;            // Kind::Text: numbers and booleans too, as written
    bool quoted = false;         // JSON: a text in quotes, not a number or boolean
    std::vector<DataNode> items; // members (Record; attributes first, then child elements) or entries (List)
    int line = 0;
    std::shared_ptr<const std::string> file;

    const DataNode* find(std::string_view member) const; // null when missing
    std::string_view textOf(std::string_view member, std::string_view fallback = {}) const;
    [[noreturn]] void fail(const std::string& what) const; // throws DataError

    static DataNode parseXml(std::string_view text, const std::string& file);
    static DataNode parseJson(std::string_view text, const std::string& file);
};
