/*
 * Drives the handlers for reputation, military ranks, frames, gift codes, settings and login
 * through real requests against a fresh player. Most tests share the `player`, `server` and
 * `context` that are rebuilt before each one, and move time by changing `server.now`. The handler
 * modules are imported for their side effect of registering themselves.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { DAY } from '../../src/core/day';
import type { RequestName } from '../../src/proto/Proto';
import { ItemId } from '../../src/core/testing/ids';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import { bonusesOf } from '../player/bonuses';
import { Context } from '../core/Context';
import './frameRequests';
import './login';
import './military';
import './profileRequests';
import './reputation';
import '../player/signRequests';
import type { Player } from '../core/Player';
import { heroesOf } from '../heroes/heroes';
import { shownVip } from '../player/preferences';
import { bagOf } from '../player/rewards';
import { newPlayer } from '../testing/newPlayer';
import { testPlayer } from '../testing/testPlayer';
import { replyTo } from '../testing/answerOf';
import { type TestServer, worldOf } from '../testing/worldOf';

let player: Player;
let server: TestServer;
let context: Context;

beforeEach(() => {
  player = newPlayer(7);
  server = worldOf(() => [player], { now: 1_000_000 });
  context = new Context(server, player);
  // A fixed roll makes reputation gains repeatable: 0.5 becomes 5000 out of 10,000, which is then
  // compared with the rate of the current stage.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
});

/**
 * Only the middle of the name is passed: "TitleInfo" becomes "ProtoPlayer_PlayerTitleInfoReq".
 */
const ask = (name: string, body = {}): any => replyTo(`ProtoPlayer_Player${name}Req` as RequestName, body, context);

it('raises reputation stage by stage, keeps surplus experience for the next level, and unlocks frames', () => {
  bagOf(player)[ItemId.LETTER_OF_PRAISE] = 1000;
  const steps = Array.from({ length: 10 }, () => ask('UpgradePrestige'));
  // The ninth payment fills level 1 exactly, so level 2 starts with no experience left over.
  expect(steps[8]).toEqual({ nowLv: 2, nowExp: 0 });
  expect(ask('TitleInfo').playerTitle.find((frame: { titleId: number }) => frame.titleId === 2).state).toBe(1);
  // The refusal after the last stage ends the loop. The limit of 1000 steps only keeps it from
  // running on if no refusal comes.
  while (steps.length < 1000) {
    try {
      steps.push(ask('UpgradePrestige'));
    } catch {
      break;
    }
  }
  // At the highest level experience stops at the full span instead of carrying over.
  expect(steps.at(-1), 'the highest level with full experience').toEqual({ nowLv: 10, nowExp: 480 });
  expect(() => ask('UpgradePrestige')).toThrow('refused');
});

it('promotes a player at the last star, and gives the reward of each rank once a day', () => {
  bagOf(player)[ItemId.WAR_MEDAL] = 100;
  const ids = new Set(Array.from({ length: 10 }, () => ask('UpgradeMilitary').nowId));
  // The set drops repeated ids. After 103 comes 200, so the promotion leads to a new group of ids
  // and not to 104.
  expect([...ids]).toEqual([100, 101, 102, 103, 200]);
  expect(ask('MilitaryInfo').reward).toBe('1,1');
  ask('MilitaryDayReward', { id: 100 });
  expect(() => ask('MilitaryDayReward', { id: 100 })).toThrow('refused');
  // The text holds one flag for each rank reached, and 0 marks a reward already taken today.
  // Claiming for rank 100 clears only the first flag.
  expect(ask('MilitaryInfo').reward).toBe('0,1');
  server.now += DAY;
  expect(ask('MilitaryInfo').reward).toBe('1,1');
});

it('allows frames only after their activation; their bonus ends when they expire', () => {
  const hasBonus = () => bonusesOf(player, 'heroes').includes('maxhp_0_150_0');
  expect(() => ask('UseTitle', { titleId: 4 })).toThrow('refused');
  expect(hasBonus()).toBe(false);
  ask('ActivateTitle', { titleId: 4 });
  expect(hasBonus()).toBe(true);
  expect(ask('UseTitle', { titleId: 4 })).toEqual({ titleId: 4 });
  // Eight days outlast the frame, which must then disappear both as the frame in use and as a
  // source of bonuses.
  server.now += 8 * DAY;
  expect(ask('TitleInfo').titleId).toBe(0);
  expect(hasBonus()).toBe(false);
});

it("accepts a gift code once, and developers' codes only on a server for developers", () => {
  ask('ActivateGift', { code: ' welcome ' });
  expect(bagOf(player)[ItemId.LETTER_OF_PRAISE]).toBe(10);
  // Each code fails for its own reason: the first was redeemed above in small letters with spaces,
  // the second does not exist, and the third needs a developers' server.
  for (const code of ['WELCOME', 'toString', 'ARMOURY']) expect(() => ask('ActivateGift', { code })).toThrow('refused');
  server.forDevelopers = true;
  ask('ActivateGift', { code: 'ARMOURY' });
});

it('hides the VIP level if the player wants it', () => {
  attributesOf(player)[VIP_LEVEL] = 5;
  const shown = [1, 2].map((checkStatus) => {
    replyTo('ProtoServer_SetSystemConfigurationReq', { defineType: 3, checkStatus }, context);
    return shownVip(player);
  });
  // Status 1 of setting 3 shows the level and status 2 hides it, while the attribute itself stays
  // 5.
  expect(shown).toEqual([5, 0]);
});

it.each([
  ['who follows the official account', 'ActivateGift', { code: 'follower' }, 50],
  ['who has bound a phone', 'BindPhoneReward', {}, 50],
  ['who has rated the game', 'GetComRwdSign', { key: 'guideUserRatings' }, 100],
])('rewards a player once %s', (_who, name, request, gold) => {
  const before = attributesOf(player)[GOLD];
  // The phone and rating rewards are refused without an edition that has apps, as the next test
  // shows.
  server.editions = [105];
  ask(name, request);
  expect(attributesOf(player)[GOLD] - before).toBe(gold);
  expect(() => ask(name, request)).toThrow('refused');
});

it('rewards bound phones and ratings only where players use an app', () => {
  expect(() => ask('BindPhoneReward')).toThrow('refused');
  expect(() => ask('GetComRwdSign', { key: 'guideUserRatings' })).toThrow('refused');
});

it('uses only the rules of its own channels, whatever a page reports; heroes keep their learned skills', () => {
  // These names hide the shared ones, and this `ask` takes the full request name.
  const { player, server, ask } = testPlayer();
  const [hero] = Object.values(heroesOf(player));
  hero.rank = 3;
  const login = (edition: number) => ask('ProtoPlayer_PlayerLoginReq', { edition, loginAdd: '' });
  // The page reports 111, but the server does not list that channel yet, so the player gets
  // edition 0.
  expect(login(111)).toMatchObject({ edition: '0' });
  expect(hero.skills).toEqual([1, 0, 0, 0]);
  server.editions = [111];
  // Now the server lists only 111, which wins although the page reports 0. The hero's skills then
  // follow the rules of that edition.
  expect(login(0)).toMatchObject({ edition: '111' });
  expect(hero.skills).toEqual([1, 1, 1, 0]);
  // The player keeps the rules of his first distribution channel (platform through which the game is offered), even if
  // he now uses another one.
  server.editions = [101, 111];
  expect(login(101)).toMatchObject({ edition: '111' });
});
