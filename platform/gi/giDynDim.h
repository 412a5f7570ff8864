// giDynDim.h
//
// Dimensions that are shown beside a grip and accept typed values. They are not entities and never belong to a drawing.
//
// Each consists of two objects. The VxDbDimData, which contains the dimension, belongs to the caller that requested it.
// The VxDynDimRecord belongs to the entity, which deletes it on the grip status kDimDataToBeDeleted.
#pragma once

#include "dbClass.h"
#include "dbTypes.h"
#include "vxString.h"

#include <memory>

class VxDbEntity;

class VxDbDimension : public VxRxObject
{
  VXDB_CLASS(VxDbDimension)
public:
  virtual double measurement() const = 0;   // a length, or an angle in radians

  const VxString& dimensionText() const { return m_text; }   // if empty, the measurement is shown
  void setDimensionText(const wchar_t* text) { m_text = text; }
  int precision() const { return m_precision; }
  void setPrecision(int places) { m_precision = places; }
  int unitFormat() const { return m_unitFormat; }
  void setUnitFormat(int format) { m_unitFormat = format; }
  // True if the points of the dimension coincide, so that only its value can be shown.
  bool isCollapsed() const { return m_collapsed; }
  void setCollapsed(bool collapsed) { m_collapsed = collapsed; }

private:
  VxString m_text;
  int m_precision = 4;
  int m_unitFormat = 2;
  bool m_collapsed = false;
};

class VxDbAlignedDimension : public VxDbDimension
{
  VXDB_CLASS(VxDbAlignedDimension)
public:
  double measurement() const override { return m_xLine1.distanceTo(m_xLine2); }
  const VxGePoint3d& xLine1Point() const { return m_xLine1; }
  const VxGePoint3d& xLine2Point() const { return m_xLine2; }
  const VxGePoint3d& dimLinePoint() const { return m_dimLine; }
  void setXLine1Point(const VxGePoint3d& point) { m_xLine1 = point; }
  void setXLine2Point(const VxGePoint3d& point) { m_xLine2 = point; }
  void setDimLinePoint(const VxGePoint3d& point) { m_dimLine = point; }

private:
  VxGePoint3d m_xLine1, m_xLine2, m_dimLine;
};

class VxDb3PointAngularDimension : public VxDbDimension
{
  VXDB_CLASS(VxDb3PointAngularDimension)
public:
  double measurement() const override;   // on the side where the arc lies
  const VxGePoint3d& centerPoint() const { return m_center; }
  const VxGePoint3d& xLine1Point() const { return m_xLine1; }
  const VxGePoint3d& xLine2Point() const { return m_xLine2; }
  const VxGePoint3d& arcPoint() const { return m_arc; }
  void setCenterPoint(const VxGePoint3d& point) { m_center = point; }
  void setXLine1Point(const VxGePoint3d& point) { m_xLine1 = point; }
  void setXLine2Point(const VxGePoint3d& point) { m_xLine2 = point; }
  void setArcPoint(const VxGePoint3d& point) { m_arc = point; }

private:
  VxGePoint3d m_center, m_xLine1, m_xLine2, m_arc;
};

// Identifies a dimension to the entity that made it.
class VxDynDimRecord : public VxRxObject
{
  VXDB_CLASS(VxDynDimRecord)
public:
  int id = 0;              // the entity's own number for the dimension
  double dimScale = 0.0;   // room that a dimension takes beside its entity, in units of the drawing
  void* gripAppData = nullptr;
};

class VxDbDimData : public VxHeapOperators
{
public:
  enum Flags : UInt32 {
    kHidden = 2,
    kClearing = 0x10,    // the value function is called to forget the typed value
    kValueHeld = 0x800   // set by the value function: the grip keeps the value while it is dragged on
  };
  enum Kind : UInt32 { kResultant = 32, kChange = 64, kAngle = 128 };
  // Applies a typed value to the entity, which may be a copy without id. `offset` is how far the grip has been dragged.
  // Functions return it unchanged, and the drag continues with it.
  using ValueFunc = VxGeVector3d (*)(VxDbDimData*, VxDbEntity*, double value, const VxGeVector3d& offset);

  VxDbDimData(const VxDbObjectId& owner, std::unique_ptr<VxDbDimension> dimension, VxDynDimRecord* record)
    : m_owner(owner), m_dimension(std::move(dimension)), m_record(record)
  {}
  VxDbDimData(const VxDbDimData&) = delete;
  VxDbDimData& operator=(const VxDbDimData&) = delete;

  const VxDbObjectId& ownerId() const { return m_owner; }
  VxDbDimension* dimension() const { return m_dimension.get(); }
  VxDynDimRecord* appRecord() const { return m_record; }   // not owned
  ValueFunc dimValueFunc() const { return m_valueFunc; }
  void setDimValueFunc(ValueFunc function) { m_valueFunc = function; }

  UInt32 flags = 0;
  UInt32 kindFlags = 0;
  bool isFocal = false;   // receives typed input first
  bool isEditable = false;
  VxGeVector3d normal;      // of the plane that the dimension lies in
  double elevation = 0.0;   // of that plane
  VxDbObjectId layer;

private:
  VxDbObjectId m_owner;
  std::unique_ptr<VxDbDimension> m_dimension;
  VxDynDimRecord* m_record = nullptr;
  ValueFunc m_valueFunc = nullptr;
};

// Makes dimensions with their records.
struct VxDynDimUtil
{
  static VxDbDimData* makeAlnDimData(int id, const VxDbObjectId& entity, const VxGePoint3d& xLine1,
                                     const VxGePoint3d& xLine2, const VxGePoint3d& dimLine, const VxGeVector3d& normal,
                                     const VxDbObjectId& layer, double elevation, double dimScale, bool focal,
                                     bool editable, void* gripAppData, UInt32 kindFlags, bool angular = false);
  // Measures the angle between the lines a1-a2 and b1-b2, with its centre at their intersection. If there is none, the
  // angle is 0, with its centre at the arc point and both extension lines through a1.
  static VxDbDimData* makeAngDimData(int id, const VxDbObjectId& entity, const VxGePoint3d& a1, const VxGePoint3d& a2,
                                     const VxGePoint3d& b1, const VxGePoint3d& b2, const VxGePoint3d& arc,
                                     const VxGeVector3d& normal, const VxDbObjectId& layer, double elevation,
                                     double dimScale, bool focal, bool editable, void* gripAppData, UInt32 kindFlags,
                                     bool angular = true);
  // Makes the dimension show the angle from point1 to point2. Its arc lies farther out than `distance` from the centre.
  static void updateDeltaAngDim(VxDbDimension* dimension, VxDbDatabase* database, const VxGePoint3d& center,
                                const VxGePoint3d& point1, const VxGePoint3d& point2, double distance, double dimScale);
};
