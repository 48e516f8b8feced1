/*
 * Translates key events into key codes and text. ReadLayout copies the server's key types and
 * symbols into m_types and m_keys, at the start and after each keyboard event. Translate chooses
 * the group and level that the event's state asks for, finds the code in the tables here, and for
 * a press has GetText run the symbol through the compose sequences. Those remember dead keys
 * between calls, so presses must be translated once each and in order. The functions of xkbcommon
 * are reached through Xkb(), whose pointers may be null unless LoadLibrary returned true.
 */
#include "platform/windows/x11/X11Keyboard.h"

#include <xkbcommon/xkbcommon-compose.h>

#include <algorithm>
#include <stdexcept>

// The header has a field of this name.
#define explicit explicitComponents
#include <xcb/xkb.h>
#undef explicit

#include "platform/libraries.h"
#include "platform/utf8Text.h"
#include "platform/windows/keys.h"

namespace {

void* GetLibrary() {
  static const std::unique_ptr<void, void (*)(void*)> library(LoadPrivateLibrary("libxkbcommon.so.0"),
                                                              FreeSharedLibrary);
  return library.get();
}

struct Functions {
// Declares a member with the name and type of a library function and looks it up by that name. The
// header's declaration serves for its type alone, so the module needs no link to the library.
#define FUNCTION(name) decltype(&::name) name = reinterpret_cast<decltype(&::name)>(Find(#name))
  // Must stay the first member: members are initialized in the order of their declaration, and
  // each Find below reads and changes this one.
  bool isComplete = GetLibrary() != nullptr;
  FUNCTION(xkb_context_new);
  FUNCTION(xkb_context_unref);
  FUNCTION(xkb_context_set_log_level);
  FUNCTION(xkb_keysym_to_upper);
  FUNCTION(xkb_keysym_to_utf8);
  FUNCTION(xkb_compose_table_new_from_locale);
  FUNCTION(xkb_compose_table_unref);
  FUNCTION(xkb_compose_state_new);
  FUNCTION(xkb_compose_state_unref);
  FUNCTION(xkb_compose_state_feed);
  FUNCTION(xkb_compose_state_get_status);
  FUNCTION(xkb_compose_state_get_utf8);
#undef FUNCTION

