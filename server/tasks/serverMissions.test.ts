/*
 * Two players, Anna and Boris, share the missions of one server whose clock the tests set by hand.
 * Requests go through `ask`, so claims pass the same checks as those of a client, while deeds,
 * cities and levels are changed directly. The last test starts a whole server instead, to let
 * computer players do the counting.
 */
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { DAY, GAME_DAY_START } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { ItemId } from '../../src/core/testing/ids';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { cityById, everyCity, isNormal } from '../cities/cities';
import { Context } from '../core/Context';
import { countDeed, Deed } from './deeds';
import { openStages } from '../campaign/campaign';
import { countTogether, WorldDeed } from './sharedProgress';
import '../social/rankings';
import './tasks';
import { sendAtLogin } from '../core/handlers';
import { runHabits } from '../lords/lords';
import { mailboxOf } from '../social/mailbox';
import { startServer } from '../main';
import { settleEndedPeriods } from '../core/periods';
import type { Player } from '../core/Player';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { type TestServer, worldOf } from '../testing/worldOf';

const OPENED = 20_000 * DAY;
/** Indexes in `players`. */
const ANNA = 0;
const BORIS = 1;
/** Kinds of missions. */
const CITY = 3;
const SERVER = 4;
/**
 * A refused request yields the number of a text, an accepted one the reply object.
 */
const refused = expect.any(Number);

let players: Player[];
let server: TestServer;

beforeEach(() => {
  players = [7, 8].map(newPlayer);
  // Shared goals are multiplied by the number of computer players: mission 101 asks for 5
  // victories, so its goal here is 5 * 2 = 10. On day 20 the first chapter has begun, but the
  // second has not.
  server = worldOf(() => players, { now: OPENED + 20 * DAY, openedAt: OPENED, computerPlayers: 2 });
});

const context = (who: number) => new Context(server, players[who]);
const ask = <N extends RequestName>(who: number, name: N, request?: Init<Request<N>>) =>
  answerOf(name, request, context(who));
const info = (who: number) => ask(who, 'ProtoMission_MissionGetAllMissionInfoReq');
const mission = (who: number, id: number) => info(who).allMissionData[SERVER].missionData[id];
const claim = (who: number, mId: number, type = SERVER) =>
  ask(who, 'ProtoMission_MissionAcqServerMissionRewardReq', { type, mId });
const claimChapter = (who: number, chapter: number) =>
  ask(who, 'ProtoMission_MissionAcqServerMissionChapterRewardReq', { chapter });

it('all players advance a shared mission together, and each is rewarded once', () => {
  countDeed(context(ANNA), Deed.BATTLE_WON, 6);
  expect(mission(BORIS, 101)).toMatchObject({ progress: 6, totalProgress: 10, status: 0 });
  expect(claim(ANNA, 101)).toEqual(refused);
  // 6 + 9 would be 15, but the count stops at the goal of 10.
  countDeed(context(BORIS), Deed.BATTLE_WON, 9);
  for (const who of [ANNA, BORIS]) {
    const gold = attributesOf(players[who])[GOLD];
    expect(claim(who, 101)).toEqual({ type: SERVER, mId: 101 });
    expect(claim(who, 101), 'twice').toEqual(refused);
    expect(attributesOf(players[who])[GOLD]).toBe(gold + 100);
  }
  // The other mission of the chapter counts each player's own level.
  expect(claimChapter(ANNA, 1)).toBe(Text.CONDITIONS_NOT_MET);
  attributesOf(players[ANNA])[LEVEL] = 10;
  expect(claimChapter(ANNA, 1)).toEqual({ chapter: 1 });
  expect(claimChapter(ANNA, 1), 'twice').toEqual(refused);
  expect(claimChapter(BORIS, 1), 'below the level').toEqual(refused);
  // Status 2 is a taken reward. For Boris it stays 0, as chapter rewards are claimed by each
  // player for himself.
  expect([info(ANNA).chapterReward[0], info(BORIS).chapterReward[0]]).toEqual([2, 0]);
});

