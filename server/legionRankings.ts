import { citiesOf } from './cities';
import type { Context } from './Context';
import { everyLegion, type Legion, leaderOf, legionPowers, membership } from './legions';
import { profile } from './profile';

const BY_POWER = 201;
const BY_CITIES = 203;

/** Legions in their order, as the rankings show them; nothing for other types. */
export function legionRanking({ server, player }: Context, type: number, count: number) {
  if (type !== BY_POWER && type !== BY_CITIES) return null;
  const powers = legionPowers(server);
  const cities = (legion: Legion) => (type === BY_CITIES ? citiesOf(server, legion.uid).length : 0);
  const all = everyLegion(server)
    .map((legion) => ({ legion, cities: cities(legion), power: powers[legion.uid] }))
    .filter((one) => type === BY_POWER || one.cities > 0)
    .sort((a, b) => b.cities - a.cities || b.power - a.power)
    .map((one, at) => {
      const leader = server.playerByUid(leaderOf(one.legion))!;
      const { name, icon } = profile(leader);
      return {
        rank: at + 1,
        playerUid: leader.uid,
        icon,
        param: [one.legion.name, type === BY_POWER ? name : one.cities, one.power].join(':'),
        addData: String(one.legion.uid),
      };
    });
  const own = all.find(({ addData }) => addData === String(membership(player).legion));
  return { type, templateRank: all.slice(0, count), own };
}
