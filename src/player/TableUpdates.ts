import { Text, type TextId } from '../core/texts';
import { ALL_TABLES, HotfixWindowData } from './HotfixWindowData';
import { Callback } from '../engine/Callback';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { MessageBoxPriorityType } from '../core/MessageBoxPriorityType';
import { PanelManageIdx } from '../core/PanelManageIdx';
import type { Reply } from '../proto/Proto';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { openPanel } from '../core/openPanel';

const NEW_TABLES_TEXT = 105628;
const LOAD_ALL_TABLES_TEXT = 1106133;
const UPDATE_NOW_TEXT = 105627;

type Upgrade = Partial<Reply<'ProtoServer_VersionUpgradeReq'>>;

/**
 * Newer tables that the server announces while the game runs. `versionUpgrade` asks the player to load them or to restart
 * the game. Then `HotfixWindow` loads the versions in `hotfixArr`, or all tables.
 */
export class TableUpdates {
  /** Versions of the tables that are still to be loaded, in ascending order. */
  static hotfixArr: number[] = [];
  /** The newest version that is loaded. */
  static hotfix_current_version = 0;
  /** Whether `HotfixWindow` is loading tables. */
  static hotfixPatching = false;
  /** Version of the tables that `HotfixWindow` is loading. */
  static updateVersion = 0;
  /** Whether an update needs a restart of the game. */
  static relogin = false;

  /**
   * Called when newer tables exist. Asks the player to restart the game, to load all tables, or to load single versions
   * of them.
   */
  static versionUpgrade(upgrade: Upgrade): void {
    const logic = TableUpdates;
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
    const logic = TableUpdates;
    const { hotfixPatching: isLoading, updateVersion: loadingVersion } = logic;
    logic.hotfix_current_version = Math.max(logic.hotfix_current_version, ResConfig.CURR_VERSION);
    const newestLoadedOrLoading = Math.max(logic.hotfix_current_version, isLoading ? loadingVersion : 0);
    const missingVersions = versionsOf(upgrade).filter((version) => version > newestLoadedOrLoading);
    logic.hotfixArr = [...new Set([...logic.hotfixArr, ...missingVersions])].sort((a, b) => a - b);
    // A window that is already loading continues with the added versions.
    if (missingVersions.length && !isLoading) ask(NEW_TABLES_TEXT, logic.updateBagin, UPDATE_NOW_TEXT);
  }

  static restartGame(): void {
    TableUpdates.relogin = false;
    ManageBasis.SdkProcess.RestartUpdate();
  }

  static tempUpdate(): void {
    TableUpdates.hotfixPatching = true;
    const record = Object.assign(new HotfixWindowData(), { type: ALL_TABLES });
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_HOTFIX, record);
  }

  static updateBagin(): void {
    TableUpdates.hotfixPatching = true;
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_HOTFIX);
  }

  static testUpgrade(reLogin: boolean, version1: string, version2: string, hasTemp: boolean): void {
    TableUpdates.versionUpgrade({ reLogin, version1, version2, hasTemp });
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
    okHandler: Callback.of(TableUpdates, confirm),
    ...(buttonText ? { rightBtn: TemplateReader.getLanguageById(buttonText) } : {}),
    popupID: MessageBoxID.HOT_FIX_RELOGIN,
    cantClose: true,
    priority: MessageBoxPriorityType.Sticky,
  });
}
