/*
 * Turns JSON text into a JsonValue tree, the tree into typed values, and values back into text.
 * Parse drives nlohmann's event parser, and Builder hangs each event's value in its place in the
 * tree. Reader then copies from the tree into its targets: the templates in the header walk lists
 * and records and call the overloads here for single values. Its place string grows and shrinks
 * along that walk and heads the error messages. The Write overloads go the other way and append to
 * one string.
 */
#include "base/Json.h"

#include <cmath>
#include <nlohmann/json.hpp>

#include "base/Format.h"
#include "base/Text.h"

namespace {

// Counts the lists and objects open at once, so the 101st level throws. Write goes one call deeper
// per level, and this bounds that recursion for parsed values.
constexpr size_t kDeepest = 100;

// Builds a JsonValue from the parser's events.
class Builder : public nlohmann::json_sax<nlohmann::json> {
 public:
  explicit Builder(JsonValue& root) : root_(root) {}

  bool null() override { return Add(JsonValue()); }
  bool boolean(bool value) override { return Add(value); }
  bool number_integer(int64_t value) override { return Add(value); }
  bool number_unsigned(uint64_t value) override {
    // The parser reports numbers without a minus sign as unsigned. Whatever fits is stored as
    // int64_t, so a parsed value holds a uint64_t only above INT64_MAX: 5 becomes int64_t,
    // 9223372036854775808 stays uint64_t.
    return value <= INT64_MAX ? Add(static_cast<int64_t>(value)) : Add(value);
  }
  bool number_float(double value, const std::string&) override { return Add(value); }
  bool string(std::string& value) override { return Add(std::move(value)); }
  bool binary(nlohmann::json::binary_t&) override { return false; }
  bool start_object(size_t) override { return Open(JsonValue::Object()); }
  bool key(std::string& name) override {
    // The null holds the spot until the member's value arrives and Place overwrites it. A name
    // that stands twice is kept twice.
    open_.back()->As<JsonValue::Object>()->emplace_back(std::move(name), JsonValue());
    return true;
  }
  bool end_object() override { return Close(); }
  bool start_array(size_t) override { return Open(JsonValue::Array()); }
  bool end_array() override { return Close(); }
  bool parse_error(size_t, const std::string&, const nlohmann::detail::exception& error) override {
    // Without what was read: it may be a secret, and errors are logged.
    const std::string_view message = error.what();
    throw JsonError(std::string(message.substr(0, message.find("; last read: "))));
  }

 private:
  // Puts a value where the events have got to: the root, the end of the open list, or the member
  // that key() added last. Returns its address in the tree, which Open keeps so that later events
  // fill the stored value and not a copy.
  JsonValue* Place(JsonValue value) {
    if (open_.empty()) return &(root_ = std::move(value));
    if (auto* array = open_.back()->As<JsonValue::Array>()) return &array->emplace_back(std::move(value));
    return &(open_.back()->As<JsonValue::Object>()->back().second = std::move(value));
  }
  bool Add(JsonValue value) {
    Place(std::move(value));
    return true;
  }
  bool Open(JsonValue value) {
    if (open_.size() >= kDeepest) throw JsonError("nested too deeply");
    open_.push_back(Place(std::move(value)));
    return true;
  }
  bool Close() {
    open_.pop_back();
    return true;
  }

  JsonValue& root_;
  // The lists and objects not yet closed, outermost first. The pointers lead into the parents'
  // vectors and stay valid because only the innermost one grows: a parent gets its next element
  // after its child has been popped.
  std::vector<JsonValue*> open_;
};

std::optional<uint32_t> HexColor(std::string_view digits) {
  uint32_t value = 0;
  for (const char digit : digits) {
    const size_t place = std::string_view("0123456789ABCDEFabcdef").find(digit);
    if (place == std::string_view::npos) return std::nullopt;
    // Capitals are found at 10 to 15 and small letters at 16 to 21, so 'a' at 16 less 6 gives 10.
    // Eight digits fill the 32 bits; more would push the first ones out.
    value = value << 4 | static_cast<uint32_t>(place > 15 ? place - 6 : place);
  }
  return value;
}

}  // namespace

