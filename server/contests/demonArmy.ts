import type { BattleSetup } from '../../src/battle/sim/types';
import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { seeded } from '../../src/core/seeded';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { isComputerPlayer } from '../core/uids';
import { armyOfDay, prizesFor } from '../../src/events/demons/demonRules';
import { heroesInTeam } from '../battle/contestants';
import { attemptsLeft, sellOnlyIf, takeAttempts } from '../modes/attempts';
import { payBack } from '../modes/attemptSales';
import { attributesOf, POWER } from '../player/attributes';
import { onBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import { gameDay, nextDay } from '../core/daily';
import { portraitOf } from '../player/frames';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on, onPlayerOffline } from '../core/handlers';
import { legionOf } from '../legion/legions';
import { addHabit } from '../lords/lords';
import { meanPower } from '../lords/computerPlayers';
import { computerPlayersReady, UNMEASURED_HEALTH } from '../lords/presence';
import type { Player } from '../core/Player';
import { fairPower } from '../player/powers';
import { profileOf } from '../player/profile';
import { rankScores } from '../core/ranked';
import { ofPeriod } from '../core/records';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { everySecond } from '../core/seconds';
import type { DeepReadonly } from '../core/Slices';
import { table } from '../core/tables';
import { teamOf } from '../heroes/teams';
import { worldLevel } from '../lords/worldLevel';
import type { BattleOutcome } from '../../src/battle/sim/runBattle';
import { openStage } from '../battle/battleSetup';

// The demon army, which all players fight together. Each day another army appears.
//
// The course of a day: the first call of `currentInvasion` creates the army. Players and computer players fight it, and
// `addDamage` subtracts their damage from its health. Players claim prizes for their best battle; `fighterOf` mails the
// unclaimed ones on the next day.

const TYPE = BattleType.COMBAT_TYPE_DEMON_ARMY;
const BATTLE_MAP = 3;
const SECONDS_BETWEEN_BATTLES = 120;
/**
 * Factors for the attributes of the army's units. They have much more health than other enemies, so that each player
 * can do all the damage he is able to.
 */
const UNIT_FACTORS: Record<string, number> = { atk: 0.5, def: 0.1, maxhp: 10 };
const RANKS_SHOWN = 50;
const THIRD_OF_A_DAY = 8 * 3600;
/** Probability that a computer player attacks in each third of a day. */
const ATTACK_CHANCE = 0.35;
/** Damage of a computer player in one battle, as a share of its power. */
const COMPUTER_PLAYER_DAMAGE = { least: 0.25, most: 0.75 } as const;
/**
 * Health that the army has because of the computer players, as a share of the damage that they do in a day. If they
 * fight as usual, the army falls in the evening.
 */
const SHARE_FOR_COMPUTER_PLAYERS = 0.85;
/** Number of usual battles that defeat the army in a world without computer players. */
const BATTLES_WITHOUT_COMPUTER_PLAYERS = 15;
/** Each day of the week has another army. */
const WEEKDAYS = 7;
/**
 * The army's health includes the damage that players did on their best day so far. In the first week that damage is
 * multiplied by this factor: players have not met all seven armies yet and may do more damage to the next one.
 */
const FIRST_WEEK_FACTOR = 1.3;
/**
 * If the army falls early, the players' damage is extrapolated to the whole day, since it determines the health of the
 * next armies. The army then counts as having stood for at least this share of the day.
 */
const LEAST_SHARE_OF_DAY = 0.25;
const SECONDS_BETWEEN_UPDATES = 5;

