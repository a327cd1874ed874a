/*
 * Plays monster hunts against a started server, through the requests that a client would send, and
 * then reads the hunter's state directly. `field` starts the server, `lord` logs in a player with
 * a strong team, and `later` lets time pass. A monster has to be summoned before `march`, because
 * the march looks up its target on the field map. The march itself gets ahead only while `later`
 * runs, so results are checked after it.
 */
import { expect, it, onTestFinished } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { ItemId } from '../../src/core/testing/ids';
import type { RequestName } from '../../src/proto/Proto';
import { attributesOf, GOLD, LEVEL, STAMINA } from '../player/attributes';
import { Context } from '../core/Context';
import { dailyCountsOf, nextDay } from '../core/daily';
import './monsterHunt';
import { hunterOf } from './monsterHunter';
import { cellKey, cellOfKey } from '../../src/fieldmap/grid';
import { MASTER } from '../../src/pve/monsterHunt/hunterRules';
import { marchesOn } from '../field/marches';
import { addSite, siteAt, sitesOf } from '../field/sites';
import { groupsOf, newGroup } from '../troops/groups';
import { heroesOf } from '../heroes/heroes';
import { startServer } from '../main';
import { countInBag } from '../player/rewards';
import { passSecond } from '../core/seconds';
import { answerOf } from '../testing/answerOf';
import { logInAs } from '../testing/logInAs';

/**
 * The status numbers are written out here because `slotRecord` sends them to the client as they
 * are: a changed number in the rules has to fail these tests.
 */
const WAITING = 0;
const SUMMONED = 11;
const HUNTED = 22;
const TROPHY = ItemId.TROPHY_OF_THE_HUNT;

async function field() {
  const server = await startServer();
  onTestFinished(() => server.close());
  // Start at the beginning of a day, so that none ends during a test.
  server.clockOffset += nextDay(server.now) - server.now;
  const lord = (passport: string, star: number) => {
    const player = logInAs(server, passport);
    Object.assign(attributesOf(player), { [LEVEL]: 60, [STAMINA]: 0, [GOLD]: 1000 });
    // With `star` 10, each hero gets level 100, rank 20 and four skills of level 10.
    for (const hero of Object.values(heroesOf(player)))
      Object.assign(hero, { level: 10 * star, star, rank: 2 * star, skills: Array(4).fill(star) });
    const group = Object.assign(newGroup(player, 0), { heroes: `${Object.keys(heroesOf(player)).join()},-1` });
    groupsOf(player).all[group.uid] = group;
    // A refused request answers with a number instead of a record. The cast hides this from the
    // types, so the tests check refusals with `expect.any(Number)`.
    const ask = (name: string, request: object = {}) =>
      answerOf(name as RequestName, request, new Context(server, player)) as Record<string, never>;
    // Sends the team to the monster at the cell of a summoned slot. `index` is the slot in the
    // finder's list, which another player's client also has to take from the site.
    const march = (slot: { cell: number }) => {
      const { x, y } = cellOfKey(slot.cell);
      return ask('ProtoQinHuangTreasure_TreasureHuntMonsterReq', {
        groupUid: group.uid,
        index: siteAt(server, { x, y })?.quarry?.slot,
        destinationCoordinateInfo: { X: x, Y: y },
      });
    };
    return { player, ask, march };
  };
  // Passes time in steps of 20 seconds, with one tick each: `later(900)` makes 45 ticks. The
  // search for expired monsters waits 10 seconds between checks, so it can run at every step.
  // Seconds that are no multiple of 20 are rounded up.
  const later = (seconds: number) => {
    for (let passed = 0; passed < seconds; passed += 20) {
      server.clockOffset += 20;
      passSecond(server);
    }
  };
  return { server, lord, later };
}

const HUNT = 'ProtoPlayerMonsterHunter_PlayerMonsterHunter';

it('a summoned monster can first be hunted by the player who found it, and gives him experience', async () => {
  const { server, lord, later } = await field();
  const { player, ask, march } = lord('livia', 10);
  const other = lord('marcus', 10);
  ask(`${HUNT}GetMonsterHunterReq`);
  ask(`${HUNT}SummonMonsterReq`, { index: 1 });
  // Summoning and hunting change this object in place, so `slot` shows each new status. A refresh
  // puts a new object into the list instead, which is why the list is read again after it.
  const [, slot] = hunterOf(player).slots;
  expect(slot.status).toBe(SUMMONED);
  // The slot is no longer waiting. The refusal comes before the summon is counted, so `summons` is
  // still 1 below.
  expect(ask(`${HUNT}SummonMonsterReq`, { index: 1 })).toEqual(expect.any(Number));
  expect(other.march(slot), 'the monster is reserved for its finder').toEqual(expect.any(Number));
  march(slot);
  later(900);
  expect(slot.status).toBe(HUNTED);
  expect(siteAt(server, cellOfKey(slot.cell))).toBeUndefined();
  expect(hunterOf(player)).toMatchObject({ summons: 1, stars: slot.quality });
  // A hunter starts at level 101 without experience. The sum also grows if the experience is used
  // up by a rise in level.
  expect(hunterOf(player).exp + hunterOf(player).level).toBeGreaterThan(101);
  expect(Object.values(marchesOn(server))).toEqual([]);
  expect(countInBag(player, TROPHY)).toBeGreaterThan(0);
  // Any type other than 1 is the free refresh. It replaces hunted monsters, here the one in slot
  // 1.
  ask(`${HUNT}RefreshMonsterHunterReq`, { refreshType: 2 });
  expect(hunterOf(player).slots.map(({ status }) => status)).toEqual([WAITING, WAITING, WAITING]);
  // The reward of the day can be claimed only once.
  ask(`${HUNT}RefreshDayRewardRateReq`);
  ask(`${HUNT}ReceiveMonsterHunterDayRewardReq`);
  expect(ask(`${HUNT}ReceiveMonsterHunterDayRewardReq`)).toEqual(expect.any(Number));
});

