// A recorded picture as text, one line for each primitive. Most default values are left out.

#include "giRecorder.h"

namespace {
// describe() indexes this with record.kind, so the names must stand in the order of the kinds'
// values, and a new kind needs its name here.
const wchar_t* const kKinds[] = {L"shell", L"polyline", L"points", L"buffer", L"glyph"};

// Builds the text of one record. Each piece brings its own leading space, so a piece that is left
// out leaves no gap.
class Line
{
public:
  // The arguments go to a printf-like format unchecked, so each must fit its specifier: enums are
  // cast to int, and strings are passed by c_str().
  template<class... Args>
  void say(const wchar_t* format, const Args&... args)
  {
    m_text.append(VxString::format(format, args...));
  }

  // Nine significant digits hide rounding noise: 0.30000000000000004 is written as 0.3.
  void number(double value) { say(L" %.9g", value == 0.0 ? 0.0 : value); }   // no negative zero
  // The point 1, 0, 2.5 becomes " ( 1 0 2.5)", as number() puts a space before each coordinate.
  void point(const VxGePoint3d& p) { say(L" ("), number(p.x), number(p.y), number(p.z), say(L")"); }
  void vector(const VxGeVector3d& v) { point(VxGePoint3d() + v); }
  void id(const wchar_t* what, const VxDbObjectId& id)
  {
    if (!id.isNull())
      say(L" %s %s", what, id.handle().toString().c_str());
  }
  template<class List, class One>
  void list(const wchar_t* what, const List& values, One one)
  {
    // An empty list leaves out its label too.
    if (values.begin() == values.end())
      return;
    say(L" %s", what);
    for (const auto& value : values)
      one(value);
  }

  const VxString& text() const { return m_text; }

private:
  VxString m_text;
};

// The colour is written for every record, the other traits only when set or different from the
// value tested here.
void describe(Line& line, const VxGiTraitState& traits)
{
  line.say(L" colour %08x", traits.color.getRGBM());
  line.id(L"layer", traits.layer);
  line.id(L"linetype", traits.linetype);
  line.id(L"material", traits.material);
  line.id(L"style", traits.visualStyle);
  if (traits.linetypeScale != 1.0)
    line.say(L" scale"), line.number(traits.linetypeScale);
  if (traits.lineWeight != VxDb::kLnWtByLayer)
    line.say(L" weight %d", int(traits.lineWeight));
  if (traits.mapper)
    line.say(L" mapper %d", int(traits.mapper->projection));
  if (traits.styleOverride)
    line.say(L" own style %d", traits.styleOverride->type());
  if (traits.fillType)
    line.say(L" fill %d", traits.fillType);
  if (traits.drawFlags)
    line.say(L" flags %u", traits.drawFlags);
  if (traits.isSelectionGeometry)
    line.say(L" unseen");
  for (const auto& [index, value] : traits.properties)
    line.say(L" property %d %d", index, value);
}

void describe(Line& line, const VxGiRecord& record)
{
  line.say(L"%s", kKinds[record.kind]);
  if (record.inViewportDraw)
    line.say(L" in view");
  if (record.nesting)
    line.say(L" nested %d", record.nesting);
  describe(line, record.traits);
  // Markers, face lists and visibilities have different integer types; the cast lets one %lld
  // serve them all.
  const auto whole = [&](auto value) { line.say(L" %lld", Int64(value)); };
  const auto color = [&](const VxCmEntityColor& value) { line.say(L" %08x", value.getRGBM()); };
  const auto place = [&](const VxGePoint3d& value) { line.point(value); };
  const auto vector = [&](const VxGeVector3d& value) { line.vector(value); };
  line.list(L"markers", record.markers, whole);
  line.list(L"points", record.points, place);
  line.list(L"list", record.faceList, whole);
  line.list(L"face colours", record.faces.trueColors, color);
  line.list(L"face normals", record.faces.normals, vector);
  // A null id writes nothing, so the place of a handle in this list does not tell which face it
  // belongs to.
  line.list(L"face materials", record.faces.materials, [&](const VxDbObjectId& id) { line.id(L"", id); });
  line.list(L"edge colours", record.edges.trueColors, color);
  line.list(L"edges seen", record.edges.visibilities, whole);
  line.list(L"normals", record.vertices.normals, vector);
  line.list(L"colours", record.vertices.trueColors, color);
  if (record.kind == VxGiRecord::Glyph)
  {
    const VxGiGlyph& glyph = record.glyph;
    line.say(L" %s type %d size", glyph.name.c_str(), glyph.drawType);
    line.number(glyph.size);
    line.vector(glyph.dir1), line.vector(glyph.dir2);
    // Both formats take the same single argument, the colour.
    line.say(glyph.disabled ? L" outline %d disabled" : L" outline %d", glyph.color);
  }
}
}   // namespace

// Each record ends with a line break, the last one too; without records the text is empty.
VxString VxGiRecorder::trace() const
{
  VxString text;
  for (const VxGiRecord& record : records())
  {
    Line line;
    describe(line, record);
    text.append(line.text()).append(L'\n');
  }
  return text;
}
