/*
 * Starts complete servers inside the test process and checks what computer players do in them:
 * growth, rankings, legions, wars, chat and the answers that clients get. Most tests take their
 * server from `worldWith`. Time moves by hand. Days pass when a test sets the faked `Date` and
 * calls `runHabits`, while `passSecond` runs the functions that belong to single seconds. Some
 * tests shift `server.clockOffset` instead, which moves the time of one server only. The order of
 * these calls matters, because moving the clock alone simulates nothing.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { attributesOf, LEVEL, WORLD_LEVEL } from '../player/attributes';
import { allOrNothing } from '../core/atOnce';
import { Context } from '../core/Context';
import { answerRequest } from '../core/handlers';
import { readCourt } from '../court/court';
import type { GameServer } from '../core/GameServer';
import { POWER_RANKING } from '../core/Standings';
import { KING_WAR } from '../field/land';
import { marchesOn } from '../field/marches';
import { saveMarch } from '../field/marchUpdates';
import { changeWar } from '../field/warState';
import { marchOfComputerPlayer } from '../field/computerTeams';
import { OWN_REALM } from '../field/realms';
import { heroesOf } from '../heroes/heroes';
import { fightOf } from '../contests/bossFight';
import { runHabits } from './lords';
import { anyComputerPlayer, computerPlayersOf } from './computerPlayers';
import { cityById } from '../cities/cities';
import { handOver } from '../cities/cityWars';
import { messagesOfChannel } from '../social/chat';
import { mailboxOf } from '../social/mailbox';
import { ChatTypeInterface } from '../../src/social/ChatTypeInterface';
import { startServer } from '../main';
import { passSecond } from '../core/seconds';
import { everyLegion, isLegionFull, legionOf } from '../legion/legions';
import { addMember, foundLegion, leaveLegion } from '../legion/membership';
import { FIRST_UID, isComputerPlayer } from '../core/uids';
import { Job } from '../../src/legion/postRules';
import { type Ask, answerOf } from '../testing/answerOf';
import { startSeason } from '../core/season';
import { WAR_MAPS_OPEN_AT } from '../core/warCalendar';
import { dataFolder } from '../testing/dataFolder';
import { worldLevel } from './worldLevel';
import { disguiseMarch } from '../field/otherRealms';
import { logInAs } from '../testing/logInAs';

/**
 * In milliseconds, as `Date` counts. `DAY`, `HOUR` and the `begins` option are in seconds, which
 * is why the tests multiply by 1000 in one direction and divide in the other.
 */
const START = Date.UTC(2030, 0, 1);

// The faked `Date` is global. Without this, a test that starts its server before it fakes the time
// would begin with the clock of the test before it.
afterEach(() => void vi.useRealTimers());

/**
 * Fakes only `Date`, so that real timers and file access still work while the server starts. Each
 * call sets the clock back to `START`, also within one test, so two worlds made one after the
 * other begin at the same moment. The first `runHabits` belongs to the setup: tests begin with a
 * world that has been simulated up to `START`.
 */
async function worldWith(computerPlayers: number) {
  vi.useFakeTimers({ toFake: ['Date'], now: START });
  const server = await startServer({ lords: computerPlayers, begins: START / 1000 });
  onTestFinished(() => server.close());
  runHabits(server);
  return server;
}

it('simulates the same month with the same result twice', async () => {
  // Each call builds a new world and takes it through 30 steps of one day. The second call must
  // not depend on anything that the first left behind in the process, such as a shared random
  // generator or a cache that changes results.
  const month = async () => {
    const server = await worldWith(200);
    for (let day = 1; day <= 30; day++) {
      vi.setSystemTime(START + day * DAY * 1000);
      runHabits(server);
    }
    // Compare the power ranking and one hero of each computer player.
    return [
      server.standings.top(POWER_RANKING, 200),
      computerPlayersOf(server).map((computerPlayer) => Object.values(heroesOf(computerPlayer)).at(-1)),
    ];
  };
  const first = await month();
  expect(await month()).toEqual(first);
});

