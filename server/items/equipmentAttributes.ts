import { intensifyRowId, resonanceRowId } from '../../src/items/equipRules';
import { readSetBonuses, setBonuses } from '../../src/items/setBonuses';
import type { Player } from '../core/Player';
import { memoize, row } from '../core/tables';
import { type Piece, suitOf, openSuits, placeOf, wornIn, resonanceOf } from './equipment';
import { rolledProps } from './equipmentRecords';
import { columnText } from '../../src/core/columnText';

// What the player's equipment gives to each of his heroes: the attributes of the pieces, of their places and gems, of
// complete suits (resonance), and of several pieces of one set.

const bonusesOfSet = memoize((set: number) => readSetBonuses(row('EQUIPSUIT', set)?.prop ?? ''));

/** Attributes that the player's equipment gives to each of his heroes. */
export function lordAttributes(player: Player): string {
  const suits = openSuits(player).map((suit) => ({ suit, worn: wornIn(player, suit) }));
  const attributes = suits.flatMap(({ suit, worn }): unknown[] => {
    const { levels, stones: gems } = suitOf(player, suit);
    const ofPieces = worn.flatMap((piece) => {
      const [fixedAttributes] = String(row('ITEM', piece.id)?.data).split(';');
      const place = placeOf(piece);
      const placeLevel = row('EQUIPPOSITION', intensifyRowId(suit, levels[place] ?? 0));
      const ofPlace = columnText(placeLevel, `prop${place}`);
      return [fixedAttributes, ...rolledProps(piece).map(({ prop }) => prop), ofPlace];
    });
    const ofGems = Object.values(gems).map((gem) => row('ITEM', gem)?.data);
    // The resonance of a complete suit rises with the levels of its places.
    const ofResonance = row('EQUIPRELATION', resonanceRowId(suit, resonanceOf(player, suit)))?.prop;
    return [...ofPieces, ...ofGems, ofResonance];
  });
  return [...attributes, ...attributesOfSets(suits.map(({ worn }) => worn))].filter(Boolean).join(',');
}

/**
 * Attribute texts for wearing several items of a set, such as four in one suit. If two suits have the same bonus, only
 * the one of the better quality counts.
 */
function attributesOfSets(suits: readonly (readonly Piece[])[]): string[] {
  const bonuses = suits.flatMap((worn) =>
    setBonuses(worn.map(({ id }) => ({ itemId: id, quality: Number(row('ITEM', id)?.quality) }))),
  );
  const bestBonuses = new Map<string, (typeof bonuses)[number]>();
  for (const bonus of bonuses) {
    const key = `${bonus.set}:${bonus.num}`;
    const best = bestBonuses.get(key);
    if (!best || bonus.quality > best.quality) bestBonuses.set(key, bonus);
  }
  return [...bestBonuses.values()].flatMap(
    ({ set, quality, num: neededItems }) => bonusesOfSet(set)[quality]?.[neededItems] ?? [],
  );
}
