import { CULTIVATE_ID } from '../../activity/ActivityCultivateLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showDiligence } from '../diligence';
import { ExpeditionMap } from './ExpeditionMap';
import { batchCount, rewardsFor, batchSteps } from './expeditionRules';
import { healthOf, type ValourStage } from './InstanceYXYZData';
import { InstanceYXYZLogic } from './InstanceYXYZLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const HELP_TEXT = 9900031;
const SWEEP_STAGES_TEXT = 908005;
const LIMIT_ALLOWS_MORE_TEXT = 908013;
const STAGES_AHEAD_TEXT = 908010;
const HEROES_CAN_FIGHT_TEXT = 909013;
const SWEEP_ALL_TEXT = 908009;
const BY_VIP_TEXT = 907035;
const BY_VIP_OR_LEVEL_TEXT = 906018;

/**
 * Main window of the expedition: its map (`ExpeditionMap`), and the enemies and rewards of the selected stage (battle).
 * After each change of the expedition, `onRenderDundeon` draws the whole map and selects the next stage; `update` shows
 * the selected one. The heroes' wounds stay until a reset begins a new expedition.
 */
export class InstanceYXYZ extends QF_Dialog<'FuBen/ChapterYuanZheng'> {
  /** Index of the stage (battle) whose enemies and rewards are shown. */
  private selected = 0;
  private readonly map: ExpeditionMap;

  constructor() {
    super('FuBen/ChapterYuanZheng');
    const { view } = this;
    view.getChild('lod_map').url = ResConfig.getInstanceBg('yxyzMap');
    view.getChild('lst_formation').setRenderer(this, this.onRenderFormation);
    this.map = new ExpeditionMap(view, (stage) => this.onClickDungeon(stage));
    view.getChild('btn_enemies').onClick(this, () => this.stage && showEnemies(this.stage));
    view.getChild('btn_tiaozhan').onClick(this, () => InstanceYXYZLogic.fight());
    view.getChild('btn_reset').onClick(this, this.onClickReset);
    view.getChild('btn_batch').onClick(this, this.onClickBatch);
    view.getChild('btn_shop').onClick(this, () => openPanel(PanelManageIdx.INSTANCE_YXYZ_SHOP));
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    InstanceYXYZLogic.sendInitMsg();
    this.onRenderDundeon();
    GameEventManager.on(GameEventType.INSTANCE_YXYZ_UPDATE, this, this.onRenderDundeon);
    showDiligence(this, this.view.getChild('btn_diligence'), CULTIVATE_ID.CULTIVATE_ID_YXYZ);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Draws the map after each change of the expedition, and selects the next stage to fight. */
  private onRenderDundeon(): void {
    const { run } = this;
    const stageCount = run.objDenguon.length;
    if (!stageCount) return;
    this.selected = Math.min(run.curPro, stageCount - 1);
    this.map.draw();
    this.update();
  }

  /** Shows the enemies and rewards of the selected stage. Only the next stage of the expedition can be fought. */
  private update(): void {
    const { run, view, stage, selected } = this;
    if (!stage) return;
    this.map.select(selected);
    view.getChild('text_name').text = stage.name;
    view.getChild('text_level').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + stage.level;
    view.getChild('text_power').text = ComFunConfig.frameValue2(num(stage.power));
    view.getChild('lst_formation').numItems = stage.defense.length;
    const rewards = rewardsFor(TemplateReader.getTemplateArray(TemplateReader.FB_YUANZHENG), CharData.lv);
    fillRewards(view.getChild('list_rewards'), rewards[selected]);

    const canFight = selected === run.curPro;
    view.getChild('btn_tiaozhan').enabled = view.getChild('ani_button').visible = canFight;

    // A reset begins a new expedition. The red dot recommends it when the selected stage cannot be fought.
    view.getChild('text_resetNum').text = TemplateReader.getLanguageById2(Text.RESETS_LEFT, run.resetsLeft);
    const resetButton = view.getChild('btn_reset');
    resetButton.enabled = run.resetsLeft > 0;
    resetButton.showRedPoint(resetButton.enabled && !canFight);

    // A sweep passes stages without a battle. It is possible once in each expedition.
    const { stagesToSweep } = this;
    const sweepButton = view.getChild('btn_batch');
    sweepButton.enabled = !run.isBatch && stagesToSweep > 0;
    sweepButton.title = sweepButton.enabled
      ? TemplateReader.getLanguageById2(SWEEP_STAGES_TEXT, stagesToSweep)
      : TemplateReader.getLanguageById(Text.SWEEP);
    view.getChild('text_batchdesc').text = batchNote();
  }

  /** Number of stages that a sweep from the current one would pass. */
  private get stagesToSweep(): number {
    const { run } = this;
    return batchCount(run.maxPass, run.batchLimit, run.curPro);
  }

  /** Draws a hero of the enemy team with his health. */
  private onRenderFormation(index: number, cell: UiOf<'FuBen/ChapterYuanZheng.lst_formation_item'>): void {
    const enemy = this.stage!.defense[index];
    const healthPercent = healthOf(enemy);
    ComSlot.setComSlot(cell.getChild('com_slot'), `${GameDataConfig.COST_TYPE_HERO}:${enemy.heroId}`);
    cell.setPage('c_dead', !healthPercent);
    cell.getChild('com_hp').max = 100;
    cell.getChild('com_hp').value = healthPercent;
  }

  /**
   * Called for a tap on a stage: selects it, and fights it if it is the next one. Later stages only show their team.
   */
  private onClickDungeon(stage: number): void {
    const { curPro: nextStage, objDenguon: stages } = this.run;
    const enemy = stages[stage];
    if (!enemy) return;
    if (stage > nextStage) {
      showEnemies(enemy);
      return;
    }
    this.selected = stage;
    this.update();
    if (stage === nextStage) InstanceYXYZLogic.fight();
  }

  /** Explains the expedition, and from which level how many stages can be swept (passed without a battle). */
  override onClickHelp(): void {
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
      str: TemplateReader.getLanguageById2(
        HELP_TEXT,
        TemplateReader.getGameConfig(Setting.VALOUR_SWEEPS_FROM),
        TemplateReader.getGameConfig(Setting.VALOUR_STAGES_SWEPT),
      ),
      button: this.m_btnHelp,
    });
  }

  /** Begins a new expedition. If the player could still go on in this one, asks first. */
  private onClickReset(): void {
    const { run } = this;
    const hasStagesAhead = run.curPro < run.maxPass;
    const canFightOn = run.isSurviveHero && !run.isAllPass;
    const warning = TemplateReader.getLanguageById(hasStagesAhead ? STAGES_AHEAD_TEXT : HEROES_CAN_FIGHT_TEXT);
    const reset = () => InstanceYXYZLogic.sendReset();
    if (hasStagesAhead || canFightOn) askPlayer(Text.RESET, warning, reset);
    else reset();
  }

  /**
   * Sweeps the stages that the player has passed in earlier runs (passes them without a battle). If his limit allows
   * more stages, asks first: after further victories a sweep would pass more of them.
   */
  private onClickBatch(): void {
    const { run } = this;
    const sweep = () => InstanceYXYZLogic.sendExpeditionSweepAwayReq();
    const stagesEverPassed = run.maxPass + 1;
    if (run.batchLimit > stagesEverPassed)
      askPlayer(Text.SWEEP, TemplateReader.getLanguageById2(LIMIT_ALLOWS_MORE_TEXT, this.stagesToSweep), sweep);
    else sweep();
  }

  private get run() {
    return InstanceYXYZLogic.data;
  }

  private get stage(): ValourStage | undefined {
    return this.run.objDenguon[this.selected];
  }
}

