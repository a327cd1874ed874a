/*
 * Plays evenings of the throne war in a small made-up world and checks what players see, earn and
 * receive by mail. `begin` builds the world with six players in six legions and returns helpers
 * around one server: the clock helpers run `passSecond`, which drives marches, fights and rounds,
 * while `ask` and `send` go through the same request names that clients use. Most tests first pass
 * the moment when legions are grouped, then the opening of the maps, then the start of the
 * fighting. That order matters, because teams can only enter their start area before they can
 * march. Some tests set power, health or the grail directly on a march to force an outcome.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import { cellCentre, cellOfText } from '../../src/fieldmap/grid';
import type { Reply, RequestName } from '../../src/proto/Proto';
import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import { Text } from '../../src/core/texts';
import { Context } from '../core/Context';
import { courtOf } from '../court/court';
import { crownKing } from '../court/coronation';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import '../social/chatRequests';
import './kingWar';
import './kingWarGroups';
import './fieldBookmarks';
import './treasureMap';
import { canStand, KING_WAR, SECOND_WAR } from './land';
import { isMoving, type March, Next } from './March';
import { MarchStatus } from '../../src/fieldmap/rules';
import { REFUSED } from '../../src/proto/errorNumbers';
import { marchByKey } from './marches';
import { recordOf } from './marchesForClients';
import { fight } from './marchFights';
import { chase } from './marchWays';
import { nextStart, nextThroneWar } from './warSchedule';
import { isWarOn, lastThroneRound, phases, warOf } from './warState';
import { heroesOf } from '../heroes/heroes';
import { legionByUid, membershipOf } from '../legion/legions';
import { leaveLegion } from '../legion/membership';
import { foundedLegionsOf } from '../lords/founders';
import { mailboxOf } from '../social/mailbox';
import { owedTo } from '../core/records';
import { nextSeason } from '../core/season';
import { Contest, WAR_MAPS_OPEN_AT } from '../core/warCalendar';
import { passSecond } from '../core/seconds';
import { row, table } from '../core/tables';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';
import { totalOf, scoreOf } from './warScores';
import { powerOf } from '../heroes/heroPower';

/** Player `uid` 1 belongs to legion 2, player 2 to legion 3, and so on. */
const players = [1, 2, 3, 4, 5, 6].map((uid) => newPlayer(500_000 + uid));
/**
 * Key of the team that each player sends: his first three heroes and a final 0. The same string is
 * sent as `ownHeroUidStr` and later finds the march on the server, so both must be built alike.
 */
const keys = players.map((player) => `${Object.keys(heroesOf(player)).slice(0, 3).join(',')},0`);
const WESTERN_BEACON = 1001;
const HOLY_GRAIL = 1003;
const FIGHT_NOT_BEGUN_TEXT = 800298;
const FOUGHT_FOR_OTHERS_TEXT = 800301;
/**
 * The index is the position of a legion within its group, not its uid. Both maps of an evening use
 * the same cells, so legions of different groups may start from the same entry.
 */
const AREAS = [1001, 1002, 1003, 1004].map((id) => cellOfText(row('HLMAPFACTIONKINGAREA', id)!.place));

/**
 * Builds a fresh world for one test, so that nothing a test changes on the server leaks into the
 * next. The players are shared by the whole file, however: their gold, levels, mail and legion
 * membership are not created anew here, except that the legion is set again below.
 */
