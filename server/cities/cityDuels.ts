import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { weakness } from '../../src/citywar/war/lineRules';
import { Setting } from '../../src/core/settings';
import type { City, CityTroop } from './cities';
import { sendCity } from './cityRecords';
import type { GameServer } from '../core/GameServer';
import { changeGroup, type Group } from '../troops/groups';
import type { Fighter } from './Fighter';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { give } from '../player/rewards';
import { groupPower, ownerOf } from './cityTroops';
import { setting } from '../core/tables';
import { countKills } from '../tasks/tasksOfKills';
import { KillKind } from '../../src/tasks/KillKind';
import { countDuel, DuelResult } from './warReports';

// What a duel between two groups in a city war changes: the troops in the city, the counts of the war and the winner's
// reward.

/** Number of killed soldiers that each defeated group counts as. */
const SOLDIERS_PER_GROUP = 100;

type DuelWatcher = (server: GameServer, city: City, loser: Fighter, winner: Fighter) => void;
const duelWatchers: DuelWatcher[] = [];

/** Registers code that runs when one group has defeated another in a city war. */
export function onDuel(watcher: DuelWatcher): void {
  duelWatchers.push(watcher);
}

/** Applies the result of a duel between two groups. Returns the winner's reward, which clients show beside him. */
export function applyDuel(server: GameServer, city: City, loser: Fighter, winner: Fighter): string {
  for (const watcher of duelWatchers) watcher(server, city, loser, winner);

  const defeatedTroop = city.troops.find(({ uid }) => uid === loser.uid);
  if (defeatedTroop) removeDefeatedTroop(server, city, defeatedTroop);
  // The loser was one of the city's guards.
  else city.garrison--;
  sendCity(server, city);

  countDuel(city, winner, DuelResult.WON);
  countDuel(city, loser, DuelResult.LOST);
  const { army: npcArmy } = city;
  if (npcArmy && winner.player) {
    // The best defenders against an NPC army get prizes. With equal victories, the earlier one ranks higher (`since`).
    npcArmy.defenders[winner.player] = (npcArmy.defenders[winner.player] ?? 0) + 1;
    (npcArmy.since ??= {})[winner.player] = server.now;
  }

  const winningTroop = city.troops.find(({ uid }) => uid === winner.uid);
  if (winningTroop) {
    const { left, kills, cz } = winner;
    // Strength, victories and fatigue. The battlefield is not saved, so a restart would lose them.
    winningTroop.worn = { left, kills, cz };
    // Groups with automatic orders take their fatigue along to other cities.
    const orders = ownerOf(server, winningTroop).group?.auto?.cities;
    if (orders) orders.tired = weakness(kills, cz);
  }
  return rewardFor(server, winner);
}

/** Players' groups stay in the city until they are revived or called home. All other troops cannot be revived. */
function removeDefeatedTroop(server: GameServer, city: City, troop: CityTroop): void {
  const { player, group } = ownerOf(server, troop);
  if (!player || !group) {
    city.troops = city.troops.filter((other) => other !== troop);
    return;
  }
  // The client shows a notice when the player's last hero in the city has fallen.
  changeGroup(server, player, group, { second: HeroCityWarState.DEAD });
  // When the player revives the group, it fights with full strength.
  restoreStrength(troop, player, group);
}

/** Restores a group's full strength: when it is revived after a defeat, or when it stays in the city after the war. */
export function restoreStrength(troop: CityTroop, player: Player, group: Group): void {
  delete troop.worn;
  troop.power = troop.whole = groupPower(player, group);
}

/** Rewards a player for defeating a group in a city war, and returns the reward. */
function rewardFor(server: GameServer, winner: Fighter): string {
  const player = server.playerByUid(winner.player);
  if (!player) return '';
  const reward = setting(Setting.DUEL_REWARD);
  changePlayer(server, player, (context) => {
    countKills(context, KillKind.CITY_WAR, SOLDIERS_PER_GROUP);
    if (!isComputerPlayer(player.uid)) give(context, reward);
  });
  return reward;
}
