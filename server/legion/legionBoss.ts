import type { BattleSetup } from '../../src/battle/sim/types';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { WEEK } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { highestBox, BOXES } from '../../src/legion/boss/bossRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { withHoliday } from '../activities/holiday';
import { ofWeek } from '../core/weekly';
import { sellOnlyIf, useAttempts } from '../modes/attempts';
import { payBack } from '../modes/attemptSales';
import { attributesOf, EXPERIENCE, LEVEL, POWER } from '../player/attributes';
import { needTeam } from '../battle/bans';
import { onBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import { councilSweeps } from '../modes/council';
import { gameDay } from '../core/daily';
import { countDeed, Deed } from '../tasks/deeds';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on, onPlayerOffline } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { type Legion, legionByUid, legionOf, needLegion, onMembers, sendToLegion } from './legions';
import {
  owedToLeavers,
  payLegions,
  playersOf,
  RANK_PRIZES,
  sendShare,
  takenInOldRecord,
  UNCLAIMED_MAIL,
} from './legionShares';
import { addHabit } from '../lords/lords';
import type { Player } from '../core/Player';
import { fairPower } from '../player/powers';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { numberSetting, row, type Row, table } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { translate } from '../core/translation';
import { openStage } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';

// The bosses of a week, which a legion beats one after the other. Each member attacks the current boss with his own
// team: `attack` fights the battle, and `countAttack` adds its result to what the legion has done. With the boss's
// health, his reward boxes open. `payLastWeek` mails what members have not claimed, and the prizes of the best legions.

const BOSS_BATTLE = BattleType.COMBAT_TYPE_LEGION_BOSS;
/** `type` of a request that claims all reward boxes that are open. */
const ALL_OPEN_BOXES = 2;
/** With this many members a boss has at least twice the life. */
const MEMBERS_FOR_DOUBLE_LIFE = 18;
const DAYS_OF_HUNT = 7;
const SHOWN_LEGIONS = 50;
const SECONDS_BETWEEN_ATTACKS = 8 * 3600;
/** Chance that a computer player attacks a boss, in each third of a day. */
const CHANCE_TO_ATTACK = 0.35;
/** Share of a boss's health that a computer player takes at least. */
const LEAST_SHARE_TAKEN = 0.3;
/** Damage that a computer player shows for a full victory, for each point of his power. */
const DAMAGE_PER_POWER = 4;
const MAP = 3;

/** What a legion has done to the bosses of this week. */
interface Hunt {
  /** Index of the boss that the legion fights now, from 0. */
  boss: number;
  /** `life` is the number of victories that beat the boss, `hurt` the number so far. */
  life: number;
  hurt: number;
  /** The game day that `killed` and `today` belong to. */
  day: number;
  /** Number of bosses that the legion has beaten today. */
  killed: number;
  /** `today` counts the victories of all members today, `bestDay` those on the best day before. */
  today?: number;
  bestDay?: number;
  /** When the legion last attacked a boss, in server seconds. */
  struck?: number;
  /** Damage that each member has done in this week and on his latest day, by player uid. */
  injuries: Record<string, { day: number; today: number; week: number }>;
}
type Hunts = Record<string, Hunt>;

const bosses = (): Row<'FACTION_BOSS'>[] => [...table('FACTION_BOSS').values()].filter(({ show }) => show === 1);
const shareOfLife = ({ hurt, life }: Hunt) => Math.min(1, hurt / life);
/** Sorts legions by their progress against the bosses. Of legions with equal progress, the first to reach it leads. */
const byProgress = (all: Hunts) => (a: string, b: string) =>
  all[b].boss - all[a].boss || shareOfLife(all[b]) - shareOfLife(all[a]) || (all[a].struck ?? 0) - (all[b].struck ?? 0);

/** Uids of the legions that have hurt a boss, the best first. */
const hunters = (server: GameServer, all: Hunts): number[] =>
  Object.keys(all)
    .filter((uid) => all[uid].boss + all[uid].hurt > 0 && legionByUid(server, Number(uid)))
    .sort(byProgress(all))
    .map(Number);

/** How many reward boxes of a boss are open. */
function openBoxes(hunt: Hunt, boss: number): number {
  const isBeatenBoss = boss < hunt.boss;
  if (isBeatenBoss) return BOXES.length;
  const isLaterBoss = boss > hunt.boss;
  if (isLaterBoss) return 0;
  return highestBox(100 * shareOfLife(hunt));
}

/** Numbers of the reward boxes that a player has emptied, by number of the boss. */
type EmptiedBoxes = Record<string, number[]>;

