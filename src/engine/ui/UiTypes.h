#pragma once

/// Registers the engine's components and the short forms that layout files use for them:
///
///   "size": [w, h]  "pivot": "Left"  "depth": 3  "color": "#ffcc33"  "alpha": 0.5  "touch": true
///   "touchSize": [w, h]
///       belong to the node's widget
///   "sprite": "kit:btn_yellow"   or { "name": ..., "drawn": "Filled", "fillAmount": 0.5, ... }   see Sprite
///   "label": "Text"              or { "text": ..., "size": 18, "weight": "Bold", ... }           see Label
///   "picture": {}                a texture that code sets                                        see Picture
///   "panel": { "depth": 10, "clip": true, ... }   "depth": "+1" is relative to the panel around it
///   "button": "Type.Operation"   or { "click": ..., "sound": ... }
///   "anchor": { "left": 0, "offset": [..] }   "scroll": { "vertical": true }   "grid": { "cell": [w, h] }
///
/// A node with "size" or another key of its widget gets a plain widget if it has no other widget.
void addEngineTypes();
