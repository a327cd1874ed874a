/*
 * Plays through two weeks of the king's treasure: searching, moving and opening it, clearing the
 * chests, reading the log and meeting the last moment for opening. The steps build on one another,
 * since all share one server whose clock `server.now` is moved by hand.
 */
import { expect, it } from 'vitest';
import { DAY, WEEK } from '../../src/core/day';
import type { RequestName } from '../../src/proto/Proto';
import { KING } from '../../src/court/powerRules';
import { weekStart } from '../core/weekly';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import { courtOf } from './court';
import './kingsTreasure';
import '../field/treasureMap';
import { treasureOf } from '../field/treasure';
import { chestsOf } from '../field/treasureChests';
import { passSecond } from '../core/seconds';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';

/**
 * The uids must be consecutive, because `ask` finds a player at index `uid - ANNA`.
 */
const ANNA = 7;
const BORIS = 8;
/** A Tuesday at noon, in server seconds. */
const START = 1_800_000_000 - (1_800_000_000 % DAY) + 4 * DAY + 43_200;
/**
 * A refused request is answered with a number, an accepted one with an object.
 */
const refused = expect.any(Number);
const PREFIX = 'ProtoFactionKingTreasure_FactionKingTreasure';

it('lets the king prepare and open the treasure, and removes the chests that are left', () => {
  const players = [ANNA, BORIS].map(newPlayer);
  for (const one of players) Object.assign(attributesOf(one), { [LEVEL]: 40, [GOLD]: 1000 });
  const server = worldOf(() => players, { now: START, openedAt: START });
  const ask = (uid: number, what: string) =>
    answerOf(`${PREFIX}${what}Req` as RequestName, {}, new Context(server, players[uid - ANNA]));
  courtOf(server).posts[KING] = { uid: ANNA, at: 0 };

  expect(ask(BORIS, 'RefreshTreasureQuality'), 'not the king').toEqual(refused);
  // The first search is free.
  expect(ask(ANNA, 'RefreshTreasureQuality')).toEqual({ treasureId: 101, refreshTreasureNum: 1 });
  ask(ANNA, 'RefreshTreasureQuality');
  expect(attributesOf(players[0])[GOLD]).toBe(950);
  ask(ANNA, 'RefreshTreasureArea');
  const { place } = treasureOf(server);
  ask(ANNA, 'OpenFactionKingTreasure');
  expect(ask(ANNA, 'OpenFactionKingTreasure'), 'twice').toEqual(refused);
  expect(treasureOf(server).place).toBe(place);
  const chests = chestsOf(server);
  expect(chests.length).toBeGreaterThan(10);
  expect(chests.every(([, { from }]) => from === Math.floor(server.now) + 600)).toBe(true);

  server.now += 600 + 1800;
  // Moves on to the next full minute, because the handler that clears treasures skips all other
  // seconds. `START + 2400` is itself a full minute, so this adds 60 seconds.
  server.now += 60 - (server.now % 60);
  passSecond(server);
  expect(chestsOf(server)).toEqual([]);

  server.now += 7 * DAY;
  passSecond(server);
  expect(treasureOf(server).opened).toBe(0);
  // The treasure of last week now comes from the stored log, as `opened` is 0 in the new week.
  expect(ask(BORIS, 'GetFactionKingTreasureEventLog')).toMatchObject({
    treasureSeasonEventLog: [{ season: 1, treasureOpenTime: START * 1000 }],
  });

  // The treasure can be opened until forty minutes before the end of the week. It needs this time to be announced and
  // gathered.
  server.now = weekStart(server.now) + WEEK - 2399;
  expect([ask(ANNA, 'RefreshTreasureQuality'), ask(ANNA, 'OpenFactionKingTreasure')]).toEqual([refused, refused]);
  // Goes from 2399 to 2401 seconds before the end of the week, across the limit of 2400.
  server.now -= 2;
  expect(ask(ANNA, 'OpenFactionKingTreasure')).toEqual({});
});
