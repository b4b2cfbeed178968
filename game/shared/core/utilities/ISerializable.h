#pragma once

// The base of what the framework may store. Not used so far.
class ISerializable {};
