import { allOrNothing } from '../../server/core/atOnce';
import type { GameServer } from '../../server/core/GameServer';
import { onPlayerOffline } from '../../server/core/handlers';
import { everyLegion, membershipOf } from '../../server/legion/legions';
import { bagOf } from '../../server/player/rewards';
import { attributesOf } from '../../server/player/attributes';
import { onlineToday } from '../../server/player/onlineTime';
import { callIdleGroups, groupsOf } from '../../server/troops/groups';
import { MINUTE } from '../../src/core/day';
import { Job } from '../../src/legion/rules';
import { AGAIN, type Lord } from './Lord';
import { pass } from './world';

const UNDO = new Error('only looked at');

function* numbersIn(value: unknown, path: string): Generator<[path: string, value: number]> {
  if (typeof value === 'number') yield [path, value];
  else if (typeof value === 'object' && value)
    for (const [key, inner] of Object.entries(value)) yield* numbersIn(inner, `${path}.${key}`);
}

type Whole = Record<string, unknown>;
const PERIODS = ['day', 'start', 'issue'];

/** What has gone or become less, except where a new day, run or season has begun. */
function* losses(before: unknown, now: unknown, path: string): Generator<string> {
  if (typeof before === 'object' && before) {
    const [last, next] = [before as Whole, (now ?? {}) as Whole];
    if (PERIODS.some((period) => Number(next[period]) > Number(last[period]))) return;
    for (const [key, value] of Object.entries(last)) yield* losses(value, next[key], `${path}.${key}`);
  } else if (now === undefined || Number(now) < Number(before)) yield `${path}: ${before} has become ${now}`;
}

/** These lapse or come back with time, whoever asks for them first. */
const BY_TIME = /^world legion \d+ (daily|territory|help)$/;

/** What the world and others have, as text by slice. */
function slicesBeside(server: GameServer, lord: Lord, lords: readonly Lord[]): Map<string, string> {
  const owners = lords.filter((one) => one !== lord).map((one) => [one.account, one.player(server).slices] as const);
  return new Map(
    [['world', server.world.slices] as const, ...owners].flatMap(([owner, slices]) =>
      Object.entries(slices).map(([name, slice]) => [`${owner} ${name}`, JSON.stringify(slice)] as const),
    ),
  );
}

/** Whoever comes takes nothing from others. */
export async function* comingFaults(server: GameServer, lord: Lord, lords: readonly Lord[]): AsyncGenerator<string> {
  const before = slicesBeside(server, lord, lords);
  await lord.come(server);
  const after = slicesBeside(server, lord, lords);
  for (const [name, text] of before) {
    // The server forgets whom it does not need.
    const textNow = after.get(name) ?? text;
    if (textNow === text || BY_TIME.test(name)) continue;
    const [loss] = losses(JSON.parse(text), JSON.parse(textNow), name);
    if (loss) yield `${loss} as ${lord.account} came`;
  }
}

const timesGone = new Map<number, number>();
onPlayerOffline(({ player }) => void timesGone.set(player.uid, (timesGone.get(player.uid) ?? 0) + 1));

/** Whoever comes again has left once before, unless he stays on his line, and his time online runs on. */
export async function* againFaults(server: GameServer, lord: Lord): AsyncGenerator<string> {
  const player = lord.player(server);
  const online = () => {
    const { before, since } = onlineToday({ player, now: server.now });
    return before + server.now - since;
  };
  for (const way of AGAIN) {
    pass(server, MINUTE);
    const goneBefore = timesGone.get(player.uid) ?? 0;
    const onlineBefore = online();
    await lord.comeAgain(server, way);
    const gone = (timesGone.get(player.uid) ?? 0) - goneBefore;
    if (gone !== (way === 'on the same line' ? 0 : 1)) yield `whoever comes again ${way} has left ${gone} times`;
    if (online() < onlineBefore)
      yield `whoever comes again ${way} has been online for ${online()} s, not ${onlineBefore}`;
  }
}

/** Groups that stand somewhere without anything to do. */
function forgotten(server: GameServer, lord: Lord): string[] {
  const player = lord.player(server);
  const states = () => Object.values(groupsOf(player).all).map(({ uid, state }) => `${uid} in state ${state}`);
  const before = states();
  let after = before;
  try {
    allOrNothing(() => {
      callIdleGroups({ server, player });
      after = states();
      throw UNDO;
    });
  } catch (error) {
    if (error !== UNDO) throw error;
  }
  return before.filter((state) => !after.includes(state));
}

/** What must hold at any time. */
export function* faultsOf(server: GameServer, lords: readonly Lord[]): Generator<string> {
  for (const { uid, members } of everyLegion(server)) {
    const leaders = Object.values(members).filter(({ job }) => job === Job.LEADER).length;
    if (leaders !== 1) yield `legion ${uid} has ${leaders} leaders`;
    for (const member of Object.keys(members)) {
      const own = membershipOf(server.playerByUid(Number(member))!).legion;
      if (own !== uid) yield `member ${member} of legion ${uid} believes to be in ${own}`;
    }
  }
  for (const [path, value] of numbersIn(server.world.slices, 'world'))
    if (!Number.isFinite(value)) yield `${path} is ${value}`;
  for (const lord of lords) {
    const player = lord.player(server);
    for (const [path, value] of numbersIn(player.slices, lord.account))
      if (!Number.isFinite(value)) yield `${path} is ${value}`;
    for (const [id, amount] of Object.entries({ ...bagOf(player), ...attributesOf(player) }))
      if (amount < 0) yield `${lord.account} has ${amount} of ${id}`;
    for (const group of forgotten(server, lord)) yield `${lord.account} has forgotten his group ${group}`;
  }
}
