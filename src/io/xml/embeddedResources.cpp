#include "io/xml/embeddedResources.h"

#include <cstddef>

// The assembler takes the file as it is; as an array, its bytes would keep the compiler busy for seconds. The record is
// made here too, so that it is complete before any code runs.
static_assert(offsetof(MEmbeddedResourceBlock, size) == 8 && sizeof(MEmbeddedResourceBlock) == 16);
asm(R"(
  .pushsection .rodata.embeddedResources, "a"
1:
  .incbin ")" MODULE_PACKAGE R"("
2:
  .popsection
  .pushsection .data.rel.ro.embeddedResources, "aw"
  .balign 8
  .globl g_EmbeddedResources
  .hidden g_EmbeddedResources
g_EmbeddedResources:
  .quad 1b, 2b - 1b
  .popsection
)");
