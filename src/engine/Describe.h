#pragma once
// The description of a class's data: one list of fields serves loading, cloning and error messages.
// Include this in the .cpp file that defines describe(); headers only need "engine/Component.h".
//
// Field types: bool, int, float, std::string, Vec2/3/4, Quat (as degrees), Curve, NAMED_ENUMs, std::vector, std::array and
// std::optional of them, Ref<SceneObject or component>, std::shared_ptr<resource>, and records with a describe() of their own.
// Written in an attribute, numbers are separated by blanks and list entries by ';'. References are paths: "Child/Lamp" from the
// own object, "../Other", "/From/The/Root", "." itself, "@UI/Row" a template.

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "engine/DataNode.h"
#include "engine/Layers.h"
#include "engine/Names.h"
#include "engine/SceneObject.h"
#include "engine/io/Resources.h"

// What is needed while fields are read: where references start, and which are still to be resolved.
struct ReadContext {
    SceneObject* object = nullptr;                       // owner of the component; null for configuration records
    SceneObject* root = nullptr;                         // of the template or scene; null for a scene with several roots
    std::vector<std::function<void()>>* links = nullptr; // run once the whole tree stands
};

// Originals and their copies while a tree is cloned.
using CloneMap = std::unordered_map<const Object*, Object*>;

class Describe {
public:
    struct Field {
        std::string name;
        std::function<void(void* record, const DataNode& value, const ReadContext&)> read;
        std::function<void(void* to, const void* from, const CloneMap&)> copy;
        std::function<void*(void* record)> address; // of the value, for animations
        const std::type_info* type = nullptr;
    };
    struct Handler {
        std::string name;
        std::function<void(Component&, const Argument&)> call;
    };

    template <typename C, typename M> Describe& field(const char* name, M C::*member);
    template <typename C, typename R, typename... A> Describe& handler(const char* name, R (C::*operation)(A...));

    const std::vector<Field>& fields() const { return fields_; }
    const Field* findField(std::string_view name) const;
    const Handler* findHandler(std::string_view name) const;

    // Sets the record's fields from the members of `node`. An unknown member is a DataError, unless listed in `skip`.
    void read(void* record, const DataNode& node, const ReadContext& context,
              std::initializer_list<std::string_view> skip = {}) const;
    void copy(void* to, const void* from, const CloneMap& clones) const;

    template <typename Record> static const Describe& of() {
        static const Describe description = [] {
            Describe d;
            Record::describe(d);
            return d;
        }();
        return description;
    }

private:
    // Components travel as Component*, records as themselves.
    template <typename C> static C* cast(void* record) {
        if constexpr (std::is_base_of_v<Component, C>)
            return static_cast<C*>(static_cast<Component*>(record));
        else
            return static_cast<C*>(record);
    }
    std::vector<Field> fields_;
    std::vector<Handler> handlers_;
};

// Reads a configuration record from JSON or XML.
template <typename Record> void readRecord(Record& record, const DataNode& node) {
    Describe::of<Record>().read(&record, node, {});
}

