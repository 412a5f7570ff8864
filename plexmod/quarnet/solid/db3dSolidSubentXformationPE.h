// db3dSolidSubentXformationPE.h
//
// Keeps paths to faces, edges and vertices of a solid valid while the solid is edited. Before the change the parts are tagged.
// Afterwards they are found again by their tags, in the solid's body and in the bodies of its steps. If a part was divided, paths
// to its further pieces are appended; if it is gone, its path gets a null id. In the end the tags are removed.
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

// While this object lives, solids are copied without their histories if `disable` is true, and with them if it is false.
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
