#pragma once

/// Registers the components of friends, mail and gifts.
void addSocialTypes();
