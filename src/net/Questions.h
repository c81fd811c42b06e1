#pragma once
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>

/// A request that the server answers.
struct Question {
  int api = 0;
  std::string body;
  int number = 0;  ///< a later request has a higher one
  double at = 0;   ///< real time
};

/// What the server was asked and has not answered yet. An answer doesn't say whose it is, but those to one
/// kind of request come in the order in which they were asked: so each finds its question, however late it
/// is.
class Questions {
 public:
  /// Nothing happens when the schema promises no answer.
  void Ask(Question question);
  /// The question of an answer with this code; none when the server speaks unasked.
  std::shared_ptr<const Question> Answered(int api);
  /// The very same, when its answer may still come.
  const Question* Find(int api, std::string_view body) const;
  /// The number of the first that was given up and may be answered now after all; 0 when there is none.
  int GivenUp(int api);
  void Forget() { *this = {}; }  ///< the line was lost, and the answers with it

 private:
  struct Open {
    int answer;  ///< its code
    std::shared_ptr<const Question> question;
  };
  std::deque<Open> open_;            ///< the oldest first
  std::multimap<int, int> givenUp_;  ///< their numbers, by the answer's code
};
