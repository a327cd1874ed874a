/*
 * Exercises saving teams and paying their food against a new test player for each test, so changed
 * troops, teams and food don't carry over. Teams are saved through `save`, which sends a client
 * request, whereas food is taken by calling `feedTeam` directly. Within a test the order of calls
 * matters, because each save builds on the teams and troops that earlier ones left.
 */
import { beforeEach, expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { attributesOf, FOOD, LEVEL } from '../player/attributes';
import '../campaign/campaign';
import './heroRequests';
import { heroesOf, newHero } from './heroes';
import { testPlayer } from '../testing/testPlayer';
import { feedTeam, teamsOf } from './teams';
import { Text } from '../../src/core/texts';
import { HeroId } from '../../src/core/testing/ids';

const {
  COMBAT_TYPE_ZX: CAMPAIGN,
  COMBAT_TYPE_YXZ: HERO_STAGE,
  COMBAT_TYPE_GCZ: CITY_WAR,
  COMBAT_TYPE_OFFICER_3: OFFICE,
  COMBAT_TYPE_DYNASTY_PVE: DYNASTY,
} = BattleType;

let { player, context, ask } = testPlayer();
let uids: number[];

beforeEach(() => {
  ({ player, context, ask } = testPlayer());
  uids = Object.values(heroesOf(player)).map((hero) => hero.uid);
});

const save = (type: number, ...places: number[]) =>
  ask('ProtoCampaign_CampaignBatsetupReq', { type, heroStr: places.join(',') });

it('accepts teams of the player’s own heroes, and saves them if their battle type has saved teams', () => {
  const [a, b, c, d, e] = uids;
  // The 0 in the third place comes back as -1, since `saveTeam` writes -1 for every uid that is
  // not above 0.
  for (const type of [CAMPAIGN, OFFICE, CITY_WAR])
    expect(save(type, a, -1, 0, b, -1, -1)).toEqual({ type, heroStr: `${a},-1,-1,${b},-1,-1` });
  const refused: [number, ...number[]][] = [
    [CAMPAIGN, a, -1, -1, a, -1, -1],
    [CAMPAIGN, -1, -1, -1, -1, -1, -1],
    [CAMPAIGN, a, 12345, -1, -1, -1, -1],
    [CAMPAIGN, a, b],
    [CAMPAIGN, a, b, c, d, e, 0, 0],
    // Battle types that need more heroes, and one that does not exist.
    [DYNASTY, a, b, -1, -1, -1, -1],
    [100_001, a, -1, -1, -1, -1, -1],
    [210_006, a, -1, -1, -1, -1, -1],
  ];
  for (const team of refused) expect(() => save(...team), String(team)).toThrow(String(Text.NO_TEAM));
  // City war was accepted above but leaves no key. Integer-like keys are listed in ascending
  // order, whatever the order of saving.
  expect(Object.keys(teamsOf(player))).toEqual([CAMPAIGN, OFFICE].map(String));
});

it('a new member without troops gets those of a hero who leaves the team, unless another team needs them', () => {
  const [a, b, c, d, e] = uids;
  const all = heroesOf(player);
  // These two heroes join without troops, since other heroes already lead all troop types of the player.
  const [mitsuko, hakim] = [HeroId.MITSUKO, HeroId.HAKIM].map((id) => newHero(player, all, id));
  // Read before saving, because the save changes the heroes' `troop` in place.
  const scholars = all[e].troop;
  save(CAMPAIGN, a, b, c, d, mitsuko.uid, -1);
  expect([mitsuko.troop, all[e].troop]).toEqual([scholars, 0]);
  const horse = all[d].troop;
  // Puts `d` into a second team, so he still needs his troops when `hakim` replaces him in the
  // campaign team.
  save(OFFICE, a, b, c, d, -1, -1);
  save(CAMPAIGN, a, b, c, hakim.uid, mitsuko.uid, -1);
  expect([hakim.troop, all[d].troop]).toEqual([0, horse]);
});

it('takes food for each hero if the battle type costs food', () => {
  Object.assign(attributesOf(player), { [FOOD]: 50, [LEVEL]: 1 });
  save(HERO_STAGE, uids[0], uids[1], -1, -1, -1, -1);
  feedTeam(context(), CAMPAIGN);
  feedTeam(context(), HERO_STAGE);
  expect(attributesOf(player)[FOOD]).toBe(50 - 2 * 22);
  // Only 6 food is left, less than the 44 for two heroes.
  expect(() => feedTeam(context(), HERO_STAGE)).toThrow(`refused with ${Text.NOT_ENOUGH}`);
  // A troop group with a single hero costs the food of one hero.
  attributesOf(player)[FOOD] = 22;
  feedTeam(context(), CITY_WAR, `${uids[2]},-1,-1,-1,-1,-1`);
  expect(attributesOf(player)[FOOD]).toBe(0);
});
