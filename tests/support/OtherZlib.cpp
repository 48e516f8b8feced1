// A library whose functions have the names of zlib's, and which the module for tests must not use.
extern "C" {
__attribute__((visibility("default"))) int deflateInit_(void*, int, const char*, int) { return -1; }
__attribute__((visibility("default"))) int inflateInit_(void*, const char*, int) { return -1; }
}
