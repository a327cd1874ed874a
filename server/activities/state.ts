import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { onRollback } from '../core/atOnce';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import type { Purchase } from '../shop/payments';
import type { Player } from '../core/Player';
import type { Row } from '../core/tables';
import { worldLevel } from '../lords/worldLevel';
import { ofRun, type RunRecords } from './runRecords';
import { announcedAt, isRunning, NO_END, type Run, runOf, runningActivities } from './schedule';

export const OPEN = 0;
export const CLAIMABLE = 1;
export const TAKEN = 2;

const ANNOUNCED = 0;
const RUNNING = 1;
const OVER = 2;
const MOST_LINES = 50;

/** What a player has done in one run. */
export interface Deeds {
  start: number;
  /** How often he took or bought each row. */
  taken: Record<string, number>;
  counters: Record<string, number>;
  /** Ids drawn or claimed, the newest last. */
  records: number[];
  /** What he has chosen for a row. */
  chosen?: Record<string, string>;
}

/** What the client is told of a player's part in an activity. */
export interface Shown {
  rows?: Record<string, Partial<Messages['ProtoActivity.ActivityProcInfo']>>;
  counters?: Record<string, number>;
  /** For the places that the activity's texts leave open. */
  fillings?: string[];
  /** Values that are no numbers or too large for a counter. */
  texts?: Record<string, string>;
}

/** What a row has given; the client shows it. */
export interface Granted {
  row: number;
  reward: string;
}

/** Seconds that a game goes on behind the end of its activity. */
const GAME = 300;

/** The rules of one kind of activity. */
export interface Kind {
  /** Who is playing when it ends may finish, and claim what he wins. */
  isGame?: boolean;
  /** Whoever it is not for never hears of it. */
  isFor?(context: Context, run: Run): boolean;
  /** Rows that an earlier run has paid him, and this one does not pay again. */
  takenBefore?(player: Player, run: Run): Deeds['taken'];
  show(context: Context, run: Run, deeds: Deeds): Shown;
  /** Claims or buys a row: refuses, or answers what the player receives. */
  claim?(context: Context, run: Run, deeds: Deeds, awardId: number): Granted;
  /** What it has come to beyond the player himself, such as for his legion. */
  result?(context: Context, run: Run): Init<Messages['ProtoActivity.ActivityResultInfo']>;
  /** Products that are sold only here, so that nobody has to name the activity. */
  products?: number[];
  /** What money buys here: refuses, or answers what is bought. `wanted` is what the page named, such as a row. */
  sell?(context: Context, run: Run, deeds: Deeds, product: Row<'RECHARGE'>, wanted: string[]): Purchase;
  /** What the player had still to get when it ended, beside the rows that he could claim. */
  owed?(context: Context, run: Run, deeds: Deeds): string[];
}

const kinds = new Map<number, Kind>();

/** Sets the rules of the activities that a page or window shows. */
export function onActivity(panel: number, kind: Kind): void {
  kinds.set(panel, kind);
}

export function kindOf(run: Run): Kind | undefined {
  return kinds.get(run.define.panelid);
}

/** The run of a game that goes on, or has ended so lately that somebody may still play. */
export function gameOf({ server, now }: Pick<Context, 'server' | 'now'>, plan: Row<'ACTIVITY_PLAN'>): Run | null {
  const before = { server, now: now - GAME };
  const run = runOf(before, plan);
  return run && kindOf(run)?.isGame && isRunning(run, before.now) ? run : null;
}

/** Those of earlier runs are there until what they hold has been sent. */
export const allDeeds = (player: Player) => player.slice<RunRecords<Deeds>>('activities', () => ({}));

/** A new run begins with nothing done. */
export const deedsOf = (player: Player, run: Run): Deeds =>
  ofRun(allDeeds(player), run, () => ({
    start: run.start,
    taken: { ...kindOf(run)?.takenBefore?.(player, run) },
    counters: {},
    records: [],
  }));

// What all players see

interface Result {
  record: string[];
  stoleRecord: string[];
}

const none = (): Record<number, Result & { start: number }> => ({});
/** By plan. */
const LINES = 'activityLines';

/** Lines for all, and what the kind adds. */
export const resultFor = (context: Context, run: Run): Init<Messages['ProtoActivity.ActivityResultInfo']> => ({
  ...linesOf(context.server.world.look(LINES, none) as ReturnType<typeof none>, run),
  ...kindOf(run)?.result?.(context, run),
});

function linesOf(all: ReturnType<typeof none>, { plan, start }: Run): Result {
  const { start: known, ...lines } = all[plan.id] ?? {};
  return known === start ? lines : { record: [], stoleRecord: [] };
}

/** Final rankings by plan. */
export const rankLogs = ({ world }: GameServer) => world.slice('rankLogs', () => ({}) as Record<number, string>);

/** Writes a line that all players can read while the activity runs, and tells those who are there. */
export function writeLine({ server, now }: Context, run: Run, list: keyof Result, line: string): void {
  if (!isRunning(run, now)) return;
  const all = server.world.slice(LINES, none);
  const before = linesOf(all, run);
  const resultInfo = { ...before, [list]: [...before[list], line].slice(-MOST_LINES) };
  all[run.plan.id] = { start: run.start, ...resultInfo };
  server.pushToAll('ProtoActivity_ActivityGetResultInfoReq', { activityId: run.activityId, resultInfo });
}

// What the client is told

interface Told {
  status?: number;
  rows: Record<string, string>;
  counters: Record<string, number>;
  texts: string;
  records: number;
}

