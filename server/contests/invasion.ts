import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { armyOfDay, prizesFor } from '../../src/events/demons/demonRules';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { meanPower } from '../lords/computerPlayers';
import { computerPlayersReady, UNMEASURED_HEALTH } from '../lords/presence';
import { fairPower } from '../player/powers';
import type { DeepReadonly } from '../core/Slices';
import { table } from '../core/tables';
import { worldLevel } from '../lords/worldLevel';
import { ofPeriod } from '../core/records';

// The demon army of today, and what each player has done against it. The first call of `currentInvasion` on a day
// creates the army (`beginInvasion`), with a health that depends on how much damage everybody will probably do
// (`healthOfNewArmy`). `fighterOf` has the player's own battles and prizes. `invasionBattles` lets him fight.

export const TYPE = BattleType.COMBAT_TYPE_DEMON_ARMY;

interface Invasion {
  day: number;
  /** World level when the army appeared. */
  level: number;
  /** Full health of the army (or `UNMEASURED_HEALTH`), and how much of it players and computer players have taken. */
  life: number;
  hurt: number;
  /**
   * Damage of all players per day: today first, then the last seven days. If the army fell early, it is the damage that
   * they would have done in the whole day.
   */
  byPlayers: number[];
  /** Best battle of each player, by uid. `time` is in milliseconds. */
  results: Record<string, { damage: number; time: number }>;
}

/** State of a world before its first army. */
export const noInvasion = (): Invasion => ({ day: -1, level: 1, life: 0, hurt: 0, byPlayers: [0], results: {} });

/** Today's army, read-only. The first call of a day creates it. */
export function currentInvasion(server: GameServer): DeepReadonly<Invasion> {
  const today = gameDay(server.now);
  if (readInvasion(server).day !== today) beginInvasion(server, today);

  // The army's health depends on the power of the computer players, which is not known in the first seconds of a
  // server. Until then the army cannot be defeated.
  const isMeasured = readInvasion(server).life !== UNMEASURED_HEALTH;
  if (!isMeasured && computerPlayersReady(server)) {
    const invasion = server.world.slice('demonArmy', noInvasion);
    invasion.byPlayers ??= [0];
    invasion.level = worldLevel(server);
    invasion.life = healthOfNewArmy(server, invasion);
  }
  return readInvasion(server);
}

/** Worlds saved by older versions have neither `level` nor `byPlayers`. */
const readInvasion = ({ world }: GameServer): DeepReadonly<Invasion> => ({
  ...noInvasion(),
  ...world.look('demonArmy', noInvasion),
});

/** Replaces the last army by that of `day`. Keeps how much damage players did on the last days. */
function beginInvasion(server: GameServer, day: number): void {
  const invasion = server.world.slice('demonArmy', noInvasion);
  // Worlds saved by older versions have no `byPlayers`.
  const { byPlayers: damageOnLastDays = [0] } = invasion;
  const damageToday = 0;
  Object.assign(invasion, noInvasion(), {
    day,
    level: worldLevel(server),
    // `currentInvasion` replaces this when the computer players are ready.
    life: UNMEASURED_HEALTH,
    byPlayers: [damageToday, ...damageOnLastDays.slice(0, WEEKDAYS)],
  });
}

/** The table row of an army. Each day of the week has another one, and it depends on the world level. */
export const armyRow = ({ day, level }: Pick<Invasion, 'day' | 'level'>) => {
  // Day 0 was a Thursday; the weekday is 1 for Monday to 7 for Sunday.
  const weekday = ((day + 3) % 7) + 1;
  return armyOfDay([...table('DRAGON_INVASION').values()], weekday, level)!;
};

// The army's health

export const THIRD_OF_A_DAY = 8 * 3600;
/** Probability that a computer player attacks in each third of a day. */
export const ATTACK_CHANCE = 0.35;
/** Damage of a computer player in one battle, as a share of its power. */
export const COMPUTER_PLAYER_DAMAGE = { least: 0.25, most: 0.75 } as const;
/** Share of the day's attacks by computer players that the army withstands. So it falls in the evening. */
const SHARE_OF_ATTACKS = 0.85;
/** Number of usual battles that the army withstands in a world without computer players. */
const BATTLES_WITHOUT_COMPUTER_PLAYERS = 15;

/** Each day of the week has another army. */
const WEEKDAYS = 7;
/**
 * The army's health includes the damage that players did on their best day so far. In the first week that damage is
 * multiplied by this factor: players have not met all seven armies yet and may do more damage to the next one.
 */
const FIRST_WEEK_FACTOR = 1.3;

/**
 * Health of a new army: the damage that computer players and players together will probably do until the evening. The
 * army should not fall before the last players come.
 */
function healthOfNewArmy(
  server: GameServer,
  { day, level, byPlayers }: Pick<Invasion, 'day' | 'level' | 'byPlayers'>,
): number {
  // In a battle, a computer player does a random share of his power as damage.
  const powerPerAttack = meanPower(server, seeded(day));
  const attacksPerDay = server.computerPlayers * ATTACK_CHANCE * (DAY / THIRD_OF_A_DAY);
  const powerOfAttacks = powerPerAttack
    ? powerPerAttack * attacksPerDay * SHARE_OF_ATTACKS
    : fairPower(level) * BATTLES_WITHOUT_COMPUTER_PLAYERS;
  const meanDamageShare = (COMPUTER_PLAYER_DAMAGE.least + COMPUTER_PLAYER_DAMAGE.most) / 2;
  const damageByComputerPlayers = powerOfAttacks * meanDamageShare;

  // Players may do as much damage as on their best day in the last week: they do more to some armies than to others.
  // `byPlayers` begins with the new army's day.
  const damageOnPastDays = byPlayers.slice(1);
  const isFirstWeek = damageOnPastDays.length < WEEKDAYS;
  const damageByPlayers = (isFirstWeek ? FIRST_WEEK_FACTOR : 1) * Math.max(0, ...damageOnPastDays);
  return Math.round(damageByComputerPlayers + damageByPlayers);
}

// The player's battles and prizes

interface Fighter {
  day: number;
  /** World level of the army that the player has fought. */
  level: number;
  /** Largest damage in one of today's battles. */
  best: number;
  /** Ids of the prizes that the player has claimed. */
  taken: number[];
  /** When the player may fight again, in server seconds. */
  nextAt: number;
}

/** The player's best damage, claimed prizes and next battle time of today. He gets unclaimed prizes by mail. */
export const fighterOf = ofPeriod<Fighter>({
  name: 'demonArmy',
  periodField: 'day',
  currentPeriod: ({ now }) => gameDay(now),
  resetFields: () => ({ level: 1, best: 0, taken: [], nextAt: 0 }),
  unclaimedRewards: ({ server }, last) => {
    if (!last.best) return {};
    // Worlds saved by older versions have no `level`.
    const { day, level = worldLevel(server) } = last;
    return { [armyRow({ day, level }).name]: unclaimedPrizes(last, level).map(({ reward }) => reward) };
  },
});

export const unclaimedPrizes = ({ best, taken }: Fighter, level: number) =>
  prizesAt(level).filter(({ id, damage }) => damage <= best && !taken.includes(id));

export const prizesAt = (level: number) => prizesFor([...table('DRAGON_ATK_RAWARD').values()], level);
