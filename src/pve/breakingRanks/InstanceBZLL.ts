import { CULTIVATE_ID } from '../../activity/ActivityCultivateLogic';
import { explain } from '../../core/explain';
import { Setting } from '../../core/settings';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { thenGuideDone } from '../../core/guide';
import { Lesson } from '../../core/Lesson';
import { jobName } from '../../core/jobs';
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
import { type EnemyRow, type Layer, layerOf, MOST_GUARDS } from './breakingRules';
import { playClound } from '../cloudCover';
import { showDiligence } from '../diligence';
import { InstanceBZLLLogic } from './InstanceBZLLLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const HELP_TEXT = 9900133;
const COMMANDERS_LEFT_TEXT = 108527;
const NO_COMMANDER_LEFT_TEXT = 108526;
const NEEDS_LEVEL_TEXT = 110125;
const GUARDS_FIRST_TEXT = 912051;
const ALREADY_BEATEN_TEXT = 909026;
const NEXT_SWEEP_TEXT = 909021;
const RESET_LAYER_TEXT = 1017002;
const NO_RESET_LEFT_TEXT = 908012;
const FALL_MS = 450;
const RISE_AFTER_MS = FALL_MS + 300;
const RANKING = { tab: 5, idx: 4 };
const ENEMIES = ['com_hero1', 'com_hero2', 'com_hero3', 'com_hero4', 'com_hero5'] as const;
/** Width in pixels that the guards share in the middle of the window. */
const GUARDS_WIDTH = 1334;
const FIGURE_WIDTH = 220;

/** Main window of the mode "breaking the ranks": the guards of the current layer and their commander. */
export class InstanceBZLL extends QF_Dialog<'FuBen/ChapterArmyNew'> {
  private layer: Layer = { guards: [], commander: undefined };
  /** The last guard is falling, and all guards will stand up afterwards. Until then, updates must not redraw them. */
  private isRising = false;
  /**
   * Number of the player's defeats by commanders before his latest fight. His first defeat starts a lesson of the
   * tutorial.
   */
  private defeatsBefore = 0;

