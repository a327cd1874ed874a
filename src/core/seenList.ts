import { ComFunConfig } from './ComFunConfig';

/** Key of the list of activities and game features that were announced to the player. */
export const ANNOUNCED_LIST = 'POP_PANEL_ACTIVITY';
/** Key of the list of new buttons that the player has already seen flying to their place in the main interface. */
export const FLOWN_BUTTONS_LIST = 'POP_PANEL_FUNICON_FLY';

/** Adds an entry to one of the player's lists on this device. */
export function addToSeenList(list: string, entry: number | string): void {
  const known = ComFunConfig.LoadLocalUserData(list) as unknown;
  ComFunConfig.SaveLocalUserData(list, [...(Array.isArray(known) ? known : []), entry]);
}

export function isInSeenList(list: string, entry: number | string): boolean {
  const known = ComFunConfig.LoadLocalUserData(list) as unknown;
  return Array.isArray(known) && known.includes(entry);
}
