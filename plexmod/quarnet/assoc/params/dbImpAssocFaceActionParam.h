// dbImpAssocFaceActionParam.h
//
// The implementation class of a parameter that holds a face.
#pragma once

#include "dbImpAssocKelBodyActionParam.h"

class VxDbImpAssocFaceActionParam : public VxDbImpAssocKelBodyActionParam
{
public:
  using VxDbImpAssocKelBodyActionParam::VxDbImpAssocKelBodyActionParam;

  virtual Velt::ErrorStatus setFaceRef(const VxDbFaceRef& face, bool reads, bool writes, int order);
  virtual Velt::ErrorStatus getFaceRef(VxArray<VxDbFaceRef>& faces) const;
  virtual Velt::ErrorStatus setFaceSubentityGeometry(const VxGeSurface* surface);

  Velt::ErrorStatus copyConstantGeometryFrom(const VxDbObjectId& otherParam) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  Int32 m_faceIndex = 0;   // index in the reference, or that of a constant's face in its body
};
