import { CULTIVATE_ID } from '../../activity/ActivityCultivateLogic';
import { explain } from '../../core/explain';
import { Setting } from '../../core/settings';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { thenGuideDone } from '../../core/guide';
import { Lesson } from '../../core/Lesson';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { GuideMain } from '../../tasks/tutorial/GuideMain';
import { InputLock } from '../../ui/framework/InputLock';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { flyRewards } from '../../ui/widgets/flyRewards';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { type EnemyRow, type Layer, layerOf } from './breakingRules';
import { playClound } from '../cloudCover';
import { showDiligence } from '../diligence';
import type { BattleResult } from './InstanceBZLLData';
import { InstanceBZLLLogic } from './InstanceBZLLLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { RankGuards, FALL_MS } from './RankGuards';

const HELP_TEXT = 9900133;
const COMMANDERS_LEFT_TEXT = 108527;
const NO_COMMANDER_LEFT_TEXT = 108526;
const NEEDS_LEVEL_TEXT = 110125;
const GUARDS_FIRST_TEXT = 912051;
const ALREADY_BEATEN_TEXT = 909026;
const NEXT_SWEEP_TEXT = 909021;
const RESET_LAYER_TEXT = 1017002;
const NO_RESET_LEFT_TEXT = 908012;
/** What the button of the commander (the last enemy of a layer) shows. */
enum CommanderState {
  GUARDED,
  OPEN,
  BEATEN,
}

/** Style of the reward window for a commander's chest. */
const SILVER_CHEST = 1;
const RANKING = { tab: 5, idx: 4 };

/**
 * Main window of the mode "breaking the ranks": the guards of the current layer (`RankGuards`) and their commander, whom
 * the player can fight when he has beaten all guards.
 *
 * When the player returns from a battle, `showResult` shows what has changed: a beaten guard falls. After the last one,
 * all guards stand up again to protect their commander. A victory over him opens his chest and the next layer
 * (`fightWin`).
 */
export class InstanceBZLL extends QF_Dialog<'FuBen/ChapterArmyNew'> {
  /** The layer that the window shows. `update` sets it, so after a battle it first is the one of the battle. */
  private layer: Layer = { guards: [], commander: undefined };
  private readonly guards: RankGuards;
  /**
   * Number of the player's defeats by commanders before his latest fight. His first defeat starts a lesson of the
   * tutorial.
   */
  private defeatsBefore = 0;

