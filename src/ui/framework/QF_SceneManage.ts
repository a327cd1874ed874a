import type { ComPublicData } from '../../core/ComPublicData';
import { handlers } from '../../core/features';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameConfig } from '../../core/GameConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { prompt } from '../../core/prompt';
import { NO_ANSWER } from '../../core/Requests';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { loader, type LoadItem } from '../../engine/Loader';
import { report } from '../../engine/report';
import { textures } from '../../engine/Textures';
import { timer } from '../../engine/Timers';
import { UiComponent } from '../../engine/ui/UiComponent';
import { Proto, type RequestName } from '../../proto/Proto';
import type { ComponentBasis } from './ComponentBasis';
import { GameAniBase } from './GameAniBase';
import { ResourcesManager } from './ResourcesManager';
import type { SceneBasis } from './SceneBasis';
import type { SceneJumpAnim } from './SceneJumpAnim';
import { printTextures, releaseTextures } from './sceneTextures';
import { SkeletonTemplet } from './SkeletonTemplet';
import { MessageBoxKind } from '../../core/MessageBoxKind';

/** Registration of a scene. */
interface SceneRow {
  ID: SceneType;
  _class: new () => SceneBasis<any>;
  name: string;
  resName: string[];
  /** Returns the files that the scene needs besides its UI packages, such as the pictures of its map. */
  files?: () => LoadItem[];
  functionID?: number;
}

/** A visited scene, with the panels that were open when the player left it. */
interface SceneRecord {
  SceneId: SceneType;
  ShowPanel: ComponentBasis[];
}

/** Requests whose replies the first scene after the login needs. */
const FIRST_SCENE_REQUESTS: RequestName[] = [
  'ProtoInstance_InstanceGetInstInfoReq',
  'ProtoFaction_FactionGetFactionSimpleInfoReq',
  'ProtoChat_ChatRecentContactsReq',
  'ProtoPlayer_PlayerGetActivateBuildingSkinsReq',
  'ProtoPropertyS_PropertySGetInfoReq',
  'ProtoManor_ManorGetManorInfoReq',
  'ProtoPlayer_PlayerSyncLocalAttrReq',
  'ProtoActivity_ActivityGetAllActivityInfoReq',
  'ProtoWorldBoss_SignInInfoReq',
  'ProtoActivity_ActivityGetAllPayGiftReq',
  'ProtoShop_TimeShopGetReq',
  'ProtoMission_MissionGetAllMissionInfoReq',
  'ProtoActivity_ActivityResourceRecoveryInfoReq',
  'ProtoFaction_FactionGetAllCityInfoReq',
];
/** Milliseconds without a new reply after which the login has failed. */
const LOGIN_TIMEOUT_MS = 15_000;
/** Values of `GameConfig.debugMsg` that open the panel with debug messages. */
const MODES_WITH_MESSAGE_PANEL = [1, 2];
const SEASON_RESULT: RequestName = 'ProtoCrossRank_CrossServerResultReq';
/** In the progress after a login, each reply counts as one hundredth of the files. */
const REPLIES_PER_FULL_BAR = 100;
/** Players below the tavern's opening level plus this number load the tavern together with the home city. */
const LEVELS_WITH_PRELOADED_TAVERN = 5;
/**
 * UI packages in `GameInitAftShowUI` that are not loaded together with the home city, because it does not need them.
 */
const NOT_FOR_HOME = new Set(['WolrdMap', 'WorldMapCity', 'Battle', 'BattleStage', 'HeroTeam']);

/** A scene change that is under way: the scene to enter, and the files to load in addition to those of the scene. */
interface SceneChange {
  number: number;
  id: SceneType;
  files: LoadItem[];
}

/**
 * Shows one scene below all panels and changes between scenes.
 *
 * `changeScene` closes all panels, leaves the current scene and shows the loading screen. After a login it then waits
 * for replies of the server (`waitForLogin`). `addPackage` loads the packages and files of the new scene, and
 * `changeSceneEnd` shows it.
 */
