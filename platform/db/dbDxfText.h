// dbDxfText.h
//
// Tagged data as text: one line for the group code, one for the value, in UTF-8 and independent of any locale.
// Control characters and '^' are written as '^' and a second character, so that every text is a single line and is read
// back unchanged.
#pragma once

#include "dbDxf.h"

#include <string>
#include <string_view>

class VxDbDxfTextWriter : public VxDbDxfFiler
{
public:
  VxDbDxfTextWriter(VxDbDatabase* database, std::string& out, VxDb::VxDbDwgVersion version, int maintenance)
    : m_database(database), m_out(out), m_version(version), m_maintenance(maintenance)
  {}

  VxDb::FilerType filerType() const override { return VxDb::kFileFiler; }
  VxDbDatabase* database() const override { return m_database; }
  Velt::ErrorStatus dwgVersion(VxDb::VxDbDwgVersion& version, int& maintenance) const override;

protected:
  Velt::ErrorStatus next(resbuf&) override { return Velt::NotApplicable; }
  Velt::ErrorStatus put(const resbuf& item, int precision) override;

private:
  void line(int code, std::string_view value);

  VxDbDatabase* m_database = nullptr;
  std::string& m_out;
  VxDb::VxDbDwgVersion m_version = 0;
  int m_maintenance = 0;
};

// Iterates over groups without looking at their values.
struct VxDbDxfLines
{
  std::string_view text;
  size_t position = 0;   // where the next group starts

  bool atEnd() const { return position >= text.size(); }
  bool next(int& code, std::string_view& value);   // false when no group starts here
};

// Reads a text that must stay in memory as long as the reader exists.
class VxDbDxfTextReader : public VxDbDxfFiler
{
public:
  VxDbDxfTextReader(VxDbDatabase* database, std::string_view text, VxDb::VxDbDwgVersion version, int maintenance)
    : m_database(database), m_lines{text}, m_version(version), m_maintenance(maintenance)
  {}

  VxDb::FilerType filerType() const override { return VxDb::kFileFiler; }
  VxDbDatabase* database() const override { return m_database; }
  Velt::ErrorStatus dwgVersion(VxDb::VxDbDwgVersion& version, int& maintenance) const override;
  // From now on, a value that does not fit its group's type and a group that extended data cannot hold are returned as
  // text, instead of failing with BadRecord.
  void readInvalidAsText() { m_readsInvalidAsText = true; }

protected:
  Velt::ErrorStatus next(resbuf& item) override;
  Velt::ErrorStatus put(const resbuf&, int) override { return Velt::NotApplicable; }

private:
  VxDbDatabase* m_database = nullptr;
  VxDbDxfLines m_lines;
  bool m_readsInvalidAsText = false;
  bool m_isInExtendedData = false;
  VxDb::VxDbDwgVersion m_version = 0;
  int m_maintenance = 0;
};
