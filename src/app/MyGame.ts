import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { askHostPage } from '../core/hostPage';
import { LanguageConfig } from '../core/LanguageConfig';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { loader, type LoadItem } from '../engine/Loader';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { UiConfig } from '../engine/ui/UiConfig';
import { root } from '../engine/ui/UiRoot';
import { LoginLogic } from '../net/LoginLogic';
import { LoginScene } from '../net/LoginScene';
import { QF_SdkProcess } from '../platform/QF_SdkProcess';
import { UserUploadDataType } from '../platform/UserUploadDataType';
import { GameUI } from '../ui/framework/GameUI';
import { PanelManage } from '../ui/framework/PanelManage';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import { ResourcesManager } from '../ui/framework/ResourcesManager';
import { fillLoginManagers } from './loginManagers';
import { ResourceUpdates } from './ResourceUpdates';
import { showStartFailure } from './startFailure';
import { startText, StartText } from './startText';
import { MAX_ATTEMPTS, MS_BETWEEN_ATTEMPTS, importGame } from './importGame';
import { GameTimers } from './GameTimers';

/** Font files of the game's texts. */
const FONTS = [UiConfig.font, UiConfig.boldFont, UiConfig.titleFont].map((name): LoadItem => ({
  url: `font/${name}.woff2`,
  type: 'font',
}));
/** Milliseconds after which a desktop page shows the loading screen, unless the login scene is already open. */
const MS_OF_QUICK_START = 500;

/**
 * Starts the game. `initGame` updates the files and loads, one after the other, the fonts (`loadFont`), the tables
 * (`loadTemp`) and the UI packages of the login (`loadFontUICom`). Then `onLoadeResdEnd` starts the timers of the game
 * (`GameTimers`) and opens the login scene.
 *
 * While the player is on the login screen, `loadGame` loads everything that the game needs after the login.
 */
export class MyGame extends GameTimers {
  private static _inst: MyGame | null = null;

  /** Loaded share of the files for the login, 0 to 1. */
  private fetched = 0;
  /** Promise of `importGame`, kept so that the game is loaded only once. Null until the loading begins. */
  private gameLoading: Promise<void> | null = null;
  private isGameReady = false;

  private constructor() {
    super();
    stage.frameRate = SysGameConfig.EquipmentPlatform === EquipmentPlatformType.ios ? 'slow' : 'fast';
    root.addChild(QF_SceneManage.inst);
    root.addChild(GameUI.inst);
    fillLoginManagers();
    LoginLogic.loadGame = () => this.loadGame();
    const { inst: fonts } = LanguageConfig;
    UiConfig.otherFonts = [...new Set([fonts.getDefalutFont(), fonts.getSecFont()])].filter(Boolean);
    UiConfig.language = (id) => TemplateReader.getLanguageById(id as TextId | string);
  }

  static get instance(): MyGame {
    return (MyGame._inst ??= new MyGame());
  }

  initLoadingUi(): void {
    timer.once(MS_OF_QUICK_START, this, this.showLoading);
  }

  /** Shows the loading screen if the login screen does not appear quickly. */
  private showLoading(): void {
    if (LoginScene.isOpen) return;
    PanelManage.inst.showPanel(PanelManageIdx.GAME_RES_LOADING, null, Callback.of(this, this.showFetched));
  }

  private showFetched(): void {
    PanelManage.inst.getPanelById(PanelManageIdx.GAME_RES_LOADING, false)?.onLoadeResd(this.fetched);
  }

  /** Called once the page has its server list: updates the game's files and then loads what the login needs. */
  initGame(): void {
    QF_SdkProcess.inst.ChangeFlashText(startText(StartText.STARTING));
    new ResourceUpdates(() => {
      this.fetchAhead();
      this.loadFont();
    }).UpDateByZip();
    this.exitDeal();
  }

  /** Without this handler the app's back button would close the game. */
  private exitDeal(): void {
    askHostPage('takeBackButton', () => console.info('the back button does nothing'));
  }

