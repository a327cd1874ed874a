import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import { BagData } from './BagData';
import type { BagItem } from './BagItem';
import { intensifyRowId, resonanceRowId, SUIT_FUNCTIONS } from './equipRules';
import { parseProp } from './equipTexts';

/** A place of a suit: its piece, its level, and the gem whose kind has the same number. */
export interface SuitSlot {
  equip?: BagItem;
  intensify?: number;
  stone?: number;
}

/**
 * A suit of the player's equipment: its slots by number, and its resonance level (a bonus for the levels of all slots).
 */
export interface LordSuit {
  slots: Map<number, SuitSlot>;
  resonance: number;
}

/** Numbers of the places of a suit, from 1 (weapon) to 8 (cloak). */
export const POSITIONS = Array.from({ length: GameDataConfig.LORD_EQUIPPOSITION_COUNT }, (_, i) => i + 1);

/** The worn equipment by suit. */
export const suits = new Map<number, LordSuit>();

export function suitIds(): number[] {
  return SUIT_FUNCTIONS.map((_, i) => i + 1);
}

/**
 * Whether a suit is unlocked. Without `suit`, whether the player can wear equipment at all, because the first suit is
 * unlocked first.
 */
export function isOpenBySuitId(suit = 1, prompt = false): boolean {
  const unlockingFeature = SUIT_FUNCTIONS[suit - 1];
  if (!unlockingFeature) return false;
  return prompt ? FunctionManage.inst.IsOpenAndPrompt(unlockingFeature) : FunctionManage.inst.IsOpen(unlockingFeature);
}

export function wornPieces(suit: number): BagItem[] {
  return [...(suits.get(suit)?.slots.values() ?? [])].flatMap(({ equip }) => equip ?? []);
}

export function getCurSuitEquip(suit: number): LordSuit | undefined;
export function getCurSuitEquip(suit: number, position: number): BagItem | undefined;
export function getCurSuitEquip(suit: number, position?: number): LordSuit | BagItem | undefined {
  return position === undefined ? suits.get(suit) : slot(suit, position)?.equip;
}

export function getCurSuitIntensify(suit: number, position: number): number {
  return slot(suit, position)?.intensify ?? 0;
}

export function getCurSuitResonance(suit: number): number {
  return suits.get(suit)?.resonance ?? 0;
}

export function getCurSuitStone(suit: number): LordSuit | undefined;
export function getCurSuitStone(suit: number, kind: number): number;
export function getCurSuitStone(suit: number, kind?: number): LordSuit | number | undefined {
  return kind === undefined ? suits.get(suit) : (slot(suit, kind)?.stone ?? 0);
}

/** Stores the new level of a place and the resonance level of its suit, which the server has sent after an upgrade. */
export function setIntensify(suit: number, position: number, level: number, resonance: number): void {
  let lordSuit = suits.get(suit);
  if (!lordSuit) suits.set(suit, (lordSuit = { slots: new Map(), resonance }));
  lordSuit.resonance = resonance;
  lordSuit.slots.set(position, { ...lordSuit.slots.get(position), intensify: level });
}

export function getIntensifyId(suit: number, position: number): number {
  return intensifyRowId(suit, getCurSuitIntensify(suit, position));
}

export function getNotWearEquipNumByFunid(position: number): number {
  return BagData.inst.getEquipArrayByPos(position).length;
}

/** Attribute texts that a suit gives at a resonance level (a bonus for the levels of all its places). */
export function getResonanceProp(suit: number, level: number): string[] | undefined {
  const row = TemplateReader.getTemplateById(TemplateReader.EQUIPRELATION, resonanceRowId(suit, level));
  return row && parseProp(row.prop ?? '');
}

export function isGemOpen(suit: number): boolean {
  return isOpenBySuitId(suit) && FunctionManage.inst.IsOpen(FunctionManageIdx.GEM);
}

function slot(suit: number, number: number): SuitSlot | undefined {
  return suits.get(suit)?.slots.get(number);
}

/**
 * The place that the player should fill next: in the last unlocked suit for which he has a fitting piece (`type` 1), or
 * the first empty place if he has no fitting piece (`type` 0). `suitIdx` counts from 0. `posId` is 0 if no place is empty.
 */
export function getSetEquipParam(): { suitIdx: number; posId: number; type: number } {
  const emptyPlaces = suitIds()
    .filter((suit) => isOpenBySuitId(suit))
    .flatMap((suit) => POSITIONS.map((place) => ({ suit, place })))
    .filter(({ suit, place }) => !getCurSuitEquip(suit, place));
  const placesWithPiece = emptyPlaces.filter(({ place }) => getNotWearEquipNumByFunid(place) > 0);
  const lastSuit = placesWithPiece.at(-1)?.suit;
  const placeToFill = placesWithPiece.find(({ suit }) => suit === lastSuit);
  if (placeToFill) return { suitIdx: placeToFill.suit - 1, posId: placeToFill.place, type: 1 };
  const placeToForgeFor = emptyPlaces.at(0);
  if (placeToForgeFor) return { suitIdx: placeToForgeFor.suit - 1, posId: placeToForgeFor.place, type: 0 };
  return { suitIdx: 0, posId: 0, type: 0 };
}
