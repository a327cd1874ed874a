/*
 * Sends client requests for heroes, troop types and phantom cards to their handlers, and checks
 * the replies, the pushes and what changed in the player. The imports without names run modules
 * for their calls of `on`, without which requests would find no handler. Before a test, a new
 * player is made; the test then writes stars, levels or items straight into his state, so that it
 * reaches a rule without playing up to it. `ask` carries a request out and gives back either the
 * decoded reply with the names of the pushes, or a refusal's number. Requests within a test build
 * on each other, so their order matters.
 */
import './heroRequests';
import './heroStars';
import './heroTraining';
import { beforeEach, expect, it } from 'vitest';
import { readProps } from '../../src/core/readProps';
import { decode, encode } from '../../src/proto/codec';
import type { Init } from '../../src/proto/codec';
import { replyType, type Request, type RequestName } from '../../src/proto/Proto';
import { PlatformType } from '../../src/core/PlatformType';
import { growthOf } from '../../src/hero/heroes/rules';
import { firstServerLevel } from '../../src/hero/heroes/skillLevels';
import { HeroId, ItemId } from '../../src/core/testing/ids';
import { Text } from '../../src/core/texts';
import { REFUSED } from '../../src/proto/errorNumbers';
import { attributesOf, GOLD, LEVEL, SILVER } from '../player/attributes';
import { Context } from '../core/Context';
import { paidForSkills } from './skillLevels';
import './heroPaths';
import './skillExchange';
import './heroUnions';
import './phantomRequests';
import './phantomMerge';
import '../troops/troopRequests';
import { heroById, heroesOf, newHero, type Hero } from './heroes';
import { troopsOf, troopUid } from '../troops/troops';
import { stagesWith } from '../campaign/campaign';
import { phantomCards } from './phantoms';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { bagOf, parseRewards } from '../player/rewards';
import { row } from '../core/tables';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';
import { heroAttributes } from './heroAttributes';
import { heroPower, teamPower } from './heroPower';
import { heroRecord, HERO_ATTRIBUTES } from './heroRecords';
import { battleSkills } from './heroSkills';

/**
 * Both are replaced before each test. `leandros` is the object that the player's heroes contain,
 * so a handler sees what a test writes to it, and the test sees what the handler changed.
 */
let player: Player;
let leandros: Hero;

beforeEach(() => {
  player = newPlayer(7);
  leandros = heroById(player, HeroId.LEANDROS)!;
  // Level 20 is also the limit for the levels of heroes, which the test of the experience books
  // reaches. The silver keeps prices in silver from causing refusals.
  Object.assign(attributesOf(player), { [SILVER]: 1_000_000, [LEVEL]: 20 });
});

/** Returns the reply and the names of its pushes, or the text id of a refusal. */
function ask<N extends RequestName>(name: N, request?: Init<Request<N>>) {
  // A new context for each request, so that `pushes` lists only what this request caused.
  const context = new Context(
    worldOf(() => [player]),
    player,
  );
  // Some handlers return nothing, for example the one that sells training items. They count as an
  // empty reply.
  const reply = answerOf(name, request, context) ?? {};
  if (typeof reply === 'number') return reply;
  // Encoding and decoding gives the values the types that a client would receive: a uid that the
  // server has as a number comes back as a bigint. Of a push such as
  // "ProtoHero_HeroUpdatePropReq", only the part after the underscore is kept.
  return {
    reply: decode(replyType(name), encode(replyType(name), reply)),
    pushes: context.pushesBeforeReply.map((push) => push.name.split('_')[1]),
  };
}

