/*
 * Runs requests about troop types and heroes against one player in a small test world, and checks
 * what they leave in his bag, troops and attributes. The tests write the starting state straight
 * into the player's data, send requests through `replyTo`, then read the same data again. The
 * imports without names matter: loading those modules registers the request handlers. A request
 * that may not be carried out throws at once, so such calls are wrapped in functions.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { RequestName } from '../../src/proto/Proto';
import { changeLocks } from '../../src/hero/troops/lockRules';
import { attributesOf, LEVEL, SILVER } from '../player/attributes';
import { researchOf } from '../home/city';
import { Context } from '../core/Context';
import './rebirth';
import './refinementRequests';
import './troopRequests';
import { heroById } from '../heroes/heroes';
import { troopsOf, troopUid, type Troop } from './troops';
import { kindOf, phantomCards } from '../heroes/phantoms';
import type { Player } from '../core/Player';
import { preferencesOf } from '../player/preferences';
import { bagOf, give, parseRewards } from '../player/rewards';
import { row } from '../core/tables';
import { refinementOf } from './refinement';
import { troopAttributes } from './troopAttributes';
import { Text } from '../../src/core/texts';
import { heroAttributes } from '../heroes/heroAttributes';
import { troopRecord } from '../heroes/troopRecords';
import { newPlayer } from '../testing/newPlayer';
import { replyTo } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';
import '../heroes/heroTraining';
import '../heroes/heroStars';
import { SkinKind } from '../../src/core/SkinKind';
import { HeroId, ItemId } from '../../src/core/testing/ids';
import { REFUSED } from '../../src/proto/errorNumbers';

const WHETSTONE = 20621;
const BLESSING = 20622;
let player: Player;
let context: Context;
let shields: Troop;

// The tests change the player's data in place, so each one needs a new player, and a new context
// whose `pushes` hold nothing from an earlier test.
beforeEach(() => {
  player = newPlayer(7);
  context = new Context(
    worldOf(() => [player]),
    player,
  );
  Object.assign(attributesOf(player), { [SILVER]: 100_000_000, [LEVEL]: 60 });
  // `troopsOf` adds the types that the player's heroes lead, so type 101 needs no gift first.
  // Requests change this same object, which is why the tests can read `shields` afterwards.
  shields = troopsOf(player)[101];
});

/**
 * The cast turns off the compiler's check of the name, so a misspelt request shows up only when
 * the test runs.
 */
const ask = (name: string, body: object) => replyTo(`ProtoBarracks_${name}Req` as RequestName, body, context);
const refused = (errno: number) => expect.objectContaining({ errno });

it('activates a troop type that has been researched', () => {
  const TEMPLE_GUARD = 109;
  const TEMPLE_VOWS = 20502;
  const call = () => ask('BarracksActivateSoldier', { soldierId: TEMPLE_GUARD });
  expect(call).toThrow(`refused with ${Text.NOT_ENOUGH}`);
  researchOf(player)[TEMPLE_VOWS] = { level: 1, end: 0, queue: 0 };
  call();
  expect(troopsOf(player)[TEMPLE_GUARD]).toBeDefined();
});

it('raises support site by site, which strengthens the troop type and its hero', () => {
  const armyUid = troopUid(player, 101);
  const support = () => ask('ArmyUpgradeStunt', { armyUid, type: 2 });
  bagOf(player)[BLESSING] = 1000;
  expect(support).toThrow(refused(REFUSED));
  // The blessings were already in the bag when the request was refused, so the missing stars were
  // the reason. The attack values are read after this change, so that their rise comes from the
  // support alone.
  shields.star = 5;
  const troopBefore = troopAttributes(shields).atk;
  const heroBefore = heroAttributes(heroById(player, HeroId.LEANDROS)!, player).atk;
  for (let site = 0; site < 6; site++) support();
  expect(troopRecord(player, shields).armyStunt).toEqual([{ type: 2, site: 12006 }]);
  expect(troopAttributes(shields).atk).toBeGreaterThan(troopBefore);
  expect(heroAttributes(heroById(player, HeroId.LEANDROS)!, player).atk).toBeGreaterThan(heroBefore);
  // The first six steps end at site 12006, and the seventh goes on to 12101. Only the latest site
  // of a root is stored.
  support();
  expect(shields.support).toEqual({ 2: 12101 });
  // Jumps to the last site of the root, after which a further step is refused.
  shields.support = { 2: 12406 };
  expect(support).toThrow(refused(Text.HIGHEST_LEVEL));
});

