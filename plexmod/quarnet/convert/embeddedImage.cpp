#include "embeddedImage.h"

#include "bodyKinds.h"
#include "dbDatabase.h"
#include "dbFields.h"
#include "dbImpCurve.h"
#include "dbImpFaces.h"
#include "dbImpPolyline.h"
#include "dbImpSpline.h"
#include "fileRelease.h"
#include "helix/dbImpHelix.h"
#include "hostHelpers.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

constexpr int kLastVersionWithoutPeriodicSplines = 29;
constexpr int kCornerCount = 4;
constexpr UInt32 kLongestImage = UINT32_MAX / 8;   // lengths are stored in bits

// Reads or writes the fields of an image. They have no group codes.
class Image
{
public:
  Image(VxDbDwgFiler& imageFiler, bool reading)
    : filer(imageFiler), m_fields(reading ? VxDbFields::reader(&imageFiler) : VxDbFields::writer(&imageFiler))
  {}
  template<class... Fields>
  void operator()(Fields&... fields)
  {
    (m_fields->value(0, fields), ...);
  }
  bool isReading() const { return m_fields->isReading(); }
  // True if all fields have been read, so that they can be set in the entity.
  bool wasRead() const { return isReading() && !filer.filerStatus(); }

  VxDbDwgFiler& filer;

private:
  std::unique_ptr<VxDbFields> m_fields;
};

// Each of these functions handles one kind of entity. It writes the entity's fields, or reads them and sets them in the
// entity.

template<class Circle>
ErrorStatus fileCircle(VxDbEntity* entity, Image& image)
{
  const auto circle = static_cast<Circle*>(entity);
  VxGePoint3d center = circle->center();
  double radius = circle->radius();
  VxGeVector3d normal = circle->normal();
  image(center, radius, normal);
  return image.wasRead() ? static_cast<VxDbImpCircle*>(entity->imp())->setDefinition(center, radius, normal) : Velt::Ok;
}

ErrorStatus fileArc(VxDbEntity* entity, Image& image)
{
  const auto arc = static_cast<VxDbArc*>(entity);
  double start = arc->startAngle(), end = arc->endAngle();
  const ErrorStatus status = fileCircle<VxDbArc>(entity, image);
  image(start, end);
  if (image.wasRead())
  {
    arc->setStartAngle(start);
    arc->setEndAngle(end);
  }
  return status;
}

ErrorStatus fileLine(VxDbEntity* entity, Image& image)
{
  const auto line = static_cast<VxDbLine*>(entity);
  VxGePoint3d start = line->startPoint(), end = line->endPoint();
  VxGeVector3d normal = line->normal();
  image(start, end, normal);
  if (image.wasRead())
  {
    line->setStartPoint(start);
    line->setEndPoint(end);
    line->setNormal(normal);
  }
  return Velt::Ok;
}

ErrorStatus filePoint(VxDbEntity* entity, Image& image)
{
  const auto point = static_cast<VxDbPoint*>(entity);
  VxGePoint3d position = point->position();
  double thickness = point->thickness(), rotation = point->ecsRotation();
  VxGeVector3d normal = point->normal();
  image(position, thickness, normal, rotation);
  if (image.wasRead())
  {
    point->setPosition(position);
    point->setThickness(thickness);
    point->setNormal(normal);
    point->setEcsRotation(rotation);
  }
  return Velt::Ok;
}

ErrorStatus fileFace(VxDbEntity* entity, Image& image)
{
  const auto face = static_cast<VxDbFace*>(entity);
  for (int i = 0; i < kCornerCount; ++i)
  {
    VxGePoint3d corner;
    bool visible = true;
    face->getVertexAt(i, corner);
    face->isEdgeVisibleAt(i, visible);
    image(corner, visible);
    if (!image.wasRead())
      continue;
    face->setVertexAt(i, corner);
    visible ? face->makeEdgeVisibleAt(i) : face->makeEdgeInvisibleAt(i);
  }
  return Velt::Ok;
}

// 2D solids and traces.
ErrorStatus fileSolid(VxDbEntity* entity, Image& image)
{
  const auto solid = static_cast<VxDbImpSolid*>(entity->imp());
  VxGePoint3d corners[kCornerCount];
  for (int i = 0; i < kCornerCount; ++i)
    corners[i] = solid->pointAt(i);
  double height = corners[0].z;
  image(height, corners[0], corners[1], corners[2], corners[3]);
  if (!image.wasRead())
    return Velt::Ok;
  // Set the elevation first. Otherwise, corners that are set one by one would leave the plane of the others, and the
  // normal could be reversed.
  solid->setElevation(height);
  for (int i = 0; i < kCornerCount; ++i)
    solid->setPointAt(i, corners[i]);
  return Velt::Ok;
}

ErrorStatus fileEllipse(VxDbEntity* entity, Image& image)
{
  const auto ellipse = static_cast<VxDbEllipse*>(entity);
  VxGePoint3d center = ellipse->center();
  VxGeVector3d normal = ellipse->normal(), majorAxis = ellipse->majorAxis();
  double ratio = ellipse->radiusRatio(), start = ellipse->startAngle(), end = ellipse->endAngle();
  image(center, normal, majorAxis, ratio, start, end);
  return image.wasRead() ? ellipse->set(center, normal, majorAxis, ratio, start, end) : Velt::Ok;
}

// Rays and construction lines.
template<class Line>
ErrorStatus fileInfinite(VxDbEntity* entity, Image& image)
{
  const auto line = static_cast<Line*>(entity);
  VxGePoint3d base = line->basePoint();
  VxGeVector3d direction = line->unitDir();
  image(base, direction);
  if (image.wasRead())
  {
    line->setBasePoint(base);
    line->setUnitDir(direction);
  }
  return Velt::Ok;
}

