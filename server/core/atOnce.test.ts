/*
 * Checks that a change made with `allOrNothing` either takes effect completely or is undone. The
 * first tests change small slices by hand and compare values, object identity, `possibleChanges`
 * and the effects of `afterSuccess`. The last one sends generated requests to a whole server: each
 * is answered and then refused, and the state is compared with the one before. Requests that were
 * granted are then repeated without the refusal, so later ones meet a changed state.
 */
import { isDeepStrictEqual } from 'node:util';
import { expect, it } from 'vitest';
import { HOUR } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { fieldsOf } from '../../src/proto/codec';
import { Proto, type RequestName, requestType } from '../../src/proto/Proto';
import { foundLegion } from '../legion/membership';
import { heroesOf } from '../heroes/heroes';
import { runHabits } from '../lords/lords';
import { startServer } from '../main';
import { attributesOf, GOLD, LEVEL, POWER, VIP_LEVEL } from '../player/attributes';
import { bagOf } from '../player/rewards';
import { allOrNothing, snapshotAll, afterSuccess } from './atOnce';
import { Context } from './Context';
import { answerRequest } from './handlers';
import type { Player } from './Player';
import { refuse } from './Refusal';
import { Slices } from './Slices';
import { WorldSlices } from './WorldSlices';
import { table } from './tables';
import { logInAs } from '../testing/logInAs';

/**
 * The second round meets what the granted requests of the first have left, at a later time of the
 * server's clock.
 */
const ROUNDS = 2;

it.each([
  ['a player', Slices],
  ['the world', WorldSlices],
])('restores slices of %s in place, also when an inner change has failed', (_whose, Kind) => {
  const player = new Kind();
  const own = player.slice('camp', () => ({ food: 5, tents: [{ men: 4 }], guests: {} as Record<string, number> }));
  const [tent] = own.tents;
  const effects: string[] = [];
  const attempt = (refused: boolean) => () => {
    const camp = player.slice('camp', () => own);
    camp.food--;
    // The list now holds copies, so `tent` is no longer part of the camp when the next line
    // changes it. A rollback must restore the original object as well as the list.
    camp.tents = camp.tents.map((one) => ({ ...one }));
    tent.men = 0;
    camp.guests.anna = 1;
    afterSuccess(() => effects.push('feast'));
    if (refused) refuse();
  };
  expect(() =>
    allOrNothing(() => {
      player.possibleChanges.clear();
      player.slice('camp', () => own).food--;
      // This inner change succeeds, but the refusal after it must undo it too: `food` goes from 5
      // to 4 to 3 and back to 5, and `feast` is never added.
      allOrNothing(attempt(false));
      refuse();
    }),
  ).toThrow('refused');
  expect([own.food, own.tents[0] === tent, tent.men, own.guests, effects]).toEqual([5, true, 4, {}, []]);
  // The change is rolled back, but its new state may already have been saved: the slice (part of the player's saved
  // data) must be saved again.
  expect([...player.possibleChanges]).toEqual(['camp']);
  allOrNothing(() => {
    attempt(false)();
    // The refusal is caught inside the outer change, which therefore succeeds. Only the inner step
    // is undone: `food` goes from 4 to 3 and back to 4, and one `feast` remains.
    expect(() => allOrNothing(attempt(true))).toThrow('refused');
  });
  expect([own.food, own.guests, effects]).toEqual([4, { anna: 1 }, ['feast']]);
});

