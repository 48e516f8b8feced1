/*
 * Shows the windows of WindowCore on an X server. Each of our windows has a record in m_windows
 * with its place, title, role, shape and cursor, and the server is told from that record, at once
 * or when the window is shown. Show first describes a window of its own to the window manager,
 * then places, raises and maps it; SetParent makes the server's window anew and replays the
 * record. Windows without a record are a host's, and about those the server is asked. Painting
 * goes through m_page, a pixmap out of sight, and cursors are made by the Render extension.
 */
#include "platform/windows/x11/X11Backend.h"

#include <sys/eventfd.h>
#include <unistd.h>
#include <xcb/randr.h>
#include <xcb/render.h>
#include <xcb/shape.h>

#include <algorithm>
#include <stdexcept>

#include "platform/utf8Text.h"

namespace {

// The window manager is the client that has asked for these events of the root window, so what is
// sent there with this mask reaches it.
constexpr uint32_t kToWindowManager = XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
constexpr uint32_t kNormalState = 1;

// One whose pixels are ours: blue, green, red and a fourth byte. Displays of 30, 16 or 15 bits have it at depth 32.
X11Visual FindVisual(const X11Connection& connection) {
  // Insists on 32 bits a pixel with the low byte first, so that rows of a PixelView can be sent
  // without conversion. Depth 24 is tried first, because 32 costs Present an extra request for the
  // fourth byte. The exception leaves the constructor, and StartWindowThread answers false.
  const xcb_setup_t* setup = xcb_get_setup(connection);
  const std::span formats(xcb_setup_pixmap_formats(setup), xcb_setup_pixmap_formats_length(setup));
  for (const uint8_t depth : {24, 32}) {
    const auto format = std::ranges::find(formats, depth, &xcb_format_t::depth);
    if (format == formats.end() || format->bits_per_pixel != 32 || setup->image_byte_order != XCB_IMAGE_ORDER_LSB_FIRST)
      continue;
    for (auto depths = xcb_screen_allowed_depths_iterator(&connection.GetScreen()); depths.rem;
         xcb_depth_next(&depths)) {
      for (const xcb_visualtype_t& visual : std::span(xcb_depth_visuals(depths.data), depths.data->visuals_len)) {
        if (depths.data->depth == depth && visual._class == XCB_VISUAL_CLASS_TRUE_COLOR &&
            visual.red_mask == 0xFF0000 && visual.blue_mask == 0xFF) {
          return {visual.visual_id, depth};
        }
      }
    }
  }
  throw std::runtime_error("The display has no true colours.");
}

xcb_render_pictformat_t FindCursorFormat(const X11Connection& connection) {
  if (!connection.Has(xcb_render_id)) return XCB_NONE;
  const auto reply = connection.Ask(xcb_render_query_pict_formats, xcb_render_query_pict_formats_reply);
  if (!reply) return XCB_NONE;
  for (const auto& format : std::span(xcb_render_query_pict_formats_formats(reply.get()), reply->num_formats)) {
    // Alpha at bit 24 and red at bit 16 is the layout that CreateCursor uploads. With XCB_NONE it
    // makes no cursor and answers 0.
    if (format.depth == 32 && format.direct.alpha_shift == 24 && format.direct.red_shift == 16) return format.id;
  }
  return XCB_NONE;
}

xcb_rectangle_t ToRectangle(const RECT& rect) {
  // X has 16 bits for places and sizes, and the casts keep just those: a width of 70000 would
  // arrive as 4464. Callers must stay within that range.
  return {static_cast<int16_t>(rect.left), static_cast<int16_t>(rect.top), static_cast<uint16_t>(rect.Width()),
          static_cast<uint16_t>(rect.Height())};
}

}  // namespace

