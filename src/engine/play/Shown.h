#pragma once
#include <string>
#include <string_view>
#include <vector>

class Node;
class Widget;

/// Finds an active node by its path. Leading names may be left out when the rest is unique. "Row#2" is the
/// second active child with the name "Row". Returns null when no node matches or several do; `why` then lists
/// the nodes that may be meant.
Node* findShown(std::string_view path, std::string* why = nullptr);
/// Returns all active nodes that match a path.
std::vector<Node*> findAllShown(std::string_view path);
/// Returns the widget to press for a node: the node's own, otherwise the first touchable widget below it,
/// otherwise the first widget below it.
Widget* widgetOf(Node& node);
/// Returns whether the node is on the screen and no other widget takes its presses. If not, `why` says the
/// reason.
bool canTouch(Node& node, std::string* why = nullptr);
/// Returns the text of the node's input or label, otherwise of the first active label below the node.
std::string textOf(const Node& node);
/// Returns how many pixels of the drawing surface a design unit has.
float pixelsPerUnit();
/// Returns a list of the visible nodes below `from`, or of all visible nodes, one node per line:
///   name "text" <sprite> panel DEPTH * (x, y)
/// "*" means that the node takes presses, unless something covers it. (x, y) are design units from the middle
/// of the screen.
std::string printTree(Node* from = nullptr);