// Both servers read the same faked clock, so they are always at the same time. They differ only in
// how often `runHabits` is called: 30 times for one, once for the other.
it('gives computer players the same growth while the server is stopped as while it runs', async () => {
  const running = await worldWith(60);
  const stopped = await worldWith(60);
  const before = running.standings.top(POWER_RANKING, 60);
  for (let day = 1; day <= 30; day++) {
    vi.setSystemTime(START + day * DAY * 1000);
    runHabits(running);
  }
  // The first call since `START` for this server, so it has to make up for all 30 days at once.
  runHabits(stopped);
  // Compare only levels and heroes. Results of actions, such as contests, exist only where the server was running.
  const grown = (server: GameServer) =>
    computerPlayersOf(server).map((computerPlayer) => [
      attributesOf(computerPlayer)[LEVEL],
      Object.values(heroesOf(computerPlayer)).map(({ id, level, star }) => [id, level, star]),
    ]);
  expect(grown(stopped)).toEqual(grown(running));
  // Two worlds without any growth would also be equal, so this checks that the strongest player
  // has gained power.
  expect(stopped.standings.top(POWER_RANKING, 1)[0].score[0]).toBeGreaterThan(before[0].score[0]);
  const levels = computerPlayersOf(stopped).map((computerPlayer) => attributesOf(computerPlayer)[LEVEL]);
  // After a month there must be both weak and strong computer players: at least one below level 10
  // and at least one above level 40.
  expect([Math.min(...levels) < 10, Math.max(...levels) > 40]).toEqual([true, true]);
});

it('derives the level of the world from the leading players; earlier events keep their earlier level', async () => {
  const server = await worldWith(60);
  const first = worldLevel(server);
  const levels: number[] = [];
  for (const day of [10, 20, 40]) {
    vi.setSystemTime(START + day * DAY * 1000);
    runHabits(server);
    levels.push(worldLevel(server));
  }
  // The second argument is a time in seconds. Asked on day 40 for the level at `START`, the server
  // must still give the value that it gave at `START`.
  expect([levels.at(-1)! > first, worldLevel(server, START / 1000)]).toEqual([true, first]);
  // Compares with a sorted copy, because `sort` changes the array itself. The level may stay the
  // same between two measurements but may not fall.
  expect(levels).toEqual([...levels].sort((a, b) => a - b));
  const player = logInAs(server, 'livia');
  const context = new Context(server, player);
  expect(answerOf('ProtoPlayer_PlayerSyncLocalAttrReq', {}, context)).toMatchObject({
    attrs: { [WORLD_LEVEL]: levels.at(-1) },
  });
});

it("measures bosses and the world's level only when all computer players exist and have caught up", async () => {
  // The world begins at 10:00 on its second calendar day, not at midnight. This test does not use
  // `worldWith`, because that would call `runHabits` before the first measurement.
  const begins = START + (DAY + 10 * HOUR) * 1000;
  vi.useFakeTimers({ toFake: ['Date'], now: begins });
  const server = await startServer({ lords: 40, begins: begins / 1000 });
  onTestFinished(() => server.close());
  const player = logInAs(server, 'livia');
  const army = () => answerOf('ProtoWorldBoss_DemonArmyTrialInfoReq', {}, new Context(server, player));
  // The order is the point of this test. The first `passSecond` runs when the clock has jumped but
  // the computer players have not caught up yet. Strengths fixed at that moment would come from
  // players who are too weak. Only after `runHabits` and another second are the values read. They
  // are the boss's life, the army's total and the level of the world.
  const strengths = (day: number) => {
    vi.setSystemTime(begins + day * DAY * 1000);
    passSecond(server);
    expect(army().addUpDamage, 'a new army is never shown as defeated').toBeLessThan(army().sumHp);
    runHabits(server);
    passSecond(server);
    return [fightOf(server).life, army().sumHp, worldLevel(server)];
  };
  // Largest factor by which each value of `strengths` may change in two days. The average power of computer players is
  // computed from a random sample, so the values differ a little.
  const chance = [3, 3, 1.1];
  for (const day of [0, 30]) {
    const first = strengths(day);
    // Takes the larger of both ratios, so that a rise and a fall count alike: from 100 to 50 and
    // from 50 to 100 both give 2. A factor is therefore never below 1.
    const changes = strengths(day + 2).map((next, i) => Math.max(next / first[i], first[i] / next));
    // Keeps the factors that are too large instead of a yes or no, so that a failure shows their
    // values.
    expect(changes.filter((change, i) => change > chance[i])).toEqual([]);
  }
});