  void* Find(const char* name) {
    void* function = isComplete ? FindSharedFunction(GetLibrary(), name) : nullptr;
    // Once one function is missing this stays false, since Find then skips the lookup and gets
    // null for all that follow.
    isComplete = function != nullptr;
    return function;
  }
};

const Functions& Xkb() {
  static const Functions functions;
  return functions;
}

std::shared_ptr<xkb_compose_state> MakeComposeState() {
  // The context is used for compose tables alone; the layout comes from the server, so no search
  // paths for layouts are needed.
  xkb_context* context = Xkb().xkb_context_new(XKB_CONTEXT_NO_DEFAULT_INCLUDES);
  if (!context) return nullptr;
  Xkb().xkb_context_set_log_level(context, XKB_LOG_LEVEL_CRITICAL);
  xkb_compose_table* table = nullptr;
  // The usual precedence of locale variables. Unset or empty ones are passed over, and the first
  // locale that has a table wins; the fixed one at the end serves when none of them does.
  const char* const locales[] = {std::getenv("LC_ALL"), std::getenv("LC_CTYPE"), std::getenv("LANG"), "en_US.UTF-8"};
  for (const char* locale : locales) {
    if (table || !locale || !*locale) continue;
    table = Xkb().xkb_compose_table_new_from_locale(context, locale, XKB_COMPOSE_COMPILE_NO_FLAGS);
  }
  xkb_compose_state* state = table ? Xkb().xkb_compose_state_new(table, XKB_COMPOSE_STATE_NO_FLAGS) : nullptr;
  // The state holds its own reference to the table, and the table one to the context, so these can
  // be given up here. Null is accepted when no table was found.
  Xkb().xkb_compose_table_unref(table);
  Xkb().xkb_context_unref(context);
  // A shared_ptr calls its deleter even for a null pointer, and xkb_compose_state_unref accepts
  // that.
  return {state, Xkb().xkb_compose_state_unref};
}

// Runs of symbols, and the code of the first.
struct KeyRun {
  xcb_keysym_t first, last;
  int32_t code;
};

// A run works only where symbols and codes count in the same order, as Left, Up, Right and Down do
// in both.
constexpr KeyRun kKeyRuns[] = {
    {XKB_KEY_a, XKB_KEY_z, 'A'},
    {XKB_KEY_A, XKB_KEY_Z, 'A'},
    {XKB_KEY_0, XKB_KEY_9, '0'},
    {XKB_KEY_F1, XKB_KEY_F24, VK_F1},
    {XKB_KEY_Left, XKB_KEY_Down, VK_LEFT},
    {XKB_KEY_Prior, XKB_KEY_End, VK_PRIOR},
    {XKB_KEY_KP_Left, XKB_KEY_KP_Down, VK_LEFT},
    {XKB_KEY_KP_Prior, XKB_KEY_KP_End, VK_PRIOR},
    {XKB_KEY_KP_Multiply, XKB_KEY_KP_Divide, VK_MULTIPLY},
    {XKB_KEY_KP_0, XKB_KEY_KP_9, VK_NUMPAD0},
};

// Several symbols may share a code: left and right Shift are told apart by the server but not
// here.
constexpr std::pair<xcb_keysym_t, int32_t> kSingleKeys[] = {
    {XKB_KEY_BackSpace, VK_BACK},    {XKB_KEY_Tab, VK_TAB},
    {XKB_KEY_Return, VK_RETURN},     {XKB_KEY_KP_Enter, VK_RETURN},
    {XKB_KEY_Escape, VK_ESCAPE},     {XKB_KEY_space, VK_SPACE},
    {XKB_KEY_Home, VK_HOME},         {XKB_KEY_KP_Home, VK_HOME},
    {XKB_KEY_Insert, VK_INSERT},     {XKB_KEY_KP_Insert, VK_INSERT},
    {XKB_KEY_Delete, VK_DELETE},     {XKB_KEY_KP_Delete, VK_DELETE},
    {XKB_KEY_KP_Begin, VK_CLEAR},    {XKB_KEY_Pause, VK_PAUSE},
    {XKB_KEY_Print, VK_SNAPSHOT},    {XKB_KEY_Menu, VK_APPS},
    {XKB_KEY_Help, VK_HELP},         {XKB_KEY_Caps_Lock, VK_CAPITAL},
    {XKB_KEY_Num_Lock, VK_NUMLOCK},  {XKB_KEY_Scroll_Lock, VK_SCROLL},
    {XKB_KEY_Shift_L, VK_SHIFT},     {XKB_KEY_Shift_R, VK_SHIFT},
    {XKB_KEY_Control_L, VK_CONTROL}, {XKB_KEY_Control_R, VK_CONTROL},
    {XKB_KEY_Alt_L, VK_MENU},        {XKB_KEY_Alt_R, VK_MENU},
    {XKB_KEY_plus, VK_OEM_PLUS},     {XKB_KEY_equal, VK_OEM_PLUS},
    {XKB_KEY_comma, VK_OEM_COMMA},   {XKB_KEY_minus, VK_OEM_MINUS},
    {XKB_KEY_period, VK_OEM_PERIOD},
};

// 0 for a symbol that names no key.
int32_t GetKeyCode(xcb_keysym_t symbol) {
  for (const KeyRun& run : kKeyRuns) {
    // Both ends belong to the run. XKB_KEY_c lies 2 after XKB_KEY_a and gives 'A' + 2, which is
    // 'C'; the capital run gives the same code.
    if (run.first <= symbol && symbol <= run.last) return run.code + static_cast<int32_t>(symbol - run.first);
  }
  const auto* found = std::ranges::find(kSingleKeys, symbol, &std::pair<xcb_keysym_t, int32_t>::first);
  return found == std::end(kSingleKeys) ? 0 : found->second;
}

bool IsOnKeypad(xcb_keysym_t symbol) { return XKB_KEY_KP_Space <= symbol && symbol <= XKB_KEY_KP_Equal; }

}  // namespace

// The first call loads the library and looks up all functions. The result is false when the
// library or any one of them is missing.
bool X11Keyboard::LoadLibrary() { return Xkb().isComplete; }

