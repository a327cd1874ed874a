import { ComFunConfig } from '../core/ComFunConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { SUIT_FUNCTIONS } from './equipRules';

/** Id of the text that names the first place of a suit (the weapon). The ids for the other places follow it. */
const FIRST_PLACE_TEXT = 4001020;

/** Writes the name of an item in the colour of its quality. */
export function nameItem(
  label: { text: string; color: string },
  row: Partial<Pick<RowOf<'Item'>, 'name' | 'quality'>> | undefined,
): void {
  label.text = row?.name ?? '';
  label.color = ComFunConfig.getColorOfQuality(row?.quality ?? 1);
}

/** Name of a place of a suit, such as "Helmet". Places are numbered from 1. */
export function placeName(place: number): string {
  return TemplateReader.getLanguageById((FIRST_PLACE_TEXT + place - 1) as TextId);
}

/** Name of a suit, which is the name of the game feature that unlocks it. */
export function suitName(suit: number): string {
  return TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, SUIT_FUNCTIONS[suit - 1])?.name ?? '';
}