export class QF_SceneManage extends UiComponent {
  static readonly initSceneObject: SceneRow[] = [];
  static CurrSceneID: SceneType | 0 = 0;
  static PreviousSceneID: SceneType | 0 = 0;
  static readonly SceneInst = new Map<SceneType, SceneBasis>();
  static readonly SceneRecording: SceneRecord[] = [];
  /** Runs when the scene change that is under way has finished. */
  static JumpSceneHand: Callback | null = null;
  /** Loading screen of the scene change that is under way. */
  static SceneJumpAnim: SceneJumpAnim | null = null;
  static readonly ShowGpuMemory = printTextures;
  private static _inst: QF_SceneManage | null = null;

  IsChangeScene = false;
  readonly LoginMessageAll1: number[] = FIRST_SCENE_REQUESTS.map((name) => Proto.API[name]);
  readonly LoginMessageAll2: number[] = [
    ...this.LoginMessageAll1.slice(0, -1),
    Proto.API[SEASON_RESULT],
    ...this.LoginMessageAll1.slice(-1),
  ];
  /** Codes of the requests whose replies are awaited after the current login. */
  LoginMessageAll: number[] = [];
  /** Codes of the requests that were answered since then. */
  MessageDiscipline = new Set<number>();
  /** Number of the current scene change. Callbacks with an older number do nothing. */
  private changeNumber = 0;

  private constructor() {
    super();
    this.name = 'SceneManage';
  }

  static get inst(): QF_SceneManage {
    return (QF_SceneManage._inst ??= new QF_SceneManage());
  }

  get CurrSceneID(): SceneType | 0 {
    return QF_SceneManage.CurrSceneID;
  }

  get PreviousSceneID(): SceneType | 0 {
    return QF_SceneManage.PreviousSceneID;
  }

  get currentPackages(): string[] {
    return this.getSceneData(QF_SceneManage.CurrSceneID)?.resName ?? [];
  }

  getCurrSceneInst(): SceneBasis | null {
    return QF_SceneManage.SceneInst.get(QF_SceneManage.CurrSceneID as SceneType) ?? null;
  }

  getSceneData(id: number): SceneRow | undefined {
    return QF_SceneManage.initSceneObject.find((row) => row.ID === id);
  }

  getPreviousSceneData(): SceneRecord | null {
    return QF_SceneManage.SceneRecording.at(-2) ?? null;
  }

  /** Whether the scene is entered without the loading screen. */
  IsPlayerAnm(id: number): boolean {
    return id === 0 || id === SceneType.LOGIN;
  }

  // Changing the scene

  /**
   * Leaves the current scene and enters another one. Returns false if that is not possible now. `complete` runs when
   * the new scene is visible. `force` interrupts another scene change, and enters the current scene again. `files` are
   * loaded in addition to those of the scene. `manual`: the player has started the change with a button.
   */
  changeScene(
    id: number,
    force = false,
    complete: Callback | null = null,
    files: LoadItem[] = [],
    manual = false,
  ): boolean {
    if (this.mustWaitForChange(force) || !this.mayEnter(id)) return false;
    const isAlreadyThere = id === this.CurrSceneID;
    if (isAlreadyThere && !force) {
      complete?.run();
      return false;
    }
    // The first scene after a login waits for replies of the server. An interrupted scene change may have received some
    // of them, and they will not come again.
    const keepReplies = this.IsChangeScene && this.LoginMessageAll.length > 0;

    console.debug(`开始跳转场景 changeSceneID:${id}`);
    GameEventManager.event(GameEventType.SCENE_CHANGE_BEGIN);
    // The server logs how far players get in the tutorial.
    if (SysGameConfig.GUIDE_ONGOING) ManageBasis.PlayerLogic?.sendPlayerLogPanel(`sd-场景跳转ID:${id}`);
    this.IsChangeScene = true;
    GameEventManager.event(GameEventType.GUIDE_HIDE_MASK);
    if (id === SceneType.LOGIN) GameEventManager.event(GameEventType.GUIDE_OVER);

    QF_SceneManage.JumpSceneHand = complete;
    // When the player returns to the scene that he leaves, its panels open again.
    this.recordOpenPanels();
    // A later scene change has a higher number, which ends this one.
    const changeNumber = this.leaveScenes(id);
    const change = { number: changeNumber, id, files };
    this.showLoadingScreen(id, manual);
    const comesFromLogin = this.CurrSceneID === SceneType.LOGIN && id !== SceneType.LOGIN;
    if (comesFromLogin) this.waitForLogin(change, { keepReplies });
    else this.stopWaitingAndLoad(change);
    return true;
  }

