import '../engine/ui/elements';
import './loginFeatures';
import { ComFunConfig } from '../core/ComFunConfig';
import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { askHostPage, hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { PcPlatformSubtype } from '../core/PcPlatformSubtype';
import { SysGameConfig } from '../core/SysGameConfig';
import { Callback } from '../engine/Callback';
import { loader } from '../engine/Loader';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { UiButton } from '../engine/ui/UiButton';
import { LoginLogic } from '../net/LoginLogic';
import { QF_SdkProcess } from '../platform/QF_SdkProcess';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { ResourcesManager } from '../ui/framework/ResourcesManager';
import { showFrameStatistics } from '../core/frameStatistics';
import { MyGame } from './MyGame';

const TAP_SOUND = 100;

enum GameState {
  /** The list of file versions is loading. */
  VERSIONS,
  WAITING,
  /** The page has reported its server list while the list of file versions was still loading. */
  LISTED,
  STARTED,
}

/** Entry of the game: detects the device and starts the game once the page has its server list. */
export class Main {
  static inst: Main | null = null;
  GameState = GameState.VERSIONS;

  constructor() {
    stage.scaleMode = GameConfig.scaleMode;
    stage.screenMode = GameConfig.screenMode;
    const base = hostPage._basePath;
    if (base) loader.published.basePath = /https?:/.test(base) ? base : loader.published.basePath + base;

    this.findPlatform();
    QF_SoundManager.restoreLastSettings();
    UiButton.onAnyClick = () => QF_SoundManager.playOtherSound(TAP_SOUND);
    if (GameConfig.stat) showFrameStatistics();
    if (!hostPage.isQfWebGame) window.addEventListener('error', ({ message }) => window.alert(message));

    Object.assign(hostPage.RERazo, {
      GameConfig,
      ComFunConfig,
      ResourcesManager,
      QF_SoundManager,
      QF_SceneManage,
      ManageBasis,
      SdkProcess: QF_SdkProcess.inst,
      SrvListHandler: Main.SrvListHandler,
    });

    this.loadVersions();
    QF_SdkProcess.inst.JsSuccess();
    Main.inst = this;
  }

  /** Finds out whether the game runs in a native app, in a mini-game container (`minitd`) or on a web page. */
  private findPlatform(): void {
    SysGameConfig.PcPlatform = hostPage.minitd ? PcPlatformSubtype.sGame : PcPlatformSubtype.Game;
    if (!isInNativeApp()) return;
    const { shellSystem } = hostPage;
    if (shellSystem === 'ios') SysGameConfig.EquipmentPlatform = EquipmentPlatformType.ios;
    else if (shellSystem === 'android') SysGameConfig.EquipmentPlatform = EquipmentPlatformType.android;
  }

  /**
   * Loads the list of file versions, with which browsers load changed files again. Native apps have the game's files on
   * the device and need the list only for tests (`pre_status`).
   */
  private loadVersions(): void {
    // A random version keeps the browser from using a list that it has stored.
    const version = hostPage.version_ver ?? Math.random();
    const isApp = isInNativeApp();
    const usesTestFiles = hostPage.pre_status === 1;
    const needsNoVersions = isApp && !usesTestFiles;
    if (needsNoVersions) {
      this.onConfigLoaded();
      return;
    }
    const folder = isApp ? `${hostPage.pre_xx_url}/` : '';
    loader.published.enableVersions(`${folder}version.json?v=${version}`, Callback.of(this, this.onVersionLoaded));
  }

  onVersionLoaded(): void {
    if (SysGameConfig.EquipmentPlatform === EquipmentPlatformType.PC) MyGame.instance.initLoadingUi();
    this.onConfigLoaded();
  }

  /** Starts the game if the page has its server list. Otherwise requests the list, and again every second. */
  onConfigLoaded(): void {
    if (this.GameState === GameState.STARTED) return;
    const hasServerList = Number(hostPage.serverListReaday) > 0 || this.GameState === GameState.LISTED;
    if (hasServerList) {
      this.start();
      return;
    }
    this.GameState = GameState.WAITING;
    askHostPage('requestSrvList');
    timer.once(1000, this, this.onConfigLoaded);
  }

  private start(): void {
    timer.clear(this, this.onConfigLoaded);
    this.GameState = GameState.STARTED;
    MyGame.instance.initGame();
  }

  /** Called by the page when its server list was loaded or has changed. */
  static SrvListHandler(): void {
    const main = Main.inst;
    if (!main) return;
    switch (main.GameState) {
      case GameState.STARTED:
        GameEventManager.event(GameEventType.LOGIN_SERVERLIST_UPDATA);
        LoginLogic.checkUpdate();
        break;
      case GameState.WAITING:
        main.start();
        break;
      default:
        // The list of file versions is still loading: `onConfigLoaded` starts the game after it.
        main.GameState = GameState.LISTED;
    }
  }
}

/** Whether the game runs in a native app. A mini-game container has `PlatformClass` too, but is no native app. */
function isInNativeApp(): boolean {
  return !!hostPage.PlatformClass && !hostPage.minitd;
}
