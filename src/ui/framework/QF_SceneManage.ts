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
import { ResConfig } from '../../core/ResConfig';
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
import { SkeletonTemplet } from './SkeletonTemplet';
import { MessageBoxKind } from '../../core/MessageBoxKind';

interface SceneRow {
  ID: SceneType;
  _class: new () => SceneBasis<any>;
  name: string;
  resName: string[];
  functionID?: number;
}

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
const KEPT_EFFECTS = new Set(['battlestart', 'yanchen_1', 'yanchen_2', 'yanchen_3', 'cfblue', 'cfhorse', 'baoqi']);
/**
 * UI packages in `GameInitAftShowUI` that are not loaded together with the home city, because it does not need them.
 */
const NOT_FOR_HOME = new Set(['WolrdMap', 'WorldMapCity', 'Battle', 'BattleStage', 'HeroTeam']);

/** Shows one scene below all panels and changes between scenes. */
export class QF_SceneManage extends UiComponent {
  static readonly initSceneObject: SceneRow[] = [];
  static CurrSceneID: SceneType | 0 = 0;
  static PreviousSceneID: SceneType | 0 = 0;
  static readonly SceneInst = new Map<SceneType, SceneBasis>();
  static readonly SceneRecording: SceneRecord[] = [];
  static JumpSceneHand: Callback | null = null;
  static SceneJumpAnim: SceneJumpAnim | null = null;
  private static _inst: QF_SceneManage | null = null;

  IsChangeScene = false;
  readonly LoginMessageAll1: number[] = FIRST_SCENE_REQUESTS.map((name) => Proto.API[name]);
  readonly LoginMessageAll2: number[] = [
    ...this.LoginMessageAll1.slice(0, -1),
    Proto.API[SEASON_RESULT],
    ...this.LoginMessageAll1.slice(-1),
  ];
  LoginMessageAll: number[] = [];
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

  changeScene(
    id: number,
    force = false,
    complete: Callback | null = null,
    files: LoadItem[] = [],
    manual = false,
  ): boolean {
    if (this.IsChangeScene && !force) {
      console.debug('已经在跳转场景过场中, 请先等待之前场景跳转完成');
      return false;
    }
    if (this.isFieldMapClosed(id)) {
      prompt(Text.MAP_CLOSED);
      return false;
    }
    const row = this.getSceneData(id);
    if (!row) {
      report('场景跳转错误 无效的场景ID');
      return false;
    }
    if (row.functionID && !FunctionManage.inst.IsOpenAndPrompt(row.functionID)) return false;
    if (id === this.CurrSceneID && !force) {
      complete?.run();
      return false;
    }
    console.debug(`开始跳转场景 changeSceneID:${id}`);
    GameEventManager.event(GameEventType.SCENE_CHANGE_BEGIN);
    if (SysGameConfig.GUIDE_ONGOING) ManageBasis.PlayerLogic?.sendPlayerLogPanel(`sd-场景跳转ID:${id}`);
    const isLoginWaitRunning = this.IsChangeScene && this.LoginMessageAll.length > 0;
    this.IsChangeScene = true;
    GameEventManager.event(GameEventType.GUIDE_HIDE_MASK);
    if (id === SceneType.LOGIN) GameEventManager.event(GameEventType.GUIDE_OVER);
    QF_SceneManage.JumpSceneHand = complete;
    this.recordOpenPanels();
    const number = this.leaveScenes(id);
    this.showLoadingScreen(id, manual);
    if (this.CurrSceneID === SceneType.LOGIN && id !== SceneType.LOGIN) {
      this.waitForLogin(number, id, files, isLoginWaitRunning);
    } else {
      this.stopWaiting();
      this.addPackage(number, id, files);
    }
    return true;
  }

