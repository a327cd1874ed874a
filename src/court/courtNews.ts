import { PalaceData } from './PalaceData';

// News from the court's log (`PalaceData.jobDesc`). An entry is "text:time:values…", for example "601751:1700000000:Anna":
// the id of its text, its time in seconds, and the values that are inserted into the text.

/** Text ids of the log entries that are shown as news: an appointment, a new king and a favour. */
export const NEWS_TEXTS = { APPOINTED: '601749', CROWNED: '601751', FAVOURED: '1106098' };
const NEWS_TEXT_IDS = Object.values(NEWS_TEXTS);

export const timeOfLogEntry = (line: string): number => Number(line.split(':')[1]);

/** News entries later than `since` (in seconds), the oldest first. */
export function newsSince(since: number): string[] {
  return PalaceData.inst.jobDesc
    .filter((line) => NEWS_TEXT_IDS.includes(line.split(':')[0]) && timeOfLogEntry(line) > since)
    .reverse();
}
