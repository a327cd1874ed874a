import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { rollRecords, splitRecords } from './rollRecords';

type View = UiOf<'RecruitLimitedTime/RecruitLimitedTime'>;

const SHOWN_RECORDS = 4;
const BETWEEN_WINNERS = ' '.repeat(5);
const PIXELS_PER_SECOND = 75;

/** Pages of the controller `c_log`: which prizes players have won. */
enum Winners {
  NONE,
  OF_OTHER_PRIZES,
  OF_MAIN_PRIZE,
  OF_BOTH,
}

/**
 * Shows the winners of the main prize "type:item:count" in a moving text, and those of other prizes in a list. The list
 * scrolls until the timers of `owner` are cleared.
 */
export function showWinners(view: View, owner: object, records: readonly string[], mainPrize: string): void {
  const { m_aryRecord1: mainWinners, m_aryRecord2: otherWinners } = splitRecords(records, mainPrize);
  view.setPage('c_log', winnersPage(mainWinners, otherWinners));
  rollRecords(owner, view.getChild('lst_info'), otherWinners, SHOWN_RECORDS);
  playTDJAni(view.getChild('com_text'), mainWinners.join(BETWEEN_WINNERS));
}

/** Page for the winners of the main prize and those of other prizes, of which there may be none. */
function winnersPage(mainWinners: readonly string[], otherWinners: readonly string[]): Winners {
  if (mainWinners.length) return otherWinners.length ? Winners.OF_BOTH : Winners.OF_MAIN_PRIZE;
  return otherWinners.length ? Winners.OF_OTHER_PRIZES : Winners.NONE;
}

/** Moves the text `winners` across its area repeatedly. */
function playTDJAni(textArea: UiOf<'RecruitLimitedTime/RecruitLimitedTime.com_text'>, winners: string): void {
  const movingText = textArea.getChild('text_des');
  const isMoving = movingText.text === winners && Tween.has(movingText);
  if (isMoving) return;
  Tween.clearAll(movingText);
  movingText.text = winners;
  if (!winners) return;
  movingText.x = textArea.width;
  const distance = textArea.width + movingText.width;
  const playAgain = Callback.of(null, () => playTDJAni(textArea, winners));
  Tween.to(movingText, { x: -movingText.width }, (1000 * distance) / PIXELS_PER_SECOND, Ease.linear, playAgain);
}

export function stopWinners(view: View): void {
  Tween.clearAll(view.getChild('com_text').getChild('text_des'));
}