  /** Whether another scene change is running. `force` interrupts that change. */
  private mustWaitForChange(force: boolean): boolean {
    const mustWait = this.IsChangeScene && !force;
    if (mustWait) console.debug('已经在跳转场景过场中, 请先等待之前场景跳转完成');
    return mustWait;
  }

  /** Whether the player may enter the scene. If not, a message says why. */
  private mayEnter(id: number): boolean {
    if (this.isFieldMapClosed(id)) {
      prompt(Text.MAP_CLOSED);
      return false;
    }
    const row = this.getSceneData(id);
    if (!row) {
      report('场景跳转错误 无效的场景ID');
      return false;
    }
    return !row.functionID || FunctionManage.inst.IsOpenAndPrompt(row.functionID);
  }

  /** Returns to the previous scene and reopens the panels that were open there. */
  ComeBackScene(complete: Callback | null = null, force = false): boolean {
    if (this.mustWaitForChange(force)) return false;
    const target = this.takePreviousScene();
    if (!target) {
      console.debug('没有可供返回的场景');
      return false;
    }
    if (SysGameConfig.GUIDE_ONGOING) ManageBasis.PlayerLogic?.sendPlayerLogPanel('sd-返回之前场景');
    this.IsChangeScene = true;
    // Runs when the previous scene is visible again.
    QF_SceneManage.JumpSceneHand = Callback.of(this, () => {
      this.reopenPanels(target.ShowPanel);
      complete?.run();
    });
    const { SceneId: id } = target;
    const changeNumber = this.leaveScenes(id);
    this.showLoadingScreen(id);
    // Loads what the scene needs, then shows it.
    this.addPackage({ number: changeNumber, id, files: [] });
    return true;
  }

  /**
   * Finds the scene to which the player returns: the latest earlier one that is open. Removes its record and all later
   * ones.
   */
  private takePreviousScene(): SceneRecord | null {
    const records = QF_SceneManage.SceneRecording;
    if (records.length < 2) return null;
    // The last record is that of the current scene. During a scene change, the new scene has no record yet.
    const earlierScenes = this.IsChangeScene ? records : records.slice(0, -1);
    const canReturnTo = ({ SceneId }: SceneRecord) => !this.isFieldMapClosed(SceneId);
    const targetIndex = earlierScenes.findLastIndex(canReturnTo);
    if (targetIndex < 0) return null;
    const [target] = records.splice(targetIndex);
    return target;
  }

  private isFieldMapClosed(id: number): boolean {
    return id === SceneType.RMAP && !ManageBasis.CharData.RMapStatus;
  }

  /** Remembers the panels that open again when the player returns to the scene that he is leaving. */
  private recordOpenPanels(): void {
    const leftScene = QF_SceneManage.SceneRecording.at(-1);
    if (!leftScene) return;
    const { PanelManage } = ManageBasis;
    const tutorial: number[] = [PanelManageIdx.GUIDE_DIALOG_MASK, PanelManageIdx.GUIDE_DIALOG_TALK];
    // Do not reopen panels of `SPECIAL_UI2`, such as loading signs and warnings: they are out of date when the player
    // returns.
    leftScene.ShowPanel = PanelManage.getShowPanelArr().filter(
      ({ panelID }) => !tutorial.includes(panelID) && !PanelManage.SPECIAL_UI2.has(panelID),
    );
  }

  /** Opens the panels of a scene to which the player has returned. */
  private reopenPanels(panels: ComponentBasis[]): void {
    const { PanelManage } = ManageBasis;
    for (const panel of panels) {
      const id = panel.panelID;
      // The scene itself shows the main interface.
      const isMainUI = PanelManage.getPanelData(id)?.parentID === PanelManageLayer.MAINUI;
      if (isMainUI) continue;
      const record = (panel.panelData as ComPublicData | null) ?? PanelManage.getPanelUIParam(id);
      if (record) record.isSceneBack = true;
      PanelManage.showPanel(id, record);
    }
  }

