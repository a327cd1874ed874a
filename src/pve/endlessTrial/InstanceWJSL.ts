import { CULTIVATE_ID } from '../../activity/ActivityCultivateLogic';
import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { mayOpenPanel } from '../../ui/framework/panelRequests';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showEnemyLeader } from '../figures';
import { showDiligence } from '../diligence';
import { BatchButton } from './BatchButton';
import { onClickBeast, remindOfBeast } from './beastReminder';
import { EndlessMilestones } from './EndlessMilestones';
import { EndlessPage } from './EndlessPage';
import { EndlessRanking, SHORT_RANKING } from './EndlessRanking';
import { BOX, fightOf, PAGE } from './endlessRules';
import { type EndlessStage, InstanceWJSLLogic } from './InstanceWJSLLogic';

const HELP_TEXT = 9900016;
const IN_THE_CHEST_TEXT = 108309;
const FIRST_REWARD_TEXT = 906009;
const DROPS_TEXT = 105380;
const BEAST_STEPS_SETTING = 100198;
const FULL_RANKING = 100;

/**
 * Main window of the endless trial: a page of its stages (battles and chests), the player's current stage with the
 * buttons that fight, sweep and reset, the next milestones, and the ranking. `update` redraws everything after each
 * change.
 */
export class InstanceWJSL extends QF_Dialog<'FuBen/ChapterWJSL'> {
  static readonly MAX_ITEM_VALUE = PAGE;

  private readonly stages = TemplateReader.getTemplateArray(TemplateReader.FB_SHILIAN);
  private readonly page = new EndlessPage(this.view);
  private readonly milestones = new EndlessMilestones(this.view);
  private readonly ranking = new EndlessRanking(this.view);
  private readonly batchButton = new BatchButton(this.view);
  /** `maxPass` at the last request for the ranking. */
  private maxPassOfRanking = -1;