it('tracks changes in all parts of a world slice, and throws for slices that were requested for reading', () => {
  const world = new WorldSlices();
  const none = () => ({ all: [1, 2, 3].map((uid) => ({ uid, men: 10 })) });
  const camp = () => world.slice('camp', none);
  const [first, second, third] = camp().all;
  const guests = () => world.slice('guests', () => ({ named: {} as Record<string, typeof first> }));
  // Requests the slice once before `before` is taken, so that the state compared after the
  // rollback already contains it.
  guests();
  const isTouched = () => [...world.possibleChanges.keys()].sort().join();
  const state = () => JSON.stringify(world.slices);
  const before = state();
  // Sorting gives the uids 3, 2, 1. Without `second`, the list is 3, 1, and the first of these
  // goes from 10 men to 9.
  const change = (isRefused: boolean) => () => {
    const { all } = camp();
    all.sort((a, b) => b.uid - a.uid);
    const others = all.filter((one) => one !== second);
    camp().all = others;
    others[0].men--;
    guests().named.anna = second;
    // Written through a reference from before the move. The change must show in `guests`, where
    // the object is now.
    second.men = 0;
    // `indexOf` and `includes` compare identity, so objects read from the slice must be the same
    // ones as those taken from it at the start.
    expect([camp().all.indexOf(third), camp().all.includes(second), guests().named.anna.men]).toEqual([0, false, 0]);
    if (isRefused) refuse();
  };
  world.possibleChanges.clear();
  expect(() => allOrNothing(change(true))).toThrow('refused');
  expect(state()).toBe(before);
  world.possibleChanges.clear();
  // Reading alone must not mark the slice for saving.
  allOrNothing(() => void camp().all.map(({ men }) => men));
  expect(isTouched()).toBe('');
  allOrNothing(change(false));
  expect(isTouched()).toBe('camp,guests');
  expect(world.slices).toEqual({
    camp: {
      all: [
        { uid: 3, men: 9 },
        { uid: 1, men: 10 },
      ],
    },
    guests: { named: { anna: { uid: 2, men: 0 } } },
  });
  world.possibleChanges.clear();
  // Outside of a change there is no later comparison with a snapshot, so the slice must be marked
  // at once. The reference is still valid after a rollback and a sort.
  first.men = 4;
  expect([isTouched(), camp().all[1].men]).toEqual(['camp', 4]);
  const seen = world.look('camp', none).all[0] as typeof first;
  expect(() => seen.men++).toThrow('"camp"');
});

it('notices values that fill a hole in a list or replace an undefined field', () => {
  const player = new Slices();
  // `taken` has the length 3 but only an entry at index 2; the indexes 0 and 1 are holes.
  const none = () => ({
    taken: Object.assign([] as string[], { 2: '1' }),
    by: { anna: undefined as number | undefined },
  });
  // Neither change alters a size: the list keeps its length of 3, and the object still has one
  // key. `anna` also reads as undefined before and after, so a comparison of sizes and old keys
  // would miss both.
  const changes: ((own: ReturnType<typeof none>) => void)[] = [
    ({ taken }) => (taken[0] = '1'),
    ({ by }) => (delete (by as Partial<typeof by>).anna, Object.assign(by, { otto: 1 })),
  ];
  player.slice('chests', none);
  for (const change of changes) {
    player.possibleChanges.clear();
    allOrNothing(() => change(player.slice('chests', none)));
    expect([...player.possibleChanges]).toEqual(['chests']);
  }
});

it('does not roll back a change when a function fails that runs after its success', () => {
  const own = { food: 5 };
  const effects: number[] = [];
  const feast = () => {
    // Without this snapshot a rollback could not restore `food`, and the test would pass even if
    // one took place.
    snapshotAll(own);
    own.food--;
    afterSuccess(() => effects.push(own.food));
    afterSuccess(() => refuse());
  };
  // The functions run in order after the change is final. The first sees 4 and the second throws,
  // which reaches the caller but leaves `food` at 4.
  expect(() => allOrNothing(feast)).toThrow('refused');
  expect([own.food, effects]).toEqual([4, [4]]);
});