interface Invasion {
  day: number;
  /** World level when the army appeared. */
  level: number;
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

/** The table row of an army. Each day of the week has another one, and it depends on the world level. */
const armyRow = ({ day, level }: Pick<Invasion, 'day' | 'level'>) => {
  // Day 0 was a Thursday; the weekday is 1 for Monday to 7 for Sunday.
  const weekday = ((day + 3) % 7) + 1;
  return armyOfDay([...table('DRAGON_INVASION').values()], weekday, level)!;
};
const prizesAt = (level: number) => prizesFor([...table('DRAGON_ATK_RAWARD').values()], level);

/** Health of a new army. It should fall in the evening, and not before the last players come. */
function healthFor(
  server: GameServer,
  { day, level, byPlayers }: Pick<Invasion, 'day' | 'level' | 'byPlayers'>,
): number {
  // In a battle, a computer player does a random share of his power as damage.
  const meanDamageShare = (COMPUTER_PLAYER_DAMAGE.least + COMPUTER_PLAYER_DAMAGE.most) / 2;
  const damageByComputerPlayers = expectedAttackPower(server, day, level) * meanDamageShare;

  // Players may do as much damage as on their best day in the last week: they do more to some armies than to others.
  // `byPlayers` begins with the new army's day.
  const damageOnPastDays = byPlayers.slice(1);
  const isFirstWeek = damageOnPastDays.length < WEEKDAYS;
  const damageByPlayers = (isFirstWeek ? FIRST_WEEK_FACTOR : 1) * Math.max(0, ...damageOnPastDays);
  return Math.round(damageByComputerPlayers + damageByPlayers);
}

/**
 * Power of all attacks of computer players until the evening. A world without computer players gets that of a fixed
 * number of battles.
 */
function expectedAttackPower(server: GameServer, day: number, level: number): number {
  const powerPerAttack = meanPower(server, seeded(day));
  if (!powerPerAttack) return fairPower(level) * BATTLES_WITHOUT_COMPUTER_PLAYERS;
  const attacksPerDay = server.lords * ATTACK_CHANCE * (DAY / THIRD_OF_A_DAY);
  return powerPerAttack * attacksPerDay * SHARE_FOR_COMPUTER_PLAYERS;
}

interface Fighter {
  day: number;
  /** World level of the army that the player has fought. */
  level: number;
  best: number;
  taken: number[];
  nextAt: number;
}

const unclaimedPrizes = ({ best, taken }: Fighter, level: number) =>
  prizesAt(level).filter(({ id, damage }) => damage <= best && !taken.includes(id));

/** The player's best damage, claimed prizes and next battle time of today. He gets unclaimed prizes by mail. */
const fighterOf = ofPeriod<Fighter>(
  'demonArmy',
  'day',
  ({ now }) => gameDay(now),
  () => ({ level: 1, best: 0, taken: [], nextAt: 0 }),
  ({ server }, last) => {
    if (!last.best) return {};
    // Worlds saved by older versions have no `level`.
    const { day, level = worldLevel(server) } = last;
    return { [armyRow({ day, level }).name]: unclaimedPrizes(last, level).map(({ reward }) => reward) };
  },
);

/** State of a world before its first army. */
const noInvasion = (): Invasion => ({ day: -1, level: 1, life: 0, hurt: 0, byPlayers: [0], results: {} });

/** Today's army, read-only. The first call of a day creates it. */
function currentInvasion(server: GameServer): DeepReadonly<Invasion> {
  // Worlds saved by older versions have neither `level` nor `byPlayers`.
  const savedInvasion = () => ({ ...noInvasion(), ...server.world.look('demonArmy', noInvasion) });
  const today = gameDay(server.now);
  if (savedInvasion().day !== today) beginInvasion(server, today);
  // The health depends on the power of the computer players. Until they are ready, the army cannot be defeated.
  if (savedInvasion().life === UNMEASURED_HEALTH && computerPlayersReady(server)) {
    const invasion = server.world.slice('demonArmy', noInvasion);
    invasion.byPlayers ??= [0];
    invasion.level = worldLevel(server);
    invasion.life = healthFor(server, invasion);
  }
  return savedInvasion();
}

/** Replaces the last army by that of `day`. Keeps how much damage players did on the last days. */
function beginInvasion(server: GameServer, day: number): void {
  const invasion = server.world.slice('demonArmy', noInvasion);
  // Worlds saved by older versions have no `byPlayers`.
  const { byPlayers: damageOnLastDays = [0] } = invasion;
  const damageToday = 0;
  Object.assign(invasion, noInvasion(), {
    day,
    level: worldLevel(server),
    // `currentInvasion` computes the health.
    life: UNMEASURED_HEALTH,
    byPlayers: [damageToday, ...damageOnLastDays.slice(0, WEEKDAYS)],
  });
}

sellOnlyIf(TYPE, (context) => {
  const { hurt, life } = currentInvasion(context.server);
  // Refuse the purchase if the player's team must rest until the day ends: he could not use the bought attempt.
  need(hurt < life && fighterOf(context).nextAt < nextDay(context.now), Text.IS_OVER);
});

type Attacker = Pick<Context, 'server' | 'player'>;

/** Subtracts the damage of one battle from the army's health, and saves the attacker's best battle. */
function addDamage(attacker: Attacker, damage: number, time: number): void {
  const { server, player } = attacker;
  // Creates the army if this is the first event of the day.
  currentInvasion(server);
  const invasion = server.world.slice('demonArmy', noInvasion);
  const wasStanding = invasion.hurt < invasion.life;
  invasion.hurt = Math.min(invasion.life, invasion.hurt + damage);
  const isDefeated = invasion.hurt >= invasion.life;

  // The health of the next armies depends on how much damage players can do in a day. If the army has just fallen, that
  // is what they would have done by the end of the day.
  const damageByDay = (invasion.byPlayers ??= [0]);
  const today = 0;
  if (!isComputerPlayer(player.uid)) damageByDay[today] += damage;
  const hasJustFallen = wasStanding && isDefeated;
  if (hasJustFallen) {
    const passedShareOfDay = 1 - (nextDay(time) - time) / DAY;
    damageByDay[today] /= Math.max(LEAST_SHARE_OF_DAY, passedShareOfDay);
  }

  const bestDamage = invasion.results[player.uid]?.damage ?? 0;
  if (damage > bestDamage) invasion.results[player.uid] = { damage, time: Math.round(time * 1000) };
  // Refunds bought attempts, which players can no longer use.
  if (isDefeated) payBack(attacker, TYPE);
}

addHabit(THIRD_OF_A_DAY, (computerPlayer, { server, now, random }) => {
  const { day, hurt, life } = currentInvasion(server);
  // After a stop of the server, computer players act for the missed time. Yesterday's army is gone.
  const isOfToday = gameDay(now) === day;
  if (!isOfToday || random() > ATTACK_CHANCE || hurt >= life) return;
  const { least, most } = COMPUTER_PLAYER_DAMAGE;
  const damage = (least + (most - least) * random()) * attributesOf(computerPlayer)[POWER];
  addDamage({ server, player: computerPlayer }, Math.round(damage), now);
});

// Battles against the army

/** Gives the army's units much more health than other enemies have, and the `traits` of this army. */
function strengthenArmy(setup: BattleSetup, traits: string): BattleSetup {
  // The traits are percentages, as in "atk:120,def:80".
  const factors = { ...UNIT_FACTORS };
  for (const trait of splitList(traits)) {
    const [attribute, percent] = trait.split(':');
    factors[attribute] *= Number(percent) / 100;
  }
  for (const { heroInfo: hero, armyInfo: soldiers } of setup.defInfos)
    for (const attributes of [hero.props, soldiers?.props]) if (attributes) multiplyAttributes(attributes, factors);

  // Some healing and some shields are a share of maximum health, and would be far too strong with so much health. This
  // attribute of the whole side, as "name_share_0", reduces them to their usual amount.
  const [army] = setup.defBaseArr;
  const reductionInTenThousandths = Math.round(10_000 - 10_000 / factors.maxhp);
  army.speProps = `maxhpreduce_${reductionInTenThousandths}_0`;
  return setup;
}

/** Multiplies a unit's attributes by `factors`, and gives it its full new health. */
function multiplyAttributes(attributes: Record<string, number>, factors: Record<string, number>): void {
  for (const [attribute, factor] of Object.entries(factors))
    attributes[attribute] = Math.round(attributes[attribute] * factor);
  attributes.hp = attributes.maxhp;
}

onBattle(TYPE, {
  isBinding: true,
  /** Sets up a battle against today's army. */
  open(context) {
    const { server, player, now } = context;
    const { day, level, hurt, life } = currentInvasion(server);
    const isDefeated = hurt >= life;
    need(isOpen(player, FunctionManageIdx.EVE_DEMONARMY) && !isDefeated);
    need(fighterOf(context).nextAt <= now, Text.TEAM_RESTS);
    need(attemptsLeft(context, TYPE) > 0, Text.NO_ATTEMPT_LEFT);
    const { id, chief, props: traits } = armyRow({ day, level });
    const enemy = { stage: `demons${id}`, level, power: fairPower(level), chief };
    return strengthenArmy(openStage(player, TYPE, 0, enemy, { mapId: BATTLE_MAP, presentsLeaders: true }), traits);
  },
  stake(context) {
    return { level: currentInvasion(context.server).level, best: fighterOf(context).best };
  },
  useAttempt: (context) => takeAttempts(context, TYPE),
  /** Counts the damage of a battle. The client shows `params` as "damage,best damage". */
  end(context, { outcome, isOfToday, stake: { level: armyLevel, best: bestBefore } }) {
    const damage = damageIn(outcome);
    if (!isOfToday) {
      // The battle began yesterday, and its army is gone. The prizes up to the earlier best damage were mailed when the
      // day ended, so give only those for a new best damage.
      const newPrizes = prizesAt(armyLevel).filter((prize) => prize.damage > bestBefore && prize.damage <= damage);
      const dropStr = mergeRewards(newPrizes.map(({ reward }) => reward));
      give(context, dropStr);
      return { dropStr, params: `${damage},${Math.max(damage, bestBefore)}` };
    }

    addDamage(context, damage, context.now);
    const fighter = fighterOf(context);
    // Decides which prizes are mailed to him tomorrow if he does not claim them.
    fighter.level = armyLevel;
    fighter.best = Math.max(fighter.best, damage);
    fighter.nextAt = Math.ceil(context.now + SECONDS_BETWEEN_BATTLES);
    context.pushAfter('ProtoWorldBoss_DemonArmyTrialBattleReq', { damage, nextBattleTime: fighter.nextAt * 1000 });
    return { params: `${damage},${fighter.best}` };
  },
});

/** Health that the army's units have lost in a battle. Units that they have summoned do not count. */
function damageIn(outcome: BattleOutcome | undefined): number {
  const armyUnits = outcome?.data.defArr.filter((unit) => !unit.isSummon) ?? [];
  return Math.round(armyUnits.reduce((sum, { maxhp, hp }) => sum + maxhp - Math.max(0, hp), 0));
}

// State, ranking and rewards for clients

/** State of the army and of the player's own battles, for his client. */
function invasionInfo(server: GameServer, player: Player) {
  const { hurt, life } = currentInvasion(server);
  const { best, taken, nextAt } = fighterOf({ server, player, now: server.now });
  return {
    addUpDamage: Math.min(hurt, life),
    sumHp: life,
    maxDamage: best,
    receiveReward: taken.join(),
    nextBattleTime: nextAt * 1000,
  };
}

on('ProtoWorldBoss_DemonArmyTrialInfoReq', (_request, { server, player }) => invasionInfo(server, player));

on('ProtoWorldBoss_DemonArmyTrialRankReq', (_request, { server, player }) => {
  const { results } = currentInvasion(server);
  const entries = Object.entries(results);
  const order = rankScores(
    Object.fromEntries(entries.map(([uid, { damage }]) => [uid, damage])),
    Object.fromEntries(entries.map(([uid, { time }]) => [uid, time])),
  );
  return {
    demonArmyRank: order
      .map(([uid, damage], i) => ({ uid, damage, rank: i + 1 }))
      .filter(({ uid, rank }) => rank <= RANKS_SHOWN || uid === player.uid)
      .flatMap(({ uid, damage, rank }) => {
        const fighter = server.playerByUid(uid);
        if (!fighter) return [];
        return fighter.read(() => ({
          playerUid: uid,
          name: profileOf(fighter).name,
          icon: profileOf(fighter).icon,
          damage,
          rank,
          battleTime: results[uid].time,
          factionUid: legionOf({ server, player: fighter })?.uid ?? 0,
          headFrame: portraitOf(fighter, server.now),
          battleHero: heroesInTeam(fighter, teamOf(fighter, TYPE))
            .map(({ id }) => id)
            .join(),
        }));
      }),
  };
});

on('ProtoWorldBoss_DemonArmyTrialRewardReq', ({ id }, context) => {
  const { level } = currentInvasion(context.server);
  const fighter = fighterOf(context);
  const prize = unclaimedPrizes(fighter, level).find((candidate) => candidate.id === id);
  need(prize);
  fighter.taken.push(id);
  give(context, prize.reward);
  return { reward: prize.reward };
});

// Updates for players who have the army's window open

const watching = new WeakSet<Player>();
const stopWatching = ({ player }: Context) => void watching.delete(player);
on('ProtoWorldBoss_DemonArmyTrialGetIntoReq', (_request, { player }) => void watching.add(player));
on('ProtoWorldBoss_DemonArmyTrialSignOutReq', (_request, context) => stopWatching(context));
onPlayerOffline(stopWatching);

const lastSentHealth = new WeakMap<GameServer, number>();

everySecond((server) => {
  const { life, hurt } = currentInvasion(server);
  if (Math.floor(server.now) % SECONDS_BETWEEN_UPDATES || lastSentHealth.get(server) === life - hurt) return;
  lastSentHealth.set(server, life - hurt);
  for (const connection of server.everyone)
    if (connection.player && watching.has(connection.player))
      connection.push('ProtoWorldBoss_DemonArmyTrialInfoReq', invasionInfo(server, connection.player));
});