  /** Returns to the previous scene and reopens the panels that were open there. */
  ComeBackScene(complete: Callback | null = null, force = false): boolean {
    const records = QF_SceneManage.SceneRecording;
    if (this.IsChangeScene && !force) {
      console.debug('已经在跳转场景过场中, 请先等待之前场景跳转完成');
      return false;
    }
    // Find the latest earlier scene that may be entered.
    const top = this.IsChangeScene ? records.length : records.length - 1;
    let recordIndex = top - 1;
    while (recordIndex >= 0 && this.isFieldMapClosed(records[recordIndex].SceneId)) recordIndex--;
    if (records.length < 2 || recordIndex < 0) {
      console.debug('没有可供返回的场景');
      return false;
    }
    if (SysGameConfig.GUIDE_ONGOING) ManageBasis.PlayerLogic?.sendPlayerLogPanel('sd-返回之前场景');
    const target = records[recordIndex];
    records.length = recordIndex;
    this.IsChangeScene = true;
    QF_SceneManage.JumpSceneHand = Callback.of(this, () => {
      this.reopenPanels(target.ShowPanel);
      complete?.run();
    });
    const number = this.leaveScenes(target.SceneId);
    this.showLoadingScreen(target.SceneId);
    this.addPackage(number, target.SceneId, []);
    return true;
  }

  private isFieldMapClosed(id: number): boolean {
    return id === SceneType.RMAP && !ManageBasis.CharData.RMapStatus;
  }

  private recordOpenPanels(): void {
    const record = QF_SceneManage.SceneRecording.at(-1);
    if (!record) return;
    const { PanelManage } = ManageBasis;
    const tutorial: number[] = [PanelManageIdx.GUIDE_DIALOG_MASK, PanelManageIdx.GUIDE_DIALOG_TALK];
    // Do not reopen panels of `SPECIAL_UI2`, such as loading signs and warnings: they are out of date when the player
    // returns.
    record.ShowPanel = PanelManage.getShowPanelArr().filter(
      ({ panelID }) => !tutorial.includes(panelID) && !PanelManage.SPECIAL_UI2.has(panelID),
    );
  }

  private reopenPanels(panels: ComponentBasis[]): void {
    const { PanelManage } = ManageBasis;
    for (const panel of panels) {
      const id = panel.panelID;
      if (PanelManage.getPanelData(id)?.parentID === PanelManageLayer.MAINUI || PanelManage.DetermineIsSpecialUI(id))
        continue;
      const record = (panel.panelData as ComPublicData | null) ?? PanelManage.getPanelUIParam(id);
      if (record) record.isSceneBack = true;
      PanelManage.showPanel(id, record);
    }
  }

  private leaveScenes(next: SceneType): number {
    // Increase the number first: closing the panels cancels loads, and their callbacks must count as outdated.
    const number = ++this.changeNumber;
    const scenes = [...QF_SceneManage.SceneInst];
    for (const [, scene] of scenes) this.guarded(() => scene.SceneDisableNotice());
    ManageBasis.PanelManage.hideAll();
    for (const [id, scene] of scenes) {
      this.guarded(() => scene.SceneDisable());
      if (id === SceneType.BATTLE) continue;
      this.guarded(() => scene.dispose());
      QF_SceneManage.SceneInst.delete(id);
    }
    this.unloadAssets(next);
    return number;
  }

  private showLoadingScreen(id: SceneType, manual?: boolean): void {
    const { PanelManage } = ManageBasis;
    QF_SceneManage.SceneJumpAnim = null;
    if (this.IsPlayerAnm(id)) {
      // If this scene change has interrupted another one, the loading screen of that one may still be open.
      PanelManage.hidePanel(PanelManageIdx.SCENE_JUMP_ANIM);
      return;
    }
    PanelManage.showPanel(PanelManageIdx.SCENE_JUMP_ANIM);
    const panel = PanelManage.getPanelById(PanelManageIdx.SCENE_JUMP_ANIM);
    QF_SceneManage.SceneJumpAnim = panel;
    if (panel && manual !== undefined) panel.manual = manual;
  }

  // Waiting for the replies that the first scene after the login needs

