#pragma once
#include <string>
#include <string_view>
#include <vector>

class Node;
class Widget;

/// Finds a node that is active by path; leading parts may be left out when the rest is unique. Of several
/// children of one name, "Row#2" is the second. When there is none or more than one, `why` says so and names
/// the nearest.
Node* findShown(std::string_view path, std::string* why = nullptr);
/// The widget that a finger would go for: the node's own, else the first touchable one below, else the first.
Widget* widgetOf(Node& node);
/// Shown on the screen, and no other widget takes its presses. `why` names what is in the way.
bool canTouch(Node& node, std::string* why = nullptr);
/// What a person would read there.
std::string textOf(const Node& node);
/// What is shown, with texts, one node a line.
std::string printTree(Node* from = nullptr);
