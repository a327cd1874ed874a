import { DAYS_PER_CYCLE } from './signRules';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { clamp } from '../engine/clamp';

// What the sign-in page shows: the seven days of a cycle, and the next reward box.

/** On how many days the player has signed in, and whether he has done so today. */
interface SignedDays {
  m_signValue: number;
  m_isSign: boolean;
}

/** First day of the shown cycle. A completed cycle is shown until the end of the day. */
export function firstDay({ m_signValue: signedDays, m_isSign: hasSignedToday }: SignedDays): number {
  const daysBeforeToday = hasSignedToday ? signedDays - 1 : signedDays;
  const fullCycles = Math.floor(daysBeforeToday / DAYS_PER_CYCLE);
  return fullCycles * DAYS_PER_CYCLE + 1;
}

/**
 * Id of the table row for `firstDay`. If the player has signed in on more days than the table contains, its last cycle
 * is shown again.
 */
function getTemInitID(signedDays: SignedDays): number {
  const rowCount = TemplateReader.getTemplateArray(TemplateReader.SIGN_DAY).length;
  return clamp(firstDay(signedDays), 1, rowCount - DAYS_PER_CYCLE + 1);
}

/** Table rows with the rewards of the shown cycle. */
export function rowsOfCycle(signedDays: SignedDays): RowOf<typeof TemplateReader.SIGN_DAY>[] {
  // Row ids begin with 1.
  const firstIndex = getTemInitID(signedDays) - 1;
  return TemplateReader.getTemplateArray(TemplateReader.SIGN_DAY).slice(firstIndex, firstIndex + DAYS_PER_CYCLE);
}

/** Reward boxes for the total number of signed days. */
export const boxes = () => TemplateReader.getTemplateArray(TemplateReader.SIGN_BOX);

/**
 * The first box that is not claimed, or the last box when all are claimed. `claimedDays`: days of the last claimed box.
 */
export const nextBox = (claimedDays: number): RowOf<typeof TemplateReader.SIGN_BOX> | undefined =>
  boxes().find(({ times }) => times > claimedDays) ?? boxes().at(-1);
