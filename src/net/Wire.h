// How values cross the network. Any plain struct travels field by field in the order of its declaration,
// without names or lengths; nobody writes a reader or writer by hand. Small numbers of either sign are short.
//
//   std::optional<T>               a presence flag first
//   std::vector<T>, std::string    count + 1 first; 0 is the null that only an optional can hold
//   enumerations                   as numbers, unknown values too
//
// A value that is too large throws WireError at the sender before anything is sent; malformed bytes throw it
// at the receiver, who then closes the connection.
#pragma once

#include <concepts>
#include <cstdint>
#include <cstring>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "base/Color.h"
#include "base/Fields.h"
#include "base/Vector.h"

using Bytes = std::vector<uint8_t>;

// Keeps the usual memory for the next time, but not what a rush has left behind.
inline void Empty(Bytes& bytes, size_t usual) {
  if (bytes.capacity() > usual)
    bytes = {};
  else
    bytes.clear();
}

class WireError : public std::runtime_error {
  using runtime_error::runtime_error;
};

constexpr size_t kLongestWireText = 65534;
constexpr size_t kLongestWireArray = 16'777'216;

class WireWriter {
 public:
  explicit WireWriter(Bytes& out) : out_(out) {}

  void Raw(const void* data, size_t size) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    out_.insert(out_.end(), bytes, bytes + size);
  }
  void Byte(uint8_t value) { out_.push_back(value); }
  void Unsigned(uint64_t value) {
    for (; value >= 0x80; value >>= 7) out_.push_back(static_cast<uint8_t>(value | 0x80));
    out_.push_back(static_cast<uint8_t>(value));
  }
  void Signed(int64_t value) {
    Unsigned(static_cast<uint64_t>(value) << 1 ^ static_cast<uint64_t>(value >> 63));
  }
  Bytes& out() { return out_; }

 private:
  Bytes& out_;
};

class WireReader {
 public:
  explicit WireReader(std::span<const uint8_t> data) : data_(data) {}

  std::span<const uint8_t> Raw(size_t size) {
    if (size > data_.size()) throw WireError("a message ends too early");
    const auto taken = data_.first(size);
    data_ = data_.subspan(size);
    return taken;
  }
  uint8_t Byte() { return Raw(1)[0]; }
  uint64_t Unsigned() {
    uint64_t value = 0;
    for (int shift = 0; shift < 64; shift += 7) {
      const uint8_t byte = Byte();
      value |= static_cast<uint64_t>(byte & 0x7F) << shift;
      if (byte < 0x80) return value;
    }
    throw WireError("a number is too long");
  }
  int64_t Signed() {
    const uint64_t value = Unsigned();
    return static_cast<int64_t>(value >> 1 ^ (0 - (value & 1)));
  }
  // A count that the bytes left can hold, so that nobody reserves memory for a lie.
  size_t Count(size_t most) {
    const uint64_t count = Unsigned();
    if (count > most || count > data_.size()) throw WireError("a count is larger than its message");
    return static_cast<size_t>(count);
  }
  size_t Left() const { return data_.size(); }
  bool IsAtEnd() const { return data_.empty(); }

 private:
  std::span<const uint8_t> data_;
};

// ---- WriteValue and ReadValue for every type that can travel

template <class T>
void WriteValue(WireWriter& writer, const T& value);
template <class T>
void ReadValue(WireReader& reader, T& value);
template <class T>
T ReadValue(WireReader& reader) {
  T value{};
  ReadValue(reader, value);
  return value;
}

namespace wire_detail {

template <class T>
struct IsOptional : std::false_type {};
template <class T>
struct IsOptional<std::optional<T>> : std::true_type {};
template <class T>
struct IsVector : std::false_type {};
template <class T>
struct IsVector<std::vector<T>> : std::true_type {};
template <class T>
concept Countable = IsVector<T>::value || std::same_as<T, std::string>;

template <class T>
void WriteCountable(WireWriter& writer, const T& value) {
  if constexpr (std::same_as<T, std::string>) {
    if (value.size() > kLongestWireText) throw WireError("a text is too long to send");
    writer.Unsigned(value.size() + 1);
    writer.Raw(value.data(), value.size());
  } else {
    if (value.size() > kLongestWireArray) throw WireError("a list is too long to send");
    writer.Unsigned(value.size() + 1);
    if constexpr (std::same_as<typename T::value_type, uint8_t>) {
      writer.Raw(value.data(), value.size());
    } else {
      for (size_t i = 0; i < value.size(); ++i) WriteValue<typename T::value_type>(writer, value[i]);
    }
  }
}

// False for null.
template <class T>
bool ReadCountable(WireReader& reader, T& value) {
  value.clear();
  constexpr size_t kMost = std::same_as<T, std::string> ? kLongestWireText : kLongestWireArray;
  const uint64_t sent = reader.Unsigned();
  if (sent == 0) return false;
  const uint64_t count = sent - 1;
  if (count > kMost || count > reader.Left()) throw WireError("a count is larger than its message");
  if constexpr (std::same_as<T, std::string> || std::same_as<T, Bytes>) {
    const auto bytes = reader.Raw(count);
    value.assign(bytes.begin(), bytes.end());
  } else {
    value.reserve(std::min<size_t>(count, 4096));
    for (uint64_t i = 0; i < count; ++i) value.push_back(ReadValue<typename T::value_type>(reader));
  }
  return true;
}

}  // namespace wire_detail