it('shows profiles of computer players, but lets no client log in as one', async () => {
  const server = await worldWith(5);
  const player = logInAs(server, 'livia');
  const [computerPlayer] = computerPlayersOf(server);
  const context = new Context(server, player);
  expect(answerOf('ProtoPlayer_PlayerOtherPlayerInfoReq', { uid: BigInt(computerPlayer.uid) }, context)).toMatchObject({
    lv: attributesOf(computerPlayer)[LEVEL],
    mostHeros: expect.arrayContaining([expect.objectContaining({ power: expect.any(Number) })]),
  });
  expect(
    answerOf('ProtoPlayer_PlayerComparePlayerReq', { otherPlayerUid: BigInt(computerPlayer.uid) }, context),
  ).toMatchObject({
    playerInfos: [
      { playerUid: player.uid },
      { playerUid: computerPlayer.uid, factionLv: expect.any(Number), weaponLv: 1 },
    ],
  });
  expect(() => logInAs(server, '', '')).toThrow('refused');
});

it('shows players of all four servers in a season, as in the rankings', async () => {
  const server = await worldWith(5);
  startSeason(server);
  const player = logInAs(server, 'livia');
  const ask: Ask = (name, request) => answerOf(name, request, new Context(server, player));
  const { rank } = ask('ProtoCrossRank_CrossRankInfoReq', { rankType: 1, count: 50 });
  // The first 50 places must include players of each of the four servers, otherwise the loop below
  // would not test them all.
  expect(new Set(rank!.templateRank.map(({ serverId }) => serverId)).size).toBe(4);
  for (const { playerUid, name, icon, serverId } of rank!.templateRank) {
    const shown = ask('ProtoPlayer_PlayerOtherPlayerInfoReq', { uid: BigInt(playerUid) });
    // The ranking writes an icon with `:0` after it, while the profile gives the icon alone, so
    // the ending is added before comparing.
    expect([shown.name, `${shown.icon}:0`, shown.serverId]).toEqual([name, icon, serverId]);
    const [hero] = shown.mostHeros;
    const request = { otherPlayerUid: BigInt(playerUid), heroUid: BigInt(hero.heroUid) };
    expect(ask('ProtoHero_HeroGetOtherPlayerHeroInfoReq', request).heroInfo!.defId).toBe(hero.defId);
  }
});

it("sends as many teams of other servers to a season's war as players bring, and never only a few", async () => {
  const server = await worldWith(20);
  startSeason(server);
  passSecond(server);
  // Moves the clock forward to the next opening, never back. Three hours after the opening this
  // gives (-3 + 24) % 24 = 21 hours, and two hours before it (2 + 24) % 24 = 2 hours.
  server.clockOffset += (WAR_MAPS_OPEN_AT - (server.now % DAY) + DAY) % DAY;
  passSecond(server);
  const [computerPlayer] = computerPlayersOf(server);
  // Saves copies of one computer player's march as teams of the own realm, waits two minutes and
  // counts the teams from other realms. The keys start at 0 in each call, so the second call uses
  // the keys 0 and 1 again. The result is the number on the map at that time, not the number that
  // has newly come.
  const bring = (teams: number) => {
    for (let i = 0; i < teams; i++) {
      const march = marchOfComputerPlayer(computerPlayer, server.now);
      const leader = { ...march.leader, uid: FIRST_UID, side: OWN_REALM };
      saveMarch(server, { ...march, key: `${i}`, map: KING_WAR, leader });
    }
    for (let i = 0; i < 120; i++) {
      server.clockOffset++;
      passSecond(server);
    }
    return Object.values(marchesOn(server, KING_WAR)).filter(({ leader }) => leader.side !== OWN_REALM).length;
  };
  // The calls run from left to right on the same server. For 2 teams the others still send 18, the
  // smallest number expected here; for 30 teams they send 30.
  expect([bring(2), bring(30)]).toEqual([18, 30]);
});

