/*
 * Small helpers over std::filesystem and the text functions, without shared state. The folder
 * operations use the throwing forms of the library, so a refused access leaves them as an
 * exception.
 */
#include "core/spare/Extensions.h"

#include <algorithm>
#include <cxxabi.h>
#include <filesystem>
#include <memory>

#include "core/helpers/Singleton.h"
#include "engine/Text.h"

namespace fs = std::filesystem;

namespace Pim {

std::string fullTypeName(const std::type_info& type) {
    // __cxa_demangle allocates the name with malloc, hence std::free as the deleter; it gives null
    // on failure, and then the raw name is returned.
    std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    return name ? text::replace(name.get(), "::", ".") : type.name();
}

std::string IOExtentions::CreateDirIfNotExists(const std::string& dirFullPath) {
    fs::create_directories(dirFullPath);
    return dirFullPath;
}
void IOExtentions::DeleteDirIfExists(const std::string& dirFullPath) { fs::remove_all(dirFullPath); }
void IOExtentions::EmptyDirIfExists(const std::string& dirFullPath) {
    DeleteDirIfExists(dirFullPath);
    CreateDirIfNotExists(dirFullPath);
}
bool IOExtentions::DeleteFileIfExists(const std::string& fileFullPath) {
    // The first test keeps folders out, since fs::remove would also delete an empty one.
    return fs::is_regular_file(fileFullPath) && fs::remove(fileFullPath);
}
std::string IOExtentions::CombinePath(const std::string& selfPath, const std::string& toCombinePath) {
    // An absolute second path replaces the first: "a" and "/b" give "/b".
    return (fs::path(selfPath) / toCombinePath).string();
}

std::string StringExtention::Combine(const std::vector<std::string>& contents) { return text::join(contents, ""); }

bool StringExtention::IsStringOnlyContainEnglishNumber(const std::string& content) {
    auto allowed = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_'; };
    return !content.empty() && std::ranges::all_of(content, allowed);
}

std::string StringExtention::GetFileNamePath(const std::string& path) {
    const std::size_t slash = path.find_last_of("/\\");
    if (slash == std::string::npos) return "";
    const std::string name = path.substr(slash + 1);
    // Searches behind the last slash, so the dot of a folder, as in "a.b/c", does not count.
    const std::size_t dot = name.rfind('.');
    return dot == std::string::npos ? "" : name.substr(0, dot);
}

} // namespace Pim