const UNTOLD: Told = { rows: {}, counters: {}, texts: '{}', records: 0 };
/** What each client knows since it asked for all activities. */
const told = new WeakMap<Player, Map<number, Told>>();

const statusOf = (run: Run, now: number) => (isRunning(run, now) ? RUNNING : ANNOUNCED);

function look(context: Context, run: Run): Required<Shown> {
  const { player } = context;
  const deeds = deedsOf(player, run);
  const { rows = {}, counters = {}, fillings = [], texts: values = {} } = kindOf(run)?.show(context, run, deeds) ?? {};
  // What has not begun can be looked at only.
  if (context.now < run.start)
    for (const [id, info] of Object.entries(rows)) if (info.status === CLAIMABLE) rows[id] = { ...info, status: OPEN };
  const texts = Object.fromEntries(Object.entries(rows).map(([id, info]) => [id, JSON.stringify(info)]));
  const known = told.get(player);
  const before = known?.get(run.activityId);
  if (before) onRollback(() => known!.set(run.activityId, before));
  known?.set(run.activityId, {
    status: before?.status,
    rows: texts,
    counters: { ...counters },
    texts: JSON.stringify(values),
    records: deeds.records.length,
  });
  return { rows, counters, fillings, texts: values };
}

/** All rows of an activity. What was drawn or claimed before is known: clients add to it. */
export function ownRows(context: Context, run: Run) {
  const { rows, counters, fillings, texts } = look(context, run);
  return { activityId: run.activityId, detailInfos: rows, otherInfo: counters, replaceStr: fillings, tempStr: texts };
}

function base(context: Context, run: Run): Init<Messages['ProtoActivity.ActivityBaseInfo']> {
  const { player, server, now } = context;
  const { activityId, ...selfInfo } = ownRows(context, run);
  const status = statusOf(run, now);
  Object.assign(told.get(player)?.get(activityId) ?? {}, { status });
  return {
    activityId,
    planid: run.plan.id,
    status,
    worldLv: worldLevel(server, run.start),
    startTime: Math.floor(run.start * 1000),
    endTime: run.end === NO_END ? NO_END : Math.floor(run.end * 1000),
    showTime: Math.floor(announcedAt(run) * 1000),
    resultInfo: resultFor(context, run),
    selfInfo: { ...selfInfo, selfRecord: deedsOf(player, run).records },
  };
}

export const isFor = (context: Context, run: Run): boolean => kindOf(run)?.isFor?.(context, run) ?? true;

/** Those that run or are announced, and are for this player. */
export const runsFor = (context: Context): Run[] => runningActivities(context).filter((run) => isFor(context, run));

export function allActivities(context: Context) {
  told.set(context.player, new Map());
  return runsFor(context).map((run) => base(context, run));
}

interface News {
  granted?: Granted[];
  /** The reply itself names what was drawn. */
  recordsInReply?: boolean;
  push?: 'push' | 'pushAfter';
}

/** Tells what has changed in an activity; what rows have granted shows on the player's screen. */
export function sendActivityChanges(
  context: Context,
  run: Run,
  { granted = [], recordsInReply = false, push = 'push' }: News = {},
): void {
  const before = told.get(context.player)?.get(run.activityId) ?? UNTOLD;
  const { rows, counters, texts } = look(context, run);
  const detailInfos = Object.fromEntries(
    Object.entries(rows).filter(([id, info]) => before.rows[id] !== JSON.stringify(info)),
  );
  const otherInfo = Object.fromEntries(
    Object.entries(counters).filter(([key, value]) => before.counters[key] !== value),
  );
  const delIds = Object.keys(before.rows)
    .filter((id) => !rows[id])
    .map(Number);
  const selfRecord = recordsInReply ? [] : deedsOf(context.player, run).records.slice(before.records);
  const isNews = [granted, detailInfos, otherInfo, delIds, selfRecord].some((one) => Object.keys(one).length);
  if (!isNews && JSON.stringify(texts) === before.texts) return;
  context[push]('ProtoActivity_ActivityUpdateItemReq', {
    activityId: run.activityId,
    awardIds: granted.map(({ row }) => row).join(','),
    detailInfos,
    otherInfo,
    delIds,
    selfRecord,
    // Clients forget the texts that they held.
    tempStr: {
      ...texts,
      ...(granted.length && { rewards: granted.map(({ row, reward }) => `${row}_${reward}`).join('|') }),
    },
  });
  // What was granted stood in place of what is chosen for other rows: the next news brings that back.
  const known = told.get(context.player)?.get(run.activityId);
  if (granted.length && texts.rewards && known) known.texts = '';
}

/** Tells which activities have begun or ended, and what the player's other deeds have brought forward. True when one has ended. */
export function tellNews(context: Context): boolean {
  const known = told.get(context.player);
  if (!known) return false;
  const held = runsFor(context);
  const ended = [...known.keys()].filter((id) => !held.some((run) => run.activityId === id));
  for (const activityId of ended) {
    known.delete(activityId);
    context.pushAfter('ProtoActivity_ActivityUpdateBaseReq', { activity: { activityId, status: OVER } });
  }
  for (const run of held) {
    if (known.get(run.activityId)?.status !== statusOf(run, context.now))
      context.pushAfter('ProtoActivity_ActivityUpdateBaseReq', { activity: base(context, run) });
    else sendActivityChanges(context, run, { push: 'pushAfter' });
  }
  return ended.length > 0;
}

/** Puts values where a text has {s1}, {s2} … */
export function fillText(text: string, ...values: (string | number)[]): string {
  return text.replace(/\{s(\d)\}/g, (_mark, place) => String(values[Number(place) - 1] ?? ''));
}
