#pragma once

#include "engine/data/Describe.h"

/// The enemy classes. Also called `EnemyController::ClassType`.
ENUM(EnemyClassType, Dire_Wolf, Alpha_Dire_Wolf, Dire_Wolf_Cub, Bandit, Pippop, Tuffler, Elder_Butterfly, Giant_Hornet,
     Stinger, Wild_Treant, Goo, Murkee, Darkwalker, Bandit_Chief, Small_Goo, Obstacle, Cursed_Bat, Marsh_Clown,
     Loonatic, Small_Loonatic, Dynabike, Phantom_Niar, Prongle, Elder_Troll, Troll_Witchdoctor, Troll, Hooded_Chaser,
     Troll_Warden, Trapnemy, Troll_Trap, Stinger_1, Ringmaster, Ringmaster_Clone, Morguk_Fighter, Morguk_Magi,
     Morguk_Dredger, Helix_Boar, Maglem, Moltee, Smogger, Slax, Marsh_Mime, Blizzician, Hot_Air_Loonatic,
     Creepy_Cannonballer, General_Novak, Troll_Warlord, Worzul_Minion, General_Worzul)
