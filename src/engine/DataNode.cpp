/*
 * Turns XML or JSON text into one tree of DataNode values, so that later readers need not know
 * which it was. For XML, pugixml parses the whole text, then its elements are copied recursively
 * and lines worked out from offsets; the JSON reader goes forward once and counts lines on the
 * way. The nodes share one file name and carry their line, which fail() puts before a message.
 * Input that a parser refuses ends in a DataError.
 */
#include "engine/DataNode.h"

#include <algorithm>
#include <cstring>

#include <pugixml.hpp>

#include "engine/Text.h"

// Returns the first match. XML may repeat a name, and the later ones are then reached only through
// items.
const DataNode* DataNode::find(std::string_view member) const {
    for (const DataNode& item : items)
        if (item.name == member) return &item;
    return nullptr;
}

// A member that is a record, list or null also gives the fallback. The view points into the member
// or the fallback and must not outlive it.
std::string_view DataNode::textOf(std::string_view member, std::string_view fallback) const {
    const DataNode* found = find(member);
    return found && found->kind == Kind::Text ? std::string_view(found->text) : fallback;
}

void DataNode::fail(const std::string& what) const {
    throw DataError((file ? *file : std::string("?")) + ":" + std::to_string(line) + ": " + what);
}

namespace {

struct Lines {
    std::vector<std::ptrdiff_t> breaks;
    explicit Lines(std::string_view text) {
        for (std::size_t i = text.find('\n'); i != text.npos; i = text.find('\n', i + 1))
            breaks.push_back(static_cast<std::ptrdiff_t>(i));
    }
    int at(std::ptrdiff_t offset) const {
        return 1 + static_cast<int>(std::lower_bound(breaks.begin(), breaks.end(), offset) - breaks.begin());
    }
};

DataNode fromElement(const pugi::xml_node& element, const Lines& lines, const std::shared_ptr<const std::string>& file) {
    DataNode node;
    node.kind = DataNode::Kind::Record;
    node.name = element.name();
    node.line = lines.at(element.offset_debug());
    node.file = file;
    for (const pugi::xml_attribute& attribute : element.attributes()) {
        DataNode value;
        value.kind = DataNode::Kind::Text;
        value.name = attribute.name();
        value.text = attribute.value();
        value.line = node.line;
        value.file = file;
        node.items.push_back(std::move(value));
    }
    bool children = false;
    for (const pugi::xml_node& child : element.children())
        if (child.type() == pugi::node_element) {
            node.items.push_back(fromElement(child, lines, file));
            children = true;
        }
    // An element holding 2 and nothing else becomes the text 2, just like an attribute. With
    // attributes or child elements it stays a record and its own text is not kept; with nothing
    // inside it is an empty record.
    if (!children && node.items.empty() && element.first_child()) {
        node.kind = DataNode::Kind::Text;
        node.text = element.text().get();
    }
    return node;
}

class JsonReader {
public:
    JsonReader(std::string_view text, std::shared_ptr<const std::string> file) : text_(text), file_(std::move(file)) {}

