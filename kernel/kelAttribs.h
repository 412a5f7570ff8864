// Attributes of entities: colours, materials, mappers, visual styles, named numbers, persistent names.
//
// Attributes survive every operation: each part of a split entity keeps them all; a merged one keeps the colour,
// material, mapper and style of its first parent, and the numbers and names of all. Copying, transforming and saving a
// body keep them.
//
// Parameters without a name are ignored. They are there because callers of the host pass them.
#pragma once

#include "kelTypes.h"

#include <iosfwd>
#include <string>

class VxCmColor;
class VxCmEntityColor;
class VxDbHandle;
class VxDbObjectId;
class VxGiMapper;

namespace VxDbKel {

using ES = Velt::ErrorStatus;

// The get functions return NoMapper if there is no value. On a body, get and set functions refer to the body's own
// value; has and remove functions also to the values of its faces and edges.
KEL_API ES getColor(const ENTITY* entity, VxCmColor& color);
KEL_API ES getColor(const ENTITY* entity, VxCmEntityColor& color);
KEL_API ES setColor(ENTITY* entity, const VxCmColor& color, bool = true);
KEL_API ES setColor(ENTITY* entity, const VxCmEntityColor& color, bool = true);
KEL_API ES removeColor(ENTITY* entity);
KEL_API bool hasColor(const ENTITY* entity);
KEL_API ES roundTripColor(BODY* body);   // changes nothing: colours have the same form in all versions

KEL_API ES getMaterial(const ENTITY* entity, VxDbHandle& material);   // a null handle is a valid value
KEL_API ES setMaterial(ENTITY* entity, const VxDbHandle& material, bool = true);
KEL_API ES removeMaterial(ENTITY* entity);
KEL_API bool hasMaterial(const ENTITY* entity);

KEL_API ES getMaterialMapper(const ENTITY* entity, VxGiMapper& mapper);
KEL_API ES setMaterialMapper(ENTITY* entity, const VxGiMapper& mapper, bool = true);
KEL_API bool hasMaterialMapper(const ENTITY* entity);

KEL_API ES getVisualStyle(const ENTITY* entity, VxDbHandle& style);
KEL_API ES setVisualStyle(ENTITY* entity, const VxDbHandle& style, bool = true);
KEL_API ES removeVisualStyle(ENTITY* entity);

// To be called for a body that is about to be merged into another one. `own` is the value of the solid that it belongs
// to, `current` that of the solid that it becomes a part of. If they differ, faces without a value get `own`, so that
// they keep their appearance.
KEL_API ES addColor(BODY* body, const VxCmColor& own, const VxCmColor& current);
KEL_API ES addMaterial(BODY* body, const VxDbObjectId& own, const VxDbObjectId& current);

// Tells which faces a blend has made, and from which edges. Must be constructed before the blend. The edges are
// returned by their old addresses, although the body no longer has them.
class KEL_API BlendAnnotations
{
public:
  BlendAnnotations(BODY* body, int);
  ~BlendAnnotations();
  BlendAnnotations(const BlendAnnotations&) = delete;
  BlendAnnotations& operator=(const BlendAnnotations&) = delete;

  BODY* getBody() const { return m_body; }
  ES getAllBlendFaces(VxArray<FACE*>& faces) const;
  ES getOriginalEdgesForBlendFace(FACE* blendFace, VxArray<EDGE*>& edges) const;

private:
  BODY* m_body;
};

}   // namespace VxDbKel

namespace VxModeler {

namespace VxApp {

using ES = Velt::ErrorStatus;

// Named numbers. An entity may carry several under one name; their order is kept.
KEL_API void attachIntAttribToEntity(ENTITY* entity, const char* name, Int64 value);
KEL_API void getIntAttribsFromEntity(const ENTITY* entity, const char* name, VxArray<Int64>& values);
KEL_API void removeIntAttribsFromEntity(ENTITY* entity, const char* name);
KEL_API void removeIntAttribsFromBody(BODY* body, const char* name);   // the body's and those of all its parts
KEL_API void findEntitiesWithIntAttrib(const BODY* body, const char* name, Int64 value, VxArray<ENTITY*>& entities);
KEL_API void findEntitiesWithIntAttribs(const BODY* body, const char* name, const VxArray<Int64>& values,
                                        VxArray<VxArray<ENTITY*>>& entities);

// Attaches a number under `name` to every face and edge for each colour, material and mapper that it has, counting up
// from `first`. Lists these entities, each with the kind of its value: 1 colour, 2 material, 3 mapper.
KEL_API ES seedEntitiesWithDisplayAttributes(BODY* body, const char* name, int first, VxArray<ENTITY*>& entities,
                                             VxArray<int>& kinds);

// Return the end caps of a swept, revolved or lofted body, first the one at the profile. Null where there is none, as
// after a full turn, on a closed path and for a sheet.
KEL_API void getSweepBodyEndcapFaces(const BODY* body, FACE* caps[2]);
KEL_API bool getLoftBodyEndcapFaces(const BODY* body, FACE*& start, FACE*& end);
KEL_API void removeLoftEndcapAttributes(BODY* body);

}   // namespace VxApp

namespace Attrib {
KEL_API bool getEntityColorFromModelerAttribute(const ENTITY* entity, VxCmEntityColor& color);
KEL_API void getCustomAttributesfromEntity(const ENTITY* entity, std::ostream& out);   // one line for each attribute
KEL_API void getCustomAttributesfromEntity(const ENTITY* entity, std::string& text);
}   // namespace Attrib

// --- persistent names, for the naming library ---

KEL_API void getNamingIds(const ENTITY* entity, std::vector<NamingId>& names);
KEL_API void setNamingIds(ENTITY* entity, const std::vector<NamingId>& names);
KEL_API bool getOrigin(const ENTITY* entity, Origin& origin);
KEL_API void setOrigin(ENTITY* entity, const Origin& origin);
KEL_API void clearOrigins(BODY* body);

// Returns the name of the number that tells the edges of a profile apart (see attachIntAttribToEntity). The persistent
// names of the side faces of a swept body contain this number.
KEL_API const char* profileEdgeIndexAttribName();

}   // namespace VxModeler
