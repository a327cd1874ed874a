import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { MessageBoxPriorityType } from '../core/MessageBoxPriorityType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { NO_ANSWER, Requests } from '../core/Requests';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { UserUploadDataType } from '../platform/UserUploadDataType';
import { Proto, type Reply } from '../proto/Proto';
import { CharData } from './CharData';
import { HotfixWindowData, ALL_TABLES } from './HotfixWindowData';
import { SWITCHED_OFF, SWITCHED_ON } from './SystemConfigurationDefineType';
import { MessageBoxKind } from '../core/MessageBoxKind';

type Upgrade = Partial<Reply<'ProtoServer_VersionUpgradeReq'>>;

interface OldHead {
  id: number;
  path: string;
}

const NEW_TABLES_TEXT = 105628;
const LOAD_ALL_TABLES_TEXT = 1106133;
const UPDATE_NOW_TEXT = 105627;
const GIFT_CODE_REDEEMED_TEXT = 1011001;

function showHead(id: number, path: string): void {
  CharData.SetHead(path);
  CharData.SetHeadId = id;
  GameEventManager.event(GameEventType.PLAYER_HEAD_UPDATE);
}

/**
 * Four features of the profile window:
 * - The player's head picture. A new one is shown at once, and the old one returns if the server refuses the change.
 * - Gift codes, which the player redeems.
 * - Settings that the server stores.
 * - Table updates while the game runs: `versionUpgrade` asks the player to load newer tables or to restart the game.
 */
