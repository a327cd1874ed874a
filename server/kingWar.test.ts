import { expect, it } from 'vitest';
import { cellOfText } from '../src/fieldmap/grid';
import type { RequestName } from '../src/proto/Proto';
import { Context } from './Context';
import './features/kingWar';
import { KING_WAR } from './field/land';
import { type March, Status } from './field/March';
import { marchByKey } from './field/marches';
import { nextStart, phases, totalOf } from './field/war';
import { warOf } from './field/warState';
import type { GameServer } from './GameServer';
import { heroes } from './heroes';
import { membership } from './legions';
import { Player } from './Player';
import { passSecond } from './seconds';
import { row } from './tables';
import { answerOf } from './testing/answerOf';
import { worldOf } from './testing/worldOf';

const players = [7, 8].map((uid) => new Player({ uid, account: `p${uid}`, created: 0, slices: {} }, () => {}));
/**
 * Three hero uids and a 0 in the fourth place. The same string sends a march off and finds it
 * again, so its form must match in both uses.
 */
const keys = players.map((player) => `${Object.keys(heroes(player)).slice(0, 3).join(',')},0`);

it('legions fight for points, and the best one is remembered', () => {
  const start = nextStart(1000);
  const server = {
    ...worldOf(() => players),
    now: start - 1,
    everyone: [],
    tell: () => {},
    tellAll: () => {},
    // Rethrows, so that an error which the server would only report fails the test.
    report: (error: unknown) => {
      throw error;
    },
  } as unknown as GameServer;
  // Moves in steps of at most one second, so no second's work is skipped. `Math.min` makes the
  // last step end exactly at `time`, even if that is a fraction.
  const to = (time: number) => {
    while (server.now < time) {
      Object.assign(server, { now: Math.min(server.now + 1, time) });
      passSecond(server);
    }
  };
  // A refused request answers with a number, such as 802124 below, and an accepted march with
  // undefined.
  const ask = (who: number, name: string, request: object = {}) =>
    answerOf(`ProtoFactionKing_FactionKing${name}Req` as RequestName, request, new Context(server, players[who]));
  const march = (who: number) => marchByKey(server, keys[who], KING_WAR) as March;
  const send = (who: number, { x, y }: { x: number; y: number }) =>
    ask(who, 'MarchSetOff', {
      ownHeroUidStr: keys[who],
      destinationCoordinateInfo: { X: x, Y: y },
      followHeroUidStr: '',
    });

  // Legion 2 gets level 3 and legion 3 gets level 2, so the two differ in level.
  server.world.slice('legions', () => ({
    next: 4,
    all: Object.fromEntries([2, 3].map((uid) => [uid, { uid, level: 5 - uid, members: {} }])),
  }));
  // Player 7 joins legion 2 and player 8 joins legion 3.
  players.forEach((player, i) => (membership(player).legion = i + 2));
  to(start + 1);
  const [fight, closing, end] = phases(warOf(server));
  const home = [1001, 1002].map((id) => cellOfText(row('HLMAPFACTIONKINGAREA', id)!.place));
  expect(send(0, home[1]), 'not in the area of others').toBe(802124);
  for (const who of [0, 1]) expect(send(who, home[who])).toBeUndefined();
  expect(send(0, { x: 20, y: 144 }), 'not before the fight').toBe(802048);

  to(fight);
  const point = cellOfText(row('HLMAPFACTIONKINGELEMENT', 1001)!.data);
  send(0, point);
  // `until` is read once, before the clock moves: the march arrives and then collects for about
  // 100 seconds, which must bring more than 95 points.
  to(march(0).until + 100);
  expect(march(0).status).toBe(Status.COLLECTS);
  expect(warOf(server).scores[7].collectScore).toBeGreaterThan(95);

  // Overwhelming power makes the outcome certain, so the grail must pass from the first march to
  // the second.
  march(1).power = 1e9;
  march(0).grail = true;
  send(1, point);
  to(march(1).until + 3);
  expect([march(0).grail, march(1).grail]).toEqual([false, true]);
  expect(warOf(server).scores[8].battleScore).toBe(50);
  to(closing);
  expect(totalOf(warOf(server).scores[8])).toBeGreaterThan(1000);
  expect(ask(1, 'GetScoreAward', { awardId: 1 })).toMatchObject({ awardId: 1 });
  expect(ask(1, 'GetScoreAward', { awardId: 1 })).toBe(3);
  to(end + 1);
  expect(march(0)).toBeUndefined();
  // Legion 3 comes first because its player 8 won the fight and the grail.
  expect(warOf(server).rounds.at(-1)!.ranks).toEqual([3, 2]);
});

it('in a season servers meet, and on its great days all four fight for themselves', () => {
  const [player] = players;
  membership(player).legion = 2;
  const start = nextStart(30 * 86_400);
  // The war starts 15 hours into the season, so the later jump of six days less one hour lands 6
  // days and 14 hours into it.
  const season = { issue: 1, start: start - 15 * 3600, end: start + 13 * 86_400 };
  const server = {
    ...{ ...worldOf(() => [player]), season, now: start + 1, everyone: [], tell() {}, tellAll() {} },
    report(error: unknown) {
      throw error;
    },
  } as unknown as GameServer;
  const ask = (name: string) => answerOf(name as RequestName, {}, new Context(server, player)) as never;
  // An answer without `factions` gives an empty list, which here means that this kind of war has
  // no groups at the moment.
  const groups = (name: string) =>
    Object.values(
      (ask(name) as { factions?: Record<string, { groupInfo: { serverId: number }[] }> }).factions ?? {},
    ).map(({ groupInfo }) => groupInfo.map(({ serverId }) => serverId));
  const [ofServers, ofFour] = ['ProtoFactionKing_FactionKing', 'ProtoCrossFactionKing_CrossFactionKing'].map(
    (kind) => `${kind}GetFactionsInfoReq`,
  );
  passSecond(server);
  // The player's legion is 2, but the side has 1: in a season the sides are not the server's own
  // legions.
  expect(warOf(server).sides[0]).toEqual({ area: 1101, legion: 1 });
  expect([groups(ofServers), groups(ofFour)]).toEqual([[[1, 2, 3, 4]], []]);

  // One hour before the start, the groups have already moved from one kind of war to the other.
  Object.assign(server, { now: start + 6 * 86_400 - 3600 });
  passSecond(server);
  expect([groups(ofServers), groups(ofFour)]).toEqual([[], [[1, 2, 3, 4]]]);
  Object.assign(server, { now: start + 6 * 86_400 + 1 });
  passSecond(server);
  expect(ask('ProtoCrossFactionKing_CrossFactionKingGetStartAreaInfoReq')).toMatchObject({
    factionKingAreaIndex: 3,
    pointOfDepartureInfo: [{ areaId: 1201, factionUid: 1 }, {}, {}, {}],
  });
});
