/*
 * Tests how heroes and troops grow and change hands: levels, stars, ranks, skills, troop exchange
 * and activation. Each test puts items straight into the bag of a new player, sends requests
 * through `ask`, and then looks at the answer and the stored state. A refusal comes back as its
 * number, so the tests can tell its reasons apart; 105318, for example, stands for missing items.
 */
import { beforeEach, expect, it } from 'vitest';
import { decode, encode } from '../src/proto/codec';
import { replyType, type RequestName } from '../src/proto/Proto';
import { attributes, LEVEL, SILVER } from './attributes';
import { Context } from './Context';
import './features/heroes';
import './features/troops';
import { handlerOf } from './handlers';
import { heroById, heroes, heroPower, troops, troopUid, type Hero } from './heroes';
import { Player } from './Player';
import { Refusal } from './Refusal';
import { bag } from './rewards';

let player: Player;
let leandros: Hero;

beforeEach(() => {
  player = new Player({ uid: 7, account: 'a', created: 0, slices: {} }, () => {});
  // This is the stored hero, not a copy: tests set his level or star directly, and the handlers'
  // changes show in him.
  leandros = heroById(player, 1001)!;
  // Silver is plentiful, so that the refusals below have other causes. Level 20 is the limit for
  // the heroes' levels.
  Object.assign(attributes(player), { [SILVER]: 1_000_000, [LEVEL]: 20 });
});

/** The answer with its pushes, or the number of a refusal. */
function ask(name: RequestName, request: object): { reply: Record<string, unknown>; pushes: string[] } | number {
  const context = new Context({ now: 0 } as never, player);
  try {
    const reply = handlerOf(name)!(request as never, context) ?? {};
    // The reply goes through the codec and back, so the tests see what a client would decode.
    // Pushes are reduced to the part of their name after the underscore.
    return { reply: decode(replyType(name), encode(replyType(name), reply as never)) as never, pushes: context.before.map((push) => push.name.split('_')[1]) };
  } catch (error) {
    if (error instanceof Refusal) return error.errno;
    // Other errors are faults of the code and must fail the test.
    throw error;
  }
}

it('raises a level with the smallest books first, up to the level of the player', () => {
  Object.assign(bag(player), { 20077: 1, 20079: 1 });
  const heroUid = leandros.uid;
  expect(ask('ProtoHero_HeroUseItemUpLvReq', { heroUid, mode: 0 })).toMatchObject({ reply: { lv: 2, exp: 20 }, pushes: ['ItemUpdateReq', 'HeroUpdatePropReq'] });
  expect(bag(player)).toEqual({ 20079: 1 });
  // Mode 0 stopped at level 2 with the larger book unused; mode 1 uses it and reaches level 5.
  expect(ask('ProtoHero_HeroUseItemUpLvReq', { heroUid, mode: 1 })).toMatchObject({ reply: { lv: 5 } });
  expect(ask('ProtoHero_HeroUseItemUpLvReq', { heroUid, mode: 1 })).toBe(105318);
  // The bag has not changed since the last refusal, but the number differs: the level limit is
  // checked before the books.
  leandros.level = 20;
  expect(ask('ProtoHero_HeroUseItemUpLvReq', { heroUid, mode: 0 })).toBe(209005);
});

it('takes souls, silver and the awakening stone for a star, and opens the skill of that star', () => {
  const heroUid = leandros.uid;
  const power = heroPower(leandros, player);
  Object.assign(bag(player), { 70001: 5, 20502: 100 });
  // Stars are gained one at a time, so star 3 is refused before star 2.
  expect(ask('ProtoHero_HeroUpStarReq', { heroUid, star: 3 })).toBe(3);
  expect(ask('ProtoHero_HeroUpStarReq', { heroUid, star: 2 })).toMatchObject({ reply: { star: 2, openSkill: 2, openSkillS: 0 } });
  // His own souls go first; common ones of his quality fill the gap.
  expect([bag(player)[70001], bag(player)[20502], leandros.skills]).toEqual([undefined, 81, [1, 1, 0, 0]]);
  expect(heroPower(leandros, player)).toBeGreaterThan(power);
  leandros.star = 5;
  expect(ask('ProtoHero_HeroUpStarReq', { heroUid, star: 6 })).toBe(105318);
  // Nothing else changes between the two requests, so this item alone was missing for star 6.
  bag(player)[20601] = 8;
  expect(ask('ProtoHero_HeroUpStarReq', { heroUid, star: 6 })).toMatchObject({ reply: { star: 6 } });
});

