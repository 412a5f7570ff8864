// What palettes and automation see of a spline.

#include "dbDatabase.h"
#include "dbExtensions.h"
#include "dbSpline.h"
#include "entityProperty.h"
#include "extensions.h"

namespace {
template<class T>
using Property = VxDbEntityProperty<VxDbSpline, T>;

// Reads the fit data for the getters below. The result of getFitData() is ignored, so a spline
// without fit data yields whatever the structure then holds instead of an error.
VxGeFitData fitOf(const VxDbSpline& spline)
{
  VxGeFitData fit;
  spline.getFitData(fit);
  return fit;
}

// Changes one part of the fit data and keeps the rest: reads all of it, lets the callback edit
// this copy, and sets it again with the present degree. A spline without fit data is left alone
// and gives NotApplicable.
template<class Change>
Velt::ErrorStatus refit(VxDbSpline& spline, const Change& change)
{
  VxGeFitData fit;
  if (!spline.getFitData(fit))
    return Velt::NotApplicable;
  change(fit);
  return spline.setFitData(fit, spline.degree());
}

// An indexed property of points, each of which can be changed.
class Points : public VxRxIndexedProperty
{
public:
  using Count = int (VxDbSpline::*)() const;
  using Read = Velt::ErrorStatus (VxDbSpline::*)(int, VxGePoint3d&) const;
  using Write = Velt::ErrorStatus (VxDbSpline::*)(int, const VxGePoint3d&);

  // The pointers to member functions let one class serve control points and fit points alike.
  Points(const wchar_t* name, Count count, Read read, Write write)
    : VxRxIndexedProperty(name, VxRxValueType::Desc<VxGePoint3d>::value()), m_count(count), m_read(read), m_write(write)
  {}

protected:
  // Holds references to the property and the spline, so it must not outlive either. done() asks
  // for the count anew, so the iteration still ends if points are removed meanwhile.
  class Iterator : public VxRxValueIterator
  {
  public:
    Iterator(const Points& points, const VxDbSpline& spline) : m_points(points), m_spline(spline) {}

    bool done() const override { return m_index >= (m_spline.*m_points.m_count)(); }
    void next() override { ++m_index; }
    Velt::ErrorStatus getValue(VxRxValue& value) const override { return m_points.getValue(&m_spline, m_index, value); }

  private:
    const Points& m_points;
    const VxDbSpline& m_spline;
    int m_index = 0;
  };

  VxRxValueIterator* subNewValueIterator(const VxRxObject* object) const override
  {
    const VxDbSpline* spline = VxDbSpline::cast(object);
    return spline ? new Iterator(*this, *spline) : nullptr;
  }
  Velt::ErrorStatus subTryGetCount(const VxRxObject* object, int& count) const override
  {
    const VxDbSpline* spline = VxDbSpline::cast(object);
    if (!spline)
      return Velt::WrongClass;
    count = (spline->*m_count)();
    return Velt::Ok;
  }
  Velt::ErrorStatus subGetValue(const VxRxObject* object, int index, VxRxValue& value) const override
  {
    const VxDbSpline* spline = VxDbSpline::cast(object);
    VxGePoint3d point;
    if (!spline)
      return Velt::WrongClass;
    const Velt::ErrorStatus status = (spline->*m_read)(index, point);
    // The status is zero on success, so a failed read leaves the caller's value as it was.
    if (!status)
      value = point;
    return status;
  }
  Velt::ErrorStatus subSetValue(VxRxObject* object, int index, const VxRxValue& value) const override
  {
    VxDbSpline* spline = VxDbSpline::cast(object);
    const VxGePoint3d* point = rxvalue_cast<VxGePoint3d>(&value);
    // The first failed check decides the status: a number given for a point yields InvalidInput
    // even if the spline is open only for reading. The index is not checked here; the write
    // function receives it as it is.
    return !spline                     ? Velt::WrongClass
           : !point                    ? Velt::InvalidInput
           : !spline->isWriteEnabled() ? Velt::NotOpenForWrite
                                       : (spline->*m_write)(index, *point);
  }

private:
  Count m_count;
  Read m_read;
  Write m_write;
};
}   // namespace

void vxdbMakeSplineMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  using Spline = VxDbSpline;
  builder.add(new Property<int>(
    L"KnotParameterization", [](const Spline& spline) { return int(fitOf(spline).knotParam); },
    [](Spline& spline, const int& value) {
      // The range is checked first, because the cast to the enumeration would accept numbers
      // outside it.
      if (value < VxGe::kChord || value > VxGe::kUniform)
        return Velt::InvalidInput;
      return refit(spline, [&](VxGeFitData& fit) { fit.knotParam = VxGe::KnotParameterization(value); });
    }));
  // The frame is a setting of the whole drawing. A spline without a database reports false, and
  // without a write function the property is read-only.
  builder.add(new Property<bool>(
    L"SplineFrame", [](const Spline& spline) { return spline.database() && spline.database()->splframe(); }));
  builder.add(new Property<int>(L"NumControlPoints", [](const Spline& spline) { return spline.numControlPoints(); }));
  builder.add(new Property<int>(L"NumFitPoints", [](const Spline& spline) { return spline.numFitPoints(); }));
  builder.add(
    new Points(L"ControlPoints", &Spline::numControlPoints, &Spline::getControlPointAt, &Spline::setControlPointAt));
  builder.add(new Points(L"FitPoints", &Spline::numFitPoints, &Spline::getFitPointAt, &Spline::setFitPointAt));
  builder.add(new Property<double>(
    L"FitTolerance", [](const Spline& spline) { return fitOf(spline).fitTol; },
    [](Spline& spline, const double& value) { return refit(spline, [&](VxGeFitData& fit) { fit.fitTol = value; }); }));
  builder.add(new Property<int>(L"Degree", [](const Spline& spline) { return spline.degree(); }));
  // The number goes to setType() unchecked, and its status goes back to the caller.
  builder.add(new Property<int>(
    L"Type", [](const Spline& spline) { return spline.type(); },
    [](Spline& spline, const int& value) { return spline.setType(value); }));
  builder.add(new Property<bool>(L"IsPlanar", [](const Spline& spline) { return spline.isPlanar(); }));
  builder.add(new Property<VxGeVector3d>(
    L"StartFitTangent", [](const Spline& spline) { return fitOf(spline).startTangent; },
    [](Spline& spline, const VxGeVector3d& value) {
      // One flag stands for both tangents, so it is set together with the new vector. The end
      // tangent keeps its stored value.
      return refit(spline, [&](VxGeFitData& fit) {
        fit.startTangent = value;
        fit.hasTangents = true;
      });
    }));
  builder.add(new Property<VxGeVector3d>(
    L"EndFitTangent", [](const Spline& spline) { return fitOf(spline).endTangent; },
    [](Spline& spline, const VxGeVector3d& value) {
      return refit(spline, [&](VxGeFitData& fit) {
        fit.endTangent = value;
        fit.hasTangents = true;
      });
    }));
  builder.add(new Property<bool>(L"Closed", [](const Spline& spline) { return spline.isClosed(); }));
  // Writing converts the spline in one direction or the other and returns the status of that
  // conversion.
  builder.add(new Property<bool>(
    L"SplineIsPeriodic", [](const Spline& spline) { return spline.isPeriodic(); },
    [](Spline& spline, const bool& value) { return value ? spline.makePeriodic() : spline.makeNonPeriodic(); }));
}
