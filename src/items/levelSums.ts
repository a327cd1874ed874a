import type { Messages } from '../generated/proto/messages';
import {
  POSITIONS,
  getCurSuitEquip,
  getCurSuitIntensify,
  getCurSuitResonance,
  getResonanceProp,
  suitIds,
  wornPieces,
} from './lordSuits';
import { type SummedAttribute, type Sums, addTexts, sortedList } from './attributeTotals';
import { TemplateReader } from '../core/TemplateReader';
import { intensifyRowId } from './equipRules';
import { parseProp } from './equipTexts';
import { report } from '../engine/report';

// What the levels of the places of a suit give, and resonance: a bonus for the levels of all places together.

type WireSuit = Messages['ProtoSmithy.QuickEquip'];

/**
 * Sum of the attributes from the levels of a suit's places, such as the helmet; `suit` 0 means all own suits. For
 * another player, `suit` is the number of his suit `other`.
 */
export function getIntensifyPropforSuit(suit = 1, other: WireSuit | null = null): SummedAttribute[] {
  const sums: Sums = {};
  for (const suitId of suit ? [suit] : suitIds()) {
    for (const place of POSITIONS) {
      // The level of a place gives nothing while the place is empty.
      const isEmpty = other ? !other.equips[place] : !getCurSuitEquip(suitId, place);
      if (isEmpty) continue;
      const level = other ? (other.partInfo[place] ?? 0) : getCurSuitIntensify(suitId, place);
      addTexts(attributesOfLevel(suitId, place, level), sums);
    }
  }
  return sortedList(sums);
}

/** Texts of the attributes that a place of a suit gives at a level. */
function attributesOfLevel(suit: number, place: number, level: number): string[] {
  const rowId = intensifyRowId(suit, level);
  const row = TemplateReader.getTemplateById<string>(TemplateReader.EQUIPPOSITION, rowId);
  if (!row) report(`no intensify level ${rowId}`);
  return parseProp(String(row?.[`prop${place}`] ?? ''));
}

/** Sum of the attributes from resonance, a bonus for the levels of all places. Only a complete suit has resonance. */
export function getResonancePropforSuit(suit = 1, other: WireSuit | null = null): SummedAttribute[] {
  const sums: Sums = {};
  for (const id of suit ? [suit] : suitIds()) {
    const wornCount = other ? Object.keys(other.equips).length : wornPieces(id).length;
    if (wornCount < POSITIONS.length) continue;
    addTexts(getResonanceProp(id, other ? other.resonaceLevel : getCurSuitResonance(id)) ?? [], sums);
  }
  return sortedList(sums);
}
