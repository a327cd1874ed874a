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
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { mayOpenPanel } from '../../ui/framework/panelRequests';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { MessageBox } from '../../ui/widgets/MessageBox';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showDiligence } from '../diligence';
import { BOX, milestoneOf, findStageAry, PAGE, pagesOf } from './endlessRules';
import { type EndlessStage, InstanceWJSLLogic } from './InstanceWJSLLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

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
const DO_NOT_REMIND_KEY = 'HORSE_EVOLUTION_TIPS';
const AWARDS = ['com_award1', 'com_award2', 'com_award3'] as const;
const BARS = ['bar_progress1', 'bar_progress2', 'bar_progress3'] as const;

/**
 * Main window of the endless trial: a page of its stages (battles and chests), the player's current stage, and the
 * ranking.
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

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  private get progress() {
    return InstanceWJSLLogic.m_data!;
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    InstanceWJSLLogic.sendInitMsg();
    if (!InstanceWJSLLogic.m_data) {
      const { INSTANCE_WJSL_UPDATE } = GameEventType;
      GameEventManager.once(INSTANCE_WJSL_UPDATE, InstanceWJSLLogic, openPanel, [PanelManageIdx.INSTANCE_WJSL]);
      InstanceWJSLLogic.inst.sendGetInfo();
      return false;
    }
    super.onDisplay(record);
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

  private update(): void {
    const { stage } = this;
    if (!InstanceWJSLLogic.m_data || !stage) return;
    const { maxPass, aryRank } = this.progress;
    if (maxPass !== this.maxPassOfRanking) {
      this.maxPassOfRanking = maxPass;
      InstanceWJSLLogic.sendGetRank(SHORT_RANKING);
    }
    this.showButtons(stage);
    this.followProgress();
    this.showPage();
    this.view.getChild('lst_rank').numItems = Math.min(aryRank.length, SHORT_RANKING);
    this.showRecords(stage);
    this.showRewards(stage);
    this.showMilestones();
    this.showRedDots();
    if (this.m_isViewMoreRank && aryRank.length > 0) this.openRanking();
  }

  /** The player has passed all stages. */
  private get isAtEnd(): boolean {
    return !this.stages[this.progress.curPass - 1];
  }

  private showButtons(stage: EndlessStage): void {
    const { view } = this;
    const { maxPass, lastPassPower, canSweep } = this.progress;
    const isBox = stage.type === BOX;
    view.setPage('c_state', isBox);
    view.setPage('c_new', maxPass ? 0 : 1);
    const resets = InstanceWJSLLogic.getResetCount();
    const batch = view.getChild('btn_batch');
    batch.title = TemplateReader.getLanguageById(canSweep ? Text.SWEEP : Text.RESET);
    batch.enabled = canSweep || (maxPass > 0 && resets > 0);
    const note = view.getChild('text_resetcount');
    note.visible = !canSweep;
    note.text = resetNote(resets);
    const fight = view.getChild('btn_fight');
    fight.enabled = !this.isAtEnd && !(isBox && canSweep);
    fight.title = TemplateReader.getLanguageById(isBox ? (fight.enabled ? Text.CLAIM : Text.CLAIMED) : Text.FIGHT);
    const isReady = fight.enabled && lastPassPower >= stage.power_show && CharData.lv >= stage.fblv;
    fight.setPage('c_ani', isReady);
    batch.showRedPoint(batch.enabled && (canSweep || !isReady));
  }

  /** Opens the page with the current stage if that is on another page than before. */
  private followProgress(): void {
    const { curPass, maxPass } = this.progress;
    const pages = pagesOf(this.isAtEnd ? maxPass : curPass, maxPass, this.stages.length);
    this.m_nListMaxValue = pages.end;
    if (pages.first !== this.currentPage) this.m_nListStarValue = this.currentPage = pages.first;
  }

  private showRecords(stage: EndlessStage): void {
    const { view } = this;
    const { curPass, maxPass, lastPassPower, ownRank } = this.progress;
    view.getChild('text_pass').text = String(this.isAtEnd ? maxPass : curPass);
    view.getChild('text_myrank').text = ownRank ? String(ownRank) : '--';
    view.getChild('text_best').text = TemplateReader.getLanguageById2(STAGE_TEXT, maxPass);
    view.getChild('text_pt').text = ComFunConfig.frameValue2(stage.power_show);
    const ownPower = view.getChild('text_mypt');
    ownPower.text = ComFunConfig.frameValue2(lastPassPower);
    ownPower.color =
      lastPassPower >= stage.power_show ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
  }

  private showRewards(stage: EndlessStage): void {
    const isBox = stage.type === BOX;
    const isFirst = stage.id > this.progress.maxPass;
    this.view.getChild('text_drop').text = TemplateReader.getLanguageById(
      isBox ? IN_THE_CHEST_TEXT : isFirst ? FIRST_REWARD_TEXT : DROPS_TEXT,
    );
    fillRewards(this.view.getChild('list_drop'), isFirst || isBox ? stage.rewards : stage.rewards_show);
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

  private turnPage(by: number): void {
    this.m_nListStarValue = Math.max(0, this.m_nListStarValue + by);
    this.view.getTransition('t0').play();
    this.showPage();
  }

  private isClaimableBox({ id, type }: EndlessStage): boolean {
    return type === BOX && id <= this.progress.maxPass + 1 && !this.progress.mapRewards.has(id);
  }

  private showPage(): void {
    const { view, m_nListStarValue: firstIndex, m_nListMaxValue: endIndex } = this;
    const previous = view.getChild('btn_left');
    const next = view.getChild('btn_right');
    previous.visible = firstIndex > 0;
    next.visible = endIndex - firstIndex > PAGE;
    previous.showRedPoint(this.stages.some((stage) => stage.id <= firstIndex && this.isClaimableBox(stage)));
    next.showRedPoint(this.stages.some((stage) => stage.id > firstIndex + PAGE && this.isClaimableBox(stage)));
    view.getChild('lst_content').numItems = Math.min(Math.max(endIndex - firstIndex, 0), PAGE);
  }

  private drawStage(index: number, item: UiOf<'FuBen/ChapterWJSL.lst_content_item'>): void {
    const stage = this.stages[this.m_nListStarValue + index];
    const { id, type, name, fblv, rewards } = stage;
    const { curPass, maxPass, mapRewards, mapPlayerData } = this.progress;
    const lacksLevel = id > maxPass && CharData.lv < fblv;
    item.name = `endless_${id}`;
    item.getChild('title').text = name;
    item.setPage('status', id < curPass ? 0 : id === curPass ? (lacksLevel ? 3 : 1) : lacksLevel ? 4 : 2);
    item.getChild('text_lock').text = TemplateReader.getLanguageById2(Text.OPENS_FROM_LEVEL, fblv);
    item.setPage('high', id === maxPass);
    item.setPage('type', type === BOX);
    const isClaimable = this.isClaimableBox(stage);
    item.getChild('com_box').setPage('cState', mapRewards.has(id) ? 2 : isClaimable && CharData.lv >= fblv ? 1 : 0);
    const otherPlayer = id > maxPass ? mapPlayerData.get(id) : undefined;
    item.setPage('showplayer', otherPlayer ? 1 : 0);
    if (otherPlayer)
      ComSlot.setComSlot(
        item.getChild('com_otherplayer'),
        `${GameDataConfig.COST_TYPE_HERO}:${otherPlayer.playerHeadID}`,
      );
    item.offAll(this);
    item.onClick(this, () => {
      if (isClaimable && CharData.lv >= fblv) InstanceWJSLLogic.sendGetBoxReward(id);
      else if (otherPlayer) openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: otherPlayer.playerUID });
      else if (type === BOX) openPanel(PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP, { rewardsInfo: rewards });
    });
  }

  private showMilestones(): void {
    const { view } = this;
    const { maxPass } = this.progress;
    const milestones = this.nowShowStageAry;
    const next = findStageAry(milestones, maxPass);
    view.setPage('c_award', next.length ? 0 : 1);
    for (const row of next) {
      const { slot, reward } = milestoneOf(row.bigReward_show);
      const award = view.getChild(AWARDS[slot - 1]);
      const previousStage = milestones[milestones.indexOf(row) - 1]?.id ?? 0;
      const isReached = maxPass >= row.id;
      ComSlot.setComSlot(award.getChild('com_item'), reward);
      award.getChild('text_num').text = TemplateReader.getLanguageById2(STAGE_TEXT, row.id);
      award.setPage('c_state', isReached);
      const bar = view.getChild(BARS[slot - 1]);
      bar.max = row.id - previousStage;
      bar.value = Math.min(Math.max(maxPass - previousStage, 0), row.id - previousStage);
    }
  }

  private onClickReset(): void {
    const { canSweep, curPass, lastPassPower } = this.progress;
    if (canSweep) {
      InstanceWJSLLogic.sendSweepAway();
      return;
    }
    const nextStage = this.stages[curPass - 1];
    if (!nextStage) {
      InstanceWJSLLogic.sendReset();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(
        lastPassPower >= nextStage.power_show ? Text.COULD_GO_ON : Text.NEXT_STAGE_TOO_STRONG,
      ),
      okHandler: Callback.of(null, () => !this.progress.canSweep && InstanceWJSLLogic.sendReset()),
    });
  }

  // Ranking

  private drawRank(index: number, row: UiOf<'FuBen/ChapterWJSL.lst_rank_item'>): void {
    const lord = InstanceWJSLLogic.m_data?.aryRank[index];
    // The list may still be scrolling when the player logs out, which deletes the ranking.
    if (!lord) return;
    const { playerUID, name, maxPass, strHead } = lord;
    row.setPage('row', index % 2);
    row.setPage('rank', index < 3 ? index + 1 : 0);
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

  private openRanking(): void {
    const { aryRank, ownRank } = this.progress;
    openPanel(PanelManageIdx.COMMON_RANKING, {
      aryTitle: COLUMNS.map((id) => TemplateReader.getLanguageById(id)),
      aryItem: aryRank.map(({ name, strLegionFlagName, maxPass, rank }) => ({
        aryParam: [
          `${name},${strLegionFlagName}`,
          String(maxPass),
          TemplateReader.getRankAward(RANKING_REWARD_TYPE, rank + 1),
        ],
      })),
      nOwnRank: ownRank,
    });
  }

  private getElitePage(): void {
    const { INSTANCE_WJELITE } = FunctionManageIdx;
    if (FunctionManage.inst.IsOpen(INSTANCE_WJELITE)) openPanel(PanelManageIdx.INSTANCE_WJELITE);
    else
      prompt(
        Text.REACH_LEVEL_FOR,
        FunctionManage.inst.getOpenLV(INSTANCE_WJELITE),
        TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, INSTANCE_WJELITE)?.name,
      );
  }

  /** On leaving, reminds the player of a god beast that he can upgrade now. */
  override closeInterfaceAndRestore(): void {
    super.closeInterfaceAndRestore();
    if (GameLocalStorage.getItem(DO_NOT_REMIND_KEY) === '1' || !CharData.godBeastCanUpTimes(1)) return;
    const rememberChoice = (then?: () => void) =>
      Callback.of(null, () => {
        // The message box has stored the player's "Do not remind me", also if he closed it with the cross.
        GameLocalStorage.setItem(DO_NOT_REMIND_KEY, MessageBox.IsPopupHide(MessageBoxID.GUIDE_SSMJ_TIPS) ? '1' : '0');
        then?.();
      });
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION_HIDEABLE_TODAY,
      popupID: MessageBoxID.GUIDE_SSMJ_TIPS,
      content: TemplateReader.getLanguageById(BEAST_CAN_GROW_TEXT),
      noLongerLgId: Text.DO_NOT_REMIND,
      noLongerType: 1,
      IsMaskClick: false,
      okHandler: rememberChoice(() => {
        ManageBasis.PanelManage.hideAllNoMainUI();
        onClickBeast();
      }),
      cancelHandler: rememberChoice(),
      closeHandler: rememberChoice(),
    });
  }
}

const onClickBeast = () => openPanel(PanelManageIdx.TEMPLE_INFO, { idx: 1 });

function resetNote(resets: number): string {
  if (resets > 0) return TemplateReader.getLanguageById2(Text.RESETS_LEFT, resets);
  const vipResets = TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv)?.wjReset ?? 0;
  const better = TemplateReader.getTemplateArray(TemplateReader.VIP).find(({ wjReset }) => wjReset > vipResets);
  return better
    ? TemplateReader.getLanguageById2(MORE_BY_VIP_TEXT, better.id, TemplateReader.getLanguageById(Text.RESET))
    : TemplateReader.getLanguageById(Text.NO_ATTEMPT_LEFT);
}
