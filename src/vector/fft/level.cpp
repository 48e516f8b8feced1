/*
 * Sets out for each processor level which engine runs its real FFTs and from which orders a
 * transform is split into rows and columns. The last two levels differ in their engine alone.
 */
#include "vector/fft/level.h"

namespace {

// clang-format off
//                                       x = 11 12 13 14 15  16  17  18  19  20  21  22  23  24  25  26
constexpr SimdFftOrders kGenericColumns =    {0, 0, 6, 6, 7,  8,  8,  8, 10, 10, 10, 10, 10, 10, 10, 10};
// At x = 16 the orders 4 and 9 give 16 rows and blocks of 2^(9 - 4) = 32 columns.
constexpr SimdFftOrders kSse2Columns =       {0, 0, 0, 0, 0,  4,  4,  4,  5,  6,  6,  8,  8,  8,  8,  8};
constexpr SimdFftOrders kSse2Block =         {0, 0, 0, 0, 0,  9, 10, 10, 13, 13, 13, 14, 14, 14, 14, 14};
// The entry for x = 17 serves only the row with limit 16.
constexpr SimdFftOrders kSse3Columns =       {0, 0, 0, 0, 0,  0,  3,  4,  4,  4,  5,  8,  8,  8,  8,  8};
constexpr SimdFftOrders kSse3Block =         {0, 0, 0, 0, 0,  0,  9, 10, 10, 10, 13, 15, 15, 15, 15, 15};
constexpr SimdFftOrders kSse41Columns =      {0, 0, 0, 0, 0,  0,  0,  4,  4,  4,  5,  8,  7,  8,  8,  8};
constexpr SimdFftOrders kSse41Block =        {0, 0, 0, 0, 0,  0,  0, 10, 10, 10, 12, 14, 14, 14, 14, 14};
// clang-format on

}  // namespace

const SimdFftLevel kSimdFftLevels[SimdLevelCount] = {
    {kSimdFftGeneric, 5, 10, kGenericColumns, {}},     {kSimdFftSse2, 4, 15, kSse2Columns, kSse2Block},
    {kSimdFftSse2, 4, 16, kSse3Columns, kSse3Block},   {kSimdFftSse2, 4, 17, kSse3Columns, kSse3Block},
    {kSimdFftSse2, 4, 17, kSse41Columns, kSse41Block}, {kSimdFftAvx, 4, 17, kSse41Columns, kSse41Block}};
