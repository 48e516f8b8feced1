/*
 * Cuts and joins paths purely as texts. The cutting functions share one search for the last
 * separator, and a dot counts only behind it. CombinePath does the joining, also for
 * ResolveRelativePath and for GetRelativePath, which builds its result component by component.
 */
#include "core/text/paths.h"

#include "core/containers/MSharedBuffer.h"
#include "core/containers/MStringList.h"
#include "platform/paths.h"

namespace {

// A backslash wins even over a later slash: "a\b/c" gives 1. Without either it is -1, so that
// GetFileName starts at 0.
int32_t FindLastSeparator(const MString& path) {
  const int32_t backslash = path.LastIndexOf(u'\\');
  return backslash >= 0 ? backslash : path.LastIndexOf(u'/');
}

}  // namespace

MString GetFileName(const MString& path) { return path.Mid(FindLastSeparator(path) + 1); }

MString GetFileExtension(const MString& path) {
  const int32_t dot = path.LastIndexOf(u'.');
  // A dot in a folder's name doesn't count: in "C:/a.b/c" it is at 4, the separator at 6.
  return dot > FindLastSeparator(path) ? path.Mid(dot + 1) : MString();
}

MString GetFileBaseName(const MString& path) {
  const MString name = GetFileName(path);
  const int32_t dot = name.LastIndexOf(u'.');
  return dot >= 0 ? name.Mid(0, dot) : name;
}

MString StripFileExtension(const MString& path) {
  const MString extension = GetFileExtension(path);
  return extension.IsEmpty() ? path : path.Mid(0, path.Length() - extension.Length() - 1);
}

MString ReplaceFileExtension(const MString& path, const MString& extension) {
  const int32_t dot = path.LastIndexOf(u'.');
  // A dot at the very end is used, not doubled: "a." and "txt" give "a.txt".
  return dot > FindLastSeparator(path) ? path.Mid(0, dot + 1) + extension : AppendExtension(path, extension);
}

MString AppendExtension(const MString& name, const MString& extension) { return name + "." + extension; }

MString GetPathDirectory(const MString& path) {
  const int32_t separator = FindLastSeparator(path);
  return separator > 0 ? path.Mid(0, separator) : MString();
}

MString CombinePath(MString base, MString relative) {
  if (base.IsEmpty()) return relative;
  if (relative.IsEmpty()) return base;
  if (base[base.Length() - 1] != u'/') base.Append("/");
  if (relative[0] == u'/') relative.Delete(0, 1);

  // Each round takes "../" off the one and the last component off the other: "C:/a/b/" and "../c"
  // become "C:/a/" and "c".
  while (base.Length() >= 2 && (relative == ".." || relative.Mid(0, 3) == "../")) {
    // A ".." that the base begins with cannot be undone.
    if (base == "../" || (base.Length() >= 4 && base.Mid(base.Length() - 4) == "/../")) break;
    relative.Delete(0, 3);
    base = base.Mid(0, base.LastIndexOf(u'/', base.Length() - 2) + 1);
  }
  return base + relative;
}

MString ResolveRelativePath(const MString& relative, const MString& file) {
  return CombinePath(GetPathDirectory(file), relative);
}

MString GetRelativePath(const MString& directory, const MString& base) {
  if (MLocale::CompareNoCase(directory, base) == 0) return {};
  MStringList to, from;
  directory.Split(u'/', to);
  base.Split(u'/', from);
  int32_t shared = 0;
  while (shared < to.Count() && shared < from.Count() && MLocale::CompareNoCase(to[shared], from[shared]) == 0) {
    ++shared;
  }
  if (shared == 0) return directory;
  MString path;
  // From "C:/a/b" to "C:/a/c/d" two components are shared, so one "..", then "c" and "d" give
  // "../c/d". Several ".." pile up, because CombinePath doesn't undo those in its base.
  for (int32_t i = shared; i < from.Count(); ++i) path = CombinePath(path, "..");
  for (int32_t i = shared; i < to.Count(); ++i) path = CombinePath(path, to[i]);
  return path;
}

std::string PathToNative(const MString& path) {
  // Must live until ToNativePath returns, since the view points into it.
  const MSharedBuffer units = path.ToWideBuffer(false);
  return ToNativePath(
      std::u16string_view(reinterpret_cast<const char16_t*>(units.Data()), static_cast<size_t>(path.Length())));
}

MString PathFromNative(std::string_view path) {
  const std::u16string units = FromNativePath(path);
  return MString::FromUnits(units.data(), static_cast<int32_t>(units.size()));
}
