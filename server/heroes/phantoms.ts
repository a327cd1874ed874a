import { Setting } from '../../src/core/settings';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { existingRow, setting } from '../core/tables';
import { SkinKind } from '../../src/core/SkinKind';

// Phantom cards, which change the look of the hero or troop type who wears them

/**
 * A card that changes the look of a hero or troop type to `skin`. `wearer` is the uid of this hero or troop type, 0 if
 * the card is not used.
 */
export interface Phantom {
  uid: number;
  skin: number;
  wearer: number;
  place: number;
}

interface Phantoms {
  made: number;
  cards: Record<string, Phantom>;
  /** Numbers of the card places that the player has bought, by uid of the hero or troop type. */
  opened: Record<string, number[]>;
}

type WireCard = Init<Reply<'ProtoPlayer_PlayerLoginReq'>['phantomBodyInfo'][number]>;

const CARD_PLACES = [1, 2, 3, 4];
const FREE_PLACE = 1;
/** Skins that every player gets at the beginning. */
const FIRST_SKINS = [301, 302, 351];

function phantomsOf(player: Player): Phantoms {
  return player.slice('phantoms', () => {
    const phantoms: Phantoms = { made: 0, cards: {}, opened: {} };
    for (const skin of FIRST_SKINS) addCard(phantoms, skin);
    return phantoms;
  });
}

function addCard(phantoms: Phantoms, skin: number): Phantom {
  const uid = ++phantoms.made;
  return (phantoms.cards[uid] = { uid, skin, wearer: 0, place: 0 });
}

export function newPhantom(player: Player, skin: number): Phantom {
  return addCard(phantomsOf(player), skin);
}

export function phantomCards(player: Player): Record<string, Phantom> {
  return phantomsOf(player).cards;
}

/** Skins that other players see on a team's leader and on his troops; 0 is the normal look. */
export function figuresOf(player: Player, cards: readonly number[]): string {
  return cards.map((card) => phantomCards(player)[card]?.skin ?? 0).join(',');
}

export function skinOf({ skin }: Phantom) {
  return existingRow('HERO_SkIN', skin);
}

/** Who can wear the card. */
export function kindOf(card: Phantom): SkinKind {
  return Number(skinOf(card).mod.split(':')[0]);
}

export function wornBy(player: Player, wearer: number): Phantom[] {
  return Object.values(phantomCards(player)).filter((card) => card.wearer === wearer);
}

export function isPlaceOpen(player: Player, wearer: number, place: number): boolean {
  return place === FREE_PLACE || !!phantomsOf(player).opened[wearer]?.includes(place);
}

/** Price of a place for a card. The setting has the form "place_type:id:count,…". */
export function placePrice(place: number): string | undefined {
  return setting(Setting.PHANTOM_PRICES)
    .split(',')
    .find((entry) => entry.startsWith(`${place}_`))
    ?.split('_')[1];
}

export function openPlace(player: Player, wearer: number, place: number): void {
  (phantomsOf(player).opened[wearer] ??= []).push(place);
}

/** Cards of a hero or troop type as "place,open,card,skin;…". */
export function phantomText(player: Player, wearer: number): string {
  const worn = wornBy(player, wearer);
  return CARD_PLACES.map((place) => {
    const card = worn.find((wornCard) => wornCard.place === place);
    return `${place},${isPlaceOpen(player, wearer, place)},${card?.uid ?? 0},${card?.skin ?? 0}`;
  }).join(';');
}

/** The client's name for the kind of unit that wears the card; '' if nothing wears it. */
function kindOfWearer(card: Phantom): string {
  if (!card.wearer) return '';
  return kindOf(card) === SkinKind.TROOP ? 'army' : 'hero';
}

/** A card for the client, with the hero or troop type who wears it. */
export function phantomRecord(card: Phantom): WireCard {
  const { uid, skin, wearer, place } = card;
  return {
    phantomBodyUid: uid,
    heroSkinId: skin,
    bindTrenchNum: String(place),
    bindUid: wearer,
    bindUidType: kindOfWearer(card),
  };
}

export function sendPhantoms(context: Context, cards: readonly Phantom[]): void {
  if (cards.length)
    context.push('ProtoPlayer_PlayerUpdatePhantomBodyReq', { phantomBodyInfo: cards.map(phantomRecord) });
}
