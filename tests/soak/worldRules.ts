import { allOrNothing } from '../../server/core/atOnce';
import type { GameServer } from '../../server/core/GameServer';
import { onPlayerOffline } from '../../server/core/handlers';
import { everyLegion, membershipOf } from '../../server/legion/legions';
import { bagOf } from '../../server/player/rewards';
import { attributesOf } from '../../server/player/attributes';
import { onlineToday } from '../../server/player/onlineTime';
import { callIdleGroups, groupsOf } from '../../server/troops/groups';
import { MINUTE } from '../../src/core/day';
import { Job } from '../../src/legion/postRules';
import { LOGIN_WAYS, type RandomBot } from './RandomBot';
import { passTime } from './world';

const ROLL_BACK = new Error('only looked at');

function* numbersIn(value: unknown, path: string): Generator<[path: string, value: number]> {
  if (typeof value === 'number') yield [path, value];
  else if (typeof value === 'object' && value)
    for (const [key, inner] of Object.entries(value)) yield* numbersIn(inner, `${path}.${key}`);
}

type Fields = Record<string, unknown>;
const PERIODS = ['day', 'start', 'issue'];

/**
 * Finds values that have disappeared or become smaller. Records that began anew with a new day or a new run of an event
 * are skipped.
 */
function* losses(before: unknown, now: unknown, path: string): Generator<string> {
  if (typeof before === 'object' && before) {
    const [last, next] = [before as Fields, (now ?? {}) as Fields];
    if (PERIODS.some((period) => Number(next[period]) > Number(last[period]))) return;
    for (const [key, value] of Object.entries(last)) yield* losses(value, next[key], `${path}.${key}`);
  } else if (now === undefined || Number(now) < Number(before)) yield `${path}: ${before} has become ${now}`;
}

/**
 * Slices (named parts of the saved data) that expire or recover with time. The server updates them when a player reads
 * them.
 */
const CHANGES_WITH_TIME = /^world legion \d+ (daily|territory|help)$/;

/**
 * The data of the world and of the other players: each slice (a named part of the saved data) as JSON, by its owner and
 * name.
 */
function otherSlices(server: GameServer, bot: RandomBot, bots: readonly RandomBot[]): Map<string, string> {
  const owners = bots.filter((one) => one !== bot).map((one) => [one.account, one.player(server).slices] as const);
  return new Map(
    [['world', server.world.slices] as const, ...owners].flatMap(([owner, slices]) =>
      Object.entries(slices).map(([name, slice]) => [`${owner} ${name}`, JSON.stringify(slice)] as const),
    ),
  );
}

/** Finds what the world or other players lose when this player logs in. */
export async function* loginFaults(
  server: GameServer,
  bot: RandomBot,
  bots: readonly RandomBot[],
): AsyncGenerator<string> {
  const before = otherSlices(server, bot, bots);
  await bot.connect(server);
  const after = otherSlices(server, bot, bots);
  for (const [name, text] of before) {
    // A missing slice (part of the saved data) is not lost: the server has only unloaded it, because nobody needs it
    // now.
    const textNow = after.get(name) ?? text;
    if (textNow === text || CHANGES_WITH_TIME.test(name)) continue;
    const [loss] = losses(JSON.parse(text), JSON.parse(textNow), name);
    if (loss) yield `${loss} when ${bot.account} logged in`;
  }
}

const disconnections = new Map<number, number>();
onPlayerOffline(({ player }) => void disconnections.set(player.uid, (disconnections.get(player.uid) ?? 0) + 1));

/**
 * Checks every way in which a player who is online can log in again. He must go offline exactly once (on the same
 * connection not at all), and his time online must continue.
 */
export async function* secondLoginFaults(server: GameServer, bot: RandomBot): AsyncGenerator<string> {
  const player = bot.player(server);
  const online = () => {
    const { before, since } = onlineToday({ player, now: server.now });
    return before + server.now - since;
  };
  for (const way of LOGIN_WAYS) {
    passTime(server, MINUTE);
    const disconnectionsBefore = disconnections.get(player.uid) ?? 0;
    const onlineBefore = online();
    await bot.loginAgain(server, way);
    const newDisconnections = (disconnections.get(player.uid) ?? 0) - disconnectionsBefore;
    if (newDisconnections !== (way === 'on the same connection' ? 0 : 1))
      yield `a player who logs in again ${way} has gone offline ${newDisconnections} times`;
    if (online() < onlineBefore)
      yield `a player who logs in again ${way} has been online for ${online()} s, not ${onlineBefore}`;
  }
}

/** Troop groups that are away without a task. The server should have called them home. */
function idleGroups(server: GameServer, bot: RandomBot): string[] {
  const player = bot.player(server);
  const states = () => Object.values(groupsOf(player).all).map(({ uid, state }) => `${uid} in state ${state}`);
  const before = states();
  let after = before;
  try {
    allOrNothing(() => {
      callIdleGroups({ server, player });
      after = states();
      throw ROLL_BACK;
    });
  } catch (error) {
    if (error !== ROLL_BACK) throw error;
  }
  return before.filter((state) => !after.includes(state));
}

/** Checks the rules that must hold at any time. */
export function* ruleFaults(server: GameServer, bots: readonly RandomBot[]): Generator<string> {
  for (const { uid, members } of everyLegion(server)) {
    const leaders = Object.values(members).filter(({ job }) => job === Job.LEADER).length;
    if (leaders !== 1) yield `legion ${uid} has ${leaders} leaders`;
    for (const member of Object.keys(members)) {
      const legionOfMember = membershipOf(server.playerByUid(Number(member))!).legion;
      if (legionOfMember !== uid)
        yield `member ${member} of legion ${uid} has in his own data legion ${legionOfMember}`;
    }
  }
  for (const [path, value] of numbersIn(server.world.slices, 'world'))
    if (!Number.isFinite(value)) yield `${path} is ${value}`;
  for (const bot of bots) {
    const player = bot.player(server);
    for (const [path, value] of numbersIn(player.slices, bot.account))
      if (!Number.isFinite(value)) yield `${path} is ${value}`;
    for (const [id, amount] of Object.entries({ ...bagOf(player), ...attributesOf(player) }))
      if (amount < 0) yield `${bot.account} has ${amount} of ${id}`;
    for (const group of idleGroups(server, bot))
      yield `${bot.account} has an idle group that was not called home,  ${group}`;
  }
}
