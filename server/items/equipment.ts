import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { resonanceLevel, SUIT_FUNCTIONS } from '../../src/items/equipRules';
import { isOpen } from '../player/functions';
import type { Player } from '../core/Player';
import { numberSetting, row } from '../core/tables';

// Items of equipment (pieces). A piece has random attributes (`rolls`). The player wears pieces in suits: each suit has
// one place for each kind, with a level, and gems. `equipmentAttributes` sums up what all of this adds to his heroes.

export interface Piece {
  uid: number;
  id: number;
  /** Random attributes as attribute texts. A fifth field of 1 marks the highest possible value. */
  rolls: string[];
  /** Number of the suit (set of equipment) in which the item is worn, 0 for none. */
  suit: number;
}

interface Suit {
  /** Level of each place for equipment, by the number of the place. */
  levels: Record<string, number>;
  /** Ids of the gems, by kind. */
  stones: Record<string, number>;
}

interface Equipment {
  /** Number of items that the player has ever got. The next one gets the next number as its uid. */
  made: number;
  pieces: Record<string, Piece>;
  suits: Record<string, Suit>;
}

export function equipmentOf(player: Player): Equipment {
  return player.slice('equipment', () => ({ made: 0, pieces: {}, suits: {} }));
}

// Suits and their places

export const EQUIPMENT_PLACES = Array.from({ length: GameDataConfig.LORD_EQUIPPOSITION_COUNT }, (_, i) => i + 1);

export function suitOf(player: Player, id: number): Suit {
  return (equipmentOf(player).suits[id] ??= { levels: {}, stones: {} });
}

export function suitIsOpen(player: Player, suit: number): boolean {
  return !!SUIT_FUNCTIONS[suit - 1] && isOpen(player, SUIT_FUNCTIONS[suit - 1]);
}

export function openSuits(player: Player): number[] {
  return SUIT_FUNCTIONS.map((_, i) => i + 1).filter((suit) => suitIsOpen(player, suit));
}

export function placeOf(piece: Piece): number {
  return Number(row('ITEM', piece.id)?.funid);
}

export function wornAt(player: Player, suit: number, place: number): Piece | undefined {
  return Object.values(equipmentOf(player).pieces).find((piece) => piece.suit === suit && placeOf(piece) === place);
}

/** Items worn in a suit, in the order of their places. */
export const wornIn = (player: Player, suit: number): Piece[] =>
  Object.values(equipmentOf(player).pieces)
    .filter((piece) => piece.suit === suit)
    .sort((a, b) => placeOf(a) - placeOf(b));

/** Resonance level of a suit, which rises with the levels of its places. An incomplete suit has none. */
export function resonanceOf(player: Player, suit: number): number {
  if (wornIn(player, suit).length < EQUIPMENT_PLACES.length) return 0;
  return resonanceLevel(
    suit,
    Object.values(suitOf(player, suit).levels),
    numberSetting(Setting.RESONANCE_FACTOR),
    (id) => row('EQUIPRELATION', id),
  );
}