function begin() {
  const server = worldOf(() => players, { now: 4 * DAY + 1, openedAt: HOUR });
  // Legion `uid` has level 9 - uid, so legion 2 is the strongest with level 7 and legion 7 the
  // weakest with level 2. Its only member is player 499_999 + uid: 500_001 for legion 2, which is
  // `players[0]`. Hence the `legion - 2` in the helpers below.
  const legions = [2, 3, 4, 5, 6, 7].map((uid) => [
    uid,
    { uid, level: 9 - uid, members: { [499_999 + uid]: { job: 1 } } },
  ]);
  server.world.slice('legions', () => ({ next: 8, all: Object.fromEntries(legions) }));
  players.forEach((player, i) => (membershipOf(player).legion = i + 2));
  // Runs each second up to `time`, as needed for marches and fights. `Math.min` makes the last
  // step shorter when `time` has a fraction, as the arrival of a march can have, so the clock
  // never passes the goal. A time in the past does nothing.
  const to = (time: number) => {
    while (server.now < time) {
      server.now = Math.min(server.now + 1, time);
      passSecond(server);
    }
  };
  // Skips the time in between and runs only the second that ends at `time`. It suits long waits,
  // but whatever should have happened on the way must be caught up by that single second; use `to`
  // when marches have to move.
  const jump = (time: number) => {
    server.now = time - 1;
    to(time);
  };
  const ask = (legion: number, name: string, request: object = {}) =>
    answerOf(
      `ProtoFactionKing_FactionKing${name}Req` as RequestName,
      request,
      new Context(server, players[legion - 2]),
    );
  const send = (legion: number, { x, y }: { x: number; y: number }) =>
    ask(legion, 'MarchSetOff', {
      ownHeroUidStr: keys[legion - 2],
      destinationCoordinateInfo: { X: x, Y: y },
      followHeroUidStr: '',
    });
  // Looks up the march anew at each call. The cast hides that the result is undefined when the
  // team is not on that map, which several tests check on purpose.
  const march = (legion: number, map = KING_WAR) => marchByKey(server, keys[legion - 2], map) as March;
  // One list for each group, with entries of the form legion:stage:last rank. '5:2:0' is legion 5
  // in the second stage, with no rank yet.
  const groups = () => {
    const { factions } = ask(2, 'GetFactionsInfo') as Reply<'ProtoFactionKing_FactionKingGetFactionsInfoReq'>;
    return Object.values(factions).map(({ groupInfo }) =>
      groupInfo.map(({ factionUid, stage, lastRank }) => [factionUid, stage, lastRank].join(':')),
    );
  };
  return { server, to, jump, ask, send, march, groups };
}

