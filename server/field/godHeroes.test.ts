/*
 * Plays whole hunts for legendary heroes and coffers in a small simulated world and checks what
 * clients are told. `enter` builds a world with one strong player, five seconds before an event
 * begins, and returns helpers that share its clock, player and team. Time moves only through
 * `pass`, and `go` sends the team to a cell and lets time run until it is home. Importing
 * `./godHeroes`, `./marchRequests` and `./treasureMap` for their side effects registers the
 * handlers that the tests rely on.
 */
import { expect, it, vi } from 'vitest';
import { Legends } from '../../src/events/godHeroRules';
import { DAY, GAME_DAY_START, HOUR } from '../../src/core/day';
import type { RequestName } from '../../src/proto/Proto';
import { attributesOf, GOLD, LEVEL, POWER } from '../player/attributes';
import { Context } from '../core/Context';
import './godHeroes';
import './marchRequests';
import './treasureMap';
import { Errand } from '../../src/fieldmap/rules';
import { TREASURE } from './land';
import { huntsOf } from './legends';
import { marchesOn } from './marches';
import { watchField } from './fieldWatchers';
import { changeSite, sitesOf } from './sites';
import { groupsOf, newGroup } from '../troops/groups';
import { heroesOf } from '../heroes/heroes';
import { CONQUEST, teamsOf } from '../heroes/teams';
import { simulationOf } from '../lords/presence';
import { mailboxOf } from '../social/mailbox';
import type { Player } from '../core/Player';
import { passSecond } from '../core/seconds';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';

const OPENED = 20_000 * DAY;
/**
 * Both hunts are timed from the exact second at which their event begins: `updateHunt` finds no
 * event one check earlier and puts up the first wave at this second.
 */
const FOURTH_CHAPTER = OPENED + 28 * DAY + GAME_DAY_START;
const HUNT = OPENED + 50 * DAY + GAME_DAY_START;

/**
 * Fields of several replies in one type, so no reply fills them all. `receivePlayerUids`, for
 * example, comes with coffers but not with heroes.
 */
interface Answer {
  godHeroInfo: { elementId: number; godHeroCoordinateStr: string; godHeroState: number; receivePlayerUids: number[] }[];
  godHeroRank: { playerUid: number; score: number }[];
}

function enter(start: number, type: Legends) {
  const player = newPlayer(7);
  Object.assign(attributesOf(player), { [LEVEL]: 60, [POWER]: 200_000 });
  for (const hero of Object.values(heroesOf(player))) Object.assign(hero, { level: 90, star: 8 });
  const group = Object.assign(newGroup(player, 0), {
    heroes: `${Object.keys(heroesOf(player)).slice(0, 5).join(',')},-1`,
  });
  groupsOf(player).all[group.uid] = group;
  const server = worldOf(() => [player], {
    now: start - 5,
    openedAt: OPENED,
    everyone: [{ player, push: () => {} }],
  });
  // Jumps ahead and then runs the handlers of a single second, however long the jump is.
  // `godHeroes` only acts when the time is a multiple of 5 seconds, so the steps are multiples of
  // 5 too; otherwise its checks would be skipped.
  const pass = (seconds: number) => {
    server.now += seconds;
    passSecond(server);
  };
  const ask = (name: string, request: object) =>
    answerOf(name as RequestName, request, new Context(server, player)) as Answer;
  const list = () => ask('ProtoGodHero_TreasureGodHeroGetIntoReq', { godHeroType: type }).godHeroInfo;
  const go = ({ godHeroCoordinateStr }: Answer['godHeroInfo'][number]) => {
    const [X, Y] = godHeroCoordinateStr.split('_').map(Number);
    // The same group marches again and again, so the wounds of its last march are cleared first.
    group.wounds = {};
    const order = { groupUid: 1, destinationCoordinateInfo: { X, Y }, status: Errand.GO, otherHeroIdsStr: '' };
    expect(ask('ProtoQinHuangTreasure_TreasureCollectOrHuntReq', order)).toBeUndefined();
    // Waits until no march at all is left on the map, so the strike has landed and the group is
    // free for the next order. Each round costs 300 seconds, which moves the hunt's clock as well.
    while (Object.keys(marchesOn(server)).length) pass(300);
  };
  return { player, server, pass, ask, list, go };
}