X11Backend::X11Backend() : m_visual(FindVisual(m_connection)) {
  m_colormap = xcb_generate_id(m_connection);
  xcb_create_colormap(m_connection, XCB_COLORMAP_ALLOC_NONE, m_colormap, m_connection.GetRoot(), m_visual.id);

  // A graphics context is made for a depth by way of something that has it.
  const xcb_pixmap_t sample = xcb_generate_id(m_connection);
  xcb_create_pixmap(m_connection, m_visual.depth, sample, m_connection.GetRoot(), 1, 1);
  m_context = xcb_generate_id(m_connection);
  constexpr uint32_t kNoExposures = 0;  // else each copy would come back with an event
  xcb_create_gc(m_connection, m_context, sample, XCB_GC_GRAPHICS_EXPOSURES, &kNoExposures);
  m_opacity = xcb_generate_id(m_connection);
  // OR sets the fourth byte and leaves the colours as they are: 0x00123456 becomes 0xFF123456.
  constexpr uint32_t kFourthByte[] = {XCB_GX_OR, 0xFF000000};
  xcb_create_gc(m_connection, m_opacity, sample, XCB_GC_FUNCTION | XCB_GC_FOREGROUND, kFourthByte);
  // The contexts outlive it. They are bound to its depth and root, not to the pixmap itself.
  xcb_free_pixmap(m_connection, sample);

  m_wakeDescriptor = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
  if (m_wakeDescriptor < 0) throw std::runtime_error("There is no descriptor left.");
}

X11Backend::~X11Backend() {
  m_connection.Synchronize();
  close(m_wakeDescriptor);
}

// --- Windows

X11Backend::Window* X11Backend::Find(HWND window) {
  // Null is how the other methods tell a host's window from ours. Those that dereference the
  // result at once, such as Move, Show and SetShape, must be given one of ours.
  const auto found = m_windows.find(window);
  return found == m_windows.end() ? nullptr : &found->second;
}

bool X11Backend::Exists(HWND window) const {
  const auto id = static_cast<xcb_window_t>(window);
  // A handle that doesn't fit in 32 bits can't be an X window, and is turned down before its lower
  // half could match some other one. For the rest the server is asked, which costs a round trip.
  return id == window && m_connection.Ask(xcb_get_geometry, xcb_get_geometry_reply, id);
}

// The new window is not mapped; Show does that. On a broken connection xcb_generate_id answers
// 0xFFFFFFFF each time, so a second window gets 0xFFFFFFFE.
HWND X11Backend::Create(const RECT& rect, bool isTool) {
  // Without a server a window still has a number, so that it can be told to close.
  xcb_window_t id = xcb_generate_id(m_connection);
  while (m_windows.contains(id)) --id;
  CreateNative(id, m_windows[id] = {.rect = rect, .isTool = isTool});
  return id;
}

void X11Backend::CreateNative(xcb_window_t id, const Window& window) {
  constexpr uint32_t kEvents = XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_STRUCTURE_NOTIFY | XCB_EVENT_MASK_FOCUS_CHANGE |
                               XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE | XCB_EVENT_MASK_BUTTON_PRESS |
                               XCB_EVENT_MASK_BUTTON_RELEASE | XCB_EVENT_MASK_POINTER_MOTION |
                               XCB_EVENT_MASK_ENTER_WINDOW | XCB_EVENT_MASK_LEAVE_WINDOW;
  // With no background, and pixels that stay when the size changes, nothing flickers.
  const uint32_t values[] = {0, XCB_GRAVITY_NORTH_WEST, kEvents, m_colormap};
  const xcb_rectangle_t rect = ToRectangle(window.rect);
  const xcb_window_t parent = window.parent ? window.parent : m_connection.GetRoot();
  // X reads the values in the order of the mask's bits: border, gravity, events, colour map. The
  // border and the colour map have to be given, since the visual may differ from the parent's, and
  // the server refuses a window that would inherit them then.
  xcb_create_window(m_connection, m_visual.depth, id, parent, rect.x, rect.y, rect.width, rect.height, 0,
                    XCB_WINDOW_CLASS_INPUT_OUTPUT, m_visual.id,
                    XCB_CW_BORDER_PIXEL | XCB_CW_BIT_GRAVITY | XCB_CW_EVENT_MASK | XCB_CW_COLORMAP, values);
}

void X11Backend::Destroy(HWND window) {
  if (m_focus.window == window) m_focus = {};
  m_windows.erase(window);
  m_fileDrop.StepDown(window);
  xcb_destroy_window(m_connection, window);
}

void X11Backend::SetTitle(HWND window, std::u16string_view title) {
  // Kept for GetTitle, which answers from it without a round trip, and for SetParent, which has to
  // write it again.
  Find(window)->title = title;
  const xcb_atom_t type = m_connection.Atom("UTF8_STRING");
  m_connection.WriteBytes(window, m_connection.Atom("_NET_WM_NAME"), type, ToUtf8(title));
  m_connection.WriteBytes(window, XCB_ATOM_WM_NAME, type, ToUtf8(title));
}