it('legions fight for the throne on two evenings, and the best of both groups meet on the second one', () => {
  const { server, to, jump, ask, send, march, groups } = begin();
  const point = cellOfText(row('HLMAPFACTIONKINGELEMENT', WESTERN_BEACON)!.data);
  jump(4 * DAY + 2);
  // In order of level the legions are dealt to the groups as first, second, second, first, first,
  // second. This gives levels 7, 4 and 3 against 6, 5 and 2, a sum of 14 against 13.
  expect(groups(), 'grouped a day before the war').toEqual([
    ['2:1:0', '5:1:0', '6:1:0'],
    ['3:1:0', '4:1:0', '7:1:0'],
  ]);

  const first = 5 * DAY + WAR_MAPS_OPEN_AT;
  expect(nextStart(server)).toBe(first);
  jump(first);
  expect(send(2, AREAS[1]), 'a team starts only in the area of its own side').toBe(Text.NO_TARGET);
  // The last part of the key becomes a long row of zeros, which as a number is still 0. Comparing
  // numbers would therefore not tell this key from the proper one.
  const endless = {
    ownHeroUidStr: keys[0] + '0'.repeat(100),
    destinationCoordinateInfo: { X: AREAS[0].x, Y: AREAS[0].y },
  };
  expect(ask(2, 'MarchSetOff', endless), 'a key may contain only heroes').toBe(Text.NO_TARGET);
  // Every plain object inherits a property `toString`, so a careless lookup of this "hero" would
  // find something.
  expect(ask(2, 'MarchSetOff', { ...endless, ownHeroUidStr: 'toString,0' }), 'a team needs heroes').toBe(
    Text.NO_TARGET,
  );
  // Legions 2 and 5 are first and second in their group, legion 7 is third in the other one.
  // Legion 7 thus starts on the second map, which the next check confirms.
  for (const [legion, area] of [
    [2, 0],
    [5, 1],
    [7, 2],
  ])
    expect(send(legion, AREAS[area])).toBeUndefined();
  expect([march(7), march(7, SECOND_WAR).leader.side]).toEqual([undefined, 7]);
  expect(send(2, { x: 20, y: 144 }), 'teams cannot move before the fighting begins').toBe(FIGHT_NOT_BEGUN_TEXT);

  // Here `fight` is a time and hides the imported function of the same name until the end of this
  // test.
  const { fightBegins: fight, fightEnds: closing, mapCloses: end } = phases(warOf(server));
  to(fight);
  send(2, point);
  to(march(2).until + 100);
  expect(march(2).status).toBe(MarchStatus.COLLECTS);
  // The team has collected for about 100 seconds since it arrived, at about one point a second.
  // The bound of 95 leaves room for the seconds around the arrival.
  const points = warOf(server).scores[players[0].uid].collectScore;
  expect(points).toBeGreaterThan(95);
  // A client is not sent a new total each second: it multiplies `rate` by the time since `since`.
  // A difference of up to 2 points from the server's count is accepted.
  const { since, rate } = march(2);
  expect(Math.abs(rate * (server.now - since) - points), 'the client computes the same points').toBeLessThan(2);
  expect(ask(2, 'GetCollectResourceInfo', { resourceCoordinate: { X: point.x, Y: point.y } })).toMatchObject({
    resourceInfo: { remainderResource: Math.floor(closing - since) },
  });
  // The huge power makes the victory of legion 5 certain. The grail is put on the loser to see it
  // pass to the winner along with the 50 points for the battle.
  march(5).power = 1e9;
  march(2).grail = true;
  send(5, point);
  send(7, point);
  to(march(5).until + 3);
  expect([march(2).grail, march(5).grail]).toEqual([false, true]);
  expect(warOf(server).scores[players[3].uid].battleScore).toBe(50);
  to(server.now + 10);
  expect(send(2, point), 'a defeated team refuses orders with the reason').toBe(Text.BEATEN_CANNOT_MARCH);

  to(closing);
  expect(totalOf(warOf(server).scores[players[3].uid])).toBeGreaterThan(1000);
  expect(ask(5, 'GetScoreAward', { awardId: 1 })).toMatchObject({ awardId: 1 });
  expect(ask(5, 'GetScoreAward', { awardId: 1 })).toBe(REFUSED);
  // Kept as text, because a reference to the saved rounds would change along with them and the
  // comparison below could not fail.
  const round = JSON.stringify(warOf(server).rounds);
  expect(ask(7, 'GetScoreAward', { awardId: 1 })).toMatchObject({ awardId: 1 });
  expect(
    JSON.stringify(warOf(server).rounds),
    'a reward claimed on the second map does not change the saved round',
  ).toBe(round);
  // The first two of each group meet in the new first group: 5 and 2 from one map, 7 and 3 from
  // the other. The third ones, 6 and 4, form the second group.
  expect(groups()).toEqual([
    ['5:2:0', '2:2:0', '7:2:0', '3:2:0'],
    ['6:2:0', '4:2:0'],
  ]);
  expect(lastThroneRound(server), 'the first evening does not decide the throne').toBeUndefined();
  to(end + 1);
  expect(march(5)).toBeUndefined();
  const [taken, next] = [1, 2].map((id) => row('DYNASTY_AWARD', id)!.rewards);
  // Player 5 claimed reward 1 himself during the war, so only reward 2 may still be owed to him.
  // Paying both would give him the first one twice.
  const left = owedTo({ player: players[3] })['Points of the King War'];
  expect([left.includes(taken), left.includes(next)], 'unclaimed rewards come by mail').toEqual([false, true]);

  // Legion 2 scores no points on the second evening, but its player still gets a prize for his points of the first
  // evening. Requesting the scores adds an entry with 0 points for him, which must not replace those points.
  jump(first + DAY);
  // The start areas follow the new groups: legion 2 is now second and legion 3 fourth in the first
  // group, and legion 4 is second in the other.
  send(2, AREAS[1]);
  ask(2, 'ScoreInfo');
  send(3, AREAS[3]);
  send(4, AREAS[1]);
  to(fight + DAY);
  send(3, point);
  send(4, point);
  to(closing + DAY);
  // Only legion 3 collects on the first map, so it takes rank 1. The ranks of the second group
  // continue after those of the first: legion 4 wins there and is fifth overall.
  expect(groups()).toEqual([
    ['5:2:2', '2:2:3', '7:2:4', '3:2:1'],
    ['6:2:6', '4:2:5'],
  ]);
  expect(lastThroneRound(server)!.ranks[0]).toBe(3);
  const prizes = players.map((player) =>
    mailboxOf(player, server.now)
      .mails.filter(({ title }) => title.startsWith('King War'))
      .map(({ title, text }) => `${title} ${text}`),
  );
  // The number in a mail counts within the group, so legion 4, fifth overall, reads 1. The player
  // of legion 6 sent no team on either evening and gets no prize, although his legion has a rank.
  expect(prizes).toEqual([
    ['King War 3'],
    ['King War 1'],
    ['King War of the Second Group 1'],
    ['King War 2'],
    [],
    ['King War 4'],
  ]);
  const { scoreData } = ask(4, 'GetHisScoreData') as Reply<'ProtoFactionKing_FactionKingGetHisScoreDataReq'>;
  expect(Object.values(scoreData).map(({ groupData }) => Object.keys(groupData))).toEqual([
    ['1', '2'],
    ['1', '2'],
  ]);
  jump(first + 2 * DAY);
  expect([isWarOn(server), nextStart(server), nextThroneWar(server)]).toEqual([
    false,
    first + 7 * DAY,
    first + 7 * DAY,
  ]);
});

