/*
 * Ranks all legions by one of three measures, chosen by the type number. The measure gives each
 * legion a value, legions without a positive value drop out, and power decides between equal
 * values. Ranks are numbered after this sorting, so they have no gaps.
 */
import { citiesOf } from './cities';
import type { Context } from './Context';
import { OWN_REALM } from './field/realms';
import { takersIn } from './field/territory';
import type { GameServer } from './GameServer';
import { everyLegion, type Legion, leaderOf, legionPowers, membership } from './legions';
import { profile } from './profile';

const [BY_POWER, BY_LAND, BY_CITIES] = [201, 202, 203];

/** What legions are ranked by before their power; whoever has nothing of it is left out. */
const MEASURES: Record<number, (server: GameServer) => (legion: Legion) => number> = {
  // The same value for every legion keeps them all in and leaves the order to power alone.
  [BY_POWER]: () => () => 1,
  [BY_LAND]: (server) => {
    const takers = takersIn(server, OWN_REALM);
    // A fraction from 0 to 1: 3 of 12 takers give 0.25. Without takers, 0 / 0 is NaN, which fails
    // `value > 0`, so the list is empty.
    return ({ members }) => takers.filter((uid) => members[uid]).length / takers.length;
  },
  [BY_CITIES]: (server) => (legion) => citiesOf(server, legion.uid).length,
};

/** Legions in their order, as the rankings show them; nothing for other types. */
export function legionRanking({ server, player }: Context, type: number, count: number) {
  const measure = MEASURES[type]?.(server);
  if (!measure) return null;
  const powers = legionPowers(server);
  const all = everyLegion(server)
    .map((legion) => ({ legion, value: measure(legion), power: powers[legion.uid] }))
    .filter(({ value }) => value > 0)
    .sort((a, b) => b.value - a.value || b.power - a.power)
    .map(({ legion, value, power }, at) => {
      const leader = server.playerByUid(leaderOf(legion))!;
      const { name, icon } = profile(leader);
      const param = type === BY_CITIES ? [value, power] : [name, type === BY_LAND ? value : power];
      return {
        rank: at + 1,
        playerUid: leader.uid,
        icon,
        param: [legion.name, ...param].join(':'),
        addData: String(legion.uid),
      };
    });
  // Searched in the whole list before it is cut to `count`, so a legion below the cut still gets
  // its rank.
  const own = all.find(({ addData }) => addData === String(membership(player).legion));
  return { type, templateRank: all.slice(0, count), own };
}
