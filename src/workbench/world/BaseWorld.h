#pragma once
#include <map>

#include "core/state/Message.h"
#include "core/time/PriorityQueue.h"

/// An object in a `BaseWorld` that can receive messages.
class BaseGameEntity {
 public:
  explicit BaseGameEntity(int id) : m_ID(id) {}
  virtual ~BaseGameEntity() = default;
  virtual void Update() {}
  virtual void handleMessage(const Message& message) {}
  virtual void Init() {}
  virtual void Reset() {}
  virtual void Start() {}
  int getId() const { return m_ID; }

 private:
  int m_ID;
};

/// All entities, by id. Doesn't own them.
class EntityManager {
 public:
  void registerEntity(BaseGameEntity& entity);  ///< logs an error if the id is taken
  void removeEntity(const BaseGameEntity& entity) { entityMap.erase(entity.getId()); }
  BaseGameEntity* getEntityFromId(int id) const;
  int GetEntityNum() const { return int(entityMap.size()); }
  void Update() { ForEach(&BaseGameEntity::Update); }
  void Reset() { ForEach(&BaseGameEntity::Reset); }
  void OnStart() { ForEach(&BaseGameEntity::Start); }

 private:
  void ForEach(void (BaseGameEntity::*call)());
  std::map<int, BaseGameEntity*> entityMap;
};

/// Delivers messages between entities, at once or after a delay.
class MessageDispatcher {
 public:
  explicit MessageDispatcher(const EntityManager& entities) : entities_(entities) {}

  /// `delay` in seconds of game time.
  void DispatchMessage(double delay, int sender, int receiver, MessageType msg, std::any extraInfo = {});
  void DispatchMessage(double delay, Message message);
  void Update();  ///< delivers the messages that are due, the earliest first
  void Clear() { priorityQ.Clear(); }

 private:
  void Discharge(const Message& message);
  const EntityManager& entities_;
  PriorityQueue<std::pair<double, int>, Message> priorityQ;  // by time, then in the order of sending
  int sentCount_ = 0;
};

/// A small example of state machines that exchange messages: see `Man` and `Women`.
class BaseWorld {
 public:
  EntityManager entityManager;
  MessageDispatcher messageDispatcher{entityManager};

  void Update() {
    messageDispatcher.Update();
    entityManager.Update();
  }
  BaseGameEntity* GetEnity(int id) const { return entityManager.getEntityFromId(id); }
};
