/*
 * Receives files that another program drags onto a window, and lets an editor stand in for a host
 * window that takes no drops. A drag passes through HandleMessage: the enter message settles
 * whether the source offers files, each position is answered with a status, and a leave or a drop
 * ends it. On a drop the address list is fetched through X11Selections and parsed into paths, and
 * the source is told the outcome. m_sourceOfFiles and m_position carry the drag from one message
 * to the next, so messages must be handled in the order they came.
 */
#include "platform/windows/x11/X11FileDrop.h"

#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <climits>

namespace {

constexpr uint32_t kVersion = 5;
constexpr std::string_view kAddressList = "text/uri-list";

std::string DecodePercents(std::string_view text) {
  std::string decoded;
  for (size_t i = 0; i < text.size(); ++i) {
    uint8_t byte = 0;
    const char* digits = text.data() + i + 1;
    // Both digits must exist and be read: "%20" becomes a space, while "%4g" or a "%4" at the end
    // stays as it is.
    const bool isEscape =
        text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
    decoded += isEscape ? static_cast<char>(byte) : text[i];
    if (isEscape) i += 2;
  }
  return decoded;
}

bool IsThisMachine(std::string_view host) {
  // gethostname need not terminate a name that it cuts short. The extra zero byte, which it is not
  // told about, does so.
  char name[HOST_NAME_MAX + 1] = {};
  return host.empty() || host == "localhost" || (gethostname(name, HOST_NAME_MAX) == 0 && host == name);
}

std::optional<std::string> ParseFileAddress(std::string_view address) {
  constexpr std::string_view kScheme = "file:";
  if (!address.starts_with(kScheme)) return {};
  address.remove_prefix(kScheme.size());
  if (address.starts_with("//")) {
    const size_t slash = address.find('/', 2);
    // The host lies between the two slashes and the next one. In "//localhost/tmp/a" that slash is
    // at 11, which gives "localhost"; in "///tmp/a" it is at 2 and the host is empty. An address
    // like "file:/tmp/a" has no host and skips this block.
    if (slash == address.npos || !IsThisMachine(address.substr(2, slash - 2))) return {};
    address.remove_prefix(slash);
  }
  std::string path = DecodePercents(address);
  // This has to follow the decoding, as "%00" turns into a null only there, and a null would end
  // the path early wherever it is used as a C string.
  if (!path.starts_with('/') || path.find('\0') != path.npos) return {};
  return path;
}

}  // namespace

std::vector<std::string> ParseFileAddresses(std::string_view list) {
  // The length is given because the null is one of the separators; without it the text would end
  // before the null.
  constexpr std::string_view kLineEnds("\r\n\0", 3);
  std::vector<std::string> paths;
  while (!list.empty()) {
    const std::string_view line = list.substr(0, list.find_first_of(kLineEnds));
    // The separator goes too, but the last line may have none, hence the minimum. "\r\n" leaves an
    // empty line between its two characters, which ParseFileAddress refuses like any line without
    // the scheme.
    list.remove_prefix(std::min(line.size() + 1, list.size()));
    if (std::optional<std::string> path = ParseFileAddress(line)) paths.push_back(std::move(*path));
  }
  return paths;
}

void X11FileDrop::Announce(xcb_window_t window, bool accepts) {
  if (accepts) {
    m_connection.WriteNumbers(window, m_connection.Atom("XdndAware"), XCB_ATOM_ATOM, {kVersion});
  } else {
    xcb_delete_property(m_connection, window, m_connection.Atom("XdndAware"));
  }
}

void X11FileDrop::StandIn(xcb_window_t hostWindow, xcb_window_t editor) {
  // The first editor keeps the role; a second one for the same host window changes nothing.
  if (hostWindow == XCB_NONE || FindStandIn(hostWindow)) return;
  // An editor stands in for one host window at a time, so its former role ends before it takes
  // another.
  StepDown(editor);
  const xcb_atom_t proxy = m_connection.Atom("XdndProxy");
  // Watching starts before the properties are read, so a change that comes after the read is still
  // reported.
  m_connection.Watch(hostWindow, XCB_EVENT_MASK_PROPERTY_CHANGE);
  for (const xcb_atom_t own : {m_connection.Atom("XdndAware"), proxy}) {
    // A host window that has either property already handles drops in its own way and is left
    // alone.
    if (!m_connection.ReadProperty(hostWindow, own).GetNumbers().empty()) return;
  }
  // The editor names itself as well: so others know that it still exists.
  for (const xcb_window_t window : {editor, hostWindow})
    m_connection.WriteNumbers(window, proxy, XCB_ATOM_WINDOW, {editor});
  m_standIns.push_back({hostWindow, editor});
}

