#include "core/reuse/ObjectPoolManager.h"

Node& ObjectPoolManager::CacheParent() {
  if (!_cacheParent) _cacheParent = &Node::create("CacheParent");
  return *_cacheParent;
}

void ObjectPoolManager::PutAway(Node& widget) {
  widget.setParent(&CacheParent());
  SetItemVisible(&widget, false);
}

Node& ObjectPoolManager::MakeNode(std::string_view path) {
  Node* node = instantiate(path);
  if (!node) throw std::runtime_error("no template " + std::string(path));
  return *node;
}
