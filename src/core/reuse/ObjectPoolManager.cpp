/*
 * Parks idle widgets, hidden, under one parent node, which is created on demand.
 */
#include "core/reuse/ObjectPoolManager.h"

Node& ObjectPoolManager::CacheParent() {
  if (!_cacheParent) _cacheParent = &Node::create("CacheParent");
  return *_cacheParent;
}

void PooledWidget::IReset() {
  // Takes the widget out of its screen, whose destruction would otherwise include it.
  node().setParent(&ObjectPoolManager::Instance().CacheParent());
  SetItemVisible(&node(), false);
}

Node& ObjectPoolManager::MakeNode(std::string_view path) {
  Node* node = instantiate(path);
  if (!node) throw std::runtime_error("no template " + std::string(path));
  return *node;
}
