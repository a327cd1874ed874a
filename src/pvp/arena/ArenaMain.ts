import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { NO_ANSWER } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import { Proto } from '../../proto/Proto';
import { showChallengeButton } from '../../pve/challengeTasks/challengeButton';
import { VipData } from '../../shop/vip/VipData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ArenaData } from './ArenaData';
import { ArenaDefence } from './ArenaDefence';
import { ArenaFights } from './ArenaFights';
import { ArenaShopTab } from './arenaGoods';
import { ArenaLogic } from './ArenaLogic';
import { OpponentCards } from './OpponentCards';
import { drawOwnPlace } from './ownPlace';
import type { ArenaMainData } from '../panelData';
import type { RefreshUser } from './RefreshUser';
import { StageButtons, offerRise } from './StageButtons';
import { mayRiseTo, risePlace } from './stages';

const { COMBAT_TYPE_JJC: ATTACK } = BattleType;
const { API } = Proto;
const FIGHT_REQUESTS = new Set<number>([
  API.ProtoCampaign_CampaignBatValidReq,
  API.ProtoCampaign_CampaignArenaSweepReq,
]);

/** Records of the two shops. `param` is the look of the shop's window. */
const COIN_SHOP = { tab: ArenaShopTab.COINS, param: '0' };
const RANK_SHOP = { tab: ArenaShopTab.RANKS, param: '2' };

/** Value of `opens` in the request for the arena's data: the reply opens this window. */
const OPENS_WINDOW = true;
/**
 * Value of `defeat` in the request for the arena's data: the player will now see the last change of his place, so the
 * server need not send it again.
 */
const SHOWS_PLACE_CHANGE = 1;
const REFRESH_TEXT = 702221;
const HELP_TEXT = 9900022;
/** Milliseconds for which the refresh button is disabled after a refresh, and after the start of a battle. */
const MS_AFTER_REFRESH = 1000;
const MS_AFTER_BATTLE = 3000;

/**
 * Main window of the arena: five opponents, the player's place and defence team, and buttons to reports, shops and
 * rankings. The arena has four stages (leagues). Opponents are always from the player's own stage; of the others, the
 * window shows the best players.
 *
 * The window opens when the arena's data has arrived (`showAll`). A tap on an opponent starts a fight (`ArenaFights`).
 */
export class ArenaMain extends QF_Dialog<'Arena/ArenaMain'> {
  /** The player's stage when the window was last drawn. A promotion selects the new one. */
  private ownStage = 1;
  private readonly defence: ArenaDefence;
  private readonly fights = new ArenaFights(() => this.pauseRefresh(MS_AFTER_BATTLE));
  private readonly cards: OpponentCards;
  private readonly stages: StageButtons;

  constructor() {
    super('Arena/ArenaMain');
    const { view } = this;
    this.cards = new OpponentCards(view, this.fights);
    this.stages = new StageButtons(view, this.cards);
    this.defence = new ArenaDefence(view);
    view.getChild('btn_paihang').onClick(this, () => ArenaLogic.sendArenaRank(ArenaData.stage));
    view.getChild('btn_rewards').onClick(this, () => openPanel(P.ARENA_SHOP, RANK_SHOP));
    view.getChild('btn_mall').onClick(this, () => openPanel(P.ARENA_SHOP, COIN_SHOP));
    view.getChild('btn_report').onClick(this, () => ArenaLogic.sendReport());
    view.getChild('btn_top_report').onClick(this, () => ArenaLogic.sendCampaignDFReport(true));
    view.getChild('btn_fresh').title = TemplateReader.getLanguageById(REFRESH_TEXT);
    view.getChild('btn_fresh').onClick(this, this.requestOpponents);
    const buyButton = view.getChild('com_playtimes').getChild('btn_add2');
    buyButton.onClick(this, () => this.fights.buyAttempts());
  }

