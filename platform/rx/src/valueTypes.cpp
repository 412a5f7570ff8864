// The value types of the language's own types and of this library's.
#include "rxValue.h"

namespace {
template<class T>
struct Number : VxRxValueTypePOD<T>
{
  Number(const wchar_t* name, const wchar_t* format) : VxRxValueTypePOD<T>(name), m_format(format) {}
  int toString(const void* value, wchar_t* buffer, size_t size) const override
  {
    return this->putText(VxString::format(m_format, *static_cast<const T*>(value)).c_str(), buffer, size);
  }
  const wchar_t* m_format;
};

struct Text : VxRxNonBlittableType<VxString>
{
  Text() : VxRxNonBlittableType(L"VxString") {}
  static const VxString& of(const void* value) { return *static_cast<const VxString*>(value); }
  int toString(const void* value, wchar_t* buffer, size_t size) const override
  {
    return putText(of(value), buffer, size);
  }
  bool equalTo(const void* a, const void* b) const override { return of(a) == of(b); }
};

struct BorrowedText : VxRxValueTypePOD<const wchar_t*>
{
  BorrowedText() : VxRxValueTypePOD(L"const wchar_t *") {}
  static const wchar_t* of(const void* value)
  {
    const wchar_t* text = *static_cast<const wchar_t* const*>(value);
    return text ? text : L"";
  }
  int toString(const void* value, wchar_t* buffer, size_t size) const override
  {
    return putText(of(value), buffer, size);
  }
  bool equalTo(const void* a, const void* b) const override { return vxCompare(of(a), of(b)) == 0; }
};

struct ClassPointer : VxRxValueTypePOD<VxRxClass*>
{
  ClassPointer() : VxRxValueTypePOD(L"VxRxClass *") {}
  int toString(const void* value, wchar_t* buffer, size_t size) const override
  {
    const VxRxClass* cls = *static_cast<VxRxClass* const*>(value);
    return putText(cls ? cls->name() : L"", buffer, size);
  }
};
}   // namespace

#define DEFINE_VALUE_TYPE(T, ...)                                                                                      \
  const VxRxValueType& VxRxValueType::Desc<T>::value()                                                                 \
  {                                                                                                                    \
    static const VxRxValueType& type = *new __VA_ARGS__;                                                               \
    return type;                                                                                                       \
  }
DEFINE_VALUE_TYPE(bool, Number<bool>(L"bool", L"%d"))
DEFINE_VALUE_TYPE(std::int16_t, Number<std::int16_t>(L"short", L"%d"))
DEFINE_VALUE_TYPE(int, Number<int>(L"int", L"%d"))
DEFINE_VALUE_TYPE(double, Number<double>(L"double", L"%f"))
DEFINE_VALUE_TYPE(VxString, Text)
DEFINE_VALUE_TYPE(const wchar_t*, BorrowedText)
DEFINE_VALUE_TYPE(VxRxClass*, ClassPointer)