it('a new world groups its legions only after the computer players have founded all of theirs', () => {
  const { server, jump, groups } = begin();
  // While the legions of the computer players are still incomplete, there must be neither groups
  // nor a king. Otherwise the legions founded later would miss the war.
  Object.assign(server, { computerPlayers: 400 });
  jump(4 * DAY + 2);
  expect([groups(), crownKing(server)]).toEqual([[], false]);
  foundedLegionsOf(server).founded = 12;
  jump(4 * DAY + 4);
  expect([groups().length, crownKing(server)]).toEqual([2, true]);
});

it('the strongest legions win an evening that the server missed; no throne war falls into a season', () => {
  const { server, jump, groups } = begin();
  jump(6 * DAY + HOUR);
  // The server never ran during the first evening. The order of strength decides instead: 2 and 5
  // lead one group, 3 and 4 the other, so these four advance and 6 and 7 do not.
  jump(6 * DAY + 3601);
  expect(groups()).toEqual([
    ['2:2:0', '5:2:0', '3:2:0', '4:2:0'],
    ['6:2:0', '7:2:0'],
  ]);
  jump(9 * DAY);
  expect(lastThroneRound(server)!.ranks, 'even if the server is stopped until the war is over').toEqual([
    2, 5, 3, 4, 6, 7,
  ]);
  // Throne wars come every seven days from day 5, so after day 40 the next ones would be on days
  // 47 and 54. Both are skipped for the season, which leaves day 61.
  jump(41 * DAY + 23 * HOUR);
  expect(nextThroneWar(server)).toBe(61 * DAY + WAR_MAPS_OPEN_AT);

  const winner = lastThroneRound(server)!.ranks[0];
  const season = nextSeason(server);
  Object.assign(server, { season });
  // Visits each evening of the season twice, at the opening and three hours later, so that every
  // war is both started and closed. The rounds pile up, and the last throne war must still be
  // found among them.
  for (let evening = season.start + 15 * HOUR; evening < season.end; evening += DAY)
    for (const time of [evening, evening + 3 * HOUR]) jump(time);
  expect(warOf(server).rounds.at(-1)!.contest).toBe(Contest.FOUR_SERVERS);
  expect(lastThroneRound(server)!.ranks[0], 'rounds of the season do not push out the last war for the throne').toBe(
    winner,
  );
});

it('a world saved when legions still fought every evening continues with the new schedule', () => {
  const { server, jump, groups } = begin();
  const start = 4 * DAY + WAR_MAPS_OPEN_AT;
  const before = { start: start - DAY, contest: 1, ranks: [3, 2], scores: [] };
  const sides = [2, 3].map((legion, i) => ({ area: 1001 + i, legion }));
  // The only points of the running war belong to legion 3, so it must win the round that is closed
  // below. The saved round before it was won by legion 3 too, which gives 3 twice.
  const own = { uid: players[1].uid, legion: 3, collectScore: 5, hunterScore: 0, battleScore: 0, holyGrailScore: 0 };
  const maps = { teams: {}, things: {}, fog: {}, fallen: [], notices: [] };
  server.world.slice('kingWar', () => ({
    start,
    contest: 1,
    sides,
    scores: { [own.uid]: own },
    rounds: [before],
    ...maps,
  }));
  jump(start + 2400);
  expect(warOf(server).rounds.map(({ ranks }) => ranks[0])).toEqual([3, 3]);
  expect(mailboxOf(players[1], server.now).mails.map(({ title }) => title)).toContain('King War');
  expect(groups()[0][0]).toBe('2:1:0');
  jump(start + DAY);
  expect(warOf(server).sides).toHaveLength(3);
});

