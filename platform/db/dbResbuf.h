// dbResbuf.h
//
// Functions that build chains of values: extended data, extension records, round-trip sections. The group code
// determines the type of a value, so numbers are converted as needed.
#pragma once

#include "dbTypes.h"
#include "vxResbuf.h"

#include <memory>
#include <type_traits>

struct VxResbufRelease
{
  void operator()(resbuf* chain) const { vxutRelRb(chain); }
};
// For chains that callers free.
using VxResbufOwner = std::unique_ptr<resbuf, VxResbufRelease>;

class VxResbufBuilder
{
public:
  VxResbufBuilder() = default;
  ~VxResbufBuilder() { vxutRelRb(m_first); }
  VxResbufBuilder(const VxResbufBuilder&) = delete;
  VxResbufBuilder& operator=(const VxResbufBuilder&) = delete;

  template<class T>
  VxResbufBuilder& add(int code, const T& value)
  {
    if constexpr (std::is_floating_point_v<T>)
      return addReal(code, value);
    else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
      return addInteger(code, Int64(value));
    else
      return addValue(code, value);
  }
  VxResbufBuilder& add(int code, const wchar_t* text) { return append(code, VxString(text)); }
  VxResbufBuilder& addCopy(const resbuf& item) { return append(item.type, item.value); }

  bool isEmpty() const { return !m_first; }
  resbuf* take();   // the chain, now the caller's

private:
  VxResbufBuilder& addReal(int code, double value);
  VxResbufBuilder& addInteger(int code, Int64 value);
  VxResbufBuilder& addValue(int code, const VxString& text) { return append(code, text); }
  VxResbufBuilder& addValue(int code, const VxGePoint3d& point)
  {
    return append(code, VxResPoint{point.x, point.y, point.z});
  }
  VxResbufBuilder& addValue(int code, const VxGeVector3d& v) { return append(code, VxResPoint{v.x, v.y, v.z}); }
  VxResbufBuilder& addValue(int code, const VxDbHandle& handle) { return append(code, VxResHandle{handle}); }
  VxResbufBuilder& addValue(int code, const VxDbObjectId& id) { return addValue(code, id.handle()); }
  VxResbufBuilder& addValue(int code, const vds_binary& chunk);
  VxResbufBuilder& append(int code, VxResValue value);

  resbuf* m_first = nullptr;
  resbuf* m_last = nullptr;
};

// vxutBuildList makes a chain from pairs of group code and value. A single 0 may end the list. The caller frees the
// chain with vxutRelRb.
inline void vxdbAddPairs(VxResbufBuilder&)
{}
inline void vxdbAddPairs(VxResbufBuilder&, int)
{}
template<class T, class... Rest>
void vxdbAddPairs(VxResbufBuilder& builder, int code, const T& value, const Rest&... rest)
{
  builder.add(code, value);
  vxdbAddPairs(builder, rest...);
}
template<class... Pairs>
resbuf* vxutBuildList(const Pairs&... pairs)
{
  VxResbufBuilder builder;
  vxdbAddPairs(builder, pairs...);
  return builder.take();
}

resbuf* vxdbCopyChain(const resbuf* chain);
bool vxdbEqualChains(const resbuf* a, const resbuf* b);

// File a chain as part of an object's data. References to objects are filed as ids, so that cloning translates them.
Velt::ErrorStatus vxdbChainOut(VxDbDwgFiler* filer, const resbuf* chain);
Velt::ErrorStatus vxdbChainIn(VxDbDwgFiler* filer, resbuf*& chain);   // the caller frees it; null after an error
