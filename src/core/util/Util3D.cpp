/*
 * Resets the local transforms of nodes and tests points against boxes.
 */
#include "core/util/Util3D.h"

void Util3D::SetParent(Node& parent, Node& child) {
  child.setParent(&parent);
  InitLocalTf(child);
}

void Util3D::InitLocalTf(Node& node) {
  node.setPosition(Vec3(0));
  node.setRotation(Quat(1, 0, 0, 0));
  node.setScale(1);
}

bool Util3D::IsInBoxColliderBounds(const BoxVolume& collider, Vec3 pot) {
  // In the box's own coordinates, its sides are parallel to the axes however the node is turned.
  const Vec3 offset = glm::abs(collider.node().toLocal(pot) - collider.center);
  return offset.x < collider.size.x && offset.y < collider.size.y && offset.z < collider.size.z;
}