it('teams of the legion that holds the throne are stronger', () => {
  const { server, jump, send, march } = begin();
  courtOf(server).legion = 2;
  jump(4 * DAY + 2);
  jump(5 * DAY + WAR_MAPS_OPEN_AT);
  send(2, AREAS[0]);
  send(5, AREAS[1]);
  // Power of the march relative to that of its three heroes. Legion 5 serves as the measure with a
  // ratio of 1; the holder of the throne has 1.05. Both are compared to within 0.005.
  const own = (legion: number) =>
    march(legion).power / powerOf(players[legion - 2], Object.values(heroesOf(players[legion - 2])).slice(0, 3));
  expect([own(2), own(5)]).toEqual([expect.closeTo(1.05, 2), expect.closeTo(1, 2)]);
});

it('chests appear during each fight, and a team that already stands on the cell takes the chest', () => {
  const { server, jump, to, ask, send, march } = begin();
  const chest = [...table('HLMAPFACTIONKINGELEMENT').values()].find(({ type }) => type === 6)!;
  const place = cellOfText(chest.data);
  const isThere = () => {
    const screenCoordinate = { XLeft: place.x, XRight: place.x, YLeft: place.y, YRight: place.y };
    const { destinationInfo } = ask(2, 'GetAreaQinHuangTreasureInfo', {
      screenCoordinate,
    }) as Reply<'ProtoFactionKing_FactionKingGetAreaQinHuangTreasureInfoReq'>;
    return destinationInfo.length > 0;
  };
  jump(4 * DAY + 2);
  for (const evening of [5, 6]) {
    jump(evening * DAY + WAR_MAPS_OPEN_AT);
    // The position of legion 2 can differ between the evenings, since the groups are formed again
    // after the first one.
    send(2, AREAS[warOf(server).sides.findIndex(({ legion }) => legion === 2)]);
    const { fightBegins: fight } = phases(warOf(server));
    to(fight);
    send(2, place);
    // The chest appears 300 seconds after the fighting begins, so the checks stand one second
    // before and after. The team gets no new order in between: its status must change by itself.
    // By second 315 the chest is gone, and `boxes` is 1 on both evenings because each war counts
    // anew.
    to(fight + 299);
    expect([isThere(), march(2).status]).toEqual([false, MarchStatus.STATIONED]);
    to(fight + 301);
    expect([isThere(), march(2).status]).toEqual([true, MarchStatus.COLLECTS]);
    to(fight + 315);
    expect([isThere(), warOf(server).scores[players[0].uid].boxes]).toEqual([false, 1]);
  }
});

it("a computer player's team with the grail does not move, like a player's", () => {
  const { server, jump, to, send, march } = begin();
  jump(4 * DAY + 2);
  jump(5 * DAY + WAR_MAPS_OPEN_AT);
  send(2, AREAS[0]);
  send(5, AREAS[1]);
  march(5).power = 1;
  to(phases(warOf(server)).fightBegins);
  const computerMarch = march(2);
  computerMarch.leader.uid = FIRST_COMPUTER_PLAYER;
  // With a fixed random number the decision of the computer player does not vary between runs. The
  // spy is removed even if an expectation fails, so later tests get real random numbers.
  const chance = vi.spyOn(Math, 'random').mockReturnValue(0);
  onTestFinished(() => chance.mockRestore());
  // The case with the grail has to come first: without it the team sets off, and would already be
  // moving in the other check.
  const moves = [true, false].map((grail) => {
    computerMarch.grail = grail;
    to(server.now + 1);
    return isMoving(march(2));
  });
  expect(moves).toEqual([false, true]);
});

it('only one of two winners on a cell keeps it, but the bearer of the grail always stays', () => {
  const { server, jump, to, send, march } = begin();
  jump(4 * DAY + 2);
  jump(5 * DAY + WAR_MAPS_OPEN_AT);
  send(2, AREAS[0]);
  send(5, AREAS[1]);
  to(phases(warOf(server)).fightBegins);
  const target = { x: 32, y: 144 };
  const at = cellCentre(target.x, target.y);
  // Puts both teams on the same cell at the end of a won fight. Team 2 finishes after 1 second and
  // team 5 after 1.5, so team 2 is the first to take the cell.
  const win = () =>
    [2, 5].forEach((legion, i) => {
      const until = server.now + 1 + i / 2;
      Object.assign(march(legion), { status: MarchStatus.FIGHTS, next: Next.CONTINUE, way: [], target, at, until });
    });
  // Compares the target by identity: a team that was given another target object no longer counts
  // as standing here.
  const places = () => [2, 5].map((legion) => [march(legion).status, march(legion).target === target]);
  const stands = [MarchStatus.STATIONED, true];

  march(5).leader.side = march(2).leader.side;
  win();
  to(server.now + 3);
  expect(places()).toEqual([stands, [MarchStatus.RETURNS, false]]);
  march(5).grail = true;
  win();
  to(server.now + 3);
  expect(places()).toEqual([stands, stands]);
});

