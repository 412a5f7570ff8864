// dbShSubentDisplayData.h
//
// What is given to a face or an edge of a solid with a history, or asked of it: its colour, its material, or the way in
// which the material lies on it. Callers make one, and hand it to the history.
#pragma once

#include "dbColor.h"
#include "dbTypes.h"
#include "giMapper.h"
#include "quarnetApi.h"

#include <memory>

class ENTITY;
class VxDbDatabase;
class VxDbShHistoryNode;

class QUARNET_API VxDbShSubentDisplayData
{
public:
  virtual ~VxDbShSubentDisplayData() = default;

  // What hangs on this part itself. Materials are those of the drawing; an undo also looks for erased ones.
  virtual Velt::ErrorStatus readFromEntity(const ENTITY* part, VxDbDatabase* drawing, bool alsoErased) = 0;
  // A step that gives it to a part.
  virtual Velt::ErrorStatus createDisplayNode(VxDbDatabase* drawing,
                                              std::unique_ptr<VxDbShHistoryNode>& node) const = 0;
};

class QUARNET_API VxDbShColorProperty : public VxDbShSubentDisplayData
{
public:
  explicit VxDbShColorProperty(const VxCmColor& value = {}) : color(value) {}

  Velt::ErrorStatus readFromEntity(const ENTITY* part, VxDbDatabase* drawing, bool alsoErased) override;
  Velt::ErrorStatus createDisplayNode(VxDbDatabase* drawing, std::unique_ptr<VxDbShHistoryNode>& node) const override;

  VxCmColor color;
};

class QUARNET_API VxDbShMaterialProperty : public VxDbShSubentDisplayData
{
public:
  explicit VxDbShMaterialProperty(const VxDbObjectId& id = {}) : material(id) {}

  Velt::ErrorStatus readFromEntity(const ENTITY* part, VxDbDatabase* drawing, bool alsoErased) override;
  Velt::ErrorStatus createDisplayNode(VxDbDatabase* drawing, std::unique_ptr<VxDbShHistoryNode>& node) const override;

  VxDbObjectId material;   // null: takes away what the part has
};

class QUARNET_API VxDbShMaterialMapperProperty : public VxDbShSubentDisplayData
{
public:
  explicit VxDbShMaterialMapperProperty(const VxGiMapper& value = VxGiMapper::kIdentity) : mapper(value) {}

  Velt::ErrorStatus readFromEntity(const ENTITY* part, VxDbDatabase* drawing, bool alsoErased) override;
  Velt::ErrorStatus createDisplayNode(VxDbDatabase* drawing, std::unique_ptr<VxDbShHistoryNode>& node) const override;

  VxGiMapper mapper;   // one that maps nothing takes away what the part has
};
