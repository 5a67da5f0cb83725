#include "core/SpriteFollowAlpha.h"

#include "engine/draw/Sprite.h"

DESCRIBED_BEHAVIOUR(SpriteFollowAlpha);

// Without this event, a shadow could be seen one frame before its owner.
void SpriteFollowAlpha::OnCreated() { leadSprite->onPictureChanged.Add(this, &SpriteFollowAlpha::OnPictureChanged); }

void SpriteFollowAlpha::OnFrame() {
    const bool showsImage = leadSprite->PixelSize() != vec2(0);
    thisSprite->Alpha(showsImage ? leadSprite->Alpha() : 0);
}