it.each([
  [Legends.MISSION, FOURTH_CHAPTER, 'Heroes of Legend'],
  [Legends.WEEKLY, HUNT, 'The Great Hunt'],
])(
  'legendary heroes (type %i) appear on time, fall after many strikes, and the best player gets a prize',
  (type, start, name) => {
    const { player, server, pass, ask, list, go } = enter(start, type);
    const legends = () => Object.values(sitesOf(server)).filter(({ legend }) => legend);
    const pushTo = vi.spyOn(server, 'pushTo');
    // `isWatching` does not fall back to the treasure map as `watchedMap` does. Without this call,
    // `sendToWatchers` would find nobody and push no ranking.
    watchField(player, TREASURE);

    pass(0);
    expect(list()).toEqual([]);
    pass(5);
    expect(list().map(({ godHeroState }) => godHeroState)).toEqual([10_000, 10_000, 10_000]);
    let strikes = 0;
    for (; list()[0].godHeroState; strikes++) {
      // Keeps the loop from running forever if strikes stop lowering the hero's health.
      expect(strikes).toBeLessThan(100);
      go(list()[0]);
    }
    expect(strikes).toBeGreaterThan(1);
    // A beaten hero loses his site on the map but stays in the list with health 0, so two of three
    // sites are left.
    expect(legends().length).toBe(2);
    const { godHeroRank } = ask('ProtoGodHero_TreasureGodHeroRankReq', { godHeroType: type, server: 0 });
    expect(godHeroRank).toMatchObject([{ playerUid: 7, score: expect.any(Number) }]);
    // All players who have the map open receive the new ranking of the players who have struck at the heroes.
    expect(pushTo).toHaveBeenCalledWith(server.everyone, 'ProtoGodHero_TreasureUpdateGodHeroRankReq', {
      godHeroType: type,
      godHeroRank,
    });
    const servers = ask('ProtoGodHero_TreasureGodHeroRankReq', { godHeroType: type, server: 1 }).godHeroRank;
    // Outside a season, only this server is ranked. Its score is the sum over all hunters, here
    // that of the single player.
    expect(servers).toMatchObject([{ serverId: 1, score: godHeroRank[0].score }]);

    // The next wave of legendary heroes replaces the first one.
    pass(start + DAY - server.now);
    expect(list().map(({ elementId }) => elementId)).toEqual([6004, 6005, 6006]);
    expect(legends().length).toBe(3);
    pass(5 * DAY);
    // One check after the end is enough: `endHunt` mails the prizes, clears the wave and deletes
    // the hunt.
    expect([list(), legends()]).toEqual([[], []]);
    const prizes = () => Object.values(mailboxOf(player, server.now).mails).filter(({ title }) => title === name);
    expect(prizes().length).toBe(1);
    pass(DAY);
    // With the hunt deleted, later checks have nothing to end, so no second prize is mailed.
    expect(prizes().length).toBe(1);
  },
);

it('computer players alone defeat the legendary heroes, but not before the evening', () => {
  const { player, server, pass, list } = enter(FOURTH_CHAPTER, Legends.MISSION);
  const computerPlayers = new Map<number, Player>();
  // Returns the same object for a uid every time, so that what a computer player has done is kept
  // between calls. Power and a team are needed because `sendComputerPlayer` skips players without
  // them.
  const computerPlayerBy = (uid: number) => {
    const computerPlayer = computerPlayers.get(uid) ?? newPlayer(uid);
    if (!computerPlayers.has(uid)) {
      Object.assign(attributesOf(computerPlayer), { [LEVEL]: 60, [POWER]: 200_000 });
      for (const hero of Object.values(heroesOf(computerPlayer))) Object.assign(hero, { level: 90, star: 8 });
      teamsOf(computerPlayer)[CONQUEST] = `${Object.keys(heroesOf(computerPlayer)).slice(0, 5).join(',')},-1`;
    }
    computerPlayers.set(uid, computerPlayer);
    return computerPlayer;
  };
  Object.assign(server, { playerByUid: (uid: number) => (uid === player.uid ? player : computerPlayerBy(uid)) });
  // Set before the first check, because `bringDueWave` waits for the computer players and fixes
  // the heroes' health when it places the wave.
  simulationOf(server).count = 40;
  const health = () => list().map(({ godHeroState }) => godHeroState);
  const passHours = (hours: number) => {
    // Ten hours are 120 steps of 300 seconds. Each step runs one check, which sends at most one
    // computer player, since 300 is also a multiple of the 10 seconds between marches.
    for (let step = 0; step < hours * 12; step++) pass(300);
  };
  pass(5);
  passHours(10);
  expect(Math.min(...health())).toBeGreaterThan(2000);
  expect(Math.max(...health())).toBeLessThan(6000);
  passHours(10);
  expect(health()).toEqual([0, 0, 0]);
});

