/*
 * Offers data on the clipboard and fetches data from the owners of selections, by way of a hidden
 * window of its own. WriteClipboard stores the data in m_offers, by target, and claims the
 * clipboard; Answer then serves the requests of other programs from there. ReadClipboard uses the
 * same offers while the window is the owner, and otherwise calls Fetch, which goes on to
 * FetchPieces when the owner sends in parts. Fetching blocks the caller within time limits, while
 * events that are not part of it stay in the connection's queue.
 */
#include "platform/windows/x11/X11Selections.h"

#include <algorithm>

#include "platform/utf8Text.h"
#include "platform/windows/WindowBackend.h"
#include "platform/windows/clock.h"

namespace {

constexpr int32_t kPatienceMs = 1000;
constexpr int32_t kSilenceMs = 100;
constexpr int32_t kLongestTransferMs = 10000;
constexpr size_t kLargestTransfer = 64 << 20;

std::string ToLatin1(std::string_view utf8) {
  std::string text;
  for (const char16_t unit : FromUtf8(utf8)) text += unit <= 0xFF ? static_cast<char>(unit) : '?';
  return text;
}

}  // namespace

X11Selections::X11Selections(X11Connection& connection)
    : m_connection(connection), m_window(xcb_generate_id(connection)) {
  // Without these events FetchPieces would not learn that the next piece has been written.
  const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
  xcb_create_window(connection, 0, m_window, connection.GetRoot(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                    XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
}

bool X11Selections::OwnsClipboard() {
  const auto reply =
      m_connection.Ask(xcb_get_selection_owner, xcb_get_selection_owner_reply, m_connection.Atom("CLIPBOARD"));
  return reply && reply->owner == m_window;
}

bool X11Selections::WriteClipboard(std::string_view format, std::string data) {
  const auto shared = std::make_shared<const std::string>(std::move(data));
  // Replaces all earlier offers, so no format of the former content can still be handed out.
  m_offers = {{m_connection.Atom(format), shared}};
  if (format == WindowBackend::kTextFormat) {
    m_offers[m_connection.Atom("text/plain;charset=utf-8")] = shared;
    m_offers[XCB_ATOM_STRING] = std::make_shared<const std::string>(ToLatin1(*shared));
  }
  xcb_set_selection_owner(m_connection, m_window, m_connection.Atom("CLIPBOARD"), XCB_CURRENT_TIME);
  // Claiming a selection has no reply, so the owner is asked for to learn whether it worked.
  return OwnsClipboard();
}

void X11Selections::Answer(const xcb_selection_request_event_t& request) {
  xcb_selection_notify_event_t answer = {};
  answer.response_type = XCB_SELECTION_NOTIFY;
  answer.time = request.time;
  answer.requestor = request.requestor;
  answer.selection = request.selection;
  answer.target = request.target;
  // Older programs may name no property; by convention the target then serves as its name.
  answer.property = request.property != XCB_NONE ? request.property : request.target;

  if (request.target == m_connection.Atom("TARGETS")) {
    std::vector<uint32_t> targets = {request.target};
    for (const auto& [target, data] : m_offers) targets.push_back(target);
    m_connection.WriteNumbers(request.requestor, answer.property, XCB_ATOM_ATOM, targets);
  } else if (const auto offer = m_offers.find(request.target); offer != m_offers.end()) {
    m_connection.WriteBytes(request.requestor, answer.property, request.target, *offer->second);
  } else {
    // An answer without a property is a refusal. It is sent too, so that the other program does
    // not wait in vain.
    answer.property = XCB_NONE;
  }
  // Follows the writing, as the other program reads the property once it gets this event.
  m_connection.Send(request.requestor, answer);
}

std::optional<std::string> X11Selections::ReadClipboard(std::string_view format) {
  const xcb_atom_t target = m_connection.Atom(format);
  // The window's own data must not be fetched: Fetch would wait for an answer that this program
  // has to give, while the request lay in the queue until the time ran out.
  if (OwnsClipboard()) {
    const auto offer = m_offers.find(target);
    return offer == m_offers.end() ? std::nullopt : std::optional(*offer->second);
  }
  // Some owners hand out what they have, whatever is asked for.
  const xcb_atom_t clipboard = m_connection.Atom("CLIPBOARD");
  // An owner that refuses to list its targets is still asked for the wanted one. If it did not
  // answer at all, the next Fetch gives up at once because of m_silentUntil.
  if (const std::optional<std::string> targets = Fetch(clipboard, m_connection.Atom("TARGETS"))) {
    if (std::ranges::count(X11Connection::Property{XCB_ATOM_ATOM, *targets}.GetNumbers(), target) == 0) return {};
  }
  return Fetch(clipboard, target);
}

std::optional<std::string> X11Selections::Fetch(xcb_atom_t selection, xcb_atom_t target, xcb_timestamp_t time) {
  // After an owner has let a whole second pass, requests fail at once for 100 ms. Asking for
  // several formats in a row then costs one wait, not one for each.
  if (GetRealTickCount() < m_silentUntil) return {};
  const auto isAnswer = [&](const xcb_generic_event_t& event) {
    const auto& answer = As<xcb_selection_notify_event_t>(event);
    // Selection and target are both compared, so a late answer to a request for another target is
    // not mistaken for this one.
    return GetType(event) == XCB_SELECTION_NOTIFY && answer.selection == selection && answer.target == target;
  };
  const xcb_atom_t property = m_connection.Atom("TESSIVAR_SELECTION");
  xcb_convert_selection(m_connection, m_window, selection, target, property, time);
  const X11Event answer = m_connection.AwaitEvent(isAnswer, kPatienceMs);
  if (!answer) m_silentUntil = GetRealTickCount() + kSilenceMs;
  if (!answer || As<xcb_selection_notify_event_t>(*answer).property == XCB_NONE) return {};

  // Removing the property also tells an owner that sends in pieces to write the first one, so this
  // must happen before FetchPieces waits.
  X11Connection::Property data = m_connection.ReadProperty(m_window, property, true);
  if (data.type == m_connection.Atom("INCR")) return FetchPieces(property);
  // A property that exists but is empty gives an empty string, a missing one gives no value.
  return data.type == XCB_NONE ? std::nullopt : std::optional(std::move(data.bytes));
}

// The owner writes the next piece whenever we have removed one, and an empty one at the end.
std::optional<std::string> X11Selections::FetchPieces(xcb_atom_t property) {
  const auto isWritten = [&](const xcb_generic_event_t& event) {
    const auto& change = As<xcb_property_notify_event_t>(event);
    // Our own removals raise events as well, with another state, and must not count as a new
    // piece.
    return GetType(event) == XCB_PROPERTY_NOTIFY && change.window == m_window && change.state == XCB_PROPERTY_NEW_VALUE;
  };
  const uint64_t end = GetRealTickCount() + kLongestTransferMs;
  std::string whole;
  // There are three limits: the size so far, the time for the whole and the wait for each piece.
  // Reaching any of them gives no value, not the part that has come.
  while (whole.size() <= kLargestTransfer && GetRealTickCount() < end &&
         m_connection.AwaitEvent(isWritten, kPatienceMs)) {
    const X11Connection::Property piece = m_connection.ReadProperty(m_window, property, true);
    // The event for the first announcement may still be queued, though that property is gone.
    // Reading then yields XCB_NONE, which must not pass for the empty piece at the end.
    if (piece.type != XCB_NONE && piece.bytes.empty()) return whole;
    whole += piece.bytes;
  }
  return {};
}