// The window is made again in its new place, not moved there: a window manager that has seen it on the screen would go
// on taking it for one of its own.
void X11Backend::SetParent(HWND id, HWND parent) {
  Window& window = *Find(id);
  m_fileDrop.StepDown(id);
  xcb_destroy_window(m_connection, id);
  window.parent = parent;
  window.rect = window.rect.MovedTo({});
  // The same id is used again, so the HWND stays valid. But the server's window is new and knows
  // nothing, so all that the record holds is sent once more. Whatever else is set on a window
  // later has to be replayed here too. Showing comes last, when the rest is in place.
  CreateNative(id, window);
  // A copy, because SetTitle assigns to the very string that the view would point into.
  SetTitle(id, std::u16string(window.title));
  ApplyShape(id, window);
  SetCursor(id, window.cursor);
  AcceptFiles(id, window.acceptsFiles);
  if (window.isShown) Show(id, window.role);
  if (parent) WatchHosts();
}

void X11Backend::Configure(xcb_window_t id, uint16_t fields, int32_t first, int32_t second) {
  // A window manager would get the request, and might carry it out when the window is up as a pop-up, or in the host's
  // window. So a hidden window is given its place and size when it is shown or gets a parent.
  Window* own = Find(id);
  // Only windows of ours without a parent are held back. The callers have already changed the
  // record, and Show sends the place and size from there.
  if (own && !own->parent && (!own->isShown || own->isAway)) return;
  const int32_t values[] = {first, second};
  xcb_configure_window(m_connection, id, fields, values);
  // Each further request puts the time off again, and Unmap clears it.
  if (own && IsManaged(*own)) own->settlesAt = Now() + kSettleMs;
}

void X11Backend::Move(HWND id, POINT position) {
  Window& window = *Find(id);
  window.rect = window.rect.MovedTo(position);
  Configure(id, XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y, position.x, position.y);
}

void X11Backend::Resize(HWND id, int32_t width, int32_t height) {
  if (Window* own = Find(id)) {
    own->rect = RECT{0, 0, width, height}.MovedTo({own->rect.left, own->rect.top});
  } else {
    // The hints go first. Requests are carried out in order, so the window manager finds the new
    // limits when the new size arrives.
    ChangeFixedSize(id, width, height);
  }
  Configure(id, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, width, height);
}

// Window managers refuse any other size where a host has fixed that of its window, as OBS Studio does.
void X11Backend::ChangeFixedSize(xcb_window_t host, uint32_t width, uint32_t height) {
  constexpr uint32_t kLeastAndMostAreGiven = 0x30;
  // Entries 5 and 6 are the least width and height, 7 and 8 the greatest. A host fixed at 800 by
  // 600 that is to be 1000 by 600 gets 1000 in entries 5 and 7. Where the two differ, as with 400
  // and 1600, the host allows a range, and it is left alone. A shorter property, or one without
  // both limits, is not touched.
  const std::vector<uint32_t> given = m_connection.ReadProperty(host, XCB_ATOM_WM_NORMAL_HINTS).GetNumbers();
  if (given.size() < 9 || (given[0] & kLeastAndMostAreGiven) != kLeastAndMostAreGiven) return;
  std::vector<uint32_t> hints = given;
  if (given[5] == given[7]) hints[5] = hints[7] = width;
  if (given[6] == given[8]) hints[6] = hints[8] = height;
  if (hints != given) m_connection.WriteNumbers(host, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, hints);
}

void X11Backend::SetShape(HWND id, std::span<const RECT> shape) {
  Window& window = *Find(id);
  // An empty list is a shape too, and leaves nothing of the window. Only a window that was never
  // given one is whole.
  window.shape.emplace();
  for (const RECT& part : shape) window.shape->push_back(ToRectangle(part));
  ApplyShape(id, window);
}

void X11Backend::ApplyShape(xcb_window_t id, const Window& window) {
  if (!window.shape || !m_connection.Has(xcb_shape_id)) return;
  // xcb closes the connection over a request that is too long, so such a shape is not sent.
  if (window.shape->size() * sizeof(xcb_rectangle_t) > m_connection.GetLargestPayload()) return;
  xcb_shape_rectangles(m_connection, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING, XCB_CLIP_ORDERING_UNSORTED, id, 0, 0,
                       window.shape->size(), window.shape->data());
}