  constructor() {
    super('FuBen/ChapterWJSL');
    const { view } = this;
    view.getChild('btn_fight').onClick(this, () => InstanceWJSLLogic.onChallenge());
    view.getChild('btn_elite').onClick(this, this.getElitePage);
    view
      .getChild('btn_shop')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_SSMJ }));
    view.getChild('btn_beast').onClick(this, onClickBeast);
    view.getChild('btn_more').onClick(this, () => InstanceWJSLLogic.sendGetRank(FULL_RANKING, true));
  }

  /** Opens at the player's current stage. Without his progress, requests it, and opens when the reply arrives. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    InstanceWJSLLogic.sendInitMsg();
    const hasReceivedProgress = !!InstanceWJSLLogic.m_data;
    if (!hasReceivedProgress) {
      const { INSTANCE_WJSL_UPDATE } = GameEventType;
      GameEventManager.once(INSTANCE_WJSL_UPDATE, InstanceWJSLLogic, openPanel, [PanelManageIdx.INSTANCE_WJSL]);
      InstanceWJSLLogic.inst.sendGetInfo();
      return false;
    }
    super.onDisplay(record);
    // Makes `update` request the ranking again.
    this.maxPassOfRanking = -1;
    this.page.reset();
    this.update();
    GameEventManager.on(GameEventType.INSTANCE_WJSL_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.INSTANCE_WJSL_BOX_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.INSTANCE_WJSL_ELITE_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.update);
    showDiligence(this, this.view.getChild('btn_diligence'), CULTIVATE_ID.CULTIVATE_ID_WJSL);
    return true;
  }

  /** The player's current stage; the last one when he has passed all. */
  private get stage(): EndlessStage | undefined {
    return this.stages[this.progress.curPass - 1] ?? this.stages[this.progress.maxPass - 1];
  }

  /** Redraws the window after each change, and requests the ranking again when the player has a new record. */
  private update(): void {
    const { stage } = this;
    if (!InstanceWJSLLogic.m_data || !stage) return;
    const { maxPass: record, curPass: currentStage } = this.progress;
    if (record !== this.maxPassOfRanking) {
      this.maxPassOfRanking = record;
      InstanceWJSLLogic.sendGetRank(SHORT_RANKING);
    }

    this.showButtons(stage);
    this.page.showReached(this.isAtEnd ? record : currentStage);
    this.ranking.show();
    this.showRecords(stage);
    this.showRewards(stage);
    if (stage.type !== BOX) showEnemyLeader(this.view.getChild('lod_enemy'), fightOf(stage.id));
    this.milestones.show(record);
    this.showRedDots();
    if (this.m_isViewMoreRank) this.ranking.openFull();
  }

  /**
   * Whether this update is caused by the full ranking, which the player has asked for with a button. `mayOpenPanel` is
   * true only while the reply to such a request is handled.
   */
  private get m_isViewMoreRank(): boolean {
    return mayOpenPanel() && this.progress.aryRank.length > 0;
  }

  /** The player has passed all stages. */
  private get isAtEnd(): boolean {
    return !this.stages[this.progress.curPass - 1];
  }

  /**
   * Draws the button that fights the current stage or opens its chest. The button glows if the power that the player
   * had at his record is enough for the stage.
   */
  private showButtons(stage: EndlessStage): void {
    const { view } = this;
    const { maxPass: record, canSweep: wasPassedBeforeReset, lastPassPower: powerAtRecord } = this.progress;
    const isBox = stage.type === BOX;
    view.setPage('c_state', isBox);
    view.setPage('c_new', !record);
    // A reset does not close the chests that the player has opened.
    const isOpenedBox = isBox && wasPassedBeforeReset;
    const canPlay = !this.isAtEnd && !isOpenedBox;
    const isStrongEnough = powerAtRecord >= stage.power_show && CharData.lv >= stage.fblv;
    const isEasy = canPlay && isStrongEnough;

    const playButton = view.getChild('btn_fight');
    playButton.enabled = canPlay;
    // A chest that cannot be opened any more is marked as claimed.
    const boxTitle = canPlay ? Text.CLAIM : Text.CLAIMED;
    playButton.title = TemplateReader.getLanguageById(isBox ? boxTitle : Text.FIGHT);
    playButton.setPage('c_ani', isEasy);
    this.batchButton.show(isEasy);
  }

  /**
   * Shows the current stage, the player's record and rank, and the enemy's power beside the power that the player had
   * at his record.
   */
  private showRecords(stage: EndlessStage): void {
    const { view } = this;
    const { curPass, maxPass, lastPassPower, ownRank } = this.progress;
    const wasStrongEnough = lastPassPower >= stage.power_show;
    view.getChild('text_pass').text = String(this.isAtEnd ? maxPass : curPass);
    view.getChild('text_myrank').text = ownRank ? String(ownRank) : '--';
    view.getChild('text_best').text = TemplateReader.getLanguageById2(Text.NUMBER_OF_STAGE, maxPass);
    const enemyPower = view.getChild('text_pt');
    enemyPower.text = ComFunConfig.frameValue2(stage.power_show);
    enemyPower.color = GameDataConfig.RGB_C_ZiSeManZuLvColor;
    const ownPower = view.getChild('text_mypt');
    ownPower.text = ComFunConfig.frameValue2(lastPassPower);
    ownPower.color = wasStrongEnough ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
  }

  /** Shows what the current stage gives. The first victory in a stage gives more than later ones. */
  private showRewards(stage: EndlessStage): void {
    const isBox = stage.type === BOX;
    const isFirstTime = stage.id > this.progress.maxPass;
    const battleText = isFirstTime ? FIRST_REWARD_TEXT : DROPS_TEXT;
    this.view.getChild('text_drop').text = TemplateReader.getLanguageById(isBox ? IN_THE_CHEST_TEXT : battleText);
    fillRewards(this.view.getChild('list_drop'), isFirstTime || isBox ? stage.rewards : stage.rewards_show);
  }

  private showRedDots(): void {
    const { view } = this;
    view.getChild('btn_elite').showRedPoint(InstanceWJSLLogic.getEliteRedPoint());
    view.getChild('btn_beast').setPage('c_ani', CharData.godBeastCanUpTimes(numberSetting(BEAST_STEPS_SETTING)));
  }

  protected override belongingsChanged(): void {
    this.showRedDots();
  }

  /** Requests the ranking, because other players' progress changes it. `ModeState` requests the stages. */
  protected override onNewDay(): void {
    InstanceWJSLLogic.sendGetRank(SHORT_RANKING);
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** Opens the elite stages, or says which level unlocks them. */
  private getElitePage(): void {
    const { INSTANCE_WJELITE } = FunctionManageIdx;
    if (FunctionManage.inst.IsOpen(INSTANCE_WJELITE)) {
      openPanel(PanelManageIdx.INSTANCE_WJELITE);
      return;
    }
    const neededLevel = FunctionManage.inst.getOpenLV(INSTANCE_WJELITE);
    const name = TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, INSTANCE_WJELITE)?.name;
    prompt(Text.REACH_LEVEL_FOR, neededLevel, name);
  }

  /** On leaving, reminds the player of a god beast that he can upgrade now. */
  override closeInterfaceAndRestore(): void {
    super.closeInterfaceAndRestore();
    remindOfBeast();
  }

  private get progress() {
    return InstanceWJSLLogic.m_data!;
  }
}