it('trains a rank slot by slot, then advances it; skills follow the level', () => {
  const heroUid = leandros.uid;
  leandros.level = 10;
  Object.assign(bag(player), { 60101: 2, 20024: 500 });
  // Two of the items are enough for the first two slots only, and the rank cannot advance until
  // all four are trained.
  expect(ask('ProtoHero_HeroOneKeyTrainReq', { heroUid })).toMatchObject({ reply: { slots: { equ1Valid: 1, equ2Valid: 1, equ3Valid: 0, equ4Valid: 0 } } });
  expect(ask('ProtoHero_HeroUpRankReq', { heroUid })).toBe(3);
  bag(player)[60101] = 4;
  ask('ProtoHero_HeroOneKeyTrainReq', { heroUid });
  expect(ask('ProtoHero_HeroUpRankReq', { heroUid })).toMatchObject({ pushes: ['PlayerSyncLocalAttrReq', 'HeroUpdatePropReq'] });
  // Advancing empties the slots for the next rank.
  expect([leandros.rank, leandros.trained]).toEqual([2, [0, 0, 0, 0]]);
  // Mode 2 raises the skill as far as it can go at hero level 10, which is 6; a single further
  // step is refused.
  expect(ask('ProtoHero_HeroUpSkillReq', { heroUid, site: 1, mode: 2 })).toMatchObject({ reply: { lv: 6 } });
  expect(ask('ProtoHero_HeroUpSkillReq', { heroUid, site: 1, mode: 1 })).toBe(209025);
  expect(ask('ProtoHero_HeroUpSkillReq', { heroUid, site: 2, mode: 1 })).toBe(209025);
});

it('lets two heroes exchange their troops', () => {
  const aldric = heroById(player, 1002)!;
  const answer = ask('ProtoHero_HeroBindArmyReq', { heroUid: leandros.uid, armyUid: troopUid(player, 102) });
  // Aldric had troop 102, so he receives 101 in return and no hero is left without troops.
  expect([leandros.troop, aldric.troop]).toEqual([102, 101]);
  expect(answer).toMatchObject({ reply: { heroStatus: { [leandros.uid]: `0,0,0,102,${troopUid(player, 102)}`, [aldric.uid]: `0,0,0,101,${troopUid(player, 101)}` } }, pushes: ['BarracksUpdateSoldierReq'] });
  // The player has not activated troop type 109, so it cannot be bound.
  expect(ask('ProtoHero_HeroBindArmyReq', { heroUid: leandros.uid, armyUid: troopUid(player, 109) })).toBe(3);
});

it('activates heroes from souls and troop types from standards, once', () => {
  Object.assign(bag(player), { 70008: 100, 12109: 10 });
  expect(ask('ProtoHero_HeroCompositeReq', { heroDefId: 1008 })).toMatchObject({ pushes: ['ItemUpdateReq', 'HeroNewHeroReq', 'HeroUpdateInfoReq'] });
  expect(Object.values(heroes(player)).map((hero) => hero.id)).toContain(1008);
  // The answer is 3 and not the number for missing items: he is refused because the player has him
  // already.
  expect(ask('ProtoHero_HeroCompositeReq', { heroDefId: 1008 })).toBe(3);
  expect(ask('ProtoBarracks_BarracksActivateSoldierReq', { soldierId: 109 })).toMatchObject({ pushes: ['ItemUpdateReq', 'BarracksUpdateSoldierReq'] });
  expect(troops(player)[109].level).toBe(1);
  expect(ask('ProtoBarracks_BarracksActivateSoldierReq', { soldierId: 109 })).toBe(3);
});
