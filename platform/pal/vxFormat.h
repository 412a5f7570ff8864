// One value handed to a format, with the type it really has. Formatting goes by that type and not by the letter in
// the format, so a translated text that does not fit its call prints something odd but never reads foreign memory.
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
      mKind = Text;
      mText = value;
    }
    else if constexpr (std::is_pointer_v<T>)
    {
      mKind = Address;
      mAddress = reinterpret_cast<const void*>(value);
    }
    else if constexpr (std::is_floating_point_v<T>)
    {
      mKind = Real;
      mReal = static_cast<double>(value);
    }
    else
    {
      static_assert(std::is_integral_v<T> || std::is_enum_v<T>, "only numbers, pointers and wide text can be formatted");
      mKind = std::is_same_v<T, wchar_t> || std::is_same_v<T, char> ? Character : Integer;
      mInteger = static_cast<long long>(value);
      mBytes = sizeof(T);
      mUnsigned64 = std::is_unsigned_v<T> && sizeof(T) == sizeof(mInteger);
    }
  }

  Kind kind() const { return mKind; }
  long long integer() const { return mInteger; }
  bool isUnsigned64() const { return mUnsigned64; }   // integer() holds the bits of an unsigned value
  int bytes() const { return mBytes; }                // size of the integer as it was handed in
  double real() const { return mReal; }
  const wchar_t* text() const { return mText; }       // null: no text
  const void* address() const { return mAddress; }

private:
  Kind mKind = Integer;
  bool mUnsigned64 = false;
  int mBytes = 0;
  long long mInteger = 0;
  double mReal = 0;
  const wchar_t* mText = nullptr;
  const void* mAddress = nullptr;
};
