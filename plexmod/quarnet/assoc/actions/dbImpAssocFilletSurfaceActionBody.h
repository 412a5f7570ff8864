// dbImpAssocFilletSurfaceActionBody.h
//
// The implementation class of the action behind a fillet between surfaces. Each input is a parameter that stores the picked face.
#pragma once

#include "assoc/dbImpAssocSurfaceActionBody.h"
#include "dbAssocFilletSurfaceActionBody.h"
#include "kernel/kelOwner.h"

class VxDbSurface;

class VxDbImpAssocFilletSurfaceActionBody : public VxDbImpAssocSurfaceActionBody
{
public:
  using VxDbImpAssocSurfaceActionBody::VxDbImpAssocSurfaceActionBody;

  Velt::ErrorStatus setInputAndResultingSurfaces(VxDb::FilletTrimMode mode, const VxDbObjectId& first,
                                                 const VxDbObjectId& second, const VxDbObjectId& result);
  Velt::ErrorStatus setHintPoints(const VxGePoint3d* points, const VxGeVector3d& viewDirection);
  Velt::ErrorStatus getHintPoints(VxGePoint3d* points) const;
  Velt::ErrorStatus setRadius(double radius, const VxString& expression, const VxString& evaluatorId);
  Velt::ErrorStatus setTrimMode(VxDb::FilletTrimMode mode, bool force);
  VxDb::FilletTrimMode trimMode() const { return m_trimMode; }
  Velt::ErrorStatus getFilletHandleData(VxGePoint3d& firstPoint, VxGeVector3d& firstDirection, VxGePoint3d& secondPoint,
                                        VxGeVector3d& secondDirection) const;

  bool isInputSurfaceChanged() override;
  Velt::ErrorStatus getDependentActionsToEvaluateOverride(VxDbAssocMarkCallback* callback) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>&, const VxGeVector3d&, int) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<int>&, const VxGeVector3d&) override;
  void list() override;

protected:
  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;

private:
  struct Input
  {
    VxDbCompoundObjectId object;
    VxDbSubentId face;   // null if no face was picked, or if it no longer exists
    KelOwner<BODY> body;
    FACE* picked = nullptr;
  };

  static bool isTrimmed(int input, int mode) { return mode & (input ? VxDb::kTrimSecond : VxDb::kTrimFirst); }
  VxDbObjectId inputParam(int input) const;
  Velt::ErrorStatus bindInput(int input, const VxDbCompoundObjectId& object, const VxDbSubentId& face);
  // Reads an input with a copy of its body. asLeft: as this action left it, without the changes by later actions.
  Velt::ErrorStatus readInput(int input, Input& read, bool asLeft = false) const;
  void followPicks(const Input (&inputs)[2]);
  bool keepSides(const Input (&inputs)[2]);
  Velt::ErrorStatus keepStateOf(const VxDbObjectId& input) const;
  void nameParts(VxDbSurface& surface, const Input (&inputs)[2]);

  VxDb::FilletTrimMode m_trimMode = VxDb::kTrimNone;
  VxGePoint2d m_pickParams[2];                     // the picks, as parameters on their faces
  std::optional<VxGePoint3d> m_expectedPicks[2];   // positions of the picks when the action will run
  VxGeVector3d m_expectedNormals[2];               // normals of the faces there
  double m_heights[2] = {0, 0};                    // signed distances of the picks from the other face
};