  constructor() {
    super('FuBen/ChapterArmyNew');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getInstanceBg('army_bg');
    ENEMIES.forEach((name, i) => view.getChild(name).onClick(this, () => this.onClickFight(this.layer.guards[i])));
    view.getChild('btn_fight').onClick(this, this.fightCommander);
    view.getChild('btn_mopup').onClick(this, () => InstanceBZLLLogic.sendInstanceBZLLMopup());
    view.getChild('btn_mopupreset').onClick(this, this.onClickReset);
    view.getChild('btn_rank').onClick(this, () => openPanel(PanelManageIdx.TOTAL_RANK, RANKING));
    view.getChild('btn_army').onClick(this, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 1 }, thenGuideDone()));
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  private get state() {
    return InstanceBZLLLogic.data;
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.isRising = false;
    InstanceBZLLLogic.sendInitMsg();
    const battle = this.state.takeBattle();
    const { commander } = this.layer;
    if (battle && commander && battle.instId === commander.id && record?.isSceneBack) {
      if (battle.star) this.fightWin(commander);
      else {
        this.update();
        if (!this.defeatsBefore && !SysGameConfig.GUIDE_ONGOING)
          GuideMain.instance.RunGuide(Lesson.BEATEN_BY_COMMANDER);
        // Counts this defeat until the server sends its own number of defeats.
        this.state.failed ||= 1;
      }
    } else this.update(battle?.star ? battle.instId : 0);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateLeftTimes);
    GameEventManager.on(GameEventType.INSTANCE_BZLL_RECOVERTIMES, this, this.updateLeftTimes);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.updateLeftTimes);
    GameEventManager.on(GameEventType.INSTANCE_BZLL_UPDATE, this, this.update, []);
    GameEventManager.on(GameEventType.INSTANCE_BZLL_MOPUP, this, this.eventMopup);
    showDiligence(this, this.view.getChild('btn_diligence'), CULTIVATE_ID.CULTIVATE_ID_BZLL);
    return true;
  }

  private get isOpen(): boolean {
    return this.layer.guards.every(({ id }) => this.state.aryPass.includes(id));
  }

  /** Draws the window. `justBeaten` is the id of the guard whom the player has just beaten: his fall is shown. */
  private update(justBeaten = 0): void {
    const { view, state } = this;
    this.layer = layerOf(TemplateReader.getTemplateArray(TemplateReader.FBTOWER), state.curLayer);
    const { guards, commander } = this.layer;
    if (!guards.length || !commander) return;
    const hasNext = !!TemplateReader.getTemplateById(TemplateReader.FBTOWER, commander.id + 1);
    const isOver = state.aryPass.includes(commander.id) && !hasNext;
    view.getChild('text_name').text = `${state.curLayer}. ${guards[0].name}`;
    view.setPage('c_num', guards.length - 1);
    view.setPage('c_tips', isOver ? 0 : 1);
    fillRewards(view.getChild('lst_rewards'), guards[0].rewards_show);
    fillRewards(view.getChild('lst_rewards_first'), commander.rewards);
    view.getChild('text_tips3').text = TemplateReader.getLanguageById2(
      COMMANDERS_LEFT_TEXT,
      Math.max(0, numberSetting(Setting.COMMANDERS_A_DAY) - state.passCountDaliy),
    );
    const button = view.getChild('btn_fight');
    button.setPage('c_state', isOver ? 2 : this.isOpen ? 1 : 0);
    button.getChild('text_power').text = ComFunConfig.frameValue2(commander.power_show);
    const bar = button.getChild('bar_fight');
    bar.max = guards.length;
    bar.value = guards.filter(({ id }) => state.aryPass.includes(id)).length;
    this.playAni(justBeaten);
    this.updateLeftTimes();
  }

  private playAni(justBeaten: number): void {
    if (this.isRising) return;
    const { guards, commander } = this.layer;
    const gap = GUARDS_WIDTH / guards.length;
    // After the player has beaten all guards, they stand up again beside their commander until the player has beaten
    // him too.
    const willStandUp = this.isOpen && !!commander && !this.state.aryPass.includes(commander.id);
    for (let i = 0; i < MOST_GUARDS; i++) {
      const figure = this.view.getChild(ENEMIES[i]);
      const guard = guards[i];
      figure.visible = !!guard;
      if (!guard) continue;
      const hero = TemplateReader.getTemplateById(TemplateReader.HERO, guard.spine);
      const isBeaten = this.state.aryPass.includes(guard.id);
      figure.x = (this.view.width - FIGURE_WIDTH) / 2 + gap * (i - (guards.length - 1) / 2);
      figure.getChild('text_name').text = hero?.name ?? '';
      figure.getChild('text_power').text = ComFunConfig.frameValue2(guard.power_show);
      figure.getChild('text_job').text = TemplateReader.getLanguageById(jobName(hero?.job ?? 0));
      figure.getChild('lod_job').url = ResConfig.getJobIconById(guard.spine);
      const isLying = isBeaten && (!willStandUp || justBeaten > 0);
      figure.setPage('c_state', isLying);
      figure.getChild('mov_fight').visible = !isLying;
      const body = figure.getChild('lod_hero');
      ComFunConfig.createHeroSpineAni(body, null, guard.spine);
      body.alpha = isLying && guard.id !== justBeaten ? 0.3 : 1;
      if (guard.id === justBeaten) figure.getTransition('ani_fall').play();
    }
    this.isRising = willStandUp && justBeaten > 0;
    if (this.isRising) timer.once(RISE_AFTER_MS, this, this.playAllRevive);
  }

  private playAllRevive(): void {
    this.isRising = false;
    for (const name of ENEMIES) {
      const figure = this.view.getChild(name);
      figure.setPage('c_state', 0);
      figure.getChild('mov_fight').visible = true;
      figure.getTransition('ani_rise').play();
    }
  }

  /**
   * After a victory over the commander: the guards fall, his chest opens, and clouds cover the change to the next
   * layer.
   */
  private fightWin({ rewards: item }: EnemyRow): void {
    this.playAni(0);
    InputLock.lock(this);
    for (const name of ENEMIES) {
      const figure = this.view.getChild(name);
      if (figure.visible) figure.getTransition('ani_fall').play();
    }
    timer.once(FALL_MS, this, () => {
      InputLock.unlock(this);
      openPanel(PanelManageIdx.COMMON_BOXANIMATION, {
        style: 1,
        item,
        handler: Callback.of(null, () => playClound(this, () => this.update())),
      });
    });
  }

  private updateLeftTimes(): void {
    const { view, state } = this;
    const wait = InstanceBZLLLogic.untilSweep;
    view.setPage('c_time', wait === null);
    view.getChild('text_tips').text = TemplateReader.getLanguageById2(
      NEXT_SWEEP_TEXT,
      ComFunConfig.frameTime(wait ?? 0),
    );
    view.getChild('text_mopup').text = `${state.surplusMopUpCount}/${numberSetting(Setting.MOST_RANK_SWEEPS)}`;
    view.getChild('text_reset').text = `${state.resetCount}/${numberSetting(Setting.RANK_RESETS)}`;
    const sweep = view.getChild('btn_mopup');
    sweep.enabled = state.surplusMopUpCount > 0;
    const lacksLevel = CharData.lv < (this.layer.commander?.userlv ?? 0);
    sweep.setPage('c_ani', sweep.enabled && lacksLevel);
    view.getChild('btn_mopupreset').enabled = state.aryPass.length > 0;
  }

  private onClickFight(enemy: EnemyRow | undefined): void {
    if (!enemy) return;
    const { aryPass, passCountDaliy } = this.state;
    const { commander } = this.layer;
    const commandersPerDay = numberSetting(Setting.COMMANDERS_A_DAY);
    const isNextCommander = !!commander && this.isOpen && !aryPass.includes(commander.id);
    if (CharData.lv < enemy.userlv) prompt(NEEDS_LEVEL_TEXT, enemy.userlv);
    else if (isNextCommander && passCountDaliy >= commandersPerDay) prompt(NO_COMMANDER_LEFT_TEXT, commandersPerDay);
    else if (!aryPass.includes(enemy.id)) InstanceBZLLLogic.fight(enemy);
  }

  private fightCommander(): void {
    const { commander } = this.layer;
    if (!commander) return;
    if (this.state.aryPass.includes(commander.id)) prompt(ALREADY_BEATEN_TEXT);
    else if (!this.isOpen && CharData.lv >= commander.userlv) prompt(GUARDS_FIRST_TEXT);
    else {
      this.defeatsBefore = this.state.failed;
      this.onClickFight(commander);
    }
  }

  private eventMopup(rewards: string[]): void {
    flyRewards(rewards, () => this.view.getChild('lst_rewards'));
    this.updateLeftTimes();
  }

  private onClickReset(): void {
    const title = TemplateReader.getLanguageById(Text.RESET);
    if (!this.state.resetCount)
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.NOTICE,
        title,
        content: TemplateReader.getLanguageById(NO_RESET_LEFT_TEXT),
      });
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        title,
        content: TemplateReader.getLanguageById(RESET_LAYER_TEXT),
        okHandler: Callback.of(null, () => playClound(this, () => InstanceBZLLLogic.sendInstanceBZLLResetReq())),
      });
  }
}