namespace fields {

void read(bool& v, const DataNode& node, const ReadContext&);
void read(int& v, const DataNode& node, const ReadContext&);
void read(std::int64_t& v, const DataNode& node, const ReadContext&);
void read(float& v, const DataNode& node, const ReadContext&);
void read(std::string& v, const DataNode& node, const ReadContext&);
void read(Vec2& v, const DataNode& node, const ReadContext&);
void read(Vec3& v, const DataNode& node, const ReadContext&);
void read(Vec4& v, const DataNode& node, const ReadContext&); // as colour also "#rrggbb", "#rrggbbaa" and names of the theme
void read(Quat& v, const DataNode& node, const ReadContext&);
void read(Rect& v, const DataNode& node, const ReadContext&); // x y width height
void read(LayerMask& v, const DataNode& node, const ReadContext&);
void read(Curve& v, const DataNode& node,
          const ReadContext&);                       // "0 1; 0.5 2; 1 3": time and value, smooth in between; two keys: a line
std::vector<DataNode> entries(const DataNode& node); // of a list, however it was written
SceneObject* resolve(const DataNode& node, const ReadContext& context); // reference path; throws DataError

template <typename T> struct IsVector : std::false_type {};
template <typename T> struct IsVector<std::vector<T>> : std::true_type {};
template <typename T> struct IsArray : std::false_type {};
template <typename T, std::size_t N> struct IsArray<std::array<T, N>> : std::true_type {};
template <typename T> struct IsOptional : std::false_type {};
template <typename T> struct IsOptional<std::optional<T>> : std::true_type {};
template <typename T> struct IsRef : std::false_type {};
template <typename T> struct IsRef<Ref<T>> : std::true_type { using Type = T; };
template <typename T> struct IsResource : std::false_type {};
template <typename T> struct IsResource<std::shared_ptr<T>> : std::true_type { using Type = T; };
// Types that read and copy themselves: void readFrom(const DataNode&, const ReadContext&), void copyFrom(const T&, const
// CloneMap&).
template <typename T>
concept ReadsItself = requires(T& t, const DataNode& node, const ReadContext& context) {
    t.readFrom(node, context);
};
template <typename T>
concept Described = std::is_class_v<T> && !std::is_base_of_v<Component, T> && requires(Describe & d) {
    T::describe(d);
};

template <typename T>
requires(IsVector<T>::value || IsArray<T>::value || IsOptional<T>::value || IsRef<T>::value || IsResource<T>::value ||
         std::is_enum_v<T> || Described<T> || ReadsItself<T>) void read(T& v, const DataNode& node, const ReadContext& context) {
    if constexpr (ReadsItself<T>)
        v.readFrom(node, context);
    else if constexpr (IsVector<T>::value) {
        std::vector<DataNode> list = entries(node);
        v.clear();
        v.resize(list.size());
        for (std::size_t i = 0; i < list.size(); ++i) {
            if constexpr (std::is_same_v<T, std::vector<bool>>) {
                bool entry = false;
                read(entry, list[i], context);
                v[i] = entry;
            } else
                read(v[i], list[i], context);
        }
    } else if constexpr (IsArray<T>::value) {
        std::vector<DataNode> list = entries(node);
        if (list.size() != v.size()) node.fail("'" + node.name + "' needs " + std::to_string(v.size()) + " entries");
        for (std::size_t i = 0; i < list.size(); ++i) read(v[i], list[i], context);
    } else if constexpr (IsOptional<T>::value) {
        v.reset();
        if (node.kind != DataNode::Kind::Null) read(v.emplace(), node, context);
    } else if constexpr (IsRef<T>::value) {
        using Target = typename IsRef<T>::Type;
        if (node.kind == DataNode::Kind::Null || node.text.empty()) return;
        auto link = [&v, node, context] {
            SceneObject* found = resolve(node, context);
            if constexpr (std::is_same_v<Target, SceneObject>)
                v = found;
            else {
                v = found->template get<Target>();
                if (!v) node.fail("'" + node.text + "' has no component of the kind that '" + node.name + "' needs");
            }
        };
        if (context.links)
            context.links->push_back(std::move(link));
        else
            link();
    } else if constexpr (IsResource<T>::value) {
        v = node.text.empty() ? nullptr : Resources::load<typename IsResource<T>::Type>(node.text);
    } else if constexpr (std::is_enum_v<T>) {
        if constexpr (requires { valueOf<T>(std::string_view()); }) {
            if (std::optional<T> value = valueOf<T>(node.text)) {
                v = *value;
                return;
            }
        }
        node.fail("'" + node.text + "' is no value of '" + node.name + "'");
    } else {
        if (node.kind != DataNode::Kind::Record) node.fail("'" + node.name + "' must be a record");
        Describe::of<T>().read(&v, node, context);
    }
}

template <typename T> void copy(T& to, const T& from, const CloneMap& clones) {
    if constexpr (ReadsItself<T>)
        to.copyFrom(from, clones);
    else if constexpr (IsVector<T>::value && !std::is_same_v<T, std::vector<bool>>) {
        to.resize(from.size());
        for (std::size_t i = 0; i < from.size(); ++i) copy(to[i], from[i], clones);
    } else if constexpr (IsArray<T>::value) {
        for (std::size_t i = 0; i < from.size(); ++i) copy(to[i], from[i], clones);
    } else if constexpr (IsOptional<T>::value) {
        if (from)
            copy(to.emplace(), *from, clones);
        else
            to.reset();
    } else if constexpr (IsRef<T>::value) {
        auto found = clones.find(from.get());
        to = found == clones.end() ? from : T(dynamic_cast<typename IsRef<T>::Type*>(found->second));
    } else if constexpr (Described<T>) {
        if constexpr (std::is_copy_assignable_v<T>) to = from;
        Describe::of<T>().copy(&to, &from, clones);
    } else
        to = from;
}

template <typename A> std::decay_t<A> argument(const Argument& given) {
    using T = std::decay_t<A>;
    if constexpr (std::is_same_v<T, Argument>)
        return given;
    else if constexpr (std::is_pointer_v<T>) {
        auto* object = std::get_if<SceneObject*>(&given);
        return object ? *object : nullptr;
    } else if constexpr (std::is_arithmetic_v<T>) {
        return std::visit(
            [](const auto& value) -> T {
                if constexpr (std::is_arithmetic_v<std::decay_t<decltype(value)>>)
                    return static_cast<T>(value);
                else
                    return T{};
            },
            given);
    } else {
        auto* value = std::get_if<T>(&given);
        return value ? *value : T{};
    }
}

} // namespace fields

template <typename C, typename M> Describe& Describe::field(const char* name, M C::*member) {
    fields_.push_back({name,
                       [member](void* record, const DataNode& value, const ReadContext& context) {
                           fields::read(cast<C>(record)->*member, value, context);
                       },
                       [member](void* to, const void* from, const CloneMap& clones) {
                           fields::copy(cast<C>(to)->*member, cast<C>(const_cast<void*>(from))->*member, clones);
                       },
                       [member](void* record) -> void* { return &(cast<C>(record)->*member); }, &typeid(M)});
    return *this;
}

template <typename C, typename R, typename... A> Describe& Describe::handler(const char* name, R (C::*operation)(A...)) {
    static_assert(sizeof...(A) <= 1, "an operation called by name takes one argument at most");
    handlers_.push_back({name, [operation](Component& component, const Argument& given [[maybe_unused]]) {
                             (static_cast<C&>(component).*operation)(fields::argument<A>(given)...);
                         }});
    return *this;
}
