// dbImpAssocTrimSurfaceActionBody.h
//
// The implementation class of the action that trims a surface.
#pragma once

#include "assoc/dbImpAssocPathBasedSurfaceActionBody.h"
#include "dbAssocTrimSurfaceActionBody.h"
#include "naming/cuttingCurve.h"

class BODY;
class EDGE;
class FACE;

class VxDbImpAssocTrimSurfaceActionBody : public VxDbImpAssocPathBasedSurfaceActionBody
{
public:
  using VxDbImpAssocPathBasedSurfaceActionBody::VxDbImpAssocPathBasedSurfaceActionBody;

  Velt::ErrorStatus setTrimInfo(const VxArray<VxDbSurfaceTrimInfo>& trims, bool trimOption);
  Velt::ErrorStatus getTrimInfo(VxArray<VxDbSurfaceTrimInfo>& trims) const;   // curves first
  Velt::ErrorStatus makeTrimPermanent();
  Velt::ErrorStatus untrim();
  double trimmedArea() const { return m_trimmedArea; }

  // Both false, because a surface that is trimmed in place may also be changed by the user.
  bool isChangingAgainstAssociativity() override { return false; }
  bool checkGeometriesAndRemoveSemiAssociativity() override { return false; }

protected:
  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;

private:
  std::vector<CuttingCurve> followCurves(VxArray<VxDbSurfaceTrimInfo>& trims);
  VxGeMatrix3d commonMoves(const VxDbAssocActionParam& curve);
  void nameCuts(const VxArray<EDGE*>& edges, const VxArray<VxArray<FACE*>>& faces, BODY* trimmed);
  bool maySplitIntoFaces() const;
  std::optional<Velt::ErrorStatus> splitIntoFaces();

  bool m_trimOption = false;
  bool m_isUntrimmed = false;
  double m_trimmedArea = 0;
};
