import { EquipmentPlatformType } from './EquipmentPlatformType';
import { GameConstants } from './GameConstants';
import { GameEventManager } from './GameEventManager';
import { GameEventType } from './GameEventType';
import { askHostPage, hostPage } from './hostPage';
import { ManageBasis } from './ManageBasis';
import { numberSetting } from './numberSetting';
import { PcPlatformSubtype } from './PcPlatformSubtype';
import { Platform } from './Platform';
import { Setting } from './settings';
import { TemplateReader } from './TemplateReader';
import { FrameLag, getFrameLag } from './frameLag';

/** Numbers that were read from the tables, by name. Cleared when the tables change. */
const cachedNumbers = new Map<string, number>();

/** Returns a number that `find` reads from the tables. 0 is not kept, because the tables may not be loaded yet. */
function cachedNumber(name: string, find: () => number): number {
  let value = cachedNumbers.get(name) ?? 0;
  if (!value && (value = find())) cachedNumbers.set(name, value);
  return value;
}

/**
 * Settings of the device, state of the tutorial, and values that are read from the tables and the host page. The
 * constants are in `GameConstants`.
 */
export class SysGameConfig extends GameConstants {
  static EquipmentPlatform: EquipmentPlatformType = EquipmentPlatformType.PC;
  static PcPlatform: PcPlatformSubtype = PcPlatformSubtype.Game;
  /** Durations of the last frames in milliseconds, oldest first. */
  static readonly FRAME_PER_SEC: number[] = [];
  static NotchLeft = 0;
  static NotchRight = 0;
  static readonly NotchIgnore = 10;
  static PackageName: string[] = [];
  /** Number of the publishing channel (the platform that offers the game), from the login reply. */
  static Platform = 0;
  /** Version of the tables that the server expects. */
  static TempVersion = '';
  static ApkVersion = '';
  /** Whether large numbers are shortened with the language's own units instead of "K" and "M". */
  static editions = false;

  // State of the tutorial. The tutorial writes it, and the features adapt to it.
  static GUIDE_ONGOING = false;
  static GUIDE_CURSTEPID = -1;
  static GUIDE_ACTION = '';
  static GUIDE_NEED_HIDE_FUNICON = false;
  static GUIDE_OPEN_INNOTIME = false;
  // While the first is true, constructions show a fixed remaining time: a little more than can be skipped free of charge,
  // or, if the second is true, exactly as much.
  static GUIDE_UPDATE_BUILD_STOPTIME = false;
  static GUIDE_UPDATE_BUILD_STOPTIME2 = false;
  static GUIDE_GROUP_FAKE_DATA = 0;
  static GUIDE_IS_PUB_GUIDE = false;
  static GUIDE_MISSION_GETREWARDS = false;
  static GUIDE_CITYWARD_HEROTEAM_ID = 0;
  static readonly GUIDE_GUIDEMASK_TIME = 3000;

  /** Whether field maps also show data for developers, such as the zones. */
  static MAP_SHOW_DEBUG_INFO = false;

  // From the tables

  static get PLAYER_MAX_LV(): number {
    return cachedNumber('PLAYER_MAX_LV', () => TemplateReader.getTemplateArray(TemplateReader.USERLV).length);
  }

  static get HERO_LV_MAX(): number {
    return cachedNumber('HERO_LV_MAX', () => TemplateReader.getTemplateArray(TemplateReader.HEROLV).length);
  }

  static get HERO_MAX_STAR(): number {
    return TemplateReader.getTemplateArray(TemplateReader.HEROSTAR).at(-1)?.id ?? 0;
  }

  static get HERO_MAX_STAR_LEVEL(): number {
    return SysGameConfig.HERO_MAX_STAR;
  }

  static get RESOU_MAP_MAX_COLLECTION_NUM(): number {
    return numberSetting(Setting.MOST_COLLECTIONS);
  }

  /** Stamina that one attack on a monster of the field map costs. */
  static get RESOU_MAP_ATK_MOSTER_CONSUMPTION(): number {
    const cost = numberSetting(Setting.MONSTER_STAMINA);
    const share = (ManageBasis.ResouMapData?.getBuffInfo() as Record<string, number> | undefined)?.pt ?? 0;
    return share ? Math.floor(cost * (1 - share)) : cost;
  }

  static get RESOU_MAP_MAX_UNIT(): number {
    return cachedNumber('RESOU_MAP_MAX_UNIT', () => numberSetting(Setting.MOST_FIELD_TEAMS));
  }

  /** Gold prices of the first, second and further purchases of stamina on one day. */
  static get RESOU_MAP_PHYSICALSTRENGTHBUYGOLDCON(): string[] {
    return (TemplateReader.getTemplateById(TemplateReader.PURCHASE, SysGameConfig.RMAP_POWER)?.cost ?? '').split(',');
  }

  static get GODBEAST_ALLSKILL(): string[] {
    return TemplateReader.getGameConfig(302001).replace('{', '').replace('}', '').split(',');
  }

  /** How much the frame rate has dropped in the last seconds (`span`), or in the last frames with `mode` 2. */
  static getFrameLag(span: number, mode?: number): FrameLag {
    return getFrameLag(SysGameConfig.FRAME_PER_SEC, span, mode);
  }

  // From the host page

  /** Whether the host page hides payments. */
  static get NOSHOWPAYFLAG(): boolean {
    return askHostPage('showPay') === false;
  }

  static get SHOWSDKKEFU(): boolean {
    return !!hostPage.showSDKKefu;
  }

  // Gifts for playing in the platform's own programs, the desktop client and the game box: whether they are offered, and
  // whether the game runs in this program, so that the player can claim them.

  static get ISSHOWWEIDUANACT(): boolean {
    return !!askHostPage('hasMicro');
  }

  static get ISSHOWBOXACT(): boolean {
    return !!askHostPage('hasBox');
  }

  static get ISCANGETWEIDUAN(): boolean {
    return !!askHostPage('showMicroGetAwardView');
  }

  static get ISCANGETBOX(): boolean {
    return !!askHostPage('showBoxGetAwardView');
  }

  static get SHOWSDKACTIVITY(): boolean {
    const channel = Number(hostPage.testchannel);
    return channel === Platform.WEB_QV || channel === Platform.WEB_QV_FLASH;
  }
}

GameEventManager.on(GameEventType.TABLES_CHANGED, SysGameConfig, () => cachedNumbers.clear());
