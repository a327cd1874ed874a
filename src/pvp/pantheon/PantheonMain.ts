import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { thenGuideDone } from '../../core/guide';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import type { PantheonMainData } from '../panelData';
import { PantheonData } from './PantheonData';
import { PantheonLogic } from './PantheonLogic';
import { TEMPLES } from './pantheonRules';
import { drawTemple, stateOf, TempleState } from './templeButton';
import { showTempleRank } from './templeRows';
import { numberedName } from '../../core/numberedName';

const { API } = Proto;
const REFRESH_MS = 600;
const HELP_TEXT = 9900042;
const FADED_ALPHA = 0.4;

/** Pages of the window's controller `c_state`: whether the player has seen the tips of the day. */
enum TipsPage {
  TO_SHOW,
  SEEN,
}

const temples = Array.from({ length: TEMPLES }, (_, i) => i + 1);

/**
 * Main window of the pantheon: the six temples of the season, and the ranking of today's temple. Each day another
 * temple is open. At the first visit of a day, the window first opens the tips, which explain today's rule
 * (`onBaseInfo`). When the player closes them, they call `ShowAni`, which plays the opening of the temple.
 */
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
    return this.view.getChild(numberedName('btn_city', temple));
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
    else {
      const { inst } = PantheonData;
      const isContestOver = inst.getPantheonEnd();
      const areTipsDue = !isContestOver && !inst.isTipsShown;
      this.view.setPage('c_state', areTipsDue ? TipsPage.TO_SHOW : TipsPage.SEEN);
      if (!areTipsDue || this.areTipsOpen) return;
      this.areTipsOpen = true;
      openPanel(P.PANTHEON_TIPS);
    }
  }

  /** Updates all temples. Waits while the tips are open: today's temple is shown as open when they are closed. */
  private showTemples(): void {
    if (this.areTipsOpen) return;
    for (const temple of temples) {
      const button = this.button(temple);
      const state = stateOf(temple);
      const wasOpen = button.getController('c_state').selectedIndex === TempleState.OPEN;
      // The last duels may have changed the winner.
      if (wasOpen && PantheonData.inst.getPantheonEnd(temple)) PantheonLogic.sendGetTempleRankInfo();
      drawTemple(button, temple, state);

      // Footsteps lead from each temple to the next one. Those that begin at the open temple are bright.
      const isLast = temple === TEMPLES;
      if (isLast) continue;
      const footsteps = this.view.getChild(numberedName('img_line', temple));
      footsteps.alpha = state === TempleState.OPEN ? 1 : FADED_ALPHA;
    }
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
    this.view.getTransition(numberedName('ani_city', inst.templeId)).play(Callback.of(this, this.showTemples));
  }

  /** Opens the duel window if the server has found an opponent. */
  ShowGodOfWarMatching(): void {
    const { inst } = PantheonData;
    const resp = inst.MatchBattleTeam;
    inst.MatchBattleTeam = null;
    if (resp) openPanel(P.PANTHEON_ARRANGMENT, { resp });
  }
}