    DataNode document() {
        DataNode node = value(0);
        skip();
        if (at_ < text_.size()) fail("text after the end of the document");
        return node;
    }

private:
    [[noreturn]] void fail(const std::string& what) const {
        DataNode here;
        here.file = file_;
        here.line = line_;
        here.fail(what);
    }
    void skip() { // blanks and // comments
        while (at_ < text_.size()) {
            char c = text_[at_];
            if (c == '\n') ++line_;
            if (c == ' ' || c == '\t' || c == '\r' || c == '\n')
                ++at_;
            else if (text_.substr(at_, 2) == "//")
                at_ = std::min(text_.find('\n', at_), text_.size());
            else
                break;
        }
    }
    char peek() {
        skip();
        if (at_ >= text_.size()) fail("the file ends too early");
        return text_[at_];
    }
    void expect(char c) {
        if (peek() != c) fail(std::string("expected '") + c + "' before '" + text_[at_] + "'");
        ++at_;
    }
    std::uint32_t hex4() {
        std::uint32_t c = 0;
        for (int i = 0; i < 4; ++i) {
            const char* digits = "0123456789abcdef";
            // Setting bit 0x20 makes 'A' to 'F' small and leaves digits as they are, so one table
            // serves both.
            const char* d = at_ < text_.size() ? std::strchr(digits, text_[at_] | 0x20) : nullptr;
            if (!d || !*d) fail("four hexadecimal digits must follow \\u");
            c = c * 16 + static_cast<std::uint32_t>(d - digits);
            ++at_;
        }
        return c;
    }
    std::string string() {
        expect('"');
        std::string out;
        while (true) {
            // No skip() in here: blanks and // between the quotes belong to the text. A line break
            // is refused.
            if (at_ >= text_.size() || text_[at_] == '\n') fail("the text has no closing quote");
            char c = text_[at_++];
            if (c == '"') return out;
            if (c != '\\') {
                out += c;
                continue;
            }
            char e = at_ < text_.size() ? text_[at_++] : ' ';
            static constexpr std::string_view from = "\"\\/bfnrt", to = "\"\\/\b\f\n\r\t";
            if (auto i = from.find(e); i != from.npos)
                out += to[i];
            else if (e == 'u') {
                char32_t c16 = hex4();
                // Characters above 0xFFFF come as two halves: D83D and DE00 give 0x10000 + (0x3D
                // << 10) + 0x200 = 0x1F600.
                if (c16 >= 0xD800 && c16 < 0xDC00 && text_.substr(at_, 2) == "\\u") {
                    at_ += 2;
                    c16 = 0x10000 + ((c16 - 0xD800) << 10) + (hex4() - 0xDC00);
                }
                out += text::encode({&c16, 1});
            } else
                fail(std::string("unknown escape \\") + e);
        }
    }
    // Calls itself for each entry; the depth limit turns extreme nesting into a DataError instead
    // of exhausting the stack.
    DataNode value(int depth) {
        if (depth > 100) fail("nested too deeply");
        char c = peek();
        DataNode node;
        node.file = file_;
        node.line = line_;
        if (c == '{' || c == '[') {
            char end = c == '{' ? '}' : ']';
            node.kind = c == '{' ? DataNode::Kind::Record : DataNode::Kind::List;
            ++at_;
            while (peek() != end) {
                if (!node.items.empty()) {
                    expect(',');
                    if (peek() == end) break; // a comma after the last entry is fine
                }
                std::string name;
                if (c == '{') {
                    name = string();
                    if (node.find(name)) fail(name + ": stands here twice");
                    expect(':');
                }
                node.items.push_back(value(depth + 1));
                // Set only now because value() returns a node without a name. In a list it stays
                // empty.
                node.items.back().name = std::move(name);
            }
            ++at_;
        } else if (c == '"') {
            node.kind = DataNode::Kind::Text;
            node.quoted = true;
            node.text = string();
        } else {
            std::size_t end = text_.find_first_of(",]} \t\r\n", at_);
            if (end == text_.npos) end = text_.size();
            node.text = std::string(text_.substr(at_, end - at_));
            bool word = node.text == "true" || node.text == "false" || node.text == "null";
            // Only a number's first character is checked here. 12abc passes and is refused later,
            // when a field reads it as a number.
            if (!word && !(c == '-' || (c >= '0' && c <= '9'))) fail("'" + node.text + "' is no value");
            node.kind = node.text == "null" ? DataNode::Kind::Null : DataNode::Kind::Text;
            at_ = end;
        }
        return node;
    }

    std::string_view text_;
    std::shared_ptr<const std::string> file_;
    std::size_t at_ = 0;
    int line_ = 1;
};

} // namespace

DataNode DataNode::parseXml(std::string_view text, const std::string& file) {
    auto shared = std::make_shared<const std::string>(file);
    pugi::xml_document document;
    pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
    // Needed before the result is checked, as a parse error is reported with its line too.
    Lines lines(text);
    if (!result) throw DataError(file + ":" + std::to_string(lines.at(result.offset)) + ": " + result.description());
    if (!document.document_element()) throw DataError(file + ":1: no element");
    return fromElement(document.document_element(), lines, shared);
}

DataNode DataNode::parseJson(std::string_view text, const std::string& file) {
    return JsonReader(text, std::make_shared<const std::string>(file)).document();
}
