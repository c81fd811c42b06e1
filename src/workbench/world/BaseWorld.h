#pragma once
#include <map>

#include "core/state/Message.h"
#include "core/time/PriorityQueue.h"

/// Somebody who lives in a `BaseWorld`.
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

/// Everybody by id; who adds them keeps them.
class EntityManager {
 public:
  void registerEntity(BaseGameEntity& entity);  ///< an id that is taken is refused, with an error
  void removeEntity(const BaseGameEntity& entity) { entityMap.erase(entity.getId()); }
  BaseGameEntity* getEntityFromId(int id) const;
  int GetEntityNum() const { return int(entityMap.size()); }
  void Update() { Each(&BaseGameEntity::Update); }
  void Reset() { Each(&BaseGameEntity::Reset); }
  void OnStart() { Each(&BaseGameEntity::Start); }

 private:
  void Each(void (BaseGameEntity::*call)());
  std::map<int, BaseGameEntity*> entityMap;
};

/// Carries messages from one to another, now or later.
class MessageDispatcher {
 public:
  explicit MessageDispatcher(const EntityManager& entities) : entities_(entities) {}

  /// `delay` in seconds of game time.
  void DispatchMessage(double delay, int sender, int receiver, MessageType msg, std::any extraInfo = {});
  void DispatchMessage(double delay, Message message);
  void Update();  ///< hands over what is due, the earliest first
  void Clear() { priorityQ.Clear(); }

 private:
  void Discharge(const Message& message);
  const EntityManager& entities_;
  PriorityQueue<std::pair<double, int>, Message> priorityQ;  // by time, then in the order of sending
  int sent_ = 0;
};

/// How state machines and messages work together, in small: see `Man` and `Women`.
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