ErrorStatus fileSpline(VxDbEntity* entity, Image& image)
{
  const auto spline = static_cast<VxDbSpline*>(entity);
  if (image.isReading())
  {
    const ErrorStatus status = spline->impSpline()->dwgInDefinitionData(&image.filer, true);
    return status || spline->isValid() ? status : Velt::BadRecord;
  }
  if (!spline->isPeriodic() || FileRelease(image.filer).version > kLastVersionWithoutPeriodicSplines)
    return spline->impSpline()->dwgOutDefinitionData(&image.filer, true);
  const std::unique_ptr<VxRxObject> copy(entity->clone());
  VxDbSpline* const opened = VxDbSpline::cast(copy.get());
  if (!opened)
    return Velt::OutOfMemory;
  const ErrorStatus status = opened->makeNonPeriodic();
  return status ? status : opened->impSpline()->dwgOutDefinitionData(&image.filer, true);
}

ErrorStatus filePolyline(VxDbEntity* entity, Image& image)
{
  VxDbImpPolyline* const polyline = static_cast<VxDbPolyline*>(entity)->impPolyline();
  return image.isReading() ? polyline->dwgInFields(&image.filer, true) : polyline->dwgOutFields(&image.filer, true);
}

ErrorStatus fileHelix(VxDbEntity* entity, Image& image)
{
  VxDbImpHelix* const helix = static_cast<VxDbHelix*>(entity)->imp();
  return image.isReading() ? helix->dwgInHelixData(&image.filer) : helix->dwgOutHelixData(&image.filer);
}

const struct Kind
{
  UInt32 classNumber;
  VxRxDescFn desc;
  ErrorStatus (*file)(VxDbEntity* entity, Image& image);
} kKinds[] = {
  {17, VxDbArc::desc, fileArc},
  {18, VxDbCircle::desc, fileCircle<VxDbCircle>},
  {19, VxDbLine::desc, fileLine},
  {27, VxDbPoint::desc, filePoint},
  {28, VxDbFace::desc, fileFace},
  {31, VxDbSolid::desc, fileSolid},
  {32, VxDbTrace::desc, fileSolid},
  {35, VxDbEllipse::desc, fileEllipse},
  {EmbeddedSpline, VxDbSpline::desc, fileSpline},
  {40, VxDbRay::desc, fileInfinite<VxDbRay>},
  {41, VxDbXline::desc, fileInfinite<VxDbXline>},
  {77, VxDbPolyline::desc, filePolyline},
  {EmbeddedHelix, VxDbHelix::desc, fileHelix},
};

const Kind* findKind(UInt32 classNumber)
{
  const Kind* const found = std::find_if(std::begin(kKinds), std::end(kKinds),
                                         [classNumber](const Kind& kind) { return kind.classNumber == classNumber; });
  return found == std::end(kKinds) ? nullptr : found;
}

UInt32 numberOfClass(const VxDbEntity* entity)
{
  if (!entity)
    return NoEmbeddedEntity;
  if (const int number = vxrxGetClassId(entity->isA()))
    return static_cast<UInt32>(number);
  if (entity->isA() == VxDbHelix::desc())
    return EmbeddedHelix;
  return bodyKindOf(entity) == BodyKind::Surface ? EmbeddedSurface : EmbeddedBody;
}

}   // namespace

UInt32 embeddedEntityClassNumber(const VxDbEntity* entity)
{
  const UInt32 number = numberOfClass(entity);
  const bool needsCurve =
    number == EmbeddedHelix && !static_cast<const VxDbHelix*>(entity)->imp()->parametersDefineCurve();
  return needsCurve ? EmbeddedSpline : number;
}

bool hasEmbeddedImage(UInt32 classNumber)
{
  return findKind(classNumber);
}

std::unique_ptr<VxDbEntity> newEntityForClassNumber(UInt32 classNumber)
{
  const Kind* const kind = findKind(classNumber);
  return std::unique_ptr<VxDbEntity>(kind ? VxDbEntity::cast(kind->desc()->create()) : nullptr);
}

ErrorStatus writeEntityImage(VxDbEntity* entity, VxDbMemoryBuffer& image, VxDb::VxDbDwgVersion version, int maintenance)
{
  if (!entity)
    return Velt::InvalidInput;
  const Kind* const kind = findKind(embeddedEntityClassNumber(entity));
  if (!kind)
    return Velt::WrongKind;
  VxDbMemoryCopyFiler filer(entity->database());
  filer.setDwgVersion(version, maintenance);
  Image fields(filer, false);
  if (const ErrorStatus status = kind->file(entity, fields))
    return status;
  if (filer.filerStatus())
    return filer.filerStatus();
  if (filer.byteCount() > kLongestImage)
    return Velt::SizeOutOfRange;
  image = std::move(filer.buffer());
  image.seekFloor(0);
  return Velt::Ok;
}

ErrorStatus readEntityImage(VxDbEntity* entity, const VxDbMemoryBuffer& image, VxDb::VxDbDwgVersion version,
                            int maintenance)
{
  if (!entity)
    return Velt::InvalidInput;
  VxDbMemoryCopyFiler filer(ownOrWorkingDatabase(entity->imp()));
  filer.setDwgVersion(version, maintenance);
  filer.buffer() = image;
  filer.seek(0, 0);
  const Kind* const kind = findKind(numberOfClass(entity));
  if (!kind)
    return entity->dwgInFields(&filer);
  Image fields(filer, true);
  const ErrorStatus status = kind->file(entity, fields);
  return filer.filerStatus() ? filer.filerStatus() : status;
}
