#pragma once

class Object;

/// What only the world does to tweens and delayed calls.
namespace Tweens {

void Step();
void Clear();

}  // namespace Tweens
