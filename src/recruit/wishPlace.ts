import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { isTroopPool } from './poolRules';
import { PubData } from './PubData';
import { PubTab } from './PubTab';
import { getOpenWishPosRecruitNumber } from './wishes';
import { BOXES } from './wishRules';
import { showWishSlot } from './wishSlots';

type Place = UiOf<'Pub/Com_wish.list_wish_item'>;

const OPENS_IN_TEXT = 713040;
/** Quality whose colour the grade A has. Higher grades have the next colours. */
const QUALITY_OF_A = 4;

/**
 * Shows a wish that is being edited. A closed slot says how many more draws open it. In troop pools, each slot shows
 * its grade. `wishes` are the heroes or troop types in the open slots.
 */
export function showWishPlace(place: Place, pool: PubTab, slot: number, wishes: readonly number[]): void {
  showWishSlot(place.getChild('btn_hero'), pool, slot, wishes[slot] ?? 0);
  const isClosed = slot >= wishes.length;
  place.getChild('text_tips').text = isClosed ? closedSlotText(slot) : '';
  showGrade(place, pool, slot);
}

/** Says how many more draws open a slot for wishes. Only the senior pool has closed slots. */
function closedSlotText(slot: number): string {
  const drawsMade = PubData.current.getRecruitTotalValue(PubTab.Senior);
  return TemplateReader.getLanguageById(OPENS_IN_TEXT, [getOpenWishPosRecruitNumber(slot) - drawsMade]);
}

/** In troop pools, shows the grade for which a slot is, in the colour of the grade. */
function showGrade(place: Place, pool: PubTab, slot: number): void {
  const gradeText = place.getChild('text_grade');
  const troopBox = isTroopPool(pool) ? BOXES[pool]?.[slot] : undefined;
  gradeText.text = troopBox?.grade.toUpperCase() ?? '';
  // Each slot is for the next higher grade. The senior pool begins one grade higher than the common one.
  const firstQuality = pool === PubTab.Army_Normal ? QUALITY_OF_A : QUALITY_OF_A + 1;
  if (troopBox) gradeText.color = ResConfig.getTxtQulityColor(firstQuality + slot);
}