  constructor() {
    super('FuBen/ChapterArmyNew');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getInstanceBg('army_bg');
    this.guards = new RankGuards(view, (guard) => this.onClickFight(guard));
    view.getChild('btn_fight').onClick(this, this.fightCommander);
    view.getChild('btn_mopup').onClick(this, () => InstanceBZLLLogic.sendInstanceBZLLMopup());
    view.getChild('btn_mopupreset').onClick(this, this.onClickReset);
    view.getChild('btn_rank').onClick(this, () => openPanel(PanelManageIdx.TOTAL_RANK, RANKING));
    view.getChild('btn_army').onClick(this, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 1 }, thenGuideDone()));
  }

  /** Shows the current layer. After a battle, first shows what has changed by its result. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.guards.reset();
    InstanceBZLLLogic.sendInitMsg();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateLeftTimes);
    GameEventManager.on(GameEventType.INSTANCE_BZLL_RECOVERTIMES, this, this.updateLeftTimes);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.updateLeftTimes);
    GameEventManager.on(GameEventType.INSTANCE_BZLL_MOPUP, this, this.eventMopup);

    // The result of the last battle, which `takeBattle` returns only once.
    const battle = this.state.takeBattle();
    const isBackFromBattle = !!record?.isSceneBack;
    // After a battle, the loading screen still covers the window. Until it closes, the guards stay as they were.
    const { SCENE_JUMP_ANIMATION_HIDE: LOADING_SCREEN_CLOSED } = GameEventType;
    const isCovered = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
    if (isCovered) GameEventManager.once(LOADING_SCREEN_CLOSED, this, this.showResult, [battle, isBackFromBattle]);
    else this.showResult(battle, isBackFromBattle);

    showDiligence(this, this.view.getChild('btn_diligence'), CULTIVATE_ID.CULTIVATE_ID_BZLL);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.guards.reset();
  }

  /** Draws the window with the result of the last battle: a beaten guard falls, a beaten commander gives his chest. */
  private showResult(battle: BattleResult | null, isBackFromBattle: boolean): void {
    const { commander } = this.layer;
    const hasWon = !!battle?.star;
    const hasFoughtCommander = !!battle && battle.instId === commander?.id && isBackFromBattle;
    // Not earlier: a redrawing before the result would already show its changes.
    GameEventManager.on(GameEventType.INSTANCE_BZLL_UPDATE, this, this.update, []);
    if (hasFoughtCommander && hasWon) this.fightWin(commander!);
    else this.update(hasWon ? battle.instId : 0);
    if (hasFoughtCommander && !hasWon) this.onDefeatByCommander();
  }

  /** The player's first defeat by a commander starts a lesson of the tutorial. */
  private onDefeatByCommander(): void {
    const isFirstDefeat = !this.defeatsBefore;
    if (isFirstDefeat && !SysGameConfig.GUIDE_ONGOING) GuideMain.instance.RunGuide(Lesson.BEATEN_BY_COMMANDER);
    // Counts this defeat until the server sends its own number of defeats.
    this.state.failed ||= 1;
  }

  /** Whether the player has beaten a guard or the commander of the current layer. */
  private isBeaten({ id }: EnemyRow): boolean {
    return this.state.aryPass.includes(id);
  }

  private get areGuardsBeaten(): boolean {
    return this.layer.guards.every((guard) => this.isBeaten(guard));
  }

  /** Whether only the commander is left to fight. */
  private get isCommanderNext(): boolean {
    const { commander } = this.layer;
    return !!commander && this.areGuardsBeaten && !this.isBeaten(commander);
  }

  /** Draws the window. `justBeaten` is the id of the guard whom the player has just beaten: his fall is shown. */
  private update(justBeaten = 0): void {
    const { view, state } = this;
    this.layer = layerOf(TemplateReader.getTemplateArray(TemplateReader.FBTOWER), state.curLayer);
    const { guards, commander } = this.layer;
    if (!guards.length || !commander) return;
    const isLastLayer = !TemplateReader.getTemplateById(TemplateReader.FBTOWER, commander.id + 1);
    // In other layers, a victory over the commander opens the next layer at once.
    const isModeOver = isLastLayer && this.isBeaten(commander);

    view.getChild('text_name').text = `${state.curLayer}. ${guards[0].name}`;
    // The window has a page for each number of guards.
    view.setPage('c_num', guards.length - 1);
    view.setPage('c_tips', !isModeOver);
    // The rewards of all guards stand in the row of the first one.
    fillRewards(view.getChild('lst_rewards'), guards[0].rewards_show);
    fillRewards(view.getChild('lst_rewards_first'), commander.rewards);
    view.getChild('text_tips3').text = TemplateReader.getLanguageById2(
      COMMANDERS_LEFT_TEXT,
      Math.max(0, numberSetting(Setting.COMMANDERS_A_DAY) - state.passCountDaliy),
    );

    // The button that fights the commander. Its bar shows how many of his guards are beaten.
    const button = view.getChild('btn_fight');
    const stateBeforeVictory = this.areGuardsBeaten ? CommanderState.OPEN : CommanderState.GUARDED;
    button.setPage('c_state', isModeOver ? CommanderState.BEATEN : stateBeforeVictory);
    button.getChild('text_power').text = ComFunConfig.frameValue2(commander.power_show);
    const bar = button.getChild('bar_fight');
    bar.max = guards.length;
    bar.value = guards.filter((guard) => this.isBeaten(guard)).length;

    this.guards.playAni(guards, this.isCommanderNext, justBeaten);
    this.updateLeftTimes();
  }

  /**
   * Called when the window opens after a victory over the commander. His guards fall, his chest opens, and clouds cover
   * the change to the next layer.
   */
  private fightWin({ rewards: item }: EnemyRow): void {
    this.guards.playAni(this.layer.guards, this.isCommanderNext);
    InputLock.lock(this);
    this.guards.dropAll();
    const openNextLayer = () => playClound(this, () => this.update());
    timer.once(FALL_MS, this, () => {
      InputLock.unlock(this);
      // Called when the player has closed the chest.
      const handler = Callback.of(null, openNextLayer);
      openPanel(PanelManageIdx.COMMON_BOXANIMATION, { style: SILVER_CHEST, item, handler });
    });
  }

  /**
   * Shows how many sweeps (rewards without a battle) and resets are left. The player regains sweeps over time. When his
   * level is too low to fight on, the button for sweeps glows.
   */
  private updateLeftTimes(): void {
    const { view, state } = this;
    const secondsUntilSweep = InstanceBZLLLogic.untilSweep;
    const hasAllSweeps = secondsUntilSweep === null;
    view.setPage('c_time', hasAllSweeps);
    view.getChild('text_tips').text = TemplateReader.getLanguageById2(
      NEXT_SWEEP_TEXT,
      ComFunConfig.frameTime(secondsUntilSweep ?? 0),
    );
    view.getChild('text_mopup').text = `${state.surplusMopUpCount}/${numberSetting(Setting.MOST_RANK_SWEEPS)}`;
    view.getChild('text_reset').text = `${state.resetCount}/${numberSetting(Setting.RANK_RESETS)}`;
    const sweepButton = view.getChild('btn_mopup');
    sweepButton.enabled = state.surplusMopUpCount > 0;
    const lacksLevel = CharData.lv < (this.layer.commander?.userlv ?? 0);
    sweepButton.setPage('c_ani', sweepButton.enabled && lacksLevel);
    view.getChild('btn_mopupreset').enabled = state.aryPass.length > 0;
  }

  /** Called for a tap on a guard. */
  private onClickFight(guard: EnemyRow | undefined): void {
    if (!guard) return;
    if (CharData.lv < guard.userlv) prompt(NEEDS_LEVEL_TEXT, guard.userlv);
    else this.fight(guard);
  }

  /** Called for a tap on the commander's button. */
  private fightCommander(): void {
    const { commander } = this.layer;
    if (!commander) return;
    if (this.isBeaten(commander)) prompt(ALREADY_BEATEN_TEXT);
    else if (CharData.lv < commander.userlv) prompt(NEEDS_LEVEL_TEXT, commander.userlv);
    else if (!this.areGuardsBeaten) prompt(GUARDS_FIRST_TEXT);
    else {
      // After the battle, `onDefeatByCommander` checks whether this was the player's first defeat.
      this.defeatsBefore = this.state.failed;
      this.fight(commander);
    }
  }

  /** Opens the team window for a fight, unless the enemy is beaten. The player can fight only some commanders a day. */
  private fight(enemy: EnemyRow): void {
    const mostCommanders = numberSetting(Setting.COMMANDERS_A_DAY);
    const isDayOver = this.isCommanderNext && this.state.passCountDaliy >= mostCommanders;
    if (isDayOver) prompt(NO_COMMANDER_LEFT_TEXT, mostCommanders);
    else if (!this.isBeaten(enemy)) InstanceBZLLLogic.fight(enemy);
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** Shows the rewards of a sweep (rewards without a battle). */
  private eventMopup(rewards: string[]): void {
    flyRewards(rewards, () => this.view.getChild('lst_rewards'));
    this.updateLeftTimes();
  }

  /** Offers to bring back all beaten guards of the layer, so that the player can fight them again for their rewards. */
  private onClickReset(): void {
    const title = TemplateReader.getLanguageById(Text.RESET);
    const hasReset = this.state.resetCount > 0;
    if (!hasReset) {
      const content = TemplateReader.getLanguageById(NO_RESET_LEFT_TEXT);
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: MessageBoxKind.NOTICE, title, content });
      return;
    }
    const resetLayer = () => playClound(this, () => InstanceBZLLLogic.sendInstanceBZLLResetReq());
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      title,
      content: TemplateReader.getLanguageById(RESET_LAYER_TEXT),
      okHandler: Callback.of(null, resetLayer),
    });
  }

  private get state() {
    return InstanceBZLLLogic.data;
  }
}
