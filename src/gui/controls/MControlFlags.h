// The yes-or-no properties of a control, and the small sets that its operations pass around.
#pragma once

#include <cstdint>

// Settings of the whole module, for the window thread. The module's start-up turns the first on.
inline constinit bool g_CloseWindowsOnFocusLoss = false;
inline constinit bool g_TabletMode = false;  // the pointer is never moved by the program

// Set these directly while a window is being built. Those marked "setter" have an operation of MControl that also does
// what follows from the change; those marked "state" are kept by the toolkit, and only read by others.
struct MControlFlags {
  // --- Being there
  bool visible = true;          // setter
  bool enabled = true;          // setter; IsEnabled asks the ancestors too
  bool childrenEnabled = true;  // setter
  bool keepsEnabled = false;    // stays enabled when its parent disables its children
  bool collapsable = false;     // the user may collapse it, and that is saved
  bool collapsed = false;       // setter
  bool permanentChild = false;  // kept by DeleteChildren from an index above 0

  // --- Place and size
  bool placedByLayout = false;  // state
  bool unscrolled = false;      // ignores its scroll offset
  bool overlay = false;         // lies over its parent at posX, posY, whatever the layouts and borders
  bool plastic = false;         // trades width for height: ComputePlasticSize
  bool plasticAdaptSize = false;
  bool adaptSize = true;  // takes part in the adapt pass
  bool autoDetectMinimalSize = true;
  bool minimalSizeFixed = false;  // the stored minimal size holds, not the computed one
  bool growToMinimal = true;
  bool exactMinimalSize = false;  // also shrinks to it
  bool takesOthersRoom = false;   // others give way to its height, and the window doesn't grow
  bool ratioFromMinimalSize = false;
  bool layoutsContribute = true;      // the layouts count for the minimal size
  bool absoluteChildrenCount = true;  // so do the children that are placed by position
  bool layoutSaveRatio = false;
  bool minimalSizeComputed = false;  // state
  bool laidOut = false;              // state: realigned at least once

  // --- Look
  bool passive = false;  // is not repainted for focus and presses, and has its parent's cursor
  bool highlightOnHover = false;
  bool showsPressed = true;
  bool textShadow = true;
  bool windowBorder = false;        // has the borders of a window, whatever its type
  bool styleInvert = false;         // set by the style, which inverts the colours when this and the next differ
  bool temporaryInversion = false;  // set by a control while it paints an inverted part
  bool styleAttached = false;       // state

  // --- Input
  bool acceptsInput = true;
  bool tabStop = true;
  bool clickable = false;  // shows the link cursor and posts leftPressEvent
  bool acceptsDroppedFiles = false;
  bool defaultButton = false;  // setter
  bool menuOpen = false;       // a menu bar whose menu is open: gets the mouse while its window is not active
  bool mouseInside = false;    // state, as are the next four
  bool leftPressed = false;
  bool middlePressed = false;
  bool rightPressed = false;
  bool hasTimer = false;

  // --- Help
  bool helpEnabled = true;  // has help at all
  bool useParentHelp = false;
  bool partOfParentHelp = false;   // a group whose help stands on its parent's page; has no help button
  bool listedInParentHelp = true;  // is listed on its parent's page

  // --- Saved state
  bool enableSaveState = true;      // takes part in its parent's
  bool saveSubControlState = true;  // its children and caption buttons take part in its own

  // --- Of a window alone
  bool closeOnEscape = true;
  bool closeOnFocusLoss = g_CloseWindowsOnFocusLoss;  // an open window is cancelled when another gets the keyboard
  bool confirmClose = false;
  bool helpKeyEnabled = true;
  bool claimsClicks = true;  // presses that nobody wants count as handled, and only the caption moves the window
  bool keepActive = false;   // takes the focus back from the host's mixer
  bool inputWhileInactive = false;
  bool mainWindow = false;  // the plug-in's editor
  bool resizableX = true;   // both found by the first layout
  bool resizableY = true;
  bool keepRootSize = false;       // does not shrink where it cannot stretch
  bool adaptPassDone = true;       // cleared by windows that want the adapt pass
  bool moveToScreenCenter = true;  // when it opens; cleared once it has a place
  bool autoSaveState = true;       // reads its state file at the first layout, and writes it when it is hidden
  bool saveStateOnResultOnly = false;
  bool saveWindowPos = true;
  bool saveWindowSize = true;

  // --- The state of a window
  bool nativeWindowCreated = false;
  bool realized = false;     // was laid out: from now on changes are laid out and painted as they come
  bool windowOpen = false;   // by Show or ShowModal; blocks its owners
  bool windowShown = false;  // comes back with its owner
  bool openedModeless = false;
  bool hostAttached = false;
  bool customCursor = false;  // the window is the active one; only then do its controls choose the cursor
  bool dragging = false;      // being moved or resized with the mouse
  bool moving = false;
  bool stateLoaded = false;
};

// The directions in which a control or layout makes use of more room.
enum MStretchDirections : uint8_t {
  MStretchNone = 0,
  MStretchX = 1,
  MStretchY = 2,
  MStretchBoth = MStretchX | MStretchY,
};

// The edges of a window, for resizing.
enum MEdges : uint8_t {
  MEdgeNone = 0,
  MEdgeLeft = 1,
  MEdgeRight = 2,
  MEdgeTop = 4,
  MEdgeBottom = 8,
};

// The standard buttons that a caption may show.
enum MCaptionButtons : uint8_t {
  MCaptionNoButtons = 0,
  MCaptionClose = 1,
  MCaptionMaximize = 2,
  MCaptionMinimize = 4,
  MCaptionHelp = 8,
  MCaptionAllButtons = 15,
};

// Which extent a plastic control is told, to answer the other.
enum class MPlasticGiven : int32_t { Width, Height };

// Who asks for help.
enum class MHelpMode : int32_t { Key, CaptionButton };
