// JSON for plain structs. One line behind a struct names its members, and the compiler checks their number:
//
//   struct Account { int32_t id = 0; std::string name; };
//   JSON_RECORD(Account, id, name)
//
//   Account account = FromJson<Account>(text);   // throws JsonError
//   std::string text = ToJson(account);          // members in this order, no spaces
//
// Names match exactly, unknown members are ignored, missing ones keep their default, a null text reads as "".
// A member whose absence matters is a std::optional. Empty or malformed text is an error, never an empty record.
#pragma once

#include <concepts>
#include <cstdint>
#include <limits>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <variant>
#include <vector>

#include "base/Color.h"
#include "base/EnumNames.h"
#include "base/ForEach.h"
#include "base/Vector.h"

// Says where in the text and why: `guilds[3].name: expected a text`.
class JsonError : public std::runtime_error {
  using runtime_error::runtime_error;
};

// Any JSON, for the places where no struct fits.
class JsonValue {
 public:
  using Array = std::vector<JsonValue>;
  using Object = std::vector<std::pair<std::string, JsonValue>>;

  JsonValue();
  JsonValue(std::same_as<bool> auto value) : value_(value) {}
  JsonValue(std::signed_integral auto value) : value_(static_cast<int64_t>(value)) {}
  JsonValue(std::unsigned_integral auto value)
    requires(!std::same_as<decltype(value), bool>)
      : value_(static_cast<uint64_t>(value)) {}
  JsonValue(double value) : value_(value) {}
  JsonValue(std::string value) : value_(std::move(value)) {}
  JsonValue(const char* value) : value_(std::string(value)) {}
  JsonValue(Array value);
  JsonValue(Object value);
  // Here they would cost every file that includes this one.
  JsonValue(const JsonValue&);
  JsonValue(JsonValue&&) noexcept;
  JsonValue& operator=(const JsonValue&);
  JsonValue& operator=(JsonValue&&) noexcept;
  ~JsonValue();

  static JsonValue Parse(std::string_view text);  // throws JsonError
  std::string ToText() const;

  bool IsNull() const { return std::holds_alternative<std::monostate>(value_); }
  template <class T>
  const T* As() const {
    return std::get_if<T>(&value_);
  }
  template <class T>
  T* As() {
    return std::get_if<T>(&value_);
  }
  // Null when this is no object or has no such member.
  const JsonValue* Find(std::string_view name) const;
  std::string_view KindName() const;

 private:
  std::variant<std::monostate, bool, int64_t, uint64_t, double, std::string, Array, Object> value_;
};

// A text in quotes. Control characters and U+2028/U+2029 are escaped; "/" and letters beyond ASCII stay.
std::string JsonString(std::string_view text);
template <std::same_as<std::optional<std::string>> Text>
std::string JsonString(const Text& text) {
  return text ? JsonString(std::string_view(*text)) : "null";
}

// For files that people write: unknown members and names that stand twice are errors too.
enum class JsonMembersAllowed { Any, KnownOnly };

template <class T>
struct JsonField {
  std::string_view name;
  T member;
};

// Nothing here is instantiated for a file that neither reads nor writes the record: headers full of records stay
// cheap. The names of the binding are as many as the record has members, or the compiler says so.
#define JSON_RECORD(Type, ...)                                               \
  template <class Visit>                                                     \
  void VisitJsonMembers(const Type*, const Visit& visit) {                   \
    FOR_EACH(JSON_RECORD_MEMBER, Type, __VA_ARGS__)                          \
  }                                                                          \
  [[maybe_unused]] constexpr auto JsonFirstMemberOf(const Type*) {           \
    return JSON_RECORD_FIRST(Type, __VA_ARGS__, );                           \
  }                                                                          \
  [[maybe_unused]] inline void JsonNamesEveryMemberOf(const Type& record) {  \
    [[maybe_unused]] const auto& [__VA_ARGS__] = record;                     \
  }
#define JSON_RECORD_MEMBER(Type, Member) visit(#Member, &Type::Member);
#define JSON_RECORD_FIRST(Type, Member, ...) JsonField{#Member, &Type::Member}

template <class T>
concept JsonRecord = requires(const T* record) { JsonFirstMemberOf(record); };

namespace json_detail {

struct Reader {
  JsonMembersAllowed allowed = JsonMembersAllowed::Any;
  std::string place;  // of the value being read

  [[noreturn]] void Fail(std::string_view reason) const;
  [[noreturn]] void FailExpected(std::string_view expected, const JsonValue& found) const;

  // Reads one part of a value, with its name added to the place while that lasts.
  template <class T>
  void ReadPart(const std::string& part, const JsonValue& from, T& to) {
    const size_t length = place.size();
    place += part;
    Read(from, to);
    place.resize(length);
  }

  void Read(const JsonValue& from, bool& to) const;
  void Read(const JsonValue& from, std::string& to) const;
  void Read(const JsonValue& from, float& to) const;
  void Read(const JsonValue& from, double& to) const;
  void Read(const JsonValue& from, Vec2& to) const;   // [x, y]
  void Read(const JsonValue& from, Color& to) const;  // "#RRGGBB" or "#RRGGBBAA"
  void Read(const JsonValue& from, JsonValue& to) const { to = from; }
  int64_t Whole(const JsonValue& from, int64_t least, int64_t most) const;

  template <std::integral T>
  void Read(const JsonValue& from, T& to) const {
    if constexpr (std::is_same_v<T, uint64_t>) {
      if (const auto* large = from.As<uint64_t>()) {
        to = *large;
        return;
      }
    }
    constexpr auto most = static_cast<uint64_t>(std::numeric_limits<T>::max());
    to = static_cast<T>(Whole(from, static_cast<int64_t>(std::numeric_limits<T>::min()),
                              most > INT64_MAX ? INT64_MAX : static_cast<int64_t>(most)));
  }

