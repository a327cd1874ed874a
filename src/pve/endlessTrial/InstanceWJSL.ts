import { CULTIVATE_ID } from '../../activity/ActivityCultivateLogic';
import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { mayOpenPanel } from '../../ui/framework/panelRequests';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { MessageBox } from '../../ui/widgets/MessageBox';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showEnemyLeader } from '../figures';
import { showDiligence } from '../diligence';
import { BOX, fightOf, milestoneOf, findStageAry, PAGE, pagesOf } from './endlessRules';
import { type EndlessStage, InstanceWJSLLogic } from './InstanceWJSLLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { clamp } from '../../engine/clamp';
import { APPLIES_ALSO_ON_CANCEL } from '../../ui/widgets/MessageBoxData';
import { repeatWhile } from '../repeatWhile';
import { topRankPage } from '../topRankPage';

const HELP_TEXT = 9900016;
const STAGE_TEXT = 906002;
const MORE_BY_VIP_TEXT = 105383;
const IN_THE_CHEST_TEXT = 108309;
const FIRST_REWARD_TEXT = 906009;
const DROPS_TEXT = 105380;
const BEAST_CAN_GROW_TEXT = 1106027;
const BEAST_STEPS_SETTING = 100198;
const COLUMNS = [105113, 105213, 906005, 105215] as const;
const RANKING_REWARD_TYPE = 19;
const SHORT_RANKING = 20;
const FULL_RANKING = 100;
const GOD_BEASTS_PAGE = 1;
const DO_NOT_REMIND_KEY = 'HORSE_EVOLUTION_TIPS';
const AWARDS = ['com_award1', 'com_award2', 'com_award3'] as const;
const BARS = ['bar_progress1', 'bar_progress2', 'bar_progress3'] as const;
/** Display states (controller pages) of a stage on the page of stages. */
enum StageState {
  PASSED,
  CURRENT,
  AHEAD,
  /** The player's level is too low for his current stage. */
  CURRENT_LOCKED,
  AHEAD_LOCKED,
}
enum BoxState {
  CLOSED,
  CLAIMABLE,
  OPENED,
}

/**
 * Main window of the endless trial: a page of its stages (battles and chests), the player's current stage, and the
 * ranking. `update` redraws everything after each change. The arrows turn to other pages of stages (`turnPage`).
 */
export class InstanceWJSL extends QF_Dialog<'FuBen/ChapterWJSL'> {
  static readonly MAX_ITEM_VALUE = PAGE;

  private readonly stages = TemplateReader.getTemplateArray(TemplateReader.FB_SHILIAN);
  /** Stages (battles or chests) with a special reward that is announced in advance. */
  private readonly nowShowStageAry = this.stages.filter(({ bigReward_show }) => bigReward_show);
  /**
   * Index of the first stage on the page, and the index after the last stage to which the player can turn the pages.
   */
  private m_nListStarValue = 0;
  private m_nListMaxValue = 0;
  /**
   * Index of the first stage on the page with the current stage. An update changes the shown page only if this index
   * has changed.
   */
  private currentPage = -1;
  /** `maxPass` at the last request for the ranking. */
  private maxPassOfRanking = -1;

  constructor() {
    super('FuBen/ChapterWJSL');
    const { view } = this;
    view.getChild('lst_content').setRenderer(this, this.drawStage);
    const ranks = view.getChild('lst_rank');
    ranks.setVirtual();
    ranks.setRenderer(this, this.drawRank);
    view.getChild('btn_left').onClick(this, this.turnPage, [-PAGE]);
    view.getChild('btn_right').onClick(this, this.turnPage, [PAGE]);
    view.getChild('btn_fight').onClick(this, () => InstanceWJSLLogic.onChallenge());
    view.getChild('btn_batch').onClick(this, this.onClickReset);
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
    // The page -1 makes `update` request the ranking again and turn to the page with the current stage.
    this.maxPassOfRanking = this.currentPage = -1;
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
    const { maxPass: record, aryRank: ranking } = this.progress;
    if (record !== this.maxPassOfRanking) {
      this.maxPassOfRanking = record;
      InstanceWJSLLogic.sendGetRank(SHORT_RANKING);
    }

    this.showButtons(stage);
    // Opens the page with the current stage if that is on another page than before.
    const reachedStage = this.isAtEnd ? record : this.progress.curPass;
    const { first, end } = pagesOf(reachedStage, record, this.stages.length);
    this.m_nListMaxValue = end;
    if (first !== this.currentPage) this.m_nListStarValue = this.currentPage = first;
    this.showPage();

    this.view.getChild('lst_rank').numItems = Math.min(ranking.length, SHORT_RANKING);
    this.showRecords(stage);
    this.showRewards(stage);
    if (stage.type !== BOX) showEnemyLeader(this.view.getChild('lod_enemy'), fightOf(stage.id));
    this.showMilestones();
    this.showRedDots();

    const hasRequestedFullRanking = this.m_isViewMoreRank;
    if (hasRequestedFullRanking && ranking.length > 0) this.openRanking();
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
    const isOpenedBox = isBox && wasPassedBeforeReset;
    const canPlay = !this.isAtEnd && !isOpenedBox;
    const isStrongEnough = powerAtRecord >= stage.power_show && CharData.lv >= stage.fblv;
    const isEasy = canPlay && isStrongEnough;

    const playButton = view.getChild('btn_fight');
    playButton.enabled = canPlay;
    playButton.title = TemplateReader.getLanguageById(playTitle(isBox, canPlay));
    playButton.setPage('c_ani', isEasy);
    this.showBatchButton(isEasy);
  }

