import { BOX_OF_SLOT } from './poolRules';
import { PubTab } from './PubTab';

// Rules for editing the wishes of a pool (heroes or troop types that the player wants to draw) before they are sent.

export type Grade = 'a' | 's' | 'ss' | 'sss';

export interface Box {
  grade: Grade;
  id: number;
  /** Shows the tab of this grade even if there are no candidates for it. */
  always?: true;
}

export const BOXES: Partial<Record<PubTab, readonly Box[]>> = {
  [PubTab.Senior]: [
    { grade: 's', id: 2, always: true },
    { grade: 'ss', id: 1 },
    { grade: 'sss', id: 3 },
  ],
  [PubTab.God]: [
    { grade: 'sss', id: 2, always: true },
    { grade: 'ss', id: 3, always: true },
  ],
  [PubTab.Army_Normal]: [
    { grade: 'a', id: 4, always: true },
    { grade: 's', id: 5 },
    { grade: 'ss', id: 6 },
  ],
  [PubTab.Army_Senior]: [
    { grade: 's', id: 7 },
    { grade: 'ss', id: 8 },
    { grade: 'sss', id: 9 },
  ],
};

/** Indexes of the slots that accept wishes of a grade. */
function slotsFor(tab: PubTab, grade: Grade): number[] {
  const box = BOXES[tab]?.find((one) => one.grade === grade);
  return (BOX_OF_SLOT[tab] ?? []).flatMap((boxes, slot) => (box && boxes.includes(box.id) ? [slot] : []));
}

export enum Added {
  Done,
  /** The slot is not open yet. */
  Closed,
  /** The wish in the slot is fulfilled and cannot be changed. */
  Fixed,
}

export interface Draft {
  m_aryWishHero: number[];
  readonly states: readonly number[];
  /** Index of the slot that the next selection replaces if both slots of a grade are filled. */
  m_selectSSIdx: number;
}

/**
 * Puts a hero or troop type into a slot of its grade. Uses an empty slot if there is one, otherwise replaces the wish
 * in the slot that was changed last.
 */
export function addWish(draft: Draft, tab: PubTab, grade: Grade, id: number): Added {
  const open = slotsFor(tab, grade).filter((slot) => slot < draft.m_aryWishHero.length);
  const slotCount = slotsFor(tab, grade).length;
  // All slots of the grade are still closed.
  if (!open.length) return Added.Closed;
  const empty = open.find((slot) => !draft.m_aryWishHero[slot]);
  const slot = empty ?? (slotCount > 1 && open.includes(draft.m_selectSSIdx) ? draft.m_selectSSIdx : open[0]);
  if (draft.states[slot]) return Added.Fixed;
  draft.m_aryWishHero[slot] = id;
  if (slotCount > 1) draft.m_selectSSIdx = slot;
  return Added.Done;
}

export const SSS_SLOT = 3;

/**
 * Replaces the wishes of the senior pool by heroes of a line-up: one of grade S, two of SS and one of SSS. Fulfilled
 * wishes stay. The SSS wish also stays if the line-up has no SSS hero. Returns false if all wishes are fulfilled.
 */
export function applyLineUp(
  draft: Draft,
  lower: readonly number[],
  higher: readonly number[],
  boxes: Map<number, number[]>,
): boolean {
  const inBox = (ids: readonly number[], box: number) => ids.filter((id) => boxes.get(box)?.includes(id));
  const [ss1 = 0, ss2 = 0] = inBox(higher, 1);
  const [sss = draft.m_aryWishHero[SSS_SLOT]] = inBox(higher, 3);
  const picks = [inBox(lower, 2)[0] ?? 0, ss1, ss2, sss];
  const free = draft.m_aryWishHero.map((_, slot) => slot).filter((slot) => !draft.states[slot]);
  for (const slot of free) draft.m_aryWishHero[slot] = picks[slot];
  return free.length > 0;
}
