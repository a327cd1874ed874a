import type { BattleSetup } from '../../src/battle/sim/types';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { splitList } from '../../src/core/splitList';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { withHoliday } from '../activities/holiday';
import { useAttempts } from '../modes/attempts';
import { payBack } from '../modes/attemptSales';
import { attributesOf, EXPERIENCE, LEVEL, POWER } from '../player/attributes';
import { needTeam } from '../battle/bans';
import { onBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import { councilSweeps } from '../modes/council';
import { gameDay } from '../core/daily';
import { countDeed, Deed } from '../tasks/deeds';
import { isOpen } from '../player/functions';
import { heroesOf } from '../heroes/heroes';
import { type Legion, legionOf, needLegion } from './legions';
import { addHabit } from '../lords/lords';
import type { Player } from '../core/Player';
import { fairPower } from '../player/powers';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { teamsOf } from '../heroes/teams';
import { openStage } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';
import {
  BOSS_BATTLE,
  type Hunt,
  bosses,
  openBoxCount,
  victoriesToBeat,
  huntOf,
  isBeaten,
  canBeFought,
} from './legionBossHunt';
import { sendBossInfo } from './legionBoss';

// Attacks on the bosses of a legion. `attack` fights the battle, and `countAttack` adds its result to what the legion
// has done.

/** Damage that a computer player shows for a full victory, for each point of his power. */
const DAMAGE_PER_POWER = 4;
const MAP = 3;

onBattle(BOSS_BATTLE, {
  /** Decides the attack at once and sends its result together with the battle, so the client only shows them. */
  open(context, instId) {
    // Bosses give no experience, so these are also the values after the battle.
    const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(context.player);
    const { setup, star, drop } = attack(context, instId);
    context.pushAfter('ProtoCampaign_CampaignBattleCallBackReq', {
      type: BOSS_BATTLE,
      instId,
      star,
      dropStr: drop,
      level,
      exp,
    });
    return setup;
  },
});

/** Attacks a boss with the player's saved team, and rewards him. Returns the battle for the client, with its result. */
function attack(context: Context, instId: number): { setup: BattleSetup; star: number; drop: string } {
  const { server, player } = context;
  const legion = needLegion(context);
  const hunt = huntOf(server, legion);
  const boss = bosses()[instId];
  need(isOpen(player, FunctionManageIdx.LEGION_BOSS) && boss);
  need(canBeFought(hunt), Text.BOSS_AWAY);
  need(instId === hunt.boss, Text.HAS_CHANGED);
  needTeam(player, BOSS_BATTLE, boss.ban);
  const level = attributesOf(player)[LEVEL];
  const enemy = { stage: `boss${boss.id}`, level, power: fairPower(level), chief: boss.heroId };
  const setup = openStage(player, BOSS_BATTLE, instId, enemy, { mapId: MAP, presentsLeaders: true });
  useAttempts(context, BOSS_BATTLE);
  const { star, shareTaken, damage } = fightBoss(setup, player);
  countAttack(context, legion, shareTaken, damage);
  countDeed(context, Deed.FOUGHT_BOSS);
  // A running holiday event adds a reward.
  const drop = withHoliday(context, boss.drop);
  give(context, drop);
  return { setup, star, drop };
}

/**
 * Fights a battle. Returns its stars, and how much health the boss and his team have lost: as a share and in points.
 */
function fightBoss(setup: BattleSetup, player: Player): { star: number; shareTaken: number; damage: number } {
  const { star, data } = simulateBattle(setup, player);
  const enemies = data.defArr.filter((unit) => !unit.isSummon);
  const fullHealth = enemies.reduce((sum, { maxhp }) => sum + maxhp, 0);
  // Every attack ends with stars, however much damage it has done. So the damage is computed from the remaining health.
  const remainingHealth = enemies.reduce((sum, { hp }) => sum + Math.max(0, hp), 0);
  const shareTaken = 1 - remainingHealth / Math.max(1, fullHealth);
  return { star, shareTaken, damage: Math.round(fullHealth - remainingHealth) };
}

/**
 * Counts an attack on the current boss. The legion beats a boss by a number of victories: an attack that has taken a
 * third of the boss's health counts as a third of a victory. `damage` only counts for the ranking of the members.
 */
function countAttack(
  attacker: Pick<Context, 'server' | 'player'>,
  legion: Legion,
  victoryShare: number,
  damage: number,
): void {
  const { server } = attacker;
  const hunt = huntOf(server, legion);
  const { boss: attackedBoss, life: victoriesNeeded } = hunt;
  const openBoxesBefore = openBoxCount(hunt, attackedBoss);
  addDamage(hunt, attacker.player.uid, gameDay(server.now), damage);
  hunt.hurt = Math.min(victoriesNeeded, hunt.hurt + victoryShare);
  hunt.today = (hunt.today ?? 0) + victoryShare;
  hunt.struck = server.now;

  if (isBeaten(hunt)) {
    hunt.killed++;
    const next = attackedBoss + 1;
    const isLastBoss = !bosses()[next];
    if (!isLastBoss) Object.assign(hunt, { boss: next, hurt: 0, life: victoriesToBeat(server, legion, next, hunt) });
  }
  const hasNewBoxes = openBoxCount(hunt, attackedBoss) !== openBoxesBefore;
  const hasNewBoss = hunt.boss !== attackedBoss;
  // All other progress concerns only the members who are watching the boss.
  sendBossInfo(server, legion, { toAll: hasNewBoxes || hasNewBoss });

  // Refunds the attempts that members have bought and can no longer use today.
  const areBossesOverForToday = !canBeFought(hunt);
  if (areBossesOverForToday) payBack(attacker, BOSS_BATTLE, (buyer) => !!legion.members[buyer]);
}

/** Adds to the damage that a member has done today and in this week. */
function addDamage({ injuries }: Hunt, uid: number, today: number, damage: number): void {
  const ofMember = (injuries[uid] ??= { day: today, today: 0, week: 0 });
  if (ofMember.day < today) {
    ofMember.day = today;
    ofMember.today = 0;
  }
  ofMember.today += damage;
  ofMember.week += damage;
}

councilSweeps.set(FBInteriorID.JTSL, {
  purchase: BOSS_BATTLE,
  /**
   * Attacks the current boss when the player lets the council of war fight for him. `chosenTeams` has a team for each
   * boss ("hero,hero|hero,…"), beginning with boss `firstBoss`: the one that was current when he gave the order.
   */
  sweep(context, [firstBoss, _attackCount, chosenTeams = '']) {
    const { server, player } = context;
    const { boss } = huntOf(server, needLegion(context));
    const team = splitList(splitList(chosenTeams, '|')[boss - Number(firstBoss)]);
    need(team.length <= MAX_TEAM_HEROES && new Set(team).size === team.length);
    need(team.every((uid) => Object.hasOwn(heroesOf(player), uid)));

    // The player's saved team is restored after the attack.
    const savedTeams = teamsOf(player);
    const savedTeam = savedTeams[BOSS_BATTLE];
    savedTeams[BOSS_BATTLE] = team.join();
    try {
      return attack(context, boss).drop;
    } finally {
      if (savedTeam) savedTeams[BOSS_BATTLE] = savedTeam;
      else delete savedTeams[BOSS_BATTLE];
    }
  },
});

const SECONDS_BETWEEN_ATTACKS = 8 * 3600;
/** Chance that a computer player attacks a boss, in each third of a day. */
const CHANCE_TO_ATTACK = 0.35;
/** Share of a boss's health that a computer player takes at least. */
const LEAST_SHARE_TAKEN = 0.3;

addHabit(SECONDS_BETWEEN_ATTACKS, (computerPlayer, { server, random }) => {
  const legion = legionOf({ server, player: computerPlayer });
  if (!legion || random() > CHANCE_TO_ATTACK || !canBeFought(huntOf(server, legion))) return;
  const shareTaken = LEAST_SHARE_TAKEN + (1 - LEAST_SHARE_TAKEN) * random();
  const damage = Math.round(shareTaken * attributesOf(computerPlayer)[POWER] * DAMAGE_PER_POWER);
  countAttack({ server, player: computerPlayer }, legion, shareTaken, damage);
});