  /** Closes all panels and leaves the current scene. Returns the number of this scene change. */
  private leaveScenes(next: SceneType): number {
    // Increase the number first: closing the panels cancels loads, and their callbacks must count as outdated.
    const changeNumber = ++this.changeNumber;
    const openScenes = [...QF_SceneManage.SceneInst];
    for (const [, scene] of openScenes) this.guarded(() => scene.SceneDisableNotice());
    ManageBasis.PanelManage.hideAll();
    for (const [id, scene] of openScenes) {
      this.guarded(() => scene.SceneDisable());
      // The next battle uses the same scene again.
      if (id === SceneType.BATTLE) continue;
      this.guarded(() => scene.dispose());
      QF_SceneManage.SceneInst.delete(id);
    }
    this.unloadAssets(next);
    return changeNumber;
  }

  /** Shows the loading screen, except on the way to the login. */
  private showLoadingScreen(id: SceneType, manual?: boolean): void {
    const { PanelManage } = ManageBasis;
    QF_SceneManage.SceneJumpAnim = null;
    if (id === SceneType.LOGIN) {
      // The scene change may have interrupted another one, whose loading screen is still open.
      PanelManage.hidePanel(PanelManageIdx.SCENE_JUMP_ANIM);
      return;
    }
    PanelManage.showPanel(PanelManageIdx.SCENE_JUMP_ANIM);
    const panel = PanelManage.getPanelById(PanelManageIdx.SCENE_JUMP_ANIM);
    QF_SceneManage.SceneJumpAnim = panel;
    if (panel && manual !== undefined) panel.manual = manual;
  }

  // Waiting for the replies that the first scene after the login needs

