import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import { DAY } from '../core/day';
import { GameEventManager } from '../core/GameEventManager';
import { thenGuideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { LegionData } from '../legion/LegionData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import type { PantheonMainData } from './panelData';
import { PantheonData } from './PantheonData';
import { PantheonLogic } from './PantheonLogic';
import { TEMPLES } from './pantheonRules';
import { showTempleRank } from './templeRows';

const { API } = Proto;
const REFRESH_MS = 600;
const FIGHT_NOW_TEXT = 702096;
const WORSHIP_TEXT = 701039;
const OPENS_IN_TEXT = 702274;
const HELP_TEXT = 9900042;
const FADED_ALPHA = 0.4;

/** Pages of a temple's controller `c_state`. */
enum TempleState {
  LOCKED,
  OPEN,
  HAS_WINNER,
  NO_WINNER,
}

/** Pages of the window's controller `c_state`: whether the player has seen the tips of the day. */
enum TipsPage {
  TO_SHOW,
  SEEN,
}

type Hint = typeof FIGHT_NOW_TEXT | typeof WORSHIP_TEXT | 0;

const temples = Array.from({ length: TEMPLES }, (_, i) => i + 1);

/** Main window of the pantheon: the six temples of its current season, and the ranking of today's temple. */
export class PantheonMain extends QF_Dialog<'Arena/PantheonMain'> {
  private record!: PantheonMainData;
  /** The tips of the day are open. Until they are closed, the temples are not updated. */
  private areTipsOpen = false;

  constructor() {
    super('Arena/PantheonMain');
    for (const temple of temples) this.button(temple).onClick(this, this.enter, [temple]);
    this.view
      .getChild('com_rank')
      .getChild('btn_expand')
      .onClick(this, () => openPanel(P.PANTHEON_RANK, { tab: PantheonData.inst.templeId }));
  }

  private button(temple: number) {
    return this.view.getChild(`btn_city${temple}` as 'btn_city1');
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** Shows the temples and their states, and requests the latest ones. */
  override onDisplay(record: PantheonMainData): boolean {
    super.onDisplay(record);
    this.record = record;
    this.areTipsOpen = false;
    GameEventManager.onMsg(API.ProtoTemple_TempleGetTempleBaseInfoReq, this, this.onBaseInfo, []);
    for (const code of [
      API.ProtoTemple_TempleGetTempleRankInfoReq,
      API.ProtoTemple_TempleWorshipReq,
      API.ProtoTemple_TempleGetTempleSeasonInfoReq,
    ])
      GameEventManager.onMsg(code, this, this.update, []);
    GameEventManager.onMsg(API.ProtoTemple_TempleMatchBattleTeamReq, this, this.ShowGodOfWarMatching, []);
    timer.loop(REFRESH_MS, this, this.showTemples);
    this.update();
    PantheonLogic.sendGetTempleBaseInfo();
    PantheonLogic.sendGetTempleRankInfo();
    return true;
  }

  override onHide(): void {
    super.onHide();
    PantheonLogic.sendPlayerExistTemple();
  }

  private update(): void {
    showTempleRank(this.view.getChild('com_rank'), PantheonData.inst.templeId);
    this.showTemples();
  }

  /**
   * The server has sent the state of the temples. Opens the duel if an opponent has been found meanwhile; otherwise the
   * tips. A player who returns from another window sees neither.
   */
  private onBaseInfo(): void {
    this.update();
    const returnsFromOtherWindow = this.record.isBack();
    const hasOpponent = !!PantheonData.inst.MatchBattleTeam;
    if (returnsFromOtherWindow) this.view.setPage('c_state', TipsPage.SEEN);
    else if (hasOpponent) this.ShowGodOfWarMatching();
    else this.showTips();
  }

  /** At the first visit of a day, explains the rule of today's temple. */
  private showTips(): void {
    const { inst } = PantheonData;
    const isContestOver = inst.getPantheonEnd();
    const areTipsDue = !isContestOver && !inst.isTipsShown;
    this.view.setPage('c_state', areTipsDue ? TipsPage.TO_SHOW : TipsPage.SEEN);
    if (!areTipsDue || this.areTipsOpen) return;
    this.areTipsOpen = true;
    openPanel(P.PANTHEON_TIPS);
  }

  /** Updates all temples. Waits while the tips are open: today's temple is shown as open when they are closed. */
  private showTemples(): void {
    if (this.areTipsOpen) return;
    for (const temple of temples) this.showTemple(temple);
  }

  /**
   * Shows the state of a temple, a contest with its own ranking: when it opens, that it is open, or who has won it. Each
   * day another temple is open.
   */
  private showTemple(temple: number): void {
    const button = this.button(temple);
    const state = stateOf(temple);
    const isClosed = PantheonData.inst.getPantheonEnd(temple);
    button.icon = ResConfig.getPantheonCityIcon(temple);
    button.getChild('lod_emblem').url = ResConfig.getPantheonCityIcon2(temple);
    button.title = TemplateReader.getTemplateById(TemplateReader.PANTHEON, temple)?.name ?? '';
    this.showWayToNext(temple, state);
    if (state === TempleState.LOCKED) button.getChild('text_openTime').text = openingText(temple);
    const wasOpen = button.getController('c_state').selectedIndex === TempleState.OPEN;
    // The last duels may have changed the winner.
    if (isClosed && wasOpen) PantheonLogic.sendGetTempleRankInfo();
    button.setPage('c_state', state);
    showHint(button.getChild('com_tips'), hintFor(temple, state));
    if (isClosed) this.showWinner(temple);
  }

  private showWinner(temple: number): void {
    const [winner] = PantheonData.inst.ranking(temple);
    if (!winner) return;
    const button = this.button(temple);
    button.getChild('text_name').text = LegionData.getLegName(winner.name, winner.factionUid);
    PlayerHeadFrameLogic.showHeadOf(button.getChild('com_playerHead'), winner.icon);
  }

  /** Footsteps lead from each temple to the next one. Those that begin at the open temple are bright. */
  private showWayToNext(temple: number, state: TempleState): void {
    if (temple === TEMPLES) return;
    const footsteps = this.view.getChild(`img_line${temple}` as 'img_line1');
    footsteps.alpha = state === TempleState.OPEN ? 1 : FADED_ALPHA;
  }

  /** Opens the window of a temple, unless it is still locked. */
  private enter(temple: number): void {
    if (temple <= PantheonData.inst.templeId) openPanel(P.PANTHEON_INSIDE, { tab: temple }, thenGuideDone());
  }

  /** Plays the opening animation of today's temple. Called when the tips are closed. */
  ShowAni(): void {
    const { inst } = PantheonData;
    inst.tipsShown();
    this.view.setPage('c_state', TipsPage.SEEN);
    this.areTipsOpen = false;
    this.showTemples();
    this.view.getTransition(`ani_city${inst.templeId}` as 'ani_city1').play(Callback.of(this, this.showTemples));
  }

  /** Opens the duel window if the server has found an opponent. */
  ShowGodOfWarMatching(): void {
    const { inst } = PantheonData;
    const resp = inst.MatchBattleTeam;
    inst.MatchBattleTeam = null;
    if (resp) openPanel(P.PANTHEON_ARRANGMENT, { resp });
  }
}

/** When a locked temple opens, if that is within a day. */
function openingText(temple: number): string {
  const seconds = PantheonData.inst.getPantheonNewTime(temple);
  return seconds <= DAY
    ? TemplateReader.getLanguageById2(OPENS_IN_TEXT, ComFunConfig.frameTime(seconds))
    : TemplateReader.getLanguageById(Text.NOT_OPEN);
}

function stateOf(temple: number): TempleState {
  const { inst } = PantheonData;
  if (temple > inst.templeId) return TempleState.LOCKED;
  if (!inst.getPantheonEnd(temple)) return TempleState.OPEN;
  return inst.ranking(temple).length ? TempleState.HAS_WINNER : TempleState.NO_WINNER;
}

/** Text that invites the player to fight or to worship the winner; 0 for none. */
function hintFor(temple: number, state: TempleState): Hint {
  const { inst } = PantheonData;
  if (state === TempleState.OPEN) return inst.getChallengeTimes() ? FIGHT_NOW_TEXT : 0;
  return state === TempleState.HAS_WINNER && inst.IsNotWorshippedIdx(temple) ? WORSHIP_TEXT : 0;
}

function showHint(bubble: { visible: boolean; title: string }, hint: Hint): void {
  bubble.visible = !!hint;
  bubble.title = hint ? TemplateReader.getLanguageById(hint) : '';
}
