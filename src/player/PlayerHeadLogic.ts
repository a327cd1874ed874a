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
import { HotfixWindowData } from './HotfixWindowData';
import { SWITCHED_OFF, SWITCHED_ON } from './SystemConfigurationDefineType';
import { MessageBoxKind } from '../core/MessageBoxKind';

type Upgrade = Partial<Reply<'ProtoServer_VersionUpgradeReq'>>;

interface OldHead {
  id: number;
  path: string;
}

function showHead(id: number, path: string): void {
  CharData.SetHead(path);
  CharData.SetHeadId = id;
  GameEventManager.event(GameEventType.PLAYER_HEAD_UPDATE);
}

/** The player's head picture, gift codes, settings that the server stores, and table updates while the game runs. */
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

  /** Shows the new head at once. If the server refuses the change, the old head returns. */
  static changeHead(id: number): void {
    const before = { id: CharData.getHeadId, path: CharData.m_playerHead };
    if (id === before.id || !PlayerHeadLogic.sendPlayerIcon(id, before)) return;
    showHead(id, ResConfig.getHeroHeadUrl(id));
  }

  static sendPlayerIcon(iconId: number, before?: OldHead): boolean {
    return Requests.send(Proto.API.ProtoPlayer_PlayerChangeIconReq, { iconId }, { once: true, context: before });
  }

  private static putHeadBack(code: number, errno: number, before?: OldHead): void {
    if (code === Proto.API.ProtoPlayer_PlayerChangeIconReq && before && errno !== NO_ANSWER)
      showHead(before.id, before.path);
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

  static sendActivateGift(code: string): void {
    Requests.send(Proto.API.ProtoPlayer_PlayerActivateGiftReq, { code }, { once: true });
  }

  static recvActivateGift(reply: Reply<'ProtoPlayer_PlayerActivateGiftReq'>): void {
    prompt(1011001);
    if (!reply?.quilloGift || CharData.FollowGifts) return;
    CharData.FollowGifts = reply.quilloGift;
    GameEventManager.eventMsg(Proto.API.ProtoPlayer_PlayerActivateGiftReq);
  }

  static sendSysConfigurationReq(): void {
    Requests.send(Proto.API.ProtoServer_SystemConfigurationReq);
  }

  static recvSystemConfigurationResp(reply: Reply<'ProtoServer_SystemConfigurationReq'>): void {
    for (const entry of reply?.systemConfiguration ?? []) PlayerHeadLogic.storgeStatue(entry);
    GameEventManager.eventMsg(Proto.API.ProtoServer_SystemConfigurationReq);
  }

  static setSystemConfiguationReq(defineType: number, status: boolean | number): void {
    const checkStatus = typeof status === 'boolean' ? (status ? SWITCHED_ON : SWITCHED_OFF) : status;
    Requests.send(Proto.API.ProtoServer_SetSystemConfigurationReq, { defineType, checkStatus });
  }

  static getSystemCofiguationResq(reply: Reply<'ProtoServer_SetSystemConfigurationReq'>): void {
    if (reply?.systemConfiguration) PlayerHeadLogic.storgeStatue(reply.systemConfiguration);
    GameEventManager.eventMsg(Proto.API.ProtoServer_SetSystemConfigurationReq);
  }

  private static storgeStatue(entry: { defineType: number; checkStatus: number }): void {
    PlayerHeadLogic.settingArray[entry.defineType] = entry.checkStatus;
  }

  // Table updates

  /** Asks the player to restart the game, to load all tables, or to load single versions of them. */
  static versionUpgrade(upgrade: Upgrade): void {
    const logic = PlayerHeadLogic;
    if (upgrade.reLogin || logic.relogin) {
      logic.hotfixArr = [];
      logic.relogin = true;
      ask(105628, logic.restartGame, Text.LOG_IN_AGAIN);
      return;
    }
    if (upgrade.hasTemp) {
      logic.hotfixArr = [];
      ask(1106133, logic.tempUpdate);
      return;
    }
    logic.hotfix_current_version = Math.max(logic.hotfix_current_version, ResConfig.CURR_VERSION);
    const listed = ((GameDataConfig.IS_WHITE_USER ? upgrade.version2 : upgrade.version1) ?? '').split(',').map(Number);
    const working = logic.hotfixPatching ? logic.updateVersion : 0;
    const fresh = listed.filter((version) => version > Math.max(logic.hotfix_current_version, working));
    logic.hotfixArr = [...new Set([...logic.hotfixArr, ...fresh])].sort((a, b) => a - b);
    if (fresh.length && !logic.hotfixPatching) ask(105628, logic.updateBagin, 105627);
  }

  static restartGame(): void {
    PlayerHeadLogic.relogin = false;
    ManageBasis.SdkProcess.RestartUpdate();
  }

  static tempUpdate(): void {
    PlayerHeadLogic.hotfixPatching = true;
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_HOTFIX, Object.assign(new HotfixWindowData(), { type: 1 }));
  }

  static updateBagin(): void {
    PlayerHeadLogic.hotfixPatching = true;
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_HOTFIX);
  }

  static testUpgrade(reLogin: boolean, version1: string, version2: string, hasTemp: boolean): void {
    PlayerHeadLogic.versionUpgrade({ reLogin, version1, version2, hasTemp });
  }
}

function ask(text: TextId, then: () => void, button?: TextId): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.NOTICE,
    content: TemplateReader.getLanguageById(text),
    okHandler: Callback.of(PlayerHeadLogic, then),
    ...(button ? { rightBtn: TemplateReader.getLanguageById(button) } : {}),
    popupID: MessageBoxID.HOT_FIX_RELOGIN,
    cantClose: true,
    priority: MessageBoxPriorityType.Sticky,
  });
}
