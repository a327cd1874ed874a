import {
  fighterOf,
  prizesAt,
  THIRD_OF_A_DAY,
  ATTACK_CHANCE,
  COMPUTER_PLAYER_DAMAGE,
  TYPE,
  armyRow,
  noInvasion,
  currentInvasion,
} from './invasion';
import type { BattleSetup } from '../../src/battle/sim/types';
import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { isComputerPlayer } from '../core/uids';
import { attemptsLeft, takeAttempts } from '../modes/attempts';
import { payBack } from '../modes/attemptSales';
import { attributesOf, POWER } from '../player/attributes';
import { onBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import { gameDay, nextDay } from '../core/daily';
import { isOpen } from '../player/functions';
import { addHabit } from '../lords/lords';
import { fairPower } from '../player/powers';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import type { BattleOutcome } from '../../src/battle/sim/runBattle';
import { openStage } from '../battle/battleSetup';

// Battles of players and computer players against the demon army. Their damage counts against its health.

const BATTLE_MAP = 3;
const SECONDS_BETWEEN_BATTLES = 120;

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
  /**
   * Counts the damage of a battle. `stake` has the army's level and the player's best damage when the battle began. The
   * client shows `params` as "damage,best damage".
   */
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

// The army

/**
 * Factors for the attributes of the army's units. They have much more health than other enemies, so that each player
 * can do all the damage he is able to.
 */
const UNIT_FACTORS: Record<string, number> = { atk: 0.5, def: 0.1, maxhp: 10 };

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

// Its losses

type Attacker = Pick<Context, 'server' | 'player'>;

/**
 * If the army falls early, the players' damage is extrapolated to the whole day, since it determines the health of the
 * next armies. The army then counts as having stood for at least this share of the day.
 */
const LEAST_SHARE_OF_DAY = 0.25;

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
