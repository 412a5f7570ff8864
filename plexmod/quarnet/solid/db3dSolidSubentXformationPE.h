// db3dSolidSubentXformationPE.h
//
// Keeps paths to faces, edges and corners of a solid right while these are moved. Before the change the parts are tagged,
// afterwards the paths are found again by the tags, in the solid's body and in those of its steps. A part that was divided
// adds paths at the end; one that is gone leaves a null id. At last the tags go.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

class VxDb3dSolidSubentXformationPE : public VxDbSubentXformationPE
{
  QUARNET_CLASS(VxDb3dSolidSubentXformationPE);
  void tagSubentities(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>& paths) override;
  void removeSubentityTags(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>& paths) override;
  void recoverSubentPaths(VxDbEntity* entity, VxArray<VxDbFullSubentPath>& paths) override;
};

// Whether copies of solids go without their histories, for as long as this lives.
class QUARNET_API VxDbDisableSHCloning
{
public:
  explicit VxDbDisableSHCloning(bool disable = false);
  ~VxDbDisableSHCloning();
  VxDbDisableSHCloning(const VxDbDisableSHCloning&) = delete;
  VxDbDisableSHCloning& operator=(const VxDbDisableSHCloning&) = delete;

  static bool isDisabled();

private:
  bool m_before;
};
