// drawingCopy.h
//
// A temporary copy of an open drawing, which can be converted for an earlier release without changing the original. It
// has the same objects under the same handles, copied through page filers when they are first opened. Changes of the
// copy are not recorded for undo and not reported to reactors.
#pragma once

#include "openedDrawing.h"

class DrawingCopy final : public OpenedDrawing
{
public:
  // Every object is there when this returns. BadRecord if one of them, which `failedObject` returns, cannot be read or
  // copied.
  static Velt::ErrorStatus copy(VxDbDatabase& original, std::unique_ptr<VxDbDatabase>& copy,
                                VxDbObjectId& failedObject);

  std::vector<VxDsPtr<VxDsRecord>> recordsOf(UInt64 handle) override;

protected:
  const StoredClass& classOf(UInt32 record) const override { return m_classes.at(m_objects[record]->objectClass); }
  bool fill(VxDbObject& object, UInt32 record) override;
  bool hasIdWhileRead() const override { return true; }

private:
  DrawingCopy(VxDbDatabase& database, VxDbDatabase& original);

  VxDbDatabase& m_original;
  std::vector<VxDbStub*> m_objects;
  std::map<const VxRxClass*, StoredClass> m_classes;
};
