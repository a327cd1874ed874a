import { isOpen } from '../core/FunctionManage';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { isSeenToday, markSeenToday } from '../core/seenToday';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { ANNOUNCED, type Due, dueOf, type Notice, phaseOf, STARTED } from './openingChecks';

// Which notice of an event opens next. A notice is a row of the table `ACTIVITY_NOW`, and `openingChecks` decides
// whether its event is due. The player sees each notice once for each event.

/** "date:id,id,": notices that the player does not want to see again today. */
const HIDDEN_TODAY_KEY = 'NO_MORE_REMINDERS_TODAY_ACTIVITY_OPENNING';

type DueNotice = Due & { notice: Notice };

/** Phase (`STARTED` or `ANNOUNCED`) of each notice that has been shown since the login, by the id of the notice. */
const isShowOpenPrompt = new Map<number, number>();

export const forgetNotices = (): void => isShowOpenPrompt.clear();

/**
 * The first notice that is due and not shown yet. Forgets notices that are no longer due, so that they are shown again
 * for the next event of their kind.
 */
export function nextNotice(now = CharData.time): DueNotice | null {
  for (const notice of TemplateReader.getTemplateArray(TemplateReader.ACTIVITY_NOW)) {
    const isLocked = !!notice.functionID && !isOpen(notice.functionID);
    if (isHiddenForToday(notice.id) || isLocked || isOutdated(notice)) continue;
    const due = dueOf(notice, now);
    if (due && !wasShown(notice, due)) return { notice, ...due };
    if (!due) isShowOpenPrompt.delete(notice.id);
  }
  return null;
}

/** Whether a notice announces an event although the player has already seen the notice that it has begun. */
function isOutdated(notice: Notice): boolean {
  // The ids of both notices differ only in the phase.
  const noticeOfBeginning = notice.id - ANNOUNCED + STARTED;
  return phaseOf(notice) === ANNOUNCED && !!isShowOpenPrompt.get(noticeOfBeginning);
}

/** Whether the player has seen the notice for this event, since the login or earlier today. */
function wasShown(notice: Notice, due: Due): boolean {
  return isShowOpenPrompt.get(notice.id) === phaseOf(notice) || isSeenToday(storageKeyOf(notice, due));
}

/** Remembers that the player has seen a notice, also after another login today. */
export function markShown({ notice, ...due }: DueNotice): void {
  isShowOpenPrompt.set(notice.id, phaseOf(notice));
  markSeenToday(storageKeyOf(notice, due));
}

/** Storage key of a notice for one event: after a new login, the player does not see the notice again. */
export const storageKeyOf = ({ id }: Notice, { start, event = start }: Due): string => `notice ${id} ${event}`;

function isHiddenForToday(id: number): boolean {
  const [date, ids] = (GameLocalStorage.getItem(HIDDEN_TODAY_KEY) ?? '').split(':');
  return date === todayText() && splitList(ids).includes(String(id));
}

/** Called when the player selects "not again today" in a notice. */
export function hideForToday(id: number): void {
  const [date, ids = ''] = (GameLocalStorage.getItem(HIDDEN_TODAY_KEY) ?? '').split(':');
  GameLocalStorage.setItem(HIDDEN_TODAY_KEY, `${todayText()}:${date === todayText() ? ids : ''}${id},`);
}

const todayText = () => TimeUtil.getDateTimeStr(CharData.time, TimeUtil.ymd);