// The window that a window manager knows, around this one.
xcb_window_t X11Backend::FindTopLevel(xcb_window_t window) {
  const xcb_atom_t state = m_connection.Atom("WM_STATE");
  for (;;) {
    const auto tree = m_connection.Ask(xcb_query_tree, xcb_query_tree_reply, window);
    // Also ends here when the window is gone, or is the root itself, which has no parent.
    if (!tree || tree->parent == XCB_NONE) return XCB_NONE;
    if (tree->parent == tree->root) return window;
    // One that the host has taken into another of its windows is "withdrawn".
    const std::vector<uint32_t> values = m_connection.ReadProperty(window, state).GetNumbers();
    // Stopping at the first window with a state keeps the answer inside the frame that a window
    // manager may have put around it.
    if (!values.empty() && values[0] != 0) return window;
    window = tree->parent;
  }
}

// One of our windows inside a host's: the one with the keyboard, else any.
xcb_window_t X11Backend::FindEditor() const {
  xcb_window_t editor = XCB_NONE;
  for (const auto& [id, window] : m_windows) {
    // The first one found is taken, and only the one with the keyboard can replace it. So the
    // order of the map decides nothing when one of them has the focus.
    if (window.parent && window.isShown && (!editor || id == m_focus.window)) editor = id;
  }
  return editor;
}

// The editor in a host's window that this one belongs to.
xcb_window_t X11Backend::FindEditorOf(xcb_window_t id) const {
  // Begins with the window itself, so an editor is its own answer. Two windows that own each other
  // are given up after two steps, as no chain without a ring is longer than the number of windows.
  for (size_t steps = m_windows.size(); steps > 0; --steps) {  // owners may form a ring
    const auto window = m_windows.find(id);
    if (window == m_windows.end()) break;
    if (window->second.parent) return id;
    id = static_cast<xcb_window_t>(window->second.role.owner);
  }
  return XCB_NONE;
}

// The nearest that is on the screen and no pop-up.
xcb_window_t X11Backend::FindOwner(xcb_window_t id) {
  HWND owner = Find(id)->role.owner;
  for (size_t steps = m_windows.size(); steps > 0 && owner != id; --steps) {  // owners may form a ring
    const Window* next = Find(owner);
    if (!next) break;
    // A dialog opened from a pop-up thus gets the window behind that pop-up, if it is shown. The
    // search ends without an answer when the chain leaves our windows.
    if (next->isShown && !next->role.isPopup) return owner;
    owner = next->role.owner;
  }
  return XCB_NONE;
}

// The window above which this one is to stay.
xcb_window_t X11Backend::FindLeader(xcb_window_t id) {
  // An owner on its own is the leader itself. One inside a host's window is unknown to the window
  // manager, so the host's top-level window takes its place. Without an owner any shown editor
  // leads to the host in the same way, and without an editor there is no leader.
  xcb_window_t owner = FindOwner(id);
  if (owner && !Find(owner)->parent) return owner;
  if (!owner) owner = FindEditor();
  return owner ? FindTopLevel(owner) : XCB_NONE;
}