template <class T>
void WriteValue(WireWriter& writer, const T& value) {
  using namespace wire_detail;
  if constexpr (std::same_as<T, bool> || (std::integral<T> && sizeof(T) == 1)) {
    writer.Byte(static_cast<uint8_t>(value));
  } else if constexpr (std::unsigned_integral<T>) {
    writer.Unsigned(value);
  } else if constexpr (std::signed_integral<T>) {
    writer.Signed(value);
  } else if constexpr (std::floating_point<T>) {
    writer.Raw(&value, sizeof value);
  } else if constexpr (std::is_enum_v<T>) {
    writer.Signed(static_cast<int64_t>(value));
  } else if constexpr (Countable<T>) {
    WriteCountable(writer, value);
  } else if constexpr (IsOptional<T>::value) {
    if constexpr (Countable<typename T::value_type>) {
      if (value)
        WriteCountable(writer, *value);
      else
        writer.Unsigned(0);
    } else {
      writer.Byte(value.has_value());
      if (value) WriteValue(writer, *value);
    }
  } else if constexpr (std::same_as<T, Vec3>) {
    writer.Raw(&value, sizeof value);
  } else {
    ForEachField(value, [&writer](const auto& field) { WriteValue(writer, field); });
  }
}

template <class T>
void ReadValue(WireReader& reader, T& value) {
  using namespace wire_detail;
  if constexpr (std::same_as<T, bool>) {
    value = reader.Byte() != 0;
  } else if constexpr (std::integral<T> && sizeof(T) == 1) {
    value = static_cast<T>(reader.Byte());
  } else if constexpr (std::integral<T>) {
    const auto sent = [&reader] {
      if constexpr (std::unsigned_integral<T>)
        return reader.Unsigned();
      else
        return reader.Signed();
    }();
    if (!std::in_range<T>(sent)) throw WireError("a number is out of range");
    value = static_cast<T>(sent);
  } else if constexpr (std::floating_point<T>) {
    std::memcpy(&value, reader.Raw(sizeof value).data(), sizeof value);
  } else if constexpr (std::is_enum_v<T>) {
    value = static_cast<T>(ReadValue<int32_t>(reader));
  } else if constexpr (Countable<T>) {
    ReadCountable(reader, value);
  } else if constexpr (IsOptional<T>::value) {
    value.reset();
    if constexpr (Countable<typename T::value_type>) {
      if (!ReadCountable(reader, value.emplace())) value.reset();
    } else {
      if (reader.Byte() != 0) ReadValue(reader, value.emplace());
    }
  } else if constexpr (std::same_as<T, Vec3>) {
    std::memcpy(&value, reader.Raw(sizeof value).data(), sizeof value);
  } else {
    ForEachField(value, [&reader](auto& field) { ReadValue(reader, field); });
  }
}

// False for what WriteValue would refuse.
template <class T>
bool FitsWire(const T& value) {
  using namespace wire_detail;
  if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T> || std::same_as<T, Vec3>) {
    return true;
  } else if constexpr (std::same_as<T, std::string>) {
    return value.size() <= kLongestWireText;
  } else if constexpr (IsVector<T>::value) {
    for (size_t i = 0; i < value.size(); ++i) {
      if (!FitsWire<typename T::value_type>(value[i])) return false;
    }
    return value.size() <= kLongestWireArray;
  } else if constexpr (IsOptional<T>::value) {
    return !value || FitsWire(*value);
  } else {
    bool fits = true;
    ForEachField(value, [&fits](const auto& field) { fits = fits && FitsWire(field); });
    return fits;
  }
}

// The shape of a type on the wire, as text: two builds understand each other when all their shapes are the
// same.
template <class T>
std::string WireShape() {
  using namespace wire_detail;
  if constexpr (std::same_as<T, bool>)
    return "b";
  else if constexpr (std::integral<T>)
    return (std::unsigned_integral<T> ? "u" : "i") + std::to_string(sizeof(T));
  else if constexpr (std::floating_point<T>)
    return "f" + std::to_string(sizeof(T));
  else if constexpr (std::is_enum_v<T>)
    return "e";
  else if constexpr (std::same_as<T, std::string>)
    return "s";
  else if constexpr (IsVector<T>::value)
    return '[' + WireShape<typename T::value_type>() + ']';
  else if constexpr (IsOptional<T>::value)
    return '?' + WireShape<typename T::value_type>();
  else if constexpr (std::same_as<T, Vec3>)
    return "{f4f4f4}";
  else {
    std::string shape = "{";
    T value{};
    ForEachField(value, [&shape]<class Field>(Field&) { shape += WireShape<Field>(); });
    return shape + '}';
  }
}
