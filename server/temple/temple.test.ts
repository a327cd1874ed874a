/*
 * Sends requests to the real handlers of artifacts, beasts and the war drum and checks the replies
 * and the player they leave behind. The imports without names run modules that register their
 * handlers and bonuses when loaded; without them the requests find no handler. State passes from
 * one request to the next only through the shared `player` and `now`, since `ask` builds a new
 * context each time. A refusal shows up as a number instead of a reply object. The last two tests
 * put the prepared player into whole battles.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { BattleUnitData } from '../../src/battle/sim/BattleUnitData';
import { runBattle } from '../../src/battle/sim/runBattle';
import { battleTables } from '../../src/battle/testing/sampleBattle';
import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { HeroId, ItemId } from '../../src/core/testing/ids';
import { attributesOf, GOLD, LEVEL, SILVER } from '../player/attributes';
import { Context } from '../core/Context';
import './artifacts';
import './artifactRefining';
import './artifactStones';
import './godBeasts';
import './warDrum';
import './warDrumScores';
import { addFollowingChanges } from '../core/handlers';
import { table } from '../core/tables';
import type { Player } from '../core/Player';
import { bagOf, give, countInBag, parseRewards } from '../player/rewards';
import { drumOf } from './ownDrum';
import { beastsOf } from './ownBeasts';
import { newPlayer } from '../testing/newPlayer';
import { type Ask, answerOf } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';
import { teamPower } from '../heroes/heroPower';
import { openStage } from '../battle/battleSetup';

/** Items that raise artifacts, beasts and the drum. */
const MATERIALS = [9011, 20701, 20702, 20703, 20731, 20732, 20741, 20742, 20743, 20754];
/** Id of the first beast. */
const DRAGON = 11;

let player: Player;
/**
 * Starts well after day 0, so that a drum whose `resets.at` is still 0 does not count as reset
 * today. `beforeEach` does not set it back: a test that moves it forward also moves it for the
 * tests after it.
 */
let now = 10 * DAY;
const context = () =>
  new Context(
    worldOf(() => [player], { now }),
    player,
  );
/**
 * Pushes are lost with the context of each call. A test that checks them makes its own context and
 * keeps it.
 */
const ask: Ask = (name, request) => answerOf(name, request, context());

beforeEach(() => {
  player = newPlayer(7);
  Object.assign(attributesOf(player), { [SILVER]: 10_000_000, [GOLD]: 10_000, [LEVEL]: 40 });
  for (const id of MATERIALS) bagOf(player)[id] = 10_000;
});

it('raises the level of a stone by merging others into it, and the power of an artifact by its stones', () => {
  give(context(), `3:${ItemId.STONE_OF_WAR_1}:4,3:${ItemId.STONE_OF_WALLS_1}:1,3:${ItemId.EASTERN_GODSTONE_1}:1`);
  const before = ask('ProtoWeapon_WeaponGetInfoReq');
  const [first, ...others] = before.stoneInfos.filter(({ funid }) => funid === 1).map(({ stoneUid }) => stoneUid);
  const [skill] = before.stoneInfos.filter(({ funid }) => funid === 4).map(({ stoneUid }) => stoneUid);
  // Three kinds are needed: `first` and `others` can merge, `skill` fits the socket for skills,
  // and `wrong` must be refused in a merge.
  const [wrong] = before.stoneInfos.filter(({ funid }) => funid === 2).map(({ stoneUid }) => stoneUid);

  expect(ask('ProtoWeapon_WeaponInlayReq', { site: 101, stoneUid: first }), 'a site for skills').toEqual(
    expect.any(Number),
  );
  const power = teamPower(player);
  ask('ProtoWeapon_WeaponInlayReq', { site: 102, stoneUid: first });
  const { powerInfo } = ask('ProtoWeapon_WeaponInlayReq', { site: 101, stoneUid: skill });
  expect(powerInfo[0].power).toBeGreaterThan(before.powerInfo[0].power);
  expect(powerInfo[0].lv).toBe(2);
  expect(teamPower(player)).toBeGreaterThanOrEqual(power);

  expect(ask('ProtoWeapon_WeaponSwallowReq', { masterStone: first, deputyStone: [wrong] })).toEqual(expect.any(Number));
  // `others[0]` is named twice on purpose. The three others bring the 30 experience for level 3,
  // so 10 each; counting one twice would leave 10 over instead of 0.
  const after = ask('ProtoWeapon_WeaponSwallowReq', { masterStone: first, deputyStone: [...others, others[0]] });
  // Level 2 costs 10 experience, and level 3 another 20.
  expect(after.stoneInfos.find(({ stoneUid }) => stoneUid === first)).toMatchObject({ stoneLv: 3, stoneExp: 0 });
  // Six stones were given and three were merged away.
  expect(after.stoneInfos).toHaveLength(3);
});

