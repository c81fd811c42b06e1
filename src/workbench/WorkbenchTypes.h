#pragma once

/// What only the layouts in demo/ and the tests use.
void addWorkbenchTypes();
