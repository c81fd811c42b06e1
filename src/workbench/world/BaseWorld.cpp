/*
 * Finds entities by id and passes messages to them. A message without delay is handled inside the
 * sending call; others wait in a queue ordered by due time until Update finds them due. The
 * receiver is looked up at delivery, so one that was removed meanwhile only causes a warning.
 */
#include "workbench/world/BaseWorld.h"

#include "core/log/Debuger.h"
#include "engine/base/Loop.h"

void EntityManager::registerEntity(BaseGameEntity& entity) {
  // If the id is taken, emplace changes nothing and the first entity stays.
  if (!entityMap.emplace(entity.getId(), &entity).second)
    Debuger::LogError("EntityManager", "the id {} is taken", entity.getId());
}

BaseGameEntity* EntityManager::getEntityFromId(int id) const {
  const auto at = entityMap.find(id);
  return at == entityMap.end() ? nullptr : at->second;
}

void EntityManager::ForEach(void (BaseGameEntity::*call)()) {
  for (auto& [id, entity] : entityMap) (entity->*call)();
}

void MessageDispatcher::DispatchMessage(double delay, int sender, int receiver, MessageType msg,
                                        std::any extraInfo) {
  DispatchMessage(delay,
                  {.sender = sender, .receiver = receiver, .msg = msg, .extraInfo = std::move(extraInfo)});
}

void MessageDispatcher::DispatchMessage(double delay, Message message) {
  if (delay <= 0) return Discharge(message);
  message.dispatchTime = clockNow().game + delay;
  // The counter breaks ties: of two messages due at 5.0, the one sent first leaves first.
  const std::pair priority{message.dispatchTime, sentCount_++};
  priorityQ.Push(priority, std::move(message));
}

void MessageDispatcher::Update() {
  // Strictly greater: a message due at 5.0 still waits when the clock shows exactly 5.0.
  while (priorityQ.Count() > 0 && clockNow().game > priorityQ.Top().first.first)
    Discharge(priorityQ.Pop().second);
}

void MessageDispatcher::Discharge(const Message& message) {
  if (auto* receiver = entities_.getEntityFromId(message.receiver)) return receiver->handleMessage(message);
  Debuger::LogWarning("MessageDispatcher", "no entity has the id {}", message.receiver);
}
