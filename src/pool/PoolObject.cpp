/*
 * Converts positions here, not inline, because PoolEngineMiddleware.h itself includes
 * PoolObject.h.
 */
#include "pool/PoolObject.h"

#include "pool/PoolEngineMiddleware.h"

namespace pool {

Vec3 PoolObject::MapPot2Real() const { return PoolEngineMiddleware::Engine2Real_Pos({x, y, z}); }

}  // namespace pool
