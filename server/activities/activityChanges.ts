import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { onRollback } from '../core/atOnce';
import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { CLAIMABLE, OPEN } from '../tasks/rewardStatus';
import { worldLevel } from '../lords/worldLevel';
import { announcedAt, isRunning, type Run, runningActivities } from './schedule';
import { NO_END } from './planTimes';
import { type Shown, kindOf, runProgressOf, type Granted } from './state';
import { resultFor } from './activityMessages';

// What clients receive about activities. A client first requests all of them (`allActivities`). From then on, each
// reply is followed by what has changed (`sendAllChanges`), which is found by comparison with what the client has
// received.

/** Status of an activity for clients. */
enum Status {
  ANNOUNCED,
  RUNNING,
  OVER,
}

/** What a client has received of an activity. Rows and texts are kept as JSON, so that they can be compared. */
interface SentState {
  /**
   * Whether the activity was announced or running when all of it was last sent. Undefined if only the player's state
   * was sent so far.
   */
  status?: number;
  jsonRows: Record<string, string>;
  counters: Record<string, number>;
  jsonTexts: string;
  recordCount: number;
}

/**
 * What each client has received, by activity id. A player has an entry once his client has requested all activities.
 */
const sentStates = new WeakMap<Player, Map<number, SentState>>();

// All activities

/** All activities for a client that has just started. From now on it receives only changes. */
export function allActivities(context: Context) {
  sentStates.set(context.player, new Map());
  return runsFor(context).map((run) => wholeActivity(context, run));
}

/**
 * An activity that is new to the client: its times and results, and the player's own state. Also sent when the activity
 * begins.
 */
function wholeActivity(context: Context, run: Run): Init<Messages['ProtoActivity.ActivityBaseInfo']> {
  const { player, server, now } = context;
  const state = shownState(context, run);
  const status = statusOf(run, now);
  // `sendAllChanges` compares this status with the new one, to notice when the activity begins.
  rememberAsSent(context, run, state, { status });

  const toMilliseconds = (seconds: number) => Math.floor(seconds * 1000);
  return {
    activityId: run.activityId,
    planid: run.plan.id,
    status,
    worldLv: worldLevel(server, run.start),
    startTime: toMilliseconds(run.start),
    endTime: run.end === NO_END ? NO_END : toMilliseconds(run.end),
    showTime: toMilliseconds(announcedAt(run)),
    resultInfo: resultFor(context, run),
    selfInfo: { ...stateFields(state), selfRecord: runProgressOf(player, run).records },
  };
}

// Changes

/**
 * Sends which activities have begun or ended, and the player's new progress in running ones. Returns true if an
 * activity has ended.
 */
export function sendAllChanges(context: Context): boolean {
  const sentToPlayer = sentStates.get(context.player);
  // The client has not requested its activities yet.
  if (!sentToPlayer) return false;
  const runs = runsFor(context);
  const endedIds = [...sentToPlayer.keys()].filter((id) => !runs.some((run) => run.activityId === id));
  for (const activityId of endedIds) {
    sentToPlayer.delete(activityId);
    context.pushAfter('ProtoActivity_ActivityUpdateBaseReq', { activity: { activityId, status: Status.OVER } });
  }
  for (const run of runs) {
    const hasNewStatus = sentToPlayer.get(run.activityId)?.status !== statusOf(run, context.now);
    if (hasNewStatus)
      context.pushAfter('ProtoActivity_ActivityUpdateBaseReq', { activity: wholeActivity(context, run) });
    else sendActivityChanges(context, run, { isAfterReply: true });
  }
  return endedIds.length > 0;
}

interface ChangeOptions {
  /** Rewards that the player has just received. The client shows them. */
  granted?: Granted[];
  /** The reply contains the new ids of `records`, so the message does not repeat them. */
  recordsInReply?: boolean;
  /** Whether the client receives the message after the reply to its present request, and not before. */
  isAfterReply?: boolean;
}

const NOTHING_SENT: SentState = { jsonRows: {}, counters: {}, jsonTexts: '{}', recordCount: 0 };
/** No texts are equal to an empty `jsonTexts`, so the next message contains them again. */
const SEND_TEXTS_AGAIN = { jsonTexts: '' };