it('uses the smallest experience books first, up to the level of the player', () => {
  Object.assign(bagOf(player), { [ItemId.DRILL_NOTES]: 1, [ItemId.WAR_CHRONICLE]: 1 });
  const heroUid = leandros.uid;
  expect(ask('ProtoHero_HeroUseItemUpLvReq', { heroUid, mode: 0 })).toMatchObject({
    reply: { lv: 2, exp: 20 },
    pushes: ['ItemUpdateReq', 'HeroUpdatePropReq'],
  });
  // The used book must have no entry left: `toEqual` would not accept a count of 0 here.
  expect(bagOf(player)).toEqual({ [ItemId.WAR_CHRONICLE]: 1 });
  expect(ask('ProtoHero_HeroUseItemUpLvReq', { heroUid, mode: 1 })).toMatchObject({ reply: { lv: 5 } });
  expect(ask('ProtoHero_HeroUseItemUpLvReq', { heroUid, mode: 1 })).toBe(Text.NOT_ENOUGH);
  // The bag has no usable book any more, but the refusal now names the player's level, so the
  // level is checked before the books.
  leandros.level = 20;
  expect(ask('ProtoHero_HeroUseItemUpLvReq', { heroUid, mode: 0 })).toBe(Text.PLAYER_LEVEL_FIRST);
});

it('takes souls, silver and the awakening stone for a star, and opens the skill of this star', () => {
  const heroUid = leandros.uid;
  const power = heroPower(leandros, player);
  Object.assign(bagOf(player), { [ItemId.SOUL_OF_LEANDROS]: 5, [ItemId.NOBLE_SOUL]: 100 });
  // A request names the star to reach, which must be exactly one above the present star. Leandros
  // has one star, so 3 is refused.
  expect(ask('ProtoHero_HeroUpStarReq', { heroUid, star: 3 })).toBe(REFUSED);
  // `openSkill` is a place counted from 1: the second fighting skill opens at star 2. The 0 says
  // that no stationed skill does. Besides the five souls of his own, the star takes 19 of the 100
  // common ones.
  expect(ask('ProtoHero_HeroUpStarReq', { heroUid, star: 2 })).toMatchObject({
    reply: { star: 2, openSkill: 2, openSkillS: 0 },
  });
  // The hero's own souls are used first. Common souls of his quality replace missing ones.
  expect([bagOf(player)[ItemId.SOUL_OF_LEANDROS], bagOf(player)[ItemId.NOBLE_SOUL], leandros.skills]).toEqual([
    undefined,
    81,
    [1, 1, 0, 0],
  ]);
  expect(heroPower(leandros, player)).toBeGreaterThan(power);
  leandros.star = 5;
  expect(ask('ProtoHero_HeroUpStarReq', { heroUid, star: 6 })).toBe(Text.NOT_ENOUGH);
  // Nothing but the stones is added between the refusal and the success, so the remaining souls
  // and silver were already enough.
  bagOf(player)[ItemId.STAR_STONE] = 8;
  expect(ask('ProtoHero_HeroUpStarReq', { heroUid, star: 6 })).toMatchObject({ reply: { star: 6 } });
});

it('fills the training slots of a rank and then advances it; skills are limited by the hero’s level', () => {
  const heroUid = leandros.uid;
  leandros.level = 10;
  Object.assign(bagOf(player), { [ItemId.PRACTICE_SHIELD]: 2, [ItemId.BOOK_OF_ARMS]: 500 });
  // Two shields pay for two slots. `train` skips a slot that the player cannot pay and still
  // succeeds if it filled at least one, so the reply shows a partial result instead of a refusal.
  expect(ask('ProtoHero_HeroOneKeyTrainReq', { heroUid })).toMatchObject({
    reply: { slots: { equ1Valid: 1, equ2Valid: 1, equ3Valid: 0, equ4Valid: 0 } },
  });
  expect(ask('ProtoHero_HeroUpRankReq', { heroUid })).toBe(REFUSED);
  bagOf(player)[ItemId.PRACTICE_SHIELD] = 4;
  // Fills only slots 3 and 4, because filled slots are left out and not paid again.
  ask('ProtoHero_HeroOneKeyTrainReq', { heroUid });
  expect(ask('ProtoHero_HeroUpRankReq', { heroUid })).toMatchObject({
    pushes: ['PlayerSyncLocalAttrReq', 'HeroUpdatePropReq'],
  });
  // The new rank starts with empty slots; otherwise the next rank could be taken at once without
  // training.
  expect([leandros.rank, leandros.trained]).toEqual([2, [0, 0, 0, 0]]);
  // Mode 2 raises the skill as far as it can go, here to level 6. A single further level, mode 1,
  // then fails because of the hero's level.
  expect(ask('ProtoHero_HeroUpSkillReq', { heroUid, site: 1, mode: 2 })).toMatchObject({ reply: { lv: 6 } });
  expect(ask('ProtoHero_HeroUpSkillReq', { heroUid, site: 1, mode: 1 })).toBe(Text.HERO_LEVEL_FIRST);
  // The second skill needs the second star, which he does not have here: rank 2 does not open it
  // for this player. The refusal has the same text as for a hero whose level is too low.
  expect(ask('ProtoHero_HeroUpSkillReq', { heroUid, site: 2, mode: 1 })).toBe(Text.HERO_LEVEL_FIRST);
});

