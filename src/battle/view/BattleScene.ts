import { ComFunConfig } from '../../core/ComFunConfig';
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneMusicType } from '../../core/SceneMusicType';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { UiComponent, type UiOf } from '../../engine/ui/UiComponent';
import { UiGraph } from '../../engine/ui/UiGraph';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import { RechargeLogic } from '../../shop/recharge/RechargeLogic';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { SceneBasis } from '../../ui/framework/SceneBasis';
import { CampaginLogic } from '../CampaginLogic';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { BattleLogic } from '../sim/BattleLogic';
import { BattleProcessControler } from '../sim/BattleProcessControler';
import { BattleState, PlayType } from '../sim/states';
import { BattleHpBar } from './BattleHpBar';
import { BattleNameField } from './BattleNameField';
import { BattlePlayControler } from './BattlePlayControler';
import { BattleShadow } from './BattleShadow';
import { BattleSkillFall } from './BattleSkillFall';
import { BattleSkillName } from './BattleSkillName';
import { BattleStage } from './BattleStage';
import { BattleTimer } from './BattleTimer';
import { BattleUI } from './BattleUI';
import { BattleViewConfig } from './BattleViewConfig';
import { BattleViewLogic } from './BattleViewLogic';
import { isPlayerDefender } from './sides';
import { TeamSkillPlay } from './TeamSkillPlay';
import { fieldOnScreen } from './fieldOnScreen';
import { SPEED_KEY } from './speedAndSkipping';

/** Settings with the size of something in percent. */
const MAP_SIZE_SETTING = 10001;
const UNIT_SIZE_SETTING = 10002;
const EFFECT_SIZE_SETTING = 10004;
const POWER_SKILL_SIZE_SETTING = 10005;
const POWER_SKILL_DISTANCE_SETTING = 10006;
const LEADER_SIZE_SETTING = 10008;
/** Seconds after which the tutorial's battle can be skipped. */
const TUTORIAL_SKIP_SETTING = 100179;
/**
 * Maximum number of periods (`BATTLE_FRAME_LOOP_TIME` ms of battle time) that are computed for one drawn frame. After a
 * longer pause the battle continues late, so that the player misses nothing.
 */
const MAX_PERIODS_PER_FRAME = 4;

/** Index in `PLAY_SPEED` of the speed that the player chose last, as far as he may still use it. */
function usableSpeedIndex(): number {
  const highestIndex = BattleViewLogic.getBattleSpeed(RechargeLogic.judgeCardValid(), CharData.lv);
  const savedIndex = Number(ComFunConfig.LoadLocalUserData(SPEED_KEY)) || 0;
  return Math.min(initialSpeedIndex(CharData.lv, savedIndex), highestIndex);
}

/** Index of the speed with which a battle begins, before the limit for the player's level. */
function initialSpeedIndex(playerLevel: number, savedIndex: number): number {
  if (playerLevel <= 1) return 0;
  // The player has just unlocked double speed, so he gets to know it.
  if (playerLevel === BattleConfig.PLAY_SPEED2_LEVEL) return 1;
  return savedIndex;
}

/** The scene that shows battles. All battles use the same instance, which is cleaned between them. */
export class BattleScene extends SceneBasis {
  private static instance: BattleScene | null = null;

  readonly battleStage = new BattleStage();
  readonly battleUI = new BattleUI();
  readonly playControl = BattlePlayControler.inst;
  procControl: BattleProcessControler | null = null;
  battleData!: BattleData;
  switchMask: UiOf<'SceneSwitch/Com_SceneSwitch2'> | null = null;
  override isShowLowPerformanceTips = true;
  /** Time (`timer.now`) up to which the battle's steps have run. */
  private steppedTo = 0;

  constructor() {
    super();
    BattleScene.instance = this;
    const holder = new UiGraph();
    holder.setSize(stage.designWidth, stage.designHeight);
    holder.node.addChild(this.battleStage);
    this.addChild(holder);
    for (const layer of ['textLayer', 'midLayer', 'mountSkLayer', 'specialEffLayer'] as const) {
      const component = new UiComponent();
      component.opaque = false;
      this.battleStage[layer] = this.addChild(component);
    }
    this.addChild(this.battleUI);
    this.battleStage.visible = this.battleUI.visible = false;
    this.initConfig();
    Object.assign(this.playControl, { stage: this.battleStage, ui: this.battleUI, scene: this });
    stage.on('resize', this, this.resize);
  }

  static get inst(): BattleScene {
    return BattleScene.instance ?? new BattleScene();
  }

