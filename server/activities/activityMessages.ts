import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import type { DeepReadonly } from '../core/Slices';
import { isRunning, type Run } from './schedule';
import { kindOf } from './state';

// Messages of an activity that all players can read, such as the names of those who have won its prizes, and the final
// rankings of contests.

const MAX_MESSAGES = 50;

interface Result {
  record: readonly string[];
  stoleRecord: readonly string[];
}

const noMessages = (): Record<number, Result & { start: number }> => ({});
/** Name under which the world saves the messages for all players, by activity plan. */
const MESSAGES = 'activityLines';

/** The activity's messages for all players, and the results that `Kind.result` adds. */
export const resultFor = (context: Context, run: Run): Init<Messages['ProtoActivity.ActivityResultInfo']> => ({
  ...messagesOf(context.server.world.look(MESSAGES, noMessages), run),
  ...kindOf(run)?.result?.(context, run),
});

/** Messages of a run. Those of the plan's last run stay saved until the next message replaces them. */
function messagesOf(messagesByPlan: DeepReadonly<ReturnType<typeof noMessages>>, { plan, start }: Run): Result {
  const { start: savedStart, ...messages } = messagesByPlan[plan.id] ?? {};
  return savedStart === start ? messages : { record: [], stoleRecord: [] };
}

/** Final rankings of contests, by plan. */
export const rankLogs = ({ world }: GameServer) => world.slice('rankLogs', () => ({}) as Record<number, string>);

/** Adds a message that all players can read while the activity runs, and sends it to those who are online. */
export function addMessage({ server, now }: Context, run: Run, list: keyof Result, message: string): void {
  if (!isRunning(run, now)) return;
  const messagesByPlan = server.world.slice(MESSAGES, noMessages);
  const messages = messagesOf(messagesByPlan, run);
  const resultInfo = { ...messages, [list]: [...messages[list], message].slice(-MAX_MESSAGES) };
  messagesByPlan[run.plan.id] = { start: run.start, ...resultInfo };
  server.pushToAll('ProtoActivity_ActivityGetResultInfoReq', { activityId: run.activityId, resultInfo });
}