it('shows the leader and the heroes of teams from other servers on the field map', async () => {
  const server = await worldWith(5);
  // The test does not save this march on the server. The requests below carry only the leader's
  // uid and the march's key, and the answers must fit the march all the same.
  const march = disguiseMarch(marchOfComputerPlayer(computerPlayersOf(server)[0], server.now), 3);
  const player = logInAs(server, 'livia');
  const ask: Ask = (name, request) => answerOf(name, request, new Context(server, player));
  const uid = BigInt(march.leader.uid);
  expect(ask('ProtoPlayer_PlayerOtherPlayerInfoReq', { uid })).toMatchObject({ name: march.leader.name, serverId: 3 });
  const { heroInfos } = ask('ProtoGroups_GroupsGetHeroInfoReq', { playerUid: uid, heroUidStr: march.key });
  expect(heroInfos.map(({ heroUid, heroId }) => [Number(heroUid), heroId])).toEqual(
    march.team.map((member) => [member.uid, member.id]),
  );
  const [{ uid: heroUid, id }] = march.team;
  const hero = ask('ProtoHero_HeroGetOtherPlayerHeroInfoReq', { otherPlayerUid: uid, heroUid: BigInt(heroUid) });
  expect(hero.heroInfo!.defId).toBe(id);
});

it("raises the level of computer players' legions as soon as they have earned it", async () => {
  const server = await worldWith(40);
  passSecond(server);
  const [legion] = everyLegion(server);
  // Gives experience without going through the code that normally adds it, so the level is out of
  // date until the simulation runs again.
  Object.assign(legion, { level: 1, exp: 3000 });
  vi.setSystemTime(START + DAY * 1000);
  runHabits(server);
  expect(legion.level).toBeGreaterThan(1);
});

it("always keeps places for new players in computer players' legions, and founds another when players fill them", async () => {
  const server = await worldWith(60);
  passSecond(server);
  const legion = () => everyLegion(server)[0];
  const members = () => Object.values(legion().members);
  legion().level = 1;
  const [away, here] = ['away', 'here'].map((passport) => logInAs(server, passport));
  for (const player of [away, here]) addMember(server, legion(), player);
  // `seen` is in seconds. From here on, one of the two players counts as inactive, and the other
  // does not.
  legion().members[away.uid].seen -= 15 * DAY;
  for (let second = 0; second < 4; second++) passSecond(server);
  const legions = () => [away, here].map((player) => legionOf({ server, player })?.name);
  expect([members().length, legions()], 'computer players leave first').toEqual([17, [legion().name, legion().name]]);

  // Empties all other legions, so that there are computer players without a legion. `Object.keys`
  // makes a list first, so members can leave during the loop.
  for (const other of everyLegion(server).slice(1))
    for (const uid of Object.keys(other.members)) leaveLegion(server, other, server.playerByUid(Number(uid))!);
  const free = computerPlayersOf(server).filter((player) => !legionOf({ server, player }));
  for (const computerPlayer of free.slice(0, 3)) addMember(server, legion(), computerPlayer);
  // Adding three has brought the legion from 17 to 20 members. Now nobody holds `Job.MEMBER` any
  // more, and in the next second the inactive player loses his place instead of a computer player,
  // which leaves 19.
  for (const member of members()) if (member.job === Job.MEMBER) member.job = Job.CAPTAIN;
  passSecond(server);
  expect(legions()).toEqual([undefined, legion().name]);
  expect(mailboxOf(away, server.now).mails.map(({ title }) => title)).toContain(`Your place in ${legion().name}`);
  expect([members().length, everyLegion(server).map(({ name }) => name)]).toEqual([19, [legion().name, 'Wolfoath']]);
});