  /** Opens only when the arena's latest data has arrived: requests it first, and the reply then opens the window. */
  override onDisplay(record: ArenaMainData): boolean {
    const { issend: isOpenedByReply } = record;
    if (!isOpenedByReply && !record.isBack()) {
      ArenaLogic.sendArenaInfo(OPENS_WINDOW, SHOWS_PLACE_CHANGE);
      return false;
    }
    super.onDisplay(record);
    // The reply decides whether the button for the best players' battles has a red dot.
    ArenaLogic.sendCampaignDFReport();
    this.listen();
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.HOME_ARENA);
    // `showAll` then selects the stage in which the player is now.
    this.cards.selectStage = this.ownStage;
    this.showAll();
    timer.callLater(this, this.reloadIfOutdated);
    guideDone();
    return true;
  }

  /** Keeps the window up to date until it closes. */
  private listen(): void {
    const redrawOn = (events: E[], redraw: () => void) =>
      events.forEach((event) => GameEventManager.on(event, this, redraw));
    redrawOn([E.ARENA_BATTLE_REFRESH], () => this.cards.show());
    redrawOn([E.ARENA_RANK_REFRESH, E.SHOP_UPDATE, E.INSTANCE_SURPLUS_COUNT_UPDATE], this.showPlace);
    redrawOn([E.INSTANCE_SURPLUS_COUNT_UPDATE], this.showCounts);
    redrawOn([E.SKELETON_TEMPLET_COMPLETE], () => this.cards.figures.showLoaded());
    // The closed window may have been the one with the best players' battles, or the one that covered this window.
    redrawOn([E.PANEL_HIDE_SUCCESS], this.showPeakDot);
    redrawOn([E.PANEL_HIDE_SUCCESS], () => timer.callLater(this, this.reloadIfOutdated));
    // The player has pressed the fight button in the window with an opponent's team.
    GameEventManager.on(E.ARENA_BATTLE, this, (opponent) => this.fights.challenge(opponent as RefreshUser));
    GameEventManager.onMsg(API.ProtoCampaign_CampaignArenaInfoReq, this, this.showAll, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignArenaRankingsReq, this, this.showLadder, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignPeakWarReportReq, this, this.showPeakDot, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignArenaDefeatReq, this, this.reloadIfOutdated, []);
    GameEventManager.on(E.REQUEST_FAILED, this, this.onRequestFailed);
  }

  /** Offers the next stage (league) if the last battle has made the player's place good enough for it. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    const { lastRank: bestPlaceBeforeBattle, stage } = ArenaData;
    const wasTooLow = bestPlaceBeforeBattle > risePlace();
    if (wasTooLow && mayRiseTo(stage + 1)) offerRise();
  }

  /** Shows everything anew. The selected stage (league) stays selected until the player is promoted. */
  private showAll(): void {
    const { stage: currentStage } = ArenaData;
    const isPromoted = currentStage !== this.ownStage;
    if (isPromoted) this.cards.selectStage = currentStage;
    this.ownStage = currentStage;
    this.defence.update();
    this.cards.show();
    this.showPlace();
    this.showCounts();
    this.stages.refreshBtnGrade(this.cards.selectStage);
    this.showPeakDot();
  }

  /** Shows the best players of another stage (league). The window with the whole ranking uses the same reply. */
  private showLadder(): void {
    const isForRanking = ManageBasis.PanelManage.IsPanelShow(P.ARENA_RANK);
    if (!isForRanking) this.cards.show();
  }

  /** Called when the player taps "Refresh". Hides the opponents until the new ones arrive, at most for a second. */
  private requestOpponents(): void {
    this.view.getChild('lst_team').visible = false;
    ArenaLogic.sendFreshList();
    this.pauseRefresh(MS_AFTER_REFRESH, () => this.cards.show());
  }

  /** Disables the button for other opponents for a while. */
  private pauseRefresh(ms: number, onEnd?: () => void): void {
    const button = this.view.getChild('btn_fresh');
    button.enabled = false;
    timer.once(ms, this, () => {
      button.enabled = true;
      onEnd?.();
    });
  }

  /** Shows how many attempts the player has left today. He can buy more when he has none. */
  private showCounts(): void {
    const attempts = this.view.getChild('com_playtimes');
    const attemptsLeft = VipData.getSurplusValue(ATTACK);
    const freeAttempts = VipData.getFreeValue(ATTACK);
    attempts.getChild('title_arena').text = TemplateReader.getLanguageById2(
      Text.ATTEMPTS_OF,
      attemptsLeft,
      freeAttempts,
    );
    attempts.getChild('btn_add2').visible = !attemptsLeft;
  }

  private showPlace(): void {
    drawOwnPlace(this.view);
    this.view.getChild('btn_rewards').showRedPoint(ArenaLogic.getCanBuy());
  }

  private showPeakDot(): void {
    this.view.getChild('btn_top_report').showRedPoint(ArenaData.DFReportRedPoint >= 0);
  }

  /**
   * After a lost defence the place and the opponents have changed. A hidden window waits, so that the opponent does not
   * change while the player chooses heroes against him.
   */
  private reloadIfOutdated(): void {
    if (this.visible && ArenaData.isOutdated) ArenaLogic.sendArenaInfo(false);
  }

  /**
   * If the server refuses a battle or a sweep (victory without a battle), the opponent's place has changed: reload the
   * opponents.
   */
  private onRequestFailed(code: number, errno: number): void {
    if (FIGHT_REQUESTS.has(code) && errno !== NO_ANSWER) ArenaLogic.sendArenaInfo(false);
  }

  protected override belongingsChanged(): void {
    this.defence.update();
    this.showPlace();
    this.cards.update();
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  override onHide(): void {
    super.onHide();
    this.cards.figures.clear();
    timer.clearAll(this);
    this.view.getChild('btn_fresh').enabled = true;
  }
}
