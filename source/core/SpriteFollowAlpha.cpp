#include "core/SpriteFollowAlpha.h"

#include "engine/draw/Sprite.h"

DESCRIBED_BEHAVIOUR(SpriteFollowAlpha);

void SpriteFollowAlpha::OnFrame() { thisSprite->Alpha(leadSprite->Color().a); }