X11Keyboard::X11Keyboard(X11Connection& connection) : m_connection(connection) {
  // The server refuses the extension's other requests until the client has said which version it
  // uses, so this comes before them.
  const auto use = connection.Has(xcb_xkb_id) ? connection.Ask(xcb_xkb_use_extension, xcb_xkb_use_extension_reply,
                                                               XCB_XKB_MAJOR_VERSION, XCB_XKB_MINOR_VERSION)
                                              : nullptr;
  const xcb_query_extension_reply_t* extension = xcb_get_extension_data(connection, &xcb_xkb_id);
  if (!use || !use->supported || !extension) throw std::runtime_error("The display has no keyboard extension.");
  // All events of this extension share one number. Only changes of the keyboard and its map are
  // selected below, which is why HandleEvent reads the layout again without looking at the kind.
  m_eventType = extension->first_event;

  constexpr uint16_t kEvents = XCB_XKB_EVENT_TYPE_NEW_KEYBOARD_NOTIFY | XCB_XKB_EVENT_TYPE_MAP_NOTIFY;
  constexpr uint16_t kParts = XCB_XKB_MAP_PART_KEY_TYPES | XCB_XKB_MAP_PART_KEY_SYMS;
  // Map changes are limited to key types and symbols, the two parts that ReadLayout asks for.
  xcb_xkb_select_events(connection, XCB_XKB_ID_USE_CORE_KBD, kEvents, 0, kEvents, kParts, kParts, nullptr);
  // A key that is held is pressed again and again, and released once.
  constexpr uint32_t kRepeat = XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT;
  // The flag is passed twice: first as the one to change, then as its new value.
  connection.Ask(xcb_xkb_per_client_flags, xcb_xkb_per_client_flags_reply, XCB_XKB_ID_USE_CORE_KBD, kRepeat, kRepeat, 0,
                 0, 0);
  ReadLayout();
}

bool X11Keyboard::HandleEvent(const xcb_generic_event_t& event) {
  if (GetType(event) != m_eventType) return false;
  ReadLayout();
  return true;
}

void X11Keyboard::ReadLayout() {
  const auto reply = m_connection.Ask(xcb_xkb_get_map, xcb_xkb_get_map_reply, XCB_XKB_ID_USE_CORE_KBD,
                                      XCB_XKB_MAP_PART_KEY_TYPES | XCB_XKB_MAP_PART_KEY_SYMS, 0, 0, 0, 0, 0, 0, 0, 0, 0,
                                      0, 0, 0, 0, 0, 0, 0);
  // Without a reply the former layout stays in use, as nothing has been cleared yet.
  if (!reply) return;
  xcb_xkb_get_map_map_t map = {};
  // The unpacked map points into the reply, so it may be used only while the reply is alive. The
  // counts tell where each part begins.
  xcb_xkb_get_map_map_unpack(xcb_xkb_get_map_map(reply.get()), reply->nTypes, reply->nKeySyms, reply->nKeyActions,
                             reply->totalActions, reply->totalKeyBehaviors, reply->virtualMods, reply->totalKeyExplicit,
                             reply->totalModMapKeys, reply->totalVModMapKeys, reply->present, &map);

  m_types.clear();
  for (auto i = xcb_xkb_get_map_map_types_rtrn_iterator(reply.get(), &map); i.rem; xcb_xkb_key_type_next(&i)) {
    KeyType& type = m_types.emplace_back();
    type.modifiers = i.data->mods_mask;
    for (const xcb_xkb_kt_map_entry_t& entry : std::span(xcb_xkb_key_type_map(i.data), i.data->nMapEntries)) {
      // Combinations that are not stored here lead to level 0 in GetSymbol.
      if (entry.active) type.levels.emplace(entry.mods_mask, entry.level);
    }
  }

  m_keys.clear();
  // The symbol maps do not name their keys. They follow each other by key code from firstKeySym,
  // so the code is counted along with the iterator.
  xcb_keycode_t code = reply->firstKeySym;
  for (auto i = xcb_xkb_get_map_map_syms_rtrn_iterator(reply.get(), &map); i.rem;
       xcb_xkb_key_sym_map_next(&i), ++code) {
    const size_t width = i.data->width;
    // A width of 2 with 4 symbols makes 2 groups. The minimum keeps the index inside kt_index, and
    // a width of 0 must not be divided by. Keys without groups get no entry in m_keys, so
    // Translate can rely on at least one group, with at least one symbol.
    const size_t groups = width ? std::min(i.data->nSyms / width, std::size(i.data->kt_index)) : 0;
    const xcb_keysym_t* symbols = xcb_xkb_key_sym_map_syms(i.data);
    for (size_t group = 0; group < groups; ++group, symbols += width) {
      m_keys[code].push_back({i.data->kt_index[group], {symbols, symbols + width}});
    }
  }
}