it('where heroes learn by training, skills open with ranks instead of stars and have their own prices', () => {
  // With this edition, `learnsByTraining` makes ranks open skills. The steps come from the same
  // table as for stars, so the second skill, which needs 2, now opens at rank 2.
  profileOf(player).edition = Number(PlatformType.Tavo_Android_New);
  const heroUid = leandros.uid;
  // Filled slots let the request for the next rank succeed without training first.
  Object.assign(leandros, { level: 20, trained: [1, 1, 1, 1] });
  Object.assign(bagOf(player), { [ItemId.SOUL_OF_LEANDROS]: 5, [ItemId.NOBLE_SOUL]: 100, [ItemId.BOOK_OF_ARMS]: 100 });
  // The star itself is still raised, but it opens nothing, since he is at rank 1.
  expect(ask('ProtoHero_HeroUpStarReq', { heroUid, star: 2 })).toMatchObject({ reply: { openSkill: 0 } });
  expect(ask('ProtoHero_HeroUpRankReq', { heroUid })).toMatchObject({ reply: { openSkill: 2, openSkillS: 0 } });
  expect(leandros.skills).toEqual([1, 1, 0, 0]);
  ask('ProtoHero_HeroUpSkillReq', { heroUid, site: 1, mode: 1 });
  // The player pays the single price of the skill level that he sees, not the sum for the smaller levels that the
  // server counts.
  const [{ count }] = parseRewards(row('SKILLLV', firstServerLevel(2))!.cost4);
  // Neither the star nor the rank took any of the 100 books, so the difference is the price of
  // this one skill level.
  expect(bagOf(player)[ItemId.BOOK_OF_ARMS]).toBe(100 - count);
});

it('raises quality only with enough stars, and keeps what skills cost before', () => {
  const common = newHero(player, heroesOf(player), HeroId.DAICHI);
  // The cell separates the prices of the qualities with "|". With commas instead, it reads as one
  // list of rewards, and the bag gets enough for several raises.
  for (const { id } of parseRewards(row('HERO', common.id)!.qualityupcost.replaceAll('|', ',')))
    bagOf(player)[id] = 1000;
  const raise = () => ask('ProtoHero_HeroUpgradeQualityReq', { heroUid: common.uid });
  // Worlds of older versions have not saved what skills cost.
  common.skills[0] = 20;
  // `paidForSkills` can save its result on the hero it gets. The copy keeps `common` without a
  // saved amount, so that the request has to compute it before the quality changes.
  const paid = paidForSkills({ ...common });
  // The elements are evaluated in order, so `common.quality` is read after the raise.
  expect([raise(), common.quality]).toEqual([expect.anything(), 3]);
  // If the amount were computed only now, the higher prices of quality 3 would change it.
  expect(paidForSkills(common)).toEqual(paid);
  expect([raise(), common.quality]).toEqual([REFUSED, 3]);
  common.star = 5;
  raise();
  expect(common.quality).toBe(4);
});

it('lets two heroes exchange their troops', () => {
  const aldric = heroById(player, HeroId.ALDRIC)!;
  // Leandros leads 101 and Aldric 102. Taking 102 from Aldric gives him 101 in return, so neither
  // is left without troops.
  const answer = ask('ProtoHero_HeroBindArmyReq', { heroUid: leandros.uid, armyUid: troopUid(player, 102) });
  expect([leandros.troop, aldric.troop]).toEqual([102, 101]);
  // In a status, the three zeros describe the city war, in which neither hero takes part; the
  // troop type and its uid follow. Both troop types go out in one push, and both heroes in
  // another.
  expect(answer).toMatchObject({
    reply: {
      heroStatus: {
        [leandros.uid]: `0,0,0,102,${troopUid(player, 102)}`,
        [aldric.uid]: `0,0,0,101,${troopUid(player, 101)}`,
      },
    },
    pushes: ['BarracksUpdateSoldierReq', 'HeroUpdatePropReq'],
  });
  // The player does not have troop type 109 yet, so nobody can lead it.
  expect(ask('ProtoHero_HeroBindArmyReq', { heroUid: leandros.uid, armyUid: troopUid(player, 109) })).toBe(REFUSED);
});

