import { dayNumber } from './day';
import { GameLocalStorage } from './GameLocalStorage';
import { ManageBasis } from './ManageBasis';

const KEY = 'SEEN_TODAY';

interface Seen {
  day: number;
  what: string[];
}

const today = () => dayNumber(ManageBasis.CharData.time);

function seen(): string[] {
  const kept = GameLocalStorage.getJSON<Seen>(KEY);
  return kept?.day === today() ? kept.what : [];
}

/** Whether this window has already opened by itself today, in this login or an earlier one. */
export const isSeenToday = (what: string): boolean => seen().includes(what);

export function markSeenToday(what: string): void {
  if (!isSeenToday(what)) GameLocalStorage.setItem(KEY, JSON.stringify({ day: today(), what: [...seen(), what] }));
}
