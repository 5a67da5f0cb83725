#pragma once

#include "engine/data/Describe.h"

/// The skills of units and enemies. The first sixty belong to twelve classes of units, five to each class.
ENUM(UnitSkill, None, Chivalry, SuretyStrike, ShinyArmor, HeroCall, CalvaryCall, EnergyBurst, FrostNova, MeditatedMind,
     GroundZero, GlacialSpikes, RapidFire, BurstShot, Farsight, ArcShot, Bullseye, SpeedShooter, BombCluster,
     SleightOfHand, Smokescreen, BladeFury, Might, BoltBash, SpikyArmor, Spin, RaveSmash, HealingHeart, ChainHealing,
     Cure, Bless, DivineGift, HunterSight, CripplingTrap, PoisonArrow, BurstTrap, DeathTrap, Shadowmeld, TriSlash,
     Vigilance, Frenzy, FatalSlit, ProtectorsWill, Slam, Rejuvenation, SacrificialSoul, Preseverance, Pyretouch,
     Flarewave, Flameguard, EmberObelisk, BlazeStorm, IceArrows, PiercingShot, DistantTargets, ArrowOfFate, Arrowstorm,
     Fanblades, Fiesty, Allure, VipersDance, ConchLullaby, SlowEffect, BanditBomb, PoisonAttack, PoisonSting,
     ProngleSpikes, MarshLaugh, LoonStatus1, LoonStatus2, TrollHeal, TrollFireball, MolteeAttack, MorgukHeal, Blizzard,
     Repair, Stackable, SummonBats, BlizzicianFrost, HotAirPoisonAttack, BanditBuff)
