import { GameLocalStorage } from './GameLocalStorage';
import { ManageBasis } from './ManageBasis';

const KEY = 'SEEN_TODAY';

interface Seen {
  day: string;
  what: string[];
}

const today = () => new Date(ManageBasis.CharData.time * 1000).toISOString().slice(0, 10);

function seen(): string[] {
  const kept = GameLocalStorage.getJSON<Seen>(KEY);
  return kept?.day === today() ? kept.what : [];
}

/** Whether it has come up by itself today, in this login or an earlier one. */
export const isSeenToday = (what: string): boolean => seen().includes(what);

export function noteSeen(what: string): void {
  if (!isSeenToday(what)) GameLocalStorage.setItem(KEY, JSON.stringify({ day: today(), what: [...seen(), what] }));
}