it("computer players leave a player's full legion for new members, except in a war, and found others when its players are inactive", async () => {
  const server = await worldWith(60);
  const pass = (seconds: number) => Array.from({ length: seconds }).forEach(() => passSecond(server));
  pass(1);
  const [ofComputerPlayers, ...others] = everyLegion(server);
  ofComputerPlayers.level = 5;
  for (const other of others)
    for (const uid of Object.keys(other.members)) leaveLegion(server, other, server.playerByUid(Number(uid))!);
  const [founder, friend] = ['founder', 'friend'].map((passport) => logInAs(server, passport));
  const own = foundLegion(server, founder, { name: 'Foragers', tag: 'FOR', flag: '1:1:#ffffff' });
  const free = () => computerPlayersOf(server).filter((player) => !legionOf({ server, player }));
  // The founder, his friend and 18 computer players make 20 members, the number that must not
  // change during the wars below.
  for (const player of [friend, ...free().slice(0, 18)]) addMember(server, own, player);
  const size = () => Object.keys(own.members).length;
  changeWar(server).start = server.now;
  pass(2);
  expect(size(), 'in the King War').toBe(20);
  changeWar(server).start = 0;
  const fighters = computerPlayersOf(server).filter(({ uid }) => own.members[uid]);
  // Enters the legion's computer players as troops in a city, so that they are fighting there
  // although the King War is over.
  cityById(server, 1)!.troops = fighters.map(({ uid: player }) => ({ player, group: 0, side: 1, power: 1 }));
  pass(4);
  expect(size(), 'in a war for a city').toBe(20);
  cityById(server, 1)!.troops = [];
  pass(4);
  // Ten days are less than the two weeks after which players count as inactive here, so both
  // players must keep their places.
  for (let day = 1; day <= 10; day++) {
    vi.setSystemTime(START + day * DAY * 1000);
    runHabits(server);
  }
  expect([size(), !!own.members[founder.uid], !!own.members[friend.uid]], 'no other computer player joins').toEqual([
    19,
    true,
    true,
  ]);

  // Players have taken all other places, and no computer player is free to found another legion.
  for (const computerPlayer of free()) addMember(server, own, computerPlayer);
  // Jobs with a number above `CAPTAIN` become `CAPTAIN`, and lower numbers stay as they are.
  for (const member of Object.values(ofComputerPlayers.members)) member.job = Math.min(member.job, Job.CAPTAIN);
  [own.level, ofComputerPlayers.level] = [10, 1];
  pass(8);
  expect(everyLegion(server)).toHaveLength(2);
  // The same eight seconds as before now lead to a third legion. Only the clock has changed, to 15
  // days after `START`.
  vi.setSystemTime(START + 15 * DAY * 1000);
  pass(8);
  expect(everyLegion(server), 'the players have been inactive for two weeks').toHaveLength(3);
});

it("computer players in a player's legion make room for ten new members at once, but not for many", async () => {
  const server = await worldWith(60);
  passSecond(server);
  for (const other of everyLegion(server))
    for (const uid of Object.keys(other.members)) leaveLegion(server, other, server.playerByUid(Number(uid))!);
  const newPlayer = (passport: string) => {
    const player = logInAs(server, passport);
    attributesOf(player)[LEVEL] = 10;
    return player;
  };
  const own = foundLegion(server, newPlayer('founder'), { name: 'Foragers', tag: 'FOR', flag: '1:1:#ffffff' });
  for (const computerPlayer of computerPlayersOf(server).slice(0, 18)) addMember(server, own, computerPlayer);
  // Joins through the request that a client sends, not with `addMember`, so that the rules for
  // joining apply too.
  const join = (passport: string) => {
    const context = new Context(server, newPlayer(passport));
    allOrNothing(() => answerRequest('ProtoFaction_FactionJoinReq', { factionUid: own.uid, state: 1 }, context));
  };
  // All ten friends join within the same second.
  for (let i = 0; i < 10; i++) join(`friend ${i}`);
  // Unlike the ten friends, these accounts come one per second and only while there is a place.
  // The computer players get time to react after each of them.
  for (let i = 0; i < 20; i++) {
    if (!isLegionFull(own)) join(`second account ${i}`);
    passSecond(server);
  }
  // More than 5 of the 18 computer players must still be there, however many accounts have tried
  // to join.
  expect(Object.keys(own.members).map(Number).filter(isComputerPlayer).length).toBeGreaterThan(5);
});