it('creates heroes from souls and troop types from standards, once each', () => {
  Object.assign(bagOf(player), { [ItemId.SOUL_OF_BRANNOC]: 100, [ItemId.STANDARD_OF_THE_TEMPLE_GUARD]: 10 });
  // `toMatchObject` compares the length and order of arrays, so this also fixes the order of the
  // pushes. The last one is there because the new hero arrives with a troop type of his own.
  expect(ask('ProtoHero_HeroCompositeReq', { heroDefId: HeroId.BRANNOC })).toMatchObject({
    pushes: ['ItemUpdateReq', 'HeroNewHeroReq', 'HeroUpdateInfoReq', 'BarracksUpdateSoldierReq'],
  });
  expect(Object.values(heroesOf(player)).map((hero) => hero.id)).toContain(HeroId.BRANNOC);
  expect(ask('ProtoHero_HeroCompositeReq', { heroDefId: HeroId.BRANNOC })).toBe(REFUSED);
  expect(ask('ProtoBarracks_BarracksActivateSoldierReq', { soldierId: 109 })).toMatchObject({
    pushes: ['ItemUpdateReq', 'BarracksUpdateSoldierReq'],
  });
  expect(troopsOf(player)[109].level).toBe(1);
  expect(ask('ProtoBarracks_BarracksActivateSoldierReq', { soldierId: 109 })).toBe(REFUSED);
});

it('lets two related heroes exchange a skill until they end the exchange; then a cooldown begins', () => {
  const [aldric, sorcha, kenji] = [HeroId.ALDRIC, HeroId.SORCHA, HeroId.KENJI].map((id) => heroById(player, id)!);
  // `type` 0 begins an exchange and 1 ends it; when ending it, no partner has to be named.
  const exchange = (hero: Hero, resonanceUid: number, type = 0) =>
    ask('ProtoHero_HeroResonanceReq', { heroUid: hero.uid, resonanceUid, skillIndex: 1, type });
  bagOf(player)[ItemId.OATH_OF_TWO] = 20;
  expect(exchange(aldric, sorcha.uid)).toBe(Text.CONDITIONS_NOT_MET);
  for (const hero of [aldric, sorcha, kenji]) hero.star = 5;
  expect(exchange(aldric, leandros.uid)).toBe(Text.CONDITIONS_NOT_MET);
  // Before the colon is the id of the hero whose skill is used, after it the cooldown, which is 0
  // while the exchange lasts.
  expect(exchange(aldric, sorcha.uid)).toMatchObject({ reply: { resonanceSks: '1003:0' } });
  expect(bagOf(player)[ItemId.OATH_OF_TWO]).toBe(10);
  // Index 0 is the normal attack, so index 1 is the first fighting skill, the one exchanged. Each
  // of the two now has the other's id.
  expect([aldric, sorcha].map((hero) => battleSkills(player, hero)[1].id)).toEqual([1311003, 1311002]);
  // Sorcha is already in an exchange, so Kenji cannot have one with her.
  expect(exchange(kenji, sorcha.uid)).toBe(Text.CONDITIONS_NOT_MET);
  // The ended exchange leaves 0 as the partner's id. No hero has it, so `skillOwnerOf` falls back
  // to the hero himself. Aldric gets his own skill back too, although Sorcha ended the exchange.
  expect(exchange(sorcha, 0, 1)).toMatchObject({
    reply: { resonanceUid: BigInt(aldric.uid), resonanceSks: '0:86400' },
  });
  expect(battleSkills(player, aldric)[1].id).toBe(1311002);
  expect(exchange(aldric, sorcha.uid)).toBe(Text.CONDITIONS_NOT_MET);
});

