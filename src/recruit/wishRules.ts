import { BOX_OF_SLOT, BoxId } from './wishBoxes';
import { SSS_SLOT } from './savedWishes';
import { PubTab } from './PubTab';

// Rules for editing the wishes of a pool (heroes or troop types that the player wants to draw) before they are sent.

export type Grade = 'a' | 's' | 'ss' | 'sss';

/** A tab of the window for wishes, with the candidates of one grade. */
export interface Box {
  grade: Grade;
  /** Id of the box with the candidates: a value of `BoxId`. */
  id: number;
  /** Shows the tab of this grade even if there are no candidates for it. */
  always?: true;
}

/** Tabs of the window for wishes, by pool. */
export const BOXES: Partial<Record<PubTab, readonly Box[]>> = {
  [PubTab.Senior]: [
    { grade: 's', id: BoxId.SENIOR_S, always: true },
    { grade: 'ss', id: BoxId.SENIOR_SS },
    { grade: 'sss', id: BoxId.SENIOR_SSS },
  ],
  [PubTab.God]: [
    { grade: 'sss', id: BoxId.GOD_SSS, always: true },
    { grade: 'ss', id: BoxId.GOD_SS, always: true },
  ],
  [PubTab.Army_Normal]: [
    { grade: 'a', id: BoxId.TROOPS_A, always: true },
    { grade: 's', id: BoxId.TROOPS_S },
    { grade: 'ss', id: BoxId.TROOPS_SS },
  ],
  [PubTab.Army_Senior]: [
    { grade: 's', id: BoxId.SENIOR_TROOPS_S },
    { grade: 'ss', id: BoxId.SENIOR_TROOPS_SS },
    { grade: 'sss', id: BoxId.SENIOR_TROOPS_SSS },
  ],
};

/** Indexes of the slots that accept wishes of a grade. */
function slotsFor(tab: PubTab, grade: Grade): number[] {
  const box = BOXES[tab]?.find((boxOfGrade) => boxOfGrade.grade === grade);
  return (BOX_OF_SLOT[tab] ?? []).flatMap((boxes, slot) => (box && boxes.includes(box.id) ? [slot] : []));
}

export enum Added {
  Done,
  /** The slot is not open yet. */
  Closed,
  /** The wish in the slot is fulfilled and cannot be changed. */
  Fixed,
}

/** Wishes that are not sent yet. */
export interface Draft {
  /** Id of the hero or troop type in each open slot; 0 for none. */
  m_aryWishHero: number[];
  /** For each slot: 0 if the wish can still be changed, other values if it is fulfilled. */
  readonly states: readonly number[];
  /** Index of the slot that the next selection replaces if both slots of a grade are filled. */
  m_selectSSIdx: number;
}

/**
 * Puts a hero or troop type into a slot of its grade. Uses an empty slot if there is one, otherwise replaces the wish
 * in the slot that was changed last.
 */
export function addWish(draft: Draft, tab: PubTab, grade: Grade, id: number): Added {
  const { m_aryWishHero: wishes, states } = draft;
  const slotsOfGrade = slotsFor(tab, grade);
  const isOpen = (slot: number) => slot < wishes.length;
  const openSlots = slotsOfGrade.filter(isOpen);
  if (!openSlots.length) return Added.Closed;
  const slot = slotToFill(draft, openSlots);
  const isFulfilled = !!states[slot];
  if (isFulfilled) return Added.Fixed;
  wishes[slot] = id;
  const hasSeveralSlots = slotsOfGrade.length > 1;
  // The next wish replaces this one if all slots of the grade are filled.
  if (hasSeveralSlots) draft.m_selectSSIdx = slot;
  return Added.Done;
}

function slotToFill(
  { m_aryWishHero: wishes, m_selectSSIdx: lastChanged }: Draft,
  openSlots: readonly number[],
): number {
  const emptySlot = openSlots.find((slot) => !wishes[slot]);
  if (emptySlot !== undefined) return emptySlot;
  return openSlots.includes(lastChanged) ? lastChanged : openSlots[0];
}

/**
 * Replaces the wishes of the senior pool by heroes of a line-up: one of grade S, two of SS and one of SSS. Fulfilled
 * wishes stay. If the line-up has no SSS hero, that wish stays too; other missing heroes leave their slot empty (0).
 * Returns false if all wishes are fulfilled.
 */
export function applyLineUp(
  draft: Draft,
  heroesOfS: readonly number[],
  heroesOfSsAndSss: readonly number[],
  candidatesByBox: Map<number, number[]>,
): boolean {
  const { m_aryWishHero: wishes, states } = draft;
  // A box has the heroes of one grade for whom the player can wish.
  const inBox = (heroes: readonly number[], box: number) =>
    heroes.filter((id) => candidatesByBox.get(box)?.includes(id));
  const [s = 0] = inBox(heroesOfS, BoxId.SENIOR_S);
  const [firstSs = 0, secondSs = 0] = inBox(heroesOfSsAndSss, BoxId.SENIOR_SS);
  const [sss = wishes[SSS_SLOT]] = inBox(heroesOfSsAndSss, BoxId.SENIOR_SSS);
  const newWishes = [s, firstSs, secondSs, sss];
  const isFulfilled = (slot: number) => !!states[slot];
  const changeableSlots = [...wishes.keys()].filter((slot) => !isFulfilled(slot));
  for (const slot of changeableSlots) wishes[slot] = newWishes[slot];
  return changeableSlots.length > 0;
}