it('lists each computer player in one legion only, and repairs the lists of older worlds', async () => {
  const data = dataFolder();
  const server = await startServer({ data, lords: 40 });
  const player = logInAs(server, 'livia');
  const own = foundLegion(server, player, { name: 'Foragers', tag: 'FOR', flag: '1:1:#ffffff' });
  vi.useFakeTimers({ toFake: ['Date'] });
  for (let day = 0; day < 20; day++) {
    // `Date.now()` is already faked here, so each round adds one day to the round before.
    vi.setSystemTime(Date.now() + DAY * 1000);
    runHabits(server);
  }
  passSecond(server);
  const members = (one: GameServer) => everyLegion(one).flatMap((legion) => Object.keys(legion.members));
  const before = members(server);
  expect([before.length > 30, new Set(before).size]).toEqual([true, before.length]);
  const [, other] = everyLegion(server);
  // Writes a computer player of another legion straight into this one, which makes a world with a
  // double entry. `before` was read earlier, so after loading, the entry must be gone from this
  // legion and still be in the other.
  own.members[Object.keys(other.members)[0]] = { ...own.members[player.uid], job: Job.MEMBER };
  server.world.save();
  await server.close();
  const next = await startServer({ data, lords: 40 });
  onTestFinished(() => next.close());
  passSecond(next);
  expect(members(next)).toEqual(before);
});

it('continues with fewer computer players: the surplus ones become inactive and leave the rankings', async () => {
  const data = dataFolder();
  const before = await startServer({ data, lords: 60 });
  runHabits(before);
  passSecond(before);
  await before.close();
  // Opens the same data folder with 12 computer players instead of 60. The first server had to be
  // closed before, so that its world is on disk.
  const server = await startServer({ data, lords: 12 });
  runHabits(server);
  expect(server.standings.top(POWER_RANKING, 60)).toHaveLength(12);
  const members = everyLegion(server).flatMap((legion) => Object.keys(legion.members));
  // Legions still list more than 12 members, so surplus computer players keep their membership.
  // Each uid in the lists must still lead to a player.
  expect([members.length > 12, members.every((uid) => server.playerByUid(Number(uid)))]).toEqual([true, true]);
  await server.close();
  const withoutComputerPlayers = await startServer({ data, lords: 0 });
  onTestFinished(() => withoutComputerPlayers.close());
  runHabits(withoutComputerPlayers);
  expect(anyComputerPlayer(withoutComputerPlayers, () => 0)).toBeNull();
});

it('lets a computer player as king use the powers of the court', async () => {
  const server = await worldWith(40);
  passSecond(server);
  passSecond(server);
  expect(readCourt(server)).toMatchObject({ isActive: true, posts: { 1: { uid: expect.any(Number) } } });
});

it('lets computer players write in the chat, so that it is not empty for the first player', async () => {
  const server = await worldWith(40);
  const chatTexts = () => messagesOfChannel(server, ChatTypeInterface.CHAT_TYPE_WORLD).map(({ text }) => text);
  const before = chatTexts();
  vi.setSystemTime(START + HOUR * 1000);
  runHabits(server);
  expect([before.length, chatTexts().length]).toEqual([96, 100]);
  // No text may occur twice among the latest 50 messages.
  expect(new Set(chatTexts().slice(-50)).size).toBe(50);
});

it('removes the computer players of the last owner when a city changes its legion', async () => {
  const server = await worldWith(60);
  passSecond(server);
  const city = cityById(server, 1)!;
  const pushToAll = vi.spyOn(server, 'pushToAll');
  for (const { uid } of everyLegion(server).slice(0, 2)) handOver(server, city, uid);
  // The server also pushes other messages, so only those about a change of owner count. The first
  // belongs to the first handover and the second to the next one.
  const [first, second] = pushToAll.mock.calls
    .filter(([name]) => name === 'ProtoCityWar_CityWarBroadAutoChangeReq')
    .map(([, body]) => (body as { citys: Record<number, { units: Record<string, object> }> }).citys[city.id].units);
  const uidsWith = (units: Record<string, object>, how: string) =>
    Object.keys(units).filter((uid) => how in units[uid]);
  // Without this check, the comparison below would also succeed with two empty lists.
  expect(uidsWith(first, 'addIds').length).toBeGreaterThan(0);
  // The second handover must remove exactly the units that the first one added, otherwise clients
  // would go on showing those of the former owner.
  expect(uidsWith(second, 'delIds')).toEqual(uidsWith(first, 'addIds'));
});