it('players on the war map can bookmark and share what is there', () => {
  const { server, jump, ask } = begin();
  Object.assign(attributesOf(players[0]), { [LEVEL]: 30 });
  jump(4 * DAY + 2);
  jump(5 * DAY + WAR_MAPS_OPEN_AT);
  // The answer is not used; the request is sent for what it changes on the server before the
  // bookmark and the chat message.
  ask(2, 'GetAllMarchRouteInfo');
  const { x, y } = cellOfText(row('HLMAPFACTIONKINGELEMENT', WESTERN_BEACON)!.data);
  expect(canStand({ x, y }), 'the same cell of the treasure map is blocked').toBe(false);
  const coordinateInfo = { X: x, Y: y };
  expect(
    answerOf('ProtoQinHuangTreasure_TreasureCollectionReq', { coordinateInfo }, new Context(server, players[0])),
  ).toMatchObject({ collectionInfo: [{ destinationCoordinateInfo: coordinateInfo, name: 'Western Beacon' }] });
  const message = { channelId: Channel.CHAT_TYPE_DYNASTY_A, text: '', lineId: 2, lineValue: `${x},${y},${KING_WAR}` };
  expect(answerOf('ProtoChat_ChatReq', message, new Context(server, players[0]))).toMatchObject({
    chatMessages: [{ lineValue: message.lineValue, params: [expect.anything(), `[${x},${y}] Western Beacon`] }],
  });
});

it('sending a team to the same target again changes neither its position nor its paid speed-up', () => {
  const { server, jump, to, ask, send, march } = begin();
  jump(4 * DAY + 2);
  jump(5 * DAY + WAR_MAPS_OPEN_AT);
  send(2, AREAS[0]);
  to(phases(warOf(server)).fightBegins);
  const goal = cellOfText(row('HLMAPFACTIONKINGELEMENT', WESTERN_BEACON)!.data);
  send(2, goal);
  const { until } = march(2);
  to(server.now + 5);
  attributesOf(players[0])[GOLD] = 100;
  // The item doubles the speed, so the remaining time is halved. `hasten` multiplies the speed of
  // the march, and a new order that reset it would make the rest of the way take twice as long
  // again.
  const left = until - server.now;
  ask(2, 'SpeedMarching', { heroUidStr: keys[0], shopId: 106001 });
  expect(march(2).until - server.now).toBeCloseTo(left / 2);
  to(server.now + 5);
  const before = march(2).until;
  send(2, goal);
  expect(march(2).until).toBeCloseTo(before, 0);
});

it('a defeated team cannot be attacked while it recovers, and all players receive the points for its defeat', () => {
  const { server, jump, to, ask, send, march } = begin();
  const points: unknown[] = [];
  // Replaces the sending of messages with a recorder that keeps only the scores from score
  // messages.
  Object.assign(server, {
    everyone: [{ player: players[3], push: () => {} }],
    pushTo: (_listeners: unknown, name: string, { playerScoreInfo }: { playerScoreInfo?: { ownScore: number }[] }) =>
      name.endsWith('ScoreInfoReq') && points.push(...playerScoreInfo!.map(({ ownScore }) => ownScore)),
  });
  jump(4 * DAY + 2);
  jump(5 * DAY + WAR_MAPS_OPEN_AT);
  send(2, AREAS[0]);
  send(5, AREAS[1]);
  to(phases(warOf(server)).fightBegins);
  ask(5, 'GetAllMarchRouteInfo');
  march(2).power = 1e9;
  chase(server, march(2), march(5), server.now);
  // Waits 50 seconds beyond the meeting: if the loser could be attacked during that time, `kills`
  // would exceed 1 and more than one score would be recorded.
  to(march(2).until + 50);
  expect([march(5).status, march(2).kills]).toEqual([MarchStatus.STATIONED, 1]);
  expect(points).toEqual([50]);
});