it('a chapter counts and gives rewards from its first morning on', () => {
  const cities = everyCity(server).filter(({ id }) => isNormal(id));
  // Held cities are counted whenever the progress is read, so setting an owner is enough and no
  // deed has to be counted.
  for (const { id } of cities.slice(0, 6)) cityById(server, id)!.owner = 5;
  expect(mission(ANNA, 202)).toMatchObject({ progress: 6, status: 1 });
  countTogether(server, Deed.GAVE_TO_LEGION, 100);
  // Mission 202 has reached its goal, yet a claim also needs its chapter to have begun.
  expect([claim(ANNA, 202), claimChapter(ANNA, 2)]).toEqual([refused, refused]);
  server.now = OPENED + 21 * DAY + GAME_DAY_START;
  // The 100 donations came before the chapter began and were not added to it.
  expect(mission(ANNA, 201)).toMatchObject({ progress: 0 });
  expect(claim(ANNA, 202)).toEqual({ type: SERVER, mId: 202 });
  server.now += 30 * DAY;
  countTogether(server, WorldDeed.LEGENDS_BEATEN, 99);
  // The 99 are cut to the goal of 6. Goals of world deeds are not multiplied by the computer
  // players.
  expect(mission(ANNA, 401)).toMatchObject({ progress: 6, status: 1 });
});

it('sends unclaimed rewards once when the chapters end, and nothing to later players', () => {
  countDeed(context(ANNA), Deed.BATTLE_WON, 10);
  // Opening city 2 means that city 1 is cleared, which makes the first city mission claimable.
  openStages(players[ANNA], 2, 0);
  const held = everyCity(server).filter(({ id }) => isNormal(id));
  for (const city of held.slice(0, 6)) city.owner = 5;
  settleEndedPeriods(server);
  // Leaves out the first mail in the box, so that the later ones are compared.
  const mailsOf = (who: number) => Object.values(mailboxOf(players[who], server.now).mails).slice(1);
  server.now = OPENED + 40 * DAY + GAME_DAY_START;
  // The clock is now past the last chapter, so this saves the world counts. It must come before
  // the cities lose their owners, or the missions for held cities would fall back to 0.
  settleEndedPeriods(server);
  for (const city of held) city.owner = 0;
  // A player created at or after the end is marked as settled, but gets no mail.
  players[BORIS].record.created = server.now;
  expect(claim(ANNA, 1, CITY), 'claimable until the mail is sent').toEqual({ type: CITY, mId: 1 });
  // Anna logs in twice to show that the second login sends nothing more.
  for (const who of [ANNA, ANNA, BORIS]) sendAtLogin(context(who));
  expect(mailsOf(ANNA)).toMatchObject([{ rewards: `3:${GOLD}:100,3:${ItemId.WAR_CHRONICLE}:3` }]);
  expect(mailsOf(BORIS)).toEqual([]);
  expect(mission(BORIS, 101)).toMatchObject({ status: 1 });
  // Mission 101 still shows as claimable for Boris, but settled players are refused before the
  // status is checked.
  expect([claim(ANNA, 101), claim(ANNA, 1, CITY), claim(BORIS, 101)]).toEqual([refused, refused, refused]);
});

it('rewards cleared cities of the campaign, and shows how many players have cleared them', () => {
  expect(claim(ANNA, 1, CITY)).toEqual(refused);
  // With city 3 open, cities 1 and 2 are cleared: enough for mission 2, not for mission 3.
  openStages(players[ANNA], 3, 0);
  expect([claim(ANNA, 2, CITY), claim(ANNA, 2, CITY), claim(ANNA, 3, CITY)]).toEqual([
    { type: CITY, mId: 2 },
    refused,
    refused,
  ]);
  const nums = ask(BORIS, 'ProtoInstance_InstanceGetCrossNumReq', { cityIds: [1, 2, 3] });
  expect(nums).toEqual({ nums: { 1: 1, 2: 1, 3: 0 } });
});

it('computer players help to finish a chapter in time', async () => {
  // Port 0 lets the system pick a free port.
  const world = await startServer({ port: 0, lords: 20 });
  onTestFinished(() => world.close());
  const progress = () => world.world.look('serverMissions', () => ({}) as Record<string, number>)[101] ?? 0;
  // In a new world, computer players make up for the last day at once.
  runHabits(world);
  expect(progress()).toBeGreaterThan(5);
  // The goal is 5 * 20 = 100, from the 20 computer players.
  expect(progress()).toBeLessThan(100);
  // Computer players spread their share over the first 60% of a chapter, so two more days are
  // enough.
  for (let day = 0; day < 2; day++) {
    world.clockOffset += DAY;
    runHabits(world);
  }
  // The amounts are random, but the cap at the goal makes the final count exact.
  expect(progress()).toBe(100);
});
