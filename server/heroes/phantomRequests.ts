import { Text } from '../../src/core/texts';
import { admits, type Judged } from '../../src/hero/teams/banRules';
import { judgeHero, judgeTroop } from '../battle/bans';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { heroesOf } from './heroes';
import { troopId, troopsOf } from '../troops/troops';
import {
  isPlaceOpen,
  kindOf,
  newPhantom,
  openPlace,
  type Phantom,
  phantomCards,
  placePrice,
  skinOf,
  sendPhantoms,
  wornBy,
} from './phantoms';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { onReward, pay } from '../player/rewards';
import { heroRecord } from './heroRecords';
import { troopRecord } from './troopRecords';
import { SkinKind } from '../../src/core/SkinKind';

// Requests for phantom cards, which change the look of a hero or troop type: buy places for them, put them on and take
// them off. The requests for heroes and for troop types have different names, but follow the same rules. `wearer` is
// the uid of the hero or troop type that wears a card, and 0 for an unused card.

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

/** Buys a further place for cards, for one hero or troop type. */
function buyPlace(context: Context, uid: number, place: number): void {
  const price = placePrice(place);
  need(unitOf(context.player, uid) && price && !isPlaceOpen(context.player, uid, place));
  pay(context, price);
  openPlace(context.player, uid, place);
}

on('ProtoHero_CanHeroPhantomBodyReq', (request, context) => {
  need(heroesOf(context.player)[String(request.heroUid)]);
  const changed = changeCard(context, Number(request.heroUid), request);
  return { heroInfo: changed.map((uid) => heroInfo(context, uid)) };
});

on('ProtoBarracks_CanArmyPhantomBodyReq', (request, context) => {
  need(troopsOf(context.player)[troopId(context.player, Number(request.soldierId))]);
  const changed = changeCard(context, Number(request.soldierId), request);
  return { soldierInfo: changed.map((uid) => soldierInfo(context, uid)) };
});

interface CardChange {
  trenchNum: number;
  heroSkinId: bigint;
  /** 1 puts the card on, other values take it off. */
  isPhantomBody: number;
}

/** Puts a card on or takes it off. Returns the uids of the heroes or troop types whose cards have changed. */
function changeCard(context: Context, wearer: number, { trenchNum, heroSkinId, isPhantomBody }: CardChange): number[] {
  if (isPhantomBody === 1) return putOn(context, wearer, trenchNum, Number(heroSkinId));
  const card = cardAt(context.player, wearer, trenchNum);
  if (card) sendPhantoms(context, [Object.assign(card, UNUSED)]);
  return [wearer];
}

/**
 * Puts a phantom card, which changes the look, on a hero or troop type. A card that was in this place before moves to
 * the old place of the new card. Returns the uids of the heroes or troop types whose cards have changed.
 */
function putOn(context: Context, uid: number, place: number, cardUid: number): number[] {
  const { player } = context;
  const replaced = cardAt(player, uid, place);
  const card = phantomCards(player)[cardUid];
  need(card && suits(player, card, uid), Text.CONDITIONS_NOT_MET);
  const oldPlace = { wearer: card.wearer, place: card.place };
  const isAlreadyThere = replaced === card;
  if (replaced && !isAlreadyThere) {
    // The replaced card moves to the place that has become free, if it suits the hero or troop type there.
    const isWearable = oldPlace.wearer && suits(player, replaced, oldPlace.wearer);
    Object.assign(replaced, isWearable ? oldPlace : UNUSED);
  }
  card.wearer = uid;
  card.place = place;
  sendPhantoms(context, replaced ? [card, replaced] : [card]);
  return [...new Set([uid, oldPlace.wearer])].filter(Boolean);
}

/** Wearer and place of a card that nothing wears. */
export const UNUSED: Pick<Phantom, 'wearer' | 'place'> = { wearer: 0, place: 0 };

/** The card that a hero or troop type wears in this place. Refuses if the place is not open. */
function cardAt(player: Player, uid: number, place: number): Phantom | undefined {
  need(unitOf(player, uid) && isPlaceOpen(player, uid, place));
  return wornBy(player, uid).find((card) => card.place === place);
}

/** Whether the hero or troop type with this uid can wear a card. */
function suits(player: Player, card: Phantom, uid: number): boolean {
  const unit = unitOf(player, uid);
  if (!unit) return false;
  const isHero = !!heroesOf(player)[uid];
  const isForHeroes = kindOf(card) !== SkinKind.TROOP;
  return isForHeroes === isHero && admits(skinOf(card).limited, [unit]);
}

/** The hero or troop type with this uid, in the form that team rules check. */
function unitOf(player: Player, uid: number): Judged | undefined {
  const hero = heroesOf(player)[uid];
  const troop = troopsOf(player)[troopId(player, uid)];
  return hero ? judgeHero(hero) : troop && judgeTroop(troop);
}

const heroInfo = ({ player }: Context, uid: number) => heroRecord(player, heroesOf(player)[uid]);

const soldierInfo = ({ player }: Context, uid: number) => troopRecord(player, troopsOf(player)[troopId(player, uid)]);

export const SKIN_REWARD = 14;

onReward(SKIN_REWARD, (context, skin, count) => {
  sendPhantoms(
    context,
    Array.from({ length: count }, () => newPhantom(context.player, skin)),
  );
});