JsonValue::JsonValue() = default;
JsonValue::JsonValue(Array value) : value_(std::move(value)) {}
JsonValue::JsonValue(Object value) : value_(std::move(value)) {}
JsonValue::JsonValue(const JsonValue&) = default;
JsonValue::JsonValue(JsonValue&&) noexcept = default;
JsonValue& JsonValue::operator=(const JsonValue&) = default;
JsonValue& JsonValue::operator=(JsonValue&&) noexcept = default;
JsonValue::~JsonValue() = default;

JsonValue JsonValue::Parse(std::string_view text) {
  JsonValue root;
  Builder builder(root);
  // Malformed text leaves through the exception in parse_error, so the returned bool is not
  // needed.
  nlohmann::json::sax_parse(text.begin(), text.end(), &builder);
  return root;
}

std::string JsonValue::ToText() const {
  return ToJson(*this);
}

// Looks through the members in order, so of a name that stands twice the first counts.
const JsonValue* JsonValue::Find(std::string_view name) const {
  if (const auto* members = As<Object>()) {
    for (const auto& [member, value] : *members) {
      if (member == name) return &value;
    }
  }
  return nullptr;
}

std::string_view JsonValue::KindName() const {
  // Indexed by the variant's alternative, so the order must follow the type list of value_.
  constexpr std::string_view kNames[] = {"null",     "true or false", "a whole number", "a whole number",
                                         "a number", "a text",        "a list",         "an object"};
  return kNames[value_.index()];
}

std::string JsonString(std::string_view text) {
  std::string out = "\"";
  for (size_t at = 0; at < text.size();) {
    // Moves the position past the character, which is why the loop has no step of its own.
    const char32_t character = NextCharacter(text, at);
    switch (character) {
      case U'"':
        out += "\\\"";
        break;
      case U'\\':
        out += "\\\\";
        break;
      case U'\b':
        out += "\\b";
        break;
      case U'\t':
        out += "\\t";
        break;
      case U'\n':
        out += "\\n";
        break;
      case U'\f':
        out += "\\f";
        break;
      case U'\r':
        out += "\\r";
        break;
      default:
        // JSON allows U+2028 and U+2029 unescaped, but older JavaScript takes them for line ends
        // within a string.
        if (character < 0x20 || character == 0x2028 || character == 0x2029) {
          out += "\\u" + FormatNumber(static_cast<uint32_t>(character), "x4");
        } else {
          AppendCharacter(out, character);
        }
    }
  }
  return out += '"';
}