// Has to come before the window is mapped, since that is when a window manager reads the
// properties, and when the server looks at the redirect flag. The flag is written both ways,
// because the role may have changed since the last time.
void X11Backend::DescribeToWindowManager(xcb_window_t id, const Window& window) {
  X11Connection& x = m_connection;
  const uint32_t isPopup = window.role.isPopup;
  xcb_change_window_attributes(x, id, XCB_CW_OVERRIDE_REDIRECT, &isPopup);

  const xcb_window_t leader = FindLeader(id);
  if (leader) {
    x.WriteNumbers(id, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW, {leader});
  } else {
    // One from an earlier showing would still tie the window to its old leader.
    xcb_delete_property(x, id, XCB_ATOM_WM_TRANSIENT_FOR);
  }
  const char* type = isPopup  ? "_NET_WM_WINDOW_TYPE_POPUP_MENU"
                     : leader ? "_NET_WM_WINDOW_TYPE_DIALOG"
                              : "_NET_WM_WINDOW_TYPE_NORMAL";
  x.WriteNumbers(id, x.Atom("_NET_WM_WINDOW_TYPE"), XCB_ATOM_ATOM, {x.Atom(type)});
  // A window manager leaves pop-ups alone, so the rest would tell nobody anything.
  if (isPopup) return;

  using namespace std::string_view_literals;
  // The property holds two strings, each with its own zero, 18 bytes together. A plain C string
  // would end at the first zero.
  x.WriteBytes(id, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, "tessivar\0Tessivar\0"sv);
  // With this the window manager sends a message when the user closes the window, instead of
  // cutting the whole connection.
  x.WriteNumbers(id, x.Atom("WM_PROTOCOLS"), XCB_ATOM_ATOM, {x.Atom("WM_DELETE_WINDOW")});
  if (window.isTool) x.WriteNumbers(id, x.Atom("_NET_WM_STATE"), XCB_ATOM_ATOM, {x.Atom("_NET_WM_STATE_SKIP_TASKBAR")});

  constexpr uint32_t kDecorationsAreGiven = 2;
  // The third number is the decorations, and 0 asks for none.
  x.WriteNumbers(id, x.Atom("_MOTIF_WM_HINTS"), x.Atom("_MOTIF_WM_HINTS"), {kDecorationsAreGiven, 0, 0, 0, 0});
  constexpr uint32_t kInputAndStateAreGiven = 3;
  x.WriteNumbers(id, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS, {kInputAndStateAreGiven, 1, kNormalState, 0, 0, 0, 0, 0, 0});

  // The place is as good as the user's choice, and is that of the window itself. Some window managers read it here.
  constexpr uint32_t kPlaceSizeAndGravityAreGiven = 0x20F;
  const xcb_rectangle_t rect = ToRectangle(window.rect);
  std::vector<uint32_t> sizeHints = {kPlaceSizeAndGravityAreGiven, static_cast<uint32_t>(rect.x),
                                     static_cast<uint32_t>(rect.y), rect.width, rect.height};
  // The property has 18 numbers with the gravity at the end. Those between stay 0, and the flags
  // don't name them.
  sizeHints.resize(18);
  sizeHints.back() = XCB_GRAVITY_STATIC;
  x.WriteNumbers(id, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, sizeHints);
}

void X11Backend::Show(HWND id, const WindowRole& role) {
  Window& window = *Find(id);
  window.role = role;
  window.isShown = true;
  window.isHiddenByHost = window.parent != XCB_NONE;  // until the server tells
  // Nobody could see the window to close it, so one of its own is asked to close at once. One
  // inside a host's window gets no such event.
  if (m_connection.IsBroken()) {
    if (!window.parent) m_events.push_back({.kind = BackendEvent::CloseRequested, .window = id});
    return;
  }
  if (window.parent) {
    SetAway(id, false);
  } else {
    const Window* editor = Find(FindEditorOf(id));
    // A window goes out of sight along with the editor it belongs to. It counts as shown, but is
    // neither described nor mapped now.
    window.isAway = editor && editor->isAway;
    if (window.isAway) return;
    DescribeToWindowManager(id, window);
    if (!IsManaged(window)) m_nextWatch = Now();
    // Sends what Configure held back while the window was hidden, which works because isShown is
    // set by now. It must follow the description: without the redirect flag the window manager
    // would get a pop-up's request.
    Move(id, {window.rect.left, window.rect.top});
    Resize(id, window.rect.Width(), window.rect.Height());
    Raise(id);
  }
  xcb_map_window(m_connection, id);
}

void X11Backend::Hide(HWND id) {
  Window& window = *Find(id);
  // Both flags are cleared here and not in Unmap, which leaves them as they are.
  window.isShown = window.isAway = false;
  Unmap(id);
}

void X11Backend::Unmap(xcb_window_t id) {
  Window& window = *Find(id);
  window.settlesAt.reset();
  m_fileDrop.StepDown(id);
  xcb_unmap_window(m_connection, id);
  if (!IsManaged(window)) return;
  // A window manager learns of it this way even when the window is minimized.
  xcb_unmap_notify_event_t withdrawal = {};
  withdrawal.response_type = XCB_UNMAP_NOTIFY;
  withdrawal.event = m_connection.GetRoot();
  withdrawal.window = id;
  // A minimized window is unmapped already, so unmapping it again makes no event. This one, sent
  // by hand, stands in for it.
  if (IsMinimized(id)) m_connection.Send(m_connection.GetRoot(), withdrawal, kToWindowManager);
}

void X11Backend::Minimize(HWND id) {
  if (!IsManaged(*Find(id))) return;
  // Only a request to the window manager. IsMinimized reads WM_STATE, which changes when that has
  // been carried out.
  m_connection.Send(m_connection.GetRoot(), m_connection.MakeMessage(id, "WM_CHANGE_STATE", {kIconicState}),
                    kToWindowManager);
}