function askPlayer(title: typeof Text.RESET | typeof Text.SWEEP, content: string, then: () => void): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    title: TemplateReader.getLanguageById(title),
    content,
    okHandler: Callback.of(null, then),
  });
}

/** Opens the window with the enemy team of a stage. */
function showEnemies({ name, level, power, defense }: ValourStage): void {
  openPanel(PanelManageIdx.COMMON_TEAM_VIEW, {
    nPlayerName: name,
    nPlayerLv: level,
    nMaxPower: num(power),
    aryMember: defense.map((hero) => ({
      nHeroID: num(hero.heroId),
      nHeroLv: hero.level,
      nHeroStar: hero.star,
      nHeroHp: hero.hp,
      nArmyID: num(hero.soldierId),
      // The server does not send the level of soldiers.
      nArmyLv: 0,
      potential: hero.heroQuality,
    })),
  });
}

/**
 * Says how the player can sweep more stages (pass them without a battle). For example, VIP level 5 allows all of them,
 * and player level 60 allows six.
 */
function batchNote(): string {
  if (SysGameConfig.NOSHOWPAYFLAG) return '';
  const vipRows = TemplateReader.getTemplateArray(TemplateReader.VIP);
  const sweepsAll = !!vipRows.find(({ id }) => id === CharData.vipLv)?.yzBatch;
  if (sweepsAll) return TemplateReader.getLanguageById(SWEEP_ALL_TEXT);

  const neededVipLevel = vipRows.find(({ yzBatch }) => yzBatch > 0)?.id ?? 0;
  const { batchLimit: stagesNow } = InstanceYXYZLogic.data;
  const steps = batchSteps(TemplateReader.getGameConfig(Setting.VALOUR_SWEEPS));
  const nextStep = steps.find(({ level }) => level > CharData.lv);
  const canLevelsHelp = !!nextStep && steps.some(({ stages }) => stages > stagesNow);
  return canLevelsHelp
    ? TemplateReader.getLanguageById2(BY_VIP_OR_LEVEL_TEXT, neededVipLevel, nextStep.level, nextStep.stages)
    : TemplateReader.getLanguageById2(BY_VIP_TEXT, neededVipLevel);
}