export class PlayerHeadLogic {
  /** Values by setting (`SystemConfigurationDefineType`). Switches are 2 for on and 1 for off. */
  static settingArray: Record<number, number> = {};
  /** Versions of the tables that are still to be loaded, in ascending order. */
  static hotfixArr: number[] = [];
  static hotfix_current_version = 0;
  static hotfixPatching = false;
  /** Version of the tables that `HotfixWindow` is loading. */
  static updateVersion = 0;
  static relogin = false;

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.REQUEST_FAILED, PlayerHeadLogic, PlayerHeadLogic.putHeadBack);
    GameEventManager.on(GameEventType.LOGIN_REGISTER_SUCCESS, PlayerHeadLogic, PlayerHeadLogic.showHeadOfServer);
  }

  static clearData(): void {
    PlayerHeadLogic.settingArray = {};
    GameEventManager.offAllCaller(PlayerHeadLogic);
  }

  // Head picture

  /** Shows the new head at once. If the server refuses the change, the old head returns. */
  static changeHead(id: number): void {
    const oldHead = { id: CharData.getHeadId, path: CharData.m_playerHead };
    if (id === oldHead.id || !PlayerHeadLogic.sendPlayerIcon(id, oldHead)) return;
    showHead(id, ResConfig.getHeroHeadUrl(id));
  }

  static sendPlayerIcon(iconId: number, oldHead?: OldHead): boolean {
    return Requests.send(Proto.API.ProtoPlayer_PlayerChangeIconReq, { iconId }, { once: true, context: oldHead });
  }

  /** Called when a request has failed. Without an answer, the server may have changed the head: the next login shows it. */
  private static putHeadBack(code: number, errno: number, oldHead?: OldHead): void {
    if (code === Proto.API.ProtoPlayer_PlayerChangeIconReq && oldHead && errno !== NO_ANSWER)
      showHead(oldHead.id, oldHead.path);
  }

  /**
   * Called after each login: shows the head that the server has stored. If the reply to a change was lost with the
   * connection, the client may show another one.
   */
  private static showHeadOfServer(): void {
    const id = CharData.getHeadId;
    showHead(id, ResConfig.getHeroHeadUrl(id));
  }

  static recvPlayerIcon(): void {
    ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.CHANG_AVATAR);
  }

  // Gift codes

  static sendActivateGift(code: string): void {
    Requests.send(Proto.API.ProtoPlayer_PlayerActivateGiftReq, { code }, { once: true });
  }

  /** Called when a gift code has been redeemed. With the code for followers, the player has claimed their gift too. */
  static recvActivateGift(reply: Reply<'ProtoPlayer_PlayerActivateGiftReq'>): void {
    prompt(GIFT_CODE_REDEEMED_TEXT);
    const isFollowerCode = !!reply?.quilloGift;
    if (!isFollowerCode || CharData.FollowGifts) return;
    CharData.FollowGifts = reply.quilloGift;
    GameEventManager.eventMsg(Proto.API.ProtoPlayer_PlayerActivateGiftReq);
  }

  // Settings that the server stores

  static sendSysConfigurationReq(): void {
    Requests.send(Proto.API.ProtoServer_SystemConfigurationReq);
  }

  static recvSystemConfigurationResp(reply: Reply<'ProtoServer_SystemConfigurationReq'>): void {
    for (const entry of reply?.systemConfiguration ?? []) PlayerHeadLogic.storgeStatue(entry);
    GameEventManager.eventMsg(Proto.API.ProtoServer_SystemConfigurationReq);
  }

  static setSystemConfiguationReq(defineType: number, status: boolean | number): void {
    const switchState = status ? SWITCHED_ON : SWITCHED_OFF;
    const checkStatus = typeof status === 'boolean' ? switchState : status;
    Requests.send(Proto.API.ProtoServer_SetSystemConfigurationReq, { defineType, checkStatus });
  }

  static getSystemCofiguationResq(reply: Reply<'ProtoServer_SetSystemConfigurationReq'>): void {
    if (reply?.systemConfiguration) PlayerHeadLogic.storgeStatue(reply.systemConfiguration);
    GameEventManager.eventMsg(Proto.API.ProtoServer_SetSystemConfigurationReq);
  }

  private static storgeStatue(entry: { defineType: number; checkStatus: number }): void {
    PlayerHeadLogic.settingArray[entry.defineType] = entry.checkStatus;
  }

  // Table updates. `HotfixWindow` loads the versions in `hotfixArr`.

  /**
   * Called when newer tables exist. Asks the player to restart the game, to load all tables, or to load single versions
   * of them.
   */
  static versionUpgrade(upgrade: Upgrade): void {
    const logic = PlayerHeadLogic;
    const mustRestart = upgrade.reLogin || logic.relogin;
    if (mustRestart) {
      logic.hotfixArr = [];
      // Until the restart, each later update asks for it again.
      logic.relogin = true;
      ask(NEW_TABLES_TEXT, logic.restartGame, Text.LOG_IN_AGAIN);
      return;
    }
    const mustLoadAll = upgrade.hasTemp;
    if (mustLoadAll) {
      logic.hotfixArr = [];
      ask(LOAD_ALL_TABLES_TEXT, logic.tempUpdate);
      return;
    }
    logic.addVersions(upgrade);
  }

  /** Adds the versions that are not loaded yet to `hotfixArr`, and asks the player to load them. */
  private static addVersions(upgrade: Upgrade): void {
    const logic = PlayerHeadLogic;
    const { hotfixPatching: isLoading, updateVersion: loadingVersion } = logic;
    logic.hotfix_current_version = Math.max(logic.hotfix_current_version, ResConfig.CURR_VERSION);
    const newestLoadedOrLoading = Math.max(logic.hotfix_current_version, isLoading ? loadingVersion : 0);
    const missingVersions = versionsOf(upgrade).filter((version) => version > newestLoadedOrLoading);
    logic.hotfixArr = [...new Set([...logic.hotfixArr, ...missingVersions])].sort((a, b) => a - b);
    // A window that is already loading continues with the added versions.
    if (missingVersions.length && !isLoading) ask(NEW_TABLES_TEXT, logic.updateBagin, UPDATE_NOW_TEXT);
  }

  static restartGame(): void {
    PlayerHeadLogic.relogin = false;
    ManageBasis.SdkProcess.RestartUpdate();
  }

  static tempUpdate(): void {
    PlayerHeadLogic.hotfixPatching = true;
    const record = Object.assign(new HotfixWindowData(), { type: ALL_TABLES });
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_HOTFIX, record);
  }

  static updateBagin(): void {
    PlayerHeadLogic.hotfixPatching = true;
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_HOTFIX);
  }

  static testUpgrade(reLogin: boolean, version1: string, version2: string, hasTemp: boolean): void {
    PlayerHeadLogic.versionUpgrade({ reLogin, version1, version2, hasTemp });
  }
}

/** The versions of the tables that this player may load. White-listed users have their own list. */
function versionsOf({ version1, version2 }: Upgrade): number[] {
  const versions = GameDataConfig.IS_WHITE_USER ? version2 : version1;
  return (versions ?? '').split(',').map(Number);
}

/** Opens a message that the player can only confirm, which runs `confirm`. */
function ask(text: TextId, confirm: () => void, buttonText?: TextId): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.NOTICE,
    content: TemplateReader.getLanguageById(text),
    okHandler: Callback.of(PlayerHeadLogic, confirm),
    ...(buttonText ? { rightBtn: TemplateReader.getLanguageById(buttonText) } : {}),
    popupID: MessageBoxID.HOT_FIX_RELOGIN,
    cantClose: true,
    priority: MessageBoxPriorityType.Sticky,
  });
}