bool X11Backend::IsMinimized(HWND id) {
  if (!IsManaged(*Find(id))) return false;
  const std::vector<uint32_t> state = m_connection.ReadProperty(id, m_connection.Atom("WM_STATE")).GetNumbers();
  return !state.empty() && state[0] == kIconicState;
}

bool X11Backend::IsHiddenByHost(HWND id) {
  const Window* window = Find(id);
  return window && window->isHiddenByHost;
}

void X11Backend::Raise(HWND id) {
  const uint32_t mode = XCB_STACK_MODE_ABOVE;
  xcb_configure_window(m_connection, id, XCB_CONFIG_WINDOW_STACK_MODE, &mode);
}

void X11Backend::AcceptFiles(HWND id, bool accept) {
  Window& window = *Find(id);
  window.acceptsFiles = accept;
  m_fileDrop.Announce(id, accept);
  StandInForHost(id, window);
}

// A picture takes several requests, and the screen may be shown between two of them. So it is put together out of
// sight, and appears with the last one.
void X11Backend::Present(HWND id, const RECT& area, const PixelView& source) {
  // The page uses the window's coordinates from its top left corner, so an area of {100, 50, 300,
  // 200} needs a page of at least 300 by 200. What is outside the area may be old, but isn't
  // copied.
  GrowPage({area.right, area.bottom});
  PutPixels(m_page.pixmap, m_context, m_visual.depth, area, source);
  // At this depth the fourth byte counts as opacity where windows are blended, and the source's
  // may hold anything.
  if (m_visual.depth == 32) {
    const xcb_rectangle_t all = ToRectangle(area);
    xcb_poly_fill_rectangle(m_connection, m_page.pixmap, m_opacity, 1, &all);
  }
  xcb_copy_area(m_connection, m_page.pixmap, id, m_context, area.left, area.top, area.left, area.top, area.Width(),
                area.Height());
  xcb_flush(m_connection);  // long work paints without coming back to the loop
}

void X11Backend::GrowPage(POINT end) {
  // Each side only grows: 800 by 300 followed by 400 by 600 makes 800 by 600. The old picture is
  // dropped, which is no loss, as Present fills its area anew each time.
  if (end.x <= m_page.width && end.y <= m_page.height) return;
  if (m_page.pixmap) xcb_free_pixmap(m_connection, m_page.pixmap);
  m_page = {xcb_generate_id(m_connection), std::max(m_page.width, end.x), std::max(m_page.height, end.y)};
  xcb_create_pixmap(m_connection, m_visual.depth, m_page.pixmap, m_connection.GetRoot(), m_page.width, m_page.height);
}

void X11Backend::PutPixels(xcb_drawable_t target, xcb_gcontext_t context, uint8_t depth, const RECT& area,
                           const PixelView& source) {
  constexpr size_t kLargestBand = 256 << 10;  // stays in the cache between copying and sending
  const size_t width = area.Width();
  const size_t rowBytes = width * sizeof(uint32_t);
  // With a width of 1000 a row has 4000 bytes, and 256 KiB hold 65 rows, if a request may be that
  // large. An area of 200 rows then goes in bands of 65, 65, 65 and 5. At least one row is taken,
  // else the loop would not move on. The area must not be empty, as the row's size is the divisor.
  const int32_t bandRows = std::max<size_t>(std::min(kLargestBand, m_connection.GetLargestPayload()) / rowBytes, 1);
  for (int32_t top = area.top; top < area.bottom; top += bandRows) {
    const size_t rows = std::min(bandRows, area.bottom - top);
    // In a source 256 wide, left 10 and top 5 begin at pixel 5 * 256 + 10 = 1290.
    const uint32_t* pixels = source.pixels + static_cast<size_t>(top) * source.width + area.left;
    // The request wants its rows without gaps. Rows of the full width lie that way already and are
    // sent from where they are; narrower ones are packed into m_rows first, which keeps its size
    // for the next time.
    if (area.Width() != source.width) {
      m_rows.resize(std::max(m_rows.size(), rows * width));
      for (size_t row = 0; row < rows; ++row) std::copy_n(pixels + row * source.width, width, &m_rows[row * width]);
      pixels = m_rows.data();
    }
    xcb_put_image(m_connection, XCB_IMAGE_FORMAT_Z_PIXMAP, target, context, width, rows, area.left, top, 0, depth,
                  rows * rowBytes, reinterpret_cast<const uint8_t*>(pixels));
  }
}