/** Numbers of a boss's boxes that are open and that the player has not emptied. */
const boxesToTake = (hunt: Hunt, emptied: EmptiedBoxes, boss: number) =>
  BOXES.filter((box) => box <= openBoxes(hunt, boss) && !emptied[boss]?.includes(box));

const CHESTS_TITLE = translate("Chests of the legion's boss");

/** Notes boxes of a boss as emptied and returns their rewards. */
function takeBoxes(emptied: EmptiedBoxes, boss: number, boxes: readonly number[]): string[] {
  if (boxes.length) emptied[boss] = [...(emptied[boss] ?? []), ...boxes];
  return boxes.map((box) => bosses()[boss][`reward${box as 1}`]);
}

const takeAllBoxes = (hunt: Hunt, emptied: EmptiedBoxes): string[] =>
  bosses().flatMap((_boss, i) => takeBoxes(emptied, i, boxesToTake(hunt, emptied, i)));

/** Mails the players what was in the boxes that they have not emptied, and the prizes of the best legions. */
function payLastWeek(server: GameServer, last: Hunts): void {
  for (const [legionUid, hunt] of Object.entries(last)) {
    const legion = legionByUid(server, Number(legionUid));
    if (!legion) continue;
    for (const uid of playersOf(legion)) {
      const rewards = mergeRewards(takeAllBoxes(hunt, emptiedBoxesOf(server, uid)));
      sendShare(server, uid, UNCLAIMED_MAIL, CHESTS_TITLE, rewards);
    }
  }
  payLegions(server, hunters(server, last), RANK_PRIZES.boss, translate('Legions by their boss'));
}

const hunts = ofWeek('bossHunts', (): Hunts => ({}), payLastWeek);
/**
 * Emptied boxes by player uid. Must be declared after `hunts`: a new week resets both in this order, and `payLastWeek`
 * still reads the old boxes.
 */
const emptiedBoxes = ofWeek('bossBoxes', (): Record<string, EmptiedBoxes> => ({}));
const emptiedBoxesOf = (server: GameServer, uid: number): EmptiedBoxes =>
  (emptiedBoxes(server)[uid] ??= takenInOldRecord(server, uid, 'bossBoxes', 'drawn') ?? {});

/**
 * Number of victories that beat a boss. All bosses together must last for the week. Otherwise the first members would
 * beat them all, and the others could not fight.
 */
function victoriesToBeat(server: GameServer, legion: Legion, boss: number, hunt: Partial<Hunt> = {}): number {
  const memberCount = Object.keys(legion.members).length;
  const leastVictories = (bosses()[boss]?.fights ?? 1) * (1 + memberCount / MEMBERS_FOR_DOUBLE_LIFE);

  // On the first day there is only an estimate: that all active members win their free attacks.
  const isActive = (uid: number) => legion.members[uid].seen > server.now - WEEK;
  const estimate = () => playersOf(legion).filter(isActive).length * row('PURCHASE', BOSS_BATTLE)!.freetime;
  // Afterwards the best day counts, not the last one: after a quiet day many members may come again.
  const { today = 0, bestDay = 0 } = hunt;
  const victoriesPerDay = bestDay ? Math.max(bestDay, today) : estimate();
  return Math.max(leastVictories, (victoriesPerDay * DAYS_OF_HUNT) / bosses().length);
}

/** What the legion has done to the bosses of this week. Each day the counters of the day begin at 0. */
function huntOf(server: GameServer, legion: Legion): Hunt {
  const today = gameDay(server.now);
  const hunt = (hunts(server)[legion.uid] ??= {
    boss: 0,
    life: victoriesToBeat(server, legion, 0),
    hurt: 0,
    day: today,
    killed: 0,
    injuries: {},
  });
  const isNewDay = hunt.day < today;
  if (isNewDay) {
    const { today: victoriesOfLastDay = 0, bestDay = 0 } = hunt;
    Object.assign(hunt, { day: today, killed: 0, today: 0, bestDay: Math.max(bestDay, victoriesOfLastDay) });
  }
  return hunt;
}

owedToLeavers(({ server, player }, legion) => ({
  [CHESTS_TITLE]: takeAllBoxes(huntOf(server, legion), emptiedBoxesOf(server, player.uid)),
}));

// Refunds attempts when a player leaves his legion, because he can no longer use them.
onMembers({ left: (server, _legion, { uid }) => payBack({ server }, BOSS_BATTLE, (buyer) => buyer === uid) });

const isBeaten = (hunt: Hunt) => shareOfLife(hunt) === 1;
const canBeFought = (hunt: Hunt) => !isBeaten(hunt) && hunt.killed < numberSetting(Setting.BOSSES_A_DAY);
sellOnlyIf(BOSS_BATTLE, (context) => need(canBeFought(huntOf(context.server, needLegion(context))), Text.BOSS_AWAY));

// Messages to members