  /**
   * Called after a login. Loads the first scene when the server has answered all requests whose data the scene shows,
   * or reports a timeout if no reply comes any more. `keepReplies` also counts the replies that an interrupted
   * scene change has received.
   */
  private waitForLogin(change: SceneChange, { keepReplies }: { keepReplies: boolean }): void {
    const { MessageDiscipline: receivedReplies } = this;
    if (!keepReplies) receivedReplies.clear();
    this.LoginMessageAll = this.requestsOfLogin();
    for (const code of this.LoginMessageAll) GameEventManager.onMsg(code, this, this.MessageMonitor, [code, change]);
    // If the server refuses a request, the scene opens without these data.
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number, errno: number) => {
      const wasRefused = errno !== NO_ANSWER;
      if (wasRefused && this.LoginMessageAll.includes(code)) this.MessageMonitor(code, change);
    });
    timer.once(LOGIN_TIMEOUT_MS, this, this.loginFailed);
    if (this.hasAllReplies) this.stopWaitingAndLoad(change);
  }

  /** Codes of the requests for whose replies the first scene waits. */
  private requestsOfLogin(): number[] {
    const needsSeasonResult = ManageBasis.classes.CrossSettlementLogic.inst.isShowSettlement();
    const allRequests = needsSeasonResult ? this.LoginMessageAll2 : this.LoginMessageAll1;
    // Features that are not part of this build send no requests.
    const isSent = (code: number) => [...handlers.keys()].some((name) => Proto.API[name] === code);
    return allRequests.filter(isSent);
  }

  private get hasAllReplies(): boolean {
    return this.LoginMessageAll.every((code) => this.MessageDiscipline.has(code));
  }

  /** Called for each reply that the first scene needs. */
  private MessageMonitor(code: number, change: SceneChange): void {
    if (this.isOutdated(change)) return;
    this.MessageDiscipline.add(code);
    timer.once(LOGIN_TIMEOUT_MS, this, this.loginFailed);
    QF_SceneManage.SceneJumpAnim?.setProgress(this.MessageDiscipline.size / REPLIES_PER_FULL_BAR);
    if (this.hasAllReplies) this.stopWaitingAndLoad(change);
  }

  /**
   * The player may have logged out while the client was waiting for replies, so this function is also called without a
   * login.
   */
  private stopWaitingAndLoad(change: SceneChange): void {
    this.stopWaiting();
    this.addPackage(change);
  }

  /** Whether another scene change has begun since this one. */
  private isOutdated({ number }: SceneChange): boolean {
    return number !== this.changeNumber;
  }

  /** Reports a timeout when a reply does not come. Otherwise the player would see the loading screen for ever. */
  private loginFailed(): void {
    this.stopWaiting();
    ManageBasis.GameSocket.sendTimeOut();
  }

  private stopWaiting(): void {
    timer.clear(this, this.loginFailed);
    for (const code of this.LoginMessageAll2) GameEventManager.offMsg(code, this, this.MessageMonitor);
    GameEventManager._Event.offAllCaller(this);
  }

  // Loading the UI packages and files of a scene

  /** Loads what the scene needs, then shows the scene. `isRetry`: the first attempt has failed. */
  private addPackage(change: SceneChange, isRetry = false): void {
    const { id, files } = change;
    const isAfterLogin = this.CurrSceneID === SceneType.LOGIN;
    const { packages, sceneFiles } = this.resourcesOf(id, isAfterLogin);
    const showProgress = (share: number) => {
      if (!this.isOutdated(change)) this.addPackageProgress(id, share, isAfterLogin);
    };
    // `IsPlayerAnm`: only the login scene has no loading screen.
    const hasLoadingScreen = !this.IsPlayerAnm(id);
    ResourcesManager.inst.AddPackage(
      packages,
      Callback.of(this, this.addPackageEnd, [change, isRetry]),
      hasLoadingScreen ? showProgress : null,
      [...files, ...sceneFiles],
    );
  }

  /** The UI packages and files that a scene needs. */
  private resourcesOf(id: SceneType, isAfterLogin: boolean): { packages: string[]; sceneFiles: LoadItem[] } {
    const packages = [...(this.getSceneData(id)?.resName ?? [])];
    const sceneFiles = this.filesOf(id);
    const isHome = id === SceneType.HOME;
    if (!isHome && id !== SceneType.WMAP) return { packages, sceneFiles };

    sceneFiles.push(...ResourcesManager.inst.switchPictures());
    if (isAfterLogin) {
      // Collects the packages of the windows that open by themselves after a login.
      const { PopPanelLogic } = ManageBasis;
      const opensPopUps = false;
      this.guarded(() => PopPanelLogic.popPanel(opensPopUps));
      packages.push(...PopPanelLogic.m_aryPreloadingRes);
    }
    const tavernLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.HOME_PUB);
    const isBeginner = ManageBasis.CharData.lv < tavernLevel + LEVELS_WITH_PRELOADED_TAVERN;
    if (isHome && isBeginner)
      packages.push(...(ManageBasis.PanelManage.getPanelData(PanelManageIdx.PUB_DLG)?.resName ?? []));
    // The scene loads the start-up packages itself, so their preloading in the background ends.
    const startUpPackages = ResourcesManager.GameInitAftShowUI.splice(0);
    packages.push(...startUpPackages.filter((name) => !isHome || !NOT_FOR_HOME.has(name)));
    return { packages, sceneFiles };
  }

  /** Called when the loading has ended. A failed load is repeated once; then the player returns to the login. */
  private addPackageEnd(change: SceneChange, isRetry: boolean): void {
    if (this.isOutdated(change)) return;
    const { id } = change;
    const isLoaded = ResourcesManager.inst.IsAddPackage(this.getSceneData(id)?.resName ?? []);
    if (isLoaded) this.changeSceneEnd(id);
    else if (isRetry) this.returnToLogin(id);
    else this.addPackage(change, true);
  }

  /** The files that the feature of a scene has registered. */
  private filesOf(id: SceneType): LoadItem[] {
    return this.getSceneData(id)?.files?.() ?? [];
  }

  /** Shows the share of the loaded files, from 0 to 1. After a login, the replies have filled the start of the bar. */
  private addPackageProgress(id: SceneType, share: number, isAfterLogin: boolean): void {
    if (!QF_SceneManage.SceneJumpAnim) this.showLoadingScreen(id);
    const replyShare = this.LoginMessageAll.length / REPLIES_PER_FULL_BAR;
    const shareWithReplies = Math.min(1, (replyShare + share) / (1 + replyShare));
    QF_SceneManage.SceneJumpAnim?.setProgress(isAfterLogin ? shareWithReplies : share);
  }

  /** Called when the files of the new scene are loaded. Shows the scene and ends the scene change. */
  private changeSceneEnd(id: SceneType): void {
    // Preloads in the background what the player will probably open next.
    if (id !== SceneType.LOGIN) ResourcesManager.inst.GameingPreLoad();
    const previousScene = this.CurrSceneID;
    QF_SceneManage.PreviousSceneID = previousScene;
    QF_SceneManage.CurrSceneID = id;
    // Updates from the server wait until a battle is over.
    if (previousScene === SceneType.BATTLE) this.guarded(() => ManageBasis.PlayerLogic?.dealBattleSyncDelayCache());
    // After a logout, the player cannot return to an earlier scene.
    if (id === SceneType.LOGIN) QF_SceneManage.SceneRecording.length = 0;
    QF_SceneManage.SceneRecording.push({ SceneId: id, ShowPanel: [] });

    // A full-screen panel may have hidden the previous scene.
    this.visible = true;
    const hasEntered = this.guarded(() => this.enter(id));

    if (MODES_WITH_MESSAGE_PANEL.includes(GameConfig.debugMsg))
      ManageBasis.PanelManage.showPanel(PanelManageIdx.DEBUG_DEBUG_MSG);
    console.debug(`跳转场景成功 changeSceneID:${id}`);
    this.IsChangeScene = false;
    const complete = QF_SceneManage.JumpSceneHand;
    QF_SceneManage.JumpSceneHand = null;
    this.guarded(() => complete?.run());
    if (!this.IsPlayerAnm(id)) this.finishLoadingScreen();
    GameEventManager.event(GameEventType.SCENE_CHANGE_COMPLETE);
    ManageBasis.afterSceneChange.forEach((hook) => hook());
    if (!hasEntered) this.returnToLogin(id);
  }

  /** Returns to the login when a scene cannot be entered. */
  private returnToLogin(failed: SceneType): void {
    if (failed === SceneType.LOGIN) return;
    const showMessage = () =>
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.NOTICE,
        content: TemplateReader.getLanguageById(Text.LOADING_FAILED),
      });
    this.changeScene(SceneType.LOGIN, true, Callback.of(this, showMessage));
  }

  /** Shows the scene, and creates it if necessary. Returns true, because `guarded` returns undefined after an error. */
  private enter(id: SceneType): true {
    const row = this.getSceneData(id)!;
    let scene = QF_SceneManage.SceneInst.get(id);
    if (!scene) {
      scene = new row._class();
      scene.name = row.name;
      this.addChild(scene);
      QF_SceneManage.SceneInst.set(id, scene);
    }
    scene.SceneEnable();
    return true;
  }

  /** Reloads the scene's released textures, then lets the loading screen finish. */
  private finishLoadingScreen(): void {
    const { PanelManage } = ManageBasis;
    if (!PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM)) PanelManage.showPanel(PanelManageIdx.SCENE_JUMP_ANIM);
    const panel = PanelManage.getPanelById(PanelManageIdx.SCENE_JUMP_ANIM);
    for (const url of this.getCurrSceneInst()?.getTextureRecover() ?? []) textures.reload(url);
    panel?.setRecover(1);
  }

  /** Removes the files that the next scene does not need. */
  private unloadAssets(next: SceneType): void {
    loader.clearUnLoaded();
    SkeletonTemplet.inst.clearData();
    const isHomeOrMap = next === SceneType.HOME || next === SceneType.WMAP;
    const mapTiles = new Set(isHomeOrMap ? this.filesOf(SceneType.WMAP).map(({ url }) => url) : []);
    releaseTextures((url) => isHomeOrMap && (url.includes('res/bg/Build') || mapTiles.has(url)));
    // The animations of heroes and soldiers are removed too.
    for (const { url } of GameAniBase.loadResArr) loader.remove(url);
  }

  /** Runs code of a scene. An error is reported and does not stop the client. */
  private guarded<T>(run: () => T): T | undefined {
    try {
      return run();
    } catch (error) {
      report('a scene failed', error);
      ManageBasis.SdkProcess?.alertGlobalError((error as Error).message, (error as Error).stack ?? '', 0);
      return undefined;
    }
  }
}
