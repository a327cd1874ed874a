import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { askHostPage, hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { PlatformType } from '../core/PlatformType';
import { Requests } from '../core/Requests';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Proto } from '../proto/Proto';
import { ActivitySDKType } from './ActivitySDKType';
import { type GiftActivity, type GiftRow, GiftStatus, REACHED, TAKEN } from './giftStatus';
import { openAddress } from './openAddress';

const FUNCTION_ICON = 1;

/**
 * Gifts from the platform that hosts the game, for instance for binding a phone. Data from the host page and from the
 * server decides whether a gift can be claimed.
 */
export class ActivitySdkNewLogic {
  private static _inst: ActivitySdkNewLogic | null = null;

  static get inst(): ActivitySdkNewLogic {
    return (ActivitySdkNewLogic._inst ??= new ActivitySdkNewLogic());
  }

  /** Values that the host page has reported, such as a VIP level, by `ActivitySDKType`. */
  readonly tempMap = new Map<string, number>();

  static sendGetSdkActivityInfo(kind: number | null = null): void {
    askHostPage('getPlatInfoByType', kind, ActivitySdkNewLogic.recvGetSdkInfo);
  }

  static recvGetSdkInfo(answer: unknown): void {
    const { tempMap } = ActivitySdkNewLogic.inst;
    if (String(hostPage.testchannel) === PlatformType.GastorWeb) {
      const { ReturnData } = (answer ?? {}) as { ReturnData?: { bind?: number } };
      tempMap.set(String(ActivitySDKType.PHONE), Number(ReturnData?.bind) || 0);
    } else {
      for (const entry of Object.values((answer ?? {}) as Record<string, { type: number; value: number }>)) {
        if (entry) tempMap.set(String(entry.type), Number(entry.value) || 0);
      }
    }
    GameEventManager.event(GameEventType.ACTIVITY_SDK_INFO_UPDATE);
  }

  static getSdkStatusByTemp(row: GiftRow | null | undefined, activity: GiftActivity | null | undefined): GiftStatus {
    if (!row || !activity) return GiftStatus.NOT_YET;
    const type = Number(row.type);
    const status = activity.mapItem.get(Number(row.id))?.status;
    if (status === TAKEN) return GiftStatus.TAKEN;
    // Gifts for playing in the platform's own programs can be claimed only there.
    const isInProgram =
      type === ActivitySDKType.WEIDUAN
        ? SysGameConfig.ISSHOWWEIDUANACT && SysGameConfig.ISCANGETWEIDUAN
        : type === ActivitySDKType.BOX || type === ActivitySDKType.BOX_DAILY
          ? SysGameConfig.ISSHOWBOXACT && SysGameConfig.ISCANGETBOX
          : null;
    if (status === REACHED) return isInProgram === false ? GiftStatus.NOT_YET : GiftStatus.CLAIMABLE;
    const reported = ActivitySdkNewLogic.inst.tempMap.get(String(row.type));
    return isInProgram || (reported !== undefined && reported >= Number(row.data))
      ? GiftStatus.CLAIMABLE
      : GiftStatus.NOT_YET;
  }

  static getRedBySingle(
    rows: readonly GiftRow[],
    activity: GiftActivity | null | undefined,
    type = 1,
    single: number | string = 0,
  ): boolean {
    return (
      !activity ||
      select(rows, type, single).some(
        (row) => ActivitySdkNewLogic.getSdkStatusByTemp(row, activity) === GiftStatus.CLAIMABLE,
      )
    );
  }

  static getShowByType(
    rows: readonly GiftRow[],
    activity: GiftActivity | null | undefined,
    type = 1,
    single: number | string = 0,
  ): boolean {
    return (
      !activity || select(rows, type, single).some((row) => activity.mapItem.get(Number(row.id))?.status !== TAKEN)
    );
  }

  static clickJumpByType(kind: number, extra: string | null = null): void {
    askHostPage('SDKGetJumpUrlByType', kind, ActivitySdkNewLogic.doJumpByType, extra);
  }

  static doJumpByType(address: unknown): void {
    if (address) openAddress(address);
  }

  static getTitleArrayByDefineId(defineId: number) {
    const rows = TemplateReader.getTemplateArray(TemplateReader.SDK_WELFARE_TITLE).filter(
      (row) => row.defineID === defineId,
    );
    return ActivitySdkNewLogic.getChannelArrInTemp(rows);
  }

  /**
   * Returns the rows that list the current distribution channel (platform that offers the game) in column `operator`,
   * or in column `channel` if `byChannel` is set.
   */
  static getChannelArrInTemp<T extends object>(rows: readonly T[], byChannel = false): T[] {
    const running = hostPage.testchannel;
    if (!running) return [];
    const list = (row: T) => (row as { channel?: string; operator?: string })[byChannel ? 'channel' : 'operator'] ?? '';
    return rows.filter((row) => list(row).split(',').includes(String(running)));
  }

  /**
   * Returns the icon's address for a function (kind 1) or an activity (kind 2). Some distribution channels have their
   * own icons.
   */
  static getSdkIcon(row: { id: number | string; icon: string }, kind: number): string {
    const channelIcons = hostPage.testchannel
      ? askHostPage<(number | string)[]>(kind === FUNCTION_ICON ? 'getSdkFunSpecialIcon' : 'getSdkActivitySpecialIcon')
      : undefined;
    return ResConfig.getMainInterfaceRes(
      channelIcons?.map(String).includes(String(row.id)) ? `${row.icon}_${hostPage.testchannel}` : row.icon,
    );
  }

  static checkSDKActivityIsClose(activity: GiftActivity | null | undefined): boolean {
    const hidden = activity && askHostPage<(number | string)[]>('getSdkNoShowDefineId');
    return !!hidden && hidden.map(Number).includes(Number(activity.temActivityDefine?.id));
  }

  /** Amount of a single payment that makes a player super VIP; false if the host page sets none. */
  static isSetSvipOneMoney(): number | false {
    return Number(askHostPage('SDKSvipOneMax')) || false;
  }

  static sendSpecialInfoByType(type: number, info: string): void {
    Requests.send(Proto.API.ProtoPlayer_PlayerSendSpecialInfoByTypeReq, { type, info });
  }

  static recvSpecialInfoByType(): void {
    ComFunConfig.SaveLocalUserData(`UIDPLAYER${ManageBasis.CharData.playerUid}`, '1');
  }
}

function select(rows: readonly GiftRow[], type: number, single: number | string): GiftRow[] {
  return ActivitySdkNewLogic.getChannelArrInTemp(
    rows.filter((row) => Number(row.type) === type && Number(row.single) === Number(single)),
    true,
  );
}
