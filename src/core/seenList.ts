import { ComFunConfig } from './ComFunConfig';

/** Activities and functions that the player was told of. */
export const ANNOUNCED_LIST = 'POP_PANEL_ACTIVITY';
/** Buttons that have come flying. */
export const FLOWN_BUTTONS_LIST = 'POP_PANEL_FUNICON_FLY';

/** Adds to one of the player's lists on this device. */
export function addToSeenList(list: string, entry: number | string): void {
  const known = ComFunConfig.LoadLocalUserData(list) as unknown;
  ComFunConfig.SaveLocalUserData(list, [...(Array.isArray(known) ? known : []), entry]);
}

export function isInSeenList(list: string, entry: number | string): boolean {
  const known = ComFunConfig.LoadLocalUserData(list) as unknown;
  return Array.isArray(known) && known.includes(entry);
}
