import { ComSlot } from './ComSlot';
import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { ownership } from './ownership';
import { progressOf } from './choiceProgress';

// The cells of `ComChooseItem`: rewards, the question marks of choice boxes, and the choices.

const PLACEHOLDER = `${GameDataConfig.COST_TYPE_HERO}:ask:-1`;
const TO_CHOOSE_TEXT = 110162;
const PLACEHOLDER_QUALITY = 6;

/** Fills a slot. The count of heroes and troops is hidden, because slots show it as a level. */
export function showEntry(slot: UiComponent, entry: string): ComSlot {
  const [kind] = entry.split(':').map(Number);
  return ComSlot.setComSlot(slot, entry, kind !== ComSlot.HERO && kind !== ComSlot.ARMY);
}

/** Fills the slot of a choice box from which the player has not chosen a reward yet. */
export function showPlaceholder(slot: UiComponent): ComSlot {
  const text = TemplateReader.getLanguageById(TO_CHOOSE_TEXT);
  return showEntry(slot, PLACEHOLDER).setName(text).setcolorByQuality(PLACEHOLDER_QUALITY);
}

/** Draws one choice, and how it would help the player. */
export function drawChoice(cell: UiComponent, entry: string): void {
  const slot = cell.findChild('com_slot') as UiComponent;
  showEntry(slot, entry).setOnClick(false);
  const { page, text } = progressOf(entry);
  cell.setPage('c_state', page);
  showOwnership(slot, entry);
  const title = cell.findChild('title');
  if (title) title.text = text;
}

/** Marks in a slot whether the player owns what the entry gives. */
export function showOwnership(slot: UiComponent, entry: string): void {
  const { mark, isStoneOfOwnHero } = ownership(entry);
  slot.setPage('c_herostate', mark);
  slot.setPage('c_own', isStoneOfOwnHero);
}