it('trains a hero in a second job; changing it keeps his steps and costs more each time', () => {
  const heroUid = leandros.uid;
  Object.assign(bagOf(player), { [ItemId.NOVICES_LETTER]: 100, [ItemId.ADEPTS_LETTER]: 100 });
  expect(ask('ProtoHero_HeroSelectJobReq', { heroUid, jobId: 101 })).toBe(Text.CONDITIONS_NOT_MET);
  Object.assign(leandros, { star: 5, rank: 3 });
  expect(ask('ProtoHero_HeroSelectJobReq', { heroUid, jobId: 201 })).toBe(Text.CONDITIONS_NOT_MET);
  expect(ask('ProtoHero_HeroSelectJobReq', { heroUid, jobId: 101 })).toMatchObject({ reply: { jobStr: '101:0' } });
  const power = heroPower(leandros, player);
  // Ten raises. The skill of a job step is passive, and `battleSkills` puts passive skills last,
  // which is why `at(-1)` finds it below.
  for (let step = 0; step < 10; step++) ask('ProtoHero_HeroUpJobLvReq', { heroUid });
  expect(leandros.job).toEqual([101, 101019]);
  expect(heroPower(leandros, player)).toBeGreaterThan(power);
  expect(battleSkills(player, leandros).at(-1)).toEqual({ id: 9100021, level: 1 });
  expect(ask('ProtoHero_HeroUpJobLvReq', { heroUid })).toMatchObject({ reply: { jobStr: '101:101020' } });
  // Read after the raises, so that only the changes of job count: the first is free, the second
  // costs 50 and the third 100. The step carries over: 101020 in job 101 becomes 102020 in job
  // 102.
  const gold = attributesOf(player)[GOLD];
  for (const jobId of [102, 101, 102]) ask('ProtoHero_HeroSelectJobReq', { heroUid, jobId });
  expect([leandros.job, gold - attributesOf(player)[GOLD]]).toEqual([[102, 102020], 0 + 50 + 100]);
});

it('returns the souls of a union line that is reset', () => {
  const heroUid = leandros.uid;
  leandros.star = 5;
  bagOf(player)[ItemId.SOUL_OF_LEANDROS] = 100;
  for (const type of [1, 1, 3]) ask('ProtoHero_UpgradeHeroAttackReq', { heroUid, type });
  expect(bagOf(player)[ItemId.SOUL_OF_LEANDROS]).toBeLessThan(100);
  expect(ask('ProtoHero_HeroAttackResetReq', { heroUid, type: 2 })).toBe(REFUSED);
  expect(ask('ProtoHero_HeroAttackResetReq', { heroUid, type: 0 })).toMatchObject({ reply: { lv: 0, num: 1 } });
  expect([bagOf(player)[ItemId.SOUL_OF_LEANDROS], leandros.unions]).toEqual([
    100,
    [
      [0, 1],
      [0, 1],
      [0, 1],
      [0, 1],
    ],
  ]);
});

it('sends by how much shared bonuses raise the attributes of a hero', () => {
  Object.assign(leandros, { star: 8, level: 20, unions: [[0, 10]] });
  // Values have no names of their own: a value belongs to the key at the same index of
  // `HERO_ATTRIBUTES`. The record is built anew on each call and so shows the present level.
  const valueOf = (key: string) => Number(heroRecord(player, leandros).propvalue![HERO_ATTRIBUTES.indexOf(key)]);
  const [attack, rest] = [valueOf('atk'), valueOf(growthOf('atk'))];
  const ofStars = readProps(row('HEROSTAR', 8)!.prop).find(({ key }) => key === 'atk')!.share;
  leandros.level = 60;
  // Computes the gain as a client would: the difference between the base values of the levels,
  // times the factor of the stars, times the factor still missing. A `rest` of 2,500 would mean a
  // factor of 1.25.
  const gained = (row('HEROLV', 60)!.atk - row('HEROLV', 20)!.atk) * (1 + ofStars / 10_000) * (1 + rest / 10_000);
  // With 0, the last factor would be 1 and the comparison would not test it.
  expect(rest).toBeGreaterThan(0);
  // `missingBonus` rounds to whole ten-thousandths, so the two results may differ slightly.
  expect(Math.abs(attack + gained - valueOf('atk'))).toBeLessThanOrEqual(1);
});