// Toolkits take keys at their top-level windows, and hand them on from there.
void X11Backend::ForwardKey(HWND hostWindow) {
  const xcb_window_t top = m_lastKey && hostWindow ? FindTopLevel(hostWindow) : XCB_NONE;
  if (!top) return;
  // A copy, so that the key code, the modifiers and the time stay those of the real key press.
  xcb_key_press_event_t key = *m_lastKey;
  key.event = top;
  key.child = XCB_NONE;
  m_connection.Send(top, key);
}

// --- The screen

std::optional<RECT> X11Backend::QueryScreenRect(xcb_window_t window) const {
  // The geometry gives a place relative to the parent, so only the size is taken from it, and the
  // corner is asked for in the root's coordinates. Nothing is answered when the window has gone
  // before either reply.
  const auto size = m_connection.Ask(xcb_get_geometry, xcb_get_geometry_reply, window);
  const auto corner = m_connection.Ask(xcb_translate_coordinates, xcb_translate_coordinates_reply, window,
                                       m_connection.GetRoot(), 0, 0);
  if (!size || !corner) return {};
  return RECT{0, 0, size->width, size->height}.MovedTo({corner->dst_x, corner->dst_y});
}

// We are not told when the host moves its window.
RECT X11Backend::GetScreenRect(HWND id) {
  const Window* window = Find(id);
  if (!window) return QueryScreenRect(id).value_or(RECT());
  // One on its own is answered from the record, without a round trip. One inside a host's keeps
  // its recorded size, and only the corner is asked for. If that fails, the record has to do.
  if (!window->parent) return window->rect;
  const auto corner =
      m_connection.Ask(xcb_translate_coordinates, xcb_translate_coordinates_reply, id, m_connection.GetRoot(), 0, 0);
  return corner ? window->rect.MovedTo({corner->dst_x, corner->dst_y}) : window->rect;
}

HWND X11Backend::GetWindowAt(POINT point) {
  const xcb_window_t root = m_connection.GetRoot();
  for (xcb_window_t window = root;;) {
    // Goes down from the root, one child at a time, until none holds the point. The point stays in
    // the root's coordinates throughout. Over the bare root the answer is 0, and if a window
    // vanishes on the way, it is the last one reached.
    const auto inside =
        m_connection.Ask(xcb_translate_coordinates, xcb_translate_coordinates_reply, root, window, point.x, point.y);
    if (!inside || inside->child == XCB_NONE) return window == root ? 0 : window;
    window = inside->child;
  }
}

std::u16string X11Backend::GetTitle(HWND id) {
  if (const Window* window = Find(id)) return window->title;
  const xcb_window_t top = FindTopLevel(id);
  const X11Connection::Property title = m_connection.ReadProperty(top, m_connection.Atom("_NET_WM_NAME"));
  // The older property is read only where the newer one is missing.
  return FromUtf8(title.type != XCB_NONE ? title.bytes : m_connection.ReadProperty(top, XCB_ATOM_WM_NAME).bytes);
}

// The primary one first.
std::vector<RECT> X11Backend::QueryMonitors() const {
  std::vector<RECT> monitors;
  const auto reply =
      m_connection.Has(xcb_randr_id)
          ? m_connection.Ask(xcb_randr_get_monitors, xcb_randr_get_monitors_reply, m_connection.GetRoot(), true)
          : nullptr;
  if (reply) {
    for (auto i = xcb_randr_get_monitors_monitors_iterator(reply.get()); i.rem; xcb_randr_monitor_info_next(&i)) {
      const RECT rect = RECT{0, 0, i.data->width, i.data->height}.MovedTo({i.data->x, i.data->y});
      monitors.insert(i.data->primary ? monitors.begin() : monitors.end(), rect);
    }
  }
  const xcb_screen_t& screen = m_connection.GetScreen();
  // The list is therefore never empty, without the extension or with no answer either, and
  // GetWorkArea may take its first entry unchecked.
  if (monitors.empty()) monitors.push_back({0, 0, screen.width_in_pixels, screen.height_in_pixels});
  return monitors;
}