it('repeated victories over a much weaker team bring hardly any points', () => {
  const { server, jump, to, send, march } = begin();
  jump(4 * DAY + 2);
  jump(5 * DAY + WAR_MAPS_OPEN_AT);
  for (const [legion, area] of [
    [2, 0],
    [5, 1],
    [6, 2],
  ])
    send(legion, AREAS[area]);
  to(phases(warOf(server)).fightBegins);
  // Points that team 2 wins in four fights in a row. Health and status are restored before each
  // fight, because a beaten or weakened team would change the result of the next.
  const pointsFor = (loser: number) => {
    const before = scoreOf(server, march(2)).battleScore;
    for (let i = 0; i < 4; i++) {
      for (const { team } of [march(2), march(loser)]) for (const member of team) member.health = 10_000;
      Object.assign(march(loser), { status: MarchStatus.STATIONED, until: 0 });
      fight(server, march(2), march(loser), server.now);
    }
    return scoreOf(server, march(2)).battleScore - before;
  };
  for (const legion of [2, 5]) march(legion).power = 100_000;
  march(2).power = 200_000;
  march(6).power = 5000;
  // Against a team with half its power, each victory brings the full 50 points, 4 * 50 = 200.
  // Against one with a fortieth, 200_000 to 5000, four victories bring 15 together.
  expect([pointsFor(5), pointsFor(6)]).toEqual([200, 15]);
});

it('each group of legions has its own chat, and so do onlookers', () => {
  const { server, jump, ask } = begin();
  const receivers: number[] = [];
  // Records the legion number that belongs to the player: 500_001 becomes 2. The number comes from
  // his uid, so it stays 7 for the last player after he has lost his legion.
  const listeners = players.map((player) => ({ player, push: () => receivers.push(player.uid - 500_000 + 1) }));
  Object.assign(server, { everyone: listeners });
  for (const player of players) attributesOf(player)[LEVEL] = 20;
  jump(4 * DAY + 2);
  jump(5 * DAY + WAR_MAPS_OPEN_AT);
  membershipOf(players[5]).legion = 0;
  // Returns the shared list itself, which the next call empties. Each result must be checked
  // before writing again.
  const write = (legion: number, channelId: number) => {
    receivers.length = 0;
    const request = { channelId, text: 'Hold the gate', lineValue: '', lineId: 0 };
    const answer = answerOf('ProtoChat_ChatReq', request, new Context(server, players[legion - 2]));
    return typeof answer === 'number' ? 'refused' : receivers;
  };
  // Legions 5 and 6 share the group of legion 2, and the writer gets no push of his own message.
  // In the other group only 4 hears legion 3, since the player of legion 7 is now an onlooker.
  expect(write(2, Channel.CHAT_TYPE_DYNASTY_A)).toEqual([5, 6]);
  expect(write(3, Channel.CHAT_TYPE_DYNASTY_A)).toBe('refused');
  expect(write(3, Channel.CHAT_TYPE_DYNASTY_B)).toEqual([4]);
  expect(write(7, Channel.CHAT_TYPE_ACTIVITY_WATCH)).toEqual([]);

  const { pointFogInfo } = ask(7, 'GetFactionKingAreaFogInfo') as { pointFogInfo: unknown[] };
  const ofFighter = ask(2, 'GetFactionKingAreaFogInfo') as { pointFogInfo: unknown[] };
  expect(pointFogInfo.length, 'onlookers see the whole map').toBeGreaterThan(2 * ofFighter.pointFogInfo.length);
});