it('puts phantom cards on heroes and troop types, and swaps them between wearers', () => {
  const aldric = heroById(player, HeroId.ALDRIC)!;
  // `trenchNum` is the slot and `heroSkinId` the uid of a card. With `isPhantomBody` 0 the card is
  // taken off.
  const wear = (hero: Hero, trenchNum: number, heroSkinId: number, isPhantomBody = 1) =>
    ask('ProtoHero_CanHeroPhantomBodyReq', { heroUid: hero.uid, trenchNum, heroSkinId, isPhantomBody });
  const { atk } = heroAttributes(leandros, player);
  expect(wear(leandros, 2, 1)).toBe(REFUSED);
  expect(wear(leandros, 1, 3)).toBe(Text.CONDITIONS_NOT_MET);
  // An entry for a slot has its number, whether it is open, the card's uid and the card's skin:
  // "1,true,1,301" is card 1 with skin 301 in the open slot 1.
  expect(wear(leandros, 1, 1)).toMatchObject({
    reply: { heroInfo: [{ phantomBodyInfo: '1,true,1,301;2,false,0,0;3,false,0,0;4,false,0,0' }] },
    pushes: ['PlayerUpdatePhantomBodyReq'],
  });
  expect(heroAttributes(leandros, player).atk).toBe(atk + 30);
  wear(aldric, 1, 2);
  // The two heroes swap their cards.
  expect(wear(aldric, 1, 1)).toMatchObject({
    reply: { heroInfo: [{ defId: HeroId.ALDRIC }, { defId: HeroId.LEANDROS }] },
  });
  expect([1, 2].map((uid) => phantomCards(player)[uid].wearer)).toEqual([aldric.uid, leandros.uid]);
  ask('ProtoHero_OpenHeroPhantomBodyInfoTrenchReq', { heroUid: aldric.uid, trenchNum: 2 });
  // Card 2 comes from Leandros, and Aldric's slot was empty, so Leandros gets nothing in return.
  // His record is in the reply all the same, because he lost a card.
  expect(wear(aldric, 2, 2)).toMatchObject({
    reply: { heroInfo: [{ phantomBodyInfo: '1,true,1,301;2,true,2,302;3,false,0,0;4,false,0,0' }, {}] },
  });
  wear(aldric, 1, 1, 0);
  expect(phantomCards(player)[1].wearer).toBe(0);
  expect(ask('ProtoPlayer_PlayerActivatePhantomBodyReq', { phantomBodyId: [1, 2] })).toBe(Text.ONE_QUALITY);
  // Cards with skins 301 and 302 were just refused; with equal skins the merge goes through.
  // Aldric still wears card 2, so a hero record is pushed.
  phantomCards(player)[2].skin = 301;
  expect(ask('ProtoPlayer_PlayerActivatePhantomBodyReq', { phantomBodyId: [1, 2] })).toMatchObject({
    pushes: ['HeroUpdateInfoReq'],
  });
  expect(Object.keys(phantomCards(player)).length).toBe(2);
});

it('sells the items that a training slot lacks, a few times a day', () => {
  const buy = (instId: number) => ask('ProtoHero_BuyHeroTrainReq', { heroUid: leandros.uid, site: 1, instId });
  expect(buy(90400199)).toBe(REFUSED);
  // The handler compares the request with the first of these stages only, so the second is refused
  // although it drops the item too.
  const [stage, other] = stagesWith(player, ItemId.PRACTICE_SHIELD);
  expect(buy(other.id), 'at the price of another stage').toBe(REFUSED);
  expect(buy(stage.id)).toMatchObject({ pushes: ['PlayerSyncLocalAttrReq', 'ItemUpdateReq'] });
  // This is not the daily limit, which has a text of its own: the first purchase supplied what the
  // slot needs, so nothing is missing any more.
  expect(buy(stage.id)).toBe(REFUSED);
});

it('a hero without troops does not lower the power of the strongest team', () => {
  const before = teamPower(player);
  newHero(player, heroesOf(player), HeroId.HAKIM);
  // The new hero may leave the power as it was or raise it, but he must not push a stronger hero
  // out of the team.
  expect(teamPower(player)).toBeGreaterThanOrEqual(before);
});
