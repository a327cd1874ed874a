/*
 * Sends tactic requests to the server's handlers for one player and checks both the replies and
 * what changes in his state. The handlers exist only once their modules are loaded, hence the
 * imports without names. Each request gets a context of its own, so state passes from one request
 * to the next only through the player. He is created anew before each test, and the steps within a
 * test build on each other.
 */
import './heroStars';
import { beforeEach, expect, it } from 'vitest';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { HeroId, ItemId } from '../../src/core/testing/ids';
import { Text } from '../../src/core/texts';
import { REFUSED } from '../../src/proto/errorNumbers';
import { attributesOf, GOLD, LEVEL, SILVER } from '../player/attributes';
import { Context } from '../core/Context';
import './tacticRequests';
import { heroById, heroesOf } from './heroes';
import { troopUid } from '../troops/troops';
import type { Player } from '../core/Player';
import { bagOf } from '../player/rewards';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';
import { heroAttributes } from './heroAttributes';

const TREATISE = 20711;

let player: Player;
let first: number;
let second: number;

beforeEach(() => {
  player = newPlayer(7);
  // Sites hold uids, not hero ids, so the requests below need these.
  [first, second] = [HeroId.LEANDROS, HeroId.ALDRIC].map((id) => heroById(player, id)!.uid);
  Object.assign(attributesOf(player), { [SILVER]: 1_000_000, [GOLD]: 1000, [LEVEL]: 20 });
  bagOf(player)[TREATISE] = 1000;
});

type Name = Extract<RequestName, `ProtoTactical_${string}`>;

/** Returns the reply, or the text id of a refusal. */
const ask = <N extends Name>(name: N, request?: Init<Request<N>>) =>
  answerOf(
    name,
    request,
    new Context(
      worldOf(() => [player]),
      player,
    ),
  );

/** Uid of the hero at each site (position) of the tactic, 0 for none. */
function sites(): Record<string, number> {
  const { infos } = ask('ProtoTactical_TacticalGetInfoReq', {});
  return Object.fromEntries(
    infos.flatMap((info) => Object.entries(info.siteInfos).map(([site, { uid }]) => [site, uid])),
  );
}

/** Unlocks a tactic and some of its sites, whose ids are that of the tactic + 1 to 6. */
function unlock(tid: number, ...ids: number[]): void {
  // The tactic must come first, as a site is refused while its tactic is locked. Replies are
  // dropped here, so a refusal shows only in later expectations.
  ask('ProtoTactical_TacticalUnlockTacticalReq', { tid });
  for (const id of ids) ask('ProtoTactical_TacticalUnlockAssistedSiteReq', { id });
}

it('opens tactics and their sites for a price, from the required level on', () => {
  expect(ask('ProtoTactical_TacticalUnlockAssistedSiteReq', { id: 1002 })).toBe(REFUSED);
  unlock(1000, 1002);
  // The tactic and its site cost 50 gold together: 1000 - 950. A new site is empty.
  expect([sites(), attributesOf(player)[GOLD]]).toEqual([{ 1002: 0 }, 950]);
  attributesOf(player)[LEVEL] = 5;
  expect(ask('ProtoTactical_TacticalUnlockTacticalReq', { tid: 2000 })).toBe(Text.NOT_OPEN);
});

it('swaps heroes between sites, and fills several sites only with heroes who serve nowhere', () => {
  unlock(1000, 1001, 1002, 1003);
  ask('ProtoTactical_TacticalReplaceAllHeroReq', { tid: 1000, heroInfos: { 1001: first, 1002: second } });
  // The second hero leaves 1002 for 1001, so the first one, whom he replaces, moves to 1002.
  ask('ProtoTactical_TacticalReplaceHeroReq', { id: 1001, heroUid: second });
  expect(sites()).toEqual({ 1001: second, 1002: first, 1003: 0 });
  // 1003 was empty, so its 0 goes to 1001, the site that the second hero leaves.
  ask('ProtoTactical_TacticalReplaceHeroReq', { id: 1003, heroUid: second });
  expect(sites()).toEqual({ 1001: 0, 1002: first, 1003: second });
  // Site 1001 is free, but the first hero still serves at 1002.
  expect(ask('ProtoTactical_TacticalReplaceAllHeroReq', { tid: 1000, heroInfos: { 1001: first } })).toBe(REFUSED);
  // Tactic 1000 takes heroes, and no hero has the uid of a troop type.
  expect(ask('ProtoTactical_TacticalReplaceHeroReq', { id: 1001, heroUid: troopUid(player, 101) })).toBe(REFUSED);
});

