import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { askHostPage } from '../core/hostPage';
import { SysGameConfig } from '../core/SysGameConfig';
import { type GiftActivity, type GiftRow, GiftStatus, REACHED, TAKEN } from './giftStatus';
import { openAddress } from './openAddress';

/** Types of gifts. */
const VIP_LEVEL = 1;
const DESKTOP_CLIENT = 2;
/** Kinds of data that `sendGetSdkActivityInfo` can request. */
const ALL_DATA = 0;
const VIP_DATA = 1;
/** Functions of the host page that return the address of a page: VIP, desktop program, phone and real name. */
const ADDRESS_FUNCTIONS: Record<number, string> = {
  0: 'SDKGotoVip',
  1: 'SDKGotoBox',
  2: 'SDKGotoPhone',
  4: 'SDKGotoName',
};

/**
 * Gifts from the web platform that hosts the game: for the player's VIP level on that platform, and for playing in the
 * platform's desktop program.
 */
export class ActivitySdkLogic {
  private static _inst: ActivitySdkLogic | null = null;

  static get inst(): ActivitySdkLogic {
    return (ActivitySdkLogic._inst ??= new ActivitySdkLogic());
  }

  m_VarnvipLevel = 0;

  static sendGetSdkActivityInfo(kind = ALL_DATA): void {
    if (kind === ALL_DATA || kind === VIP_DATA) askHostPage('getplatVipLv', ActivitySdkLogic.recvGetSdkVipInfo);
  }

  static recvGetSdkVipInfo(level: number | string): void {
    ActivitySdkLogic.inst.m_VarnvipLevel = Number(level) || 0;
    GameEventManager.event(GameEventType.ACTIVITY_SDK_VIPLEVEL_UPDATE);
  }

  /**
   * Whether the player can claim a gift. Gifts for the desktop program can be claimed only in that program. `force`
   * ignores this rule for lists, which show such a gift as reached everywhere.
   */
  static getSdkVipStatusByTemp(row: GiftRow, activity: GiftActivity | null | undefined, force = false): GiftStatus {
    if (!activity || !SysGameConfig.SHOWSDKACTIVITY) return GiftStatus.NOT_YET;
    const status = activity.mapItem.get(Number(row.id))?.status;
    if (status === TAKEN) return GiftStatus.TAKEN;
    const type = Number(row.type);
    const hasVipLevel = type === VIP_LEVEL && ActivitySdkLogic.inst.m_VarnvipLevel >= Number(row.data);
    const hasUsedProgram = type === DESKTOP_CLIENT && status === REACHED && (force || SysGameConfig.ISCANGETWEIDUAN);
    return hasVipLevel || hasUsedProgram ? GiftStatus.CLAIMABLE : GiftStatus.NOT_YET;
  }

  /** Whether the tab of a type of gifts has a red dot: the player can claim at least one of them. */
  static isShowRedDotByType(
    rows: readonly GiftRow[],
    activity: GiftActivity | null | undefined,
    type = VIP_LEVEL,
  ): boolean {
    const isClaimable = (row: GiftRow) =>
      ActivitySdkLogic.getSdkVipStatusByTemp(row, activity) === GiftStatus.CLAIMABLE;
    return rows.some((row) => Number(row.type) === type && isClaimable(row));
  }

  /** Whether the tab of a type of gifts is shown: until the player has taken all of them. */
  static getShowByType(rows: readonly GiftRow[], activity: GiftActivity | null | undefined, type = VIP_LEVEL): boolean {
    if (!activity || !SysGameConfig.SHOWSDKACTIVITY) return false;
    return rows.some((row) => Number(row.type) === type && activity.mapItem.get(Number(row.id))?.status !== TAKEN);
  }

  /** Opens the page of the host platform where the player gets what a gift requires. */
  static clickJumpByType(kind: number): void {
    const address = ADDRESS_FUNCTIONS[kind] && askHostPage<string>(ADDRESS_FUNCTIONS[kind]);
    if (address) openAddress(address);
  }
}
