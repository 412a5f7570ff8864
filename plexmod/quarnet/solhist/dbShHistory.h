// dbShHistory.h
//
// How a solid was made: a graph of steps that comes to a body, and two switches, whether new operations become steps and
// whether the bodies of the steps are shown. It belongs to one solid (solid/dbImp3dSolid.h).
//
// No solid has one yet: the class is not registered, so nothing creates one and nothing opens as one.
#pragma once

#include "dbOpen.h"

class BODY;

class VxDbShHistory : public VxDbObject
{
public:
  static VxRxClass* desc() { return vxrxFindVxRxClass(L"VxDbShHistory"); }

  virtual bool isEvaluable() const = 0;
  virtual int numNodes() const = 0;
  virtual bool recordHistory() const = 0;
  virtual Velt::ErrorStatus setRecordHistory(bool record) = 0;
  virtual bool showHistory() const = 0;
  virtual Velt::ErrorStatus setShowHistory(bool show) = 0;

  // A new body, the caller's. 20073 comes with what could be saved of it.
  virtual Velt::ErrorStatus reevaluate(BODY*& body, bool, void* callback) = 0;
  virtual Velt::ErrorStatus purgeGraph() = 0;   // takes all steps out and stops recording
  virtual Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) = 0;
  virtual Velt::ErrorStatus postInDatabase(VxDbObjectId& id, VxDbDatabase* database) = 0;   // stays open for write

  // Each becomes the only step.
  virtual Velt::ErrorStatus createBox(double length, double width, double height, BODY*& body) = 0;
  virtual Velt::ErrorStatus createWedge(double length, double width, double height, BODY*& body) = 0;
  virtual Velt::ErrorStatus createFrustum(double height, double xRadius, double yRadius, double topXRadius,
                                          BODY*& body) = 0;
  virtual Velt::ErrorStatus createCone(double height, double xRadius, double yRadius, double topXRadius,
                                       BODY*& body) = 0;
  virtual Velt::ErrorStatus createSphere(double radius, BODY*& body) = 0;
  virtual Velt::ErrorStatus createTorus(double majorRadius, double minorRadius, BODY*& body) = 0;
  virtual Velt::ErrorStatus createPyramid(double height, int sides, double radius, double topRadius, BODY*& body) = 0;

  virtual void getAllPrimitiveIndices(VxArray<Int64>& indices) const = 0;
  virtual void collectPersSubentNamingData(VxArray<UInt32>& stepIds) const = 0;
  virtual bool hasPeriodicLoft() const = 0;   // which releases 26 to 29 would build otherwise
};

// The history behind a solid's link for as long as this lives. None: 15 when there is none or it cannot be evaluated,
// else the status of the open.
class OpenedHistory
{
public:
  OpenedHistory(const VxDbOwnedObjectHolder& link, VxDb::OpenMode mode, bool openErased = false);
  ~OpenedHistory() { close(); }
  OpenedHistory(const OpenedHistory&) = delete;
  OpenedHistory& operator=(const OpenedHistory&) = delete;

  Velt::ErrorStatus status() const { return m_status; }
  explicit operator bool() const { return m_history; }
  VxDbShHistory* operator->() const { return m_history; }

private:
  void close();

  VxDbShHistory* m_history = nullptr;
  Velt::ErrorStatus m_status = Velt::NoObject;
};
