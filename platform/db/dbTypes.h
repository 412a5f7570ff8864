// dbTypes.h
//
// The small values by which everything refers to a drawing's objects and to their parts: handles, object ids,
// sub-entity ids and paths, extents, and the enumerations that entity operations take.
//
// An object id is one pointer to the object's stub (dbStub.h). It stays good for the life of the process: after the
// object was erased, after its database was closed, and when another object takes the place of the first.
#pragma once

#include "geBase.h"
#include "veltStatus.h"
#include "vxArray.h"
#include "vxString.h"

#include <functional>

class VxDbDatabase;
class VxDbDwgFiler;
class VxDbDxfFiler;
class VxDbStub;
class VxGeMatrix3d;
class VxRxClass;

namespace VxDb {
enum OpenMode { kForRead = 0, kForWrite = 1, kForNotify = 2 };

// Drawing versions are plain numbers with a maintenance number beside them.
using VxDbDwgVersion = int;
constexpr VxDbDwgVersion kCurrentDwgVersion = 33;
constexpr int kCurrentMaintenanceVersion = 427;

enum BoolOperType : int { kBoolUnite = 0, kBoolIntersect = 1, kBoolSubtract = 2 };
enum Visibility { kVisible = 0, kInvisible = 1 };

// Which of two entities may be extended to reach the other.
enum Intersect { kOnBothOperands = 0, kExtendThis = 1, kExtendArg = 2, kExtendBoth = 3 };

enum GripStat { kGripsDone = 0, kGripsToBeDeleted = 1, kDimDataToBeDeleted = 2 };
enum DragStat { kDragStart = 0, kDragEnd = 1, kDragAbort = 2 };
enum FilletTrimMode { kTrimNone = 0, kTrimFirst = 1, kTrimSecond = 2, kTrimBoth = 3 };

// Hundredths of a millimetre; any other value is kept as it is.
enum LineWeight : int { kLnWtByLayer = -1, kLnWtByBlock = -2, kLnWtByDefault = -3, kLnWt000 = 0 };

enum SubentType {
  kNullSubentType = 0,
  kFaceSubentType = 1,
  kEdgeSubentType = 2,
  kVertexSubentType = 3,
  kClassSubentType = 5,
  kSilhouetteSubentType = 7,
  kFaceWithEdgesSubentType = 100
};
}   // namespace VxDb

// Names an object within its database, also on disk. Written as lower-case hexadecimal without leading zeros.
class VxDbHandle
{
public:
  constexpr VxDbHandle() = default;
  constexpr VxDbHandle(UInt64 value) : m_value(value) {}

  constexpr operator UInt64() const { return m_value; }
  constexpr bool isNull() const { return m_value == 0; }
  constexpr UInt32 low() const { return UInt32(m_value); }
  constexpr UInt32 high() const { return UInt32(m_value >> 32); }

  VxString toString() const;

private:
  UInt64 m_value = 0;
};

class VxDbObjectId
{
public:
  constexpr VxDbObjectId() = default;
  constexpr explicit VxDbObjectId(VxDbStub* stub) : m_stub(stub) {}

  static const VxDbObjectId kNull;

  constexpr bool isNull() const { return m_stub == nullptr; }
  constexpr void setNull() { m_stub = nullptr; }
  constexpr VxDbStub* stub() const { return m_stub; }

  // These functions work for every id and open no object.
  bool isValid() const;   // not null, and its database still exists
  bool isErased() const;
  bool isEffectivelyErased() const;   // it or one of its owners
  bool isResident() const;            // the object is in memory
  VxRxClass* objectClass() const;     // null when it is not known
  VxDbDatabase* database() const;
  VxDbDatabase* originalDatabase() const;
  VxDbHandle handle() const;
  VxDbHandle nonForwardedHandle() const;
  VxDbObjectId ownerId() const;

  constexpr bool operator==(const VxDbObjectId& other) const { return m_stub == other.m_stub; }
  constexpr bool operator!=(const VxDbObjectId& other) const { return m_stub != other.m_stub; }
  bool operator<(const VxDbObjectId& other) const { return std::less<VxDbStub*>()(m_stub, other.m_stub); }

private:
  VxDbStub* m_stub = nullptr;
};

inline constexpr VxDbObjectId VxDbObjectId::kNull{};

using VxDbObjectIdArray = VxArray<VxDbObjectId>;

template<>
struct std::hash<VxDbObjectId>
{
  size_t operator()(const VxDbObjectId& id) const noexcept { return std::hash<VxDbStub*>()(id.stub()); }
};

// A face, edge, vertex or other part of an entity. Two ids are equal when type, index and class are.
class VxDbSubentId
{
public:
  constexpr VxDbSubentId() = default;
  constexpr VxDbSubentId(int type, Int64 index, VxRxClass* typeClass = nullptr)
    : m_type(type), m_index(index), m_class(typeClass)
  {}