it('legendary heroes last until the evening, even with many hunters', () => {
  const { server, pass, list, go } = enter(FOURTH_CHAPTER, Legends.MISSION);
  pass(5);
  // Changed only after the wave is on the map: the heroes keep the low health meant for a server
  // without computer players (20 average strikes instead of 600), while the strikes that follow
  // count as made on a server that has them.
  Object.assign(server, { computerPlayers: 40 });
  const others = Array.from({ length: 20 }, (_, i) => [100 + i, { score: 1, ts: 1 }]);
  Object.assign(huntsOf(server)[Legends.MISSION].scores, Object.fromEntries(others));
  const health = () => list()[0].godHeroState;
  // `before` is read again after every strike, so each one must take some health, yet none may
  // beat the hero in the first 21 hours.
  for (let before = health(); server.now < FOURTH_CHAPTER + 21 * HOUR; before = health()) {
    go(list()[0]);
    expect(health()).toBeLessThan(before);
    expect(health()).toBeGreaterThan(0);
  }
  pass(HOUR);
  go(list()[0]);
  expect(health()).toBe(0);
});

it('without computer players, one player defeats the legendary heroes, but the last one stays until the evening', () => {
  const { player, server, pass, list, go } = enter(FOURTH_CHAPTER, Legends.MISSION);
  attributesOf(player)[POWER] = 1;
  pass(5);
  // The loop walks over the list as it was before the first strike, so each of the three heroes is
  // struck once.
  for (const one of list()) go(one);
  const health = () => list().map(({ godHeroState }) => godHeroState);
  const [, , last] = health();
  go(list()[2]);
  // More than 100 of the 10,000 points of full health, so above one percent.
  expect(health()[2], 'each strike visibly lowers his health').toBeLessThan(last - 100);
  pass(FOURTH_CHAPTER + 16 * HOUR - server.now);
  expect(health()).toEqual([0, 0, expect.any(Number)]);
  expect(health()[2]).toBeGreaterThan(0);
  pass(HOUR);
  // Nobody struck in this last hour. The third hero falls because `updateHunt` removes the one
  // that `lastHeroToFall` names.
  expect(health()).toEqual([0, 0, 0]);

  // Rounding can leave `spared`, the damage that strikes did not do, slightly below 0. One deadly strike must still be
  // enough to remove the last hero in the evening.
  pass(FOURTH_CHAPTER + DAY - server.now);
  huntsOf(server)[Legends.MISSION].heroes[2].spared = -1e-11;
  // Each strike must lower the last hero's health, even if he had little left when the others fell.
  changeSite(server, huntsOf(server)[Legends.MISSION].heroes[2].key, { health: 1000 });
  for (const one of list()) go(one);
  expect(health()).toEqual([0, 0, expect.any(Number)]);
  expect(health()[2]).toBeLessThan(1000);
  pass(17 * HOUR);
  expect(health()).toEqual([0, 0, 0]);
});

it('coffers lie on the map from the morning until midnight, and each player can open each of them once', () => {
  // `OPENED` is a whole number of days, so this is 8 o'clock, and the 16 hours passed at the end
  // of the test reach midnight.
  const morning = OPENED + 60 * DAY + 8 * HOUR;
  const { player, pass, list, go } = enter(morning, Legends.BOXES);
  pass(0);
  expect(list()).toEqual([]);
  pass(5);
  const [coffer, ...others] = list();
  expect(others.length).toBe(4);
  const gold = () => attributesOf(player)[GOLD];
  const before = gold();
  go(coffer);
  expect(list().map(({ receivePlayerUids }) => receivePlayerUids)).toEqual([[7], [], [], [], []]);
  const after = gold();
  expect(after).toBeGreaterThan(before);
  go(coffer);
  // The second march to the same coffer is still accepted, but it brings no more gold.
  expect(gold()).toBe(after);
  pass(16 * HOUR);
  expect(list()).toEqual([]);
});
