// Only carries the precompiled library headers.