it('refines only unlocked values and skills; each lock raises the price', () => {
  Object.assign(shields, { star: 3, skills: [111, 125, 121], refined: [50, 60, 700, 0, 0] });
  bagOf(player)[WHETSTONE] = 10;
  // A fixed roll makes the result exact: attack goes from 50 to 62.
  vi.spyOn(Math, 'random').mockReturnValue(0.99);
  // `unlocks` lists the values to refine, counted from 0, but `skillIndex` lists the locked
  // skills, counted from 1. Here attack and the second skill are open, and the price is 7 of the
  // 10 whetstones.
  ask('BarracksRefinementSoldier', { soldierId: 101, unlocks: [0, 0], skillIndex: [1, 3] });
  expect(bagOf(player)[WHETSTONE]).toBe(3);
  expect(shields.refined).toEqual([62, 60, 700, 0, 0]);
  expect(shields.skills).toEqual([111, 125, 121].map((skill, i) => (i === 1 ? expect.any(Number) : skill)));
  // The new skill may be any number, but must not repeat 111 or 121, which stay in the other
  // slots.
  expect(new Set(shields.skills).size).toBe(3);
  expect(refinementOf(player)).toEqual({ level: 1, exp: 70 });
  // With no value unlocked and all three skills locked, nothing is left to refine.
  expect(() => ask('BarracksRefinementSoldier', { soldierId: 101, unlocks: [], skillIndex: [1, 2, 3] })).toThrow(
    refused(REFUSED),
  );
  // Another device of the player has locked attack and the second skill.
  preferencesOf(player)[101] = changeLocks(0, [true, false, false, false, false, false, true]);
  // Each request breaks one of the two saved locks: the first opens attack, the second leaves out
  // the second skill.
  for (const request of [
    { unlocks: [0, 1], skillIndex: [2] },
    { unlocks: [1], skillIndex: [1] },
  ])
    expect(() => ask('BarracksRefinementSoldier', { soldierId: 101, ...request })).toThrow(refused(Text.OTHER_LOCKS));
});

it('is stronger with a phantom', () => {
  const card = Object.values(phantomCards(player)).find((one) => kindOf(one) === SkinKind.TROOP)!;
  const before = troopRecord(player, shields).power!;
  Object.assign(card, { wearer: troopUid(player, 101), place: 1 });
  expect(troopRecord(player, shields).power).toBeGreaterThan(before);
});

it('opens skill slots with the first stars and awakens the skills with later ones', () => {
  // The copy lets the star vary without changing the stored troop type.
  const skills = (star: number) => troopRecord(player, { ...shields, star }).skills;
  expect(skills(1)).toEqual([10101, 11101]);
  expect(skills(7)).toEqual([10101, 11102, 12502, 12301, 12201]);
});

it('uses common standards in place of missing ones', () => {
  Object.assign(bagOf(player), { [ItemId.STANDARD_OF_THE_SHIELD_LINE]: 10, [ItemId.COMMON_STANDARD]: 20 });
  ask('BarracksUpgradeSoldierStar', { soldierId: 101 });
  // The type's own standards go first: all 10 are used, and 8 of the 20 common ones fill the gap.
  // A used-up item disappears from the bag instead of staying at 0.
  expect([
    shields.star,
    bagOf(player)[ItemId.STANDARD_OF_THE_SHIELD_LINE],
    bagOf(player)[ItemId.COMMON_STANDARD],
  ]).toEqual([2, undefined, 12]);
});

it('gives a new troop type, and standards for a second one', () => {
  give(context, '13:109:1,13:109:1');
  expect(troopsOf(player)[109]).toMatchObject({ level: 1 });
  expect(bagOf(player)[ItemId.STANDARD_OF_THE_TEMPLE_GUARD]).toBeGreaterThan(0);
  // The pushed `type` tells the two gifts apart: false for the new troop type, true for the one
  // turned into standards.
  expect(
    context.pushes
      .filter(({ name }) => name.startsWith('ProtoBarracks'))
      .map(({ body }) => (body as { type: boolean }).type),
  ).toEqual([false, true]);
});

it('rebirth returns what levels, skills and training cost, except silver', () => {
  const hero = heroById(player, HeroId.LEANDROS)!;
  Object.assign(bagOf(player), { [ItemId.DRILL_NOTES]: 40, [ItemId.BOOK_OF_ARMS]: 50, [ItemId.PRACTICE_SHIELD]: 9 });
  const before = { ...bagOf(player) };
  const heroUid = hero.uid;
  const learn = (name: string, body: object) =>
    replyTo(`ProtoHero_Hero${name}Req` as RequestName, { heroUid, ...body }, context);
  learn('UseItemUpLv', { mode: 1 });
  learn('OneKeyUpSkill', {});
  learn('OneKeyTrain', {});
  // Proves that training used up shields; otherwise their return to 9 after the rebirth would show
  // nothing.
  expect(bagOf(player)[ItemId.PRACTICE_SHIELD]).toBeLessThan(before[ItemId.PRACTICE_SHIELD]);
  // In worlds of older versions, the paid skill costs are not saved. They must be computed before the new quality
  // raises the prices.
  delete hero.paidForSkills;
  hero.star = 10;
  // Adds just the items that the bag lacks, so that the counts checked at the end are not
  // overwritten.
  for (const { id } of parseRewards(row('HERO', hero.id)!.qualityupcost.replaceAll('|', ',')))
    bagOf(player)[id] ??= 9999;
  learn('UpgradeQuality', {});
  // Read after all the spending, so that an equal amount later means the rebirth itself gave no
  // silver back.
  const silver = attributesOf(player)[SILVER];
  expect(ask('ArmyRebirth', { type: 1, uid: heroUid })).toMatchObject({
    type: 1,
    heroInfo: { lv: 1, sk1Lv: 1, equ1Valid: 0 },
  });
  expect(bagOf(player)).toMatchObject({
    [ItemId.WAR_CHRONICLE]: 2,
    [ItemId.BOOK_OF_ARMS]: 50,
    [ItemId.PRACTICE_SHIELD]: 9,
  });
  expect(attributesOf(player)[SILVER]).toBe(silver);
  expect(() => ask('ArmyRebirth', { type: 1, uid: heroUid })).toThrow(refused(REFUSED));
});
