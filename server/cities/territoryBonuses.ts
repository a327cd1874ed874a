import { GameDataConfig } from '../../src/core/GameDataConfig';
import { splitList } from '../../src/core/splitList';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { row } from '../core/tables';
import { isComputerPlayer } from '../core/uids';
import { type Legion, legionByUid, membershipOf } from '../legion/legions';
import { onMembers } from '../legion/membership';
import { addSharedSource, onBasicBonus, onBonus } from '../player/bonuses';
import { citiesOf, cityRow } from './cities';
import { onCity } from './cityOwners';

// What members gain from the cities of their legion: bonuses for all their heroes, and a higher yield of their own
// buildings at home. `updateCityBonuses` stores them with each member, because bonuses are computed from the player
// alone.

/** `text`: bonuses for the player's heroes. `yields`: for his own buildings. */
const cityBonusOf = (player: Player) =>
  player.slice('cityBonus', (): { text: string; yields?: string } => ({ text: '' }));

onBasicBonus(addSharedSource((player) => (membershipOf(player).legion ? cityBonusOf(player).text : '')));
onBonus('city', (player) => (membershipOf(player).legion ? (cityBonusOf(player).yields ?? '') : ''));

/**
 * Bonus for the yield of a member's own buildings, as "attribute_share_0,…". It depends on his post in the legion and
 * on the legion's fame.
 */
const yieldBonus = (legion: Legion, uid: number): string =>
  splitList(row('FACTION_FAME', legion.fame)?.[`BuildingLevy${legion.members[uid].job}`])
    .map((pair) => pair.split(':').map(Number))
    .map(([item, share]) => `m${GameDataConfig.changeItemIDToObject(item)}_${share}_0`)
    .join();

onCity({
  changedHands(server, city, ownerBefore) {
    for (const uid of [ownerBefore, city.owner]) {
      const legion = legionByUid(server, uid);
      if (legion) updateCityBonuses(server, legion);
    }
  },
});

onMembers({ entered: updateCityBonuses });

/**
 * Stores the bonuses of the legion's cities for its members. Must run after each change of the legion's cities or of a
 * member's post in the legion.
 */
export function updateCityBonuses(server: GameServer, legion: Legion): void {
  // The table has "attribute:percent:points"; a stored bonus is "attribute_share_points" with hundredths of a percent.
  const attributeBonuses = citiesOf(server, legion.uid)
    .map(({ id }) => cityRow(id).buff.split(':'))
    .map(([attribute, percent, points]) => `${attribute}_${100 * Number(percent)}_${points}`)
    .join(',');
  for (const uid of Object.keys(legion.members).map(Number)) {
    // Computer players get no bonuses from cities, since they become stronger by rules of their own.
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    if (!player) continue;
    const yields = yieldBonus(legion, uid);
    const stored = cityBonusOf(player);
    const hasChanged = stored.text !== attributeBonuses || stored.yields !== yields;
    if (hasChanged) Object.assign(stored, { text: attributeBonuses, yields });
  }
}