RECT X11Backend::GetWorkArea(std::optional<POINT> point) {
  // To a guest, the primary monitor is the one where its editor is.
  if (const xcb_window_t editor = point ? XCB_NONE : FindEditor()) {
    const RECT rect = GetScreenRect(editor);
    // The middle decides where an editor lies across two monitors: {100, 100, 500, 400} gives 300,
    // 250.
    point = {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
  }
  const std::vector<RECT> monitors = QueryMonitors();
  const RECT monitor = monitors[point ? FindNearest(monitors, *point) : 0];

  // What the panels leave: x, y, width and height for each desktop.
  const auto read = [&](const char* name) {
    return m_connection.ReadProperty(m_connection.GetRoot(), m_connection.Atom(name)).GetNumbers();
  };
  const std::vector<uint32_t> areas = read("_NET_WORKAREA");
  const std::vector<uint32_t> desktop = read("_NET_CURRENT_DESKTOP");
  const size_t at = desktop.empty() ? 0 : size_t{desktop[0]} * 4;
  // Desktop 2 begins at number 8. If the list has only the four numbers of one desktop, or is
  // missing, the whole monitor is the answer.
  if (at + 4 > areas.size()) return monitor;
  // The numbers arrive unsigned, and the cast brings back a sign: 0xFFFFFFF6 is -10.
  const auto number = [&](size_t index) { return static_cast<int16_t>(areas[at + index]); };
  // The area spans all monitors, so it is cut to the chosen one. With two of 1920 by 1080 side by
  // side and an area of 3840 by 1050, the right one gets {1920, 0, 3840, 1050}. An area that
  // misses the monitor is ignored.
  const RECT area = monitor.Intersect(RECT{0, 0, number(2), number(3)}.MovedTo({number(0), number(1)}));
  return area.IsEmpty() ? monitor : area;
}

void X11Backend::InvertFrame(const RECT& frame) {
  const xcb_gcontext_t context = xcb_generate_id(m_connection);
  // Including the inferiors draws over all windows and not just the bare root. As the pixels are
  // inverted, drawing the same frame again takes it away.
  const uint32_t values[] = {XCB_GX_INVERT, XCB_SUBWINDOW_MODE_INCLUDE_INFERIORS};
  xcb_create_gc(m_connection, context, m_connection.GetRoot(), XCB_GC_FUNCTION | XCB_GC_SUBWINDOW_MODE, values);
  // X draws the outline one pixel beyond the width and height. From 10 to 20 the width must be 9,
  // so that pixels 10 to 19 are covered.
  const xcb_rectangle_t outline = ToRectangle({frame.left, frame.top, frame.right - 1, frame.bottom - 1});
  xcb_poly_rectangle(m_connection, m_connection.GetRoot(), context, 1, &outline);
  xcb_free_gc(m_connection, context);
}

// --- Cursors

HCURSOR X11Backend::CreateCursor(const CursorImage& image) {
  const xcb_render_pictformat_t format = FindCursorFormat(m_connection);
  if (!format) return 0;
  const xcb_pixmap_t pixmap = xcb_generate_id(m_connection);
  xcb_create_pixmap(m_connection, 32, pixmap, m_connection.GetRoot(), image.width, image.height);
  const xcb_gcontext_t context = xcb_generate_id(m_connection);
  xcb_create_gc(m_connection, context, pixmap, 0, nullptr);
  PutPixels(pixmap, context, 32, {0, 0, image.width, image.height}, {image.pixels.data(), image.width, image.height});
  const xcb_render_picture_t picture = xcb_generate_id(m_connection);
  xcb_render_create_picture(m_connection, picture, pixmap, format, 0, nullptr);
  const xcb_cursor_t cursor = xcb_generate_id(m_connection);
  // The server refuses a hot spot outside the picture. In one 32 wide, 40 becomes 31.
  xcb_render_create_cursor(m_connection, cursor, picture, std::clamp(image.hotSpot.x, 0, image.width - 1),
                           std::clamp(image.hotSpot.y, 0, image.height - 1));
  // The cursor no longer needs what it was made from, so all three go.
  xcb_render_free_picture(m_connection, picture);
  xcb_free_gc(m_connection, context);
  xcb_free_pixmap(m_connection, pixmap);
  return cursor;
}

// The server keeps the cursor itself for as long as a window still shows it.
void X11Backend::DestroyCursor(HCURSOR cursor) { xcb_free_cursor(m_connection, cursor); }

void X11Backend::SetCursor(HWND id, HCURSOR cursor) {
  Window& window = *Find(id);
  // Remembered so that SetParent can give it to the new window. With 0 the window shows its
  // parent's cursor.
  window.cursor = cursor;
  xcb_change_window_attributes(m_connection, id, XCB_CW_CURSOR, &window.cursor);
  xcb_flush(m_connection);  // the hourglass comes before the long work
}