/** Sends what has changed in an activity since the last message, and the rewards that the player has just received. */
export function sendActivityChanges(
  context: Context,
  run: Run,
  { granted = [], recordsInReply = false, isAfterReply = false }: ChangeOptions = {},
): void {
  const { player } = context;
  const { activityId } = run;
  const state = shownState(context, run);
  const { rows, counters, texts } = state;
  const sent = sentStates.get(player)?.get(activityId) ?? NOTHING_SENT;
  // The reply to the player's request may already have the new records.
  const records = recordsInReply ? [] : runProgressOf(player, run).records;

  const changedRows = Object.entries(rows).filter(([id, info]) => JSON.stringify(info) !== sent.jsonRows[id]);
  const changedCounters = Object.entries(counters).filter(([key, value]) => value !== sent.counters[key]);
  const removedRows = Object.keys(sent.jsonRows).filter((id) => !rows[id]);
  const newRecords = records.slice(sent.recordCount);
  const hasChanged = [changedRows, changedCounters, removedRows, newRecords].some((changes) => changes.length > 0);
  const hasNewTexts = JSON.stringify(texts) !== sent.jsonTexts;

  // Usually the text `rewards` contains what the player has chosen from packs. In a message about granted rewards it
  // contains these instead, as "row_reward|row_reward".
  const hasReward = granted.length > 0;
  const grantedText = granted.map(({ row, reward }) => `${row}_${reward}`).join('|');
  const replacesChoices = hasReward && !!texts.rewards;
  rememberAsSent(context, run, state, replacesChoices ? SEND_TEXTS_AGAIN : {});
  if (!hasReward && !hasChanged && !hasNewTexts) return;

  context[isAfterReply ? 'pushAfter' : 'push']('ProtoActivity_ActivityUpdateItemReq', {
    activityId,
    awardIds: granted.map(({ row }) => row).join(','),
    detailInfos: Object.fromEntries(changedRows),
    otherInfo: Object.fromEntries(changedCounters),
    delIds: removedRows.map(Number),
    selfRecord: newRecords,
    // Clients replace all their texts, so send them all.
    tempStr: hasReward ? { ...texts, rewards: grantedText } : texts,
  });
}

// The state of one activity

/**
 * The player's state in an activity as a message. The caller must send it: from now on it counts as received. `records`
 * are not included, because clients add new ones to those that they have.
 */
export function ownStateMessage(context: Context, run: Run) {
  const state = shownState(context, run);
  rememberAsSent(context, run, state);
  return { activityId: run.activityId, ...stateFields(state) };
}

const stateFields = ({ rows, counters, fillings, texts }: Required<Shown>) => ({
  detailInfos: rows,
  otherInfo: counters,
  replaceStr: fillings,
  tempStr: texts,
});

/** The player's state in an activity, as his client shows it: the rules of the activity define it (`Kind.show`). */
function shownState(context: Context, run: Run): Required<Shown> {
  const { player, now } = context;
  const shown = kindOf(run)?.show(context, run, runProgressOf(player, run)) ?? {};
  const { rows = {}, counters = {}, fillings = [], texts = {} } = shown;
  // Players can see an activity that has not begun, but not claim anything.
  const hasBegun = now >= run.start;
  if (!hasBegun)
    for (const [id, info] of Object.entries(rows)) if (info.status === CLAIMABLE) rows[id] = { ...info, status: OPEN };
  return { rows, counters, fillings, texts };
}

/**
 * Remembers what the client knows once the caller has sent this state. `replaced` has the values that differ from the
 * state. A client that has not requested its activities yet will receive all of them, so nothing is remembered for it.
 */
function rememberAsSent(
  { player }: Context,
  run: Run,
  { rows, counters, texts }: Required<Shown>,
  replaced: Partial<SentState> = {},
): void {
  const sentToPlayer = sentStates.get(player);
  if (!sentToPlayer) return;
  const { activityId } = run;
  const previousState = sentToPlayer.get(activityId);
  // A refused request sends no messages, so the client keeps its previous state.
  if (previousState) onRollback(() => sentToPlayer.set(activityId, previousState));
  const jsonRows = Object.entries(rows).map(([id, info]) => [id, JSON.stringify(info)]);
  sentToPlayer.set(activityId, {
    status: previousState?.status,
    jsonRows: Object.fromEntries(jsonRows),
    counters: { ...counters },
    jsonTexts: JSON.stringify(texts),
    recordCount: runProgressOf(player, run).records.length,
    ...replaced,
  });
}

const statusOf = (run: Run, now: number) => (isRunning(run, now) ? Status.RUNNING : Status.ANNOUNCED);

// Activities for a player

/** The activities that are running or announced for this player. */
export const runsFor = (context: Context): Run[] => runningActivities(context).filter((run) => isFor(context, run));

export const isFor = (context: Context, run: Run): boolean => kindOf(run)?.isFor?.(context, run) ?? true;