xcb_keysym_t X11Keyboard::GetSymbol(const Group& group, uint16_t state) const {
  if (group.type >= m_types.size()) return XKB_KEY_NoSymbol;
  const KeyType& type = m_types[group.type];
  // Modifiers that the type does not use are masked out first. With Shift and Mod2 held (0x11) and
  // a type that uses Shift and Lock (0x03), 0x01 is looked up.
  const auto found = type.levels.find(state & type.modifiers);
  const size_t level = found == type.levels.end() ? 0 : found->second;
  const xcb_keysym_t symbol = level < group.symbols.size() ? group.symbols[level] : XKB_KEY_NoSymbol;
  // Where the type uses Lock, the level already reflects it. Otherwise Caps Lock is applied here,
  // by turning the symbol into its capital.
  return state & ~type.modifiers & XCB_MOD_MASK_LOCK ? Xkb().xkb_keysym_to_upper(symbol) : symbol;
}

X11Keyboard::Key X11Keyboard::Translate(const xcb_key_press_event_t& event, bool isPress) {
  const auto found = m_keys.find(event.detail);
  if (found == m_keys.end()) return {};
  const std::vector<Group>& groups = found->second;
  // Bits 13 and 14 of the state hold the group. A key may have fewer groups than the keyboard, so
  // the number wraps: group 3 on a key with 2 groups becomes 1.
  const Group& group = groups[(event.state >> 13 & 3) % groups.size()];
  const xcb_keysym_t symbol = GetSymbol(group, event.state);

  // A key is named for what it types without modifiers; where that is no Latin letter, for what another layout has.
  Key key;
  // On the keypad Num Lock decides between a digit and a cursor key, so there the symbol in effect
  // names the key. Elsewhere level 0 does, and Shift with 2 is still '2'.
  key.code = GetKeyCode(IsOnKeypad(symbol) ? symbol : group.symbols[0]);
  for (const Group& other : groups) {
    if (!key.code) key.code = GetKeyCode(other.symbols[0]);
  }
  char bytes[8];
  // A key that types something but is in no table gets a general code. Keys that type nothing keep
  // 0.
  if (!key.code && Xkb().xkb_keysym_to_utf8(symbol, bytes, sizeof(bytes)) > 0) key.code = VK_OEM_8;
  // A release must not reach GetText, which would feed the same symbol into the compose sequence a
  // second time.
  if (!isPress) return key;

  if (!(event.state & XCB_MOD_MASK_CONTROL)) {
    key.text = GetText(symbol);
  } else if ('A' <= key.code && key.code <= 'Z') {
    // Control with a letter types a control character: C gives 3. Other keys with Control type
    // nothing, and none of them disturbs a sequence that has begun.
    key.text = static_cast<char16_t>(key.code - 'A' + 1);
  }
  return key;
}

std::u16string X11Keyboard::GetText(xcb_keysym_t symbol) {
  char bytes[64] = {};
  if (!m_compose) m_compose = MakeComposeState();
  xkb_compose_state* compose = m_compose->get();
  // Modifier symbols are not accepted, so pressing Shift between a dead key and its letter leaves
  // the sequence intact. The status is not asked for then, as it would still be that of the
  // earlier symbol.
  const bool isFed = compose && Xkb().xkb_compose_state_feed(compose, symbol) == XKB_COMPOSE_FEED_ACCEPTED;
  const xkb_compose_status status = isFed ? Xkb().xkb_compose_state_get_status(compose) : XKB_COMPOSE_NOTHING;
  if (status == XKB_COMPOSE_COMPOSED) {
    Xkb().xkb_compose_state_get_utf8(compose, bytes, sizeof(bytes));
  } else if (status != XKB_COMPOSE_COMPOSING && symbol != XKB_KEY_Delete) {
    Xkb().xkb_keysym_to_utf8(symbol, bytes, sizeof(bytes));
  }
  return FromUtf8(bytes);
}