  // By name where the enumeration has names, else and also by number.
  template <class T>
    requires std::is_enum_v<T>
  void Read(const JsonValue& from, T& to) const {
    if constexpr (NamedEnum<T>) {
      if (const auto* name = from.As<std::string>()) {
        const auto value = EnumFromName<T>(*name);
        if (!value) Fail("unknown name \"" + *name + '"');
        to = *value;
        return;
      }
    }
    std::underlying_type_t<T> number{};
    Read(from, number);
    to = static_cast<T>(number);
  }

  template <class T>
  void Read(const JsonValue& from, std::optional<T>& to) {
    to.reset();
    if (!from.IsNull()) Read(from, to.emplace());
  }

  template <class T>
  void Read(const JsonValue& from, std::vector<T>& to) {
    const auto* items = from.As<JsonValue::Array>();
    if (!items) FailExpected("a list", from);
    to.clear();
    to.reserve(items->size());
    for (size_t i = 0; i < items->size(); ++i) {
      T item{};
      ReadPart("[" + std::to_string(i) + "]", (*items)[i], item);
      to.push_back(std::move(item));
    }
  }

  template <class T>
  void Read(const JsonValue& from, std::map<std::string, T>& to) {
    const auto* members = from.As<JsonValue::Object>();
    if (!members) FailExpected("an object", from);
    to.clear();
    for (const auto& [name, value] : *members) {
      if (allowed == JsonMembersAllowed::KnownOnly && to.contains(name)) Fail("\"" + name + "\" stands there twice");
      ReadPart("." + name, value, to[name]);
    }
  }

  template <JsonRecord T>
  void Read(const JsonValue& from, T& to) {
    const auto* members = from.As<JsonValue::Object>();
    if (!members) FailExpected("an object", from);
    for (const auto& [name, value] : *members) {
      if (!ReadMember(name, value, to) && allowed == JsonMembersAllowed::KnownOnly)
        Fail("unknown member \"" + name + '"');
    }
  }

  template <class T>
  bool ReadMember(std::string_view name, const JsonValue& value, T& to) {
    bool found = false;
    VisitJsonMembers(static_cast<const T*>(nullptr), [&](std::string_view known, auto member) {
      if (found || known != name) return;
      found = true;
      ReadField(known, value, to.*member);
    });
    return found;
  }

  template <class Member>
  void ReadField(std::string_view name, const JsonValue& value, Member& member) {
    // A null leaves the default, but for a text, which it empties.
    if (value.IsNull() && !std::is_same_v<Member, std::string> && !std::is_same_v<Member, JsonValue>) return;
    ReadPart((place.empty() ? "" : ".") + std::string(name), value, member);
  }
};

void Write(std::string& out, bool value);
void Write(std::string& out, int64_t value);
void Write(std::string& out, uint64_t value);
void Write(std::string& out, double value);  // what is no finite number becomes 0
void Write(std::string& out, float value);
void Write(std::string& out, std::string_view value);
void Write(std::string& out, Vec2 value);
void Write(std::string& out, Color value);
void Write(std::string& out, const JsonValue& value);
template <class T>
void Write(std::string& out, const std::vector<T>& items);
template <class T>
void Write(std::string& out, const std::map<std::string, T>& members);
template <JsonRecord T>
void Write(std::string& out, const T& record);
inline void Write(std::string& out, const std::string& value) { Write(out, std::string_view(value)); }

template <std::integral T>
void Write(std::string& out, T value) {
  if constexpr (std::is_signed_v<T>) Write(out, static_cast<int64_t>(value));
  else Write(out, static_cast<uint64_t>(value));
}

template <class T>
  requires std::is_enum_v<T>
void Write(std::string& out, T value) {
  Write(out, static_cast<std::underlying_type_t<T>>(value));
}

template <class T>
void Write(std::string& out, const std::optional<T>& value) {
  if (value) Write(out, *value);
  else out += "null";
}

template <class T>
void Write(std::string& out, const std::vector<T>& items) {
  out += '[';
  for (size_t i = 0; i < items.size(); ++i) {
    if (i > 0) out += ',';
    Write(out, static_cast<const T&>(items[i]));
  }
  out += ']';
}

template <class T>
void Write(std::string& out, const std::map<std::string, T>& members) {
  out += '{';
  for (const auto& [name, value] : members) {
    if (out.back() != '{') out += ',';
    Write(out, name);
    out += ':';
    Write(out, value);
  }
  out += '}';
}

template <JsonRecord T>
void Write(std::string& out, const T& record) {
  out += '{';
  VisitJsonMembers(&record, [&](std::string_view name, auto member) {
    out += out.back() == '{' ? "\"" : ",\"";
    out += name;
    out += "\":";
    Write(out, record.*member);
  });
  out += '}';
}

}  // namespace json_detail

template <class T>
T FromJsonValue(const JsonValue& value, JsonMembersAllowed allowed = JsonMembersAllowed::Any) {
  T result{};
  json_detail::Reader reader{allowed, {}};
  reader.Read(value, result);
  return result;
}

template <class T>
T FromJson(std::string_view text, JsonMembersAllowed allowed = JsonMembersAllowed::Any) {
  return FromJsonValue<T>(JsonValue::Parse(text), allowed);
}

template <class T>
std::string ToJson(const T& value) {
  std::string text;
  json_detail::Write(text, value);
  return text;
}