it('restores player and world when a request is refused, however late', async () => {
  const server = await startServer({ lords: 20 });
  runHabits(server);
  const random = seeded(7);
  const any = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)];
  const login = (passport: string) => logInAs(server, passport);
  const newcomer = login('nina');
  const leader = login('lara');
  const other = login('otto');
  // The leader can afford much that the newcomer cannot, so requests get past different checks.
  Object.assign(attributesOf(leader), { [LEVEL]: 60, [VIP_LEVEL]: 12, [GOLD]: 1e8 });
  for (const id of table('ITEM').keys()) if (!(id in attributesOf(leader))) bagOf(leader)[id] = 1e6;
  const { uid: legion } = foundLegion(server, leader, { name: 'Wolves', tag: 'WLV', flag: '1100:1:#ffffff' });

  // Mixes small numbers with ids that exist, so that some requests find their target. It is
  // computed for each use, because requests may change the heroes.
  const numbers = (player: Player) => [
    ...[0, 1, 1, 2, 3, 5, 10, 100, other.uid, legion],
    ...Object.values(heroesOf(player)).flatMap(({ uid, id }) => [uid, id]),
  ];
  // Fills each field of a message by its kind: nested messages by recursion, texts as single ids,
  // pairs or lists, bytes as three zeros, and the rest as numbers. A field that is neither single
  // nor a list becomes a map with one entry. The recursion has no limit, so a message type must
  // not contain itself.
  const bodyOf = (player: Player, message: string): object =>
    Object.fromEntries(
      fieldsOf(message).map(({ name, shape, kind, type }) => {
        const number = any(numbers(player));
        const texts = [`${number}`, `${number}:1`, `${number},2`, '', Object.keys(heroesOf(player)).join()];
        const value =
          kind === 'm' ? bodyOf(player, type) : kind === 's' ? any(texts) : kind === 'y' ? new Uint8Array(3) : number;
        return [name, shape === 'one' ? value : shape === 'list' ? [value] : { [any(numbers(player))]: value }];
      }),
    );
  const owners = { newcomer, leader, other, world: server.world };
  const state = () =>
    Object.entries(owners).flatMap(([owner, { slices }]) =>
      Object.entries(slices).map(([name, slice]): [string, string] => [`${owner} ${name}`, JSON.stringify(slice)]),
    );

  /**
   * Compares two JSON texts regardless of the order of entries: an entry that was removed and restored is at the end of
   * its object.
   */
  const isSame = (before: string, after = 'null') =>
    before === after || isDeepStrictEqual(JSON.parse(before), JSON.parse(after));

  const changed: string[] = [];
  const granted = new Set<string>();
  for (let round = 0; round < ROUNDS; round++) {
    for (const player of [newcomer, leader])
      for (const name of Object.keys(Proto.API) as RequestName[]) {
        const request = bodyOf(player, requestType(name));
        const before = state();
        const context = new Context(server, player);
        let isGranted = false;
        // Both calls use the same body and context. `isGranted` is set only after the handler has
        // returned, which tells a refusal by the handler from the one added here.
        const ask = (isRefused: boolean) => {
          try {
            allOrNothing(() => {
              answerRequest(name, request, context);
              isGranted = true;
              // Reading a ranking writes changed slices to the database, and a refusal must undo that too.
              server.standings.top(POWER, 1);
              if (isRefused) refuse();
            });
          } catch {
            // Expected. Whether refused or failed, the request must leave no changes: the state is compared below.
          }
        };
        ask(true);
        const after = new Map(state());
        // A slice that has disappeared is compared as `null` and so counts as changed.
        for (const [slice, text] of before) if (!isSame(text, after.get(slice))) changed.push(`${name}: ${slice}`);
        if (context.pushes.length) changed.push(`${name}: pushes`);
        if (!isGranted) continue;
        granted.add(name);
        ask(false);
      }
    server.clockOffset += 9 * HOUR;
  }
  expect(changed).toEqual([]);
  // If nearly all requests failed early, nothing would be left to roll back and the comparison
  // would prove little. A name counts once, whoever was granted it.
  expect(granted.size).toBeGreaterThan(300);
  await server.close();
});
