import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { admits, type Judged } from '../../src/hero/teams/banRules';
import { judgeHero, judgeTroop } from '../battle/bans';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { heroesOf, heroRecord, troopUpdate, troopId, troopRecord, troopsOf } from './heroes';
import {
  isPlaceOpen,
  kindOf,
  newPhantom,
  openPlace,
  type Phantom,
  phantomCards,
  phantomRecord,
  placePrice,
  skinOf,
  sendPhantoms,
  TROOP_SKIN,
  wornBy,
} from './phantoms';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { onReward, pay } from '../player/rewards';
import { setting, table } from '../core/tables';
import { sendHeroRecords } from './heroRequests';

const SKIN_REWARD = 14;
/** Types of rows in `HERO_SkIN_RULE`. */
const HERO_SKINS = 1;
const TROOP_SKINS = 2;

/** The hero or troop type with this uid, in the form that team rules check. */
function unitOf(player: Player, uid: number): Judged | undefined {
  const hero = heroesOf(player)[uid];
  const troop = troopsOf(player)[troopId(player, uid)];
  return hero ? judgeHero(hero) : troop && judgeTroop(troop);
}

function suits(player: Player, card: Phantom, uid: number): boolean {
  const unit = unitOf(player, uid);
  return !!unit && (kindOf(card) === TROOP_SKIN) !== !!heroesOf(player)[uid] && admits(skinOf(card).limited, [unit]);
}

function buyPlace(context: Context, uid: number, place: number): void {
  const price = placePrice(place);
  need(unitOf(context.player, uid) && price && !isPlaceOpen(context.player, uid, place));
  pay(context, price);
  openPlace(context.player, uid, place);
}

/** Puts a phantom card on a hero or troop type, or takes it off. Returns the uids of all whose cards have changed. */
function changeCard(context: Context, uid: number, place: number, cardUid: number, wear: boolean): number[] {
  const { player } = context;
  need(unitOf(player, uid) && isPlaceOpen(player, uid, place));
  const replaced = wornBy(player, uid).find((card) => card.place === place);
  if (!wear) {
    if (replaced) {
      replaced.wearer = 0;
      replaced.place = 0;
    }
    sendPhantoms(context, replaced ? [replaced] : []);
    return [uid];
  }
  const card = phantomCards(player)[cardUid];
  need(card && suits(player, card, uid), Text.CONDITIONS_NOT_MET);
  const { wearer, place: from } = card;
  // The previous wearer of the card gets the replaced card, if it suits him.
  if (replaced && replaced !== card)
    Object.assign(
      replaced,
      wearer && suits(player, replaced, wearer) ? { wearer, place: from } : { wearer: 0, place: 0 },
    );
  card.wearer = uid;
  card.place = place;
  sendPhantoms(context, replaced ? [card, replaced] : [card]);
  return [...new Set([uid, wearer])].filter(Boolean);
}

/** Sends the heroes and troop types that have lost a card. */
function sendWearers(context: Context, uids: readonly number[]): void {
  const heroes = heroesOf(context.player);
  const heroWearers = uids.filter((uid) => heroes[uid]).map((uid) => heroes[uid]);
  const troops = uids.filter((uid) => !heroes[uid]).map((uid) => troopId(context.player, uid));
  if (heroWearers.length) sendHeroRecords(context, heroWearers);
  if (troops.length) context.push('ProtoBarracks_BarracksUpdateSoldierReq', troopUpdate(context.player, troops));
}

const heroInfo = ({ player }: Context, uid: number) => heroRecord(player, heroesOf(player)[uid]);
const soldierInfo = ({ player }: Context, uid: number) => troopRecord(player, troopsOf(player)[troopId(player, uid)]);

on('ProtoHero_OpenHeroPhantomBodyInfoTrenchReq', ({ heroUid, trenchNum }, context) => {
  need(heroesOf(context.player)[String(heroUid)]);
  buyPlace(context, Number(heroUid), trenchNum);
  return { heroInfo: heroInfo(context, Number(heroUid)) };
});

on('ProtoBarracks_OpenArmyPhantomBodyInfoTrenchReq', ({ soldierId, trenchNum }, context) => {
  need(troopsOf(context.player)[troopId(context.player, Number(soldierId))]);
  buyPlace(context, Number(soldierId), trenchNum);
  return { soldierInfo: soldierInfo(context, Number(soldierId)) };
});

on('ProtoHero_CanHeroPhantomBodyReq', ({ heroUid, trenchNum, heroSkinId, isPhantomBody }, context) => {
  need(heroesOf(context.player)[String(heroUid)]);
  return {
    heroInfo: changeCard(context, Number(heroUid), trenchNum, Number(heroSkinId), isPhantomBody === 1).map((uid) =>
      heroInfo(context, uid),
    ),
  };
});

on('ProtoBarracks_CanArmyPhantomBodyReq', ({ soldierId, trenchNum, heroSkinId, isPhantomBody }, context) => {
  need(troopsOf(context.player)[troopId(context.player, Number(soldierId))]);
  return {
    soldierInfo: changeCard(context, Number(soldierId), trenchNum, Number(heroSkinId), isPhantomBody === 1).map((uid) =>
      soldierInfo(context, uid),
    ),
  };
});

onReward(SKIN_REWARD, (context, skin, count) => {
  sendPhantoms(
    context,
    Array.from({ length: count }, () => newPhantom(context.player, skin)),
  );
});

/** Chooses a random skin of this quality. Skins with a higher `weight` are more likely. */
function drawSkin(type: number, quality: number): number {
  const rules = [...table('HERO_SkIN_RULE').values()].filter((rule) => rule.type === type && rule.quality === quality);
  let luck = Math.random() * rules.reduce((sum, rule) => sum + rule.weight, 0);
  return (rules.find((rule) => (luck -= rule.weight) < 0) ?? rules.at(-1))?.skinid ?? 0;
}

/**
 * Merges two cards of the same quality. If this succeeds, the player gets a card of the next quality; otherwise he
 * keeps only the first one.
 */
on('ProtoPlayer_PlayerActivatePhantomBodyReq', ({ phantomBodyId }, context) => {
  const cards = phantomCards(context.player);
  const [first, second] = phantomBodyId.map((uid) => cards[String(uid)]);
  need(first && second && first !== second && phantomBodyId.length === 2);
  const isTroop = kindOf(first) === TROOP_SKIN;
  const quality = skinOf(first).quality;
  need(isTroop === (kindOf(second) === TROOP_SKIN) && quality === skinOf(second).quality, Text.ONE_QUALITY);
  const chance = Number(
    setting(Setting.PHANTOM_CHANCES)
      .split(',')
      .map((entry) => entry.split(':'))
      .find(([target]) => Number(target) === quality + 1)?.[1],
  );
  const skin = chance ? drawSkin(isTroop ? TROOP_SKINS : HERO_SKINS, quality + 1) : 0;
  need(skin);
  const wearers = [first.wearer, second.wearer].filter(Boolean);
  const isSuccess = Number(Math.random() * 10000 < chance);
  delete cards[second.uid];
  if (isSuccess) delete cards[first.uid];
  if (isSuccess) context.given.push(`${SKIN_REWARD}:${skin}:1`);
  const card = isSuccess ? newPhantom(context.player, skin) : Object.assign(first, { wearer: 0, place: 0 });
  sendWearers(context, [...new Set(wearers)]);
  return { isSuccess, phantomBodyInfo: phantomRecord(card) };
});
