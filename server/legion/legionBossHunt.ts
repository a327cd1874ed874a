import { BattleType } from '../../src/core/BattleType';
import { WEEK } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { highestBox, BOXES } from '../../src/legion/boss/bossRules';
import { ofWeek } from '../core/weekly';
import { sellOnlyIf } from '../modes/attempts';
import { payBack } from '../modes/attemptSales';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { type Legion, legionByUid, needLegion } from './legions';
import { onMembers } from './membership';
import {
  owedToLeavers,
  payLegions,
  playersOf,
  RANK_PRIZES,
  sendShare,
  takenInOldRecord,
  UNCLAIMED_MAIL,
} from './legionShares';
import { need } from '../core/Refusal';
import { mergeRewards } from '../player/rewards';
import { existingRow, numberSetting, type Row, table } from '../core/tables';
import { translate } from '../core/translation';

// What a legion has done to the bosses of this week, and the reward boxes that have opened with it. The legion fights
// the bosses one after the other, and each has a number of victories that beat him (`life`).
//
// A legion can beat only some bosses a day, so a hunt (`Hunt`) has counters for the week and for the day.
// `legionBossAttacks` lets members attack.

export const BOSS_BATTLE = BattleType.COMBAT_TYPE_LEGION_BOSS;

/** What a legion has done to the bosses of this week. */
export interface Hunt {
  /** Index of the boss that the legion fights now, from 0. */
  boss: number;
  /** Number of victories that beat the present boss, and the number so far. */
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

type HuntByLegion = Record<string, Hunt>;

export const huntsOfWeek = ofWeek('bossHunts', (): HuntByLegion => ({}), payLastWeek);

/** What the legion has done to the bosses of this week. Each day the counters of the day begin at 0. */
export function huntOf(server: GameServer, legion: Legion): Hunt {
  const today = gameDay(server.now);
  const hunt = (huntsOfWeek(server)[legion.uid] ??= {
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

/** With this many members a boss has at least twice the life. */
const MEMBERS_FOR_DOUBLE_LIFE = 18;
const DAYS_OF_HUNT = 7;

/**
 * Number of victories that beat a boss. All bosses together must last for the week. Otherwise the first members would
 * beat them all, and the others could not fight.
 */
export function victoriesToBeat(server: GameServer, legion: Legion, boss: number, hunt: Partial<Hunt> = {}): number {
  const memberCount = Object.keys(legion.members).length;
  const leastVictories = (bosses()[boss]?.fights ?? 1) * (1 + memberCount / MEMBERS_FOR_DOUBLE_LIFE);

  // On the first day there is only an estimate: that all active members win their free attacks.
  const isActive = (uid: number) => legion.members[uid].seen > server.now - WEEK;
  const estimate = () => playersOf(legion).filter(isActive).length * existingRow('PURCHASE', BOSS_BATTLE).freetime;
  // Afterwards the best day counts, not the last one: after a quiet day many members may come again.
  const { today = 0, bestDay = 0 } = hunt;
  const victoriesPerDay = bestDay ? Math.max(bestDay, today) : estimate();
  return Math.max(leastVictories, (victoriesPerDay * DAYS_OF_HUNT) / bosses().length);
}

// Bosses

export const bosses = (): Row<'FACTION_BOSS'>[] => [...table('FACTION_BOSS').values()].filter(({ show }) => show === 1);

export const lostShareOfLife = ({ hurt, life }: Hunt) => Math.min(1, hurt / life);

export const isBeaten = (hunt: Hunt) => lostShareOfLife(hunt) === 1;

export const canBeFought = (hunt: Hunt) => !isBeaten(hunt) && hunt.killed < numberSetting(Setting.BOSSES_A_DAY);

// Sells attempts only while the legion can fight a boss. Unused ones are refunded (`payBack`).
sellOnlyIf(BOSS_BATTLE, (context) => need(canBeFought(huntOf(context.server, needLegion(context))), Text.BOSS_AWAY));

// Reward boxes: those of a boss open one after the other while he loses health. Each member empties them for himself

/** Numbers of the reward boxes that a player has emptied, by number of the boss. */
type EmptiedBoxes = Record<string, number[]>;

/**
 * Emptied boxes by player uid. Must be declared after `huntsOfWeek`: a new week resets both in this order, and
 * `payLastWeek` still reads the old boxes.
 */
const emptiedBoxesOfWeek = ofWeek('bossBoxes', (): Record<string, EmptiedBoxes> => ({}));

export const emptiedBoxesOf = (server: GameServer, uid: number): EmptiedBoxes =>
  (emptiedBoxesOfWeek(server)[uid] ??= takenInOldRecord(server, uid, 'bossBoxes', 'drawn') ?? {});

/** How many reward boxes of a boss are open. */
export function openBoxCount(hunt: Hunt, boss: number): number {
  const isBeatenBoss = boss < hunt.boss;
  if (isBeatenBoss) return BOXES.length;
  const isLaterBoss = boss > hunt.boss;
  if (isLaterBoss) return 0;
  return highestBox(100 * lostShareOfLife(hunt));
}

/** Numbers of a boss's boxes that are open and that the player has not emptied. */
export const boxesToEmpty = (hunt: Hunt, emptied: EmptiedBoxes, boss: number) =>
  BOXES.filter((box) => box <= openBoxCount(hunt, boss) && !emptied[boss]?.includes(box));

/** Notes boxes of a boss as emptied and returns their rewards. */
export function emptyBoxes(emptied: EmptiedBoxes, boss: number, boxes: readonly number[]): string[] {
  if (boxes.length) emptied[boss] = [...(emptied[boss] ?? []), ...boxes];
  return boxes.map((box) => bosses()[boss][`reward${box as 1}`]);
}

const emptyAllBoxes = (hunt: Hunt, emptied: EmptiedBoxes): string[] =>
  bosses().flatMap((_boss, i) => emptyBoxes(emptied, i, boxesToEmpty(hunt, emptied, i)));

const CHESTS_TITLE = translate("Chests of the legion's boss");

owedToLeavers(({ server, player }, legion) => ({
  [CHESTS_TITLE]: emptyAllBoxes(huntOf(server, legion), emptiedBoxesOf(server, player.uid)),
}));

// Refunds attempts when a player leaves his legion, because he can no longer use them.
onMembers({ left: (server, _legion, { uid }) => payBack({ server }, BOSS_BATTLE, (buyer) => buyer === uid) });

// The end of a week

/** Mails the players what was in the boxes that they have not emptied, and the prizes of the best legions. */
function payLastWeek(server: GameServer, last: HuntByLegion): void {
  for (const [legionUid, hunt] of Object.entries(last)) {
    const legion = legionByUid(server, Number(legionUid));
    if (!legion) continue;
    for (const uid of playersOf(legion)) {
      const rewards = mergeRewards(emptyAllBoxes(hunt, emptiedBoxesOf(server, uid)));
      sendShare(server, uid, UNCLAIMED_MAIL, CHESTS_TITLE, rewards);
    }
  }
  payLegions(server, rankedLegions(server, last), RANK_PRIZES.boss, translate('Legions by their boss'));
}

/** Uids of the legions that have hurt a boss, the best first. */
export const rankedLegions = (server: GameServer, all: HuntByLegion): number[] =>
  Object.keys(all)
    .filter((uid) => all[uid].boss + all[uid].hurt > 0 && legionByUid(server, Number(uid)))
    .sort(byProgress(all))
    .map(Number);

/** Sorts legions by their progress against the bosses. Of legions with equal progress, the first to reach it leads. */
const byProgress = (all: HuntByLegion) => (a: string, b: string) =>
  all[b].boss - all[a].boss ||
  lostShareOfLife(all[b]) - lostShareOfLife(all[a]) ||
  (all[a].struck ?? 0) - (all[b].struck ?? 0);