it('sends the artifacts as soon as a new player level opens another one', () => {
  // The levels must be tried in rising order on the same player: 16 brings no push because 15 has
  // already opened its artifact.
  const isPushedAt = (level: number) => {
    attributesOf(player)[LEVEL] = level;
    const ownContext = context();
    addFollowingChanges(ownContext);
    return ownContext.pushesBeforeReply.some(({ name }) => name === 'ProtoWeapon_WeaponGetInfoReq');
  };
  expect([14, 15, 16, 18].map(isPushedAt)).toEqual([false, true, false, true]);
});

it('raises the star of an artifact only when it is fully refined', () => {
  const star = () => ask('ProtoWeapon_WeaponUpgradeStarReq', { weaponId: 100 });
  expect(star()).toEqual(expect.any(Number));
  const refine = (num: number) => ask('ProtoWeapon_WeaponQuenchingReq', { weaponId: 100, num });
  const [{ id, count }] = parseRewards([...table('TEMPLEWEPCL').values()].find(({ gp }) => gp === 1000)!.cost);
  const before = countInBag(player, id);
  const ownContext = context();
  answerOf('ProtoWeapon_WeaponQuenchingReq', { weaponId: 100, num: 5 }, ownContext);
  // Must come before the next refinement, because the pushed body is compared with a reply
  // computed now.
  expect(ownContext.pushesBeforeReply, 'its new power').toContainEqual({
    name: 'ProtoWeapon_WeaponGetInfoReq',
    body: ask('ProtoWeapon_WeaponGetInfoReq'),
  });
  refine(1);
  // With this call 5 + 1 + 5 = 11 refinements are requested, but ten already reach 100, so the
  // eleventh must cost nothing.
  expect(refine(5).propMap).toEqual({ atk: 100, def: 100, maxhp: 100 });
  expect(before - countInBag(player, id), 'the player pays only for refinement that has an effect').toBe(10 * count);
  expect(refine(1)).toEqual(expect.any(Number));
  expect(star().rank).toBe(1);
});

it('activates a beast once, raises its tier, and uses universal spirits for missing ones', () => {
  ask('ProtoPlayer_PlayerActiveMountReq', { mountId: DRAGON });
  expect(ask('ProtoPlayer_PlayerActiveMountReq', { mountId: DRAGON })).toEqual(expect.any(Number));
  // Chance decides between 5 and 10 experience per attempt, so the loop allows for bad luck: 25
  // attempts bring at least 125. Activation has already set the tier to 1.
  for (let i = 0; i < 25 && beastsOf(player).step <= 10; i++) ask('ProtoPlayer_PlayerMountUpRankReq');
  expect(beastsOf(player).step).toBeGreaterThan(10);
  expect(beastsOf(player).skills).toEqual([1, 1]);

  bagOf(player)[ItemId.SPIRIT_OF_THE_AZURE_DRAGON] = 4;
  expect(ask('ProtoPlayer_PlayerMountUpStarReq', { mountId: DRAGON })).toEqual({ mountId: DRAGON, star: 1 });
  // The star costs 10 spirits: the 4 that the player owns go first, and 6 universal ones fill the
  // gap, 10,000 - 6 = 9,994.
  expect([countInBag(player, ItemId.SPIRIT_OF_THE_AZURE_DRAGON), countInBag(player, ItemId.ROYAL_SPIRIT)]).toEqual([
    0, 9_994,
  ]);
});