/** What the window of the bosses shows: all bosses, the progress against the current one, and the boxes. */
function bossInfo({ server, player }: Context, legion: Legion) {
  const hunt = huntOf(server, legion);
  const emptied = emptiedBoxesOf(server, player.uid);
  return {
    instId: hunt.boss,
    // "boss_box,box:boss_box"
    reward: Object.entries(emptied)
      .map(([boss, boxes]) => `${boss}_${boxes.join(',')}`)
      .join(':'),
    ratio: shareOfLife(hunt),
    bossInstanceData: bosses().map(({ name, heroId, drop }, instanceId) => ({
      instanceId,
      name,
      leader: heroId,
      dropItem: drop,
    })),
    battle: canBeFought(hunt),
    clearanceTimes: hunt.killed,
  };
}

/** Players who have the window of the bosses open. */
const playersWithOpenWindow = new WeakSet<Player>();

/** Sends the new state after an attack. Without `toAll` only members who have the window of the bosses open get it. */
function sendBossInfo(server: GameServer, legion: Legion, { toAll }: { toAll: boolean }): void {
  sendToLegion(server, legion, (context) => {
    if (toAll || playersWithOpenWindow.has(context.player))
      context.push('ProtoFactionBoss_FactionBossGetMainInfoReq', bossInfo(context, legion));
  });
}

on('ProtoFactionBoss_FactionBossGetMainInfoReq', ({ enterInterface }, context) => {
  const legion = needLegion(context);
  if (enterInterface) playersWithOpenWindow.add(context.player);
  return bossInfo(context, legion);
});
on('ProtoFactionBoss_FactionBossExitInterfaceReq', (_request, { player }) => void playersWithOpenWindow.delete(player));
onPlayerOffline(({ player }) => void playersWithOpenWindow.delete(player));

/** The best legions of this week. */
on('ProtoFactionBoss_FactionBossGetFactionBossRankInfoReq', (_request, { server }) => {
  const huntByLegion = hunts(server);
  return {
    infos: hunters(server, huntByLegion)
      .slice(0, SHOWN_LEGIONS)
      .map((uid) => ({
        instId: huntByLegion[uid].boss,
        factionUid: uid,
        name: legionByUid(server, uid)!.name,
        ratio: shareOfLife(huntByLegion[uid]),
      })),
  };
});

/** The members who have attacked a boss this week, ordered by their damage. */
on('ProtoFactionBoss_FactionBossGetInjuryRankInfoReq', (_request, context) => {
  const { server } = context;
  const { injuries } = huntOf(server, needLegion(context));
  const today = gameDay(server.now);
  return {
    infos: Object.entries(injuries)
      .flatMap(([uid, { day, today: damageOfDay, week }]) => {
        const player = server.playerByUid(Number(uid));
        if (!player) return [];
        const { name: playerName, icon: photo } = profileOf(player);
        const dayInjury = day === today ? damageOfDay : 0;
        return { photo, playerName, playerUid: player.uid, dayInjury, weekInjury: week };
      })
      .sort((a, b) => b.weekInjury - a.weekInjury),
  };
});

// Attacks on the bosses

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
  const openBoxesBefore = openBoxes(hunt, attackedBoss);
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
  const hasNewBoxes = openBoxes(hunt, attackedBoss) !== openBoxesBefore;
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

addHabit(SECONDS_BETWEEN_ATTACKS, (computerPlayer, { server, random }) => {
  const legion = legionOf({ server, player: computerPlayer });
  if (!legion || random() > CHANCE_TO_ATTACK || !canBeFought(huntOf(server, legion))) return;
  const shareTaken = LEAST_SHARE_TAKEN + (1 - LEAST_SHARE_TAKEN) * random();
  const damage = Math.round(shareTaken * attributesOf(computerPlayer)[POWER] * DAMAGE_PER_POWER);
  countAttack({ server, player: computerPlayer }, legion, shareTaken, damage);
});

// Rewards from the boxes of the bosses

/** Empties box `site` of a boss, or all open ones. */
on('ProtoFactionBoss_FactionBossDrawRewardReq', ({ instId, site, type }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  const hunt = huntOf(server, legion);
  const emptied = emptiedBoxesOf(server, player.uid);
  const boss = bosses()[instId];
  const fullBoxes = boxesToTake(hunt, emptied, instId);
  const claimedBoxes = type === ALL_OPEN_BOXES ? fullBoxes : fullBoxes.filter((box) => box === site);
  need(boss && claimedBoxes.length);
  const reward = mergeRewards(takeBoxes(emptied, instId, claimedBoxes));
  give(context, reward);
  context.push('ProtoFactionBoss_FactionBossGetMainInfoReq', bossInfo(context, legion));
  return { reward };
});
