import { atOnce } from '../../server/core/atOnce';
import type { GameServer } from '../../server/core/GameServer';
import { everyLegion, membership } from '../../server/legion/legions';
import { bag } from '../../server/player/rewards';
import { attributes } from '../../server/player/attributes';
import { callIdle, groupsOf } from '../../server/troops/groups';
import { Job } from '../../src/legion/rules';
import type { Lord } from './Lord';

const UNDO = new Error('only looked at');

function* numbersIn(value: unknown, path: string): Generator<[path: string, value: number]> {
  if (typeof value === 'number') yield [path, value];
  else if (typeof value === 'object' && value)
    for (const [key, inner] of Object.entries(value)) yield* numbersIn(inner, `${path}.${key}`);
}

/** Groups that stand somewhere without anything to do. */
function forgotten(server: GameServer, lord: Lord): string[] {
  const player = lord.player(server);
  const states = () => Object.values(groupsOf(player).all).map(({ uid, state }) => `${uid} in state ${state}`);
  const before = states();
  let after = before;
  try {
    atOnce(() => {
      callIdle({ server, player });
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
      const own = membership(server.playerByUid(Number(member))!).legion;
      if (own !== uid) yield `member ${member} of legion ${uid} believes to be in ${own}`;
    }
  }
  for (const [path, value] of numbersIn(server.world.slices, 'world'))
    if (!Number.isFinite(value)) yield `${path} is ${value}`;
  for (const lord of lords) {
    const player = lord.player(server);
    for (const [path, value] of numbersIn(player.slices, lord.account))
      if (!Number.isFinite(value)) yield `${path} is ${value}`;
    for (const [id, amount] of Object.entries({ ...bag(player), ...attributes(player) }))
      if (amount < 0) yield `${lord.account} has ${amount} of ${id}`;
    for (const group of forgotten(server, lord)) yield `${lord.account} has forgotten his group ${group}`;
  }
}