it('unlocks the voices of a score one by one, and returns half of the price at a reset', () => {
  ask('ProtoPlayer_PlayerUpgradeZhanguReq');
  // As the calls below show, operation 1 activates the voice `site`, 2 activates all that can be
  // paid for, 3 goes on to the next step, and 4 resets.
  const play = (operateType: number, type = 1, site = 0) =>
    ask('ProtoPlayer_PlayerOperateZhanguMusicScoreReq', { type, operateType, site });
  expect(play(1, 1, 3).musicScoreInfos).toBe('0:001000');
  expect(play(3), 'before every voice is unlocked').toEqual(expect.any(Number));
  const power = teamPower(player);
  for (let i = 0; i < 10; i++) {
    play(2);
    play(3);
  }
  expect(drumOf(player).scores[0]).toEqual({ open: true, step: 10, voices: [0, 0, 0, 0, 0, 0] });
  expect(teamPower(player)).toBeGreaterThan(power);
  expect(play(2, 2), 'a closed score').toEqual(expect.any(Number));

  const clefs = countInBag(player, ItemId.GOLDEN_CLEF);
  expect(play(4).musicScoreInfos).toBe('0:000000');
  // Half is rounded down, so 11 returned clefs mean that 22 or 23 were paid.
  expect(countInBag(player, ItemId.GOLDEN_CLEF)).toBe(clefs + 11);
  // A reset of an untouched score is refused anyway. Activating voices before each one makes sure
  // that the last refusal comes from the daily limit.
  play(2);
  play(4);
  play(2);
  expect(play(4), 'a third time in a day').toEqual(expect.any(Number));
  now += DAY;
  expect(play(4).musicScoreInfos).toBe('0:000000');
});

it('adds the drum, the artifacts and the ridden beast to a battle, which decides it', () => {
  // Measured once, so that both fights meet an opponent of the same power.
  const power = teamPower(player) * 1.5;
  const fight = () => {
    const setup = openStage(player, BattleType.COMBAT_TYPE_ZX, 1, {
      stage: 'temple',
      level: 20,
      power,
      chief: HeroId.ALDRIC,
    });
    return { star: runBattle(setup, battleTables()).star, sides: Object.keys(setup.atkBaseArr[0].baseMap ?? {}) };
  };
  attributesOf(player)[LEVEL] = 1;
  // Level 1 opens no artifact, and the drum and the beasts add no unit while the drum has level 0
  // and no beast is ridden.
  expect(fight()).toEqual({ star: 0, sides: [] });

  attributesOf(player)[LEVEL] = 40;
  ask('ProtoPlayer_PlayerUpgradeZhanguReq');
  ask('ProtoPlayer_PlayerActiveMountReq', { mountId: DRAGON });
  for (let i = 0; i < 30; i++) ask('ProtoPlayer_PlayerMountUpRankReq');
  const { star, sides } = fight();
  expect(star).toBeGreaterThan(0);
  expect(sides).toEqual(['3', '4', '5']);
});

it('lets a ridden beast charge once or twice in a battle of equal teams', () => {
  ask('ProtoPlayer_PlayerActiveMountReq', { mountId: DRAGON });
  // The spy has no replacement, so the real method still runs and the battle is unchanged.
  const morale = vi.spyOn(BattleUnitData.prototype, 'ptchange');
  const charges = Array.from({ length: 8 }, (_, i) => {
    morale.mockClear();
    const equal = { stage: `beast${i}`, level: 20, power: teamPower(player), chief: HeroId.ALDRIC };
    runBattle(openStage(player, BattleType.COMBAT_TYPE_ZX, 1, equal), battleTables());
    // `contexts[call]` is the unit on which that call was made. A charge is a call on the beast
    // that takes away at least the full cost of its skill.
    return morale.mock.calls.filter(
      ([change], call) =>
        change <= -BattleConfig.SKILL_MAX_PT_HORSE &&
        (morale.mock.contexts[call] as BattleUnitData).type === BattleConfig.UNIT_TYPE_MOUNT,
    ).length;
  });
  // The spy sits on the shared prototype and would otherwise stay there for later tests.
  morale.mockRestore();
  // Keeps only the counts that break the rule, so a failure shows them.
  expect(charges.filter((count) => count !== 1 && count !== 2)).toEqual([]);
});