it('beating the master of a stage opens the next stage; a master that is not beaten in time leaves', async () => {
  const { lord, later } = await field();
  const { player, ask, march } = lord('livia', 10);
  ask(`${HUNT}GetMonsterHunterReq`);
  expect(ask(`${HUNT}SummonMonsterReq`, { index: MASTER })).toEqual(expect.any(Number));
  ask(`${HUNT}SummonMonsterReq`, { index: 0 });
  // Level 10 of stage 1, where the master is due. At the first level the same request was refused.
  hunterOf(player).level = 110;
  ask(`${HUNT}SummonMonsterReq`, { index: MASTER });
  later(HOUR + 40);
  expect(hunterOf(player).slots[MASTER].status).toBe(WAITING);
  expect(hunterOf(player).slots[0].status, 'ordinary monsters stay longer').toBe(SUMMONED);
  ask(`${HUNT}SummonMonsterReq`, { index: MASTER });
  march(hunterOf(player).slots[MASTER]);
  later(900);
  // The first level of stage 2 is 100 * 2 + 1. The three summons are the ordinary monster and the
  // master twice: a master that leaves does not return its summon.
  expect(hunterOf(player)).toMatchObject({ level: 201, exp: 0, summons: 3 });
});

it('a monster that is not hunted for a day leaves, and can be summoned again for free', async () => {
  const { server, lord, later } = await field();
  const { player, ask } = lord('livia', 10);
  const usedSummons = () =>
    (ask(`${HUNT}GetPlayerHunterReq`).playerHunter as { summonHunterNum: number }).summonHunterNum;
  ask(`${HUNT}GetMonsterHunterReq`);
  ask(`${HUNT}SummonMonsterReq`, { index: 0 });
  // Copies the cell, because the slot's own `cell` is set to 0 when the monster leaves.
  const [{ name, cell }] = hunterOf(player).slots;
  // The next 20 seconds end 40 seconds before the day is over, and the 60 after them end 20
  // seconds past it.
  server.clockOffset += DAY - 60;
  later(20);
  expect(siteAt(server, cellOfKey(cell))).toBeDefined();
  later(60);
  expect(siteAt(server, cellOfKey(cell))).toBeUndefined();
  // If the player comes back days later, the monster is in its slot again, and its summon does not count as used.
  server.clockOffset += 3 * DAY;
  expect([hunterOf(player).slots[0], usedSummons()]).toMatchObject([{ name, status: WAITING }, 0]);
  // The monster left on a new day: the count was first reset to 0, then the returned summon made
  // it -1. The reset of later days keeps a count below 0, and the client is shown 0. This summon
  // raises it from -1 to 0, the next one to 1.
  ask(`${HUNT}SummonMonsterReq`, { index: 0 });
  expect(usedSummons()).toBe(0);
  ask(`${HUNT}SummonMonsterReq`, { index: 1 });
  expect(usedSummons()).toBe(1);
});

it('monsters find a place even if all cells around the city are taken', async () => {
  const { server, lord } = await field();
  const { player, ask } = lord('livia', 10);
  const [site] = Object.values(sitesOf(server));
  // Fills 40 * 110 = 4400 cells with copies of a site that the server already has.
  for (let x = 0; x < 40; x++) for (let y = 40; y < 150; y++) addSite(server, cellKey(x, y), { ...site });
  ask(`${HUNT}GetMonsterHunterReq`);
  for (const index of [0, 1, 2]) ask(`${HUNT}SummonMonsterReq`, { index });
  expect(hunterOf(player).slots.map(({ status }) => status)).toEqual([SUMMONED, SUMMONED, SUMMONED]);
});

it('monsters found by other players give rewards ten times a day; after that the hunter only helps', async () => {
  const { server, lord, later } = await field();
  const livia = lord('livia', 10);
  const { player, ask, march } = lord('marcus', 10);
  let trophies = 0;
  const huntForLivia = () => {
    livia.ask(`${HUNT}GetMonsterHunterReq`);
    livia.ask(`${HUNT}SummonMonsterReq`, { index: 0 });
    const [slot] = hunterOf(livia.player).slots;
    // Waits until the monster is no longer reserved for its finder.
    server.clockOffset += 600;
    const { x, y } = cellOfKey(slot.cell);
    const shownSite = ask('ProtoQinHuangTreasure_TreasureGetWildMonsterInfoReq', {
      wildMonsterCoordinate: { X: x, Y: y },
    });
    march(slot);
    // The team has only set out. Wounds from the hunt before must not weaken it in the coming
    // fight.
    groupsOf(player).all[1].wounds = {};
    later(900);
    expect(slot.status).toBe(HUNTED);
    // Puts a new monster into slot 0. Without it, the next summon would be refused, as the slot
    // would still be hunted.
    livia.ask(`${HUNT}RefreshMonsterHunterReq`, { refreshType: 2 });
    const before = trophies;
    trophies = countInBag(player, TROPHY);
    return [(shownSite.resourceInfo as { dropItem: string }).dropItem !== '', trophies > before];
  };
  expect(huntForLivia()).toEqual([true, true]);
  // Stands for ten hunts. Both rounds fall on the same day, so the count still holds in the second
  // one.
  dailyCountsOf(player, server.now).othersHunted = 10;
  hunterOf(livia.player).summons = 0;
  expect(huntForLivia()).toEqual([false, false]);
});
