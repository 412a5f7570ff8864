// dbHeader.h
//
// The settings that a drawing carries. They are one table: a row gives a setting its type, its name (also its name on
// disk) and the value that it has until it is set. Setters can be undone.
#pragma once

#include "dbColor.h"
#include "dbTypes.h"

#include <functional>

// X(type, name, setter, default)
#define VXDB_HEADER_VALUES(X)                                                                                          \
  X(Int16, measurement, setMeasurement, 1) /* 0 imperial, 1 metric */                                                  \
  X(VxCmColor, cecolor, setCecolor, VxCmEntityColor(VxCmEntityColor::kByLayer))                                        \
  X(VxDbObjectId, clayer, setClayer, {})                                                                               \
  X(VxDbObjectId, celtype, setCeltype, {})                                                                             \
  X(VxDbObjectId, cmaterial, setCmaterial, {})                                                                         \
  X(VxDbObjectId, byLayerMaterial, setByLayerMaterial, {})                                                             \
  X(VxDbObjectId, byBlockMaterial, setByBlockMaterial, {})                                                             \
  X(VxDbObjectId, globalMaterial, setGlobalMaterial, {})                                                               \
  X(UInt16, surfu, setSurfu, 6)                                                                                        \
  X(UInt16, surfv, setSurfv, 6)                                                                                        \
  X(Int16, isolines, setIsolines, 4)                                                                                   \
  X(bool, dispSilh, setDispSilh, false)                                                                                \
  X(double, facetres, setFacetres, 0.5)                                                                                \
  X(bool, splframe, setSplframe, false)                                                                                \
  X(Int16, showHist, setShowHist, 1) /* 0 never, 1 as the solid says, 2 always */                                      \
  X(Int16, lunits, setLunits, 2)                                                                                       \
  X(Int16, luprec, setLuprec, 4)                                                                                       \
  X(Int16, aunits, setAunits, 0)                                                                                       \
  X(Int16, auprec, setAuprec, 0)                                                                                       \
  X(bool, tilemode, setTilemode, true)                                                                                 \
  X(VxGePoint3d, ucsorg, setUcsorg, {})                                                                                \
  X(VxGeVector3d, ucsxdir, setUcsxdir, VxGeVector3d(1, 0, 0))                                                          \
  X(VxGeVector3d, ucsydir, setUcsydir, VxGeVector3d(0, 1, 0))                                                          \
  X(VxGePoint3d, pucsorg, setPucsorg, {})                                                                              \
  X(VxGeVector3d, pucsxdir, setPucsxdir, VxGeVector3d(1, 0, 0))                                                        \
  X(VxGeVector3d, pucsydir, setPucsydir, VxGeVector3d(0, 1, 0))                                                        \
  X(VxGePoint3d, extmin, setExtmin, VxGePoint3d(1e20, 1e20, 1e20))                                                     \
  X(VxGePoint3d, extmax, setExtmax, VxGePoint3d(-1e20, -1e20, -1e20))                                                  \
  X(VxGePoint3d, pextmin, setPextmin, VxGePoint3d(1e20, 1e20, 1e20))                                                   \
  X(VxGePoint3d, pextmax, setPextmax, VxGePoint3d(-1e20, -1e20, -1e20))                                                \
  X(bool, plotStyleMode, setPlotStyleMode, true) /* by colour */                                                       \
  X(Int16, loftParam, setLoftParam, 7)                                                                                 \
  X(Int16, loftNormals, setLoftNormals, 1)                                                                             \
  X(double, loftAng1, setLoftAng1, 1.5707963267948966)                                                                 \
  X(double, loftAng2, setLoftAng2, 1.5707963267948966)                                                                 \
  X(double, loftMag1, setLoftMag1, 0.0)                                                                                \
  X(double, loftMag2, setLoftMag2, 0.0)

class VxDbHeader
{
public:
  explicit VxDbHeader(VxDbDatabase* database) : m_database(database) {}
  VxDbHeader(const VxDbHeader&) = delete;
  VxDbHeader& operator=(const VxDbHeader&) = delete;

#define VXDB_HEADER_ACCESS(Type, name, setter, initial)                                                                \
  const Type& name() const                                                                                             \
  {                                                                                                                    \
    return m_##name;                                                                                                   \
  }                                                                                                                    \
  Velt::ErrorStatus setter(const Type& value)                                                                          \
  {                                                                                                                    \
    return change(m_##name, value);                                                                                    \
  }
  VXDB_HEADER_VALUES(VXDB_HEADER_ACCESS)
#undef VXDB_HEADER_ACCESS

  // Calls visitor(name, value) for every setting, with a reference that may be written: for filing.
  template<class Visitor>
  void visitValues(Visitor&& visitor)
  {
#define VXDB_HEADER_VISIT(Type, name, setter, initial) visitor(L## #name, m_##name);
    VXDB_HEADER_VALUES(VXDB_HEADER_VISIT)
#undef VXDB_HEADER_VISIT
  }

private:
  template<class T>
  Velt::ErrorStatus change(T& slot, const T& value)
  {
    if (slot == value)
      return Velt::Ok;
    recordChange([&slot, other = slot]() mutable { std::swap(slot, other); });
    slot = value;
    return Velt::Ok;
  }
  // `exchange` swaps the old and the new value, so it serves for both undo and redo.
  void recordChange(std::function<void()> exchange);

  VxDbDatabase* m_database = nullptr;
#define VXDB_HEADER_MEMBER(Type, name, setter, initial) Type m_##name = initial;
  VXDB_HEADER_VALUES(VXDB_HEADER_MEMBER)
#undef VXDB_HEADER_MEMBER
};
