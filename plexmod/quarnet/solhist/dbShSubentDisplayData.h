// dbShSubentDisplayData.h
//
// A property of a face or an edge of a solid with a history, to be set or read: its colour, its material, or the mapper
// that places the material on it. Callers create one and pass it to the history.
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

  // Reads the property that is attached to this part. Materials are looked up in the drawing, with alsoErased also
  // among the erased ones.
  virtual Velt::ErrorStatus readFromEntity(const ENTITY* part, VxDbDatabase* drawing, bool alsoErased) = 0;
  // Creates the step that gives this property to a part.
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

  VxDbObjectId material;   // null removes the material of the part
};

class QUARNET_API VxDbShMaterialMapperProperty : public VxDbShSubentDisplayData
{
public:
  explicit VxDbShMaterialMapperProperty(const VxGiMapper& value = VxGiMapper::kIdentity) : mapper(value) {}

  Velt::ErrorStatus readFromEntity(const ENTITY* part, VxDbDatabase* drawing, bool alsoErased) override;
  Velt::ErrorStatus createDisplayNode(VxDbDatabase* drawing, std::unique_ptr<VxDbShHistoryNode>& node) const override;

  VxGiMapper mapper;   // the identity removes the mapper of the part
};
