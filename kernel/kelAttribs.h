// Attributes of entities: colours, materials, mappers, visual styles, named numbers, persistent names.
//
// Attributes survive every operation: each part of a split entity keeps them all; a merged one keeps the colour,
// material, mapper and style of its first parent, and the numbers and names of all. Copying, transforming and saving a
// body keep them.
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
KEL_API ES getColor(const ENTITY*, VxCmColor&);
KEL_API ES getColor(const ENTITY*, VxCmEntityColor&);
KEL_API ES setColor(ENTITY*, const VxCmColor&, bool = true);
KEL_API ES setColor(ENTITY*, const VxCmEntityColor&, bool = true);
KEL_API ES removeColor(ENTITY*);
KEL_API bool hasColor(const ENTITY*);
KEL_API ES roundTripColor(BODY*);   // changes nothing: colours have the same form in all versions

KEL_API ES getMaterial(const ENTITY*, VxDbHandle&);   // a null handle is a valid value
KEL_API ES setMaterial(ENTITY*, const VxDbHandle&, bool = true);
KEL_API ES removeMaterial(ENTITY*);
KEL_API bool hasMaterial(const ENTITY*);

KEL_API ES getMaterialMapper(const ENTITY*, VxGiMapper&);
KEL_API ES setMaterialMapper(ENTITY*, const VxGiMapper&, bool = true);
KEL_API bool hasMaterialMapper(const ENTITY*);

KEL_API ES getVisualStyle(const ENTITY*, VxDbHandle&);
KEL_API ES setVisualStyle(ENTITY*, const VxDbHandle&, bool = true);
KEL_API ES removeVisualStyle(ENTITY*);

// To be called for a body that is about to be merged into another one. `own` is the value of the solid that it belongs
// to, `current` that of the solid that it becomes a part of. If they differ, faces without a value get `own`, so that
// they keep their appearance.
KEL_API ES addColor(BODY*, const VxCmColor& own, const VxCmColor& current);
KEL_API ES addMaterial(BODY*, const VxDbObjectId& own, const VxDbObjectId& current);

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
KEL_API void attachIntAttribToEntity(ENTITY*, const char* name, Int64 value);
KEL_API void getIntAttribsFromEntity(const ENTITY*, const char* name, VxArray<Int64>& values);
KEL_API void removeIntAttribsFromEntity(ENTITY*, const char* name);
KEL_API void removeIntAttribsFromBody(BODY*, const char* name);   // the body's and those of all its parts
KEL_API void findEntitiesWithIntAttrib(const BODY*, const char* name, Int64 value, VxArray<ENTITY*>& entities);
KEL_API void findEntitiesWithIntAttribs(const BODY*, const char* name, const VxArray<Int64>& values,
                                        VxArray<VxArray<ENTITY*>>& entities);

// Attaches a number under `name` to every face and edge for each colour, material and mapper that it has, counting up
// from `first`. Lists these entities, each with the kind of its value: 1 colour, 2 material, 3 mapper.
KEL_API ES seedEntitiesWithDisplayAttributes(BODY*, const char* name, int first, VxArray<ENTITY*>& entities,
                                             VxArray<int>& kinds);

// Return the end caps of a swept, revolved or lofted body, first the one at the profile. Null where there is none, as
// after a full turn, on a closed path and for a sheet.
KEL_API void getSweepBodyEndcapFaces(const BODY*, FACE* caps[2]);
KEL_API bool getLoftBodyEndcapFaces(const BODY*, FACE*& start, FACE*& end);
KEL_API void removeLoftEndcapAttributes(BODY*);

}   // namespace VxApp

namespace Attrib {
KEL_API bool getEntityColorFromModelerAttribute(const ENTITY*, VxCmEntityColor&);
KEL_API void getCustomAttributesfromEntity(const ENTITY*, std::ostream&);   // one line for each attribute
KEL_API void getCustomAttributesfromEntity(const ENTITY*, std::string&);
}   // namespace Attrib

// --- persistent names, for the naming library ---

KEL_API void getNamingIds(const ENTITY*, std::vector<NamingId>&);
KEL_API void setNamingIds(ENTITY*, const std::vector<NamingId>&);
KEL_API bool getOrigin(const ENTITY*, Origin&);
KEL_API void setOrigin(ENTITY*, const Origin&);
KEL_API void clearOrigins(BODY*);

// Returns the name of the number that tells the edges of a profile apart (see attachIntAttribToEntity). The persistent
// names of the side faces of a swept body contain this number.
KEL_API const char* profileEdgeIndexAttribName();

}   // namespace VxModeler
