import { midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { CityState, NPC_LEGION, Side } from '../../src/worldmap/cityRules';
import { nextNpcAttack, SECONDS_VISIBLE } from '../../src/worldmap/npcAttackRules';
import { type City, cityRow, everyCity, isAtWar, isNormal, isSmall } from './cities';
import { beginWar } from './cityWars';
import { sendCity } from './cityRecords';
import { changeAttack, roundAhead } from './counterattack';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { everySecond } from '../core/seconds';
import { existingRow, numberSetting, row, type Row } from '../core/tables';
import { countClearedCities } from '../campaign/campaign';
import './npcAttackEnds';

// Attacks of NPC armies on cities, each day and in the counterattack (a day of attacks every eight weeks).
//
// Every second, the function of `everySecond` plans the next attack when it is time, and calls `beginAttack` for each
// army that arrives. `cityBattles` runs the battle. At its end, `npcAttackEnds` pays the defenders.

/**
 * Number of armies that follow the first one in the counterattack. The pause between two armies lets players come and
 * help.
 */
const FOLLOWING_ARMIES = 5;
const SECONDS_BETWEEN_ARMIES = 120;

/** Plans the next attack of NPC armies as soon as players may see it, and lets the armies attack when they arrive. */
everySecond((server) => {
  const { now } = server;
  const dailyAttack = nextNpcAttack(now, midnight(now));
  const counterattack = roundAhead(server) ?? Infinity;
  const at = Math.min(dailyAttack, counterattack);
  const plans = server.world.slice('npcAttacks', () => ({ planned: 0 }));
  if (now >= at - SECONDS_VISIBLE && plans.planned !== at) {
    plans.planned = at;
    const strikesBack = at === counterattack;
    // Counts the rounds of the counterattack that have begun.
    if (strikesBack) changeAttack(server).marched++;
    if (!strikesBack || hasEnoughTargets(server)) planAttacks(server, at, { strikesBack });
  }
  for (const city of everyCity(server)) {
    if (!city.army || city.army.at > now) continue;
    if (isAtWar(city)) sendFollowingArmy(server, city);
    else beginAttack(server, city);
    // Players with troops in the city are listed among the defenders even before their first victory.
    for (const { side, player } of city.troops)
      if (side === Side.DEFENCE && city.army) city.army.defenders[player] ??= 0;
  }
});

/**
 * Whether enough small cities do not belong to the NPC legion. Otherwise a counterattack would have too few targets.
 */
const hasEnoughTargets = (server: GameServer) =>
  everyCity(server).filter((city) => isSmall(city) && city.owner !== NPC_LEGION).length >=
  numberSetting(Setting.COUNTERATTACK_CITIES);

/** Grades of cities (`cityType`). Each attack chooses one city of each grade. */
const GRADES = [1, 2, 3, 4];

/**
 * Chooses the cities that NPC armies attack at the time `at`, one of each grade. A round of the counterattack
 * (`strikesBack`) chooses twice as many.
 */
function planAttacks(server: GameServer, at: number, { strikesBack }: { strikesBack: boolean }): void {
  const grades = strikesBack ? [...GRADES, ...GRADES] : GRADES;
  const isPossible = (city: City) => isNormal(city.id) && city.state === CityState.PEACE && !city.army;
  for (const grade of grades) {
    const possible = everyCity(server).filter((city) => isPossible(city) && cityRow(city.id).cityType === grade);
    // Prefer cities that have an owner: an attack on an unowned city threatens nobody.
    const owned = possible.filter(({ owner }) => owner);
    const goals = owned.length ? owned : possible;
    const city = goals[Math.floor(Math.random() * goals.length)];
    if (!city) continue;
    // For each grade of cities there is one army, with the same number.
    city.army = { id: grade, at, defenders: {}, ...(strikesBack && { strikesBack, more: FOLLOWING_ARMIES }) };
    sendCity(server, city);
  }
}

/** Called when an NPC army arrives at a city: begins its attack, or cancels it if the city is no longer at peace. */
function beginAttack(server: GameServer, city: City): void {
  const army = row('CITYATKNPC', city.army!.id);
  if (city.state !== CityState.PEACE || !army) {
    delete city.army;
    sendCity(server, city);
    return;
  }
  addArmy(city, army);
  // In a war, the attacker 0 is an NPC army.
  const attacker = 0;
  beginWar(server, city, attacker);
}

/** In the counterattack, adds the next army to a running attack when it is time. */
function sendFollowingArmy({ now }: GameServer, city: City): void {
  const { id, at: firstArrival, more: armiesLeft = 0 } = city.army!;
  const numberOfNext = FOLLOWING_ARMIES + 1 - armiesLeft;
  const isDue = now >= firstArrival + numberOfNext * SECONDS_BETWEEN_ARMIES;
  if (!armiesLeft || !isDue) return;
  city.army!.more = armiesLeft - 1;
  addArmy(city, existingRow('CITYATKNPC', id));
}

/** Strength of an NPC army's group, as a share of a city guard's strength. */
const STRENGTH_SHARE = 0.7;

/**
 * Adds the groups of an NPC army to the attackers. Like the city's guards, they are stronger in a city of high level.
 */
function addArmy(city: City, army: Row<'CITYATKNPC'>): void {
  const { power_show: guardPower, cityLvMin: lowestLevel } = cityRow(city.id);
  const power = (STRENGTH_SHARE * guardPower * city.level) / lowestLevel;
  for (let i = 0; i < army.groups; i++)
    city.troops.push({ player: 0, group: 0, side: Side.ATTACK, power, name: army.name, hero: army.heroId });
}

/** Finds the attacked city with the fewest defenders, which needs help most. */
on('ProtoCityWar_CityWarGetMinNumReq', (_request, { server, player }) => {
  const defenders = ({ garrison, troops }: City) =>
    garrison + troops.filter(({ side }) => side === Side.DEFENCE).length;
  const [weakest] = everyCity(server)
    .filter((city) => city.army && isAtWar(city) && cityRow(city.id).preCity <= countClearedCities(player))
    .sort((a, b) => defenders(a) - defenders(b));
  return { cityId: weakest?.id };
});