  /**
   * Draws the button that sweeps up to the player's record (passes the stages without battles). At his record, the
   * button resets the trial. A red dot recommends the reset if the next stage is hard for him.
   */
  private showBatchButton(isNextStageEasy: boolean): void {
    const { maxPass: record, canSweep } = this.progress;
    const resetsLeft = InstanceWJSLLogic.getResetCount();
    const button = this.view.getChild('btn_batch');
    if (canSweep) {
      button.title = TemplateReader.getLanguageById(Text.SWEEP);
      button.enabled = true;
      button.showRedPoint(true);
    } else {
      button.title = TemplateReader.getLanguageById(Text.RESET);
      button.enabled = record > 0 && resetsLeft > 0;
      button.showRedPoint(button.enabled && !isNextStageEasy);
    }
    const note = this.view.getChild('text_resetcount');
    note.visible = !canSweep;
    note.text = resetNote(resetsLeft);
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
    view.getChild('text_best').text = TemplateReader.getLanguageById2(STAGE_TEXT, maxPass);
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

  // Pages of stages (battles and chests)

  /** Turns to other stages. `by` is the number of stages, negative to turn back. */
  private turnPage(by: number): void {
    this.m_nListStarValue = Math.max(0, this.m_nListStarValue + by);
    this.view.getTransition('t0').play();
    this.showPage();
  }

  /** Whether a stage is a chest that the player has reached and not opened. He may still lack the level for it. */
  private isClaimableBox({ id, type }: EndlessStage): boolean {
    return type === BOX && id <= this.progress.maxPass + 1 && !this.progress.mapRewards.has(id);
  }

  /** Draws a page of ten stages. Red dots on the arrows lead to chests on other pages that the player can open. */
  private showPage(): void {
    const { view, stages, m_nListStarValue: pageStart, m_nListMaxValue: endOfLastPage } = this;
    const pageEnd = pageStart + PAGE;
    const hasClaimableBox = (otherStages: EndlessStage[]) => otherStages.some((stage) => this.isClaimableBox(stage));
    const previous = view.getChild('btn_left');
    previous.visible = pageStart > 0;
    previous.showRedPoint(hasClaimableBox(stages.slice(0, pageStart)));
    const next = view.getChild('btn_right');
    next.visible = pageEnd < endOfLastPage;
    next.showRedPoint(hasClaimableBox(stages.slice(pageEnd)));
    view.getChild('lst_content').numItems = clamp(endOfLastPage - pageStart, 0, PAGE);
  }

  /**
   * Draws a stage on the page: a battle or a chest. Beside stages ahead of his record, the player sees other players
   * who have reached them.
   */
  private drawStage(index: number, item: UiOf<'FuBen/ChapterWJSL.lst_content_item'>): void {
    const stage = this.stages[this.m_nListStarValue + index];
    const { id, type, name, fblv: neededLevel } = stage;
    const { maxPass: record, mapPlayerData } = this.progress;
    item.name = `endless_${id}`;
    item.getChild('title').text = name;
    item.setPage('status', this.stateOf(stage));
    item.getChild('text_lock').text = TemplateReader.getLanguageById2(Text.OPENS_FROM_LEVEL, neededLevel);
    item.setPage('high', id === record);
    item.setPage('type', type === BOX);

    const box = item.getChild('com_box');
    const boxState = this.boxState(stage);
    box.setPage('cState', boxState);
    repeatWhile(boxState === BoxState.CLAIMABLE, box.getTransition('box'));

    const otherPlayer = id > record ? mapPlayerData.get(id) : undefined;
    item.setPage('showplayer', !!otherPlayer);
    if (otherPlayer)
      ComSlot.setComSlot(
        item.getChild('com_otherplayer'),
        `${GameDataConfig.COST_TYPE_HERO}:${otherPlayer.playerHeadID}`,
      );

    item.offAll(this);
    item.onClick(this, this.onClickStage, [stage, this.isClaimableBox(stage), otherPlayer?.playerUID]);
  }

  /**
   * Called for a tap on a stage: opens a chest that the player has reached. Otherwise shows the profile of the player
   * who is there, or what the chest contains.
   */
  private onClickStage({ id, type, fblv, rewards }: EndlessStage, isReachedBox: boolean, otherPlayer?: number): void {
    if (isReachedBox && CharData.lv >= fblv) InstanceWJSLLogic.sendGetBoxReward(id);
    else if (otherPlayer !== undefined) openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: otherPlayer });
    else if (type === BOX) openPanel(PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP, { rewardsInfo: rewards });
  }

  private boxState(stage: EndlessStage): BoxState {
    if (this.progress.mapRewards.has(stage.id)) return BoxState.OPENED;
    const canOpen = this.isClaimableBox(stage) && CharData.lv >= stage.fblv;
    return canOpen ? BoxState.CLAIMABLE : BoxState.CLOSED;
  }

  private stateOf({ id, fblv: neededLevel }: EndlessStage): StageState {
    const { curPass: current, maxPass: record } = this.progress;
    if (id < current) return StageState.PASSED;
    const lacksLevel = id > record && CharData.lv < neededLevel;
    if (id === current) return lacksLevel ? StageState.CURRENT_LOCKED : StageState.CURRENT;
    return lacksLevel ? StageState.AHEAD_LOCKED : StageState.AHEAD;
  }

  /** Shows the milestones (stages with a special reward) that the player reaches next. */
  private showMilestones(): void {
    const milestones = this.nowShowStageAry;
    const nextMilestones = findStageAry(milestones, this.progress.maxPass);
    const areAllReached = !nextMilestones.length;
    this.view.setPage('c_award', areAllReached);
    for (const milestone of nextMilestones) {
      const previousMilestone = milestones[milestones.indexOf(milestone) - 1];
      this.showMilestone(milestone, previousMilestone?.id ?? 0);
    }
  }

  /** Shows the reward of a milestone, and a bar with the player's way to it from the previous milestone. */
  private showMilestone({ id, bigReward_show }: EndlessStage, previousMilestone: number): void {
    const { view } = this;
    const { maxPass: record } = this.progress;
    const { slot, reward } = milestoneOf(bigReward_show);
    const award = view.getChild(AWARDS[slot - 1]);
    ComSlot.setComSlot(award.getChild('com_item'), reward);
    award.getChild('text_num').text = TemplateReader.getLanguageById2(STAGE_TEXT, id);
    const isReached = record >= id;
    award.setPage('c_state', isReached);
    const bar = view.getChild(BARS[slot - 1]);
    const distance = id - previousMilestone;
    bar.max = distance;
    bar.value = clamp(record - previousMilestone, 0, distance);
  }

  /**
   * Sweeps up to the player's record (passes the stages without battles) if he is below it. Otherwise resets the trial,
   * so that he starts from the first stage.
   */
  private onClickReset(): void {
    const { canSweep: isBelowRecord, curPass, lastPassPower } = this.progress;
    const nextStage = this.stages[curPass - 1];
    if (isBelowRecord) InstanceWJSLLogic.sendSweepAway();
    else if (nextStage) this.askBeforeReset(lastPassPower >= nextStage.power_show);
    else InstanceWJSLLogic.sendReset();
  }

  /** Asks the player before a reset while stages are ahead. `couldGoOn`: he is strong enough for the next one. */
  private askBeforeReset(couldGoOn: boolean): void {
    const resetOnce = () => {
      // After a reset the player is below his record, and can sweep.
      const { canSweep: wasResetMeanwhile } = this.progress;
      if (!wasResetMeanwhile) InstanceWJSLLogic.sendReset();
    };
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(couldGoOn ? Text.COULD_GO_ON : Text.NEXT_STAGE_TOO_STRONG),
      okHandler: Callback.of(null, resetOnce),
    });
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  // Ranking

  /** Draws a player in the ranking. A tap opens his profile. */
  private drawRank(index: number, row: UiOf<'FuBen/ChapterWJSL.lst_rank_item'>): void {
    const ranked = InstanceWJSLLogic.m_data?.aryRank[index];
    // The list may still be scrolling when the player logs out, which deletes the ranking.
    if (!ranked) return;
    const { playerUID, name, maxPass, strHead } = ranked;
    row.setPage('row', index % 2);
    row.setPage('rank', topRankPage(index + 1));
    row.getChild('text_idx').text = String(index + 1);
    row.getChild('text_player').text = name;
    row.getChild('title').text = TemplateReader.getLanguageById2(STAGE_TEXT, maxPass);
    PlayerHeadFrameLogic.showHeadOf(row.getChild('comHead'), strHead);
    row.offAll(this);
    row.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: playerUID }));
  }

  /** Whether the ranking that has just arrived was requested by the button that opens the full ranking. */
  private get m_isViewMoreRank(): boolean {
    return mayOpenPanel();
  }

  /** Opens the full ranking: each player with his legion, his record and the daily prize for his rank. */
  private openRanking(): void {
    const { aryRank: ranking, ownRank } = this.progress;
    openPanel(PanelManageIdx.COMMON_RANKING, {
      aryTitle: COLUMNS.map((id) => TemplateReader.getLanguageById(id)),
      aryItem: ranking.map(({ name, strLegionFlagName, maxPass, rank }) => ({
        aryParam: [
          `${name},${strLegionFlagName}`,
          String(maxPass),
          // The server counts ranks from 0.
          TemplateReader.getRankAward(RANKING_REWARD_TYPE, rank + 1),
        ],
      })),
      nOwnRank: ownRank,
    });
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

  /** On leaving, reminds the player of a god beast that he can upgrade now, until he ticks "Do not remind me". */
  override closeInterfaceAndRestore(): void {
    super.closeInterfaceAndRestore();
    const isReminderOff = GameLocalStorage.getItem(DO_NOT_REMIND_KEY) === '1';
    if (isReminderOff || !CharData.godBeastCanUpTimes(1)) return;
    const goToBeasts = () => {
      ManageBasis.PanelManage.hideAllNoMainUI();
      onClickBeast();
    };
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION_HIDEABLE_TODAY,
      popupID: MessageBoxID.GUIDE_SSMJ_TIPS,
      content: TemplateReader.getLanguageById(BEAST_CAN_GROW_TEXT),
      noLongerLgId: Text.DO_NOT_REMIND,
      noLongerType: APPLIES_ALSO_ON_CANCEL,
      IsMaskClick: false,
      okHandler: rememberChoice(goToBeasts),
      cancelHandler: rememberChoice(),
      closeHandler: rememberChoice(),
    });
  }

  private get progress() {
    return InstanceWJSLLogic.m_data!;
  }
}

