// The value types of this library's own small types.

#include "dbColor.h"
#include "dbExtensions.h"
#include "dbHyperlink.h"

namespace {
// A value type for plain data whose text comes from a function given to the constructor, so a new
// type needs no class of its own. The function is a bare pointer; lambdas passed for it must not
// capture anything.
template<class T>
struct Plain : VxRxValueTypePOD<T>
{
  using Text = VxString (*)(const T&);
  Plain(const wchar_t* name, Text text) : VxRxValueTypePOD<T>(name), m_text(text) {}
  int toString(const void* value, wchar_t* buffer, size_t size) const override
  {
    // The base class depends on T, so putText is found only through `this`.
    return this->putText(m_text(*static_cast<const T*>(value)), buffer, size);
  }
  Text m_text;
};

template<class T>
VxString threeNumbers(const T& v)
{
  return VxString::format(L"%f,%f,%f", v.x, v.y, v.z);
}

// The value type of colours, which are not plain data and therefore need their own comparison. The
// text has one of three forms, depending on how the colour is given.
struct Color : VxRxNonBlittableType<VxCmColor>
{
  Color() : VxRxNonBlittableType(L"VxCmColor") {}
  static const VxCmColor& of(const void* value) { return *static_cast<const VxCmColor*>(value); }
  int toString(const void* value, wchar_t* buffer, size_t size) const override
  {
    const VxCmColor& color = of(value);
    const UInt32 rgb = color.entityColor().value();
    // The book is asked first, so a colour with a book name is written as book$name even if it
    // also has components. Otherwise a value of 0xFF8000 gives 255,128,0, and a colour that is not
    // given by components gives its index.
    return putText(color.hasBookName() ? VxString::format(L"%s$%s", color.bookName(), color.colorName())
                   : color.isByColor() ? VxString::format(L"%u,%u,%u", rgb >> 16 & 255, rgb >> 8 & 255, rgb & 255)
                                       : VxString::format(L"%d", int(color.colorIndex())),
                   buffer, size);
  }
  bool equalTo(const void* a, const void* b) const override { return of(a) == of(b); }
};

struct Shadow : VxRxEnumType<VxDb::ShadowFlags>
{
  // The tags are the texts that stand for the values, so they must match the names of the
  // enumerators.
  Shadow() : VxRxEnumType(L"VxDb::ShadowFlags")
  {
    addTag(L"kShadowsCastAndReceive", VxDb::kShadowsCastAndReceive);
    addTag(L"kShadowsCast", VxDb::kShadowsCast);
    addTag(L"kShadowsReceive", VxDb::kShadowsReceive);
    addTag(L"kShadowsIgnore", VxDb::kShadowsIgnore);
  }
};
}   // namespace

// Each type is made at the first call and deliberately not deleted, so it can still be used while
// other static objects are being destroyed. The static reference makes the first call sound from
// several threads as well.
#define DEFINE_VALUE_TYPE(T, ...)                                                                                      \
  const VxRxValueType& VxRxValueType::Desc<T>::value()                                                                 \
  {                                                                                                                    \
    static const VxRxValueType& type = *new __VA_ARGS__;                                                               \
    return type;                                                                                                       \
  }
DEFINE_VALUE_TYPE(VxGePoint3d, Plain<VxGePoint3d>(L"VxGePoint3d", threeNumbers<VxGePoint3d>))
DEFINE_VALUE_TYPE(VxGeVector3d, Plain<VxGeVector3d>(L"VxGeVector3d", threeNumbers<VxGeVector3d>))
DEFINE_VALUE_TYPE(VxDbObjectId,
                  Plain<VxDbObjectId>(L"VxDbObjectId", [](const VxDbObjectId& id) { return id.handle().toString(); }))
DEFINE_VALUE_TYPE(VxDb::LineWeight, Plain<VxDb::LineWeight>(L"VxDb::LineWeight", [](const VxDb::LineWeight& weight) {
                    // The text is the number behind the enumerator.
                    return VxString::format(L"%d", int(weight));
                  }))
DEFINE_VALUE_TYPE(VxDbHyperlink*, Plain<VxDbHyperlink*>(L"VxDbHyperlink *", [](VxDbHyperlink* const& link) {
                    // The value is the pointer itself, which may be null.
                    return VxString(link ? link->name() : nullptr);
                  }))
DEFINE_VALUE_TYPE(VxCmColor, Color)
DEFINE_VALUE_TYPE(VxDb::ShadowFlags, Shadow)