  /** Reads from the tables how large things are shown (in percent), and at which levels features unlock. */
  initConfig(): void {
    const setting = (id: number) => Number(TemplateReader.getTemplateById(TemplateReader.GAMECONFIG, id)?.data ?? '');
    const scale = (id: number) => (setting(id) || 100) / 100;
    const openLevel = (id: number) => Number(TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, id)?.lv) || 1;
    BattleConfig.SCALE_MAP = scale(MAP_SIZE_SETTING);
    // The map is half as large if `DISPLAY_HD` is off, and so are the units.
    BattleViewConfig.UNIT_SCALE_UNIT = scale(UNIT_SIZE_SETTING) / (BattleViewConfig.DISPLAY_HD ? 1 : 2);
    BattleConfig.SCALE_EFF = scale(EFFECT_SIZE_SETTING);
    BattleConfig.SCALE_POWER_SKILL = scale(POWER_SKILL_SIZE_SETTING);
    BattleConfig.POWER_SKILLEFF_Y_DIS = scale(POWER_SKILL_DISTANCE_SETTING);
    BattleConfig.PLAY_GUIDE_JUMP_TIME = setting(TUTORIAL_SKIP_SETTING) || BattleConfig.PLAY_GUIDE_JUMP_TIME;
    BattleConfig.PLAY_SPEED2_LEVEL = openLevel(FunctionManageIdx.BATTLE_SPEED);
    BattleConfig.PLAY_JUMP_LEVEL = openLevel(FunctionManageIdx.BATTLE_SKIP);
    BattleViewConfig.UNIT_SHOW_SCALE = scale(LEADER_SIZE_SETTING);
  }

  /** Sets the play speed: that of the battle type, if it has one, or else what the player chose last. */
  initSpd(): void {
    const index = usableSpeedIndex();
    ComFunConfig.SaveLocalUserData(SPEED_KEY, index);
    const speedOfPlayer = BattleConfig.PLAY_SPEED[index];
    const { speedup: speedOfBattleType } = this.battleData;
    const hasFixedSpeed = speedOfBattleType !== 1;
    BattleConfig.PLAY_SPEED_INDEX = index;
    BattleConfig.PLAY_SPEED_PLAYER = speedOfPlayer;
    BattleConfig.PLAY_SPEED_NOW = hasFixedSpeed ? speedOfBattleType : speedOfPlayer;
  }

  // Running a battle

  /** Removes the last battle and shows the opening of a new one. */
  battleinit(battle: BattleData): void {
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.BATTLE_WIN))
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.BATTLE_WIN);
    this.clean();
    this.battleData = battle;
    this.initSpd();
    BattleViewConfig.WIDTH = battle.mapWidth;
    BattleViewConfig.HEIGHT = battle.mapHeight;
    // A player who defends sees the battlefield turned, so that his side is on the left.
    BattleViewConfig.REVERSE = isPlayerDefender(battle);
    this.procControl ??= BattleProcessControler.createProcessCtrl();
    this.procControl.playControl = this.playControl;
    this.procControl.init(battle, () => this.battleEnd());
    QF_SoundManager.playerMusic(SceneMusicType.BATTLE, battle.audio);
    this.playControl.start(battle, () => this.battleStart());
    this.resize();
  }

  battleStart(): void {
    if (CampaginLogic.jump || !this.procControl) return;
    const delay = this.procControl.skillOnStart();
    if (delay > 0) timer.once(delay, this, this.beginBattlLoop);
    else this.beginBattlLoop();
  }

  private beginBattlLoop(): void {
    this.steppedTo = timer.now;
    timer.loop(BattleConfig.BATTLE_FRAME_LOOP_TIME, this, this.frameLoop);
    timer.frameLoop(1, this, this.frameLoopNew);
  }

  /** Runs the steps for all battle periods that have passed, so that battles take equally long on slow devices. */
  private frameLoop(): void {
    const battle = this.battleData;
    const periods = Math.max(1, Math.floor((timer.now - this.steppedTo) / BattleConfig.BATTLE_FRAME_LOOP_TIME));
    this.steppedTo += periods * BattleConfig.BATTLE_FRAME_LOOP_TIME;
    const stepsPerPeriod = battle.speedup === 1 ? BattleConfig.PLAY_SPEED_PLAYER : 1;
    const steps = stepsPerPeriod * Math.min(periods, MAX_PERIODS_PER_FRAME);
    for (let i = 0; i < steps && battle.state !== BattleState.ENDED; i++) this.procControl!.frameLoop();
  }

  private frameLoopNew(): void {
    BattleTimer._instance._update();
  }

  /** Called when the battle has ended, or when the player leaves it early (`retreat`). */
  battleEnd(retreat = false): void {
    timer.clearAll(this);
    const battle = this.battleData;
    // Watched battles and those of the tutorial do not count for the server.
    const isReported = battle.playType === PlayType.FIGHT;
    if (retreat) this.leaveEarly(battle, isReported);
    else if (isReported) this.reportResult(battle);
    else this.showUnreportedResult(battle);
  }

  private leaveEarly(battle: BattleData, isReported: boolean): void {
    this.playControl.jumpBattleToEnd();
    // Reports a defeat: no stars, and no result to check.
    if (isReported) CampaginLogic.reqBattleRewards(battle.type, battle.instId, 0, '', true);
    BattleViewLogic.closeBattle(battle);
  }

  /** The result is shown like one of the campaign, but without rewards to wait for. */
  private showUnreportedResult(battle: BattleData): void {
    BattleLogic.getResultValidStr(battle);
    battle.type = BattleType.COMBAT_TYPE_ZX;
    battle.rewardGet = true;
    this.playControl.battleEndServer();
  }

  /** The server may have sent its own result already. It is only reported if the player has skipped the battle. */
  private reportResult(battle: BattleData): void {
    const serverResult = battle.quickResult;
    const wasSkipped = this.procControl?.quickEnd;
    const result = serverResult && wasSkipped ? serverResult : BattleLogic.getResultValidStr(battle);
    if (serverResult && !wasSkipped) battle.quickResult = '';
    CampaginLogic.reqBattleRewards(battle.type, battle.instId, battle.star, result);
  }

  battleQuickEnd(): void {
    console.debug('battle skipped');
    timer.clearAll(this);
    if (!this.procControl) return;
    this.procControl.quickEnd = true;
    this.procControl.jumpBattleToEnd();
  }

  battleEndServerResp(decode = false): void {
    if (decode) BattleLogic.decodeResultStr(this.battleData, this.battleData.quickResult);
    this.playControl.battleEndServer(decode);
  }

  closeBattle(): void {
    BattleViewLogic.closeBattle(this.battleData);
  }

  // The change to the next wave

  /** Covers the screen with clouds. Behind them, `switchMaskCom` prepares the next wave, and then removes them. */
  switchMaskShow(_show: boolean): void {
    this.switchMask ??= this.createClouds();
    if (!this.switchMask) {
      this.switchMaskCom();
      return;
    }
    this.switchMask.setSize(stage.width, stage.height);
    this.switchMask.visible = true;
    this.switchMask.getTransition('fadeIn').play(Callback.of(this, this.switchMaskCom));
  }

  private createClouds() {
    const clouds = UiPackage.createComponent('SceneSwitch/Com_SceneSwitch2');
    if (!clouds) return null;
    clouds.touchable = false;
    return this.addChild(clouds);
  }

  private switchMaskCom(): void {
    this.playControl.nextRoundInit();
    if (this.switchMask) this.switchMask.getTransition('fadeOut').play(Callback.of(this, this.switchMaskFadeOutCom));
    else this.switchMaskFadeOutCom();
  }

  private switchMaskFadeOutCom(): void {
    if (this.switchMask) this.switchMask.visible = false;
    this.playControl.playRunIn(false);
  }

  // Size and visibility of the scene

  /** Adapts the interface to the screen. On an upright screen it only covers the battlefield, otherwise everything. */
  resize(): void {
    if (!this.battleData) return;
    const { width, height } = stage;
    const isUpright = width < height;
    if (isUpright) {
      const field = fieldOnScreen(this.battleData);
      // The field can be a little higher than the screen, because its scale is rounded.
      this.battleUI.setSize(width, Math.min(field.height, height));
      this.battleUI.setXY(field.x, field.y);
    } else {
      this.battleUI.setSize(width, height);
      this.battleUI.setXY(0, 0);
    }
    this.battleUI.resize();
  }

  override SceneEnable(): void {
    this.battleStage.visible = this.battleUI.visible = true;
    super.SceneEnable();
    GameEventManager.on(GameEventType.HERO_TEAM_CLOSE, this, this.closeBattle);
  }

  override SceneDisable(): void {
    GameEventManager.off(GameEventType.HERO_TEAM_CLOSE, this, this.closeBattle);
    this.clean();
    this.battleStage.visible = this.battleUI.visible = false;
    super.SceneDisable();
  }

  override onDestroy(): void {
    super.onDestroy();
    BattleScene.instance = null;
  }

  /** Removes the last battle from the scene. */
  clean(): void {
    timer.clearAll(this);
    // Shows the end of the transitions, but runs no callback.
    this.switchMask?.getTransition('fadeIn').stop(true, false);
    this.switchMask?.getTransition('fadeOut').stop(true, false);
    if (this.switchMask) this.switchMask.visible = false;
    this.procControl?.clean();
    this.playControl.clean();
    this.battleStage.clean();
    this.battleUI.clean();
    TeamSkillPlay.stop();
    BattleTimer._instance.resume();
    for (const kind of [BattleSkillFall, BattleSkillName, BattleNameField, BattleHpBar, BattleShadow]) kind.cleanAll();
    // `clearAll` has also stopped the timer that watches the frame rate: starts it again.
    this.isLoopLowPerformance();
  }
}
