import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { askHostPage, hostPage } from '../core/hostPage';
import { PlatformType } from '../core/PlatformType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { ActivitySDKType } from './ActivitySDKType';
import { type GiftActivity, type GiftRow, GiftStatus, REACHED, TAKEN } from './giftStatus';
import { openAddress } from './openAddress';
import { checkSDKActivityIsClose, getChannelArrInTemp, getSdkIcon, isSetSvipOneMoney } from './channelRules';
import { ComFunConfig } from '../core/ComFunConfig';
import { ManageBasis } from '../core/ManageBasis';
import { Proto } from '../proto/Proto';
import { Requests } from '../core/Requests';

/** Gifts for playing in a program of the host platform: its desktop client or its game box. */
const PROGRAM_GIFTS: readonly number[] = [ActivitySDKType.WEIDUAN, ActivitySDKType.BOX, ActivitySDKType.BOX_DAILY];

/**
 * Gifts from the platform that hosts the game, for instance for binding a phone. Data from the host page and from the
 * server decides whether a gift can be claimed.
 *
 * The column `type` of a gift (an `ActivitySDKType`) says what it is for, and `single` in which tab it is listed. All
 * gifts of a tab with the same `type` form a section.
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

  /** Stores what the host page has reported about the player, such as whether a phone is bound. */
  static recvGetSdkInfo(answer: unknown): void {
    const { tempMap } = ActivitySdkNewLogic.inst;
    // The channel `GastorWeb` reports only whether a phone is bound. All others report a list of types and values.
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

  /**
   * Whether the player can claim a gift. Either the server or the host page reports that he has reached it. Gifts for
   * playing in the platform's own programs are different: playing there is enough, and only there they can be claimed.
   */
  static getSdkStatusByTemp(row: GiftRow | null | undefined, activity: GiftActivity | null | undefined): GiftStatus {
    if (!row || !activity) return GiftStatus.NOT_YET;
    const type = Number(row.type);
    const status = activity.mapItem.get(Number(row.id))?.status;
    if (status === TAKEN) return GiftStatus.TAKEN;
    const isReached = status === REACHED;

    if (PROGRAM_GIFTS.includes(type)) {
      if (runsInProgram(type)) return GiftStatus.CLAIMABLE;
      // The player has reached the gift in the program, but plays somewhere else now, for example in a browser.
      if (isReached) return GiftStatus.NOT_YET;
    }
    return isReached || isReachedByReport(row) ? GiftStatus.CLAIMABLE : GiftStatus.NOT_YET;
  }

  /** Whether section `type` of tab `single` has a red dot, because the player can claim one of its gifts. */
  static getRedBySingle(
    rows: readonly GiftRow[],
    activity: GiftActivity | null | undefined,
    type = 1,
    single: number | string = 0,
  ): boolean {
    const hasArrived = !!activity;
    // The section has a red dot until the server has sent the activity.
    if (!hasArrived) return true;
    const isClaimable = (row: GiftRow) =>
      ActivitySdkNewLogic.getSdkStatusByTemp(row, activity) === GiftStatus.CLAIMABLE;
    return giftsOfSection(rows, type, single).some(isClaimable);
  }

  /** Whether section `type` of tab `single` is shown: as long as it has gifts that the player has not taken. */
  static getShowByType(
    rows: readonly GiftRow[],
    activity: GiftActivity | null | undefined,
    type = 1,
    single: number | string = 0,
  ): boolean {
    const hasArrived = !!activity;
    // All sections are shown until the server has sent the activity.
    if (!hasArrived) return true;
    const isTaken = (row: GiftRow) => activity.mapItem.get(Number(row.id))?.status === TAKEN;
    return giftsOfSection(rows, type, single).some((row) => !isTaken(row));
  }

  /** Opens the page of the host platform where the player gets what a gift requires, such as to bind a phone. */
  static clickJumpByType(kind: number, extra: string | null = null): void {
    askHostPage('SDKGetJumpUrlByType', kind, ActivitySdkNewLogic.doJumpByType, extra);
  }

  static doJumpByType(address: unknown): void {
    if (address) openAddress(address);
  }

  /** Returns the tabs of an activity with platform gifts on the current distribution channel. */
  static getTitleArrayByDefineId(defineId: number) {
    const rows = TemplateReader.getTemplateArray(TemplateReader.SDK_WELFARE_TITLE).filter(
      (row) => row.defineID === defineId,
    );
    return getChannelArrInTemp(rows);
  }

  // Rules that depend on the host page and its distribution channel

  static readonly getChannelArrInTemp = getChannelArrInTemp;
  static readonly getSdkIcon = getSdkIcon;
  static readonly checkSDKActivityIsClose = checkSDKActivityIsClose;
  static readonly isSetSvipOneMoney = isSetSvipOneMoney;

  // Reports of unusual events to the server, such as a player's name that is too long

  static sendSpecialInfoByType(type: number, info: string): void {
    Requests.send(Proto.API.ProtoPlayer_PlayerSendSpecialInfoByTypeReq, { type, info });
  }

  /** Remembers that the server has received the report about a long player name. It is sent only once. */
  static recvSpecialInfoByType(): void {
    ComFunConfig.SaveLocalUserData(`UIDPLAYER${ManageBasis.CharData.playerUid}`, '1');
  }
}

/** Whether the game runs in the platform's program for which a gift of this type rewards the player. */
function runsInProgram(type: number): boolean {
  return type === ActivitySDKType.WEIDUAN
    ? SysGameConfig.ISSHOWWEIDUANACT && SysGameConfig.ISCANGETWEIDUAN
    : SysGameConfig.ISSHOWBOXACT && SysGameConfig.ISCANGETBOX;
}

/** Whether the value that the host page has reported, such as the player's VIP level, is enough for a gift. */
function isReachedByReport(row: GiftRow): boolean {
  const reportedValue = ActivitySdkNewLogic.inst.tempMap.get(String(row.type));
  return reportedValue !== undefined && reportedValue >= Number(row.data);
}

/** Returns the gifts in a section of a tab on the current distribution channel. */
function giftsOfSection(rows: readonly GiftRow[], type: number, single: number | string): GiftRow[] {
  return getChannelArrInTemp(
    rows.filter((row) => Number(row.type) === type && Number(row.single) === Number(single)),
    true,
  );
}