/** Title of the button for the current stage. A chest that cannot be opened any more is marked as claimed. */
function playTitle(isBox: boolean, canPlay: boolean): TextId {
  if (!isBox) return Text.FIGHT;
  return canPlay ? Text.CLAIM : Text.CLAIMED;
}

const onClickBeast = () => openPanel(PanelManageIdx.TEMPLE_INFO, { idx: GOD_BEASTS_PAGE });

/**
 * The message box has stored the player's "Do not remind me", also if he closed it with the cross: keeps it for good.
 */
function rememberChoice(then?: () => void): Callback {
  return Callback.of(null, () => {
    GameLocalStorage.setItem(DO_NOT_REMIND_KEY, MessageBox.IsPopupHide(MessageBoxID.GUIDE_SSMJ_TIPS) ? '1' : '0');
    then?.();
  });
}

/** Says how many resets are left today, or which VIP level allows more. */
function resetNote(resets: number): string {
  if (resets > 0) return TemplateReader.getLanguageById2(Text.RESETS_LEFT, resets);
  const vipResets = TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv)?.wjReset ?? 0;
  const betterLevel = TemplateReader.getTemplateArray(TemplateReader.VIP).find(({ wjReset }) => wjReset > vipResets);
  return betterLevel
    ? TemplateReader.getLanguageById2(MORE_BY_VIP_TEXT, betterLevel.id, TemplateReader.getLanguageById(Text.RESET))
    : TemplateReader.getLanguageById(Text.NO_ATTEMPT_LEFT);
}