  /**
   * Starts loading all files of the login scene in parallel. Later steps such as `loadFont` then wait only for the
   * files that they use.
   */
  private fetchAhead(): void {
    const packages = ResourcesManager.GameInitUI.map((name) => `${ResConfig.UI_FGPackage}${name}.fui`);
    const progress = (share: number) => {
      this.fetched = share;
      this.showFetched();
    };
    loader.load(
      [
        ...LoginScene.PICTURES,
        ...[TemplateReader.ZIP_template, ...packages].map((url): LoadItem => ({ url, type: 'buffer' })),
        ...FONTS,
      ],
      undefined,
      // `false`: not only once, because `progress` is called after each file.
      Callback.of(this, progress, [], false),
    );
  }

  private loadFont(): void {
    QF_SdkProcess.inst.ChangeFlashText(startText(StartText.LOADING_FONTS));
    loader.load(
      FONTS,
      Callback.of(this, () => this.loadTemp()),
    );
  }

  /** Loads the game's tables. Tries again after two seconds if they do not load, at most `tries` times in all. */
  private loadTemp(tries = MAX_ATTEMPTS): void {
    QF_SdkProcess.inst.ChangeFlashText(startText(StartText.LOADING_TABLES));
    loader.load(
      { url: TemplateReader.ZIP_template, type: 'buffer' },
      Callback.of(this, (success: boolean) => {
        if (success) TemplateReader.initTemplate_zip(this, this.loadFontUICom);
        else if (tries > 1) timer.once(MS_BETWEEN_ATTEMPTS, this, this.loadTemp, [tries - 1]);
        else showStartFailure();
      }),
    );
  }

  /** Called once the tables are unpacked, or with the error: loads the UI packages of the login. */
  private loadFontUICom(error?: unknown): void {
    if (error) {
      showStartFailure();
      return;
    }
    QF_SdkProcess.inst.ChangeFlashText(startText(StartText.LOADING_SCREENS));
    ResourcesManager.inst.AddPackage(
      ResourcesManager.GameInitUI,
      Callback.of(this, this.onLoadeResdEnd),
      null,
      ResourcesManager.GameInitItionalUI,
    );
  }

  /** Called once the UI packages are loaded: starts the timers of the game and opens the login scene. */
  private onLoadeResdEnd(): void {
    const arePackagesLoaded = ResourcesManager.inst.IsAddPackage(ResourcesManager.GameInitUI);
    if (!arePackagesLoaded) {
      showStartFailure();
      return;
    }
    askHostPage('report', { type: UserUploadDataType.PAR_FIRSTLOAD100 });
    const sdk = QF_SdkProcess.inst;
    // Both ask how much space the game must leave free at the sides, for example for a notch.
    if (SysGameConfig.EquipmentPlatform === EquipmentPlatformType.PC) sdk.webGameInitCom();
    else sdk.GameInitCom();
    // `isUseSdk` 1: the distribution channel handles login and payment. 0: the game does. 2: not known yet.
    const mustAskForSdk = GameConfig.isUseSdk === 2;
    if (mustAskForSdk) GameConfig.isUseSdk = sdk.getSdkStatus() ? 1 : 0;
    timer.loop(1000, this, this.onTime);
    timer.frameLoop(1, this, this.onTimeFrame);
    QF_SceneManage.inst.changeScene(SceneType.LOGIN, true);
    this.AddGameEvent();
  }

  private AddGameEvent(): void {
    GameEventManager.on(GameEventType.PLAYER_LV_UPDATE, this, this.reportLevel);
    GameEventManager.on(GameEventType.EVENT_PERCENTACTUPDATE_TIMECLEAR, this, this.clearPercentTime);
  }

  /** Loads the code and UI packages that are needed after the login. Returns null if they are already loaded. */
  private loadGame(): Promise<void> | null {
    return this.isGameReady ? null : (this.gameLoading ??= importGame().then(() => void (this.isGameReady = true)));
  }

  private reportLevel(): void {
    ManageBasis.DataStatistics.ChangeLv();
    ManageBasis.DataStatistics.RoleLevelUpUpload();
    ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.LEVEL_UP);
  }
}
