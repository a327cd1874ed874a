import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { LegionData } from '../LegionData';
import { UiButton } from '../../engine/ui/UiButton';

// The five reward boxes of the wheel of fortune. Each one opens at a certain level of the legion.

export const BOXES = [1, 2, 3, 4, 5] as const;
export type Box = (typeof BOXES)[number];
/** Box that the legion can win without limit. */
const ENDLESS_BOX = 1;
const ENDLESS_TEXT = 601789;
const EMPTY_TEXT = 601541;

/** Pages of the controller "c_state" for a box. */
enum BoxPage {
  CLOSED,
  OPEN,
  EMPTY,
}

/** Ids of the wheel's five reward boxes at each legion level. A box that the wheel has only later has the id 0. */
export const boxesByLevel = () =>
  TemplateReader.getTemplateArray(TemplateReader.FACTION_LV).map(({ lv, box }) => ({
    lv,
    ids: splitPlaces(box).map(Number),
  }));

/** Lowest legion level at which the wheel of fortune contains this reward box. */
export const levelOfBox = (box: number) => boxesByLevel().find(({ ids }) => ids[box - 1] > 0)?.lv ?? Infinity;

/** Shows how often a box can still be won, or at which legion level it opens. */
export function updateBoxRader(button: UiButton<'Legion/wheel_box'>, box: Box, winsLeft: number): void {
  const openingLevel = levelOfBox(box);
  const isClosed = LegionData.inst.m_nLevel < openingLevel;
  const openPage = winsLeft ? BoxPage.OPEN : BoxPage.EMPTY;
  button.setPage('c_Box', box);
  button.setPage('c_state', isClosed ? BoxPage.CLOSED : openPage);
  // Only an open box shows this number. A closed or empty one shows the title in its place.
  button.getChild('text_number').text =
    box === ENDLESS_BOX ? TemplateReader.getLanguageById(ENDLESS_TEXT) : String(winsLeft);
  button.title = isClosed
    ? TemplateReader.getLanguageById2(Text.OPENS_AT_LEGION_LEVEL, openingLevel)
    : TemplateReader.getLanguageById(EMPTY_TEXT);
}
