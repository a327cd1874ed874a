import { askHostPage, hostPage } from '../core/hostPage';
import { ResConfig } from '../core/ResConfig';
import type { GiftActivity } from './giftStatus';

// What the host page decides for the current distribution channel, the platform that offers the game.

/** Kind of icon in `getSdkIcon`: that of a game feature. The other kind is that of an activity. */
const FUNCTION_ICON = 1;

/**
 * Returns the rows that list the current distribution channel (platform that offers the game) in column `operator`,
 * or in column `channel` if `byChannel` is set.
 */
export function getChannelArrInTemp<T extends object>(rows: readonly T[], byChannel = false): T[] {
  const currentChannel = hostPage.testchannel;
  if (!currentChannel) return [];
  const column = byChannel ? 'channel' : 'operator';
  const channelsOf = (row: T) => ((row as { channel?: string; operator?: string })[column] ?? '').split(',');
  return rows.filter((row) => channelsOf(row).includes(String(currentChannel)));
}

/**
 * Returns the icon's address for a function (kind 1) or an activity (kind 2). Some distribution channels have their
 * own icons.
 */
export function getSdkIcon(row: { id: number | string; icon: string }, kind: number): string {
  const question = kind === FUNCTION_ICON ? 'getSdkFunSpecialIcon' : 'getSdkActivitySpecialIcon';
  const idsWithOwnIcon = hostPage.testchannel ? askHostPage<(number | string)[]>(question) : undefined;
  const hasOwnIcon = idsWithOwnIcon?.map(String).includes(String(row.id));
  return ResConfig.getMainInterfaceRes(hasOwnIcon ? `${row.icon}_${hostPage.testchannel}` : row.icon);
}

/** Whether the host page hides an activity. */
export function checkSDKActivityIsClose(activity: GiftActivity | null | undefined): boolean {
  const hiddenActivities = activity && askHostPage<(number | string)[]>('getSdkNoShowDefineId');
  return !!hiddenActivities && hiddenActivities.map(Number).includes(Number(activity.temActivityDefine?.id));
}

/** Amount of a single payment that makes a player super VIP; false if the host page sets none. */
export function isSetSvipOneMoney(): number | false {
  return Number(askHostPage('SDKSvipOneMax')) || false;
}