namespace json_detail {

void Reader::Fail(std::string_view reason) const {
  throw JsonError(place.empty() ? std::string(reason) : place + ": " + std::string(reason));
}

void Reader::FailExpected(std::string_view expected, const JsonValue& found) const {
  Fail("expected " + std::string(expected) + ", found " + std::string(found.KindName()));
}

void Reader::Read(const JsonValue& from, bool& to) const {
  const auto* value = from.As<bool>();
  if (!value) FailExpected("true or false", from);
  to = *value;
}

void Reader::Read(const JsonValue& from, std::string& to) const {
  if (from.IsNull()) return to.clear();
  const auto* value = from.As<std::string>();
  if (!value) FailExpected("a text", from);
  to = *value;
}

// Takes all three number kinds, as 3 is stored as a whole number and 3.5 as a double. Whole
// numbers beyond 2^53 may be rounded.
void Reader::Read(const JsonValue& from, double& to) const {
  if (const auto* value = from.As<double>())
    to = *value;
  else if (const auto* whole = from.As<int64_t>())
    to = static_cast<double>(*whole);
  else if (const auto* large = from.As<uint64_t>())
    to = static_cast<double>(*large);
  else
    FailExpected("a number", from);
}

void Reader::Read(const JsonValue& from, float& to) const {
  double value = 0;
  Read(from, value);
  to = static_cast<float>(value);
  // 1e39 is finite as a double but becomes infinite as a float.
  if (!std::isfinite(to)) Fail("the number is too large");
}

void Reader::Read(const JsonValue& from, Vec2& to) const {
  const auto* parts = from.As<JsonValue::Array>();
  if (!parts || parts->size() != 2) FailExpected("[x, y]", from);
  // Called without ReadPart, so an error in x or y names the place of the pair, not [0] or [1].
  Read((*parts)[0], to.x);
  Read((*parts)[1], to.y);
}

void Reader::Read(const JsonValue& from, Color& to) const {
  const auto* text = from.As<std::string>();
  const bool opaque = text && text->size() == 7;
  if (!text || text->front() != '#' || (!opaque && text->size() != 9))
    FailExpected("a colour \"#RRGGBB\"", from);
  const auto value = HexColor(std::string_view(*text).substr(1));
  if (!value) Fail("a colour has hexadecimal digits only");
  // With nine characters the last two digits are the alpha: "#11223380" gives the colour 0x112233
  // and 0x80 / 255, about 0.5.
  to = opaque ? Color::Hex(*value) : Color::Hex(*value >> 8, static_cast<float>(*value & 0xFF) / 255);
}

// Tells a wrong kind from a wrong size. 3.0 is parsed as a double and fails as no whole number;
// 300 for a uint8_t fails the range, and so does a uint64_t. A target of that type takes such a
// value before it gets here.
int64_t Reader::Whole(const JsonValue& from, int64_t least, int64_t most) const {
  const auto* value = from.As<int64_t>();
  if (!value && !from.As<uint64_t>()) FailExpected("a whole number", from);
  if (!value || *value < least || *value > most) Fail("the number is out of range");
  return *value;
}

void Write(std::string& out, bool value) {
  out += value ? "true" : "false";
}
void Write(std::string& out, int64_t value) {
  out += std::to_string(value);
}
void Write(std::string& out, uint64_t value) {
  out += std::to_string(value);
}
void Write(std::string& out, double value) {
  out += std::isfinite(value) ? FormatNumber(value) : "0";
}
// Kept apart from double so that the shortest text is that of a float: 0.1f is written 0.1, while
// as a double it would be 0.10000000149011612.
void Write(std::string& out, float value) {
  out += std::isfinite(value) ? FormatNumber(value) : "0";
}
void Write(std::string& out, std::string_view value) {
  out += JsonString(value);
}
void Write(std::string& out, Vec2 value) {
  Write(out, std::vector{value.x, value.y});
}

void Write(std::string& out, Color value) {
  out += "\"#";
  for (const float part : {value.r, value.g, value.b, value.a}) {
    // Clamped first, so that each part fits two digits: 0.5 gives 127.5, rounds to 128 and is
    // written 80.
    out += FormatNumber(static_cast<int>(std::lround(std::min(std::max(part, 0.0f), 1.0f) * 255)), "X2");
  }
  out += '"';
}

// Lists go through the vector template in the header, which comes back here for each item. The
// last branch dereferences without a check because the other alternatives have been ruled out by
// then.
void Write(std::string& out, const JsonValue& value) {
  if (value.IsNull()) {
    out += "null";
  } else if (const auto* truth = value.As<bool>()) {
    Write(out, *truth);
  } else if (const auto* whole = value.As<int64_t>()) {
    Write(out, *whole);
  } else if (const auto* large = value.As<uint64_t>()) {
    Write(out, *large);
  } else if (const auto* number = value.As<double>()) {
    Write(out, *number);
  } else if (const auto* text = value.As<std::string>()) {
    Write(out, *text);
  } else if (const auto* items = value.As<JsonValue::Array>()) {
    Write(out, *items);
  } else {
    out += '{';
    for (const auto& [name, member] : *value.As<JsonValue::Object>()) {
      // No written value ends in '{', so only the first member finds one there and goes without a
      // comma.
      if (out.back() != '{') out += ',';
      Write(out, name);
      out += ':';
      Write(out, member);
    }
    out += '}';
  }
}

}  // namespace json_detail
