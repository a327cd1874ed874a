import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { askHostPage } from '../core/hostPage';
import { SysGameConfig } from '../core/SysGameConfig';
import { type GiftActivity, type GiftRow, GiftStatus, REACHED, TAKEN } from './giftStatus';
import { openAddress } from './openAddress';

const VIP_LEVEL = 1;
const DESKTOP_CLIENT = 2;
const PAGES: Record<number, string> = { 0: 'SDKGotoVip', 1: 'SDKGotoBox', 2: 'SDKGotoPhone', 4: 'SDKGotoName' };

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

  static sendGetSdkActivityInfo(kind = 0): void {
    if (kind === 0 || kind === 1) askHostPage('getplatVipLv', ActivitySdkLogic.recvGetSdkVipInfo);
  }

  static recvGetSdkVipInfo(level: number | string): void {
    ActivitySdkLogic.inst.m_VarnvipLevel = Number(level) || 0;
    GameEventManager.event(GameEventType.ACTIVITY_SDK_VIPLEVEL_UPDATE);
  }

  /** Gifts for the desktop program can be claimed only in that program, unless `force` is set. */
  static getSdkVipStatusByTemp(row: GiftRow, activity: GiftActivity | null | undefined, force = false): GiftStatus {
    if (!activity || !SysGameConfig.SHOWSDKACTIVITY) return GiftStatus.NOT_YET;
    const status = activity.mapItem.get(Number(row.id))?.status;
    if (status === TAKEN) return GiftStatus.TAKEN;
    const type = Number(row.type);
    const levelReached = type === VIP_LEVEL && ActivitySdkLogic.inst.m_VarnvipLevel >= Number(row.data);
    const clientReached = type === DESKTOP_CLIENT && status === REACHED && (force || SysGameConfig.ISCANGETWEIDUAN);
    return levelReached || clientReached ? GiftStatus.CLAIMABLE : GiftStatus.NOT_YET;
  }

  static isShowRedDotByType(
    rows: readonly GiftRow[],
    activity: GiftActivity | null | undefined,
    type = VIP_LEVEL,
  ): boolean {
    return rows.some(
      (row) =>
        Number(row.type) === type && ActivitySdkLogic.getSdkVipStatusByTemp(row, activity) === GiftStatus.CLAIMABLE,
    );
  }

  static getShowByType(rows: readonly GiftRow[], activity: GiftActivity | null | undefined, type = VIP_LEVEL): boolean {
    if (!activity || !SysGameConfig.SHOWSDKACTIVITY) return false;
    return rows.some((row) => Number(row.type) === type && activity.mapItem.get(Number(row.id))?.status !== TAKEN);
  }

  static clickJumpByType(kind: number): void {
    const address = PAGES[kind] && askHostPage<string>(PAGES[kind]);
    if (address) openAddress(address);
  }
}