it('in a season servers fight each other, and on two evenings four servers meet on one map', () => {
  const [player] = players;
  membershipOf(player).legion = 0;
  const start = 30 * DAY + WAR_MAPS_OPEN_AT;
  const season = { issue: 1, start: start - 15 * HOUR, end: start + 13 * DAY };
  const server = worldOf(() => [player], { now: start + 1, season });
  const ask = (name: string, body = {}) => answerOf(name as RequestName, body, new Context(server, player));
  const groups = (name: string) =>
    Object.values(
      (ask(name) as { factions?: Record<string, { groupInfo: { serverId: number }[] }> }).factions ?? {},
    ).map(({ groupInfo }) => groupInfo.map(({ serverId }) => serverId));
  const [ofServers, ofFour] = ['ProtoFactionKing_FactionKing', 'ProtoCrossFactionKing_CrossFactionKing'].map(
    (kind) => `${kind}GetFactionsInfoReq`,
  );
  passSecond(server);
  // In a season `legion` of a side holds the number of a server, here 1, and the start areas have
  // other ids than in a throne war.
  expect(warOf(server).sides[0]).toEqual({ area: 1101, legion: 1 });
  expect([groups(ofServers), groups(ofFour)]).toEqual([[[1, 2, 3, 4]], []]);
  const [ownHeroUidStr] = keys;
  const { x: X, y: Y } = cellOfText(row('HLMAPFACTIONKINGAREA', 1101)!.place);
  ask('ProtoFactionKing_FactionKingMarchSetOffReq', { ownHeroUidStr, destinationCoordinateInfo: { X, Y } });
  expect(
    marchByKey(server, ownHeroUidStr, KING_WAR)?.leader,
    'a player without a legion fights for his server',
  ).toMatchObject({
    uid: player.uid,
    side: 1,
  });

  // An hour before the sixth evening after the start, the groups already appear under the requests
  // for four servers and no longer under the usual ones.
  server.now = start + 6 * DAY - HOUR;
  passSecond(server);
  expect([groups(ofServers), groups(ofFour)]).toEqual([[], [[1, 2, 3, 4]]]);
  server.now = start + 6 * DAY + 1;
  passSecond(server);
  expect(ask('ProtoCrossFactionKing_CrossFactionKingGetStartAreaInfoReq')).toMatchObject({
    factionKingAreaIndex: 3,
    pointOfDepartureInfo: [{ areaId: 1201, factionUid: 1 }, {}, {}, {}],
  });
  const message = { channelId: Channel.CHAT_TYPE_DYNASTY_A, text: 'Hold the gate', lineValue: '', lineId: 0 };
  expect(ask('ProtoChat_ChatReq', message), 'all players of a server share a chat').toMatchObject({
    chatMessages: [{}],
  });

  const leader = { uid: player.uid, side: 1 } as March['leader'];
  // Sets enough points for a reward directly, so that a refusal of reward 1 can only come from the
  // kind of war.
  scoreOf(server, { leader, map: KING_WAR }).battleScore = 400;
  const claim = (awardId: number) => ask('ProtoFactionKing_FactionKingGetScoreAwardReq', { awardId });
  expect([claim(1), claim(202)], 'the war of four servers has its own rewards').toMatchObject([
    REFUSED,
    { awardId: 202 },
  ]);
});

it('a player who leaves his legion during the war loses his teams and cannot fight for another legion', () => {
  const { server, to, jump, ask, send, march } = begin();
  jump(4 * DAY + 2);
  jump(5 * DAY + WAR_MAPS_OPEN_AT);
  send(2, AREAS[0]);
  const { fightBegins: fight, fightEnds: closing } = phases(warOf(server));
  to(fight);
  march(2).grail = true;
  const { estimateTime, marchRouteCoordinateInfos: way, startCoordinateInfo: place } = recordOf(server, march(2));
  expect([estimateTime, way], 'clients receive the end of the fighting and the position of the bearer').toEqual([
    1000 * closing,
    [place],
  ]);
  const beacon = cellOfText(row('HLMAPFACTIONKINGELEMENT', WESTERN_BEACON)!.data);
  expect(
    [send(2, beacon), ask(2, 'RecallMarch', { heroUidStr: keys[0] })],
    'the bearer of the grail cannot leave',
  ).toEqual([Text.GRAIL_BEARER_STAYS, Text.GRAIL_BEARER_STAYS]);
  // The bearer may not march, so the grail is taken away for the way to the beacon and given back
  // there. The team then has both collected points and the grail when its player leaves.
  march(2).grail = false;
  send(2, beacon);
  to(march(2).until + 100);
  march(2).grail = true;
  const { collectScore } = warOf(server).scores[players[0].uid];
  expect(collectScore).toBeGreaterThan(90);
  const grails = () => Object.values(warOf(server).things).filter(({ id }) => id === HOLY_GRAIL).length;
  const before = grails();

  leaveLegion(server, legionByUid(server, 2)!, players[0]);
  // The grail of the removed team must lie on the map again. The test handed it out by hand, so
  // another may already lie there; `Math.max` expects one at least, but no second one beside it.
  expect([march(2), grails()]).toEqual([undefined, Math.max(1, before)]);
  membershipOf(players[0]).legion = 5;
  expect(send(2, AREAS[1])).toBe(FOUGHT_FOR_OTHERS_TEXT);
  to(server.now + 10);
  // The entry keeps legion 2 although the player now belongs to legion 5, and ten more seconds add
  // nothing, since his team no longer collects.
  expect(warOf(server).scores[players[0].uid]).toMatchObject({ legion: 2, collectScore });
  expect(ask(2, 'GetScoreAward', { awardId: 1 }), 'the player keeps his points').toMatchObject({ awardId: 1 });
});
