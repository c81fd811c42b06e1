#pragma once

/// Registers the components of friends, challenges and mail, and lets a `MenuLink` open their screens.
void addSocialTypes();