void X11FileDrop::StepDown(xcb_window_t editor) {
  std::erase_if(m_standIns, [&](const Role& role) {
    if (role.editor != editor) return false;
    for (const xcb_window_t window : {role.hostWindow, editor})
      xcb_delete_property(m_connection, window, m_connection.Atom("XdndProxy"));
    return true;
  });
}

xcb_window_t X11FileDrop::FindStandIn(xcb_window_t hostWindow) const {
  const auto found = std::ranges::find(m_standIns, hostWindow, &Role::hostWindow);
  return found == m_standIns.end() ? XCB_NONE : found->editor;
}

void X11FileDrop::HandleProperty(const xcb_property_notify_event_t& change) {
  const xcb_window_t editor = FindStandIn(change.window);
  // StandIn itself changes XdndProxy on the watched window, so the atom is compared: just a new
  // XdndAware ends the role.
  if (editor && change.state == XCB_PROPERTY_NEW_VALUE && change.atom == m_connection.Atom("XdndAware")) {
    StepDown(editor);
  }
}

// Up to three types come with the message, more in a property of the source.
bool X11FileDrop::OffersFiles(const uint32_t* enter) {
  // The lowest bit of the second number says that the list is in the property. Otherwise the types
  // are numbers 2 to 4 of the message.
  const std::vector<uint32_t> types =
      enter[1] & 1 ? m_connection.ReadProperty(enter[0], m_connection.Atom("XdndTypeList")).GetNumbers()
                   : std::vector(enter + 2, enter + 5);
  return std::ranges::count(types, m_connection.Atom(kAddressList)) > 0;
}

std::optional<BackendEvent> X11FileDrop::HandleMessage(const xcb_client_message_event_t& message, xcb_window_t window,
                                                       const RECT& area) {
  const uint32_t* data = message.data.data32;
  const xcb_window_t source = data[0];
  if (message.type == m_connection.Atom("XdndPosition")) {
    // Both coordinates share one number, x in the upper half: 0x00640032 is (100, 50). The casts
    // keep the sign of negative positions.
    m_position = {static_cast<int16_t>(data[2] >> 16), static_cast<int16_t>(data[2])};
  }
  // Worked out before the branches, because the drop clears m_sourceOfFiles and would then find
  // nothing wanted. A drop brings no position of its own, so the last one counts.
  const bool isWanted = area.Contains(m_position) && source == m_sourceOfFiles;
  const auto getAction = [&](bool isTaken) { return isTaken ? m_connection.Atom("XdndActionCopy") : 0; };

  if (message.type == m_connection.Atom("XdndEnter")) {
    m_sourceOfFiles = OffersFiles(data) ? source : XCB_NONE;
  } else if (message.type == m_connection.Atom("XdndPosition")) {
    // The source gets an answer to every position, a refusal as well: then the flag and the action
    // are both 0.
    m_connection.Send(
        source, m_connection.MakeMessage(source, "XdndStatus", {message.window, isWanted, 0, 0, getAction(isWanted)}));
  } else if (message.type == m_connection.Atom("XdndLeave")) {
    m_sourceOfFiles = XCB_NONE;
  } else if (message.type == m_connection.Atom("XdndDrop")) {
    m_sourceOfFiles = XCB_NONE;
    BackendEvent drop = {.kind = BackendEvent::FilesDropped, .window = window, .pointer = m_position};
    if (isWanted) {
      // The drop message carries the time for which the source holds the selection. Fetch waits
      // for the answer, so the source must reply while this call runs.
      const auto list =
          m_selections.Fetch(m_connection.Atom("XdndSelection"), m_connection.Atom(kAddressList), data[2]);
      if (list) drop.files = ParseFileAddresses(*list);
    }
    // A list without a single usable path, such as one of web addresses alone, counts as refused.
    // The source is told in either case, so that it can end the drag.
    const bool isTaken = !drop.files.empty();
    m_connection.Send(source,
                      m_connection.MakeMessage(source, "XdndFinished", {message.window, isTaken, getAction(isTaken)}));
    if (isTaken) return drop;
  }
  return {};
}
