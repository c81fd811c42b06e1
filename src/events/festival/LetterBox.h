#pragma once

/// The letter box: pays for it, opens it, and only then names the letters.
struct LetterBox {
  static void Open();
};