it('strengthens every hero by the heroes at its sites and by the level of the tactic', () => {
  const health = () => heroAttributes(heroById(player, HeroId.ALDRIC)!, player).maxhp;
  const before = health();
  unlock(1000, 1001);
  ask('ProtoTactical_TacticalReplaceHeroReq', { id: 1001, heroUid: first });
  // The tactic's site (position) gives a bonus of 3000. Its hero meets one condition, being a guard, which raises the
  // bonus to 120 %.
  expect(health() - before).toBe(3600);
  // The slice exists since the unlock, so this changes the stored tactic itself and needs no
  // random attempts. The bonus grows from 3000 × 1.2 to 3000 × 1.32.
  Object.assign(player.slice<Record<string, object>>('tactics', () => ({}))[1000], { star: 2 });
  expect(health() - before).toBe(3960);

  // A new star of this hero changes the attributes of all heroes.
  const context = new Context(
    worldOf(() => [player]),
    player,
  );
  bagOf(player)[ItemId.SOUL_OF_LEANDROS] = 100;
  answerOf('ProtoHero_HeroUpStarReq', { heroUid: first, star: 2 }, context);
  // Pushes stay in the context, so this test keeps its own instead of calling `ask`.
  expect(context.pushesBeforeReply.find(({ name }) => name === 'ProtoHero_HeroUpdatePropReq')).toMatchObject({
    body: { heroProps: { length: Object.keys(heroesOf(player)).length } },
  });
});

it('strengthens only the kind of heroes that a site’s attribute names', () => {
  const critical = (id: number) => heroAttributes(heroById(player, id)!, player).crit;
  const before = [HeroId.KENJI, HeroId.LEANDROS].map(critical);
  attributesOf(player)[LEVEL] = 60;
  unlock(3000, 3001);
  ask('ProtoTactical_TacticalReplaceHeroReq', { id: 3001, heroUid: first });
  // Leandros serves at the site himself, yet gains nothing.
  expect([HeroId.KENJI, HeroId.LEANDROS].map((id, i) => critical(id) - before[i])).toEqual([300, 0]);
});

it('gains stars by attempts; the next level is paid at once', () => {
  unlock(1000);
  expect(ask('ProtoTactical_TacticalUpgradeTacticalLvReq', { tid: 1000 })).toBe(REFUSED);
  let info = { lv: 1, star: 0 };
  // An attempt brings 50 experience, or 100 by chance, so the number of attempts varies. The limit
  // ends the loop even if no star comes.
  for (let tries = 0; info.star < 2 && tries < 10; tries++)
    ({ info } = ask('ProtoTactical_TacticalUpgradeTacticalReq', { tid: 1000 }) as { info: typeof info });
  expect(info).toMatchObject({ lv: 1, star: 2 });
  // After star 2 comes level 2, which this request refuses before any payment.
  expect(ask('ProtoTactical_TacticalUpgradeTacticalReq', { tid: 1000 })).toBe(REFUSED);
  // Counted after the attempts, so that the difference is the price of the level alone.
  const held = bagOf(player)[TREATISE];
  expect(ask('ProtoTactical_TacticalUpgradeTacticalLvReq', { tid: 1000 })).toMatchObject({ info: { lv: 2, star: 0 } });
  expect(held - bagOf(player)[TREATISE]).toBe(20);
});