  static const VxDbSubentId kNull;

  constexpr int type() const { return m_type; }
  constexpr Int64 index() const { return m_index; }
  constexpr VxRxClass* typeClass() const { return m_class; }
  constexpr void setType(int type) { m_type = type; }

  constexpr bool isNull() const { return *this == VxDbSubentId(); }
  constexpr bool operator==(const VxDbSubentId& other) const
  {
    return m_type == other.m_type && m_index == other.m_index && m_class == other.m_class;
  }
  constexpr bool operator!=(const VxDbSubentId& other) const { return !(*this == other); }

private:
  Int32 m_type = 0;
  Int64 m_index = 0;
  VxRxClass* m_class = nullptr;
};

inline constexpr VxDbSubentId VxDbSubentId::kNull{};
inline constexpr VxDbSubentId kNullSubentId{};

// An entity, reached through the block references that contain it, and a part of it.
class VxDbFullSubentPath
{
public:
  VxDbFullSubentPath() = default;
  VxDbFullSubentPath(const VxDbObjectId& entity, const VxDbSubentId& subent) : m_subentId(subent)
  {
    m_objectIds.append(entity);
  }
  VxDbFullSubentPath(const VxDbObjectId& entity, int type, Int64 index)
    : VxDbFullSubentPath(entity, VxDbSubentId(type, index))
  {}
  VxDbFullSubentPath(const VxArray<VxDbObjectId>& path, const VxDbSubentId& subent)
    : m_objectIds(path), m_subentId(subent)
  {}

  VxArray<VxDbObjectId>& objectIds() { return m_objectIds; }
  const VxArray<VxDbObjectId>& objectIds() const { return m_objectIds; }
  VxDbSubentId& subentId() { return m_subentId; }
  const VxDbSubentId& subentId() const { return m_subentId; }

  VxDbObjectId topId() const { return m_objectIds.isEmpty() ? VxDbObjectId() : m_objectIds.first(); }
  VxDbObjectId leafId() const { return m_objectIds.isEmpty() ? VxDbObjectId() : m_objectIds.last(); }

  bool operator==(const VxDbFullSubentPath& other) const;
  bool operator!=(const VxDbFullSubentPath& other) const { return !(*this == other); }

private:
  VxArray<VxDbObjectId> m_objectIds;
  VxDbSubentId m_subentId;
};

// An object that lies inside block references, or just an object. Files itself, so that references survive a save.
class VxDbCompoundObjectId
{
public:
  VxDbCompoundObjectId() = default;
  VxDbCompoundObjectId(const VxDbObjectId& leaf);
  explicit VxDbCompoundObjectId(const VxArray<VxDbObjectId>& path) : m_path(path) {}

  bool isEmpty() const { return m_path.isEmpty(); }
  bool isSimple() const { return m_path.length() == 1; }   // not inside a block reference
  VxDbObjectId topId() const { return m_path.isEmpty() ? VxDbObjectId() : m_path.first(); }
  VxDbObjectId leafId() const { return m_path.isEmpty() ? VxDbObjectId() : m_path.last(); }
  void getFullPath(VxArray<VxDbObjectId>& path) const { path = m_path; }
  void setNull() { m_path.removeAll(); }

  // Returns the transformation from the leaf's space to the space in which the outermost block reference lies.
  Velt::ErrorStatus getTransform(VxGeMatrix3d& transform) const;

  bool operator==(const VxDbCompoundObjectId& other) const;
  bool operator!=(const VxDbCompoundObjectId& other) const { return !(*this == other); }

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) const;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer);
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) const;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer);

private:
  VxArray<VxDbObjectId> m_path;
};

// A box with sides along the axes. Empty until something was added.
class VxDbExtents
{
public:
  VxDbExtents() = default;
  VxDbExtents(const VxGePoint3d& min, const VxGePoint3d& max) : m_min(min), m_max(max) {}

  const VxGePoint3d& minPoint() const { return m_min; }
  const VxGePoint3d& maxPoint() const { return m_max; }
  void set(const VxGePoint3d& min, const VxGePoint3d& max)
  {
    m_min = min;
    m_max = max;
  }

  bool isEmpty() const { return m_min.x > m_max.x || m_min.y > m_max.y || m_min.z > m_max.z; }
  void addPoint(const VxGePoint3d& point);
  void addExt(const VxDbExtents& other);   // an empty box adds nothing

private:
  static constexpr double kFar = 1e20;

  VxGePoint3d m_min{kFar, kFar, kFar};
  VxGePoint3d m_max{-kFar, -kFar, -kFar};
};
