import { CAPITAL, NPC_LEGION } from '../../src/worldmap/cityRules';
import { cityRow, everyCity, isAtWar, isNormal } from './cities';
import { endWar, handOver } from './cityWars';
import { resetsOf } from './counterattack';
import type { GameServer } from '../core/GameServer';
import { everyLegion } from '../legion/legions';
import type { Player } from '../core/Player';
import { sendLegionInfo } from '../legion/legion';
import '../legion/crusadeBattles';
import { endFreedom } from '../legion/freedRewards';

// Some time after each counterattack, all cities except the capital fall to the NPC legion, and legions have to free
// them again. This is a reset. `counterattackRequests` calls `resetCitiesWhenDue` every second.

/**
 * `done`: number of resets (all cities fall to the NPC legion) so far. In a new world it is -1, because resets that
 * were due before the world began are skipped.
 */
const noResets = () => ({ done: -1 });

/**
 * Lets all cities fall to the NPC legion when it is time, even if the server was stopped then. A new world only saves
 * how many resets were due before.
 */
export function resetCitiesWhenDue(server: GameServer): void {
  const resetsDue = resetsOf(server);
  const { done: resetsDone } = server.world.look('resets', noResets);
  if (resetsDone === resetsDue) return;
  server.world.slice('resets', noResets).done = resetsDue;
  const isNewWorld = resetsDone < 0;
  if (isNewWorld) return;
  giveCitiesToNpcs(server);
  // Players who are online see the reset now, so their next login need not show it.
  for (const { player } of server.everyone) if (player) seenResetsOf(player, server).resets = resetsDue;
}

/**
 * Some time after each counterattack, all cities except the capital fall to the NPC legion. Legions have to free them
 * again.
 */
function giveCitiesToNpcs(server: GameServer): void {
  for (const city of everyCity(server)) {
    const { cityType: grade, defNum: mostGuards, cityLvMin: lowestLevel } = cityRow(city.id);
    if (!isNormal(city.id) || grade === CAPITAL) continue;
    if (isAtWar(city)) endWar(server, city, false);
    delete city.army;
    // Clients show who has lost the city.
    city.lost = city.owner;
    // Players who have not claimed their reward for an earlier liberation of the city now get it by mail.
    endFreedom(server, city);
    city.garrison = mostGuards;
    city.level = lowestLevel;
    handOver(server, city, NPC_LEGION);
  }
  for (const legion of everyLegion(server)) sendLegionInfo(server, legion);
}

/**
 * Number of resets that the player knows of. If the cities have fallen while he was offline, the next login shows it.
 */
const seenResetsOf = (player: Player, server: GameServer) =>
  player.slice('seenResets', () => ({ resets: resetsOf(server) }));

/** Whether the cities have fallen since the player was last online. The client shows that only once. */
export function resetAtLogin(server: GameServer, player: Player) {
  const seenResets = seenResetsOf(player, server);
  const showReset = seenResets.resets < resetsOf(server);
  seenResets.resets = resetsOf(server);
  return { showReset };
}
