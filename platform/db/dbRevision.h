// dbRevision.h
//
// A number that changes whenever an object does, so that dependent objects can tell whether they are up to date. It is
// a member of the object's implementation; the object is passed in for write access and undo.
#pragma once

#include "veltStatus.h"
#include "vxSystem.h"

class VxDbDwgFiler;
class VxDbDxfFiler;
class VxDbObject;

class VxDbRevisionGuid
{
public:
  // First value of its undo records, after the class of the object.
  static constexpr Int16 kUndoCode = 10000;

  bool isEnabled() const { return m_enabled; }
  const GUID& guid() const { return m_guid; }

  void enable(VxDbObject* object, bool on);
  void generateDifferent(VxDbObject* object);   // nothing while it is not enabled
  void setGuid(VxDbObject* object, bool on, const GUID& guid);

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) const;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer);
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) const;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer);
  // Reads the rest of an undo record, whose class and code the caller has read.
  Velt::ErrorStatus applyPartialUndo(VxDbObject* object, VxDbDwgFiler* filer);

private:
  void change(VxDbObject* object, bool on, const GUID& guid);

  bool m_enabled = false;
  GUID m_guid{};
};

// While one of these with `true` exists, the setters above do nothing.
class VxDbRevisionGuidDisabler
{
public:
  explicit VxDbRevisionGuidDisabler(bool disable);
  ~VxDbRevisionGuidDisabler();
  VxDbRevisionGuidDisabler(const VxDbRevisionGuidDisabler&) = delete;
  VxDbRevisionGuidDisabler& operator=(const VxDbRevisionGuidDisabler&) = delete;

  static bool isDisabled();

private:
  bool m_disable = false;
};
