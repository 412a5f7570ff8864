// An argument of a format with its real type. Formatting uses that type and not the letter in the format, so a
// translated text that does not match its arguments prints nonsense but never reads invalid memory.
#pragma once

#include <type_traits>

class VxFormatArg
{
public:
  enum Kind { Integer, Character, Real, Text, Address };

  template<class T>
  explicit VxFormatArg(const T& value)
  {
    static_assert(!std::is_convertible_v<const T&, const char*>, "narrow text: convert it with vxFromUtf8");
    if constexpr (std::is_convertible_v<const T&, const wchar_t*>)
    {
      m_kind = Text;
      m_text = value;
    }
    else if constexpr (std::is_pointer_v<T>)
    {
      m_kind = Address;
      m_address = reinterpret_cast<const void*>(value);
    }
    else if constexpr (std::is_floating_point_v<T>)
    {
      m_kind = Real;
      m_real = static_cast<double>(value);
    }
    else
    {
      static_assert(std::is_integral_v<T> || std::is_enum_v<T>,
                    "only numbers, pointers and wide text can be formatted");
      m_kind = std::is_same_v<T, wchar_t> || std::is_same_v<T, char> ? Character : Integer;
      m_integer = static_cast<long long>(value);
      m_bytes = sizeof(T);
      m_unsigned64 = std::is_unsigned_v<T> && sizeof(T) == sizeof(m_integer);
    }
  }

  Kind kind() const { return m_kind; }
  long long integer() const { return m_integer; }
  bool isUnsigned64() const { return m_unsigned64; }   // integer() holds the bits of an unsigned value
  int bytes() const { return m_bytes; }                // size of the integer as it was handed in
  double real() const { return m_real; }
  const wchar_t* text() const { return m_text; }   // null: no text
  const void* address() const { return m_address; }

private:
  Kind m_kind = Integer;
  bool m_unsigned64 = false;
  int m_bytes = 0;
  long long m_integer = 0;
  double m_real = 0;
  const wchar_t* m_text = nullptr;
  const void* m_address = nullptr;
};
