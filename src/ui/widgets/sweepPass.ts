import { GameDataConfig } from '../../core/GameDataConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from './ComSlot';
import type { ObtainItemSwapData } from './ObtainItemSwapData';

// A pass of a sweep in the window `ObtainItem_Swap`: its heading, its rewards and a note.

type Row = UiOf<'Common/ObtainItem_swap.List_item'>;

/** Pages of "c_baoji": the note in the corner of a row. */
export enum PassNote {
  NONE,
  ONE_LINE,
  SEVERAL_LINES,
}
/** Page of "ShowEnd" in the row of a pass. In the last row, the page shows why the sweep has ended. */
const PASS_PAGE = 0;

/** Draws a pass. `headingText` is the usual heading, with the number of the pass. */
export function drawPass(row: Row, pass: string | ObtainItemSwapData, index: number, headingText: TextId): void {
  const { heading, note, rewards } = detailsOf(pass, index, headingText);
  row.setPage('ShowEnd', PASS_PAGE);
  row.setPage('c_baoji', noteOf(note));
  row.getChild('text_baoji').text = note;
  row.getChild('num').text = heading;

  const rewardEntries = splitList(rewards);
  const list = row.getChild('list_rewards');
  list.itemRenderer = (i, cell) => {
    const [, id, count] = rewardEntries[i].split(':').map(Number);
    const slot = ComSlot.setComSlot(cell, rewardEntries[i]);
    // Experience is shown with the part that the player's bonus adds.
    if (id === GameDataConfig.RESOURCE_ID_EXP) slot.showAddExp(true, count);
  };
  list.numItems = rewardEntries.length;
}

/** Most sweeps only pass the rewards. Others give a pass its own number, heading or note. */
function detailsOf(
  pass: string | ObtainItemSwapData,
  index: number,
  headingText: TextId,
): { heading: string; note: string; rewards: string } {
  const usualHeading = (place: number) => TemplateReader.getLanguageById(headingText, [place + 1]);
  if (typeof pass === 'string') return { heading: usualHeading(index), note: '', rewards: pass };
  const { idx, tisp: ownHeading, topRightPrompt: note, rewardStr: rewards } = pass;
  return { heading: ownHeading || usualHeading(idx), note, rewards };
}

function noteOf(text: string): PassNote {
  if (!text) return PassNote.NONE;
  return text.includes('\n') ? PassNote.SEVERAL_LINES : PassNote.ONE_LINE;
}
