/*
 * Sends armies without a player against cities in waves. Every second the tick plans a wave once
 * it comes into sight, by putting an army on the chosen cities, and later turns each due army into
 * troops and begins the war. It also notes who defends, and the ended hook uses that list for the
 * rewards. city.army carries the state between these steps.
 */
import { DAY } from '../../src/core/day';
import { CityState, Side } from '../../src/worldmap/cityRules';
import { nextNpcAttack, SEEN_BEFORE } from '../../src/worldmap/npcAttackRules';
import { beginWar, type City, cityRow, everyCity, isAtWar, isNormal, onCity, tellCity } from '../cities';
import type { GameServer } from '../GameServer';
import { isLord } from '../lords/lords';
import { MailKind, sendMail } from '../mails';
import { times } from '../rewards';
import { everySecond } from '../seconds';
import { row } from '../tables';

const DEFENDED = 1105;
/** One group against what the city's own guards are worth. */
const STRENGTH = 0.7;
/** Each wave marches on one city of each of these grades. */
const GRADES = [1, 2, 3, 4];

function plan(server: GameServer, at: number): void {
  for (const [i, grade] of GRADES.entries()) {
    const quiet = everyCity(server).filter(
      (city) =>
        isNormal(city.id) && cityRow(city.id).cityType === grade && city.state === CityState.PEACE && !city.army,
    );
    // Cities that somebody holds have more to lose.
    const held = quiet.filter(({ owner }) => owner);
    const goals = held.length ? held : quiet;
    // Without candidates this reads index 0 of an empty list, so the grade is skipped.
    const city = goals[Math.floor(Math.random() * goals.length)];
    if (!city) continue;
    // The id picks the CITYATKNPC row, so the order of GRADES matters.
    city.army = { id: i + 1, at, defenders: [] };
    tellCity(server, city);
  }
}

function arrive(server: GameServer, city: City): void {
  const army = row('CITYATKNPC', city.army!.id);
  if (city.state !== CityState.PEACE || !army) {
    delete city.army;
    tellCity(server, city);
    return;
  }
  // With power_show 1000, cityLvMin 4 and level 6, each group gets 0.7 * 1000 * 6 / 4 = 1050.
  const power = (STRENGTH * cityRow(city.id).power_show * city.level) / cityRow(city.id).cityLvMin;
  for (let i = 0; i < army.groups; i++)
    city.troops.push({ player: 0, group: 0, side: Side.ATTACK, power, name: army.name, hero: army.heroId });
  beginWar(server, city, 0);
}

everySecond((server) => {
  const { now } = server;
  const at = nextNpcAttack(now, Math.floor(now / DAY) * DAY);
  const own = server.world.slice('npcAttacks', () => ({ planned: 0 }));
  if (now >= at - SEEN_BEFORE && own.planned !== at) {
    // Remembering the time keeps later ticks from planning the same wave again.
    own.planned = at;
    plan(server, at);
  }
  for (const city of everyCity(server)) {
    if (!city.army || city.army.at > now) continue;
    if (!isAtWar(city)) arrive(server, city);
    // arrive may have removed the army, hence the optional access. Defenders stay listed even
    // after their troops are gone.
    for (const { side, player } of city.troops)
      if (side === Side.DEFENCE && !city.army?.defenders.includes(player)) city.army?.defenders.push(player);
  }
});

/** Whoever has defended the city is rewarded; if nobody stands there any more, it loses a level. */
onCity({
  ended(server, city) {
    const { id, defenders } = city.army ?? { id: 0, defenders: [] };
    const army = row('CITYATKNPC', id);
    // Removed before any return, since plan passes over cities that have an army.
    delete city.army;
    if (!army) return;
    const isLost = city.troops.some(({ side }) => side === Side.ATTACK);
    if (isLost) city.level = Math.max(cityRow(city.id).cityLvMin, city.level - 1);
    for (const uid of defenders) {
      const player = isLord(uid) ? null : server.playerByUid(uid);
      if (player && !isLost)
        sendMail(server, player, {
          kind: MailKind.SYSTEM,
          template: DEFENDED,
          title: cityRow(city.id).name,
          text: army.name,
          rewards: times(army.reward, army.num),
          sender: 'The Chancellor',
        });
    }
  },
});