  private waitForLogin(number: number, id: SceneType, files: LoadItem[], waiting: boolean): void {
    // Replies that arrived during an earlier wait will not come again, so keep them.
    if (!waiting) this.MessageDiscipline.clear();
    const expectedReplies = ManageBasis.classes.CrossSettlementLogic.inst.isShowSettlement()
      ? this.LoginMessageAll2
      : this.LoginMessageAll1;
    this.LoginMessageAll = expectedReplies.filter((code) =>
      [...handlers.keys()].some((name) => Proto.API[name] === code),
    );
    for (const code of this.LoginMessageAll)
      GameEventManager.onMsg(code, this, this.MessageMonitor, [code, number, id, files]);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number, errno: number) => {
      if (errno !== NO_ANSWER && this.LoginMessageAll.includes(code)) this.MessageMonitor(code, number, id, files);
    });
    timer.once(LOGIN_TIMEOUT_MS, this, this.loginFailed);
    if (this.LoginMessageAll.every((code) => this.MessageDiscipline.has(code))) this.loginComplete(number, id, files);
  }

  private MessageMonitor(code: number, number: number, id: SceneType, files: LoadItem[]): void {
    if (number !== this.changeNumber) return;
    this.MessageDiscipline.add(code);
    timer.once(LOGIN_TIMEOUT_MS, this, this.loginFailed);
    QF_SceneManage.SceneJumpAnim?.setProgress(this.MessageDiscipline.size / 100);
    if (this.LoginMessageAll.every((one) => this.MessageDiscipline.has(one))) this.loginComplete(number, id, files);
  }

  private loginComplete(number: number, id: SceneType, files: LoadItem[]): void {
    this.stopWaiting();
    this.addPackage(number, id, files);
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

  private addPackage(number: number, id: SceneType, files: LoadItem[], again = false): void {
    const packages = [...(this.getSceneData(id)?.resName ?? [])];
    const allFiles = [...files];
    const fromLogin = this.CurrSceneID === SceneType.LOGIN;
    if (fromLogin && (id === SceneType.HOME || id === SceneType.WMAP)) {
      this.guarded(() => ManageBasis.PopPanelLogic.popPanel(false));
      packages.push(...ManageBasis.PopPanelLogic.m_aryPreloadingRes);
    }
    if (id === SceneType.HOME) this.addHomeResources(packages, allFiles);
    if (id === SceneType.WMAP) {
      packages.push(...ResourcesManager.GameInitAftShowUI.splice(0));
      allFiles.push(
        ...ManageBasis.classes.WorldMapData.getWMapBgImgArr().map((url): LoadItem => ({ url, type: 'image' })),
        ...ResourcesManager.inst.switchPictures(),
      );
    }
    if (id === SceneType.RMAP || id === SceneType.HEGEMONY) {
      const [map, mesh] = id === SceneType.RMAP ? ['TiledMapData', 'NavMeshData'] : ['KingWarMap', 'KNavMeshData'];
      allFiles.push(
        { url: 'res/bg/resouMap/ground_back.jpg', type: 'image' },
        { url: `res/resouMap/${map}.json` },
        { url: `res/resouMap/${mesh}.json` },
        { url: 'res/resouMap/Hall.json' },
      );
      if (id === SceneType.RMAP) allFiles.push(...ManageBasis.classes.beastPictures());
    }
    const progress = this.IsPlayerAnm(id)
      ? null
      : (share: number) => number === this.changeNumber && this.addPackageProgress(id, share, fromLogin);
    ResourcesManager.inst.AddPackage(
      packages,
      Callback.of(this, this.addPackageEnd, [number, id, files, again]),
      progress,
      allFiles,
    );
  }

  private addPackageEnd(number: number, id: SceneType, files: LoadItem[], again: boolean): void {
    if (number !== this.changeNumber) return;
    if (ResourcesManager.inst.IsAddPackage(this.getSceneData(id)?.resName ?? [])) this.changeSceneEnd(id);
    else if (!again) this.addPackage(number, id, files, true);
    else this.returnToLogin(id);
  }

  private addHomeResources(packages: string[], files: LoadItem[]): void {
    const skin = ManageBasis.classes.BuildData.instance.m_nSkinID;
    for (let part = 1; part <= 4; part++) files.push({ url: ResConfig.getHomeBgUrl(skin, part), type: 'image' });
    files.push(...ResourcesManager.inst.switchPictures());
    if (ManageBasis.CharData.lv < FunctionManage.inst.getOpenLV(FunctionManageIdx.HOME_PUB) + 5) {
      packages.push(...(ManageBasis.PanelManage.getPanelData(PanelManageIdx.PUB_DLG)?.resName ?? []));
    }
    packages.push(...ResourcesManager.GameInitAftShowUI.splice(0).filter((name) => !NOT_FOR_HOME.has(name)));
    ResourcesManager.GameInitItionalAftShowUI = [];
  }

  private addPackageProgress(id: SceneType, share: number, fromLogin: boolean): void {
    if (!QF_SceneManage.SceneJumpAnim) this.showLoadingScreen(id);
    const replyShare = this.LoginMessageAll.length / 100;
    QF_SceneManage.SceneJumpAnim?.setProgress(fromLogin ? Math.min(1, (replyShare + share) / (1 + replyShare)) : share);
  }

  private changeSceneEnd(id: SceneType): void {
    if (id !== SceneType.LOGIN) ResourcesManager.inst.GameingPreLoad();
    const previousScene = this.CurrSceneID;
    QF_SceneManage.PreviousSceneID = previousScene;
    QF_SceneManage.CurrSceneID = id;
    if (previousScene === SceneType.BATTLE) this.guarded(() => ManageBasis.PlayerLogic?.dealBattleSyncDelayCache());
    if (id === SceneType.LOGIN) QF_SceneManage.SceneRecording.length = 0;
    QF_SceneManage.SceneRecording.push({ SceneId: id, ShowPanel: [] });
    this.visible = true;
    const entered = this.guarded(() => this.enter(id));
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
    if (!entered) this.returnToLogin(id);
  }

  /** Returns to the login when a scene cannot be entered. */
  private returnToLogin(failed: SceneType): void {
    if (failed !== SceneType.LOGIN) this.changeScene(SceneType.LOGIN, true, Callback.of(this, this.showLoadingFailed));
  }

  private showLoadingFailed(): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      content: TemplateReader.getLanguageById(Text.LOADING_FAILED),
    });
  }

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

  /** Releases the textures that the next scene does not need. A released texture is loaded again when it is drawn. */
  private unloadAssets(next: SceneType): void {
    loader.clearUnLoaded();
    SkeletonTemplet.inst.clearData();
    const packages = new Set(ResourcesManager.KeepReference.flat());
    const map = next === SceneType.HOME || next === SceneType.WMAP;
    const tiles = new Set(map ? ManageBasis.classes.WorldMapData.getWMapBgImgArr() : []);
    for (const { url, locked } of textures.entries()) {
      if (locked || (map && (url.includes('res/bg/Build') || tiles.has(url))) || url === ResConfig.SHENDIAN_BG)
        continue;
      if (url.includes('res/fg') && packages.has(/([^/]+)_atlas/.exec(url)?.[1] ?? '')) continue;
      if (url.includes('res/atlas/effect') && KEPT_EFFECTS.has(/([^/]+)\.\w+$/.exec(url)?.[1] ?? '')) continue;
      textures.release(url);
    }
    for (const { url } of GameAniBase.loadResArr) loader.remove(url);
  }

  private guarded<T>(run: () => T): T | undefined {
    try {
      return run();
    } catch (error) {
      report('a scene failed', error);
      ManageBasis.SdkProcess?.alertGlobalError((error as Error).message, (error as Error).stack ?? '', 0);
      return undefined;
    }
  }

  /** Prints a list of the textures in graphics memory. */
  static ShowGpuMemory(): void {
    const size = (bytes: number) =>
      bytes <= 1024
        ? `${bytes}B`
        : bytes < 1_048_576
          ? `${Math.floor(bytes / 1024)}KB`
          : `${Math.floor(bytes / 1_048_576)}MB`;
    const used = [...textures.entries()].filter((entry) => !entry.released).sort((a, b) => b.bytes - a.bytes);
    console.log('内存占用统计');
    for (const entry of used) console.log(`资源名称:${entry.url}   GPU占用:${size(entry.bytes)}`);
    console.log(`资源占用总大小:${Math.floor(used.reduce((sum, entry) => sum + entry.bytes, 0) / 1_048_576)}MB`);
  }
}
